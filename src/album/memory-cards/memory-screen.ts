/*
 * Joins the views of the memory-card popups to drawing, pointer, keyboard and speech. Nothing
 * about the open popup is stored here: each call derives it from the pet's fields and asks its
 * view for fresh rectangles, so input and drawing agree. Presses go on to the controller, which
 * changes those fields. The highlighted button lives in `renderer.hoverMenuHint`, which the
 * pointer and the keys share.
 */
import type { VPet } from "../../core/vpet";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { DevicePopup } from "../../render/draw-device";
import type { MenuHitId } from "../../render/hits";
import { clipped } from "../../render/text/text-fitting";
import { hitsCloseBox } from "../../render/widgets/close-button";
import { menuFeedbackText } from "../../render/widgets/menu-controls";
import { drawActionButton } from "../../render/widgets/popup-widgets";
import { drawScrimLabel } from "../../render/widgets/scrim";
import { clamp, wrapIndex } from "../../shared/numbers";
import { insideRect } from "../../shared/rects";
import { createOmbriMemoryController, type MemoryControllerDeps } from "./controller";
import { detailsPanel } from "./details";
import { cardShop, confirmPopup, deathPopup } from "./popups";

/**
 * A key that is not listed gives undefined, which `key` treats as no step.
 */
const KEY_STEPS: Readonly<Record<string, number>> = {
  ArrowDown: 1,
  ArrowRight: 1,
  ArrowUp: -1,
  ArrowLeft: -1,
};
/**
 * Two detail rows of 18 pixels for each key press.
 */
const KEY_SCROLL = 36;

/** The death popup or a memory's details, and the question or shop on top. */
export function createMemoryScreen(deps: MemoryControllerDeps): Omit<DevicePopup, "isOpen"> {
  const perform = createOmbriMemoryController(deps);

  function act(hit: MenuHitId, pet: VPet, renderer: CanvasRenderer): null {
    // The highlight belongs to the popup that was pressed. Left in place, it could carry over to
    // the one that opens next.
    renderer.hoverMenuHint = null;
    void perform(hit, pet);
    return null;
  }

  return {
    draw,
    act,
    scroll,
    // Gives the view function itself, so the result stays the same for as long as the same kind of
    // popup is on top.
    question: (pet) => coverOf(pet) ?? baseOf(pet),

    risk(hit, pet, renderer) {
      const { back, buttons } = topView(pet, renderer);
      const button = buttons.find((one) => one.hit === hit);
      // A button that does the same as going back, such as NO, carries no risk. Others count as a
      // cost unless they name their own risk.
      return button && button.hit !== back.hit ? (button.risk ?? "cost") : null;
    },

    speak(pet, renderer) {
      const { speech, buttons } = topView(pet, renderer);
      return buttons.find(({ hit }) => hit === renderer.hoverMenuHint)?.label.toLowerCase() ?? speech;
    },

    hit(point, pet, renderer) {
      const { back, buttons, scrolling } = topView(pet, renderer);
      const { x, y } = point;
      // Tested before the viewport, since the close box of a scrolling panel lies outside it.
      if (hitsCloseBox(back.rect, point)) return back.hit;
      // A button that is scrolled out keeps its rectangle beyond the viewport and must not be
      // pressed there.
      if (scrolling && !insideRect(scrolling.viewport, x, y)) return null;
      return buttons.find(({ rect, disabled }) => !disabled && insideRect(rect, x, y))?.hit ?? null;
    },

    /** No button starts out selected, so the key that opened a popup cannot also answer it. */
    key(key, pet, renderer) {
      const { back, buttons, scrolling } = topView(pet, renderer);
      const hits = buttons.filter(({ disabled }) => !disabled).map(({ hit }) => hit);
      // Undefined if the highlight is on something else, such as the close box or a disabled
      // button.
      const selected = hits.find((hit) => hit === renderer.hoverMenuHint);
      const isConfirm = key === "Enter" || key === " ";
      const step = KEY_STEPS[key];
      if (key === "Escape" || key === "Backspace") act(back.hit, pet, renderer);
      else if (isConfirm && selected) act(selected, pet, renderer);
      else if (step && scrolling) {
        // In a scrolling view the arrows scroll instead of choosing, and the button may move out
        // of sight, so it loses the highlight.
        renderer.hoverMenuHint = null;
        scroll(step * KEY_SCROLL, pet, renderer);
      } else if (step || isConfirm) {
        // Brings the erase button at the end of the details into view before it is highlighted. In
        // a view without scrolling this does nothing.
        scroll(scrolling?.maxScroll ?? 0, pet, renderer);
        // With nothing selected, either direction starts at the first button. From there a step
        // back gives -1, which `wrapIndex` brings round. With no enabled button the highlight
        // becomes null.
        const index = selected ? hits.indexOf(selected) + (step ?? 0) : 0;
        renderer.hoverMenuHint = hits[wrapIndex(index, hits.length)] ?? null;
        deps.playSound("Option_click");
      }
    },
  };
}

const baseOf = (pet: VPet) => (pet.screen === "STATUS" ? detailsPanel : deathPopup);

function coverOf({ ombriMemoryShopPopup, ombriMemoryConfirmPopup }: VPet) {
  // The shop wins if a question is open as well. With neither open the result is empty and callers
  // fall back to the base view.
  return ombriMemoryShopPopup?.open ? cardShop : ombriMemoryConfirmPopup && confirmPopup;
}

function topView(pet: VPet, { bufferCanvas }: CanvasRenderer) {
  return (coverOf(pet) ?? baseOf(pet))(bufferCanvas, pet);
}

function scroll(pixels: number, pet: VPet, renderer: CanvasRenderer): boolean {
  const { scrolling } = topView(pet, renderer);
  const before = pet.ombriMemoryDetailsScrollY ?? 0;
  // With a limit of 251, scrolling 36 from 240 stops at 251 and returns true; the next one moves
  // nothing and returns false.
  if (scrolling) pet.ombriMemoryDetailsScrollY = clamp(before + pixels, 0, scrolling.maxScroll);
  return Boolean(scrolling) && pet.ombriMemoryDetailsScrollY !== before;
}

function draw(renderer: CanvasRenderer, pet: VPet): void {
  const { ctx, bufferCanvas, hoverMenuHint } = renderer;
  // The same two flags that make the controller drop presses, so buttons look disabled for as long
  // as they do nothing.
  const isBusy = Boolean(pet.ombriMemoryLoading || pet.ombriMemoryShopPopup?.loading);
  const cover = coverOf(pet);
  // The shop is smaller than the death popup, whose edges would show around it.
  for (const describe of cover === cardShop ? [cover] : [baseOf(pet), cover]) {
    const view = describe?.(bufferCanvas, pet);
    if (!view) continue;
    view.draw(renderer);
    for (const { hit, rect, label, disabled = false, risk } of view.buttons) {
      // Buttons that lose something are also shown as disabled for as long as `renderer.unread`
      // holds a value.
      const isTooEarly = risk === "loss" && renderer.unread !== null;
      // Keeps a scrolling button inside its viewport. Elsewhere the button is clipped to its own
      // rectangle.
      clipped(ctx, view.scrolling?.viewport ?? rect, () => {
        drawActionButton(renderer, rect, label, {
          hovered: hoverMenuHint === hit,
          disabled: disabled || isBusy || isTooEarly,
        });
      });
    }
  }
  // Drawn last, so that the message lies over whichever popup is open.
  const feedback = menuFeedbackText(renderer, pet);
  if (feedback) drawScrimLabel(renderer, feedback, 1);
}
