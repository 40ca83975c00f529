import { afterEach, expect, it, vi } from "vitest";
import { createDoubleTaps } from "./double-taps";

afterEach(() => vi.useRealTimers());

it("shields frames, whose presses the page does not see, until the last tap is old enough", () => {
  vi.useFakeTimers();
  const canvas = document.createElement("canvas");
  const { press } = createDoubleTaps(canvas, []);
  const isShielded = () => document.body.classList.contains("just-tapped");
  const states = [0, 200, 200, 200].map((interval, tap) => {
    vi.advanceTimersByTime(interval);
    if (tap < 2) press(new PointerEvent("pointerdown", { isPrimary: true }));
    // The first tap can open the small window, which takes the device.
    document.implementation.createHTMLDocument().body.append(canvas);
    return isShielded();
  });
  expect(states).toEqual([true, true, true, false]);
});
