import type { ScreenPoint } from "../../render/device-screen";
import { isPrimaryPointer, type TapGuard, toCanvasPoint } from "../../render/touch/tap-guard";
import type { PressEvent } from "../../render/touch/unread";
import type { HeldPress, Layer, ScreenPress } from "../device/layers";
import type { QuestionGuard } from "../device/question-guard";
import type { DoubleTaps } from "./double-taps";

/** A press that moves this many canvas pixels is a drag, not a tap. */
const DRAG_THRESHOLD_PX = 6;
const TOUCH_PULSE_MS = 12;
/**
 * These only move a selection, so a question takes them at once. Otherwise a quick player would confirm the wrong
 * choice. Up and left are also the way back on some screens.
 */
const SELECTION_KEYS: ReadonlySet<string> = new Set(["ArrowDown", "ArrowRight"]);

export interface CanvasInputDeps {
  canvas: HTMLCanvasElement;
  /** In drawing order; input goes to the last one first. */
  layers: readonly Layer[];
  taps: TapGuard;
  /** Tells which presses and keys come too early to answer a question. */
  questions: Pick<QuestionGuard, "ignores">;
  doubleTaps: Pick<DoubleTaps, "ignores">;
  /** While this is true, a touch waits for its release or a drag, because it may turn out to be a pinch. */
  canPinch?(): boolean;
  render(): unknown;
  /** Undefined on devices that cannot vibrate. */
  vibrate?: ((ms: number) => unknown) | undefined;
}

interface Gesture extends HeldPress {
  pressed: ScreenPress;
  lastY: number;
  travelled: number;
}

export type CanvasInput = ReturnType<typeof createCanvasInput>;

/** Routes presses, drags, hovering, keys and the wheel to the layers. */
export function createCanvasInput(deps: CanvasInputDeps) {
  const { canvas, layers, taps, questions, doubleTaps, canPinch, render, vibrate } = deps;
  let gesture: Gesture | null = null;
  /** Becomes a tap on release or a drag on the way. After a double tap that is ignored, it can only drag. */
  let waitingPress: ScreenPress | null = null;

  function pointOf(event: Event): ScreenPoint | null {
    const point = toCanvasPoint(canvas, event);
    return point && { ...point, width: canvas.width, height: canvas.height };
  }

  /** Calls the open layers from the top down and returns the first truthy result. */
  function dispatch<Result>(handle: (layer: Layer) => Result | false | undefined): Result | false {
    for (const layer of layers.toReversed()) {
      const result = layer.isOpen() && handle(layer);
      if (result) return result;
    }
    return false;
  }

  /** A layer that returns anything but undefined blocks hovering on the layers below it. */
  function hover(point: ScreenPoint): boolean {
    for (const layer of layers.toReversed()) {
      const result = layer.isOpen() ? layer.hover?.(point) : undefined;
      if (result !== undefined) return result;
    }
    return false;
  }

  function setCursor(isOverControl: boolean): void {
    const cursor = isOverControl ? "pointer" : "default";
    if (canvas.style.cursor !== cursor) canvas.style.cursor = cursor;
  }

  /** Asked again on release, because a question may have opened since the finger came down. */
  const isIgnored = (pressed: ScreenPress) => questions.ignores(pressed, pressed.event);

  function press(event: Event): void {
    const point = isPrimaryPointer(event) ? pointOf(event) : null;
    if (!point) return;
    event.preventDefault();
    if (!taps.begin(event)) return;
    canvas.focus({ preventScroll: true });
    gesture = null;
    const pressed = { ...point, event };
    // The questions come first, because they count every tap of a series.
    if (isIgnored(pressed)) return;
    const isDoubleTap = doubleTaps.ignores(event);
    if (isTouch(event) && !isDoubleTap) vibrate?.(TOUCH_PULSE_MS);
    capturePointer(event);
    if (isDoubleTap || (isTouch(event) && canPinch?.())) waitingPress = pressed;
    else deliver(pressed);
  }

  function deliver(pressed: ScreenPress): void {
    waitingPress = null;
    if (isIgnored(pressed)) return;
    const held = dispatch((layer) => layer.press?.(pressed));
    gesture = typeof held === "object" ? { ...held, pressed, lastY: pressed.y, travelled: 0 } : null;
    void render();
  }

  function move(event: Event): void {
    const point = pointOf(event);
    if (!point) return;
    if (waitingPress && Math.abs(point.y - waitingPress.y) >= DRAG_THRESHOLD_PX) deliver(waitingPress);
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
    const isCancelled = event.type.endsWith("cancel");
    if (waitingPress && !isCancelled && !doubleTaps.ignores(waitingPress.event)) deliver(waitingPress);
    waitingPress = null;
    const ended = gesture;
    gesture = null;
    const isTap = ended && ended.travelled < DRAG_THRESHOLD_PX && !isCancelled;
    if (!isTap || isIgnored(ended.pressed)) return;
    ended.tap?.();
    void render();
  }

  /** Keeps a drag going when the pointer leaves the canvas. */
  function capturePointer(event: Event): void {
    if (!("pointerId" in event)) return;
    try {
      canvas.setPointerCapture(Number(event.pointerId));
    } catch {
      // The pointer has already been released.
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
    /** Cancels the current press when a pinch begins. */
    cancelGesture(): void {
      waitingPress = null;
      gesture = null;
    },
    isDragging: () => gesture !== null,
    /** `cause` is the click, for a button that stands for a key. */
    key(event: KeyboardEvent, cause: PressEvent = event): boolean {
      // Tab still moves the focus out of the device.
      if (!SELECTION_KEYS.has(event.key) && questions.ignores(event, cause)) return event.key !== "Tab";
      return dispatch((layer) => layer.key?.(event));
    },
    wheel: (deltaY: number): boolean => dispatch((layer) => layer.wheel?.(deltaY)),
  };
}

function isTouch(event: Event): boolean {
  return event.type.startsWith("touch") || ("pointerType" in event && event.pointerType === "touch");
}
