import { errorMessage } from "./errors";
import type { Logger } from "./logger";

/** Runs callbacks that must not stop their caller. A failure that repeats, such as in every frame, is logged once. */
export function createFailureLog(logger: Logger) {
  const logged = new Set<string>();

  function report(label: string, error: unknown): void {
    const key = `${label}: ${errorMessage(error)}`;
    if (logged.has(key)) return;
    logged.add(key);
    logger.error(`${label} failed:`, error);
  }

  return {
    /** Never throws. For an async callback it returns a promise that never rejects. */
    guard(label: string, callback: () => unknown): unknown {
      try {
        const result = callback();
        return result instanceof Promise ? result.catch((error) => report(label, error)) : result;
      } catch (error) {
        return report(label, error);
      }
    },
  };
}
