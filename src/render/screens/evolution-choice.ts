/*
 * Lists the species that the pet can evolve into and confirms one with a single tap, while the
 * footer shows the buttons for choosing without touch. The layout scrolls a window of rows around
 * the selection, and each row carries its index in the full list. That index is what links a drawn
 * row, its hit name and the selection on the pet.
 */
import { findSpeciesInRoster } from "../../core/device-lines/device-encounters";
import { confirmEvolutionSelection } from "../../core/evolution/selection";
import type { VPet } from "../../core/vpet";
import { clamp } from "../../shared/numbers";
import { insideRect, type LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen } from "../device-screen";
import { drawOpponent } from "../images/species-sheets";
import { hitIndex } from "../menu-actions";
import { drawBox } from "../pixel-shapes";
import { drawCenteredFittedText, drawFittedText, toPixelFontText } from "../text/text-fitting";
import { THEME } from "../theme";
import { type CanvasSize, screenSize } from "../view-modes";
import { menuTitle } from "../widgets/menu-controls";

/** Lets the player choose what the pet evolves into. */
export const evolutionChoice: DeviceScreen = {
  draw: drawEvolutionChoice,
  question: ({ screen }) => screen,
  // Any hit counts as a choice; with no hit, the empty value is passed through.
  risk: (hit) => hit && "choice",

  speak: ({ evolutionChoices, evolutionChoiceSelection }) =>
    `Evolve into: ${evolutionChoices[evolutionChoiceSelection]}`,

  hit(point, pet) {
    // The selection is not clamped here as it is when drawing, but the layout clamps the first row
    // itself, so both see the same rows.
    const { rows } = evolutionChoiceLayout(point, pet.evolutionChoices.length, pet.evolutionChoiceSelection);
    const row = rows.find((rect) => insideRect(rect, point.x, point.y));
    return row ? `EVOLUTION_CHOICE_${row.index}` : null;
  },

  act(hit, pet) {
    if (!hit.startsWith("EVOLUTION_CHOICE_")) return null;
    // Confirmation takes no index and reads the selection from the pet, so it has to be set first.
    // The pet is saved only if the confirmation was handled.
    pet.evolutionChoiceSelection = hitIndex(hit);
    const handled = confirmEvolutionSelection(pet);
    return { handled, shouldSave: handled };
  },
};

const VISIBLE_ROWS = 3;
const ROW_HEIGHT = 20;
const ROW_STEP = 21;
const TITLE_HEIGHT = 15;

/** Shows up to three choices, with the selected one in the middle where possible. */
export function evolutionChoiceLayout(size: Partial<CanvasSize>, choiceCount: number, selectedIndex: number) {
  const { width, height } = screenSize(size);
  const shown = Math.min(VISIBLE_ROWS, choiceCount);
  // With 5 choices and index 3 selected, the window starts at 2 and shows 2, 3 and 4. At index 0
  // it starts at 0, so the selected row is at the top.
  const first = clamp(selectedIndex - 1, 0, choiceCount - shown);
  // The + 1 discounts the gap after the last row. Three rows on a height of 96 start at 17; on
  // lower screens the title height keeps them from sliding under the title.
  const top = Math.max(TITLE_HEIGHT, Math.floor((height - shown * ROW_STEP + 1) / 2));
  const rows = Array.from({ length: shown }, (_, row) => ({
    index: first + row,
    x: 5,
    y: top + row * ROW_STEP,
    w: width - 10,
    h: ROW_HEIGHT,
  }));
  return { rows, footerY: height - 8 };
}

function drawEvolutionChoice(renderer: CanvasRenderer, pet: VPet): void {
  const { ctx, bufferCanvas } = renderer;
  const { width, height } = bufferCanvas;
  const { evolutionChoices: choices } = pet;
  // A selection left over from a longer list would otherwise highlight no row and give a wrong
  // count in the footer.
  const selected = clamp(pet.evolutionChoiceSelection, 0, choices.length - 1);
  const { rows, footerY } = evolutionChoiceLayout(bufferCanvas, choices.length, selected);
  ctx.fillStyle = "rgba(4, 9, 12, 0.88)";
  ctx.fillRect(0, 0, width, height);
  const { text, colour } = menuTitle(renderer, pet, "CHOOSE EVO", THEME.accent);
  drawCenteredFittedText(renderer, text, 0, 4, width, colour);
  for (const row of rows) drawChoice(renderer, pet, row, choices[row.index] ?? "", row.index === selected);
  // The count is shown from 1, for example "2/5 A:NEXT B:OK". A single choice leaves nothing to
  // step through, so A is not mentioned.
  const help = choices.length > 1 ? `${selected + 1}/${choices.length} A:NEXT B:OK` : "B:OK";
  drawCenteredFittedText(renderer, help, 0, footerY, width, "#b9c2c9");
}

function drawChoice(
  renderer: CanvasRenderer,
  pet: VPet,
  { x, y, w, h }: LayoutRect,
  name: string,
  selected: boolean,
): void {
  const { ctx } = renderer;
  const species = findSpeciesInRoster(pet, name);
  // A name missing from the roster draws nothing, not even a box; the other rows keep their
  // positions.
  if (!species) return;
  drawBox(ctx, { x, y, w, h }, 1, selected ? "#12382a" : "#101a20", selected ? THEME.success : "#44525c");
  drawOpponent(renderer, species, { x: x + 2, y: y + 2, w: 16, h: 16 }, { rosterId: pet.rosterId });
  // The text starts 3 pixels after the 16 pixel sprite and stops 3 before the right edge, which
  // leaves 62 of a row 86 wide.
  drawFittedText(renderer, toPixelFontText(name), x + 21, y + 6, w - 24, selected ? "#8ff0b5" : "#ffffff");
}
