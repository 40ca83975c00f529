import { normalizeMemoryInventory } from "../../battle/memory-records";
import { FULL_TRAINING_MASTERY } from "../../battle/power";
import type { Pet } from "../../data/pet";
import { FULL_HEARTS, type PetFields } from "../../data/pet-fields";
import type { PetSaveRecord } from "../../data/save-record";
import { addStoryUnlock } from "../../events/scenes/story-progress";
import { clamp, finiteOr, numberOrZero } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { nonNegative } from "../../shared/stored-values";
import { refreshMood } from "../care/emotion-balloon";
import { ALIEN_CROSSOVER_ROSTER, newAlienLineage } from "../device-lines/alien-lineage";
import { normalizeCrossoverState } from "../device-lines/crossover-device";
import { normalizeDailyRollState } from "../device-lines/daily-roll";
import { readEnergy } from "../economy/economy";
import {
  CHANCE_RETRY_SECONDS,
  clampStoredTimeToEvolve,
  EVOLUTION_TIMING_VERSION,
  needsEvolutionTimingMigration,
} from "../evolution/timing";
import { closedPopups } from "../new-pet";
import { centre, checkState, recalculateDimensions, showAction } from "../presentation/actions";
import { CARE_CONTRACT_VERSION } from "../queues/care-queue";
import { highestSequence } from "../queues/server-queue";
import { normalizeSleep, SLEEP_VERSION, sleepModeOf } from "../sleep/sleep";
import { setupAnimations } from "../sprites/pet-animations";
import { isSavedField, pickSavedFields } from "./saved-fields";
import { carryFields } from "./stored-fields";

/** A record as it comes from storage or from the server. */
export type StoredRecord = Readonly<Record<string, unknown>>;

/** Names that earlier versions of the game used, and fields that it no longer knows. */
const RETIRED_FIELDS: ReadonlySet<string> = new Set([
  "dp",
  "maxDp",
  "condition",
  "condition_hearts",
  "isFrozen",
  "equippedOmbriMemoryId",
]);

/** What a creature is built from; no record changes it. */
const BUILT_FIELDS: ReadonlySet<string> = new Set<keyof PetFields>([
  "ombrixData",
  "questsData",
  "rosterSettings",
  "questAdventures",
  "name",
  "canonicalRosterId",
  "entryId",
  "speciesId",
  "stage",
  "asset",
  "spriteVariantId",
  "spriteCandidates",
  "format",
  "spriteProfile",
  "spriteMeta",
  "skill",
  "skillId",
  "effectAssetRef",
  "attribute",
  "type",
  "basePower",
  "sleepTime",
  "hungerLossMinutes",
  "strengthLossMinutes",
  "minWeight",
  "stomachCapacity",
  "lifeExpectancy",
  "movementStep",
  "healDoses",
  "timeToEvolve",
]);

/** Writes down all that has to outlast the page. A battle form is never saved, only who took it on. */
export function toSaveRecord(pet: Pet): PetSaveRecord {
  const id = pet.cloudPetId ?? pet.id;
  return pickSavedFields({
    ...pet,
    ...pet._wendalBaseForm,
    id,
    cloudPetId: id,
    gameEventState: pet.gameEventRuntime?.state ?? pet.gameEventState,
    accountEventProgress: pet.gameEventRuntime?.accountProgress ?? pet.accountEventProgress,
    evolutionTimingVersion: EVOLUTION_TIMING_VERSION,
    _sleepAuthorityVersion: SLEEP_VERSION,
    _careActionContractVersion: CARE_CONTRACT_VERSION,
    lastPlayed: pet.environment.now(),
  });
}

/**
 * Reads a record of any version. Values that cannot be read are left out, fields of other versions and of the
 * server are carried along.
 */
export function readSaveRecord(
  stored: StoredRecord,
  usual: Pick<PetSaveRecord, "energy" | "maxEnergy"> = {},
): PetSaveRecord {
  const others = Object.entries(stored).filter(([key]) => !isSavedField(key) && !RETIRED_FIELDS.has(key));
  return {
    ...Object.fromEntries(others),
    ...pickSavedFields({ ...stored, ...readOlderForms(stored) }),
    ...readEnergy(stored, usual),
  };
}

/** What earlier versions said in other words. */
function readOlderForms(stored: StoredRecord): PetSaveRecord {
  const newer: PetSaveRecord = {};
  const conditionHearts = readConditionHearts(stored);
  if (conditionHearts !== null) newer.conditionHearts = conditionHearts;
  if (finiteOr(stored.trainingMastery, null) === null && stored.trainingCount !== undefined) {
    newer.trainingMastery = clamp(numberOrZero(stored.trainingCount), 0, FULL_TRAINING_MASTERY);
  }
  if ("sleepMode" in stored || "automaticSleepEnabled" in stored || "automaticLightsEnabled" in stored) {
    newer.sleepMode = sleepModeOf(stored);
    newer.automaticSleepEnabled = newer.sleepMode === "automatic";
    newer.automaticLightsEnabled = newer.automaticSleepEnabled;
  }
  if (stored.isSleeping && stored._sleepAuthorityVersion === undefined) newer._sleepAuthorityVersion = 0;
  if ("_heartDropTimers" in stored || "_heartDropTimer" in stored) {
    const { hunger, strength } = isRecord(stored._heartDropTimers) ? stored._heartDropTimers : {};
    const single = nonNegative(stored._heartDropTimer);
    newer._heartDropTimers = { hunger: timerOr(hunger, single), strength: timerOr(strength, single) };
  }
  return newer;
}

/** An empty timer stands at 0, a missing one at the fallback. */
function timerOr(value: unknown, fallback: number): number {
  const seconds = Number(value);
  return Number.isFinite(seconds) ? seconds : fallback;
}

/** The condition under any of its names; null when the record does not tell. */
export function readConditionHearts(stored: StoredRecord): number | null {
  const named = stored.conditionHearts ?? stored.condition ?? stored.condition_hearts;
  const hearts = finiteOr(named, null);
  return hearts === null ? null : clamp(hearts, 0, FULL_HEARTS);
}

/** Puts the creature into the state of a record. What the record lacks stays as it is. */
export function applySaveRecord(pet: Pet, stored: StoredRecord): void {
  const record = readSaveRecord(stored, pet);
  const isRepaired = disagreesWithSpecies(pet, record);
  const timeToEvolve = isRepaired ? clampStoredTimeToEvolve(record, pet) : record.timeToEvolve;
  if (isRepaired || looksDifferent(pet, record)) pet._speciesDefinitionMigrated = true;

  const id = record.cloudPetId ?? record.id ?? pet.cloudPetId ?? pet.id;
  const lived = Object.entries(record).filter(([field]) => !BUILT_FIELDS.has(field));
  carryFields(pet, Object.fromEntries(lived));
  pet.id = id;
  pet.cloudPetId = id;
  pet.eggRouteId =
    record.eggRouteId || record.wendalEggRoute || pet.rosterSettings.eggRouteId || pet.eggRosterId;
  pet.timeToEvolve = timeToEvolve ?? pet.timeToEvolve;
  pet.evolutionTimingVersion = EVOLUTION_TIMING_VERSION;
  // The midnights up to now are in the record's age.
  pet._gameClockDay = null;
  pet.ombriMemoryInventory = normalizeMemoryInventory(pet.ombriMemoryInventory);

  settleCrossoverRoster(pet);
  settleEvolutionWait(pet);
  settleQueues(pet);
  pet._heartDropTimer = Math.max(pet._heartDropTimers.hunger, pet._heartDropTimers.strength);
  pet.accountEnergy = pet.energy;
  pet.maxAccountEnergy = pet.maxEnergy;
  endWhatWasShowing(pet);
  normalizeSleep(pet);
  normalizeDailyRollState(pet);
  normalizeCrossoverState(pet);
  showAnew(pet);
}

/** Whether the record's time to evolve belongs to another species, or to older rules. */
function disagreesWithSpecies(pet: Pet, record: PetSaveRecord): boolean {
  if (record.stage !== undefined && record.stage !== pet.stage) return true;
  return hasOldEggTime(pet, record) || needsEvolutionTimingMigration(record, pet);
}

/** Eggs of the crossover roster once took ten minutes to hatch. */
function hasOldEggTime(pet: Pet, { timeToEvolve = 0 }: PetSaveRecord): boolean {
  if (pet.rosterSettings.id !== ALIEN_CROSSOVER_ROSTER || pet.stage !== 0) return false;
  return timeToEvolve > pet.timeToEvolve && (pet.name === "Lunnoch" || timeToEvolve === 600);
}

function looksDifferent(pet: Pet, record: PetSaveRecord): boolean {
  const looks = ["asset", "skill", "skillId", "effectAssetRef"] as const;
  return looks.some((field) => String(record[field] ?? "") !== String(pet[field] ?? ""));
}

/** Only creatures of the crossover roster have a lineage, and some have opened a story by what they are. */
function settleCrossoverRoster(pet: Pet): void {
  if (pet.rosterId !== ALIEN_CROSSOVER_ROSTER) {
    pet.alienLineage = null;
    return;
  }
  pet.alienLineage ??= newAlienLineage(pet.name);
  if (pet.name === "Jessal Drone") addStoryUnlock(pet, ALIEN_CROSSOVER_ROSTER, "jessal-drone");
  if (pet.alienLineage.host === "pyrrel") addStoryUnlock(pet, ALIEN_CROSSOVER_ROSTER, "host:pyrrel");
}

function settleEvolutionWait(pet: Pet): void {
  if (!pet._evolutionWaitReason) pet._evolutionWaitSignature = "";
  if (pet._evolutionWaitReason !== "chance") {
    pet._evolutionRetryAt = 0;
    return;
  }
  const lived = Math.max(0, pet.evolvedTime);
  pet._evolutionRetryAt ||= lived + CHANCE_RETRY_SECONDS;
  pet._evolutionParkedUntilMs ||= pet.environment.now() + Math.max(0, pet._evolutionRetryAt - lived) * 1000;
}

function settleQueues(pet: Pet): void {
  pet._progressionEventSequence = highestSequence(
    pet._pendingProgressionEvents,
    pet._progressionEventSequence,
  );
  pet._careActionSequence = highestSequence(
    pet._pendingCareActions,
    pet._careActionSequence,
    pet._serverCareAuthority?.lastSequence,
  );
  pet._careActionContractVersion = CARE_CONTRACT_VERSION;
}

function endWhatWasShowing(pet: Pet): void {
  Object.assign(pet, {
    ...closedPopups(),
    battleRewardScreen: null,
    questEncounterScene: null,
    _questEncounterSceneResult: null,
    soundToPlay: null,
    soundQueue: [],
    eventAudioQueue: [],
    _returnWakeAnimationTimer: 0,
    _returnWakeAnimationWoke: false,
    _sleepBalloonTimer: 0,
    _needBalloonTimers: {},
    _movementStepTimer: 0,
  } satisfies Partial<PetFields>);
}

function showAnew(pet: Pet): void {
  recalculateDimensions(pet);
  centre(pet);
  setupAnimations(pet);
  showAction(pet, "WALKING");
  if (pet.stage === 0 && !pet._hatchingTriggered) pet._eggSoundPlayed = false;
  checkState(pet);
  refreshMood(pet);
}
