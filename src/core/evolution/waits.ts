import type { RequirementCheck } from "../../data/evolution";
import type { Pet } from "../../data/pet";
import type { PetFields } from "../../data/pet-fields";
import { forceSave } from "../saving/save-request";
import { evolutionBranchesOf, isEvolutionParked } from "./clock";
import { CHANCE_RETRY_SECONDS } from "./timing";

export type EvolutionWaitReason = "chance" | "requirements";

/** The counters that routes check most often; a change to one triggers a recheck immediately. */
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

/** Each waiting pet's watched counters at the time its routes were last checked. */
const lastCounterKeys = new WeakMap<Pet, string>();

/** Suspends evolution until a requirement changes or, after a failed roll, until the cooldown ends. */
export function waitForEvolution(
  pet: Pet,
  reason: EvolutionWaitReason = "requirements",
  retrySeconds = CHANCE_RETRY_SECONDS,
): void {
  const isChance = reason === "chance";
  pet._evolutionWaitReason = reason;
  pet._evolutionWaitSignature = getEvolutionWaitSignature(pet);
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

/** Whether the pet may attempt to evolve now. Clears the wait if the state of its requirements has changed. */
export function shouldAttemptEvolutionNow(pet: Pet): boolean {
  if (pet._pendingServerEvolutionTarget || pet._serverEvolutionAttemptInFlight) return false;
  if (!pet._evolutionWaitReason) return true;
  if (haveRequirementsChanged(pet)) {
    clearEvolutionWait(pet);
    return true;
  }
  return pet._evolutionWaitReason === "chance" && !isEvolutionParked(pet, pet.environment.now());
}

/**
 * Checking every route on each frame is too slow, so recheck only when a watched counter changes or a save is
 * pending, and once a minute to catch anything else.
 */
function haveRequirementsChanged(pet: Pet): boolean {
  const minute = Math.floor(pet.evolvedTime / 60);
  const counterKey = [minute, ...WATCHED_COUNTERS.map((counter) => pet[counter])].join();
  if (!pet._needsSave && lastCounterKeys.get(pet) === counterKey) return false;
  lastCounterKeys.set(pet, counterKey);
  return getEvolutionWaitSignature(pet) !== pet._evolutionWaitSignature;
}

/** A string that changes whenever a value checked by the pet's routes changes. */
function getEvolutionWaitSignature(pet: Pet): string {
  return JSON.stringify(
    evolutionBranchesOf(pet).map(({ name, met, locked, fallback, reqs }) => ({
      name,
      met,
      locked,
      fallback,
      reqs: summarizeRequirementChecks(reqs),
    })),
  );
}

function summarizeRequirementChecks(checks: RequirementCheck[]): unknown[] {
  return checks.map(({ met, currentValue, options }) => ({
    met,
    currentValue,
    options: options?.map((option) => ({
      met: option.met,
      checks: summarizeRequirementChecks(option.checks),
    })),
  }));
}
