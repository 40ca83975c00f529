import { countBattle, hasWonBattle } from "../../battle/outcome";
import type { PendingEncounter } from "../../data/device-line-fields";
import { isCrossoverDevicePet } from "../../data/device-lines";
import type { Pet } from "../../data/pet";
import { FIRST_ENCOUNTER_STAGE } from "../../events/built-in/device-events";
import { clamp, numberOrZero, wrapIndex } from "../../shared/numbers";
import { DAY_MINUTES, hoursMinutes } from "../../shared/time";
import { setBattleContext } from "../battles/contexts";
import { MAX_OVERDOSE } from "../care/care";
import { die } from "../care/death";
import { beInjured } from "../care/droppings";
import { FATAL_CARE_MISTAKES } from "../care/fatal-limits";
import { emitGameEvent } from "../game-events/game-events";
import { findSpeciesInRoster, previewEncounter, restartQuestArea } from "./device-encounters";
import { cellMeter, scoreKelsites } from "./kelsites";

/** From this stage and time in it, a pet dies of its care mistakes. */
const OLD_STAGE = 6;
const OLD_AGE_SECONDS = 172_800;

const DEFAULT_OPPONENT_POWER = 10;

/** A battle injures with a chance of 1 in 16; after a loss each protein overdose adds another 1 in 16. */
const INJURY_CHANCES = 16;

/** Normalizes the fields of a new or loaded pet. */
export function normalizeCrossoverState(pet: Pet): void {
  if (!isCrossoverDevicePet(pet)) return;
  pet.zurgoKelsitePoints = Math.floor(cellMeter(pet).points);
  pet.zurgoEncounterIndex = Math.max(0, Math.floor(numberOrZero(pet.zurgoEncounterIndex)));
}

/** This line's extra per-tick rules: sleep time, death of old age and announcing a pending encounter. */
export function tickCrossoverDevice(pet: Pet, dt: number): void {
  if (!isCrossoverDevicePet(pet)) return;
  pet.zurgoSleepSeconds = pet.isSleeping ? pet.zurgoSleepSeconds + dt : 0;

  const isOld = pet.stage >= OLD_STAGE && pet.evolvedTime >= OLD_AGE_SECONDS;
  if ((isOld || pet.zurgoEvolutionWindowExpired) && pet.careMistakes >= FATAL_CARE_MISTAKES && !pet.isDead) {
    die(pet);
    return;
  }
  const pending = pet.zurgoPendingEncounter;
  if (!pending || pet.screen !== "GAME" || pet.isSleeping || pet.isDead) return;
  const { id: eventId, opponent } = pending;
  emitGameEvent(pet, "device.event.ready", { device: "zurgo", eventId, opponent });
}

/**
 * Queues an encounter at one of the pet's scheduled times, at most once per time and day. Opponents rotate; an
 * empty slot in their list uses up the time without an encounter.
 */
export function checkTimedEncounter(pet: Pet, at: { timeGroup: number; minuteOfDay: number }): boolean {
  if (!isCrossoverDevicePet(pet) || pet.stage < FIRST_ENCOUNTER_STAGE || pet.isDead) return false;
  const { randomEncounterTimeGroups, randomEncounterTimes } = pet.rosterSettings;
  const timeGroup = findSpeciesInRoster(pet, pet.name)?.encounterTimeGroup ?? 0;
  const times = randomEncounterTimeGroups?.[timeGroup] ?? randomEncounterTimes ?? [];
  const time = hoursMinutes(wrapIndex(at.minuteOfDay, DAY_MINUTES));
  const key = `${Math.floor(pet.age)}:${timeGroup}:${time}`;
  if (at.timeGroup !== timeGroup || !times.includes(time) || key === pet.zurgoLastEncounterKey) return false;

  pet.zurgoLastEncounterKey = key;
  pet._needsSave = true;
  const opponents = opponentsOf(pet);
  const index = wrapIndex(pet.zurgoEncounterIndex, opponents.length);
  advanceEncounterOpponent(pet);
  const species = findSpeciesInRoster(pet, opponents[index] ?? "");
  if (!species) return false;
  const power = species.basePower || DEFAULT_OPPONENT_POWER;
  pet.zurgoPendingEncounter = { id: `zurgo-${key}-${index}`, opponent: species.name, power };
  return true;
}

/** Skips to the next opponent in the rotation. Trainings do this too. */
export function advanceEncounterOpponent(pet: Pet): void {
  if (!isCrossoverDevicePet(pet)) return;
  pet.zurgoEncounterIndex = wrapIndex(pet.zurgoEncounterIndex + 1, opponentsOf(pet).length);
}

function opponentsOf(pet: Pet): (string | null)[] {
  const { randomEncounterOpponentGroups, randomEncounterOpponents } = pet.rosterSettings;
  const group = findSpeciesInRoster(pet, pet.name)?.encounterOpponentGroup ?? 0;
  return randomEncounterOpponentGroups?.[group] ?? randomEncounterOpponents ?? [];
}

/** The pending encounter, with the attribute that its prompt shows. */
export function pendingCrossoverEncounter(pet: Pet): (PendingEncounter & { attribute: string }) | null {
  const pending = pet.zurgoPendingEncounter;
  if (!pending || !isCrossoverDevicePet(pet)) return null;
  return { ...pending, attribute: findSpeciesInRoster(pet, pending.opponent)?.attribute || "Free" };
}

/** Sets up the battle. Returns false if the opponent is not in the roster. */
export function prepareCrossoverEncounter(pet: Pet): boolean {
  const pending = pet.zurgoPendingEncounter;
  if (!pending || !previewEncounter(pet, pending.opponent, pending.power)) return false;
  setBattleContext(pet, { zurgoBattleContext: { kind: "random", eventId: pending.id } });
  return true;
}

export function dismissCrossoverEncounter(pet: Pet): void {
  pet.zurgoPendingEncounter = null;
  pet.screen = "GAME";
  pet._needsSave = true;
}

/** Applies the result of the battle against the pending opponent. */
export function resolveCrossoverEncounterBattle(pet: Pet): void {
  if (!pet.zurgoPendingEncounter) return;
  const won = hasWonBattle(pet);
  countBattle(pet, won);
  scoreKelsites(pet, won ? "encounter-won" : "encounter-lost");
  rollInjury(pet, won);
  pet.zurgoPendingEncounter = null;
  pet.zurgoBattleContext = null;
}

/**
 * Applies this line's rules to a quest battle result. Returns true if the pet must restart its area, in which case
 * the code that advances the quest must reset `questEnemyIndex` to 0.
 */
export function applyCrossoverBattleResult(pet: Pet, { won }: { won: boolean }): boolean {
  if (!isCrossoverDevicePet(pet)) return false;
  scoreKelsites(pet, won ? "quest-won" : "quest-lost");
  if (!won) restartQuestArea(pet);
  rollInjury(pet, won);
  return !won;
}

function rollInjury(pet: Pet, won: boolean): void {
  const chances = won ? 1 : 1 + clamp(pet.proteinOverdose, 0, MAX_OVERDOSE);
  if (pet.environment.random() < chances / INJURY_CHANCES) beInjured(pet);
}
