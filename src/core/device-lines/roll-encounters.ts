import { countBattle, hasWonBattle } from "../../battle/outcome";
import { isDailyRollEdition, usesDailyRollFields } from "../../data/device-lines";
import type { Pet } from "../../data/pet";
import type { QuestEncounter } from "../../data/quests";
import type { RandomEncounter } from "../../data/rosters";
import { ACTIVITIES_PER_ENCOUNTER } from "../../events/built-in/device-events";
import { trimmedKey } from "../../shared/names";
import { setBattleContext } from "../battles/contexts";
import { addCareScore } from "../care/care-score";
import { ensureQuestRoll, MAX_REWARD_MULTIPLIER, rollRewardMultiplier } from "./daily-roll";
import { findSpeciesInRoster, previewEncounter, restartQuestArea } from "./device-encounters";
import { gainDailyRollExperience } from "./roll-levels";

const ENCOUNTER_EXPERIENCE = 100;
const QUEST_EXPERIENCE = 50;
const LAST_CLASSIC_STAGE = 6;

/** Counts a finished training or quest battle; the game events decide when an encounter follows. */
export function countActivityForEncounter(pet: Pet): void {
  if (isDailyRollEdition(pet)) pet.gilovActivityCount += 1;
}

/** Makes the roster's next special encounter pending. Returns false if none is available today. */
export function pickRandomEncounterEvent(pet: Pet): boolean {
  if (!isDailyRollEdition(pet) || pet.gilovPendingEventId) return false;
  if (pet.gilovActivityCount < ACTIVITIES_PER_ENCOUNTER) return false;
  const encounter = pet.rosterSettings.randomEncounters?.find(
    ({ id, wubo }) => !pet.gilovCompletedEvents.includes(id) && (wubo?.includes(pet.gilovDailyWubo) ?? true),
  );
  if (!encounter) return false;
  setPendingEncounter(pet, encounter.id);
  return true;
}

export function pendingRandomEncounter(pet: Pet): RandomEncounter | undefined {
  return pet.rosterSettings.randomEncounters?.find(({ id }) => id === pet.gilovPendingEventId);
}

/** Declines the encounter. */
export function clearPendingEncounter(pet: Pet): void {
  setPendingEncounter(pet, null);
  pet.screen = "BATTLE_MODE_SELECT";
}

/** Sets up the battle. Returns false if the opponent is not in the roster. */
export function prepareRandomEncounterOpponent(pet: Pet): boolean {
  const encounter = pendingRandomEncounter(pet);
  if (!encounter || !previewEncounter(pet, encounter.opponent, encounter.power)) return false;
  setBattleContext(pet, { gilovBattleContext: { kind: "event", eventId: encounter.id } });
  return true;
}

/** The most experience that one won encounter can give on the pet's roster. */
export function maxEncounterExperience({ rosterSettings: { randomEncounters = [] } }: Pet): number {
  const gains = randomEncounters.map(({ experience }) => experience ?? ENCOUNTER_EXPERIENCE);
  return Math.ceil(Math.max(0, ...gains) * MAX_REWARD_MULTIPLIER);
}

/** Applies the result of the battle against the pending encounter. */
export function resolveRandomEncounterBattle(pet: Pet): void {
  const encounter = pendingRandomEncounter(pet);
  if (!encounter) return;
  const won = hasWonBattle(pet);
  countBattle(pet, won);
  addCareScore(pet, won ? 4 : -2);
  if (won) {
    gainDailyRollExperience(pet, (encounter.experience ?? ENCOUNTER_EXPERIENCE) * rollRewardMultiplier(pet));
    pet.gilovCompletedEvents.push(encounter.id);
    pet.gilovSpecialEncounterCleared = true;
    if (encounter.unlockSpecies) unlockSpecies(pet, encounter.unlockSpecies);
  }
  pet.gilovPendingEventId = null;
  pet.gilovBattleContext = null;
}

/**
 * Applies a quest battle result for the lines with levels. Returns true if the pet must restart its area, in which
 * case the code that advances the quest must reset `questEnemyIndex` to 0.
 */
export function applyQuestBattleRollResult(
  pet: Pet,
  { won, pathUnlocked }: { won: boolean; pathUnlocked: boolean },
  encounter: QuestEncounter,
): boolean {
  if (!usesDailyRollFields(pet)) return false;
  ensureQuestRoll(pet);
  if (!won) {
    restartQuestArea(pet);
    return true;
  }
  gainDailyRollExperience(pet, (encounter.experience ?? QUEST_EXPERIENCE) * rollRewardMultiplier(pet));
  if (encounter.stage === LAST_CLASSIC_STAGE) pet.gilovQuestStageSixDefeats += 1;
  if (pathUnlocked) pet.gilovAreasClearedAs[Math.max(1, pet.battleArea)] = pet.name;
  const boss = trimmedKey(encounter.type) === "boss" ? encounter.name : [];
  for (const name of [encounter.unlockSpecies ?? boss].flat()) unlockSpecies(pet, name);
  pet._needsSave = true;
  return false;
}

function unlockSpecies(pet: Pet, name: string): void {
  const species = findSpeciesInRoster(pet, name);
  if (species && !pet.gilovUnlockedSpecies.includes(species.name))
    pet.gilovUnlockedSpecies.push(species.name);
}

function setPendingEncounter(pet: Pet, eventId: string | null): void {
  pet.gilovPendingEventId = eventId;
  pet.gilovActivityCount = 0;
  pet._needsSave = true;
}
