/*
 * Runs the whole start against a fake worker, container and page, with the clock under the test's
 * control. Each test changes the device or the container that setup returns, calls start, and then
 * checks the outcome, the messages sent or the calls on the location. Messages still go through
 * the real exchange code, since the fake worker answers on the port it receives.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { memoryArea } from "../../shared/testing";
import type { ReleaseMessage } from "../format/messages";
import { type BootstrapDeps, startVerifiedRelease } from "./start";
import { resolveTranslation } from "./translations";

// Other scheduling functions stay real, so message ports can still deliver while the clock stands
// still.
beforeEach(() => void vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] }));
afterEach(() => void vi.useRealTimers());

const FOLDER = "https://game.test/android-release-bootstrap/";

/**
 * Has the form of a release id, so the status reply counts as an installed release.
 */
const INSTALLED = { activeReleaseId: "a".repeat(64) };

function setup({ query = "", isPinned = true, bridge = {} as BootstrapDeps["bridge"] } = {}) {
  const device = {
    /** Whether the server answers each probe in turn. */
    answers: [] as boolean[],
    state: INSTALLED as object,
    canStage: true,
  };
  const sent: ReleaseMessage[] = [];
  const worker = Object.assign(new EventTarget(), {
    scriptURL: `${FOLDER}push-sw.js`,
    state: "activated",
    // A status request succeeds even when staging is refused, which lets a test combine an
    // installed release with a failed check. The "lost" ends up in the failure reason.
    postMessage(message: ReleaseMessage, [port]: MessagePort[]) {
      const { type } = message;
      sent.push(message);
      const ok = type === "ZELVO_RELEASE_STATUS" || device.canStage;
      port?.postMessage({ ok, status: ok ? "staged" : "lost", state: device.state });
    },
  });
  // The scope equals "../" seen from the page's folder, as a pinned start expects. Any other scope
  // would leave the wait for control unfinished.
  const registration = { scope: "https://game.test/", active: worker, update: async () => {} };
  const container = Object.assign(new EventTarget(), {
    controller: worker as typeof worker | null,
    ready: Promise.resolve(),
    register: vi.fn(async () => registration),
  });
  const location = { href: `${FOLDER}bootstrap.html${query}`, replace: vi.fn(), reload: vi.fn() };
  const screen = { setStatus() {}, showFailure: vi.fn() };
  // Shared by both storages and kept between calls of start, so a second call sees what the first
  // one stored, like a reload in the same tab.
  const storage = memoryArea();
  /** Lets `ms` pass, then waits for the outcome. */
  async function start(ms = 0) {
    const completion = startVerifiedRelease({
      isPinned,
      bridge,
      location,
      screen,
      // Once the list is used up, the server counts as answering.
      isServerAnswering: async () => device.answers.shift() ?? true,
      serviceWorker: () => container as unknown as ServiceWorkerContainer,
      localStorage: () => storage,
      sessionStorage: () => storage,
    });
    await vi.advanceTimersByTimeAsync(ms);
    return completion;
  }
  return { start, sent, device, container, location, screen };
}

// The two failures cost pauses of 1000 and 2000 ms, hence the 3000. The seed arrives trimmed, and
// the empty "client" and the unknown "x" are dropped from the address.
it("retries the registration, uses the shell's seed and carries the deep link", async () => {
  const bridge = { getRuntimeContract: () => "not JSON", getDeviceId: () => " phone-1 " };
  const { start, sent, container, location } = setup({ query: "?battleInvite=4&client=&x=1", bridge });
  container.register.mockRejectedValueOnce(new Error("busy")).mockRejectedValueOnce(new Error("busy"));
  expect(await start(3000)).toEqual({ ok: true, status: "staged" });
  expect(sent).toContainEqual(expect.objectContaining({ cohortSeed: "phone-1" }));
  expect(String(location.replace.mock.lastCall)).toBe("https://game.test/?battleInvite=4");
});

it("sends no check when only the cached release is wanted", async () => {
  const { start, sent } = setup({ query: "?zelvoCachedActive=1" });
  expect(await start()).toEqual({ ok: true, status: "cached-active" });
  expect(sent.map(({ type }) => type)).toEqual(["ZELVO_RELEASE_STATUS"]);
});

const CACHED = { ok: true, status: "cached-active" };
const REFUSED = { ok: false, reason: "Release stable recusado: lost" };

// The first answer is for the probe at the start, the second for the one after a failed download.
// Without an installed release that second probe is not made, so one answer is enough in the
// second row.
it.each([
  ["without a connection", [false], INSTALLED, CACHED],
  ["without a connection or an installed release", [false], {}, REFUSED],
  ["whose connection fails during the download", [true, false], INSTALLED, CACHED],
  ["whose worker refuses the new release", [true, true], INSTALLED, REFUSED],
])("a start %s ends as expected", async (_, answers, state, outcome) => {
  const { start, device } = setup();
  Object.assign(device, { answers, state, canStage: false });
  expect(await start()).toEqual(outcome);
});

// A timeout is not retried by the registration itself. A pinned page stops there; otherwise the
// whole start runs again, which takes 15 + 3 + 15 + 8 + 15 = 56 seconds and fits into the 60.
it.each([
  [true, 1],
  [false, 3],
])("a registration that hangs (pinned: %s) is tried %i times", async (isPinned, attempts) => {
  const { start, container } = setup({ isPinned });
  container.register.mockReturnValue(new Promise(() => {}));
  expect(await start(60_000)).toEqual({
    ok: false,
    reason: "Registro do atualizador excedeu o tempo limite",
  });
  expect(container.register).toHaveBeenCalledTimes(attempts);
});

// A SecurityError skips the registration's pauses, so the start ends without moving the clock.
it("explains blocked storage at once", async () => {
  const { start, container, screen } = setup();
  container.register.mockRejectedValue(new DOMException("denied", "SecurityError"));
  await start();
  expect(screen.showFailure).toHaveBeenCalledWith("denied", true);
});

// The first start waits 15 seconds for control, leaves its mark and reloads. The second finds the
// mark and reports the timeout instead.
it("reloads only once to regain control", async () => {
  const { start, container, location } = setup();
  container.controller = null;
  expect(await start(15_000)).toEqual({ ok: true, reloading: true });
  expect(await start(15_000)).toEqual({
    ok: false,
    reason: "Controle do atualizador excedeu o tempo limite",
  });
  expect(location.reload).toHaveBeenCalledOnce();
});

// "de" has no texts, so the first list falls through to "PT-br", whatever its case, and the second
// to English.
it("takes the first language that it knows", () => {
  expect([["de", "PT-br", "en"], ["de"]].map((tags) => resolveTranslation(tags).lang)).toEqual([
    "pt-BR",
    "en",
  ]);
});
