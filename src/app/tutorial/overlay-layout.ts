/*
 * Works out where the tutorial overlay goes, in canvas pixels, without drawing anything.
 * `tutorialTargetRect` first finds the visible part of the control that a guide names;
 * `tutorialOverlayLayout` then arranges the highlight, message, buttons and arrow around it. The
 * same layout serves for drawing and for `hitTutorialOverlay`, which tells what a point falls on.
 */
import type { VPet } from "../../core/vpet";
import { activityMenuLayout } from "../../render/screens/activity-menu";
import { foodMenuLayout } from "../../render/screens/food-menu";
import { sleepMenuLayout } from "../../render/screens/sleep-menu";
import { trainingMenuLayout } from "../../render/screens/training-menu";
import { petTapBox } from "../../render/touch/pet-taps";
import type { CanvasSize } from "../../render/view-modes";
import { iconSlotRect, MENU_ICON_NAMES } from "../../render/widgets/care-bar";
import { clamp } from "../../shared/numbers";
import { insideRect, type LayoutRect } from "../../shared/rects";
import type { GuideTarget } from "./guides";

const PET_BOX = { padding: 3, minSize: 36 };
const HIGHLIGHT_MARGIN = 2;
/**
 * Further lines of a message are cut off without a sign.
 */
const MAX_LINES = 4;
const BUTTON = { margin: 3, w: 25, h: 9 };
/** The first row below the buttons. */
const PANEL_TOP = 14;
/**
 * The drawing code places the rows of the arrow's head by fixed offsets for 5 pixels, so a change
 * here needs a change there.
 */
export const ARROW_SIZE = 5;

/** Tried in turn, until the message fits above or below the target. */
const PANEL_STYLES = [
  { margin: 5, padding: 4, lineHeight: 8, minHeight: 24 },
  { margin: 1, padding: 3, lineHeight: 8, minHeight: 0 },
  { margin: 1, padding: 2, lineHeight: 6, minHeight: 0 },
] as const;

/**
 * Carries the padding and the line height of the chosen style, because the drawing has to use the
 * ones that the panel was measured with.
 */
export interface MessagePanel extends LayoutRect {
  lines: readonly string[];
  padding: number;
  lineHeight: number;
}

export interface OverlayLayout {
  highlight: LayoutRect;
  panel: MessagePanel;
  back: LayoutRect;
  skip: LayoutRect;
  /**
   * `x` and `y` are the top left corner of the arrow's square, not its tip.
   */
  arrow: { x: number; y: number; direction: "up" | "down" };
}

/** The index of the care icon that a target names; -1 for any other target. */
export function targetIcon(target: GuideTarget): number {
  return MENU_ICON_NAMES.findIndex((name) => target === `icon:${name}`);
}

/** Returns null if the target is not on the screen. */
export function tutorialTargetRect(
  target: GuideTarget,
  pet: VPet,
  size: CanvasSize,
  iconSize: number,
): LayoutRect | null {
  const icon = targetIcon(target);
  const rect = icon < 0 ? controlRect(target, pet, size) : iconSlotRect(icon, size, iconSize);
  // Growing by 0 still rounds to whole pixels and cuts the rectangle at the canvas edges.
  const clipped = rect && growOnScreen(rect, 0, size);
  // A control outside the canvas ends up with no or negative size: x 110 on a canvas 100 wide
  // gives a width of -10.
  return clipped && clipped.w > 0 && clipped.h > 0 ? clipped : null;
}

function controlRect(target: GuideTarget, pet: VPet, size: CanvasSize): LayoutRect | undefined {
  switch (target) {
    case "pet":
      return petTapBox(pet, PET_BOX.padding, PET_BOX.minSize);
    case "menu:FOOD_MEAT":
      return foodMenuLayout(size).rows.meat;
    case "menu:SLEEP_ACTION":
      return sleepMenuLayout(size).actionButton;
    case "menu:TRAINING_MODE":
      // Marks the card of the pet's current mode, though the guide accepts a press on other
      // training cards too.
      return trainingMenuLayout(size).cards[pet.trainingMode];
    case "menu:TRAINING_DIFFICULTY":
      return trainingMenuLayout(size).cards[pet.trainingDifficulty];
    default:
      // Gives undefined if the menu has no card for that action at the pet's stage; the caller
      // turns that into null.
      return activityMenuLayout(size, pet.stage).cards.find(({ action }) => target === `menu:${action}`);
  }
}

/**
 * Rounds outwards so that no part of the control is left out: x 4.6 and width 10, grown by 2, run
 * from 2 to 17.
 */
function growOnScreen({ x, y, w, h }: LayoutRect, by: number, { width, height }: CanvasSize): LayoutRect {
  const [left, top] = [Math.max(0, Math.floor(x - by)), Math.max(0, Math.floor(y - by))];
  const [right, bottom] = [Math.min(width, Math.ceil(x + w + by)), Math.min(height, Math.ceil(y + h + by))];
  return { x: left, y: top, w: right - left, h: bottom - top };
}

/** `wrap` returns the message's lines for a width. */
export function tutorialOverlayLayout(
  target: LayoutRect,
  wrap: (width: number) => string[],
  size: CanvasSize,
): OverlayLayout {
  const highlight = growOnScreen(target, HIGHLIGHT_MARGIN, size);
  const panel = placePanel(highlight, wrap, size);
  // Centres the 5 pixel arrow on the highlight: for x 40 and width 20 the middle is 50, so the
  // arrow covers 48 to 52. The clamp keeps it on the screen near the edges.
  const x = clamp(Math.floor(highlight.x + highlight.w / 2) - 2, 2, size.width - ARROW_SIZE);
  const { margin, w, h } = BUTTON;
  return {
    highlight,
    panel,
    back: { x: margin, y: margin, w, h },
    skip: { x: size.width - margin - w, y: margin, w, h },
    // Beside the target: from the panel it would seem to point at the pet, which is between the two.
    arrow:
      panel.y > highlight.y
        ? { x, y: Math.min(highlight.y + highlight.h + 1, panel.y - ARROW_SIZE), direction: "up" }
        : { x, y: Math.max(highlight.y - ARROW_SIZE - 1, panel.y + panel.h), direction: "down" },
  };
}

function placePanel(
  highlight: LayoutRect,
  wrap: (width: number) => string[],
  { width, height }: CanvasSize,
): MessagePanel {
  // A target in the upper half gets the message below it, and one in the lower half above it, as
  // long as that covers no more of the target.
  const prefersBottom = highlight.y + highlight.h / 2 < height / 2;
  // Gives six candidates, ordered by style and, within a style, with the preferred side first.
  // `placePanel` relies on this order for ties.
  const candidates = PANEL_STYLES.flatMap(({ margin, padding, lineHeight, minHeight }) => {
    const w = width - 2 * margin;
    const lines = wrap(w - 2 * padding).slice(0, MAX_LINES);
    // In the first style three lines need 2 * 4 + 8 * 3 = 32 pixels, while one line is raised from
    // 16 to 24.
    const h = Math.max(minHeight, 2 * padding + lineHeight * lines.length);
    const rows = prefersBottom ? [height - h - 1, PANEL_TOP] : [PANEL_TOP, height - h - 1];
    return rows.map((y) => ({ x: margin, y, w, h, lines, padding, lineHeight }));
  });
  // Compares rows only, because a panel spans nearly the whole width. The result is the number of
  // shared rows, or 0.
  const overlap = ({ y, h }: LayoutRect) =>
    Math.max(0, Math.min(y + h, highlight.y + highlight.h) - Math.max(y, highlight.y));
  // The strict comparison keeps the earlier candidate on a tie, so the first one that covers
  // nothing wins. If all of them cover the target, the one that covers least is taken.
  return candidates.reduce((best, panel) => (overlap(panel) < overlap(best) ? panel : best));
}

/** The target comes first, because the buttons overlap the top row of icons. */
export function hitTutorialOverlay({ highlight, back, skip }: OverlayLayout, x: number, y: number) {
  if (insideRect(highlight, x, y)) return "target";
  if (insideRect(back, x, y)) return "back";
  // Everything else on the screen counts as "blocked", including the message panel.
  return insideRect(skip, x, y) ? "skip" : "blocked";
}
