/** Values by key that are forgotten a while after they were last set. */
export interface RecentMap<Key, Value> {
  get(key: Key): Value | undefined;
  set(key: Key, value: Value): void;
  delete(key: Key): void;
  /** Most recently set first. */
  keys(): Key[];
}

export interface RecentMapOptions<Value> {
  now(): number;
  lifetimeMs: number;
  /** The total size at which the oldest values are forgotten early. */
  maxSize?: number;
  sizeOf?(value: Value): number;
}

/**
 * For what the server knows about accounts and devices without storing it. Whatever is kept in memory for them
 * belongs in here, or it would pile up for as long as the server runs.
 */
export function createRecentMap<Key, Value>({
  now,
  lifetimeMs,
  maxSize = Number.POSITIVE_INFINITY,
  sizeOf = () => 0,
}: RecentMapOptions<Value>): RecentMap<Key, Value> {
  /** Ordered by time, oldest first. */
  const entries = new Map<Key, { value: Value; setAt: number }>();
  let size = 0;

  function forget(key: Key): void {
    const entry = entries.get(key);
    if (entry) size -= sizeOf(entry.value);
    entries.delete(key);
  }

  function forgetOld(): void {
    for (const [key, { setAt }] of entries) {
      const age = now() - setAt;
      // The clock can be set back.
      if (age >= 0 && age < lifetimeMs && size <= maxSize) return;
      forget(key);
    }
  }

  return {
    get(key) {
      forgetOld();
      return entries.get(key)?.value;
    },
    set(key, value) {
      forget(key);
      entries.set(key, { value, setAt: now() });
      size += sizeOf(value);
      forgetOld();
    },
    delete: forget,
    keys() {
      forgetOld();
      return [...entries.keys()].reverse();
    },
  };
}
