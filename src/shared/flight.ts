/** While the operation runs, a further caller gets the running one instead of starting another. */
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

/** One operation in flight for each key, such as the load of one picture, shared by all who ask for it. */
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

/** Runs an operation once the previous one of its key has ended, well or badly; at once when none runs. */
export type RunInTurn<Key> = <Result>(key: Key, operation: () => Promise<Result>) => Promise<Result>;

export function chainByKey<Key = string>(): RunInTurn<Key> {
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
 * Numbers the runs of one kind. Each call begins a run and answers a test to ask after every `await`:
 * is this run still the newest?
 */
export function latestOnly(): () => () => boolean {
  let newest = 0;
  return () => {
    newest += 1;
    const run = newest;
    return () => run === newest;
  };
}

/** Begins at once; a throw before the first `await` becomes a rejection like any other. */
async function start<Result>(operation: () => Promise<Result>): Promise<Result> {
  return operation();
}
