/*
 * Steps a fake clock through a failed import and its retry.
 */
import { afterEach, expect, it, vi } from "vitest";
import { lazyDrawing } from "./lazy-drawing";

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("requests a module once at a time, and retries a failure after a pause", async () => {
  vi.useFakeTimers();
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const load = vi
    .fn<() => Promise<string>>()
    .mockRejectedValueOnce(new Error("offline"))
    .mockResolvedValue("code");
  const get = lazyDrawing(load);

  expect([get(), get()]).toEqual([null, null]);
  // This also lets the rejection run, which sets the next attempt to 3000 ms.
  await vi.advanceTimersByTimeAsync(1000);
  expect(get()).toBeNull();
  expect(load).toHaveBeenCalledTimes(1);

  // The clock now reads 3000, the first moment at which a call may load again.
  await vi.advanceTimersByTimeAsync(2000);
  get();
  // Advancing by zero lets the promise callbacks store the module.
  await vi.advanceTimersByTimeAsync(0);
  expect(get()).toBe("code");
  expect(load).toHaveBeenCalledTimes(2);
});
