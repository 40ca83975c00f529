/*
 * Checks the reward labels and wheel geometry as plain functions, and drives both controllers
 * through their buttons in a DOM, with a fake clock and stub clients. setUp builds the daily
 * controller and returns the object its client answers with, so a test can change what the next
 * sync reports. The clock starts at 0, so due times read as milliseconds from the start.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { DailyRewardResponse } from "../../cloud/client/responses";
import { memoryStorage } from "../../cloud/testing";
import { CodedError } from "../../shared/errors";
import { createDailyRewardController } from "./daily-reward";
import { createPrizeWheelController, segmentPosition } from "./prize-wheel";
import { formatCountdown, formatRewardLabel } from "./reward-labels";

const READY = { canClaim: true, cycleDay: 2, track: [], lastClaimDay: "2026-03-03" };
const part = (name: string) => document.getElementById(`daily-reward-${name}`)!;
const isOpen = () => part("modal").hasAttribute("open");

beforeEach(() => {
  // Removes the buttons and dialogs of the previous test; ids are looked up in the whole document,
  // so a leftover would be found first.
  document.body.replaceChildren();
  // Must precede setUp, so that `Date.now` and the interval started by init both follow the fake
  // clock.
  vi.useFakeTimers({ now: 0 });
});
afterEach(() => void vi.useRealTimers());

async function setUp(
  status: DailyRewardResponse["status"],
  claim = async (): Promise<DailyRewardResponse> => ({}),
) {
  const server = { status };
  const daily = createDailyRewardController({
    cloudClient: { isAuthenticated: () => true, getDailyReward: async () => server, claimDailyReward: claim },
    tray: document.body,
    tabStorage: memoryStorage(),
    onEconomy: () => {},
    showBanner: () => {},
    playSound: () => {},
    now: Date.now,
    logger: { warn: () => {}, error: () => {} },
  });
  await daily.init();
  return { daily, server };
}

test("labels, countdown and wheel positions", () => {
  expect(formatRewardLabel({ spins: 2, batteries: 1, bits: 0 })).toBe("1 BATTERY + 2 SPIN");
  expect(formatRewardLabel({ careCleaners: 2 })).toBe("2 CARE CLEANERS");
  // 90,061,000 ms is 25 h 1 min 1 s, so hours run past 24; 1 ms rounds up to a second and a past
  // time gives zero.
  expect([90_061_000, 1, -5000].map(formatCountdown)).toEqual(["25:01:01", "00:00:01", "00:00:00"]);
  expect([0, 1, 2].map((index) => segmentPosition(index, 8))).toMatchObject([
    { x: 128, y: 44 },
    { x: 187, y: 69 },
    { x: 212, y: 128, angle: 90 },
  ]);
});

test("the prompt shows once per tab, cannot be closed during a claim and resolves when closed", async () => {
  const { daily } = await setUp(READY, async () => ({ claimed: true, reward: { bits: 150 } }));
  const closed = vi.fn();
  void daily.promptIfReady().then(closed);
  part("claim").click();
  // Falls within the 900 ms of suspense, so it is ignored; the check that `closed` was not called
  // depends on this.
  part("close").click();
  await vi.advanceTimersByTimeAsync(900);
  expect(part("result").textContent).toContain("YOU GOT 150 BITS");
  expect(closed).not.toHaveBeenCalled();

  part("close").click();
  await vi.advanceTimersByTimeAsync(0);
  expect(closed).toHaveBeenCalled();
  // The status still says claimable, as the claim's answer carried none, so only the stored key
  // stops this prompt.
  await daily.promptIfReady();
  expect(isOpen()).toBe(false);
});

test.each([
  [{ status: 401 }, "SESSION EXPIRED - SIGN IN AGAIN"],
  [{ status: 409, code: "PET_OFFLINE_LEASED" }, "OFFLINE SESSION ACTIVE - RECONNECT"],
  [{ status: 503 }, "SERVER BUSY - TRY AGAIN"],
])("a claim that fails with %j says so and can be retried", async (fields, text) => {
  await setUp(READY, () => Promise.reject(new CodedError("No", fields)));
  part("button").click();
  part("claim").click();
  // There is no need to pass the 900 ms, because a rejection ends the suspense at once.
  await vi.advanceTimersByTimeAsync(0);
  expect([part("reset").textContent, part("claim").textContent]).toEqual([text, "OPEN CHEST"]);
});

test("the chest becomes ready when its countdown ends", async () => {
  const { server } = await setUp({ ...READY, canClaim: false, nextClaimAt: 3000 });
  // The controller sees this only when the tick at 3000 reloads.
  server.status = READY;
  await vi.advanceTimersByTimeAsync(2000);
  expect(part("countdown").textContent).toBe("00:00:01");
  await vi.advanceTimersByTimeAsync(1000);
  expect(part("countdown").textContent).toBe("READY");
});

test("the wheel shows the failure and the server's count after a spin whose response was lost", async () => {
  let spins = 1;
  const wheel = createPrizeWheelController({
    cloudClient: {
      isAuthenticated: () => true,
      getPrizeWheel: async () => ({ status: { spins, canSpin: spins > 0, wheel: [] } }),
      async spinPrizeWheel() {
        spins -= 1;
        throw new TypeError("Failed to fetch");
      },
    },
    tray: document.body,
    onEconomy: () => {},
    onOpen: () => {},
    showBanner: () => {},
    playSound: () => {},
    logger: { warn: () => {}, error: () => {} },
  });
  await wheel.refresh();
  const spin = document.getElementById("prize-wheel-spin")!;
  spin.click();
  await vi.advanceTimersByTimeAsync(0);
  // Comes from the sync after the failure, which brings the count to 0 and leaves the error text
  // alone.
  expect(spin.textContent).toBe("NO SPINS");
  expect(document.getElementById("prize-wheel-spins")?.textContent).toBe("NO CONNECTION - TRY ONLINE");
});
