import type { VPet } from "../../core/vpet";
import type { PetSound } from "../../data/screens";
import { closedPopups, type ShopPopups } from "../../data/shop-popups";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { MenuHitId } from "../../render/hits";
import { copyBalancesToPopups, type EconomyState } from "../economy/economy-state";

/** What each of the three shop popups needs. */
export interface ShopContext {
  /** The pet that this page plays, or null. */
  pet(): VPet | null;
  renderer: Pick<CanvasRenderer, "hoverMenuHint" | "bufferCanvas">;
  economy: Pick<EconomyState, "economy">;
  buyEconomySku(sku: string): Promise<boolean>;
  useInventoryItem(sku: string): Promise<boolean>;
  playSound(sound: PetSound): void;
}

/** Opens a popup with a fresh record, so that a request from an earlier opening cannot change it. */
export function openPopup<Name extends keyof ShopPopups>(
  { economy, renderer }: ShopContext,
  pet: VPet,
  name: Name,
  highlighted: MenuHitId | null,
): VPet[Name] {
  Object.assign(pet, { [name]: { ...closedPopups()[name], open: true } });
  copyBalancesToPopups(pet, economy.economy());
  renderer.hoverMenuHint = highlighted;
  return pet[name];
}

export function closePopup(
  { renderer, playSound }: ShopContext,
  popup: { open: boolean },
  { silent = false } = {},
): void {
  if (!popup.open) return;
  if (!silent) playSound("Decision");
  popup.open = false;
  renderer.hoverMenuHint = null;
}

/** The SKU of a hit such as "BITS_SHOP_BUY:bits_pack"; empty for any other. */
export function skuOfHit(hit: MenuHitId): string {
  return hit.split("_BUY:")[1] ?? "";
}

/** Drops the hits that only name an area of a popup. */
export function controlOf(hit: MenuHitId): MenuHitId | null {
  return /_(?:LIST|PANEL|BACKDROP)$/.test(hit) ? null : hit;
}

/** ArrowLeft is also the device's button C. */
export function isCloseKey(key: string): boolean {
  return key === "Escape" || key === "Backspace" || key === "ArrowLeft";
}
