/** Stable partition: matching entries first, then the rest. */
export function matchingFirst<Entry>(entries: readonly Entry[], matches: (entry: Entry) => boolean): Entry[] {
  return [...entries.filter(matches), ...entries.filter((entry) => !matches(entry))];
}

/** Keeps the first entry of each key. */
export function distinctBy<Entry>(entries: readonly Entry[], keyOf: (entry: Entry) => string): Entry[] {
  const keys = entries.map(keyOf);
  return entries.filter((entry, index) => keys.indexOf(keyOf(entry)) === index);
}
