import type { Pet, PetUpdateResult } from "../../data/pet";
import { isCrossoverBirth } from "../device-lines/alien-lineage";
import { emitGameEvent } from "../game-events/game-events";
import { centre, checkState, playAction, showAction } from "../presentation/actions";
import { queueSound } from "../presentation/sounds";
import { EVOLUTION_SECONDS, REBIRTH_SECONDS } from "./timing";
import { clearEvolutionWait } from "./waits";

/** The events that play a birth of the crossover roster and then queue the evolution themselves. */
const BIRTH_EVENTS = "alien-ruptrel-birth";

interface EvolutionStart {
  /** The server has committed the evolution: nothing holds it back any more. */
  serverAuthorized?: boolean;
}

/** Lets the creature become another species: an egg hatches, all others change before the player's eyes. */
export function beginEvolutionTarget(pet: Pet, name: string, start: EvolutionStart = {}): boolean {
  if (!name) return false;
  clearEvolutionWait(pet);
  closeEvolutionSelection(pet);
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
  centre(pet);
  queueSound(pet, "Evolution");
  emitGameEvent(pet, "pet.evolution.started", { evolutionTarget: name });
  return true;
}

/** Plays the change; the frame loop replaces the creature when it is over. */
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

export function closeEvolutionSelection(pet: Pet): void {
  pet.evolutionChoices = [];
  pet.evolutionChoiceSelection = 0;
  pet.screen = "GAME";
}

/** Begins a new generation; a presentation elsewhere may have shown it already. */
export function startRebirth(pet: Pet, { presentationComplete = false } = {}): void {
  if (!pet.isDead || pet.isRebirthing) return;
  pet.isRebirthing = true;
  pet.rebirthTimer = presentationComplete ? REBIRTH_SECONDS : 0;
  queueSound(pet, "Evolution_BAZOKOG");
}

/** The player asks a dead creature for its egg; false when there is nothing to begin. */
export function tryStartRebirth(pet: Pet): boolean {
  if (pet.isPaused || !pet.isDead || pet.isRebirthing) return false;
  startRebirth(pet);
  return true;
}

function isBornInScene(pet: Pet, name: string): boolean {
  if (!isCrossoverBirth(pet, name)) return false;
  emitGameEvent(pet, "pet.evolution.ready", { evolutionTarget: name });
  return (
    pet._pendingStoryEvolution !== null || (pet.gameEventRuntime?.hasExclusiveGroup(BIRTH_EVENTS) ?? false)
  );
}
