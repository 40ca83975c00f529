import { moveOnlineSelection } from "../../core/battles/online-menus";
import type { PartnerPet } from "../../data/online-battles";
import type { Pet } from "../../data/pet";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawPartner, PARTNER_SIZE } from "../images/species-sheets";
import { drawBox } from "../pixel-shapes";
import { drawPingPongText } from "../text/text-fitting";
import { THEME } from "../theme";
import { drawYouBadge, OWN_COLOUR, YOU_BADGE } from "./own-markers";

export interface RowTexts {
  title: string;
  /** The second line, if the row has one. */
  meta?: string;
  /** Draws the second line in the accent colour. */
  isHighlighted?: boolean;
  /** Omit the key for a row without a sprite. Null or undefined draws the placeholder. */
  partner?: PartnerPet | null | undefined;
}

export function spokenRow(texts: RowTexts | undefined): string {
  return texts ? [texts.title, texts.meta].filter(Boolean).join(", ") : "No data";
}

const PIXELS_PER_ROW = 20;
/** Scroll distance that has not yet added up to a whole row. */
const scrollRemainder = new WeakMap<Pet, number>();

/** Player lists scroll by whole rows. */
export function scrollRows(pet: Pet, pixels: number): boolean {
  const rest = (scrollRemainder.get(pet) ?? 0) + pixels;
  const rows = Math.trunc(rest / PIXELS_PER_ROW);
  scrollRemainder.set(pet, rest - rows * PIXELS_PER_ROW);
  return rows !== 0 && moveOnlineSelection(pet, rows);
}

export interface RowState {
  selected?: boolean;
  hovered?: boolean;
  /** The player's own row gets a green tint, a bar on the left and a YOU badge. */
  isMine?: boolean;
}

function drawRowBackground(
  { ctx }: CanvasRenderer,
  box: LayoutRect,
  { selected = false, hovered = false, isMine = false }: RowState,
): void {
  const fill = isMine ? "#ecfff3" : hovered ? THEME.hovered : selected ? THEME.selected : "#ffffff";
  const border = isMine ? OWN_COLOUR : selected || hovered ? THEME.accent : THEME.border;
  drawBox(ctx, box, 2, fill, border);
  if (!isMine) return;
  ctx.fillStyle = OWN_COLOUR;
  ctx.fillRect(box.x + 2, box.y + 2, 1, box.h - 4);
}

/** Draws a row of one or two lines, beside the pet's sprite if it has one. */
export function drawPlayerRow(
  renderer: CanvasRenderer,
  box: LayoutRect,
  texts: RowTexts,
  state: RowState,
): void {
  const { x, y, w, h } = box;
  const lineHeight = renderer.font.height + 1;
  const hasSprite = "partner" in texts;
  drawRowBackground(renderer, box, state);
  if (hasSprite)
    drawPartner(renderer, texts.partner, { x: x + 4, y: y + Math.floor((h - PARTNER_SIZE) / 2) });
  const left = x + (hasSprite ? 24 : 5);
  const top = y + Math.floor((h - (texts.meta === undefined ? 1 : 2) * lineHeight) / 2);
  const right = x + w - 3;
  if (state.isMine) drawYouBadge(renderer, right - YOU_BADGE.w, y + Math.floor((h - YOU_BADGE.h) / 2));
  const width = right - left - (state.isMine ? YOU_BADGE.w + 2 : 0);
  drawPingPongText(renderer, texts.title, left, top, width);
  if (texts.meta === undefined) return;
  drawPingPongText(
    renderer,
    texts.meta,
    left,
    top + lineHeight,
    width,
    texts.isHighlighted ? THEME.accent : THEME.textDim,
  );
}
