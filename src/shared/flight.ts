/** Calls made while the operation is running share its promise instead of starting it again. */
export function singleFlight<Args extends unknown[], Result>(
  operation: (...args: Args) => Promise<Result>,
): (...args: Args) => Promise<Result> {
  let running: Promise<Result> | undefined;
  return (...args) => {
    running ??= start(() => operation(...args)).finally(() => {
      running = undefined;
    });
    return running;
  };
}

/** Like `singleFlight`, with one operation in flight per key. */
export function singleFlightByKey<Key, Result>(
  operation: (key: Key) => Promise<Result>,
): (key: Key) => Promise<Result> {
  const running = new Map<Key, Promise<Result>>();
  return (key) => {
    const shared = running.get(key);
    if (shared) return shared;
    const run = start(() => operation(key)).finally(() => running.delete(key));
    running.set(key, run);
    return run;
  };
}

/** Runs an operation after the previous one with the same key has settled, or immediately if none is pending. */
export type KeyedQueue<Key> = <Result>(key: Key, operation: () => Promise<Result>) => Promise<Result>;

export function chainByKey<Key = string>(): KeyedQueue<Key> {
  const newest = new Map<Key, Promise<unknown>>();
  return (key, operation) => {
    const next = () => start(operation);
    const previous = newest.get(key);
    const run = previous ? previous.then(next, next) : next();
    const forget = () => {
      if (newest.get(key) === run) newest.delete(key);
    };
    newest.set(key, run);
    run.then(forget, forget);
    return run;
  };
}

/**
 * Detects stale async runs. Each call starts a run and returns a function that tells whether it is still the
 * latest; check it after every `await`.
 */
export function latestOnly(): () => () => boolean {
  let newest = 0;
  return () => {
    newest += 1;
    const run = newest;
    return () => run === newest;
  };
}

/** Runs the operation immediately and turns a synchronous throw into a rejection. */
async function start<Result>(operation: () => Promise<Result>): Promise<Result> {
  return operation();
}
