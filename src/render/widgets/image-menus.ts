import type { VPet } from "../../core/vpet";
import { insideRectClosed, type LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen } from "../device-screen";
import type { BattleBlockReason, MenuHitId } from "../hits";
import { type CanvasSize, screenSize } from "../view-modes";
import { headerCloseBox, hitsCloseBox } from "./close-button";
import { drawNotice } from "./image-labels";
import {
  drawHeaderBar,
  drawNavArrow,
  drawPageDots,
  drawPrimaryButton,
  drawSecondaryButton,
  isMenuFeedbackShown,
  menuFeedbackText,
} from "./menu-controls";
import { HEADER_HEIGHT, wholeScreen } from "./menu-layouts";

/** A notice ends just below the page's label, and so covers it. */
const NOTICE_AREA_HEIGHT = 54;

/** Describes the menu's current page. */
export interface ImageMenuState {
  title: string;
  action: string;
  /** Why the action is unavailable, or null. */
  block: BattleBlockReason | null;
  /** The action has been asked of the server. */
  isWaiting?: boolean;
  /** One dot per page. */
  dots?: { count: number; selected: number };
}

export interface ImageMenu<State extends ImageMenuState> {
  back: { hit: MenuHitId; label: string };
  /** False for a single page, which hides the arrows. */
  hasPages?: boolean;
  describe(pet: VPet): State;
  /** Draws the page behind the controls. */
  drawPage(renderer: CanvasRenderer, pet: VPet, state: State, preview: LayoutRect): void;
  act?: DeviceScreen["act"];
  question?: DeviceScreen["question"];
}

/** Layout of the full-screen paged menus: quest maps and areas, opponents, forms and device events. */
export function subScreenLayout(size: Partial<CanvasSize>) {
  const { width, height } = screenSize(size);
  const bottom = height - 13;
  return {
    panel: wholeScreen({ width, height }),
    header: { x: 0, y: 0, w: width, h: HEADER_HEIGHT },
    close: headerCloseBox(width),
    nav: { prev: { x: 2, y: 39, w: 10, h: 18 }, next: { x: width - 12, y: 39, w: 10, h: 18 } },
    preview: { x: 14, y: 16, w: width - 28, h: height - 34 },
    back: { x: 3, y: bottom, w: 32, h: 11 },
    action: { x: 38, y: bottom, w: width - 41, h: 11 },
  };
}

/** Builds a full-screen menu that pages through images and acts on the current one. */
export function imageMenu<State extends ImageMenuState>(menu: ImageMenu<State>): DeviceScreen {
  const { back, hasPages = true, describe, drawPage, act, question } = menu;
  return {
    draw(renderer, pet) {
      const { nav, preview, back: backBox, action } = subScreenLayout(renderer.bufferCanvas);
      const state = describe(pet);
      const { title, block, dots, isWaiting = false } = state;
      const hint = renderer.hoverMenuHint;
      drawPage(renderer, pet, state, preview);
      drawHeaderBar(renderer, title);
      if (hasPages) {
        drawNavArrow(renderer, nav.prev, -1, hint === "PREV");
        drawNavArrow(renderer, nav.next, 1, hint === "A");
      }
      if (dots && dots.count > 1) {
        const { x, y, w, h } = preview;
        drawPageDots(renderer, { x, y: y + h - 2, w, ...dots, locked: block === "LOCKED_BATTLE" });
      }
      drawSecondaryButton(renderer, backBox, back.label, hint === back.hit);
      drawPrimaryButton(renderer, action, isWaiting ? "WAIT" : state.action, {
        hovered: hint === "B",
        disabled: block !== null || isWaiting,
        feedback: isBlockShown(renderer, pet, state),
      });
      // The action button already names its own block; anything else, such as the server's refusal, needs room.
      const message = pet.menuFeedback !== block && menuFeedbackText(renderer, pet);
      if (message) drawNotice(renderer, { ...preview, h: NOTICE_AREA_HEIGHT }, message);
    },

    speak(pet) {
      const { title, action, isWaiting } = describe(pet);
      return `${title}: ${isWaiting ? "wait" : action.toLowerCase()}`;
    },

    back: back.hit,

    hit(point, pet) {
      const { close, nav, preview, back: backBox, action } = subScreenLayout(point);
      const isOn = (box: LayoutRect) => insideRectClosed(box, point.x, point.y);
      if (hitsCloseBox(close, point)) return "CLOSE";
      if (hasPages && isOn(nav.prev)) return "PREV";
      if (hasPages && isOn(nav.next)) return "A";
      if (isOn(backBox)) return back.hit;
      return isOn(preview) || isOn(action) ? (describe(pet).block ?? "B") : null;
    },

    act,
    question,
    // Without pages, the menu is an offer that does not come back.
    risk: (hit) => (hit === "B" || !hasPages ? "cost" : null),
    bounds: hasPages ? (size) => subScreenLayout(size).panel : undefined,
  };
}

/** Whether the menu is currently showing why its action is blocked. */
export function isBlockShown(renderer: CanvasRenderer, pet: VPet, { block }: ImageMenuState): boolean {
  return block !== null && isMenuFeedbackShown(renderer, pet, block);
}
