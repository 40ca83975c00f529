/*
 * Shows a young pet's activities as cards and starts the chosen one. Drawing, hit testing and the
 * bounds all compute the same layout from the size and the pet's stage, so the tappable areas
 * match what is drawn. A tap becomes an action id in the hit test, and the act step turns that id
 * back into a position in the option list, stores it on the pet and starts the activity.
 */
import {
  type ActivityOption,
  activityOptionsForStage,
  selectCurrentActivity,
} from "../../core/activities/menu";
import type { VPet } from "../../core/vpet";
import { insideRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen } from "../device-screen";
import { drawBox } from "../pixel-shapes";
import { drawFittedText } from "../text/text-fitting";
import { THEME } from "../theme";
import type { CanvasSize } from "../view-modes";
import { hitsCloseBox } from "../widgets/close-button";
import { drawTitledPanel, menuTitle } from "../widgets/menu-controls";
import { type CardMenuLayout, cardMenu, type MenuOption, type OptionCard } from "../widgets/menu-layouts";

/** The activities of a young pet. */
export const activityMenu: DeviceScreen = {
  draw: drawActivityMenu,

  speak: ({ stage, activitySelection }) =>
    `Activity: ${activityMenuOptions(stage)[activitySelection]?.label.toLowerCase()}`,

  hit(point, pet) {
    // The point also serves as the size, so no renderer is needed to find the cards.
    const { close, cards } = activityMenuLayout(point, pet.stage);
    // The close box is tested first and wins where it overlaps a card.
    if (hitsCloseBox(close, point)) return "CLOSE";
    return cards.find((card) => insideRect(card, point.x, point.y))?.action ?? null;
  },

  act(hit, pet) {
    const index = activityMenuOptions(pet.stage).findIndex(({ action }) => action === hit);
    // An id that belongs to no card of this stage leaves the pet untouched.
    if (index < 0) return null;
    // This must come before the call below, which receives only the pet and no choice.
    pet.activitySelection = index;
    return { handled: selectCurrentActivity(pet), shouldSave: false };
  },

  bounds: (size, pet) => activityMenuLayout(size, pet.stage).panel,
};

/**
 * Keyed by activity id, so the type checker demands an entry here for each new activity.
 */
const ACTIVITY_CARDS: Record<ActivityOption["id"], Omit<MenuOption, "label">> = {
  play: { action: "ACTIVITY_PLAY", accent: THEME.success, fill: "#dcf4e5" },
  train: { action: "ACTIVITY_TRAIN", accent: THEME.accent, fill: "#e1f3fc" },
  scout: { action: "ACTIVITY_SCOUT", accent: THEME.amber, fill: "#fbf1de" },
};

function activityMenuOptions(stage: number): readonly MenuOption[] {
  return activityOptionsForStage(stage).map(({ id, label }) => ({ label, ...ACTIVITY_CARDS[id] }));
}

export function activityMenuLayout(size: Partial<CanvasSize>, stage: number): CardMenuLayout {
  return cardMenu(size, activityMenuOptions(stage), 23);
}

const SUBTITLES: Readonly<Record<string, string>> = {
  ACTIVITY_PLAY: "ENDLESS LEVELS",
  ACTIVITY_TRAIN: "EFFORT",
  ACTIVITY_SCOUT: "MEET NEW FRIENDS",
};

function drawActivityMenu(renderer: CanvasRenderer, pet: VPet): void {
  const { panel, close, cards } = activityMenuLayout(renderer.bufferCanvas, pet.stage);
  // The stored selection may exceed the cards of this stage: with two cards, a selection of 2
  // highlights index 1. Only the drawing is limited; the pet keeps its value.
  const selected = Math.min(pet.activitySelection, cards.length - 1);
  const { text, colour } = menuTitle(renderer, pet, "ACTIVITY");
  drawTitledPanel(renderer, panel, text, { close, colour });
  for (const card of cards) {
    drawCard(renderer, card, card.index === selected, renderer.hoverMenuHint === card.action);
  }
}

function drawCard(renderer: CanvasRenderer, card: OptionCard, selected: boolean, hovered: boolean): void {
  const { ctx, font } = renderer;
  const { x, y, w, h, label, action, accent = THEME.accent, fill = "#ffffff" } = card;
  // Selected and hovered cards share the accent colour for the border and strip. The fill tells
  // them apart, and selection wins when both apply.
  const colour = selected || hovered ? accent : THEME.border;
  drawBox(ctx, card, 2, selected ? fill : hovered ? "#f8fbfd" : "#ffffff", colour);
  ctx.fillStyle = colour;
  ctx.fillRect(x + 4, y + 5, 3, h - 10);
  // Centres two lines of text with a one-pixel gap. With a card height of 20 and a font height of
  // 5, the text starts (20 - 10 - 1) / 2 = 4.5, rounded down to 4 pixels, below the card's top.
  const top = y + Math.floor((h - 2 * font.height - 1) / 2);
  // The text starts 9 pixels in, clear of the strip, and the width of w - 11 leaves 2 pixels free
  // on the right.
  drawFittedText(renderer, label, x + 9, top, w - 11);
  drawFittedText(renderer, SUBTITLES[action] ?? "", x + 9, top + font.height + 1, w - 11, THEME.textDim);
}
