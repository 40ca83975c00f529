/*
 * Checks the helpers that share, queue or outdate asynchronous runs. Most tests start operations
 * by name and settle them by hand, then compare the list of started names with the expected order,
 * so no timers are involved.
 */
import { describe, expect, it } from "vitest";
import { chainByKey, latestOnly, singleFlight, singleFlightByKey } from "./flight";

/** Operations that the test settles by hand; `started` lists those that have been called. */
function deferredOperations() {
  const started: string[] = [];
  const pending = new Map<string, Deferred>();
  // Records the call before anything settles, and keeps the promise's two callbacks under the
  // name. Starting the same name again replaces them, so `end` and `fail` then reach only the
  // newer promise.
  const start = (name: string) => {
    started.push(name);
    return new Promise<string>((resolve, reject) => pending.set(name, { resolve, reject }));
  };
  return {
    started,
    start,
    end: (name: string) => pending.get(name)?.resolve(`${name} done`),
    fail: (name: string) => pending.get(name)?.reject(new Error(`${name} failed`)),
  };
}

interface Deferred {
  resolve(value: string): void;
  reject(reason: Error): void;
}

describe("single flight", () => {
  it("shares the running operation and starts a new one once it settles, even after a failure", async () => {
    const operations = deferredOperations();
    const sync = singleFlight(operations.start);
    const first = sync("a");
    // Joins the run of "a": its own argument is dropped, which is why "b" is missing from the
    // started names below.
    const second = sync("b");
    operations.fail("a");
    await expect(first).rejects.toThrow("a failed");
    await expect(second).rejects.toThrow("a failed");

    const third = sync("c");
    operations.end("c");
    await expect(third).resolves.toBe("c done");
    expect(operations.started).toEqual(["a", "c"]);
  });

  // The throw happens before any promise exists. It must still arrive as a rejection and clear the
  // running slot, or the second call could not start afresh.
  it("does not get stuck on an operation that throws synchronously", async () => {
    let calls = 0;
    const load = singleFlight((): Promise<number> => {
      calls += 1;
      if (calls === 1) throw new Error("not ready");
      return Promise.resolve(calls);
    });
    await expect(load()).rejects.toThrow("not ready");
    await expect(load()).resolves.toBe(2);
  });

  it("shares by key", async () => {
    const operations = deferredOperations();
    const load = singleFlightByKey(operations.start);
    const loads = [load("a.png"), load("b.png"), load("a.png")];
    // Settled in reverse order on purpose; the results still follow the order of the calls.
    operations.end("b.png");
    operations.end("a.png");
    expect(await Promise.all(loads)).toEqual(["a.png done", "b.png done", "a.png done"]);
    // Its key was released when the earlier load settled, so this starts a third operation, which
    // stays pending.
    void load("a.png");
    expect(operations.started).toEqual(["a.png", "b.png", "a.png"]);
  });
});

describe("chain by key", () => {
  it("runs one at a time for each key, in call order, and continues after a failure", async () => {
    const operations = deferredOperations();
    const save = chainByKey();
    const first = save("pet-1", () => operations.start("first"));
    const second = save("pet-1", () => operations.start("second"));
    const third = save("pet-1", () => operations.start("third"));
    void save("pet-2", () => operations.start("other pet"));
    // Only the head of each key's queue has started; another key does not wait for it.
    expect(operations.started).toEqual(["first", "other pet"]);

    operations.fail("first");
    await expect(first).rejects.toThrow("first failed");
    await Promise.resolve();
    expect(operations.started).toEqual(["first", "other pet", "second"]);

    operations.end("second");
    await expect(second).resolves.toBe("second done");
    // "third" must have started before it can be settled, since `end` does nothing for a name that
    // is not pending yet.
    await Promise.resolve();
    operations.end("third");
    await expect(third).resolves.toBe("third done");
  });
});

it("marks every run but the latest as stale", () => {
  const beginSave = latestOnly();
  const firstIsNewest = beginSave();
  expect(firstIsNewest()).toBe(true);
  const secondIsNewest = beginSave();
  // Starting the second run is enough to outdate the first; neither has to finish.
  expect([firstIsNewest(), secondIsNewest()]).toEqual([false, true]);
});
