/** The subset of Web Storage in use. Every method can throw in a private window or when storage is full. */
export interface StorageArea {
  getItem(key: string): string | null;
  setItem(key: string, value: string): void;
  removeItem(key: string): void;
}

export interface ListableArea extends StorageArea {
  readonly length: number;
  key(index: number): string | null;
}

/** A key-value store that reports failure through return values and never throws. */
export interface KeyValueStore {
  /** Null when the key is absent or cannot be read. */
  get(key: string): string | null;
  /** Returns false if the value could not be stored. */
  set(key: string, value: string): boolean;
  /** Returns false if storage is unavailable. */
  remove(key: string): boolean;
  /** Null when the key is absent or its value is not valid JSON. */
  getJson(key: string): unknown;
  /** Returns false if the value could not be stored. */
  setJson(key: string, value: object): boolean;
}

/** `openArea` is a callback because even accessing `localStorage` can throw. */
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

/** Returns null for missing or invalid JSON. */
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
