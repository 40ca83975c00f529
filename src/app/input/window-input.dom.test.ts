/*
 * Checks that a pointerdown, click, keydown and wheel each call onInput once while the listeners
 * are attached, that a pointermove does not, and that detaching ends the counting.
 */
import { expect, it, vi } from "vitest";
import { createWindowInput, type WindowInputDeps } from "./window-input";

it("counts every press as input, also on a dialog that keeps it from the game", () => {
  const onInput = vi.fn();
  const ignore = () => {};
  const camera = { press: ignore, move: ignore, release: ignore, wheel: () => false, fit: ignore };
  const canvasInput = { key: () => false, wheel: () => false, release: ignore };
  const doubleTaps = { press: ignore, click: ignore };
  const deps = { canvasInput, doubleTaps, camera, page: document, onInput, render: ignore };
  const detach = createWindowInput(deps as unknown as WindowInputDeps)(window as unknown as Window);
  const dialog = document.body.appendChild(document.createElement("dialog"));
  const use = () => {
    for (const type of ["pointerdown", "click", "keydown", "wheel", "pointermove"]) {
      // This holds back only listeners that wait for the bubble phase. onInput listens on the
      // window in the capture phase, so it has already run. With once, each call of use has to add
      // the listener anew.
      dialog.addEventListener(type, (event) => event.stopPropagation(), { once: true });
      dialog.dispatchEvent(new Event(type, { bubbles: true }));
    }
  };
  use();
  expect(onInput).toHaveBeenCalledTimes(4);
  detach();
  use();
  expect(onInput).toHaveBeenCalledTimes(4);
});
