/**
 * Turns a timer into a promise that callers can await.
 */
declare function setTimeout(callback: () => void, ms: number): unknown;

export const pause = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));
