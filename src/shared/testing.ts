import { pause } from "./pause";
import type { ListableArea } from "./storage";

/** Stands in for `localStorage`. */
export function memoryArea(values = new Map<string, string>()): ListableArea {
  return {
    get length() {
      return values.size;
    },
    key: (index) => [...values.keys()][index] ?? null,
    getItem: (key) => values.get(key) ?? null,
    setItem: (key, value) => void values.set(key, value),
    removeItem: (key) => void values.delete(key),
  };
}

/** Resolves after all pending promise callbacks have run. */
export const settle = () => pause(0);
