import type { Pet } from "../../data/pet";
import type { PetFields } from "../../data/pet-fields";
import type { PetSaveRecord } from "../../data/save-record";
import { startNewEventGeneration } from "../../events/engine/state";
import { isFusionDevicePet } from "../../shared/device-lines";
import { ALIEN_CROSSOVER_ROSTER } from "../device-lines/alien-lineage";
import { resetRollLevel } from "../device-lines/roll-levels";
import { restoreGameEventRuntime } from "../game-events/event-engine";
import { emitGameEvent } from "../game-events/game-events";
import { applySaveRecord, type StoredRecord, toSaveRecord } from "../saving/save-record";
import { DEVICE_LINE_HERITAGE, takeUpEggTrait } from "./generations";
import { resetStageCounters } from "./stage-counters";
import { clearEvolutionWait } from "./waits";

/** What belongs to the old species, and the ills that an evolution cures. */
const LEFT_BEHIND: ReadonlySet<string> = new Set<keyof PetFields>([
  "stage",
  "asset",
  "timeToEvolve",
  "evolvedTime",
  "zurgoEvolutionWindowExpired",
  "_hatchingTriggered",
  "_pendingStoryEvolution",
  "isSick",
  "_sickTimer",
  "_healthTimer",
  "_neglectTimer",
  "_serverCompetitiveIdentity",
  "_serverProgression",
]);

/** What outlives a generation: where the player stands in the game, and how the device is set. */
const INHERITED: readonly (keyof PetFields)[] = [
  "id",
  "cloudPetId",
  "eggRosterId",
  "eggRouteId",
  "maxSlotUnlocked",
  "unlockedSlots",
  "energy",
  "_sleepEnergyProgressSeconds",
  "trainingDifficulty",
  "gameClockMode",
  "sleepMode",
  "automaticSleepEnabled",
  "automaticLightsEnabled",
  "_ageTimer",
  "_playerTimezoneOffsetMinutes",
  "battleArea",
  "maxPathUnlocked",
  "pathsProgress",
  "questAdventureId",
  "questAdventureIndex",
  "questAdventureFamily",
  "questAdventureMapIndex",
  "questAdventureProgress",
  "questAreaUnlocks",
  "questStoryUnlocks",
  "questStoryRecords",
  "pendingQuestBattleReward",
  "questBattleRewardClaims",
  "accountEventProgress",
  "_serverStateRevision",
  "_serverSimulationRevision",
  "_progressionEventSequence",
  "_progressionClockOffsetMs",
  "_careActionSequence",
  "wendalUnlockedEggs",
  "wendalFriends",
  "wendalAlbumUnlocks",
  "wendalUsedForms",
  "wendalCompletedEvents",
  "wendalEventEvolutionWins",
  "wendalClearedWorlds",
  "wendalEventCooldownActions",
  ...DEVICE_LINE_HERITAGE,
];

const CROSSOVER_EGG_ROUTE = "lunnoch";

/** Lets a creature that was just built as the next species go on with the life of the one before. */
export function continueLife(next: Pet, old: Pet): void {
  const life = Object.entries(toSaveRecord(old)).filter(([field]) => !LEFT_BEHIND.has(field));
  takeOver(next, old, Object.fromEntries(life));
  clearEvolutionWait(next);
  resetRollLevel(next);
  restoreGameEventRuntime(next);
  announceEvolution(next, old);
  resetStageCounters(next);
}

/** Tells the creature's events which species it was and is. */
export function announceEvolution(next: Pet, old: Pet): void {
  const names = { previousSpecies: old.name, species: next.name };
  emitGameEvent(next, "pet.evolved", names);
  if (old.stage > 0) return;
  emitGameEvent(next, "egg.hatched", { ...names, eggRosterId: next.eggRosterId, eggRoute: next.eggRouteId });
}

/** Lets an egg that was just built follow the creature before it. */
export function beginGeneration(egg: Pet, old: Pet, { eggRoute }: { eggRoute?: string } = {}): void {
  const record = toSaveRecord(old);
  const inherited = INHERITED.filter((field) => record[field] !== undefined);
  takeOver(egg, old, Object.fromEntries(inherited.map((field) => [field, record[field]])));
  egg.weight = egg.minWeight;
  if (eggRoute) egg.wendalEggRoute = eggRoute;
  if (egg.rosterId === ALIEN_CROSSOVER_ROSTER) {
    egg.eggRosterId = ALIEN_CROSSOVER_ROSTER;
    egg.eggRouteId = CROSSOVER_EGG_ROUTE;
  }
  takeUpEggTrait(egg);
  const { now, random } = egg.environment;
  egg.gameEventState = startNewEventGeneration(record.gameEventState, { nowMs: now(), random });
  restoreGameEventRuntime(egg);
  emitGameEvent(egg, "pet.rebirth", { previousSpecies: old.name, species: egg.name });
}

function takeOver(next: Pet, old: Pet, record: StoredRecord & PetSaveRecord): void {
  applySaveRecord(next, { ...record, ombriMemoryInventory: old.ombriMemoryInventory });
  // The record is that of another species, and nothing in need of repair.
  next._speciesDefinitionMigrated = false;
  if (next.energy >= next.maxEnergy) next._sleepEnergyProgressSeconds = 0;
  if (isFusionDevicePet(next) && next.stage > 0) {
    next.wendalAlbumUnlocks = [...new Set([...(next.wendalAlbumUnlocks ?? []), next.name])];
  }
}
