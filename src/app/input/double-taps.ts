import { isPrimaryPointer, isSamePlace, toCanvasPoint } from "../../render/touch/tap-guard";
import { pressTime } from "../../render/touch/unread";
import { type Layer, placeAt } from "../device/layers";

/** Two taps on one spot within this time may be one that the player made twice by accident. */
const DOUBLE_TAP_MS = 350;

interface Tap {
  event: PointerEvent;
  madeAt: number;
  /** What was under the finger. */
  place: unknown;
}

export type DoubleTaps = ReturnType<typeof createDoubleTaps>;

/**
 * Keeps the second tap of a double tap from answering what the first one has uncovered or opened. Whatever is still in
 * its place can be tapped at any speed.
 */
export function createDoubleTaps(canvas: HTMLCanvasElement, layers: readonly Layer[]) {
  let counted: Tap | null = null;
  let pressed: PointerEvent | null = null;
  let ignored: PointerEvent | null = null;
  let frameTimer = 0;
  /** The page's own, also while the canvas is in the small window. */
  const { body } = canvas.ownerDocument;

  /** The page does not see taps on an advert or another page in a frame, so for a moment frames get none. */
  function shieldFrames(): void {
    body.classList.add("just-tapped");
    clearTimeout(frameTimer);
    frameTimer = window.setTimeout(() => body.classList.remove("just-tapped"), DOUBLE_TAP_MS);
  }

  /** On a small screen, the device's controls are closer together than the page's. */
  function isSameSpot(first: PointerEvent, second: PointerEvent): boolean {
    const device = canvas.closest(".ombricase");
    const isOnDevice = [first, second].every(({ target }) => device?.contains(target as Node));
    return isSamePlace(first, second, isOnDevice ? canvas.getBoundingClientRect().width / 8 : undefined);
  }

  /** Returns what is there now. All of a dialog is one place, and so is a button, which may redraw its content. */
  function placeUnder(event: PointerEvent): unknown {
    const { target, clientX, clientY } = event;
    const page = target instanceof Node ? target.ownerDocument : null;
    const element = page?.elementFromPoint(clientX, clientY);
    const point = element === canvas && toCanvasPoint(canvas, event);
    if (point) return placeAt(layers, { ...point, width: canvas.width, height: canvas.height });
    return element?.closest("dialog") ?? element?.closest("button") ?? element;
  }

  return {
    /** Call for every pointerdown, before anything handles it. */
    press(event: PointerEvent): void {
      if (!isPrimaryPointer(event)) return;
      pressed = event;
      shieldFrames();
      const madeAt = pressTime(event, performance.now());
      const first = counted;
      const isDoubleTap =
        first !== null && madeAt - first.madeAt < DOUBLE_TAP_MS && isSameSpot(first.event, event);
      if (isDoubleTap && placeUnder(first.event) !== first.place) ignored = event;
      else counted = { event, madeAt, place: placeUnder(event) };
    },

    /** Whether the device must not take this press for a tap. */
    ignores: (event: Event): boolean => event === ignored,

    /** Call for every click, before anything handles it. */
    click(event: MouseEvent): void {
      const press = pressed;
      pressed = null;
      // Screen readers click without a press, and a click from the keyboard has a detail of 0.
      if (!press || event.detail === 0) return;
      // A press on the canvas can open a dialog, in which its click would land.
      const isStray = press.target === canvas && event.target !== canvas;
      // Modals have a guard of their own, which must see every click.
      const isInModal = event.target instanceof Element && event.target.closest(".modal") !== null;
      if (!isStray && (press !== ignored || isInModal)) return;
      event.preventDefault();
      event.stopPropagation();
    },
  };
}
