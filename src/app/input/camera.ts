import { FRAME_CANVAS_SIZE, FRAME_SCREEN_RECT } from "../../render/view-modes";
import { clamp, roundHalfUp } from "../../shared/numbers";
import type { KeyValueStore } from "../../shared/storage";
import { BRICK_PIXELS } from "../device/frame-layout";

/** The pan is in CSS pixels. */
export interface CameraState {
  zoom: number;
  panX: number;
  panY: number;
}

export interface Limits {
  min: number;
  max: number;
}

/** The width of the device in the picture-in-picture window, in artwork pixels. */
const PIP_DEVICE_WIDTH = 128;

export const PIP_WINDOW_CLASS = "quenor-pip-window";
const GRABBING_CLASS = "ombricase-camera-grabbing";

const NATURAL_SIZE_SNAP = 0.015;
const MIN_ZOOM_CHANGE = 0.0005;
const MIN_PAN_CHANGE = 0.05;
const ZOOM_PER_WHEEL_PIXEL = 0.0015;

const ZOOM_KEY = "zelvo_camera_zoom";
/** In CSS pixels. The icons of a smaller screen are hard to hit with a finger. */
const MIN_SCREEN_WIDTH = 288;

/** The zoom until the player chooses one. It keeps each pixel of the screen a whole number of physical pixels. */
export function startZoom(screenWidth: number, windowWidth: number, density: number): number {
  const isNarrow = windowWidth < (MIN_SCREEN_WIDTH * FRAME_CANVAS_SIZE.width) / FRAME_SCREEN_RECT.width;
  if (!isNarrow || !(screenWidth > 0)) return 1;
  const physicalPixel = (width: number) => (width * density) / FRAME_SCREEN_RECT.width;
  return Math.max(1, Math.ceil(physicalPixel(MIN_SCREEN_WIDTH)) / Math.round(physicalPixel(screenWidth)));
}

export function createCameraState(): CameraState {
  return { zoom: 1, panX: 0, panY: 0 };
}

/** Frameless mode cannot zoom, because the screen already fills its area. */
export function zoomLimits({ classList }: Pick<Element, "classList">): Limits {
  if (classList.contains("frameless")) return { min: 1, max: 1 };
  const widest = classList.contains(PIP_WINDOW_CLASS) ? PIP_DEVICE_WIDTH : FRAME_CANVAS_SIZE.width;
  return { min: 0.8, max: widest / FRAME_SCREEN_RECT.width };
}

/** The maximum pan along each axis for a device of this size. */
export function maxPan(size: number, zoom: number): number {
  return Math.max(size * 0.08, size * Math.abs(zoom - 1) * 0.12, 0);
}

/** Also resets the pan. Returns whether the zoom or the pan changed. */
export function zoomTo(camera: CameraState, zoom: number, { min, max }: Limits): boolean {
  const clamped = clamp(zoom, min, max);
  const next = Math.abs(clamped - 1) <= NATURAL_SIZE_SNAP ? 1 : clamped;
  const isZoomed = Math.abs(next - camera.zoom) > MIN_ZOOM_CHANGE;
  camera.zoom = next;
  return resetCameraPan(camera) || isZoomed;
}

/** Returns whether the camera consumed the wheel event. While zoomed it always does, even at the limit. */
export function applyCameraWheelZoom(camera: CameraState, deltaY: number, limits: Limits): boolean {
  if (!Number.isFinite(deltaY) || deltaY === 0) return false;
  const isChanged = zoomTo(camera, camera.zoom * Math.exp(-deltaY * ZOOM_PER_WHEEL_PIXEL), limits);
  return isChanged || camera.zoom !== 1;
}

export function applyCameraPan(camera: CameraState, dx: number, dy: number, size: number): boolean {
  const limit = maxPan(size, camera.zoom);
  const panX = clamp(camera.panX + dx, -limit, limit);
  const panY = clamp(camera.panY + dy, -limit, limit);
  const isMoved = Math.max(Math.abs(panX - camera.panX), Math.abs(panY - camera.panY)) > MIN_PAN_CHANGE;
  Object.assign(camera, { panX, panY });
  return isMoved;
}

export function resetCameraPan(camera: CameraState): boolean {
  const isMoved = Math.max(Math.abs(camera.panX), Math.abs(camera.panY)) > MIN_PAN_CHANGE;
  Object.assign(camera, { panX: 0, panY: 0 });
  return isMoved;
}

/** The CSS size of a backdrop tile, which scales with the zoom. */
export function getCameraBackgroundSize(zoom: number, isPipWindow: boolean, brickSize: string): string {
  if (isPipWindow) return `${css((BRICK_PIXELS / PIP_DEVICE_WIDTH) * 100 * zoom)}vmin`;
  const pixels = Number.parseFloat(brickSize);
  return pixels > 0 ? `${css(pixels * zoom)}px` : `calc(var(--frame-brick-size) * ${css(zoom)})`;
}

const css = (value: number) => String(roundHalfUp(value, 3));

export interface CameraDeps {
  device: HTMLElement;
  screen: HTMLElement;
  storage: Pick<KeyValueStore, "get" | "set">;
  canPinch(): boolean;
  isOutsideCanvasTarget(target: EventTarget | null): boolean;
  /** Called when a second finger touches down, so that the first one's press can be cancelled. */
  onPinch(): void;
}

type Finger = Pick<PointerEvent, "clientX" | "clientY">;

export type Camera = ReturnType<typeof createCamera>;

/** Lets the player zoom and drag the device. It snaps back to the centre on release. */
export function createCamera({
  device,
  screen,
  storage,
  canPinch,
  isOutsideCanvasTarget,
  onPinch,
}: CameraDeps) {
  const camera = createCameraState();
  const fingers = new Map<number, Finger>();
  let drag: (Finger & { pointerId: number }) | null = null;
  let pinch: { distance: number; zoom: number } | null = null;
  let chosenZoom = Number(storage.get(ZOOM_KEY));
  let smallWindowZoom = 1;

  const page = () => device.ownerDocument;
  const limits = () => zoomLimits(page().body);
  const size = () => Math.min(device.offsetWidth, device.offsetHeight);
  const canGesture = (target: EventTarget | null) =>
    !page().body.classList.contains("frameless") && !isOutsideCanvasTarget(target);

  function apply(): void {
    const { min, max } = limits();
    camera.zoom = clamp(camera.zoom, min, max);
    applyCameraPan(camera, 0, 0, size());
    const { body, documentElement } = page();
    const [panX, panY] = [`${css(camera.panX)}px`, `${css(camera.panY)}px`];
    device.style.setProperty("--ombricase-camera-zoom", css(camera.zoom));
    device.style.setProperty("--ombricase-camera-pan-x", panX);
    device.style.setProperty("--ombricase-camera-pan-y", panY);
    const brickSize = getComputedStyle(documentElement).getPropertyValue("--frame-brick-size");
    const tile = getCameraBackgroundSize(camera.zoom, body.classList.contains(PIP_WINDOW_CLASS), brickSize);
    for (const { style } of [documentElement, body]) {
      style.setProperty("--ombricase-camera-bg-size", tile);
      style.setProperty("--ombricase-camera-bg-pan-x", panX);
      style.setProperty("--ombricase-camera-bg-pan-y", panY);
    }
  }

  const isInSmallWindow = () => page().body.classList.contains(PIP_WINDOW_CLASS);

  /** The small window has a zoom of its own, which is not stored. */
  function keepZoom(): void {
    if (isInSmallWindow()) smallWindowZoom = camera.zoom;
    else {
      chosenZoom = camera.zoom;
      storage.set(ZOOM_KEY, css(chosenZoom));
    }
    apply();
  }

  function showGrabbing(): void {
    page().body.classList.toggle(GRABBING_CLASS, drag !== null || pinch !== null);
  }

  function fingerDistance(): number {
    const [one, other] = fingers.values();
    return one && other ? Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) : 0;
  }

  function endGesture(): void {
    drag = null;
    pinch = null;
    showGrabbing();
    if (resetCameraPan(camera)) apply();
  }

  return {
    /** Call when the window, the view mode or the device's place has changed. */
    fit(): void {
      if (isInSmallWindow()) camera.zoom = smallWindowZoom;
      else camera.zoom = chosenZoom || startZoom(screen.offsetWidth, innerWidth, devicePixelRatio);
      apply();
    },

    wheel(deltaY: number): boolean {
      const isConsumed = applyCameraWheelZoom(camera, deltaY, limits());
      if (isConsumed) keepZoom();
      return isConsumed;
    },

    /** Receives every pointerdown of the window. One that the canvas has already handled starts no drag. */
    press(event: PointerEvent): void {
      const { pointerId, pointerType, clientX, clientY, target } = event;
      if (!canGesture(target)) return;
      // A primary pointer starts a new gesture: drop any fingers whose release was missed.
      if (event.isPrimary) fingers.clear();
      if (pointerType === "touch") fingers.set(pointerId, { clientX, clientY });
      const distance = fingerDistance();
      if (distance > 0 && canPinch()) {
        endGesture();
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
        if (zoom > 0 && zoomTo(camera, zoom, limits())) keepZoom();
      } else if (drag?.pointerId === pointerId) {
        if (applyCameraPan(camera, clientX - drag.clientX, clientY - drag.clientY, size())) apply();
        drag = { pointerId, clientX, clientY };
      } else return;
      event.preventDefault();
    },

    release({ pointerId }: PointerEvent): void {
      fingers.delete(pointerId);
      if (pinch ? fingers.size < 2 : drag?.pointerId === pointerId) endGesture();
    },
  };
}
