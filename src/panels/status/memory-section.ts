/*
 * Lays out, draws and hit-tests the pet's memories as a two-column block of cards. Drawing and hit
 * testing take their rectangles from one layout function, so a card is tapped where it is shown. A
 * card's hit id carries its index in the memory list, and that index leads back to the memory
 * whose details are opened. The height function repeats the same row arithmetic so that callers
 * can reserve the room.
 */
import { memoryInventory } from "../../battle/memory-records";
import type { VPet } from "../../core/vpet";
import type { MemoryRecord } from "../../data/battle";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { MenuHitResult } from "../../render/device-screen";
import type { MenuHitId } from "../../render/hits";
import { speciesSheet } from "../../render/images/species-sheets";
import { drawPart, firstCell } from "../../render/images/sprites";
import { DONE, hitIndex } from "../../render/menu-actions";
import { MEMORY_CARD_IMAGE } from "../../render/scene/rebirth-morph";
import { drawFittedText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { drawListButton } from "../../render/widgets/popup-widgets";
import { insideRect, type LayoutRect } from "../../shared/rects";

export const MEMORY_SECTION_MARGIN = 5;
const HEADER_HEIGHT = 13;
const COLUMNS = 2;
const GAP = 4;
const CARD_HEIGHT = 24;
const MIN_CARD_WIDTH = 28;
const BOTTOM_PADDING = 3;
const ICON_SIZE = 16;

type Place = Omit<LayoutRect, "h">;

/** 0 without memories. */
export function memoryCardsHeight(pet: VPet): number {
  // Three memories fill two rows: 13 + 2 * (24 + 4) - 4 + 3 = 68. The subtracted gap is the one
  // after the last row. Keep this in step with the card positions below.
  const rows = Math.ceil(memoryInventory(pet).memories.length / COLUMNS);
  return rows && HEADER_HEIGHT + rows * (CARD_HEIGHT + GAP) - GAP + BOTTOM_PADDING;
}

function memoryCardsLayout(pet: VPet, { x, y, w }: Place) {
  // A width of 82 gives cards of floor((82 - 4) / 2) = 39; the minimum of 28 takes over below a
  // width of 60.
  const cardWidth = Math.max(MIN_CARD_WIDTH, Math.floor((w - GAP) / COLUMNS));
  return memoryInventory(pet).memories.map((memory, index) => ({
    memory,
    hit: `OMBRIMEMORY_SLOT_${index}` as const,
    x: x + (index % COLUMNS) * (cardWidth + GAP),
    y: y + HEADER_HEIGHT + Math.floor(index / COLUMNS) * (CARD_HEIGHT + GAP),
    w: cardWidth,
    h: CARD_HEIGHT,
  }));
}

export function memoryStatusHitTest(
  point: { x: number; y: number },
  pet: VPet,
  place: Place,
): MenuHitId | null {
  // The header and the gaps between cards belong to no card, so a point there gives null.
  return memoryCardsLayout(pet, place).find((card) => insideRect(card, point.x, point.y))?.hit ?? null;
}

export function openMemoryDetails(hit: MenuHitId, pet: VPet): MenuHitResult {
  // An index past the end stores undefined instead of throwing. The scroll offset is reset so that
  // the details start at their top.
  pet.ombriMemoryStatusDetailsId = memoryInventory(pet).memories[hitIndex(hit)]?.id;
  pet.ombriMemoryDetailsScrollY = 0;
  return { ...DONE, sound: "Cursor", clearHover: true };
}

export function drawOmbriMemoryStatus(renderer: CanvasRenderer, pet: VPet, place: Place): void {
  const { capacity, memories } = memoryInventory(pet);
  if (memories.length === 0) return;
  const { ctx, font } = renderer;
  const count = `${memories.length}/${capacity}`;
  // The right-aligned count is measured first, because the title may only use what is left of the
  // width.
  const countWidth = font.getTextWidth(count);
  drawFittedText(renderer, "OMBRIMEMORY", place.x, place.y + 2, place.w - countWidth - 2);
  font.drawText(ctx, count, place.x + place.w - countWidth, place.y + 2, THEME.textDim);
  for (const [index, card] of memoryCardsLayout(pet, place).entries()) {
    const { x, y, w } = card;
    drawListButton(renderer, card, { hovered: renderer.hoverMenuHint === card.hit });
    drawMemoryCardIcon(renderer, x + 1, y + 7);
    font.drawText(ctx, String(index + 1), x + 2, y + 2, THEME.textDim);
    drawMemorySprite(renderer, card.memory, x + Math.floor((w + 1) / 2), y + 5);
  }
}

export function drawMemoryCardIcon(renderer: CanvasRenderer, x: number, y: number): void {
  const card = renderer.image(MEMORY_CARD_IMAGE);
  if (card) renderer.ctx.drawImage(card, x, y, ICON_SIZE, ICON_SIZE);
}

export function drawMemorySprite(
  renderer: CanvasRenderer,
  { battleSnapshot }: MemoryRecord,
  x: number,
  y: number,
  size = ICON_SIZE,
): void {
  const found = speciesSheet(renderer, battleSnapshot);
  if (found)
    drawPart(renderer.ctx, found.sheet, firstCell(found.sheet, found.format), { x, y, w: size, h: size });
}
