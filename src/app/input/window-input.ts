import type { Camera } from "./camera";
import type { CanvasInput } from "./canvas-input";
import type { DoubleTaps } from "./double-taps";

/** Full-page screens that cover the game. */
const COVERING_SCREENS = ["auth-screen", "vpet-dock-screen", "roster-selection-screen"];
const FORM_ELEMENTS = 'input, textarea, select, button, [contenteditable="true"]';

/** Whether input belongs to a form control, a dialog or a covering screen rather than to the game. */
export function isOutsideCanvasTarget(page: Document, target: EventTarget | null): boolean {
  const isShown = (id: string) => (page.getElementById(id)?.getClientRects().length ?? 0) > 0;
  return (
    (target instanceof Element && target.closest(FORM_ELEMENTS) !== null) ||
    !isShown("app") ||
    COVERING_SCREENS.some(isShown) ||
    page.querySelector(".modern-modal.open") !== null
  );
}

export interface WindowInputDeps {
  canvasInput: CanvasInput;
  doubleTaps: DoubleTaps;
  camera: Camera;
  /** The main document, even while the device is in the picture-in-picture window. */
  page: Document;
  onInput(): void;
  render(): unknown;
}

/** Returns a function that attaches the listeners to a window and returns their cleanup. */
export function createWindowInput(deps: WindowInputDeps) {
  const { canvasInput, doubleTaps, camera, page, onInput, render } = deps;

  /** The focus ring is shown only while the player is using the keyboard. */
  const setInputMethod = (method: "keys" | "pointer") =>
    page.body.classList.toggle("played-by-keys", method === "keys");

  function onKey(event: KeyboardEvent): void {
    setInputMethod("keys");
    const isForGame = !event.defaultPrevented && !event.repeat && !isOutsideCanvasTarget(page, event.target);
    // Leave browser shortcuts alone.
    if (!isForGame || event.ctrlKey || event.metaKey || event.altKey) return;
    if (!canvasInput.key(event)) return;
    event.preventDefault();
    void render();
  }

  function onWheel(event: WheelEvent): void {
    if (event.defaultPrevented || isOutsideCanvasTarget(page, event.target)) return;
    if (canvasInput.wheel(event.deltaY)) void render();
    else if (!camera.wheel(event.deltaY)) return;
    event.preventDefault();
  }

  return (window: Window): (() => void) => {
    const listening = new AbortController();
    const { signal } = listening;
    // Screen readers click without a press. A moving mouse may only be on its way elsewhere.
    for (const type of ["pointerdown", "click", "keydown", "wheel"]) {
      window.addEventListener(type, onInput, { signal, capture: true, passive: true });
    }
    window.addEventListener("pointerdown", doubleTaps.press, { signal, capture: true });
    window.addEventListener("click", doubleTaps.click, { signal, capture: true });
    window.addEventListener("keydown", onKey, { signal });
    window.addEventListener("wheel", onWheel, { signal, passive: false });
    window.addEventListener("pointerdown", () => setInputMethod("pointer"), { signal, capture: true });
    window.addEventListener("pointerdown", camera.press, { signal });
    window.addEventListener("pointermove", camera.move, { signal });
    for (const type of ["pointerup", "pointercancel"] as const) {
      window.addEventListener(type, canvasInput.release, { signal });
      window.addEventListener(type, camera.release, { signal });
    }
    if (window !== page.defaultView) {
      window.addEventListener("resize", camera.fit, { signal });
      window.addEventListener("contextmenu", (event) => event.preventDefault(), { signal });
    }
    return () => listening.abort();
  };
}
