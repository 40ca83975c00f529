import { expect, it } from "vitest";
import type { Risk } from "../../render/touch/unread";
import type { Layer } from "./layers";
import { createQuestionGuard } from "./question-guard";

const POINT = { x: 1, y: 1, width: 96, height: 96 };

/** A pet's screen with a panel over it, either of which can ask a question. */
function device() {
  const shown = {
    pet: null as unknown,
    panel: null as unknown,
    isPanelOpen: false,
    isCovered: false,
    risk: "cost" as Risk | null,
  };
  let now = 0;
  const layers: Layer[] = [
    { isOpen: () => true, draw() {}, question: () => shown.pet, risk: () => shown.risk },
    { isOpen: () => shown.isPanelOpen, isOpaque: true, draw() {}, question: () => shown.panel },
  ];
  const guard = createQuestionGuard({
    layers,
    isCovered: () => shown.isCovered,
    monotonicNow: () => now,
  });
  return {
    guard,
    /** Changes what is showing, and draws it at this time. */
    show(change: Partial<typeof shown>, at = now): void {
      now = at;
      Object.assign(shown, change);
      guard.update();
      guard.showFrame();
    },
    /** Opens a question that has not been drawn yet. */
    open(question: string): void {
      shown.pet = question;
    },
    /** Presses at these times, and returns which of the presses count. A busy page handles them later. */
    press(times: number[], delay = 0): number[] {
      return times.filter((time) => {
        now = time + delay;
        return !guard.ignores(POINT, { timeStamp: time });
      });
    },
  };
}

it.each<[Risk | null, number[], number[]]>([
  ["cost", [1399, 1799], [1799]],
  ["loss", [1400, 2199, 2999], [2999]],
  // A series of taps is one tap, but only what destroys something waits for its end.
  ["cost", [1130, 1490, 1850, 2210, 2499, 2500], [2500]],
  ["choice", [1799, 2499, 2500], [2500]],
  ["loss", [1520, 2100, 2800, 3590], []],
  // What costs nothing, such as NO, need not wait for a pause.
  [null, [1130, 1300, 1400], [1400]],
])(
  "a question with the risk %s that shows after 1000 ms, pressed at %j, counts %j",
  (risk, times, counted) => {
    const { show, press } = device();
    show({ pet: "erase?", risk }, 1000);
    expect(press(times)).toEqual(counted);
  },
);

it("a press counts by its own time, not by when a busy page handles it", () => {
  const { guard, show, press } = device();
  show({ pet: "erase?" }, 1000);
  expect(press([1130], 1000)).toEqual([]);
  expect(press([1600], 1000)).toEqual([1600]);
  show({ pet: "fuse?" }, 3000);
  const smallWindow = { performance: { now: () => 50 } };
  expect(guard.ignores(POINT, { timeStamp: 40, view: smallWindow })).toBe(true);
});

it("no press counts before a frame has shown the question, nor soon after it is uncovered", () => {
  const { show, press, open } = device();
  open("fuse?");
  expect(press([5000])).toEqual([]);
  show({}, 6000);
  expect(press([6399, 6799])).toEqual([6799]);
  show({ isCovered: true }, 7000);
  show({ isCovered: false }, 8000);
  expect(press([8399])).toEqual([]);
});

it("menus, games and covered questions take presses at once", () => {
  const { show, press } = device();
  show({ isPanelOpen: true }, 1000);
  expect(press([1000])).toEqual([1000]);
  show({ pet: "erase?" }, 2000);
  expect(press([2000])).toEqual([2000]);
  show({ panel: "buy?" }, 3000);
  expect(press([3399])).toEqual([]);
});
