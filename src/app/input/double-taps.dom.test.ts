/*
 * Checks how taps on the device are judged by time, place and target. One test advances a fake
 * clock and watches the class on the page's body; the other sends two taps in quick succession and
 * asks whether the second is a double tap.
 */
import { afterEach, expect, it, vi } from "vitest";
import { createDoubleTaps } from "./double-taps";

afterEach(() => vi.useRealTimers());

it("shields frames, whose presses the page does not see, until the last tap is old enough", () => {
  vi.useFakeTimers();
  const canvas = document.createElement("canvas");
  const { press } = createDoubleTaps(canvas, []);
  const isShielded = () => document.body.classList.contains("just-tapped");
  // Only the first two rounds press, at 0 and 200 ms. The class is still there at 400 and gone at
  // 600, so the second tap restarts the wait.
  const states = [0, 200, 200, 200].map((interval, tap) => {
    vi.advanceTimersByTime(interval);
    if (tap < 2) press(new PointerEvent("pointerdown", { isPrimary: true }));
    // The first tap can open the small window, which takes the device.
    document.implementation.createHTMLDocument().body.append(canvas);
    return isShielded();
  });
  expect(states).toEqual([true, true, true, false]);
});

it.each([
  ["the same control", "canvas", 10, true],
  ["a control beside it", "canvas", 16, false],
  ["a button below the screen", "button", 30, false],
  ["a dialog that has opened there", "dialog", 30, true],
])(
  "after a tap on a small device, a quick one on %s is a double tap: %o",
  (_, selector, distance, expected) => {
    document.body.innerHTML =
      '<div class="ombricase"><canvas></canvas><button></button></div><dialog></dialog>';
    const canvas = document.querySelector("canvas")!;
    canvas.getBoundingClientRect = () => new DOMRect(0, 0, 96, 96);
    document.elementFromPoint = () => canvas;
    // Each tap opens another menu.
    const menus = { isOpen: () => true, draw() {}, placeAt: () => ({}) };
    // `placeAt` returns a new object on each call, so no two taps share a place by identity.
    const { press, ignores } = createDoubleTaps(canvas, [menus]);
    const tap = (target: Element, clientY: number) => {
      const event = new PointerEvent("pointerdown", { isPrimary: true, clientX: 32, clientY });
      // The event does not bubble, so the listener sits on the target itself, and `once` keeps it
      // from hearing a later tap.
      target.addEventListener("pointerdown", press as EventListener, { once: true });
      target.dispatchEvent(event);
      return ignores(event);
    };
    tap(canvas, 88);
    expect(tap(document.querySelector(selector)!, 88 + distance)).toBe(expected);
  },
);
