import type { Pet } from "../../data/pet";
import type { BodyFields } from "../../data/pet-fields";
import type { PetAction, PetAnimationName } from "../../data/screens";
import { isTrainingGame } from "../training/screens";
import { queueSound } from "./sounds";

const HAPPY_SECONDS = 5;

/** Actions that keep the pet's position; all others center it. */
const ACTIONS_IN_PLACE: ReadonlySet<PetAction> = new Set(["WALKING", "IDLE", "BATTLE_WALKING", "ATTACK"]);

/** Actions that `checkState` does not replace until their animation has finished. */
const BLOCKING_ACTIONS: ReadonlySet<PetAction> = new Set([
  "EATING",
  "EVOLVING",
  "HATCHING_FINAL",
  "HAPPY",
  "ANGRY",
  "HATCHING",
]);

export function recalculateDimensions(pet: Pet): void {
  const { ui, canvas } = pet.rosterSettings.settings ?? {};
  const size = pet.viewCanvasSize ?? canvas;
  pet.scale = ui?.scale || 2;
  pet.spriteSize = ui?.spriteSize || 16;
  pet.drawSize = pet.spriteSize * pet.scale;
  pet.canvasWidth = size?.width || 96;
  pet.canvasHeight = size?.height || 96;
}

export function centerPet(pet: BodyFields): void {
  pet.x = Math.floor((pet.canvasWidth - pet.drawSize) / 2);
}

export function playAction(pet: Pet, action: PetAction): void {
  showAction(pet, action);
  if (pet.screen !== "BATTLE" && !ACTIONS_IN_PLACE.has(action)) centerPet(pet);
}

/** Sets the action and restarts its animation. An action without one keeps the current animation. */
export function showAction(pet: BodyFields, action: PetAction): void {
  pet.currentAction = action;
  const animation = pet.animations[action.toLowerCase() as PetAnimationName];
  if (!animation) return;
  pet.currentAnimation = animation;
  animation.reset();
}

/** Switches to the idle action for the pet's state, unless an animation must finish first. */
export function checkState(pet: Pet): void {
  const previous = pet.currentAction;
  const isBusy = BLOCKING_ACTIONS.has(previous) && pet.currentAnimation?.finished === false;
  if (isBusy && !pet.isDead) return;
  if (previous === "HAPPY") pet.happyEmojiTimer = 0;
  if (previous === "EATING") pet.foodType = null;

  const action = restingAction(pet);
  const animation = pet.animations[action.toLowerCase() as PetAnimationName];
  if (action !== previous || (animation && animation !== pet.currentAnimation)) showAction(pet, action);
}

function restingAction(pet: Pet): PetAction {
  if (pet.isDead) return "DEAD";
  if (isTrainingGame(pet.screen)) return "TRAINING";
  if (pet.isSick) return "SICK";
  if (pet.stage === 0) return pet._hatchingTriggered ? "HATCHING_FINAL" : "HATCHING";
  if (pet.isSleeping) return "SLEEPING";
  return pet.screen === "TRAINING_RESULTS" ? pet.currentAction : "WALKING";
}

/** Plays the happy reaction. Returns false if the pet is asleep, dead or in the dark. */
export function triggerHappyState(
  pet: Pet,
  sound: string | null = "Happy",
  { allowLightsOff = false }: { allowLightsOff?: boolean } = {},
): boolean {
  if (pet.isDead || pet.isSleeping || (!pet.lightsOn && !allowLightsOff)) return false;
  pet.happyEmojiTimer = HAPPY_SECONDS;
  pet.happyBounceTimer = 0;
  recalculateDimensions(pet);
  if (sound) queueSound(pet, sound);
  playAction(pet, "HAPPY");
  return true;
}

export function handleAnimationEnd(pet: Pet): void {
  if (pet.currentAction === "EATING") {
    pet.foodType = null;
    if (triggerHappyState(pet)) return;
  }
  if (["EATING", "HAPPY", "ANGRY"].includes(pet.currentAction)) checkState(pet);
}
