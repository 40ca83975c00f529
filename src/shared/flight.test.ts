import { describe, expect, it } from "vitest";
import { chainByKey, latestOnly, singleFlight, singleFlightByKey } from "./flight";

/** An operation that ends when the test says so, and tells what has begun. */
function heldOperations() {
  const begun: string[] = [];
  const endings = new Map<string, PromiseWithEnds>();
  const begin = (name: string) => {
    begun.push(name);
    return new Promise<string>((resolve, reject) => endings.set(name, { resolve, reject }));
  };
  return {
    begun,
    begin,
    end: (name: string) => endings.get(name)?.resolve(`${name} done`),
    fail: (name: string) => endings.get(name)?.reject(new Error(`${name} failed`)),
  };
}

interface PromiseWithEnds {
  resolve(value: string): void;
  reject(reason: Error): void;
}

describe("single flight", () => {
  it("shares the running operation and starts anew after it, also after a failure", async () => {
    const held = heldOperations();
    const sync = singleFlight(held.begin);
    const first = sync("a");
    const second = sync("b");
    held.fail("a");
    await expect(first).rejects.toThrow("a failed");
    await expect(second).rejects.toThrow("a failed");

    const third = sync("c");
    held.end("c");
    await expect(third).resolves.toBe("c done");
    expect(held.begun).toEqual(["a", "c"]);
  });

  it("does not get stuck on an operation that throws at once", async () => {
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
    const held = heldOperations();
    const load = singleFlightByKey(held.begin);
    const loads = [load("a.png"), load("b.png"), load("a.png")];
    held.end("b.png");
    held.end("a.png");
    expect(await Promise.all(loads)).toEqual(["a.png done", "b.png done", "a.png done"]);
    void load("a.png");
    expect(held.begun).toEqual(["a.png", "b.png", "a.png"]);
  });
});

describe("chain by key", () => {
  it("runs one at a time for each key, in call order, and goes on after a failure", async () => {
    const held = heldOperations();
    const save = chainByKey();
    const first = save("pet-1", () => held.begin("first"));
    const second = save("pet-1", () => held.begin("second"));
    const third = save("pet-1", () => held.begin("third"));
    void save("pet-2", () => held.begin("other pet"));
    expect(held.begun).toEqual(["first", "other pet"]);

    held.fail("first");
    await expect(first).rejects.toThrow("first failed");
    await Promise.resolve();
    expect(held.begun).toEqual(["first", "other pet", "second"]);

    held.end("second");
    await expect(second).resolves.toBe("second done");
    await Promise.resolve();
    held.end("third");
    await expect(third).resolves.toBe("third done");
  });
});

it("lets only the newest run count", () => {
  const beginSave = latestOnly();
  const firstIsNewest = beginSave();
  expect(firstIsNewest()).toBe(true);
  const secondIsNewest = beginSave();
  expect([firstIsNewest(), secondIsNewest()]).toEqual([false, true]);
});
