/** An object with named fields: no list and no null. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** A record for keys from outside: it inherits nothing, so "constructor" finds nothing that nobody stored. */
export function bareRecord<Value>(entries: Iterable<readonly [string, Value]> = []): Record<string, Value> {
  const record: Record<string, Value> = Object.create(null);
  for (const [key, value] of entries) record[key] = value;
  return record;
}

/** Copies lists and records of plain data all the way down. */
export function copyData<Data>(data: Data): Data;
export function copyData(data: unknown): unknown {
  if (Array.isArray(data)) return data.map(copyData);
  if (!isRecord(data)) return data;
  return Object.fromEntries(Object.entries(data).map(([key, value]) => [key, copyData(value)]));
}

/** Makes plain data unchangeable all the way down; what is frozen already is taken to be so throughout. */
export function deepFreeze<Data>(data: Data): Data {
  if (typeof data === "object" && data !== null && !Object.isFrozen(data)) {
    Object.freeze(data);
    for (const value of Object.values(data)) deepFreeze(value);
  }
  return data;
}
