import { isCrossoverDevicePet } from "../../data/device-lines";
import type { Pet } from "../../data/pet";
import { FULL_HEARTS, type PetFields } from "../../data/pet-fields";
import type { TrainingOutcome } from "../../data/training";
import { type Random, randomInt } from "../../shared/random";
import { addCareScore } from "../care/care-score";
import { restartStrengthDrop } from "../care/heart-drop";
import { scoreKelsites } from "../device-lines/kelsites";
import { countActivityForEncounter } from "../device-lines/roll-encounters";
import { tickEventCooldown } from "../fusion/device-state";
import { EFFORT_COUNTER_STEP, type TrainingDifficulty, trainingDifficultyAt } from "./constants";

/** Mastery field and care gain by mode: power, shoot, reflex. */
const MODE_FIELDS = ["trainingPowerMastery", "trainingShootMastery", "trainingReflexMastery"] as const;
const MODE_CARE = [1, 2, 4];

/** Applies the gains of a finished training. Runs on both the page and the server. */
export function applyTrainingResult(pet: Pet, outcome: TrainingOutcome, random: Random): void {
  if (isCrossoverDevicePet(pet)) applyTwoPhaseGains(pet, outcome);
  else applyTrainingGains(pet, outcome === "success", random);
  scoreKelsites(pet, `training-${outcome}`);
  tickEventCooldown(pet);
  countActivityForEncounter(pet);
  pet._needsSave = true;
}

/** Training count and effort always rise; the other gains require a success. */
function applyTrainingGains(pet: PetFields, success: boolean, random: Random): void {
  const difficulty = trainingDifficultyAt(pet.trainingDifficulty);
  const { trainingCountGain, strengthGain, weightLoss, careBonus } = difficulty;
  pet.trainingCount += trainingCountGain;
  addEffort(pet, difficulty);
  if (!success) return;
  pet.trainingMastery += trainingCountGain;
  const mastery = MODE_FIELDS[pet.trainingMode];
  if (mastery) pet[mastery] += trainingCountGain;
  addStrength(pet, strengthGain);
  pet.weight = Math.max(0, pet.weight - weightLoss);
  addCareScore(pet, (MODE_CARE[pet.trainingMode] ?? 1) + randomInt(random, 0, 1) + careBonus);
}

/** Gains of the crossover device's two-phase training: strength for passing the first phase, mastery for both. */
function applyTwoPhaseGains(pet: PetFields, outcome: TrainingOutcome): void {
  pet.trainingCount += 1;
  if (outcome === "success") pet.trainingMastery += 1;
  if (outcome !== "failure") addStrength(pet, 1);
  pet.weight = Math.max(0, pet.weight - 1);
}

function addEffort(pet: PetFields, { id }: TrainingDifficulty): void {
  if (id === "hard") {
    pet.effort = Math.min(FULL_HEARTS, pet.effort + 1);
    return;
  }
  const counted = pet._effortTrainingCounter + (id === "medium" ? 2 : 1);
  pet.effort = Math.min(FULL_HEARTS, pet.effort + Math.floor(counted / EFFORT_COUNTER_STEP));
  pet._effortTrainingCounter = counted % EFFORT_COUNTER_STEP;
}

/** Effort hearts, including the fraction earned towards the next one. */
export function effortProgress({ effort, _effortTrainingCounter }: PetFields): number {
  return Math.min(FULL_HEARTS, effort + _effortTrainingCounter / EFFORT_COUNTER_STEP);
}

/** Also restarts the strength drop timer, so that the new heart lasts a full interval. */
function addStrength(pet: PetFields, hearts: number): void {
  pet.strength = Math.min(FULL_HEARTS, pet.strength + hearts);
  restartStrengthDrop(pet);
}
