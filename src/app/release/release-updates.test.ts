/*
 * Tests release adoption, the limit on reloads and the handover from a packaged copy, with a
 * simulated worker, page and clock. The worker answers each message through the port it is given,
 * with the status chosen for the test.
 */
import { expect, it, vi } from "vitest";
import { memoryArea } from "../../shared/testing";
import { createReleaseUpdates } from "./release-updates";

function setup({ status = "adopted", isPackaged = false } = {}) {
  const postMessage = vi.fn((_message, [port]: MessagePort[]) => port?.postMessage({ ok: true, status }));
  const storage = memoryArea();
  const location = {
    href: "https://game.test/index.html?widgetTarget=food&x=1",
    reload: vi.fn(),
    replace: vi.fn(),
  };
  const clock = { now: 1_000_000 };
  const updates = createReleaseUpdates({
    container: { ready: Promise.resolve({ active: { postMessage } }) } as unknown as ServiceWorkerContainer,
    bridge: {},
    // The same area is returned each time, so the stored time of a reload is still there at the
    // next attempt.
    openStorage: () => storage,
    document: {
      documentElement: { dataset: { zelvoPackagedClient: String(isPackaged) } },
      // Each release tag reads "8", so the page starts at generation 8.
      querySelector: () => ({ content: "8" }),
    } as unknown as Document,
    location,
    now: () => clock.now,
  });
  return { updates, postMessage, location, clock };
}

it.each([
  ["adopted", 1],
  ["rollout-gated", 0],
])("a newer generation is adopted once; '%s' gives %i reloads", async (status, reloads) => {
  const { updates, postMessage, location } = setup({ status });
  // 0 is older, 8.5 is not a whole number and 8 is the page's own, so all three are ignored. The
  // first 9 is adopted, and the second is no longer newer.
  for (const generation of [0, 8.5, 8, 9, 9]) updates.observeServerReleaseGeneration(generation);
  // Replies arrive in order, so two more round trips outlast the adoption.
  await updates.check();
  await updates.check();
  expect(postMessage.mock.calls.filter(([{ type }]) => type === "ZELVO_RELEASE_ADOPT")).toHaveLength(1);
  expect(location.reload).toHaveBeenCalledTimes(reloads);
  expect(updates.buildVersionLabel).toBe("Version 8");
});

it("reloads at most once a minute", () => {
  const { updates, location, clock } = setup();
  // The attempts come at 0, 30 and 60 seconds. The first finds no stored time and reloads, the
  // second is too early and leaves that time unchanged, and the third reaches the full minute.
  for (const elapsedMs of [0, 30_000, 30_000]) {
    clock.now += elapsedMs;
    updates.reloadGuarded();
  }
  expect(location.reload).toHaveBeenCalledTimes(2);
});

it.each([
  [true, "staged", ["https://game.test/?widgetTarget=food&client=android-release-0123456789ab"]],
  [true, "rollout-excluded", []],
  [false, "staged", []],
])("hands over a packaged copy (%s) after the check says %s", (isPackaged, status, expected) => {
  const { updates, location } = setup({ isPackaged });
  updates.handOverPackagedClient({ ok: true, status, releaseId: "0123456789abcdef" });
  expect(location.replace.mock.calls.map(String)).toEqual(expected);
});
