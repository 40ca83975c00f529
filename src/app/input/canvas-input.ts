import type { ScreenPoint } from "../../render/device-screen";
import { isPrimaryPointer, type TapGuard, toCanvasPoint } from "../../render/touch/tap-guard";
import type { HeldPress, Layer } from "../device/layers";

/** A press that has moved so many pixels of the screen is no tap. */
const TAP_PIXELS = 6;
const TOUCH_PULSE_MS = 12;

export interface CanvasInputDeps {
  canvas: HTMLCanvasElement;
  /** Drawn in this order; the last one is asked first. */
  layers: readonly Layer[];
  taps: TapGuard;
  render(): unknown;
  /** A short pulse that fingers feel; missing where the device has none. */
  vibrate?: ((ms: number) => unknown) | undefined;
}

interface Gesture extends HeldPress {
  lastY: number;
  travelled: number;
}

export type CanvasInput = ReturnType<typeof createCanvasInput>;

/** Takes presses, drags and the resting pointer to the layer that they are meant for. */
export function createCanvasInput({ canvas, layers, taps, render, vibrate }: CanvasInputDeps) {
  let gesture: Gesture | null = null;

  function pointOf(event: Event): ScreenPoint | null {
    const point = toCanvasPoint(canvas, event);
    return point && { ...point, width: canvas.width, height: canvas.height };
  }

  /** The answer of the first open layer, from the top, that has one. */
  function ask<Answer>(question: (layer: Layer) => Answer | false | undefined): Answer | false {
    for (const layer of layers.toReversed()) {
      const answer = layer.isOpen() && question(layer);
      if (answer) return answer;
    }
    return false;
  }

  /** A layer that answers at all hides those below it from the pointer. */
  function hover(point: ScreenPoint): boolean {
    for (const layer of layers.toReversed()) {
      const answer = layer.isOpen() ? layer.hover?.(point) : undefined;
      if (answer !== undefined) return answer;
    }
    return false;
  }

  function setCursor(isOverControl: boolean): void {
    const cursor = isOverControl ? "pointer" : "default";
    if (canvas.style.cursor !== cursor) canvas.style.cursor = cursor;
  }

  function press(event: Event): void {
    const point = isPrimaryPointer(event) ? pointOf(event) : null;
    if (!point) return;
    event.preventDefault();
    if (!taps.begin(event)) return;
    canvas.focus({ preventScroll: true });
    if (isTouch(event)) vibrate?.(TOUCH_PULSE_MS);
    capturePointer(event);
    const held = ask((layer) => layer.press?.({ ...point, event }));
    gesture = typeof held === "object" ? { ...held, lastY: point.y, travelled: 0 } : null;
    void render();
  }

  function move(event: Event): void {
    const point = pointOf(event);
    if (!point) return;
    if (gesture) {
      event.preventDefault();
      const step = gesture.lastY - point.y;
      gesture.lastY = point.y;
      gesture.travelled += Math.abs(step);
      gesture.drag(step);
    } else if (event.target === canvas && !isTouch(event)) {
      setCursor(hover(point));
    }
  }

  function release(event: Event): void {
    if (!taps.end(event)) return;
    const ended = gesture;
    gesture = null;
    const isTap = ended && ended.travelled < TAP_PIXELS && !event.type.endsWith("cancel");
    if (!isTap) return;
    ended.tap?.();
    void render();
  }

  /** A drag goes on outside the screen. */
  function capturePointer(event: Event): void {
    if (!("pointerId" in event)) return;
    try {
      canvas.setPointerCapture(Number(event.pointerId));
    } catch {
      // The finger has left already.
    }
  }

  return {
    press,
    move,
    release,
    leave(): void {
      if (gesture) return;
      for (const layer of layers) layer.leave?.();
      setCursor(false);
    },
    /** A second finger turns the press into something else. */
    dropGesture(): void {
      gesture = null;
    },
    isDragging: () => gesture !== null,
    key: (event: KeyboardEvent): boolean => ask((layer) => layer.key?.(event)),
    wheel: (deltaY: number): boolean => ask((layer) => layer.wheel?.(deltaY)),
  };
}

function isTouch(event: Event): boolean {
  return event.type.startsWith("touch") || ("pointerType" in event && event.pointerType === "touch");
}
