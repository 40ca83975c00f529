/*
 * Opens the frame unlock dialog in the document with fake timers and checks that clicks count only
 * after its input delay.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { createFrameUnlockModal } from "./unlock-modal";
import { unlockRewards } from "./unlock-reward";

test("ignores presses that were meant for the game when it opens", () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const onConfirm = vi.fn();
  const reward = unlockRewards({ frameIds: ["bazok-v1-grey"], backdropIds: [] })[0]!;
  createFrameUnlockModal({ host: document.body, playSound() {}, onConfirm }).open(reward);
  const dialog = document.querySelector("dialog")!;
  const button = document.getElementById("frame-unlock-confirm")!;

  button.click();
  dialog.click();
  expect([dialog.open, onConfirm.mock.calls]).toEqual([true, []]);

  // Fires the timer that lifts the lock, so the same button now closes the dialog and hands over
  // the reward given to open.
  vi.runAllTimers();
  button.click();
  expect([dialog.open, onConfirm.mock.calls]).toEqual([false, [[reward]]]);
});
