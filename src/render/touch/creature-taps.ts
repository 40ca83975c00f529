import type { VPet } from "../../core/vpet";
import type { PetFields } from "../../data/pet-fields";
import { insideRect, type LayoutRect } from "../../shared/rects";
import type { MenuHitId } from "../hits";
import { spriteDisplaySize } from "../pictures/sprite-sizing";

/** A finger needs so much, however small the creature is. */
const LEAST_TAP_SIDE = 44;
const TAP_PADDING = 6;
const REBIRTH_PADDING = 4;
const BACKUP_BAR = { margin: 2, height: 24 };
const MEMORY_STAGE = 3;

/** Where the creature is drawn; a dead one lies in the middle. */
export function petSpriteBox(pet: PetFields): LayoutRect {
  const { canvasWidth: width, canvasHeight: height } = pet;
  const clip = pet.currentAnimation?.currentFrame.clip ?? { w: pet.spriteSize, h: pet.spriteSize };
  const ui = pet.rosterSettings.settings?.ui;
  const side = spriteDisplaySize({ clip, ui, width, height, scale: pet.scale });
  const x = Math.floor(pet.isDead ? (width - side) / 2 : pet.x);
  return { x, y: Math.floor((height - side) / 2), w: side, h: side };
}

/** The creature as a target for fingers. */
export function petTapBox(pet: VPet, padding = TAP_PADDING): LayoutRect {
  const { x, y, w } = petSpriteBox(pet);
  const side = Math.max(w + 2 * padding, LEAST_TAP_SIDE);
  const shift = (side - w) / 2;
  return { x: Math.floor(x - shift), y: Math.floor(y - shift), w: side, h: side };
}

/** The bar that offers a dead creature's backups; null when it has none. */
export function reviveBackupBar(pet: PetFields): LayoutRect | null {
  if (!pet.isDead || pet.isRebirthing || pet.reviveBackupCount < 1) return null;
  const { margin, height } = BACKUP_BAR;
  return { x: margin, y: pet.canvasHeight - margin - height, w: pet.canvasWidth - 2 * margin, h: height };
}

type Point = { x: number; y: number };

export function petStatusHit({ x, y }: Point, pet: VPet): MenuHitId | null {
  if (pet.isPaused || pet.isDead || pet.screen !== "GAME" || pet.stage === 0) return null;
  return insideRect(petTapBox(pet), x, y) ? "PET_STATUS" : null;
}

/** What a tap on a dead creature begins, below the popups that may be open over it. */
export function deathScreenHit({ x, y }: Point, pet: VPet): MenuHitId | null {
  if (!pet.isDead || pet.isPaused || pet.isRebirthing) return null;
  const bar = reviveBackupBar(pet);
  if (bar && !pet.reviveBackupLoading && insideRect(bar, x, y)) return "REVIVE_BACKUP";
  if (!insideRect(petTapBox(pet, REBIRTH_PADDING), x, y)) return null;
  return pet.stage >= MEMORY_STAGE ? "OMBRIMEMORY_DEATH_OPEN" : "REBIRTH";
}

/** Whether taps on the device do anything at all. An egg only lives through scenes and looks at its status. */
export function isButtonBAvailable(pet: VPet): boolean {
  return !pet.isPaused && (pet.isDead || pet.stage > 0 || ["QUEST_ENCOUNTER", "STATUS"].includes(pet.screen));
}

/** Whether a control of a menu is open to the creature: an egg can leave its status, and hatch when it may. */
export function canTriggerManualEvolution(pet: VPet, hit: MenuHitId): boolean {
  if (pet.stage > 0 || pet.screen === "QUEST_ENCOUNTER") return true;
  if (pet.screen !== "STATUS") return false;
  return hit === "CLOSE" || (hit === "EVOLUTION_MANUAL_TRIGGER" && mayHatchByHand(pet));
}

export function canUseButtonB(pet: VPet): boolean {
  if (pet.isPaused || pet.isDead) return false;
  return pet.stage > 0 || pet.screen === "QUEST_ENCOUNTER" || mayHatchByHand(pet);
}

export function pressButtonBIfAvailable(pet: VPet): boolean {
  return canUseButtonB(pet) && pet.handleButtonB();
}

const EVOLUTION_PAGE = 2;

function mayHatchByHand(pet: VPet): boolean {
  return pet.screen === "STATUS" && pet.menuPage === EVOLUTION_PAGE && pet.canRequestManualEvolution();
}
