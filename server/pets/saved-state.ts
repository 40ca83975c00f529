import { MAX_DROPPINGS } from "../../src/core/care/droppings";
import { EVENT_COOLDOWN_ACTIONS } from "../../src/core/fusion/device-events";
import { PROGRESSION_COUNTERS } from "../../src/core/queues/progression-counters";
import type { StoredRecord } from "../../src/core/saving/save-record";
import { SAVED_FIELD_READERS } from "../../src/core/saving/saved-fields";
import { FULL_HEARTS, type PetFields } from "../../src/data/pet-fields";
import type { PetSaveRecord } from "../../src/data/save-record";
import { clamp } from "../../src/shared/numbers";
import { DAY_SECONDS } from "../../src/shared/time";
import type { ReadNames } from "./saved-names";

type Field = keyof PetFields;
type Range = readonly [min: number, max: number];

/** Which pet it is: its species and roster. */
export const SPECIES_FIELDS = [
  "name",
  "entryId",
  "speciesId",
  "stage",
  "asset",
  "spriteVariantId",
  "attribute",
  "type",
  "basePower",
  "skill",
  "skillId",
  "effectAssetRef",
  "timeToEvolve",
  "evolutionTimingVersion",
  "rosterId",
  "canonicalRosterId",
  "rosterSettings",
  "eggRosterId",
  "eggRouteId",
] as const satisfies readonly Field[];

/** The fields that decide battles and evolutions. Only the server's rules change them; a save's values are ignored. */
const SERVER_OWNED: ReadonlySet<string> = new Set<Field>([
  ...SPECIES_FIELDS,
  // Counters and traits
  ...PROGRESSION_COUNTERS,
  "stageBattleOpponents",
  "tagBattleCounts",
  "zurgoKelsitePoints",
  "zurgoEggTrait",
  "zurgoTraitActive",
  "zurgoFragmentActive",
  "gilovVersion",
  "gilovQuestDailyKey",
  "gilovQuestWubo",
  "gilovTraitedEgg",
  "gilovTraitActive",
  // Quests, and the evolutions that they grant
  "pathsProgress",
  "maxPathUnlocked",
  "questAdventureProgress",
  "questAreaUnlocks",
  "questBattleRewardClaims",
  "gilovAreasClearedAs",
  "gilovAreaSpCleared",
  "maxSlotUnlocked",
  "unlockedSlots",
  "_pendingStoryEvolution",
  "_quacAreaFImmediateTarget",
  // The fusion device's events and forms
  "wendalEggRoute",
  "wendalUnlockedEggs",
  "wendalFriends",
  "wendalAlbumUnlocks",
  "wendalUsedForms",
  "wendalCompletedEvents",
  "wendalEventEvolutionWins",
  "wendalClearedWorlds",
  "wendalEventCooldownActions",
  // A save may only report a death.
  "isDead",
]);

/** `Pets.write` fills these in. */
const DERIVED: ReadonlySet<string> = new Set<Field>([
  "_serverCompetitiveIdentity",
  "_serverProgression",
  "_pendingCareActions",
  "_pendingProgressionEvents",
]);

const MAX_VALUE = 1e9;
/** The year 5138, in epoch milliseconds. */
const MAX_TIME = 1e14;
const DEFAULT_RANGE: Range = [0, MAX_VALUE];
const SIGNED: Range = [-MAX_VALUE, MAX_VALUE];

const RANGES: ReadonlyMap<string, Range> = new Map<Field, Range>([
  ["hunger", [0, FULL_HEARTS]],
  ["strength", [0, FULL_HEARTS]],
  ["effort", [0, FULL_HEARTS]],
  ["conditionHearts", [0, FULL_HEARTS]],
  ["careScore", [0, 100]],
  ["winRatio", [0, 100]],
  ["weight", [0, 9999]],
  ["poopCount", [0, MAX_DROPPINGS]],
  ["_ageTimer", [0, DAY_SECONDS]],
  ["_playerTimezoneOffsetMinutes", [-14 * 60, 12 * 60]],
  ["_progressionClockOffsetMs", [-MAX_TIME, MAX_TIME]],
  ["_evolutionParkedUntilMs", [0, MAX_TIME]],
  ["lastPlayed", [0, MAX_TIME]],
  ["_paidEventBattleSeed", [0, MAX_TIME]],
  ["_heartDropTimer", SIGNED],
  ["correctTrainingGuess", SIGNED],
  ["offsetTraining", SIGNED],
  ["waveX", SIGNED],
]);

/** One row per stored field, prepared once because every save walks through all of them. */
const FIELDS = SAVED_FIELD_READERS.filter(([field]) => !DERIVED.has(field)).map(([field, read]) => {
  const [min, max] = RANGES.get(field) ?? DEFAULT_RANGE;
  return {
    field,
    isOwned: SERVER_OWNED.has(field),
    /** Returns undefined for a missing or invalid value. */
    read(sent: unknown): unknown {
      const value = sent === undefined ? undefined : read(sent);
      return typeof value === "number" ? clamp(value, min, max) : value;
    },
  };
});

function buildState(fieldValue: (row: (typeof FIELDS)[number]) => unknown): PetSaveRecord {
  const state: Record<string, unknown> = {};
  for (const row of FIELDS) {
    const value = fieldValue(row);
    if (value !== undefined) state[row.field] = value;
  }
  return state;
}

/** The known fields of a client's state, each with its type and within its range. */
export function sanitizeState(sent: StoredRecord): PetSaveRecord {
  return buildState(({ field, read }) => read(sent[field]));
}

/** The stored state with the page's own fields from a save. A missing or invalid one keeps its stored value. */
export function mergeSave(stored: StoredRecord, sent: StoredRecord, readNames: ReadNames): PetSaveRecord {
  const state = buildState(({ field, isOwned, read }) => {
    const value = isOwned ? undefined : readNames(field, read(sent[field]));
    return value === undefined ? stored[field] : value;
  });
  const { questAdventureId: adventure } = state;
  if (adventure && adventure !== stored.questAdventureId) {
    // These two mirror the progress of the selected adventure.
    state.pathsProgress = ownValue(state.questAdventureProgress, adventure) ?? [];
    state.maxPathUnlocked = ownValue(state.questAreaUnlocks, adventure) ?? 1;
  }
  if (stored.wendalPendingEventId && !state.wendalPendingEventId) {
    // The player has declined the event.
    state.wendalEventCooldownActions = EVENT_COOLDOWN_ACTIONS;
  }
  return state;
}

/** The size of the page's own fields in a state, in bytes. */
export function pageBytes(state: StoredRecord): number {
  const values = FIELDS.map(({ field, isOwned }) => (isOwned ? 0 : state[field]));
  return Buffer.byteLength(JSON.stringify(values));
}

function ownValue<Value>(map: Record<string, Value> | undefined, key: string): Value | undefined {
  return map && Object.hasOwn(map, key) ? map[key] : undefined;
}

/** Takes the server-owned fields from `source` and leaves the page's as they are. */
export function copyOwnedFields(state: Record<string, unknown>, source: StoredRecord): void {
  for (const field of SERVER_OWNED) if (source[field] !== undefined) state[field] = source[field];
}
