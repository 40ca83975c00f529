import type { Pet } from "../../data/pet";
import type { EvolutionMode } from "../../data/pet-fields";
import { clearEvolutionWait, type EvolutionWaitReason, waitForEvolution } from "./waits";

/** For a signed-in player the server decides; the creature asks for one evolution at a time. */

export function setEvolutionMode(pet: Pet, mode: EvolutionMode): EvolutionMode {
  pet.evolutionMode = mode === "manual" ? "manual" : "automatic";
  return pet.evolutionMode;
}

/** Whether the player, not the clock, asks the server. */
export function usesManualEvolutionControl(pet: Pet): boolean {
  return pet.requiresServerEvolutionAuthorization && pet.evolutionMode === "manual";
}

/** What the server has not heard of would be lost with the old creature, and missing when it judges. */
export function hasUnsentActions(pet: Pet): boolean {
  return (
    pet.requiresServerEvolutionAuthorization &&
    (pet._progressionSyncRequired ||
      pet._pendingProgressionEvents.length > 0 ||
      pet._pendingCareActions.length > 0)
  );
}

/** Queues the one attempt. No save of the creature may compete with it. */
export function queueServerEvolutionAttempt(pet: Pet, targetName: string): boolean {
  const name = targetName.trim();
  const isBusy = pet._pendingServerEvolutionTarget !== null || pet._serverEvolutionAttemptInFlight;
  if (!name || isBusy || hasUnsentActions(pet)) return false;
  pet._pendingServerEvolutionTarget = name;
  pet._needsSave = false;
  pet._forceSave = false;
  return true;
}

/** Hands the attempt to whoever sends it. */
export function drainServerEvolutionAttempt(pet: Pet): string | null {
  const name = pet._pendingServerEvolutionTarget;
  if (!name || pet._serverEvolutionAttemptInFlight) return null;
  pet._pendingServerEvolutionTarget = null;
  pet._serverEvolutionAttemptInFlight = true;
  return name;
}

export interface EvolutionAnswer {
  authorized?: boolean;
  reason?: EvolutionWaitReason;
  retryAfterSeconds?: number;
}

/** Takes the server's answer; a refused creature waits. */
export function resolveServerEvolutionAttempt(pet: Pet, answer: EvolutionAnswer): boolean {
  const { authorized = false, reason = "chance", retryAfterSeconds = 0 } = answer;
  pet._serverEvolutionAttemptInFlight = false;
  if (authorized) clearEvolutionWait(pet);
  else waitForEvolution(pet, reason, retryAfterSeconds ? Math.max(1, retryAfterSeconds) : undefined);
  return authorized;
}
