import type { Pet } from "../../data/pet";
import { FULL_HEARTS } from "../../data/pet-fields";
import type { CareActionPreview } from "../../data/queues";
import type { GameSignalName, SignalPayload } from "../../data/signals";
import type { Random } from "../../shared/random";
import { emitGameEvent } from "../game-events/game-events";
import { centre, playAction, recalculateDimensions, triggerHappyState } from "../presentation/actions";
import { showMenuFeedback } from "../presentation/screens";
import { queueSound } from "../presentation/sounds";
import { careActionRandom, hasCareQueueRoom, previewCareAction } from "../queues/care-queue";
import { hasProgressionQueueRoom } from "../queues/progression-queue";
import { prepareForUserAction } from "../sleep/sleep-actions";
import { applyHeal, applyMeat, applyProtein, finishCleaning, startCleaning } from "./care";

/** Places that care leaves free in the server's queues for what happens by itself. */
export const QUEUE_RESERVE = 64;

const WAVE_SPEED = 120;

/** Whether the server's queue takes another action of the player; when it does not, the screen says so. */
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
  const { careAction, random } = beginCare(pet, "care.fed", { foodType: "meat", overfeedDelta: 0 });
  const overfeedCount = pet.overfeedCount;
  serve(pet, "MEAT");
  if (!applyMeat(pet, random)) {
    showMenuFeedback(pet, "FOOD_FULL");
    return false;
  }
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
  applyProtein(pet, random);
  playAction(pet, "EATING");
  const { strength, weight } = pet;
  emitGameEvent(pet, "care.fed", { foodType: "protein", strength, weight }, { careAction });
  return true;
}

export function heal(pet: Pet): boolean {
  if (pet.isDead || !hasRoomForCare(pet)) return false;
  const { careAction, random } = beginCare(pet, "care.healed", { curedSickness: pet.isSick });
  const result = applyHeal(pet, random);
  if (!result.healed) {
    playAction(pet, "ANGRY");
    return false;
  }
  triggerHappyState(pet, null);
  queueSound(pet, result.curedSickness ? "Heal_when_Sick" : "Heal");
  emitGameEvent(pet, "care.healed", result, { careAction });
  return true;
}

/** Sends a wave over the screen; the droppings are gone when it has passed. No one wakes from it. */
export function clean(pet: Pet): boolean {
  if (!hasRoomForCare(pet)) return false;
  const answer = startCleaning(pet);
  if (answer === "clean") playAction(pet, "ANGRY");
  return answer === "started";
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
 * Wakes the creature and takes the draws of the action about to be recorded. In this order: waking is an action
 * of its own, with an earlier place in the server's queue.
 */
function beginCare(
  pet: Pet,
  signal: GameSignalName,
  payload: SignalPayload,
): { careAction: CareActionPreview | null; random: Random } {
  prepareForUserAction(pet);
  const careAction = previewCareAction(pet, signal, payload);
  return { careAction, random: careActionRandom(pet, careAction) };
}

/** Shows the food before the creature, which turns to it. */
function serve(pet: Pet, food: "MEAT" | "PROTEIN"): void {
  pet.foodType = food;
  pet.happyEmojiTimer = 0;
  pet.flip = true;
  recalculateDimensions(pet);
  centre(pet);
}
