/** What the browser's storage offers; a private window or a full disk makes each of these throw. */
export interface StorageArea {
  getItem(key: string): string | null;
  setItem(key: string, value: string): void;
  removeItem(key: string): void;
}

/** A key-value store that answers instead of throwing. */
export interface KeyValueStore {
  /** Null when the key is absent or cannot be read. */
  get(key: string): string | null;
  /** Whether the value was kept. */
  set(key: string, value: string): boolean;
  /** Whether the key is gone. */
  remove(key: string): boolean;
  /** Null when the key is absent or its text is no JSON. */
  getJson(key: string): unknown;
  /** Whether the value was kept. */
  setJson(key: string, value: object): boolean;
}

/** `openArea` is a function because merely naming the browser's storage may throw. */
export function createKeyValueStore(openArea: () => StorageArea): KeyValueStore {
  const get = (key: string) => attempt(() => openArea().getItem(key), null);
  const set = (key: string, value: string) =>
    attempt(() => {
      openArea().setItem(key, value);
      return true;
    }, false);

  return {
    get,
    set,
    remove: (key) =>
      attempt(() => {
        openArea().removeItem(key);
        return true;
      }, false),
    getJson: (key) => parseJson(get(key)),
    setJson: (key, value) => attempt(() => set(key, JSON.stringify(value)), false),
  };
}

/** The value of a JSON text; null for a missing text or one that does not parse. */
export function parseJson(text: string | null | undefined): unknown {
  return attempt(() => JSON.parse(text ?? "null"), null);
}

function attempt<Result>(operation: () => Result, fallback: Result): Result {
  try {
    return operation();
  } catch {
    return fallback;
  }
}
