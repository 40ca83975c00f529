/*
 * Translates a point on the storage screen into the control beneath it. The checks run from the
 * topmost layer down, shop, sheet, header, then grid, and an open layer ends the search so that
 * nothing below it reacts. Results are plain descriptions of what was hit; this code does not
 * carry them out.
 */
import { STORAGE_PACKS } from "../../core/economy/store-items";
import type { ScreenPoint } from "../../render/device-screen";
import { hitsCloseBox } from "../../render/widgets/close-button";
import { insideRect } from "../../shared/rects";
import { hitConfirmation } from "../overlays/confirmation";
import { sheetButtons } from "./action-sheet";
import { storageGridLayout, storageItemRect } from "./layout";
import { hitStorageShop } from "./slot-shop";
import { isPlayedHere, type StorageHit, type StorageState, storageSlotCount } from "./storage-state";

export function hitStorageOverlay(state: StorageState, point: ScreenPoint): StorageHit | null {
  if (state.shop) return hitStorageShop(point);
  // The point carries the width and height of the screen, so the same layout as in drawing can be
  // computed without a canvas.
  const layout = storageGridLayout(point);
  const { x, y } = point;
  if (state.confirm && hitsCloseBox(layout.actionClose, point)) return { type: "action-close" };
  if (state.confirm?.type === "actions") {
    const action = sheetButtons(state).find(({ place }) => insideRect(layout[place], x, y))?.action;
    // A button that merely states a fact has no action and gives null, as does a point between the
    // buttons.
    return action ? { type: `action-${action}` } : null;
  }
  // An open action sheet has returned by now, but with a question open the header's close box
  // still answers.
  if (hitsCloseBox(layout.close, point)) return { type: "back" };
  if (state.confirm) {
    const type = hitConfirmation(layout.confirmation, point);
    return type && { type };
  }
  if (insideRect(layout.upgrade, x, y)) return { type: "unlock" };
  if (!insideRect(layout.gridClip, x, y)) return null;
  // With 40 pixels scrolled, a point 10 below `startY` has content y 50 and thus falls in the
  // second row, which spans 40 to 80.
  const contentY = y - layout.startY + state.scrollY;
  // Runs one past the last slot to include the EXPAND button.
  for (let index = 0; index <= storageSlotCount(state); index += 1) {
    if (insideRect(storageItemRect(state, layout, index), x, contentY)) return itemHit(state, index);
  }
  return null;
}

/** What pressing a slot or the EXPAND button does. */
export function itemHit(state: StorageState, index: number): StorageHit {
  if (index >= storageSlotCount(state)) return { type: "unlock" };
  const pet = state.pets[index];
  if (!pet) return { type: "hatch", index };
  return { type: isPlayedHere(pet) ? "active" : "row", index };
}

/** The controls of the shop or the action sheet that the arrow keys move through, top to bottom. */
export function keyChoices(state: StorageState): StorageHit[] {
  if (state.shop) return STORAGE_PACKS.map(({ sku }) => ({ type: "storage-shop-buy", sku }));
  if (state.confirm?.type !== "actions") return [];
  // Buttons without an action are left out, so the arrow keys cannot stop on them.
  return sheetButtons(state).flatMap(({ action }) => (action ? [{ type: `action-${action}` as const }] : []));
}
