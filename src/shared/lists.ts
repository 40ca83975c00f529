/** The entries that match, then the others; each kind keeps its order. */
export function matchingFirst<Entry>(entries: readonly Entry[], matches: (entry: Entry) => boolean): Entry[] {
  return [...entries.filter(matches), ...entries.filter((entry) => !matches(entry))];
}
