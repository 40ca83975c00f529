/*
 * The notice queue and the frame watch run together here, against a mocked server and a clock that
 * `play` moves on. Opening a notice sets `home.isFree` to false, as a real dialog would cover the
 * screen, so a test must free it again before the next one can appear. `shown` lists the opened
 * frames and `claim` records the calls to the server.
 */
import { expect, test, vi } from "vitest";
import { testPet } from "../../core/testing";
import { testFrames } from "../../panels/frames/testing";
import { createFrameWatch } from "./frame-watch";
import { createNoticeQueue } from "./notice-queue";

/** A page that watches for new frames. A notice covers the home screen until `home.isFree` is set again. */
function testPage(unpresentedFrameIds: string[] = [], search = "") {
  const { frames, cloudClient, logger } = testFrames();
  cloudClient.reconcileFrames.mockResolvedValue({ unpresentedFrameIds });
  const claimPresentationBundle = vi.fn(async (_: string[]) => ({ claimed: true }));
  const home = { isFree: true };
  const shown: unknown[] = [];
  const pet = testPet();
  let clock = 0;
  const monotonicNow = () => clock;
  const notices = createNoticeQueue({ isFree: () => home.isFree, monotonicNow, logger });
  const watch = createFrameWatch({
    cloudClient: { claimPresentationBundle },
    frames,
    notices,
    loadModal: async () => ({
      open({ frame }) {
        shown.push(frame?.id);
        home.isFree = false;
      },
    }),
    location: { hostname: "localhost", search },
    isOnline: () => true,
    monotonicNow,
    logger,
  });
  async function play(seconds: number): Promise<void> {
    // One frame stands for one second, so `play(5)` runs five frames and moves the clock by 5000
    // ms.
    for (let frame = 0; frame < seconds; frame += 1) {
      watch(pet, { seconds: 1, page: { hidden: false, hasFocus: () => true }, result: null });
      notices.advance();
      // Lets pending promises finish, so that a claim or check started in this frame has settled
      // before the clock moves.
      await new Promise((resolve) => setImmediate(resolve));
      clock += 1000;
    }
  }
  return { pet, home, shown, play, claim: claimPresentationBundle, reconcile: cloudClient.reconcileFrames };
}

test("claims each notice only when the home screen is free for it, and shows it once", async () => {
  const { pet, home, shown, play, claim } = testPage(["bazok-v1-grey", "bazok-v2-black"]);
  home.isFree = false;
  await play(5);
  expect(claim).not.toHaveBeenCalled();
  home.isFree = true;
  await play(5);
  // The second notice is queued but not claimed, because the first one still covers the screen.
  expect([shown, claim.mock.calls]).toEqual([["bazok-v1-grey"], [[["frame-unlock:bazok-v1-grey"]]]]);
  // New progress causes another check, which returns the same two frames. They must not be shown
  // again.
  pet.questAreaUnlocks = { island: 2 };
  for (const _ of [1, 2]) {
    home.isFree = true;
    await play(5);
  }
  expect(shown).toEqual(["bazok-v1-grey", "bazok-v2-black"]);
});

test("holds a claimed notice back if the player has left the home screen meanwhile", async () => {
  const { home, shown, play, claim } = testPage(["bazok-v1-grey"]);
  // The home screen is covered while the claim is under way, after the queue has found it free.
  claim.mockImplementation(async () => {
    home.isFree = false;
    return { claimed: true };
  });
  await play(5);
  expect(shown).toEqual([]);
  home.isFree = true;
  // One frame is enough, because the queue has kept the claimed notice. A second claim would be
  // wasted, so the count stays at 1.
  await play(1);
  expect([shown, claim.mock.calls.length]).toEqual([["bazok-v1-grey"], 1]);
});

test("shows a local preview without a claim, and still announces that frame when it is earned", async () => {
  const { home, shown, play, claim } = testPage(["bazok-v3-purple"], "?preview=frame-unlock");
  await play(5);
  expect([shown, claim.mock.calls]).toEqual([["bazok-v3-purple"], []]);
  home.isFree = true;
  await play(5);
  // The preview and the earned frame are the same one, shown twice under different keys.
  expect(shown).toHaveLength(2);
});

test("retries a failed claim after a while, and skips what another device has shown", async () => {
  const { shown, play, claim } = testPage(["bazok-v1-grey", "bazok-v2-black"]);
  // The failed notice goes behind the second one. After the delay the second is claimed first and
  // skipped, and then the first succeeds with the default answer.
  claim.mockRejectedValueOnce(new Error("lost")).mockResolvedValueOnce({ claimed: false });
  await play(5);
  expect(claim).toHaveBeenCalledOnce();
  await play(5);
  expect(shown).toEqual(["bazok-v1-grey"]);
});

test("retries a failed check after 5, 15 and 45 seconds, then waits for new progress", async () => {
  const { pet, play, reconcile } = testPage();
  reconcile.mockRejectedValue(new Error("lost"));
  const checks: number[] = [];
  // Checks run at 0, 5, 20 and 65 seconds. Each span ends just before the next is due, so the
  // counts are 1, 2 and 3, and the last 100 seconds add only the fourth.
  for (const seconds of [5, 15, 45, 100]) {
    await play(seconds);
    checks.push(reconcile.mock.calls.length);
  }
  expect(checks).toEqual([1, 2, 3, 4]);
  pet.questAdventureProgress = { island: [1] };
  await play(1);
  expect(reconcile).toHaveBeenCalledTimes(5);
});
