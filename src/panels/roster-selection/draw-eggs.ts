/*
 * Draws the two pages from which an egg is hatched: one for a roster with a single egg, one for a
 * device with a choice of eggs. Both paint the backdrop, then the shared header and buttons, then
 * the name, picture and evolution parade. Everything comes from the selection state and a ready
 * layout, and nothing in the state is changed. The order matters because later parts cover earlier
 * ones, with the unlock dialog last.
 */
import type { EggOption } from "../../core/eggs/egg-options";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { drawBox, fillPixelRoundedRect } from "../../render/pixel-shapes";
import { drawCenteredFittedText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { HEADER_HEIGHT } from "../../render/widgets/menu-layouts";
import { wrapIndex } from "../../shared/numbers";
import { drawEggImage } from "../egg-image";
import { drawEvolutionParade } from "../evolution-parade";
import { drawWholeImage, LOCK_IMAGE, publicImage, rosterIcon } from "../panel-images";
import {
  drawArrowButton,
  drawNamePlate,
  drawPanelButton,
  drawPanelHeader,
  drawRosterBackdrop,
} from "../panel-widgets";
import type { RosterSelectLayout } from "./layout";
import { rosterName } from "./roster-list";
import {
  canPage,
  type RosterSelectHit,
  type RosterSelectState,
  selectedEggOption,
  selectedRoster,
} from "./roster-selection";

const LOCK_SIZE = 16;
/** With this many eggs, the page shows where the player is among them. */
const MANY_EGGS = 3;
const NEIGHBOUR_OPACITY = { unlocked: 0.85, locked: 0.4 };

/** Draws the page of a roster that has a single egg. */
export function drawRosterDetailPage(
  renderer: CanvasRenderer,
  state: RosterSelectState,
  layout: RosterSelectLayout,
): void {
  const { icon, parade } = layout;
  const roster = selectedRoster(state);
  drawRosterBackdrop(renderer, roster);
  drawControls(renderer, state, layout, "ROSTER", roster ? "HATCH" : "LOCKED");
  drawNamePlate(renderer, layout.name, roster ? rosterName(roster) : "NO ROSTER");
  // Without a roster the page still has its header, buttons and "NO ROSTER" plate, so the player
  // can leave it.
  if (!roster) return;
  const image = rosterIcon(renderer, roster);
  if (image) drawWholeImage(renderer.ctx, image, icon);
  drawEvolutionParade(renderer, roster, parade);
}

/** Draws the page of a device's selected egg. */
export function drawEggPage(
  renderer: CanvasRenderer,
  state: RosterSelectState,
  layout: RosterSelectLayout,
): void {
  const { icon, parade } = layout;
  const device = selectedRoster(state);
  const egg = selectedEggOption(state);
  // The backdrop and the parade follow the egg's own roster where it has one, while the title
  // keeps the device's name.
  const roster = egg?.roster ?? device;
  drawRosterBackdrop(renderer, roster);
  const count = state.eggOptions.length;
  // With the second of five eggs selected this is " 2/5". Below three eggs the title is the name
  // alone.
  const position = count >= MANY_EGGS ? ` ${state.selectedEggIndex + 1}/${count}` : "";
  const title = (device?.name || "DEVICE") + position;
  drawControls(renderer, state, layout, title, egg?.unlocked ? "HATCH" : "LOCKED");
  // Drawn before the selected egg, so that egg stays on top where they overlap. With only two
  // eggs, a step back and a step forward would lead to the same one.
  if (count >= MANY_EGGS) drawNeighbours(renderer, state, layout);
  if (egg) {
    drawNamePlate(renderer, layout.name, egg.label.toUpperCase());
    drawEggImage(renderer, egg, { ...icon, y: icon.y - 1 });
    const lock = egg.unlocked ? null : publicImage(renderer, LOCK_IMAGE);
    // Places the lock in the icon's bottom right corner: an icon 32 square at (10, 20) gives (26,
    // 36). The image is drawn at its natural size, so `LOCK_SIZE` has to match the file.
    const corner = { x: icon.x + icon.w - LOCK_SIZE, y: icon.y + icon.h - LOCK_SIZE };
    if (lock) renderer.ctx.drawImage(lock, corner.x, corner.y);
  }
  if (roster) drawEvolutionParade(renderer, roster, parade, egg);
  // Comes last so that its shade and box cover the rest of the page.
  if (egg && state.unlockDialog) drawUnlockInfo(renderer, state, layout, egg);
}

function drawNeighbours(
  renderer: CanvasRenderer,
  { eggOptions, selectedEggIndex }: RosterSelectState,
  { neighbours }: RosterSelectLayout,
): void {
  for (const { step, box } of neighbours) {
    const egg = eggOptions[wrapIndex(selectedEggIndex + step, eggOptions.length)];
    if (!egg) continue;
    // The opacity stays set on the context until it is changed, hence the reset after the loop.
    // Without that, everything drawn later would be faded too.
    renderer.ctx.globalAlpha = NEIGHBOUR_OPACITY[egg.unlocked ? "unlocked" : "locked"];
    drawEggImage(renderer, egg, box);
  }
  renderer.ctx.globalAlpha = 1;
}

/** Draws the header and buttons. The buttons are disabled while a hatch is pending. */
function drawControls(
  renderer: CanvasRenderer,
  state: RosterSelectState,
  { actions }: RosterSelectLayout,
  title: string,
  hatchLabel: string,
): void {
  const { hoverHit, loading } = state;
  const isHovered = (type: RosterSelectHit["type"]) => hoverHit?.type === type;
  drawPanelHeader(renderer, loading ? "HATCHING" : title, isHovered("close") ? "hovered" : "plain");
  // An arrow is left out entirely when there is nothing to page to in its direction.
  if (canPage(state, -1)) drawArrowButton(renderer, actions.prev, -1, isHovered("prev"));
  if (canPage(state, 1)) drawArrowButton(renderer, actions.next, 1, isHovered("next"));
  // "LOCKED" is just a label: `loading` is what gives the buttons their disabled look.
  const button = (type: "back" | "hatch") => ({ hovered: isHovered(type), disabled: loading });
  drawPanelButton(renderer, actions.back, "BACK", button("back"));
  drawPanelButton(renderer, actions.hatch, loading ? "WAIT" : hatchLabel, button("hatch"));
}

const REQUIREMENT_LINES = 3;

/** Draws the dialog with a locked egg's requirement. */
function drawUnlockInfo(
  renderer: CanvasRenderer,
  { hoverHit }: RosterSelectState,
  { unlockDialog, unlockDialogClose }: RosterSelectLayout,
  { requirement }: EggOption,
): void {
  const { ctx, font } = renderer;
  const { width, height } = ctx.canvas;
  const { x, y, w, h } = unlockDialog;
  ctx.fillStyle = "rgba(0, 0, 0, 0.14)";
  // Dims the page but not the header, which keeps its normal look while the dialog is open.
  ctx.fillRect(0, HEADER_HEIGHT, width, height - HEADER_HEIGHT);
  fillPixelRoundedRect(ctx, x + 2, y + 2, w, h, 2, "rgba(0, 0, 0, 0.16)");
  drawBox(ctx, unlockDialog, 2, THEME.bg, THEME.accent);
  drawCenteredFittedText(renderer, "UNLOCK INFO", x + 4, y + 6, w - 8, THEME.textDim);
  ctx.fillStyle = THEME.border;
  ctx.fillRect(x + 5, y + 15, w - 10, 1);
  // Text beyond the third line is dropped, as the dialog has room for no more.
  const lines = font.getWrappedTextLines(requirement, w - 10).slice(0, REQUIREMENT_LINES);
  const pitch = font.height + 2;
  // Centres a short text within the space of three lines. With a font 5 high the pitch is 7, so a
  // single line moves down by 2 * 7 / 2 = 7 pixels and three lines do not move.
  const top = y + 19 + Math.floor(((REQUIREMENT_LINES - lines.length) * pitch) / 2);
  lines.forEach((line, index) => {
    drawCenteredFittedText(renderer, line, x + 5, top + index * pitch, w - 10);
  });
  drawPanelButton(renderer, unlockDialogClose, "OK", { hovered: hoverHit?.type === "unlock-info-close" });
}
