import { MIN_MEMORY_STAGE } from "../../battle/memory-records";
import type { VPet } from "../../core/vpet";
import type { PetFields } from "../../data/pet-fields";
import { EVOLUTION_PAGE } from "../../data/status-pages";
import { insideRect, type LayoutRect } from "../../shared/rects";
import type { MenuHitId } from "../hits";
import { spriteDisplaySize } from "../images/sprite-sizing";

/** The smallest target that a finger can hit reliably. */
const MIN_TAP_SIZE = 44;
const TAP_PADDING = 6;
const REBIRTH_PADDING = 4;
const BACKUP_BAR = { margin: 2, height: 24 };

/** Returns where the pet is drawn. A dead pet is centred. */
export function petSpriteBox(pet: PetFields): LayoutRect {
  const { canvasWidth: width, canvasHeight: height } = pet;
  const clip = pet.currentAnimation?.currentFrame.clip ?? { w: pet.spriteSize, h: pet.spriteSize };
  const ui = pet.rosterSettings.settings?.ui;
  const side = spriteDisplaySize({ clip, ui, width, height, scale: pet.scale });
  const x = Math.floor(pet.isDead ? (width - side) / 2 : pet.x);
  return { x, y: Math.floor((height - side) / 2), w: side, h: side };
}

/** Returns the sprite box, padded and enlarged for touch. */
export function petTapBox(pet: VPet, padding = TAP_PADDING, minSize = MIN_TAP_SIZE): LayoutRect {
  const { x, y, w } = petSpriteBox(pet);
  const side = Math.max(w + 2 * padding, minSize);
  const shift = (side - w) / 2;
  return { x: Math.floor(x - shift), y: Math.floor(y - shift), w: side, h: side };
}

/** Returns the bar that offers to revive a dead pet; null without backups. */
export function reviveBackupBar(pet: PetFields): LayoutRect | null {
  if (!pet.isDead || pet.isRebirthing || pet.reviveBackupCount < 1) return null;
  if (pet.ombriMemoryArchivePresentation) return null;
  const { margin, height } = BACKUP_BAR;
  return { x: margin, y: pet.canvasHeight - margin - height, w: pet.canvasWidth - 2 * margin, h: height };
}

type Point = { x: number; y: number };

export function petStatusHit({ x, y }: Point, pet: VPet): MenuHitId | null {
  if (pet.isPaused || pet.isDead || pet.screen !== "GAME" || pet.stage === 0) return null;
  return insideRect(petTapBox(pet), x, y) ? "PET_STATUS" : null;
}

/** Hit test for the death screen. Popups above it must be tested first. */
export function deathScreenHit({ x, y }: Point, pet: VPet): MenuHitId | null {
  if (!pet.isDead || pet.isPaused || pet.isRebirthing) return null;
  const bar = reviveBackupBar(pet);
  if (bar && !pet.reviveBackupLoading && insideRect(bar, x, y)) return "REVIVE_BACKUP";
  if (!insideRect(petTapBox(pet, REBIRTH_PADDING), x, y)) return null;
  return pet.stage >= MIN_MEMORY_STAGE ? "OMBRIMEMORY_DEATH_OPEN" : "REBIRTH";
}

/** The screens that an egg can use like any other pet. */
const isStoryScreen = ({ screen }: VPet) => screen === "QUEST_ENCOUNTER" || screen === "ALIEN_HOST_SELECT";

/** Whether the device accepts taps. An egg accepts them only on story screens and in the status window. */
export function isButtonBAvailable(pet: VPet): boolean {
  return !pet.isPaused && (pet.isDead || pet.stage > 0 || isStoryScreen(pet) || pet.screen === "STATUS");
}

/** Whether the pet may use a menu control. An egg can only close the status window, or hatch when ready. */
export function canTriggerManualEvolution(pet: VPet, hit: MenuHitId): boolean {
  if (pet.stage > 0 || isStoryScreen(pet)) return true;
  if (pet.screen !== "STATUS") return false;
  return hit === "CLOSE" || (hit === "EVOLUTION_MANUAL_TRIGGER" && canHatchManually(pet));
}

export function canUseButtonB(pet: VPet): boolean {
  if (pet.isPaused || pet.isDead) return false;
  return pet.stage > 0 || isStoryScreen(pet) || canHatchManually(pet);
}

export function pressButtonBIfAvailable(pet: VPet): boolean {
  return canUseButtonB(pet) && pet.handleButtonB();
}

function canHatchManually(pet: VPet): boolean {
  return pet.screen === "STATUS" && pet.menuPage === EVOLUTION_PAGE && pet.canRequestManualEvolution();
}
