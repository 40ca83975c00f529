import { isFusionDevicePet } from "../../data/device-lines";
import type { Pet } from "../../data/pet";
import type { PetFields } from "../../data/pet-fields";
import type { PetSaveRecord } from "../../data/save-record";
import { startNewEventGeneration } from "../../events/engine/state";
import { ALIEN_CROSSOVER_ROSTER } from "../device-lines/alien-lineage";
import { resetDailyRollLevel } from "../device-lines/roll-levels";
import { FUSION_PROGRESS_FIELDS } from "../fusion/device-state";
import { restoreGameEventRuntime } from "../game-events/event-engine";
import { emitGameEvent } from "../game-events/game-events";
import { applySaveRecord, type StoredRecord, toSaveRecord } from "../saving/save-record";
import { AWAKE_SECONDS } from "../sleep/sleep";
import { recordStoryEvolution } from "../stories/first-contact";
import { applyEggTrait, INHERITED_DEVICE_FIELDS } from "./generations";
import { resetStageCounters } from "./stage-counters";
import { clearEvolutionWait } from "./waits";

/** Fields that are not copied on evolution: those of the old species, and the sickness that evolving cures. */
const RESET_ON_EVOLUTION: ReadonlySet<string> = new Set<keyof PetFields>([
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

/** Fields that survive a rebirth: the player's progress and the device settings. */
const INHERITED: readonly (keyof PetFields)[] = [
  "id",
  "cloudPetId",
  "eggRosterId",
  "eggRouteId",
  "maxSlotUnlocked",
  "unlockedSlots",
  "energy",
  "_sleepEnergyTotalPoints",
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
  ...FUSION_PROGRESS_FIELDS,
  ...INHERITED_DEVICE_FIELDS,
];

const CROSSOVER_EGG_ROUTE = "lunnoch";

/** Copies the old pet's state to a newly built pet of the next species. */
export function inheritOnEvolution(next: Pet, old: Pet): void {
  const kept = Object.entries(toSaveRecord(old)).filter(([field]) => !RESET_ON_EVOLUTION.has(field));
  applyInheritedRecord(next, old, Object.fromEntries(kept));
  clearEvolutionWait(next);
  resetDailyRollLevel(next);
  recordStoryEvolution(next, old);
  // A newborn that hatches at night stays up, so that the player can get to know it.
  if (old.stage === 0) next.wakeUpTimer = AWAKE_SECONDS;
  restoreGameEventRuntime(next);
  announceEvolution(next, old);
  resetStageCounters(next);
}

/** Emits "pet.evolved", and also "egg.hatched" if the old pet was an egg. */
export function announceEvolution(next: Pet, old: Pet): void {
  const names = { previousSpecies: old.name, species: next.name };
  emitGameEvent(next, "pet.evolved", names);
  if (old.stage > 0) return;
  emitGameEvent(next, "egg.hatched", { ...names, eggRosterId: next.eggRosterId, eggRoute: next.eggRouteId });
}

/** Copies the inherited fields from the old pet to a newly built egg. */
export function inheritOnRebirth(egg: Pet, old: Pet, { eggRoute }: { eggRoute?: string } = {}): void {
  const record = toSaveRecord(old);
  const inherited = INHERITED.filter((field) => record[field] !== undefined);
  applyInheritedRecord(egg, old, Object.fromEntries(inherited.map((field) => [field, record[field]])));
  egg.weight = egg.minWeight;
  if (eggRoute) egg.wendalEggRoute = eggRoute;
  if (egg.rosterId === ALIEN_CROSSOVER_ROSTER) {
    egg.eggRosterId = ALIEN_CROSSOVER_ROSTER;
    egg.eggRouteId = CROSSOVER_EGG_ROUTE;
  }
  applyEggTrait(egg);
  const { now, random } = egg.environment;
  egg.gameEventState = startNewEventGeneration(record.gameEventState, { nowMs: now(), random });
  restoreGameEventRuntime(egg);
  emitGameEvent(egg, "pet.rebirth", { previousSpecies: old.name, species: egg.name });
}

function applyInheritedRecord(next: Pet, old: Pet, record: StoredRecord & PetSaveRecord): void {
  applySaveRecord(next, { ...record, ombriMemoryInventory: old.ombriMemoryInventory });
  // The record is expected to be of another species, so this is not a migration.
  next._speciesDefinitionMigrated = false;
  if (next.energy >= next.maxEnergy) next._sleepEnergyProgressSeconds = 0;
  if (isFusionDevicePet(next) && next.stage > 0) {
    next.wendalAlbumUnlocks = [...new Set([...(next.wendalAlbumUnlocks ?? []), next.name])];
  }
}
