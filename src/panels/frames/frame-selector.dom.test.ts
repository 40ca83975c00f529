/*
 * Drives the selector overlay with a real picker over test frames, through pointer events and
 * keys, and reads the position text to see where it landed. Fake timers let each slide finish
 * without waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createFrameSelectorOverlay } from "./frame-selector";
import { testFrames } from "./testing";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  document.body.replaceChildren();
});

function openSelector() {
  const { pick, logger } = testFrames();
  const picker = pick("frame");
  const stage = { device: document.body, gameCanvas: document.createElement("canvas") };
  const selector = createFrameSelectorOverlay({
    host: document.body,
    stage,
    isMotionReduced: () => false,
    logger,
  });
  selector.open(picker);
  const find = (name: string) => document.getElementById(`frame-selector-${name}`)!;
  async function position(): Promise<string | null> {
    // Runs the slide's pause and the promises that follow it, so the text is read after the final
    // render.
    await vi.runAllTimersAsync();
    return find("position").textContent;
  }
  return { picker, selector, find, position };
}

// The press is at 0, 0, so the release point is the distance. 31 pixels is too short and 32 just
// enough; 40 along loses to 50 across; 60 to the right goes back from the first option to the
// last.
test.each([
  [-31, 0, "1 / 29"],
  [-40, 50, "1 / 29"],
  [-32, 0, "2 / 29"],
  [60, 10, "29 / 29"],
])("a swipe of %i along and %i across leads to %s", async (clientX, clientY, expected) => {
  const { find, position } = openSelector();
  find("stage").dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  find("stage").dispatchEvent(new PointerEvent("pointerup", { bubbles: true, clientX, clientY }));
  expect(await position()).toBe(expected);
});

test("ignores moves and confirmations during a slide", async () => {
  const { picker, selector, position } = openSelector();
  // The keys arrive without a pause: the first starts a slide, and the other two fall within it
  // and are dropped.
  for (const key of ["ArrowRight", "ArrowRight", "Enter"]) selector.key(key);
  expect(await position()).toBe("2 / 29");
  expect(picker.onClose).not.toHaveBeenCalled();
});

test("stops sliding when a move fails", async () => {
  const { picker, selector, find, position } = openSelector();
  // Only the first move fails, so the second key press shows that the slide lock was released.
  vi.spyOn(picker, "move").mockRejectedValueOnce(new Error("no image"));
  selector.key("ArrowRight");
  expect([await position(), find("overlay").classList.contains("is-sliding")]).toEqual(["1 / 29", false]);
  selector.key("ArrowRight");
  expect(await position()).toBe("2 / 29");
});
