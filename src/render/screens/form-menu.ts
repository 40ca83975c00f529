/*
 * Lets the player page through battle forms and see what each costs and which components it is
 * made of. The selected form drives the whole page, from the button state to the layout below the
 * sprite, which switches between an energy pill with one row of icons and two rows without a pill.
 * Leaving also has to release a waiting invitation, so the close box is handled here as well as
 * BACK.
 */
import { isWaitingForBattle } from "../../battle/pending-starts";
import { closeFormSelect, hasEnergyForForm, selectedBattleForm } from "../../core/battles/form-select";
import { currentEncounterBackground } from "../../core/quests/encounter-backgrounds";
import type { BattleFormComponent } from "../../data/battle";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawPannedBackground } from "../images/panned-images";
import { drawOpponent, drawPartner, PARTNER_SIZE } from "../images/species-sheets";
import { closeMenu, pressed } from "../menu-actions";
import { fillPixelRoundedRect } from "../pixel-shapes";
import { drawInkCenteredText } from "../text/text-fitting";
import { belowHeader } from "../widgets/image-labels";
import { imageMenu } from "../widgets/image-menus";

const SPRITE_SIZE = 32;
const ICONS_PER_ROW = 4;
const MAX_ROWS = 2;
const ICON_GAP = 2;
/** Two rows overlap by a pixel, to fit above the buttons. */
const ROW_STEP = 15;
const PILL_HEIGHT = 10;

/** The forms that the pet can fight in, one per page. */
export const formMenu = imageMenu({
  back: { hit: "WENDAL_BACK", label: "BACK" },
  question: ({ screen }) => screen,

  describe(pet) {
    const form = selectedBattleForm(pet);
    // Energy is checked for the selected form, so paging to another form can lift or cause the
    // block.
    const block = hasEnergyForForm(pet) ? null : "NO_ENERGY";
    const action = block ? "NO ENERGY" : "BATTLE";
    return {
      form,
      title: form?.name ?? pet.name,
      action,
      block,
      isWaiting: isWaitingForBattle(pet),
    } as const;
  },

  drawPage(renderer, pet, { form }, preview) {
    const path = currentEncounterBackground(pet) ?? "common/BattleBG.png";
    drawPannedBackground(renderer, belowHeader(renderer), { path, focus: { x: 0.5, y: 1 }, seed: "form" });
    // Without a selected form only the background appears, under the pet's own name as the title.
    if (!form) return;
    const { x, y, w } = preview;
    const { species, componentRefs: components } = form;
    const square = { x: x + Math.floor((w - SPRITE_SIZE) / 2), y, w: SPRITE_SIZE, h: SPRITE_SIZE };
    drawOpponent(renderer, species, square, form);

    // The area is 4 pixels wider on each side than the preview, to give the icon rows more room.
    const below = { x: x - 4, y: y + SPRITE_SIZE + 2, w: w + 8 };
    // Five or more components need two rows, which take the space of the pill, so the energy text
    // is left out for them.
    if (components.length > ICONS_PER_ROW) return drawFormComponents(renderer, components, below);
    const cost = form.kind === "ombrimemory" ? "MEMORY" : `+${form.energyCost} ENERGY`;
    // A normal form shows the energy that the pet has, while the others show a price, for example
    // "+3 ENERGY", or MEMORY.
    const text = form.kind === "normal" ? `ENERGY ${pet.energy}` : cost;
    // With components the pill moves up to y + 33 so that a row fits beneath it at y + 46. Alone,
    // it sits lower at y + 38.
    drawEnergyPill(renderer, text, { ...preview, y: below.y + (components.length > 0 ? -1 : 4) });
    drawFormComponents(renderer, components, { ...below, y: below.y + PILL_HEIGHT + 2 });
  },

  act(hit, pet) {
    if (hit === "WENDAL_BACK") return pressed(pet, () => pet.handleButtonC());
    if (hit !== "CLOSE") return null;
    // Releases an invitation that was waiting for a form, so that it is offered again.
    closeFormSelect(pet);
    // The menu closes only after the form selection has been released, and its result is what the
    // tap reports.
    return closeMenu(pet);
  },
});

function drawEnergyPill(renderer: CanvasRenderer, text: string, area: LayoutRect): void {
  // The pill has 4 pixels of padding on each side of the text but stays within the area. Text 41
  // wide gives a pill of 49.
  const w = Math.min(area.w, renderer.font.getTextWidth(text) + 8);
  const x = area.x + Math.floor((area.w - w) / 2);
  fillPixelRoundedRect(renderer.ctx, x, area.y, w, PILL_HEIGHT, 2, "rgba(8, 17, 24, 0.68)");
  drawInkCenteredText(renderer, text, x, area.y, w, PILL_HEIGHT, "#ffffff");
}

function drawFormComponents(
  renderer: CanvasRenderer,
  components: readonly BattleFormComponent[],
  { x, y, w }: Omit<LayoutRect, "h">,
): void {
  // Six components make rows of four and two. Anything past the eighth is not drawn, and an empty
  // list returns before the backdrop is painted.
  const rows = Math.min(MAX_ROWS, Math.ceil(components.length / ICONS_PER_ROW));
  if (rows === 0) return;
  // The backdrop begins one pixel above the icons and ends one below the last row, hence the + 2.
  const height = PARTNER_SIZE + 2 + (rows - 1) * ROW_STEP;
  fillPixelRoundedRect(renderer.ctx, x, y - 1, w, height, 2, "rgba(8, 17, 24, 0.48)");
  const step = PARTNER_SIZE + ICON_GAP;
  for (let row = 0; row < rows; row += 1) {
    const icons = components.slice(row * ICONS_PER_ROW, (row + 1) * ICONS_PER_ROW);
    // Each row is centred by itself, without the gap after its last icon. With icons 16 wide, four
    // span 70 pixels and two span 34, so in a width of 72 they start at 1 and 19.
    const left = x + Math.floor((w - (icons.length * step - ICON_GAP)) / 2);
    for (const [place, icon] of icons.entries()) {
      drawPartner(renderer, icon, { x: left + place * step, y: y + row * ROW_STEP });
    }
  }
}
