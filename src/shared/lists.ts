/** Stable partition: matching entries first, then the rest. */
export function matchingFirst<Entry>(entries: readonly Entry[], matches: (entry: Entry) => boolean): Entry[] {
  return [...entries.filter(matches), ...entries.filter((entry) => !matches(entry))];
}
