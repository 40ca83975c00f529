/*
 * Holds the table that decides which fields of a pet are stored and how their values are checked.
 * pickSavedFields walks this table over a pet or a record; a reader returns either the stored form
 * or undefined, in which case the field is left out. Because saving and loading pass through the
 * same readers, a reader has to accept its own output and give it back unchanged. The small
 * readers at the top serve simple fields, and the functions at the end handle nested records.
 */
import { MAX_ITEMS_PER_BATTLE } from "../../battle/items";
import {
  normalizePendingEventBattleStart,
  normalizePendingQuestBattleStart,
} from "../../battle/pending-starts";
import type { PendingQuestBattleReward } from "../../data/battle-fields";
import type { AlienLineage, PendingEncounter } from "../../data/device-line-fields";
import type { PetFields } from "../../data/pet-fields";
import type { RosterRecord } from "../../data/rosters";
import type { PetSaveRecord } from "../../data/save-record";
import { PET_SCREENS } from "../../data/screens";
import { normalizeAccountEventProgress, normalizeGameEventState } from "../../events/engine/state";
import { clamp, finiteOr, numberOrZero, toInteger } from "../../shared/numbers";
import { copyData, isRecord } from "../../shared/records";
import {
  booleanMap,
  listOf,
  mapOf,
  nonNegative,
  trimmedText,
  uniqueStrings,
} from "../../shared/stored-values";
import { normalizePendingCareActions } from "../queues/care-queue";
import { normalizePendingProgressionEvents } from "../queues/progression-queue";

/**
 * Converts a value to its stored form. Returns undefined for an invalid one, so that the pet keeps its
 * current value.
 */
type FieldReader<Value> = (value: unknown) => Value | undefined;

const MAX_PLUGINS = 2;

/**
 * Unreadable numbers are dropped, not zeroed: hunger null keeps the pet's hunger, while the text
 * "3" becomes 3.
 */
const number: FieldReader<number> = (value) => finiteOr(value, undefined);
/**
 * Unlike number, this has no undefined result, so it replaces the pet's value even for poor input;
 * a negative count becomes 0.
 */
const count: FieldReader<number> = (value) => Math.max(0, toInteger(value));
const flag: FieldReader<boolean> = (value) => (typeof value === "boolean" ? value : undefined);
/**
 * A number is taken as text, 12 as "12", and empty text is valid. The name reader below refuses
 * empty text instead.
 */
const text: FieldReader<string> = (value) =>
  typeof value === "string" || typeof value === "number" ? String(value) : undefined;
const name: FieldReader<string> = (value) => text(value) || undefined;
/**
 * Empty or invalid input is an answer of its own here: it clears the field to null instead of
 * keeping the pet's value.
 */
const textOrNull = (value: unknown): string | null => text(value) || null;
/**
 * A numeric id stays a number, so 12 does not turn into "12" on a round trip.
 */
const idOrNull = (value: unknown): string | number | null =>
  typeof value === "number" ? value : textOrNull(value);
const data = (value: unknown) => (isRecord(value) ? copyData(value) : undefined);
const texts = (value: unknown): string[] => uniqueStrings(listOf(value, trimmedText));
const numbers = (value: unknown): number[] => listOf(value, nonNegative);

const openOrClosed = (value: unknown) => (value === "closed" ? "closed" : "open");

/** The saved fields. Saving and loading use the same reader for each. */
const SAVED_FIELDS: { readonly [Field in keyof PetFields]?: FieldReader<PetFields[Field]> } = {
  id: idOrNull,
  cloudPetId: idOrNull,
  name,
  canonicalRosterId: name,
  entryId: textOrNull,
  speciesId: textOrNull,
  stage: number,
  asset: text,
  spriteVariantId: textOrNull,
  attribute: text,
  type: text,
  basePower: number,
  // A skill may be a number or text. The number is tried first, so the text "3" is read as 3.
  skill: (value) => finiteOr(value, text(value)),
  skillId: textOrNull,
  effectAssetRef: textOrNull,

  rosterSettings: (value) => (isRecord(value) ? savedRosterSettings(value) : {}),
  rosterId: name,
  eggRosterId: name,
  eggRouteId: textOrNull,
  maxSlotUnlocked: nonNegative,
  // Values are converted before duplicates are removed, so 3 and "3" become one slot. The filter
  // drops 0, which is also what a negative slot turns into: [3, "3", 0, -1, "x", 2] gives [3, 2].
  unlockedSlots: (value) => [...new Set(numbers(value))].filter((slot) => slot > 0),

  hunger: number,
  strength: number,
  weight: number,
  age: number,
  poopCount: number,
  poopPositions: (value) => listOf(value, (dropping) => ({ x: numberOrZero(data(dropping)?.x) })),
  isSick: flag,
  isDead: flag,
  effort: number,
  conditionHearts: number,
  energy: number,
  maxEnergy: number,
  careMistakes: number,
  proteinOverdose: number,
  overfeedCount: number,
  sleepDisturbances: number,
  injuryCount: number,
  careScore: number,
  _proteinCount: number,
  _zurgoExtraMeatCount: number,

  winRatio: number,
  battles: number,
  wins: number,
  stageBattles: number,
  stageWins: number,
  stageBattleOpponents: texts,
  tagBattleCounts: (value) => mapOf(value, nonNegative),
  // Duplicates go before the cut, or a repeated plug-in would use up a place: [" FURY", "fury",
  // "guard", "haste"] gives fury and guard.
  battlePluginLoadout: (value) => uniqueStrings(itemKeys(value)).slice(0, MAX_PLUGINS),
  // Items may repeat, so duplicates count towards the limit: ["A", "a", "", "b", "c"] gives a, a,
  // b.
  battleItemLoadout: (value) => itemKeys(value).slice(0, MAX_ITEMS_PER_BATTLE),
  trainingCount: number,
  trainingMastery: nonNegative,
  trainingPowerMastery: nonNegative,
  trainingShootMastery: nonNegative,
  trainingReflexMastery: nonNegative,
  // The fallback 1 is for unreadable input such as "hard"; a number outside the range moves to the
  // nearest end, 5 to 2.
  trainingDifficulty: (value) => clamp(finiteOr(value, 1), 0, 2),
  currentTraining: number,
  correctTrainingGuess: number,
  offsetTraining: number,
  _effortTrainingCounter: number,
  battleRound: number,
  battleHits: number,
  opponentHits: number,
  battleArea: number,
  _paidEventBattleSeed: number,
  maxPathUnlocked: number,
  pathsProgress: (value) => (Array.isArray(value) ? numbers(value) : undefined),

  isSleeping: flag,
  lightsOn: flag,
  gameClockMode: (value) => (value === "manual" ? "manual" : "device"),
  // An unknown mode reads as automatic, but a record without the field does not get this far, so
  // the pet's mode stays.
  sleepMode: (value) => (value === "manual" ? "manual" : "automatic"),
  automaticSleepEnabled: flag,
  automaticLightsEnabled: flag,
  _ageTimer: number,
  _playerTimezoneOffsetMinutes: number,
  _sleepDebt: number,
  _sleepAuthorityVersion: number,
  _sleepKind: (value) => (value === "natural" || value === "nap" ? value : null),
  _sleepEnergyTotalSeconds: nonNegative,
  _sleepEnergyTotalPoints: count,
  _sleepEnergyProgressSeconds: nonNegative,
  _sleepEnergyWakeLock: flag,
  _wakeOnPlayerReturn: flag,
  _sleepPendingTimer: number,
  _sleepPendingManualOverride: flag,
  _manualSleepOverride: flag,
  _dailySleepScheduled: flag,
  _sleepCallHandled: flag,
  wakeUpTimer: nonNegative,

  _poopTimer: number,
  _callTimer: number,
  _callReasons: booleanMap,
  _callTimers: (value) => mapOf(value, numberOrZero),
  _callCooldowns: (value) => mapOf(value, numberOrZero),
  _healthTimer: number,
  _neglectTimer: nonNegative,
  _heartDropTimer: number,
  // Both halves are written, a missing one as 0. On loading, migrateLegacyFields has already
  // filled gaps from the old single timer.
  _heartDropTimers: (value) => ({
    hunger: numberOrZero(data(value)?.hunger),
    strength: numberOrZero(data(value)?.strength),
  }),
  _nextHungerDropThreshold: number,
  _nextStrengthDropThreshold: number,
  _heartDropThresholdModes: (value) => ({
    hunger: openOrClosed(data(value)?.hunger),
    strength: openOrClosed(data(value)?.strength),
  }),
  _sickTimer: number,
  poopAnimationTimer: number,

  evolvedTime: number,
  timeToEvolve: number,
  evolutionTimingVersion: number,
  // An unknown reason becomes empty, which makes loading clear the wait's signature and retry time
  // too.
  _evolutionWaitReason: (value) => (value === "chance" || value === "requirements" ? value : ""),
  _evolutionWaitSignature: (value) => text(value) ?? "",
  _evolutionRetryAt: nonNegative,
  _evolutionParkedUntilMs: nonNegative,
  _hatchingTriggered: flag,
  _pendingStoryEvolution: textOrNull,
  _quacAreaFImmediateTarget: textOrNull,

  _serverCompetitiveIdentity: data,
  _serverProgression: data,
  _serverSimulationRevision: nonNegative,
  _serverStateRevision: nonNegative,
  _pendingProgressionEvents: normalizePendingProgressionEvents,
  _progressionEventSequence: count,
  _progressionSyncRequired: flag,
  _progressionClockOffsetMs: toInteger,
  _pendingCareActions: normalizePendingCareActions,
  _careActionSequence: count,
  _careSyncRequired: flag,
  _careActionContractVersion: number,

  questAdventureId: (value) => text(value) ?? "",
  questAdventureIndex: number,
  questAdventureFamily: (value) => text(value) ?? "",
  questAdventureMapIndex: nonNegative,
  questAdventureProgress: (value) => mapOf(value, numbers),
  questAreaUnlocks: (value) => mapOf(value, nonNegative),
  questStoryUnlocks: (value) => mapOf(value, texts),
  questStoryRecords: readStoryRecords,
  pendingQuestBattleReward: normalizePendingQuestBattleReward,
  pendingQuestBattleStart: normalizePendingQuestBattleStart,
  pendingEventBattleStart: normalizePendingEventBattleStart,
  questBattleRewardClaims: uniqueStrings,
  questEnemyIndex: number,
  gameEventState: normalizeGameEventState,
  accountEventProgress: normalizeAccountEventProgress,
  alienLineage: readAlienLineage,

  wendalEggRoute: textOrNull,
  wendalUnlockedEggs: texts,
  wendalFriends: texts,
  wendalAlbumUnlocks: texts,
  wendalUsedForms: texts,
  wendalCompletedEvents: texts,
  wendalEventEvolutionWins: texts,
  wendalClearedWorlds: texts,
  wendalEventCooldownActions: number,
  wendalPendingEventId: textOrNull,
  wendalSleepSeconds: number,

  gilovVersion: textOrNull,
  gilovDailyKey: textOrNull,
  gilovDailyWubo: number,
  gilovDailyWuboSeenKey: textOrNull,
  gilovQuestDailyKey: textOrNull,
  gilovQuestWubo: number,
  gilovLevel: number,
  gilovExperience: number,
  gilovUnlockedSpecies: texts,
  gilovTraitedEgg: flag,
  gilovTraitActive: flag,
  gilovPendingEventId: textOrNull,
  gilovCompletedEvents: texts,
  gilovActivityCount: number,
  gilovQuestStageSixDefeats: number,
  gilovAreasClearedAs: (value) => mapOf(value, trimmedText),
  gilovAreaSpCleared: flag,
  gilovSpecialEncounterCleared: flag,

  zurgoKelsitePoints: number,
  zurgoEggTrait: (value) => (value === "traited" || value === "fragment" ? value : null),
  zurgoTraitActive: flag,
  zurgoFragmentActive: flag,
  zurgoSleepSeconds: number,
  zurgoEncounterIndex: number,
  zurgoLastEncounterKey: textOrNull,
  zurgoPendingEncounter: readPendingEncounter,
  zurgoEvolutionWindowExpired: flag,
  zurgoHungerEmptySeconds: number,
  zurgoStrengthEmptySeconds: number,
  zurgoHealDoseProgress: number,

  isCleaning: flag,
  waveX: number,
  happyEmojiTimer: number,
  happyBounceTimer: number,
  lastPlayed: number,
};

export const SAVED_FIELD_READERS: readonly (readonly [field: string, read: FieldReader<unknown>])[] =
  Object.entries(SAVED_FIELDS);

/** Copies the saved fields that a pet or record has, in their stored form. */
export function pickSavedFields(source: Readonly<Record<string, unknown>>): PetSaveRecord {
  const saved: PetSaveRecord = {};
  let field: keyof PetFields;
  // Goes through the table, not the source, so a pet's other properties, such as its environment,
  // do not reach the record.
  for (field in SAVED_FIELDS) copyField(field, source, saved);
  return saved;
}

export function isSavedField(name: string): boolean {
  // Checks own keys only: with the in operator, inherited names such as "constructor" would count
  // as saved fields.
  return Object.hasOwn(SAVED_FIELDS, name);
}

function copyField<Field extends keyof PetFields>(
  field: Field,
  source: Readonly<Record<string, unknown>>,
  saved: PetSaveRecord,
): void {
  // A missing field must not reach its reader, since several readers turn undefined into a
  // default, and a partial record would then overwrite the pet with defaults. Null does get there:
  // skillId accepts it as a value, hunger drops it.
  const value = source[field] === undefined ? undefined : SAVED_FIELDS[field]?.(source[field]);
  if (value !== undefined) saved[field] = value;
}

const SAVED_ROSTER_KEYS = [
  "id",
  "name",
  "deviceName",
  "deviceType",
  "deviceGroup",
  "type",
  "family",
  "canonicalRosterId",
  "rosterCategory",
  "gilovVersion",
  "eggRosterId",
  "eggRouteId",
  "defaultQuestAdventureId",
  "defaultQuestFamily",
  "questAdventureMode",
  "assetsPath",
  "startOmbrix",
  "official",
  "isCustom",
  "isOriginal",
  "settings",
] as const satisfies readonly (keyof RosterRecord)[];

/** Keeps only the roster keys that are saved; the rest comes from the catalogue. */
function savedRosterSettings(roster: Partial<RosterRecord>): Partial<RosterRecord> {
  // Values are taken over unread; a key that is not set is left out, not stored as undefined.
  const known = SAVED_ROSTER_KEYS.filter((key) => roster[key] !== undefined);
  return Object.fromEntries(known.map((key) => [key, roster[key]]));
}

/** Parses an unclaimed quest battle reward; returns null if it does not identify a battle. */
function normalizePendingQuestBattleReward(stored: unknown): PendingQuestBattleReward | null {
  // The parser for battle starts decides whether the reward identifies a battle; an area index of
  // 0, for example, is refused.
  const battle = normalizePendingQuestBattleStart(stored);
  if (!battle || !isRecord(stored)) return null;
  const { adventureId, areaIndex, encounterIndex } = battle;
  // Apart from the battle's identity, gaps are filled instead of rejecting the reward: a missing
  // name becomes "Enemy", and a return screen not listed in PET_SCREENS becomes ENEMY_SELECT.
  return {
    attemptId: textOrNull(stored.attemptId),
    adventureId,
    areaIndex,
    encounterIndex,
    encounterId: textOrNull(stored.encounterId),
    encounterName: text(stored.encounterName) || "Enemy",
    returnScreen: PET_SCREENS.find((screen) => screen === stored.returnScreen) ?? "ENEMY_SELECT",
    retryAt: nonNegative(stored.retryAt),
  };
}

function readStoryRecords(stored: unknown): PetFields["questStoryRecords"] {
  // Blank ids and entries that are not records go first, because the mapping below would turn such
  // an entry into a record of three false flags.
  const entries = Object.entries(isRecord(stored) ? stored : {}).filter(
    ([id, record]) => id.trim() && isRecord(record),
  );
  return mapOf(Object.fromEntries(entries), (record) => {
    const { unlocked, completed, replayable } = data(record) ?? {};
    return { unlocked: Boolean(unlocked), completed: Boolean(completed), replayable: Boolean(replayable) };
  });
}

/**
 * Gives null for anything but a record; on loading, a crossover pet then gets a new lineage from
 * its name. A partial record is completed instead: { host: "pyrrel" } gets the origin "lunnoch",
 * royal false and succession null.
 */
function readAlienLineage(stored: unknown): AlienLineage | null {
  if (!isRecord(stored)) return null;
  return {
    origin: text(stored.origin) || "lunnoch",
    host: textOrNull(stored.host),
    royal: Boolean(stored.royal),
    succession: textOrNull(stored.succession),
  };
}

function readPendingEncounter(stored: unknown): PendingEncounter | null {
  const { id, opponent, power } = isRecord(stored) ? stored : {};
  // The opponent is what makes an encounter: without its name the result is null, whereas a
  // missing id or power gets a default.
  const name = text(opponent);
  return name ? { id: text(id) || "zurgo-random", opponent: name, power: numberOrZero(power) } : null;
}

/** Ids of plug-ins or battle items, in lower case. */
function itemKeys(stored: unknown): string[] {
  // Trimming and lower case come before the check for blanks and before the plug-in reader removes
  // duplicates, so " FURY" and "fury" are the same id.
  return listOf(stored, (id) => trimmedText(id).toLowerCase()).filter((id) => id !== "");
}
