import type { Camera } from "./camera";
import type { CanvasInput } from "./canvas-input";

/** Screens of the page that lie over the game. */
const COVERING_SCREENS = ["auth-screen", "vpet-dock-screen", "roster-selection-screen"];
const FORM_ELEMENTS = 'input, textarea, select, button, [contenteditable="true"]';

/** Whether the player is busy with something else on the page: a form, a dialog, a screen before the game. */
export function isElsewhere(page: Document, target: EventTarget | null): boolean {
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
  camera: Camera;
  /** The page that the game belongs to, wherever the device is shown. */
  page: Document;
  render(): unknown;
}

/** Lets a window play the game; answers with what ends that. */
export function createWindowInput({ canvasInput, camera, page, render }: WindowInputDeps) {
  /** Only who plays by keys needs to see where they go; a focus that a tap has moved tells nothing. */
  const notePlayingBy = (means: "keys" | "pointer") =>
    page.body.classList.toggle("played-by-keys", means === "keys");

  function onKey(event: KeyboardEvent): void {
    notePlayingBy("keys");
    const isForGame = !event.defaultPrevented && !event.repeat && !isElsewhere(page, event.target);
    // Whoever presses these keys means the browser.
    if (!isForGame || event.ctrlKey || event.metaKey || event.altKey) return;
    if (!canvasInput.key(event)) return;
    event.preventDefault();
    void render();
  }

  function onWheel(event: WheelEvent): void {
    if (event.defaultPrevented || isElsewhere(page, event.target)) return;
    if (canvasInput.wheel(event.deltaY)) void render();
    else if (!camera.wheel(event.deltaY)) return;
    event.preventDefault();
  }

  return (window: Window): (() => void) => {
    const listening = new AbortController();
    const { signal } = listening;
    window.addEventListener("keydown", onKey, { signal });
    window.addEventListener("wheel", onWheel, { signal, passive: false });
    window.addEventListener("pointerdown", () => notePlayingBy("pointer"), { signal, capture: true });
    window.addEventListener("pointerdown", camera.press, { signal });
    window.addEventListener("pointermove", camera.move, { signal });
    for (const type of ["pointerup", "pointercancel"] as const) {
      window.addEventListener(type, canvasInput.release, { signal });
      window.addEventListener(type, camera.release, { signal });
    }
    if (window !== page.defaultView) {
      window.addEventListener("resize", camera.apply, { signal });
      window.addEventListener("contextmenu", (event) => event.preventDefault(), { signal });
    }
    return () => listening.abort();
  };
}
