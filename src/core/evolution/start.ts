import type { Pet, PetUpdateResult } from "../../data/pet";
import { BIRTH_EVENT_GROUP } from "../../events/built-in/crossover-births";
import { isCrossoverBirth } from "../device-lines/alien-lineage";
import { emitGameEvent } from "../game-events/game-events";
import { centerPet, checkState, playAction, showAction } from "../presentation/actions";
import { queueSound } from "../presentation/sounds";
import { EVOLUTION_SECONDS, REBIRTH_SECONDS } from "./timing";
import { clearEvolutionWait } from "./waits";

interface EvolutionStart {
  /** The server has already committed the evolution, so it goes ahead even if the pet has died. */
  serverAuthorized?: boolean;
}

/** Starts evolving into the target: an egg hatches, any other pet plays the evolution animation. */
export function beginEvolutionTarget(pet: Pet, name: string, start: EvolutionStart = {}): boolean {
  if (!name) return false;
  clearEvolutionWait(pet);
  clearEvolutionSelection(pet);
  if (pet.stage === 0) {
    pet._authorizedHatchTarget = name;
    startHatching(pet);
    return true;
  }
  return isBornInScene(pet, name) || startEvolutionAnimation(pet, name, start);
}

export function startHatching(pet: Pet): void {
  pet._hatchingTriggered = true;
  playAction(pet, "HATCHING_FINAL");
  queueSound(pet, "Evolution");
}

function startEvolutionAnimation(
  pet: Pet,
  name: string,
  { serverAuthorized = false }: EvolutionStart = {},
): boolean {
  if (!name || pet.isEvolving || pet.stage === 0 || (pet.isDead && !serverAuthorized)) return false;
  pet.isEvolving = true;
  pet.evolutionTimer = 0;
  pet.evolutionTargetName = name;
  pet.happyEmojiTimer = 0;
  pet.happyBounceTimer = 0;
  showAction(pet, "WALKING");
  pet.currentAction = "EVOLVING";
  centerPet(pet);
  queueSound(pet, "Evolution");
  emitGameEvent(pet, "pet.evolution.started", { evolutionTarget: name });
  return true;
}

/** Advances the evolution animation; when it ends, the result tells the frame loop to replace the pet. */
export function updateEvolutionAnimation(pet: Pet, dt: number): PetUpdateResult {
  if (!pet.isEvolving) return null;
  pet.evolutionTimer += dt;
  if (pet.evolutionTimer < EVOLUTION_SECONDS) return null;
  const evolutionTarget = pet.evolutionTargetName ?? undefined;
  pet.isEvolving = false;
  pet.evolutionTimer = 0;
  pet.evolutionTargetName = null;
  pet.currentAction = "WALKING";
  checkState(pet);
  return { evolve: true, evolutionTarget };
}

export function clearEvolutionSelection(pet: Pet): void {
  pet.evolutionChoices = [];
  pet.evolutionChoiceSelection = 0;
  pet.screen = "GAME";
}

/** Starts a rebirth. Pass `presentationComplete` if its animation has already played elsewhere. */
export function startRebirth(pet: Pet, { presentationComplete = false } = {}): void {
  if (!pet.isDead || pet.isRebirthing) return;
  pet.isRebirthing = true;
  pet.rebirthTimer = presentationComplete ? REBIRTH_SECONDS : 0;
  queueSound(pet, "Evolution_BAZOKOG");
}

function isBornInScene(pet: Pet, name: string): boolean {
  if (!isCrossoverBirth(pet, name)) return false;
  emitGameEvent(pet, "pet.evolution.ready", { evolutionTarget: name });
  return (
    pet._pendingStoryEvolution !== null ||
    (pet.gameEventRuntime?.hasExclusiveGroup(BIRTH_EVENT_GROUP) ?? false)
  );
}
