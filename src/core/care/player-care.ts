import type { Pet } from "../../data/pet";
import { FULL_HEARTS } from "../../data/pet-fields";
import type { CareActionPreview } from "../../data/queues";
import type { GameSignal, SignalPayload } from "../../data/signals";
import type { Random } from "../../shared/random";
import { emitGameEvent } from "../game-events/game-events";
import { centerPet, playAction, recalculateDimensions, triggerHappyState } from "../presentation/actions";
import { showMenuFeedback } from "../presentation/screens";
import { queueSound } from "../presentation/sounds";
import { careActionRandom, hasCareQueueRoom, previewCareAction } from "../queues/care-queue";
import { hasProgressionQueueRoom } from "../queues/progression-queue";
import { prepareForUserAction } from "../sleep/sleep-actions";
import {
  applyFeedMeat,
  applyFeedProtein,
  applyHeal,
  canBeHealed,
  finishCleaning,
  refusesMeat,
  startCleaning,
} from "./care";

/** Slots in the sync queues that player actions leave free for automatic events. */
export const QUEUE_RESERVE = 64;

const WAVE_SPEED = 120;

/** Whether the care queue has room for another player action. Shows feedback if it does not. */
export function hasRoomForCare(pet: Pet): boolean {
  if (hasCareQueueRoom(pet, { reserve: QUEUE_RESERVE })) return true;
  pet._careSyncRequired = true;
  showMenuFeedback(pet, "ONLINE REQUIRED");
  return false;
}

export function feedMeat(pet: Pet): boolean {
  if (pet.isDead || !hasRoomForCare(pet)) return false;
  if (pet.hunger >= FULL_HEARTS && !hasProgressionQueueRoom(pet, { reserve: QUEUE_RESERVE })) {
    pet._progressionSyncRequired = true;
    showMenuFeedback(pet, "ONLINE REQUIRED");
    return false;
  }
  if (refusesMeat(pet)) {
    showMenuFeedback(pet, "FOOD_FULL");
    return false;
  }
  const { careAction, random } = beginCare(pet, "care.fed", { foodType: "meat", overfeedDelta: 0 });
  const overfeedCount = pet.overfeedCount;
  serve(pet, "MEAT");
  applyFeedMeat(pet, random);
  playAction(pet, "EATING");
  const { hunger, weight } = pet;
  const overfeedDelta = Math.max(0, pet.overfeedCount - overfeedCount);
  emitGameEvent(pet, "care.fed", { foodType: "meat", hunger, weight, overfeedDelta }, { careAction });
  return true;
}

export function feedProtein(pet: Pet): boolean {
  if (pet.isDead || !hasRoomForCare(pet)) return false;
  const { careAction, random } = beginCare(pet, "care.fed", { foodType: "protein" });
  serve(pet, "PROTEIN");
  applyFeedProtein(pet, random);
  playAction(pet, "EATING");
  const { strength, weight } = pet;
  emitGameEvent(pet, "care.fed", { foodType: "protein", strength, weight }, { careAction });
  return true;
}

export function heal(pet: Pet): boolean {
  if (pet.isDead || !hasRoomForCare(pet)) return false;
  if (!canBeHealed(pet)) {
    playAction(pet, "ANGRY");
    return false;
  }
  const { careAction, random } = beginCare(pet, "care.healed", { curedSickness: pet.isSick });
  const result = applyHeal(pet, random);
  triggerHappyState(pet, null);
  queueSound(pet, result.curedSickness ? "Heal_when_Sick" : "Heal");
  emitGameEvent(pet, "care.healed", result, { careAction });
  return true;
}

/** Starts the cleaning wave, which removes the droppings once it has crossed the screen. Does not wake the pet. */
export function clean(pet: Pet): boolean {
  if (!hasRoomForCare(pet)) return false;
  const status = startCleaning(pet);
  if (status === "clean") playAction(pet, "ANGRY");
  return status === "started";
}

export function advanceCleaning(pet: Pet, dt: number): void {
  if (!pet.isCleaning) return;
  pet.waveX -= WAVE_SPEED * dt;
  if (pet.waveX >= -pet.drawSize) return;
  pet.isCleaning = false;
  pet.waveX = pet.canvasWidth;
  const careAction = previewCareAction(pet, "care.cleaned", { poopCount: pet.poopCount });
  finishCleaning(pet, careActionRandom(pet, careAction));
  triggerHappyState(pet, "Happy", { allowLightsOff: true });
  const { poopCount, careMistakes } = pet;
  emitGameEvent(pet, "care.cleaned", { poopCount, careMistakes }, { careAction });
}

/**
 * For actions that the pet does not refuse. Wakes it, then seeds the random source for the action. The order matters:
 * waking is queued as its own action and takes the earlier sequence number.
 */
function beginCare(
  pet: Pet,
  signal: GameSignal,
  payload: SignalPayload,
): { careAction: CareActionPreview | null; random: Random } {
  prepareForUserAction(pet);
  const careAction = previewCareAction(pet, signal, payload);
  return { careAction, random: careActionRandom(pet, careAction) };
}

/** Shows the food and turns the pet towards it. */
function serve(pet: Pet, food: "MEAT" | "PROTEIN"): void {
  pet.foodType = food;
  pet.happyEmojiTimer = 0;
  pet.flip = true;
  recalculateDimensions(pet);
  centerPet(pet);
}
