import type { CanvasSize } from "../view-modes";

interface PagePoint {
  clientX: number;
  clientY: number;
}

/** The fields read from pointer, touch and mouse events. */
export interface PageTapEvent extends Partial<PagePoint> {
  readonly type: string;
  readonly pointerType?: string;
  readonly pointerId?: number;
  readonly isPrimary?: boolean;
  readonly button?: number;
  readonly touches?: ArrayLike<PagePoint & { identifier: number }>;
  readonly changedTouches?: ArrayLike<PagePoint & { identifier: number }>;
}

/** Browsers replay a touch as a mouse event, and some devices fire the touch twice. */
const COMPATIBILITY_MOUSE_MS = 800;
const REPEATED_TOUCH_MS = 90;
const SAME_PLACE_PIXELS = 32;

export interface ClassifiedEvent {
  touchLike: boolean;
  mouseLike: boolean;
  /** Identifies the finger; "touch" if the event has no id. */
  key: string;
  point: PagePoint | null;
}

export function classifyPointerEvent(event: PageTapEvent): ClassifiedEvent {
  const { type, pointerType, pointerId, button } = event;
  const touch = event.changedTouches?.[0] ?? event.touches?.[0];
  const touchLike = pointerType === "touch" || pointerType === "pen" || type.startsWith("touch");
  const id = pointerId ?? touch?.identifier;
  return {
    touchLike,
    mouseLike: !touchLike && (pointerType === "mouse" || type.startsWith("mouse") || button !== undefined),
    key: id === undefined ? "touch" : `${pointerType || "touch"}:${id}`,
    point: pagePoint(event) ?? pagePoint(event.touches?.[0] ?? touch),
  };
}

function pagePoint({ clientX, clientY }: Partial<PagePoint> = {}): PagePoint | null {
  return clientX === undefined || clientY === undefined ? null : { clientX, clientY };
}

/** Lets each physical tap through once. */
export interface TapGuard {
  /** Returns whether to process a press. */
  begin(event: PageTapEvent): boolean;
  /** Returns whether to process a release. */
  end(event: PageTapEvent): boolean;
  /** Forgets the active touch. Call when its release may never arrive, such as when the page is hidden. */
  reset(): void;
}

interface Touch {
  at: number;
  key: string;
  point: PagePoint | null;
}

export function createTapGuard(now: () => number = Date.now): TapGuard {
  let active: Touch | null = null;
  let last: Touch | null = null;

  const repeatsLast = (point: PagePoint | null, withinMs: number) =>
    last !== null && now() - last.at <= withinMs && isSamePlace(last.point, point);

  /** A later primary pointer means that the active touch's release was lost. */
  const isAbandoned = (touch: Touch, event: PageTapEvent) =>
    isPrimaryPointer(event) && now() - touch.at > COMPATIBILITY_MOUSE_MS;

  return {
    begin(event) {
      const { touchLike, mouseLike, key, point } = classifyPointerEvent(event);
      if (!touchLike) return !mouseLike || !repeatsLast(point, COMPATIBILITY_MOUSE_MS);
      if (active && !isAbandoned(active, event)) return false;
      if (last?.key === key && repeatsLast(point, REPEATED_TOUCH_MS)) return false;
      active = { at: now(), key, point };
      return true;
    },
    end(event) {
      const { touchLike, mouseLike, key, point } = classifyPointerEvent(event);
      if (!touchLike) return !mouseLike || !repeatsLast(point, COMPATIBILITY_MOUSE_MS);
      if (!active || (key !== "touch" && key !== active.key)) return false;
      last = { at: now(), key: active.key, point: point ?? active.point };
      active = null;
      return true;
    },
    reset() {
      active = null;
      last = null;
    },
  };
}

/** An unknown position matches any other. */
export function isSamePlace(
  one: PagePoint | null,
  other: PagePoint | null,
  maxDistance = SAME_PLACE_PIXELS,
): boolean {
  if (!one || !other) return true;
  const distance = Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY);
  return distance <= Math.min(maxDistance, SAME_PLACE_PIXELS);
}

/** The first finger, or the main button of a mouse. */
export function isPrimaryPointer({ touches, isPrimary, button }: PageTapEvent): boolean {
  return (touches?.length ?? 0) <= 1 && isPrimary !== false && !button;
}

/** Converts an event's position to canvas pixels. Returns null without a position or if the canvas is hidden. */
export function toCanvasPoint(
  canvas: CanvasSize & Pick<Element, "getBoundingClientRect">,
  event: PageTapEvent,
): { x: number; y: number } | null {
  const { point } = classifyPointerEvent(event);
  const { left, top, width, height } = canvas.getBoundingClientRect();
  if (!point || width <= 0 || height <= 0) return null;
  return {
    x: ((point.clientX - left) * canvas.width) / width,
    y: ((point.clientY - top) * canvas.height) / height,
  };
}
