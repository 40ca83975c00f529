import type { Pet } from "../../data/pet";
import type { EvolutionMode } from "../../data/pet-fields";
import { BIRTH_EVENT_GROUP } from "../../events/built-in/crossover-births";
import { clearEvolutionWait, type EvolutionWaitReason, waitForEvolution } from "./waits";

/** The server authorises evolutions for signed-in players; a pet has at most one request pending. */

export function setEvolutionMode(pet: Pet, mode: EvolutionMode): EvolutionMode {
  pet.evolutionMode = mode === "manual" ? "manual" : "automatic";
  return pet.evolutionMode;
}

/** Whether evolution is requested by the player rather than automatically. */
export function usesManualEvolutionControl(pet: Pet): boolean {
  return pet.requiresServerEvolutionAuthorization && pet.evolutionMode === "manual";
}

/** Unsent actions block evolution: the server needs them to decide, and they would be lost with the old pet. */
export function hasUnsentActions(pet: Pet): boolean {
  return (
    pet.requiresServerEvolutionAuthorization &&
    (pet._progressionSyncRequired ||
      pet._pendingProgressionEvents.length > 0 ||
      pet._pendingCareActions.length > 0)
  );
}

/** Whether the pet is changing its species, or has asked the server for that. */
export function isChangingSpecies(pet: Pet): boolean {
  return Boolean(
    pet.isEvolving ||
      pet.isRebirthing ||
      pet._authorizedHatchTarget ||
      pet._pendingStoryEvolution ||
      pet._pendingServerEvolutionTarget ||
      pet._serverEvolutionAttemptInFlight ||
      pet.gameEventRuntime?.hasExclusiveGroup(BIRTH_EVENT_GROUP),
  );
}

/** Queues an evolution request and cancels any pending save, which would race with it. */
export function queueServerEvolutionAttempt(pet: Pet, targetName: string): boolean {
  const name = targetName.trim();
  const isBusy = pet._pendingServerEvolutionTarget !== null || pet._serverEvolutionAttemptInFlight;
  if (!name || isBusy || hasUnsentActions(pet)) return false;
  pet._pendingServerEvolutionTarget = name;
  pet._needsSave = false;
  pet._forceSave = false;
  return true;
}

/** Takes the queued target for sending and marks the request as in flight. */
export function drainServerEvolutionAttempt(pet: Pet): string | null {
  const name = pet._pendingServerEvolutionTarget;
  if (!name || pet._serverEvolutionAttemptInFlight) return null;
  pet._pendingServerEvolutionTarget = null;
  pet._serverEvolutionAttemptInFlight = true;
  return name;
}

export interface EvolutionAttemptResult {
  authorized?: boolean;
  reason?: EvolutionWaitReason;
  retryAfterSeconds?: number;
}

/** Applies the server's response; after a refusal the pet waits before retrying. */
export function resolveServerEvolutionAttempt(pet: Pet, result: EvolutionAttemptResult): boolean {
  const { authorized = false, reason = "chance", retryAfterSeconds = 0 } = result;
  pet._serverEvolutionAttemptInFlight = false;
  if (authorized) clearEvolutionWait(pet);
  else waitForEvolution(pet, reason, retryAfterSeconds ? Math.max(1, retryAfterSeconds) : undefined);
  return authorized;
}
