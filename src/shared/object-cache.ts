/** Returns a cache that computes one value per object and holds it only as long as the object lives. */
export function cachedByObject<Key extends object, Value>(): (key: Key, compute: () => Value) => Value {
  const values = new WeakMap<Key, { value: Value }>();
  return (key, compute) => {
    let entry = values.get(key);
    if (!entry) {
      entry = { value: compute() };
      values.set(key, entry);
    }
    return entry.value;
  };
}
