import { expect, it } from "vitest";
import type { Layer } from "./layers";
import { createQuestionGuard } from "./question-guard";

/** A pet's screen with a panel over it, either of which can ask a question. */
function device() {
  const shown = { pet: null as unknown, panel: null as unknown, isPanelOpen: false, isCovered: false };
  let now = 0;
  const layers: Layer[] = [
    { isOpen: () => true, draw() {}, question: () => shown.pet },
    { isOpen: () => shown.isPanelOpen, isOpaque: true, draw() {}, question: () => shown.panel },
  ];
  const isUnread = createQuestionGuard({
    layers,
    isCovered: () => shown.isCovered,
    monotonicNow: () => now,
  });
  return {
    isUnread,
    /** Changes what is showing, and returns whether it is unread after each of these times. */
    after(change: Partial<typeof shown>, ...times: number[]): boolean[] {
      Object.assign(shown, change);
      isUnread();
      const changedAt = now;
      return times.map((time) => {
        now = changedAt + time;
        return isUnread();
      });
    },
  };
}

it("a question is unread for 400 ms after it opens, changes or is uncovered", () => {
  const { after } = device();
  expect(after({ pet: "erase?" }, 0, 399, 400)).toEqual([true, true, false]);
  expect(after({ pet: "fuse?" }, 399, 400)).toEqual([true, false]);
  // An ordinary panel takes presses at once.
  expect(after({ isPanelOpen: true }, 0, 1000)).toEqual([false, false]);
  expect(after({ isPanelOpen: false }, 399, 400)).toEqual([true, false]);
  expect(after({ isCovered: true }, 1000)).toEqual([false]);
  expect(after({ isCovered: false }, 399, 400)).toEqual([true, false]);
});

it("menus and games never are", () => {
  expect(device().after({ isPanelOpen: true }, 0)).toEqual([false]);
  expect(device().after({ pet: "erase?", isPanelOpen: true }, 0)).toEqual([false]);
});
