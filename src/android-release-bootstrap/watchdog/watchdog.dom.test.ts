/*
 * Checks when the watchdog commits, rejects or reloads, using fake timers and a recorded list of
 * calls. Each test boots a release in one role, lets visible, hidden or waiting time pass, and
 * compares the list, so both the order and the absence of calls are checked.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { startWatchdog } from "./watchdog";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  document.head.innerHTML = "";
  document.body.innerHTML = "";
});

/**
 * The meta tags are written before the watchdog starts. Messages are recorded without their
 * prefix, so ZELVO_RELEASE_COMMIT appears as "COMMIT", in one list with "reload".
 */
function boot(role: string, isGranted = true, isServerAnswering = async () => true) {
  document.head.innerHTML = `<meta name="zelvo-release" content="id"><meta name="zelvo-release-role" content="${role}">`;
  const calls: string[] = [];
  // A fresh target for each boot, so listeners from an earlier test cannot react to this one's
  // events.
  const window = new EventTarget();
  const globals = startWatchdog({
    window,
    document,
    async send({ type }) {
      calls.push(type.replace("ZELVO_RELEASE_", ""));
      return { ok: isGranted };
    },
    isServerAnswering,
    reload: () => calls.push("reload"),
  });
  return { calls, window, globals, ready: () => globals?.__zelvoReleaseReady() };
}

// Neither the later preload error nor 120 more seconds adds a call.
it.each([
  ["candidate", ["COMMIT"]],
  ["active", []],
])("a %s release that gets ready is never rejected afterwards", async (role, expected) => {
  const { calls, window, ready } = boot(role);
  ready();
  window.dispatchEvent(new Event("vite:preloadError"));
  await vi.advanceTimersByTimeAsync(120_000);
  expect(calls).toEqual(expected);
});

// The 120 hidden seconds do not count: after 59 visible ones nothing has happened, and one more
// completes the 60. A late ready() then commits nothing. A refused rejection still reloads a
// candidate, but not an active release.
it.each([
  ["candidate", false, ["REJECT", "reload"]],
  ["active", true, ["REJECT", "reload"]],
  ["active", false, ["REJECT"]],
])("a %s release fails after 60 visible seconds (granted: %s)", async (role, isGranted, expected) => {
  const { calls, ready } = boot(role, isGranted);
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  await vi.advanceTimersByTimeAsync(120_000);
  hidden.mockReturnValue(false);
  await vi.advanceTimersByTimeAsync(59_000);
  expect(calls).toEqual([]);
  await vi.advanceTimersByTimeAsync(1000);
  ready();
  expect(calls).toEqual(expected);
});

// No time passes here, so the active release's empty list shows only that it does not react at
// once.
it.each([
  ["candidate", ["REJECT", "reload"]],
  ["active", []],
])("a start-up error rejects only a candidate at once (%s)", async (role, expected) => {
  const { calls, globals } = boot(role);
  globals?.__zelvoReleaseFailed();
  await vi.advanceTimersByTimeAsync(0);
  expect(calls).toEqual(expected);
});

// The open dialog and the pending request each cover 600 seconds. After the request rejects, 58 +
// 2 seconds of ordinary time use up the limit.
it("time spent waiting for the player or the server does not count", async () => {
  const { calls, globals } = boot("candidate");
  document.body.innerHTML = "<dialog open></dialog>";
  await vi.advanceTimersByTimeAsync(600_000);
  document.body.innerHTML = "";
  globals?.__zelvoReleaseRequest(new Promise((_, reject) => setTimeout(reject, 600_000)));
  await vi.advanceTimersByTimeAsync(600_000);
  await vi.advanceTimersByTimeAsync(58_000);
  expect(calls).toEqual([]);
  await vi.advanceTimersByTimeAsync(2000);
  expect(calls).toEqual(["REJECT", "reload"]);
});

// With no answer from the server the failure sends nothing, so a later ready() can still commit.
it("a failure during an outage leaves a candidate on probation", async () => {
  const { calls, globals, ready } = boot("candidate", true, async () => false);
  globals?.__zelvoReleaseFailed();
  await vi.advanceTimersByTimeAsync(120_000);
  expect(calls).toEqual([]);
  ready();
  expect(calls).toEqual(["COMMIT"]);
});
