/*
 * Works out what care items and a revival do to a saved pet, and which care item to suggest. The
 * functions return new state objects and leave the one passed in unchanged. They know nothing of
 * the inventory, so taking the item away is up to the caller.
 */
import { isCrossoverDevicePet } from "../../data/device-lines";
import { SKU, type Sku } from "../../data/economy";
import { FULL_HEARTS } from "../../data/pet-fields";
import type { PetSaveRecord } from "../../data/save-record";
import { clamp } from "../../shared/numbers";
import { FATAL_CARE_MISTAKES } from "../care/fatal-limits";

/** Clearing a mistake restores no heart while at least this many remain. */
const NO_HEART_REFUND_MISTAKES = 4;

/** Revives a dead pet with low vitals, and clears the causes of death. */
export function reviveState(state: PetSaveRecord): PetSaveRecord {
  // Older or partial records may lack the count, which then reads as 0.
  const careMistakes = state.careMistakes ?? 0;
  // Fields not listed here, such as age, carry over from the dead pet. On the crossover device
  // line, mistakes are capped one below the fatal number, so a lower count is kept as it is.
  return {
    ...state,
    isDead: false,
    isSick: false,
    isCalling: false,
    isRebirthing: false,
    rebirthTimer: 0,
    screen: "GAME",
    menuPage: 0,
    careScore: 35,
    hunger: 1,
    strength: 1,
    conditionHearts: 1,
    energy: 0,
    injuryCount: 0,
    careMistakes: isCrossoverDevicePet(state)
      ? Math.min(careMistakes, FATAL_CARE_MISTAKES - 1)
      : careMistakes,
    poopCount: 0,
    poopPositions: [],
    _callTimer: 0,
    _callReasons: {},
    _callTimers: {},
    _callCooldowns: {},
    _sleepCallHandled: false,
  };
}

/**
 * A refusal carries the state it was given, so `state` can be read without checking `ok`.
 */
export type CareItemResult =
  { ok: true; state: PetSaveRecord } | { ok: false; reason: "NO_CARE_MISTAKES"; state: PetSaveRecord };

/** Clears one care mistake. */
export function applyCareCleaner(state: PetSaveRecord): CareItemResult {
  // This is the count after the cleaning, so -1 means that there was nothing to clear.
  const careMistakes = (state.careMistakes ?? 0) - 1;
  if (careMistakes < 0) return { ok: false, reason: "NO_CARE_MISTAKES", state };
  const hearts = clamp(state.conditionHearts ?? FULL_HEARTS, 0, FULL_HEARTS);
  const conditionHearts =
    careMistakes < NO_HEART_REFUND_MISTAKES ? Math.min(FULL_HEARTS, hearts + 1) : hearts;
  return { ok: true, state: { ...state, careMistakes, conditionHearts } };
}

/** Clears all care mistakes. */
export function applyCareResetter(state: PetSaveRecord): CareItemResult {
  if ((state.careMistakes ?? 0) <= 0) return { ok: false, reason: "NO_CARE_MISTAKES", state };
  return { ok: true, state: { ...state, careMistakes: 0, conditionHearts: FULL_HEARTS } };
}

/** The most suitable owned item, or "" if none is needed or owned. */
export function recommendCareItem({ careMistakes = 0, cleanerCount = 0, resetterCount = 0 }): Sku | "" {
  if (careMistakes <= 0) return "";
  // A resetter is suggested for a single mistake only if there is no cleaner.
  if (resetterCount > 0 && (careMistakes > 1 || cleanerCount <= 0)) return SKU.CARE_RESETTER;
  return cleanerCount > 0 ? SKU.CARE_CLEANER : "";
}
