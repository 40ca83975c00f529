import type { RequirementCheck } from "../../data/evolution";
import type { Pet } from "../../data/pet";
import type { PetFields } from "../../data/pet-fields";
import { forceSave } from "../saving/save-request";
import { evolutionBranchesOf, isEvolutionParked } from "./clock";
import { CHANCE_RETRY_SECONDS } from "./timing";

export type EvolutionWaitReason = "chance" | "requirements";

/** The counters that routes ask for most; a change of one is noticed at once. */
const WATCHED_COUNTERS: readonly (keyof PetFields)[] = [
  "careScore",
  "careMistakes",
  "trainingCount",
  "effort",
  "conditionHearts",
  "overfeedCount",
  "sleepDisturbances",
  "stageBattles",
  "stageWins",
  "winRatio",
  "gilovLevel",
  "zurgoKelsitePoints",
];

/** What each waiting creature looked like when its routes were last judged. */
const lastGlances = new WeakMap<Pet, string>();

/** Rests until a requirement changes; after a failed chance also until the creature may try again. */
export function waitForEvolution(
  pet: Pet,
  reason: EvolutionWaitReason = "requirements",
  retrySeconds = CHANCE_RETRY_SECONDS,
): void {
  const isChance = reason === "chance";
  pet._evolutionWaitReason = reason;
  pet._evolutionWaitSignature = waitSignature(pet);
  pet._evolutionRetryAt = isChance ? pet.evolvedTime + retrySeconds : 0;
  pet._evolutionParkedUntilMs = isChance ? pet.environment.now() + retrySeconds * 1000 : 0;
  forceSave(pet);
}

export function clearEvolutionWait(pet: Pet): void {
  pet._evolutionWaitReason = "";
  pet._evolutionWaitSignature = "";
  pet._evolutionRetryAt = 0;
  pet._evolutionParkedUntilMs = 0;
}

/** Whether the creature may try to evolve now. A wait whose reason has changed ends here. */
export function shouldAttemptEvolutionNow(pet: Pet): boolean {
  if (pet._pendingServerEvolutionTarget || pet._serverEvolutionAttemptInFlight) return false;
  if (!pet._evolutionWaitReason) return true;
  if (hasMovedOn(pet)) {
    clearEvolutionWait(pet);
    return true;
  }
  return pet._evolutionWaitReason === "chance" && !isEvolutionParked(pet, pet.environment.now());
}

/**
 * Judging every route is too much for each frame. It is done when a counter has moved or anything else worth saving
 * has happened, and once a minute for what others change.
 */
function hasMovedOn(pet: Pet): boolean {
  const minute = Math.floor(pet.evolvedTime / 60);
  const glance = [minute, ...WATCHED_COUNTERS.map((counter) => pet[counter])].join();
  if (!pet._needsSave && lastGlances.get(pet) === glance) return false;
  lastGlances.set(pet, glance);
  return waitSignature(pet) !== pet._evolutionWaitSignature;
}

/** A text that changes with anything that the creature's routes ask for. */
function waitSignature(pet: Pet): string {
  return JSON.stringify(
    evolutionBranchesOf(pet).map(({ name, met, locked, fallback, reqs }) => ({
      name,
      met,
      locked,
      fallback,
      reqs: summarizeChecks(reqs),
    })),
  );
}

function summarizeChecks(checks: RequirementCheck[]): unknown[] {
  return checks.map(({ met, currentValue, options }) => ({
    met,
    currentValue,
    options: options?.map((option) => ({ met: option.met, checks: summarizeChecks(option.checks) })),
  }));
}
