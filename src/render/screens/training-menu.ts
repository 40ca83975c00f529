/*
 * Draws and handles a two-step card menu: first the training mode, then the difficulty. The pet's
 * trainingDifficultyMenuOpen flag says which step is showing, and speech, hit testing and drawing
 * all read it. A tap goes through hit, which turns a point into an action name, and then act,
 * which stores the choice on the pet. Picking a mode opens the second step; picking a difficulty
 * presses button B to go on.
 */
import { isTrainingStarting } from "../../core/training/screens";
import type { VPet } from "../../core/vpet";
import { insideRectClosed } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen } from "../device-screen";
import { DONE, hitIndex } from "../menu-actions";
import { drawBox } from "../pixel-shapes";
import { THEME } from "../theme";
import type { CanvasSize } from "../view-modes";
import { hitsCloseBox } from "../widgets/close-button";
import { drawTitledPanel, menuTitle } from "../widgets/menu-controls";
import { type CardMenuLayout, cardMenu, type MenuOption, type OptionCard } from "../widgets/menu-layouts";

/** Chooses a training mode, then its difficulty. */
export const trainingMenu: DeviceScreen = {
  draw: drawTrainingMenu,

  speak({
    trainingDifficultyMenuOpen: isOpen,
    trainingDifficulty,
    trainingMode,
    _trainingAuthorizationPending,
  }) {
    if (_trainingAuthorizationPending) return "Training: wait";
    // Only the labels are needed here, so the layout gets an empty size.
    const { cards } = trainingMenuLayout({}, isOpen);
    const chosen = isOpen ? trainingDifficulty : trainingMode;
    return `${isOpen ? "Level" : "Training"}: ${cards[chosen]?.label.toLowerCase()}`;
  },

  section: (pet) => pet.trainingDifficultyMenuOpen,
  question: (pet) => pet.trainingDifficultyMenuOpen && "LEVEL",

  hit(point, pet) {
    const { close, cards } = trainingMenuLayout(point, pet.trainingDifficultyMenuOpen);
    if (hitsCloseBox(close, point)) return "CLOSE";
    return cards.find((card) => insideRectClosed(card, point.x, point.y))?.action ?? null;
  },

  act(hit, pet) {
    // Changes nothing once training is starting, so a further tap cannot alter the mode or
    // difficulty.
    if (isTrainingStarting(pet)) return DONE;
    // Closing the difficulty step goes back to the mode cards. While the mode cards are showing,
    // CLOSE matches no prefix below and yields null.
    if (hit === "CLOSE" && pet.trainingDifficultyMenuOpen) {
      pet.trainingDifficultyMenuOpen = false;
      return { ...DONE, menuIndex: -1 };
    }
    // Must come before the TRAINING_ test: TRAINING_DIFFICULTY_1 starts with that prefix too and
    // would be stored as a mode.
    if (hit.startsWith("TRAINING_DIFFICULTY_")) {
      pet.trainingDifficulty = hitIndex(hit);
      pet.trainingDifficultyMenuOpen = true;
      // Pressed last, so that the handler finds the chosen difficulty already on the pet.
      pet.handleButtonB();
      return DONE;
    }
    if (!hit.startsWith("TRAINING_")) return null;
    pet.trainingMode = hitIndex(hit);
    pet.trainingDifficultyMenuOpen = true;
    return { ...DONE, sound: "Cursor" };
  },

  bounds: (size) => trainingMenuLayout(size).panel,
};

const TRAINING_MODE_OPTIONS: readonly MenuOption[] = [
  { label: "POWER", action: "TRAINING_0" },
  { label: "SHOOT", action: "TRAINING_1" },
  { label: "REFLEX", action: "TRAINING_2" },
];

const TRAINING_DIFFICULTY_OPTIONS: readonly MenuOption[] = [
  { label: "EASY", action: "TRAINING_DIFFICULTY_0", accent: THEME.success, fill: "#ddf5e7" },
  { label: "MEDIUM", action: "TRAINING_DIFFICULTY_1", accent: THEME.amber, fill: "#fff0c7" },
  { label: "HARD", action: "TRAINING_DIFFICULTY_2", accent: THEME.danger, fill: "#fde1e4" },
];

/** The mode cards and the difficulty cards use the same positions. */
export function trainingMenuLayout(size: Partial<CanvasSize>, isDifficultyOpen = false): CardMenuLayout {
  const options = isDifficultyOpen ? TRAINING_DIFFICULTY_OPTIONS : TRAINING_MODE_OPTIONS;
  return cardMenu(size, options, 18);
}

function drawTrainingMenu(renderer: CanvasRenderer, pet: VPet): void {
  const isOpen = pet.trainingDifficultyMenuOpen;
  const { panel, close, cards } = trainingMenuLayout(renderer.bufferCanvas, isOpen);
  const selected = isOpen ? pet.trainingDifficulty : pet.trainingMode;
  const { text, colour } = menuTitle(renderer, pet, isOpen ? "LEVEL" : "TRAINING");
  drawTitledPanel(renderer, panel, text, { close, colour });
  for (const card of cards) {
    const isSelected = card.index === selected;
    const label = isSelected && pet._trainingAuthorizationPending ? "WAIT" : card.label;
    drawCard(renderer, { ...card, label }, isSelected, renderer.hoverMenuHint === card.action);
  }
}

/** The dots show the card's position: 1 to 3. */
function drawCard(renderer: CanvasRenderer, card: OptionCard, selected: boolean, hovered: boolean): void {
  const { ctx, font } = renderer;
  const { x, y, w, h, label, index, accent = THEME.accent, fill = THEME.selected } = card;
  const border = selected || hovered ? accent : THEME.border;
  // Selection wins over hovering for the fill, while either one gives the accent border.
  drawBox(ctx, card, 2, selected ? fill : hovered ? THEME.hovered : "#ffffff", border);
  font.drawText(ctx, label, x + 8, y + Math.floor((h - font.height) / 2));
  for (let dot = 0; dot < 3; dot += 1) {
    // MEDIUM has index 1, so dots 0 and 1 are lit and dot 2 keeps the border colour. Mode cards
    // have no accent and light theirs in the text colour.
    ctx.fillStyle = dot <= index ? (card.accent ?? THEME.text) : THEME.border;
    // Each dot is 3 wide with a gap of 1; the last ends 6 pixels from the card's right edge.
    ctx.fillRect(x + w - 17 + 4 * dot, y + Math.floor(h / 2) - 1, 3, 3);
  }
}
