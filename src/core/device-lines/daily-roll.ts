import type { RollPresentation } from "../../data/device-line-fields";
import type { Pet } from "../../data/pet";
import type { PetFields } from "../../data/pet-fields";
import type { PetScreen } from "../../data/screens";
import { isDailyRollEdition, usesDailyRollFields } from "../../shared/device-lines";
import { clamp } from "../../shared/numbers";
import { drawWhole } from "../../shared/random";
import { isRecord } from "../../shared/records";
import { distinctTexts, nonNegative } from "../../shared/stored-values";
import { localDayKey } from "../../shared/time";
import { refreshBattlePreview } from "../battles/opponent-preview";
import { emitGameEvent } from "../game-events/game-events";
import { clampRollLevel } from "./roll-levels";

/** The least time that the roll screen shows. */
export const ROLL_PRESENTATION_SECONDS = 1.8;

const HIGHEST_ROLL = 7;
const LOW_ROLL = 3;
const UNROLLED = 4;

/** Repairs the fields of a creature that was built or loaded, and rolls the day's value. */
export function normalizeDailyRollState(pet: Pet): void {
  if (!usesDailyRollFields(pet)) return;
  pet.gilovVersion = (
    pet.gilovVersion ||
    pet.rosterSettings.gilovVersion ||
    rollVariantCode(pet.rosterId)
  ).toUpperCase();
  pet.gilovLevel = clampRollLevel(pet.gilovLevel, pet.stage);
  pet.gilovExperience = nonNegative(pet.gilovExperience);
  pet.gilovActivityCount = nonNegative(pet.gilovActivityCount);
  pet.gilovQuestStageSixDefeats = nonNegative(pet.gilovQuestStageSixDefeats);
  pet.gilovUnlockedSpecies = distinctTexts([pet.name, ...(pet.gilovUnlockedSpecies ?? [])]);
  pet.gilovCompletedEvents = distinctTexts(pet.gilovCompletedEvents);
  pet.gilovAreasClearedAs = isRecord(pet.gilovAreasClearedAs) ? pet.gilovAreasClearedAs : {};
  pet.gilovSpecialEncounterCleared ||= pet.gilovCompletedEvents.length > 0;
  if (isDailyRollEdition(pet)) ensureDailyRoll(pet);
}

/** Rolls each new day, shows the roll once, and announces an encounter that waits for its fight. */
export function updateDailyRoll(pet: Pet, dt: number): void {
  if (!isDailyRollEdition(pet)) return;
  ensureDailyRoll(pet);
  const { gilovWuboPresentation: presentation } = pet;
  if (pet.screen === "GILOV_WUBO" && presentation) presentation.elapsed += dt;
  // An egg has no buttons: nobody could lead it away from the roll, and it would never hatch.
  if (pet.screen !== "GAME" || pet.isDead || pet.stage === 0) return;
  if (pet.gilovDailyWuboSeenKey !== pet.gilovDailyKey) showRollPresentation(pet, "daily");
  else announceRandomEncounter(pet);
}

/** Tells the game events that a special encounter waits; they open its prompt. */
export function announceRandomEncounter(pet: Pet): void {
  const { gilovPendingEventId: eventId, gilovDailyWubo: wubo } = pet;
  if (eventId) emitGameEvent(pet, "device.event.ready", { device: "gilov", eventId, wubo });
}

/** Opens the roll screen; false for a creature that has not rolled. */
export function showRollPresentation(
  pet: Pet,
  kind: RollPresentation["kind"],
  returnScreen: PetScreen = "GAME",
): boolean {
  const value = kind === "quest" ? pet.gilovQuestWubo : pet.gilovDailyWubo;
  if (!isDailyRollEdition(pet) || !isRollValue(value)) return false;
  pet.gilovWuboPresentation = { kind, value, elapsed: 0, returnScreen };
  pet.screen = "GILOV_WUBO";
  return true;
}

/** Rolls for the day's quest battles and shows it; false when that has been done today. */
export function presentQuestRoll(pet: Pet): boolean {
  if (!isDailyRollEdition(pet) || hasQuestRoll(pet)) return false;
  ensureQuestRoll(pet);
  return showRollPresentation(pet, "quest", "BATTLE_SELECT");
}

/** A button on the roll screen: the first press ends the rolling, the next one leaves. */
export function dismissDailyRollPresentation(pet: Pet): void {
  const { gilovWuboPresentation: presentation } = pet;
  if (presentation && presentation.elapsed < ROLL_PRESENTATION_SECONDS) {
    presentation.elapsed = ROLL_PRESENTATION_SECONDS;
    return;
  }
  if (presentation?.kind === "daily") {
    pet.gilovDailyWuboSeenKey = pet.gilovDailyKey;
    pet._needsSave = true;
  }
  pet.gilovWuboPresentation = null;
  pet.screen = presentation?.returnScreen ?? "GAME";
  if (pet.screen !== "BATTLE_SELECT") return;
  pet.menuPage = 0;
  refreshBattlePreview(pet);
}

/** Rolls once a day for quest battles. */
export function ensureQuestRoll(pet: Pet): void {
  if (!isDailyRollEdition(pet) || hasQuestRoll(pet)) return;
  pet.gilovQuestDailyKey = today(pet);
  pet.gilovQuestWubo = roll(pet);
  pet._needsSave = true;
}

/** What a battle's experience is worth under the roll in force. */
export function rollRewardMultiplier(pet: Pet): number {
  if (!isDailyRollEdition(pet)) return 1;
  const value = rollInForce(pet);
  return value <= LOW_ROLL || value === HIGHEST_ROLL ? 1.5 : 0.75;
}

/** Percentage points on the creature's chance to hit in a classic battle. */
export function rollHitRateModifier(pet: Pet): number {
  if (!isDailyRollEdition(pet)) return 0;
  return rollInForce(pet) <= LOW_ROLL ? -8 : 8;
}

/** The quest roll counts only on its own day. */
function rollInForce(pet: Pet): number {
  if (hasQuestRoll(pet)) return pet.gilovQuestWubo;
  return isRollValue(pet.gilovDailyWubo) ? pet.gilovDailyWubo : UNROLLED;
}

function hasQuestRoll(pet: Pet): boolean {
  return pet.gilovQuestDailyKey === today(pet) && isRollValue(pet.gilovQuestWubo);
}

function ensureDailyRoll(pet: Pet): void {
  const day = today(pet);
  if (pet.gilovDailyKey === day && isRollValue(pet.gilovDailyWubo)) return;
  pet.gilovDailyKey = day;
  pet.gilovDailyWubo = roll(pet);
  pet._needsSave = true;
}

/** The date where the player is; the server may stand elsewhere. */
function today(pet: Pet): string {
  return localDayKey(pet.environment.now(), pet._playerTimezoneOffsetMinutes);
}

function roll(pet: Pet): number {
  return drawWhole(pet.environment.random, 1, HIGHEST_ROLL);
}

function isRollValue(value: number): boolean {
  return clamp(value, 1, HIGHEST_ROLL) === value;
}

/** Rosters are named after their version: "gilov-xb" and "gilov-b" are "XB". */
function rollVariantCode(rosterId: PetFields["rosterId"]): string {
  const letter = /gilov[-_]?x?([a-f])$/i.exec(rosterId)?.[1];
  return `X${letter ?? "A"}`;
}
