/*
 * Tests the request sender with fake timers on a connection that never answers, once with a game
 * that can start from the device and once without.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { createStartRequests } from "./start-requests";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const hangs = () => new Promise<never>(() => {});

it("waits once for a connection that never answers, until the game has started from the device", async () => {
  const fetch = vi.fn<typeof globalThis.fetch>(hangs);
  const { send, endStart } = createStartRequests({ fetch, canStartOffline: () => true });
  const failures = vi.fn();
  const requests = [send("/a").catch(failures), send("/b").catch(failures)];
  // The limit is 3000 ms, so both requests sent at the start have failed by now.
  await vi.advanceTimersByTimeAsync(5000);
  await Promise.all(requests);
  await send("/c").catch(failures);
  // Three failures but two calls to `fetch`: "/c" failed without being sent.
  expect([failures.mock.calls.length, fetch.mock.calls.length]).toEqual([3, 2]);

  // From here requests go straight to `fetch` again, although the sender had given up before.
  endStart();
  fetch.mockResolvedValue(new Response("hello"));
  expect(await (await send("/d")).text()).toBe("hello");
});

it("keeps waiting if the game cannot start without the server", async () => {
  const { send } = createStartRequests({ fetch: hangs, canStartOffline: () => false });
  const settled = vi.fn();
  void send("/a").then(settled, settled);
  // Five times the limit, to show that no time limit applies here.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(settled).not.toHaveBeenCalled();
});
