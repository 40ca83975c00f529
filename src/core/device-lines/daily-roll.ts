import type { RollPresentation } from "../../data/device-line-fields";
import { isDailyRollEdition, usesDailyRollFields } from "../../data/device-lines";
import type { Pet } from "../../data/pet";
import type { PetFields } from "../../data/pet-fields";
import type { PetScreen } from "../../data/screens";
import { clamp } from "../../shared/numbers";
import { type Random, randomFromKey, randomInt } from "../../shared/random";
import { isRecord } from "../../shared/records";
import { nonNegative, uniqueStrings } from "../../shared/stored-values";
import { localDayKey } from "../../shared/time";
import { refreshBattlePreview } from "../battles/opponent-preview";
import { emitGameEvent } from "../game-events/game-events";
import { clampRollLevel } from "./roll-levels";

/** Duration of the rolling animation. */
export const ROLL_PRESENTATION_SECONDS = 1.8;

const MAX_ROLL = 7;
const LOW_ROLL = 3;

export const MAX_REWARD_MULTIPLIER = 1.5;
const DEFAULT_ROLL = 4;

/** Normalizes the fields of a new or loaded pet, and makes today's roll if it is missing. */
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
  pet.gilovUnlockedSpecies = uniqueStrings([pet.name, ...(pet.gilovUnlockedSpecies ?? [])]);
  pet.gilovCompletedEvents = uniqueStrings(pet.gilovCompletedEvents);
  pet.gilovAreasClearedAs = isRecord(pet.gilovAreasClearedAs) ? pet.gilovAreasClearedAs : {};
  pet.gilovSpecialEncounterCleared ||= pet.gilovCompletedEvents.length > 0;
  if (isDailyRollEdition(pet)) ensureDailyRoll(pet);
}

/** Rolls on each new day, shows the roll once, and announces a pending encounter. */
export function updateDailyRoll(pet: Pet, dt: number): void {
  if (!isDailyRollEdition(pet)) return;
  ensureDailyRoll(pet);
  const { gilovWuboPresentation: presentation } = pet;
  if (pet.screen === "GILOV_WUBO" && presentation) presentation.elapsed += dt;
  // Eggs take no button input, so the roll screen could never be dismissed and the egg would never hatch.
  if (pet.screen !== "GAME" || pet.isDead || pet.stage === 0) return;
  if (pet.gilovDailyWuboSeenKey !== pet.gilovDailyKey) showRollPresentation(pet, "daily");
  else emitEncounterReady(pet);
}

/** Signals a pending special encounter to the event engine, which opens its prompt. */
export function emitEncounterReady(pet: Pet): void {
  const { gilovPendingEventId: eventId, gilovDailyWubo: wubo } = pet;
  if (eventId) emitGameEvent(pet, "device.event.ready", { device: "gilov", eventId, wubo });
}

/** Opens the roll screen. Returns false if the pet has no such roll. */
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

/** Makes and shows today's quest roll. Returns false if it was already made. */
export function presentQuestRoll(pet: Pet): boolean {
  if (!isDailyRollEdition(pet) || hasQuestRoll(pet)) return false;
  ensureQuestRoll(pet);
  return showRollPresentation(pet, "quest", "BATTLE_SELECT");
}

/** Handles a press on the roll screen: skips the animation if it is still running, otherwise closes the screen. */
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
  // Seeded, so that the page and the server make the same roll. It is the same in every time zone, as a save sets that.
  const isOnServer = pet._serverCompetitiveIdentity !== undefined;
  const random = isOnServer
    ? randomFromKey("quest-roll", String(pet.id), localDayKey(pet.environment.now(), 0))
    : pet.environment.random;
  pet.gilovQuestWubo = roll(random);
  pet._needsSave = true;
}

/** The multiplier that the active roll applies to battle experience. */
export function rollRewardMultiplier(pet: Pet): number {
  if (!isDailyRollEdition(pet)) return 1;
  const value = activeRoll(pet);
  return value <= LOW_ROLL || value === MAX_ROLL ? MAX_REWARD_MULTIPLIER : 0.75;
}

/** Percentage points added to the pet's hit chance in a classic battle. */
export function rollHitRateModifier(pet: Pet): number {
  if (!isDailyRollEdition(pet)) return 0;
  return activeRoll(pet) <= LOW_ROLL ? -8 : 8;
}

/** Today's quest roll takes precedence over the daily roll. */
function activeRoll(pet: Pet): number {
  if (hasQuestRoll(pet)) return pet.gilovQuestWubo;
  return isRollValue(pet.gilovDailyWubo) ? pet.gilovDailyWubo : DEFAULT_ROLL;
}

function hasQuestRoll(pet: Pet): boolean {
  return pet.gilovQuestDailyKey === today(pet) && isRollValue(pet.gilovQuestWubo);
}

function ensureDailyRoll(pet: Pet): void {
  const day = today(pet);
  if (pet.gilovDailyKey === day && isRollValue(pet.gilovDailyWubo)) return;
  pet.gilovDailyKey = day;
  pet.gilovDailyWubo = roll(pet.environment.random);
  pet._needsSave = true;
}

/** The date in the player's time zone, which may differ from the server's. */
function today(pet: Pet): string {
  return localDayKey(pet.environment.now(), pet._playerTimezoneOffsetMinutes);
}

function roll(random: Random): number {
  return randomInt(random, 1, MAX_ROLL);
}

export function isRollValue(value: number): boolean {
  return clamp(value, 1, MAX_ROLL) === value;
}

/** Derives the version from the roster id: "gilov-xb" and "gilov-b" are both "XB". */
function rollVariantCode(rosterId: PetFields["rosterId"]): string {
  const letter = /gilov[-_]?x?([a-f])$/i.exec(rosterId)?.[1];
  return `X${letter ?? "A"}`;
}
