import { FRAME_CANVAS_SIZE, FRAME_SCREEN_RECT } from "../../render/view-modes";
import { clamp, roundHalfUp } from "../../shared/numbers";
import { BRICK_PIXELS } from "../device/frame-layout";

/** How the device is looked at: its enlargement, and how far it has been pushed aside, in pixels of the page. */
export interface CameraState {
  zoom: number;
  panX: number;
  panY: number;
}

export interface Limits {
  min: number;
  max: number;
}

/** The device of the small window, in pixels of the artwork. */
const SMALL_DEVICE = 128;

export const SMALL_WINDOW_CLASS = "quenor-pip-window";
const GRABBING_CLASS = "ombricase-camera-grabbing";

const NATURAL_SIZE_SNAP = 0.015;
const LEAST_ZOOM = 0.0005;
const LEAST_PAN = 0.05;
const ZOOM_PER_WHEEL_PIXEL = 0.0015;

export function createCameraState(): CameraState {
  return { zoom: 1, panX: 0, panY: 0 };
}

/** Only a device can be looked at more closely; the bare screen fills its place already. */
export function zoomLimits({ classList }: Pick<Element, "classList">): Limits {
  if (classList.contains("frameless")) return { min: 1, max: 1 };
  const widest = classList.contains(SMALL_WINDOW_CLASS) ? SMALL_DEVICE : FRAME_CANVAS_SIZE.width;
  return { min: 0.8, max: widest / FRAME_SCREEN_RECT.width };
}

/** How far a device of this size can be pushed aside. */
export function panAllowance(size: number, zoom: number): number {
  return Math.max(size * 0.08, size * Math.abs(zoom - 1) * 0.12, 0);
}

/** Answers whether the zoom or the pan changed. */
export function zoomTo(camera: CameraState, zoom: number, { min, max }: Limits): boolean {
  const wanted = clamp(zoom, min, max);
  const next = Math.abs(wanted - 1) <= NATURAL_SIZE_SNAP ? 1 : wanted;
  const isZoomed = Math.abs(next - camera.zoom) > LEAST_ZOOM;
  camera.zoom = next;
  return centre(camera) || isZoomed;
}

/** Answers whether the wheel was for the camera: a device that is enlarged keeps it, also at its limit. */
export function zoomByWheel(camera: CameraState, deltaY: number, limits: Limits): boolean {
  if (!Number.isFinite(deltaY) || deltaY === 0) return false;
  const isChanged = zoomTo(camera, camera.zoom * Math.exp(-deltaY * ZOOM_PER_WHEEL_PIXEL), limits);
  return isChanged || camera.zoom !== 1;
}

export function panBy(camera: CameraState, dx: number, dy: number, size: number): boolean {
  const allowance = panAllowance(size, camera.zoom);
  const panX = clamp(camera.panX + dx, -allowance, allowance);
  const panY = clamp(camera.panY + dy, -allowance, allowance);
  const isMoved = Math.max(Math.abs(panX - camera.panX), Math.abs(panY - camera.panY)) > LEAST_PAN;
  Object.assign(camera, { panX, panY });
  return isMoved;
}

export function centre(camera: CameraState): boolean {
  const isMoved = Math.max(Math.abs(camera.panX), Math.abs(camera.panY)) > LEAST_PAN;
  Object.assign(camera, { panX: 0, panY: 0 });
  return isMoved;
}

/** The size of a tile of the pattern behind the device, which grows with it. */
export function backdropTileSize(zoom: number, isSmallWindow: boolean, brickSize: string): string {
  if (isSmallWindow) return `${css((BRICK_PIXELS / SMALL_DEVICE) * 100 * zoom)}vmin`;
  const pixels = Number.parseFloat(brickSize);
  return pixels > 0 ? `${css(pixels * zoom)}px` : `calc(var(--frame-brick-size) * ${css(zoom)})`;
}

const css = (value: number) => String(roundHalfUp(value, 3));

export interface CameraDeps {
  device: HTMLElement;
  /** Whether the target belongs to something else than the game. */
  isElsewhere(target: EventTarget | null): boolean;
  /** Called when a second finger has come: the first no longer presses anything. */
  onPinch(): void;
}

type Finger = Pick<PointerEvent, "clientX" | "clientY">;

export type Camera = ReturnType<typeof createCamera>;

/** Lets the player look at the device more closely and push it about, which it comes back from. */
export function createCamera({ device, isElsewhere, onPinch }: CameraDeps) {
  const camera = createCameraState();
  const fingers = new Map<number, Finger>();
  let drag: (Finger & { pointerId: number }) | null = null;
  let pinch: { distance: number; zoom: number } | null = null;

  const page = () => device.ownerDocument;
  const limits = () => zoomLimits(page().body);
  const size = () => Math.min(device.offsetWidth, device.offsetHeight);
  const mayMove = (target: EventTarget | null) =>
    !page().body.classList.contains("frameless") && !isElsewhere(target);

  function apply(): void {
    const { min, max } = limits();
    camera.zoom = clamp(camera.zoom, min, max);
    panBy(camera, 0, 0, size());
    const { body, documentElement } = page();
    const [panX, panY] = [`${css(camera.panX)}px`, `${css(camera.panY)}px`];
    device.style.setProperty("--ombricase-camera-zoom", css(camera.zoom));
    device.style.setProperty("--ombricase-camera-pan-x", panX);
    device.style.setProperty("--ombricase-camera-pan-y", panY);
    const brickSize = getComputedStyle(documentElement).getPropertyValue("--frame-brick-size");
    const tile = backdropTileSize(camera.zoom, body.classList.contains(SMALL_WINDOW_CLASS), brickSize);
    for (const { style } of [documentElement, body]) {
      style.setProperty("--ombricase-camera-bg-size", tile);
      style.setProperty("--ombricase-camera-bg-pan-x", panX);
      style.setProperty("--ombricase-camera-bg-pan-y", panY);
    }
  }

  function showGrabbing(): void {
    page().body.classList.toggle(GRABBING_CLASS, drag !== null || pinch !== null);
  }

  function fingerDistance(): number {
    const [one, other] = fingers.values();
    return one && other ? Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) : 0;
  }

  function letGo(): void {
    drag = null;
    pinch = null;
    showGrabbing();
    if (centre(camera)) apply();
  }

  return {
    apply,

    wheel(deltaY: number): boolean {
      const isTaken = zoomByWheel(camera, deltaY, limits());
      if (isTaken) apply();
      return isTaken;
    },

    /** Hears every press of the window; one on the screen itself belongs to the game. */
    press(event: PointerEvent): void {
      const { pointerId, pointerType, clientX, clientY, target } = event;
      if (!mayMove(target)) return;
      // The first finger: whatever was lying there has gone without a word.
      if (event.isPrimary) fingers.clear();
      if (pointerType === "touch") fingers.set(pointerId, { clientX, clientY });
      const distance = fingerDistance();
      if (distance > 0) {
        letGo();
        onPinch();
        pinch = { distance, zoom: camera.zoom };
      } else if (!event.defaultPrevented && event.isPrimary && event.button === 0) {
        drag = { pointerId, clientX, clientY };
      } else return;
      showGrabbing();
      event.preventDefault();
    },

    move(event: PointerEvent): void {
      const { pointerId, clientX, clientY } = event;
      if (fingers.has(pointerId)) fingers.set(pointerId, { clientX, clientY });
      if (pinch) {
        const zoom = (pinch.zoom * fingerDistance()) / pinch.distance;
        if (zoom > 0 && zoomTo(camera, zoom, limits())) apply();
      } else if (drag?.pointerId === pointerId) {
        if (panBy(camera, clientX - drag.clientX, clientY - drag.clientY, size())) apply();
        drag = { pointerId, clientX, clientY };
      } else return;
      event.preventDefault();
    },

    release({ pointerId }: PointerEvent): void {
      fingers.delete(pointerId);
      if (pinch ? fingers.size < 2 : drag?.pointerId === pointerId) letGo();
    },
  };
}
