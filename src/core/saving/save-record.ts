/*
 * Turns a pet into a plain record and loads such a record back into a live pet. Saving lays the
 * base form and the current version numbers over the pet, then picks the saved fields. Loading
 * parses the record and converts older fields, compares it with the pet, copies the progress, and
 * then repairs fields that depend on one another and resets what is on display. The pet is changed
 * in place, and the repairs follow the copy because they work on the loaded values.
 */
import { normalizeMemoryInventory } from "../../battle/memory-records";
import { FULL_TRAINING_MASTERY } from "../../battle/power";
import type { Pet } from "../../data/pet";
import { FULL_HEARTS, type PetFields } from "../../data/pet-fields";
import type { PetSaveRecord } from "../../data/save-record";
import { closedPopups } from "../../data/shop-popups";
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
import { normalizeFusionDeviceState } from "../fusion/device-state";
import { centerPet, checkState, recalculateDimensions, showAction } from "../presentation/actions";
import { CARE_CONTRACT_VERSION } from "../queues/care-queue";
import { highestSequence } from "../queues/server-queue";
import { normalizeSleep, SLEEP_AUTHORITY_VERSION, sleepModeOf } from "../sleep/sleep";
import { setupAnimations } from "../sprites/pet-animations";
import { isSavedField, pickSavedFields } from "./saved-fields";
import { assignStoredFields } from "./stored-fields";

/** A record as it comes from storage or from the server. */
export type StoredRecord = Readonly<Record<string, unknown>>;

/** Fields from earlier versions that were renamed or removed. */
const RETIRED_FIELDS: ReadonlySet<string> = new Set([
  "dp",
  "maxDp",
  "condition",
  "condition_hearts",
  "isFrozen",
  "equippedOmbriMemoryId",
]);

/** Fields that come from the catalogue; a record never overrides them. */
const CATALOGUE_FIELDS: ReadonlySet<string> = new Set<keyof PetFields>([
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

/** Serialises the pet. A pet in a temporary battle form is saved as its base species. */
export function toSaveRecord(pet: Pet): PetSaveRecord {
  const id = pet.cloudPetId ?? pet.id;
  // Later entries win: the base form overrides the battle form, and the ids, the running event
  // state and the version numbers override both. With no base form the second spread adds nothing.
  return pickSavedFields({
    ...pet,
    ...pet._wendalBaseForm,
    id,
    cloudPetId: id,
    gameEventState: pet.gameEventRuntime?.state ?? pet.gameEventState,
    accountEventProgress: pet.gameEventRuntime?.accountProgress ?? pet.accountEventProgress,
    evolutionTimingVersion: EVOLUTION_TIMING_VERSION,
    _sleepAuthorityVersion: SLEEP_AUTHORITY_VERSION,
    _careActionContractVersion: CARE_CONTRACT_VERSION,
  });
}

/** Parses a record of any version. Invalid values are dropped; unknown fields, such as the server's, are kept. */
export function readSaveRecord(
  stored: StoredRecord,
  defaults: Pick<PetSaveRecord, "energy" | "maxEnergy"> = {},
): PetSaveRecord {
  const others = Object.entries(stored).filter(([key]) => !isSavedField(key) && !RETIRED_FIELDS.has(key));
  // Migrated values are laid over the stored ones before the readers run, so they are checked like
  // other saved fields. Energy comes last so that its own parser has the final say: { dp: 7,
  // maxDp: 10 } ends as energy 7 of 10, although both old names were dropped above.
  return {
    ...Object.fromEntries(others),
    ...pickSavedFields({ ...stored, ...migrateLegacyFields(stored) }),
    ...readEnergy(stored, defaults),
  };
}

/** Converts fields that earlier versions stored differently. */
function migrateLegacyFields(stored: StoredRecord): PetSaveRecord {
  const migrated: PetSaveRecord = {};
  const conditionHearts = readConditionHearts(stored);
  if (conditionHearts !== null) migrated.conditionHearts = conditionHearts;
  // A readable mastery stands. Without one, the training count serves as the starting value,
  // capped at full mastery.
  if (finiteOr(stored.trainingMastery, null) === null && stored.trainingCount !== undefined) {
    migrated.trainingMastery = clamp(numberOrZero(stored.trainingCount), 0, FULL_TRAINING_MASTERY);
  }
  // One of the three fields is enough to settle the mode, and both flags then follow it, so they
  // cannot contradict it. If all three are missing, nothing is set and the pet keeps its own mode.
  if ("sleepMode" in stored || "automaticSleepEnabled" in stored || "automaticLightsEnabled" in stored) {
    migrated.sleepMode = sleepModeOf(stored);
    migrated.automaticSleepEnabled = migrated.sleepMode === "automatic";
    migrated.automaticLightsEnabled = migrated.automaticSleepEnabled;
  }
  if (stored.isSleeping && stored._sleepAuthorityVersion === undefined) migrated._sleepAuthorityVersion = 0;
  if ("_heartDropTimers" in stored || "_heartDropTimer" in stored) {
    const { hunger, strength } = isRecord(stored._heartDropTimers) ? stored._heartDropTimers : {};
    const single = nonNegative(stored._heartDropTimer);
    migrated._heartDropTimers = { hunger: timerOr(hunger, single), strength: timerOr(strength, single) };
  }
  return migrated;
}

/** A null timer reads as 0, a missing one as the fallback. */
function timerOr(value: unknown, fallback: number): number {
  // Number turns null into 0 but undefined into NaN, which is what tells the two apart. Text that
  // is no number also takes the fallback.
  const seconds = Number(value);
  return Number.isFinite(seconds) ? seconds : fallback;
}

/** Reads the condition hearts under any of their field names; returns null if absent. */
function readConditionHearts(stored: StoredRecord): number | null {
  // The current name is looked up first. Only null and undefined pass on to the next name, so an
  // unreadable conditionHearts counts as absent even if an older field has a value.
  const named = stored.conditionHearts ?? stored.condition ?? stored.condition_hearts;
  const hearts = finiteOr(named, null);
  return hearts === null ? null : clamp(hearts, 0, FULL_HEARTS);
}

/** Loads a record into the pet. Fields missing from the record keep their current values. */
export function applySaveRecord(pet: Pet, stored: StoredRecord): void {
  const record = readSaveRecord(stored, pet);
  const needsMigration = hasStaleEvolutionTime(pet, record);
  const timeToEvolve = needsMigration ? clampStoredTimeToEvolve(record, pet) : record.timeToEvolve;
  if (needsMigration || hasDifferentAppearance(pet, record)) pet._speciesDefinitionMigrated = true;

  // Empty text in the record has become null by now and falls through to the next id. Both id
  // fields must be set after assignProgress, which copies the record's own: cloudPetId 12 with id
  // 7 would otherwise leave them different.
  const id = record.cloudPetId ?? record.id ?? pet.cloudPetId ?? pet.id;
  assignProgress(pet, record);
  pet.id = id;
  pet.cloudPetId = id;
  pet.eggRouteId =
    record.eggRouteId || record.wendalEggRoute || pet.rosterSettings.eggRouteId || pet.eggRosterId;
  pet.timeToEvolve = timeToEvolve ?? pet.timeToEvolve;
  pet.evolutionTimingVersion = EVOLUTION_TIMING_VERSION;
  pet.ombriMemoryInventory = normalizeMemoryInventory(pet.ombriMemoryInventory);

  normalizeAlienLineage(pet);
  normalizeEvolutionWait(pet);
  normalizeQueues(pet);
  pet._heartDropTimer = Math.max(pet._heartDropTimers.hunger, pet._heartDropTimers.strength);
  pet.accountEnergy = pet.energy;
  pet.maxAccountEnergy = pet.maxEnergy;
  clearTransientState(pet);
  normalizeSleep(pet);
  normalizeFusionDeviceState(pet);
  normalizeDailyRollState(pet);
  normalizeCrossoverState(pet);
  resetPresentation(pet);
}

/** Copies what a record says about the pet's life. Its species, its battle form and what it is doing stay the same. */
export function assignProgress(pet: Pet, record: PetSaveRecord): void {
  // Some of these, such as sleepTime, are not saved fields, so the parser passes them through as
  // unknown; this filter is what stops them.
  const fields = Object.entries(record).filter(([field]) => !CATALOGUE_FIELDS.has(field));
  // The record's age already includes every midnight up to now.
  assignStoredFields(pet, { ...Object.fromEntries(fields), _gameClockDay: null });
}

/** Whether the record's time to evolve belongs to another species, or to older rules. */
function hasStaleEvolutionTime(pet: Pet, record: PetSaveRecord): boolean {
  if (record.stage !== undefined && record.stage !== pet.stage) return true;
  return hasOldEggTime(pet, record) || needsEvolutionTimingMigration(record, pet);
}

/** Eggs of the crossover roster once took ten minutes to hatch. */
function hasOldEggTime(pet: Pet, { timeToEvolve = 0 }: PetSaveRecord): boolean {
  if (pet.rosterSettings.id !== ALIEN_CROSSOVER_ROSTER || pet.stage !== 0) return false;
  // For Lunnoch, a longer time is stale whatever its length; for other eggs only exactly 600
  // counts. If the pet's time were 60, a stored 900 would be stale for Lunnoch but would not match
  // here for the others.
  return timeToEvolve > pet.timeToEvolve && (pet.name === "Lunnoch" || timeToEvolve === 600);
}

function hasDifferentAppearance(pet: Pet, record: PetSaveRecord): boolean {
  const looks = ["asset", "skill", "skillId", "effectAssetRef"] as const;
  // Null, undefined and empty text compare as equal, as do the number 3 and the text "3". A look
  // missing from the record differs from a pet that has one.
  return looks.some((field) => String(record[field] ?? "") !== String(pet[field] ?? ""));
}

/** Only crossover pets have a lineage; some species and hosts imply a story unlock. */
function normalizeAlienLineage(pet: Pet): void {
  if (pet.rosterId !== ALIEN_CROSSOVER_ROSTER) {
    pet.alienLineage = null;
    return;
  }
  pet.alienLineage ??= newAlienLineage(pet.name);
  if (pet.name === "Jessal Drone") addStoryUnlock(pet, ALIEN_CROSSOVER_ROSTER, "jessal-drone");
  if (pet.alienLineage.host === "pyrrel") addStoryUnlock(pet, ALIEN_CROSSOVER_ROSTER, "host:pyrrel");
}

function normalizeEvolutionWait(pet: Pet): void {
  if (!pet._evolutionWaitReason) pet._evolutionWaitSignature = "";
  if (pet._evolutionWaitReason !== "chance") {
    pet._evolutionRetryAt = 0;
    return;
  }
  const elapsed = Math.max(0, pet.evolvedTime);
  pet._evolutionRetryAt ||= elapsed + CHANCE_RETRY_SECONDS;
  // Converts the evolution time still to go, in seconds, into a clock time in milliseconds. With
  // evolvedTime 5,400 and a retry at 15,400, 10,000 seconds remain, so 10,000,000 is added to now.
  // A retry time already passed gives now itself, and a stored value other than 0 stands.
  pet._evolutionParkedUntilMs ||= pet.environment.now() + Math.max(0, pet._evolutionRetryAt - elapsed) * 1000;
}

function normalizeQueues(pet: Pet): void {
  pet._progressionEventSequence = highestSequence(
    pet._pendingProgressionEvents,
    pet._progressionEventSequence,
  );
  // The counter must not lag behind what is queued or what the server last reported, or numbers
  // would be used twice: a queued 8, a stored 3 and a server value of 11 give 11.
  pet._careActionSequence = highestSequence(
    pet._pendingCareActions,
    pet._careActionSequence,
    pet._serverCareAuthority?.lastSequence,
  );
  pet._careActionContractVersion = CARE_CONTRACT_VERSION;
}

function clearTransientState(pet: Pet): void {
  // These fields belong to a running session. They have no reader, so the parser passes on any
  // found in a record as unknown. The queues are new arrays on each call, so two pets do not share
  // one.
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

function resetPresentation(pet: Pet): void {
  recalculateDimensions(pet);
  centerPet(pet);
  setupAnimations(pet);
  showAction(pet, "WALKING");
  // An egg that has not started to hatch may sound again after loading.
  if (pet.stage === 0 && !pet._hatchingTriggered) pet._eggSoundPlayed = false;
  checkState(pet);
  refreshMood(pet);
}
