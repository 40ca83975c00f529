/** Stable partition: matching entries first, then the rest. */
export function matchingFirst<Entry>(entries: readonly Entry[], matches: (entry: Entry) => boolean): Entry[] {
  return [...entries.filter(matches), ...entries.filter((entry) => !matches(entry))];
}

/** Groups entries by key. Groups and their members keep the order of the list. */
export function groupBy<Entry, Key>(entries: Iterable<Entry>, keyOf: (entry: Entry) => Key) {
  const groups = new Map<Key, [Entry, ...Entry[]]>();
  for (const entry of entries) {
    const key = keyOf(entry);
    const group = groups.get(key);
    if (group) group.push(entry);
    else groups.set(key, [entry]);
  }
  return groups;
}

/** Keeps the first entry of each key. */
export function distinctBy<Entry>(entries: readonly Entry[], keyOf: (entry: Entry) => string): Entry[] {
  return [...groupBy(entries, keyOf).values()].map(([first]) => first);
}
