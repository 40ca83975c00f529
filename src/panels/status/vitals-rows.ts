/*
 * Turns a pet's counters into labelled strings, some with a tap action. The order of the returned
 * array is the order of display, since the status page places rows by index. Rows for the host,
 * the device, the slot and the cleared area appear only when they apply, so the number of rows
 * differs between pets and callers must not rely on fixed positions.
 */
import { ALIEN_CROSSOVER_ROSTER } from "../../core/device-lines/alien-lineage";
import { cellMeter, cellMeterLabel } from "../../core/device-lines/kelsites";
import { earnedLibrarySlots } from "../../core/evolution/unlocks";
import { isAdventureComplete } from "../../core/quests/map-locks";
import { currentAdventure } from "../../core/quests/quest-state";
import { isCrossoverDevicePet, isDailyRollEdition, usesDailyRollFields } from "../../data/device-lines";
import type { PetFields } from "../../data/pet-fields";
import type { MenuHitId } from "../../render/hits";
import { toInteger } from "../../shared/numbers";

/** A counter that the pet's evolution depends on. */
export interface VitalsRow {
  label: string;
  value: string;
  /** Triggered by a tap on the row, or on its button if it has one. */
  action?: MenuHitId;
  button?: { text: string; disabled: boolean };
}

/**
 * Keeps the area letter within the alphabet: the code of "A" is 65, and 65 + 26 - 1 = 90 is "Z".
 */
const LAST_AREA = 26;

export function getEvolutionVitalsRows(pet: PetFields): VitalsRow[] {
  // The label already says "Host", so the prefix is cut off. An empty status stays empty and drops
  // the row.
  const host = getAlienHostStatusText(pet).replace("HOST: ", "");
  const slots = [...pet.unlockedSlots, ...earnedLibrarySlots(pet)];
  // Math.max of an empty list would be -Infinity, hence the fallback to the stored maximum.
  const slot = slots.length > 0 ? Math.max(...slots) : pet.maxSlotUnlocked;
  // A finished adventure counts as one path past its last area: with 8 areas this passes 9, which
  // gives "H".
  const area = clearedAreaLetter(
    isAdventureComplete(pet) ? currentAdventure(pet).areas.length + 1 : pet.maxPathUnlocked,
  );
  return [
    ...(host ? [{ label: "Host", value: host }] : []),
    ...deviceRows(pet),
    careMistakesRow(pet),
    row("Training", pet.trainingCount),
    row("Overfeeds", pet.overfeedCount),
    row("Sleep Disturb", pet.sleepDisturbances),
    row("Stage Battles", pet.stageBattles),
    ...(slot > 0 ? [row("Unlocked Slot", slot)] : []),
    ...(area ? [{ label: "Cleared Area", value: area }] : []),
  ];
}

/** "HOST: PYRREL / ROYAL" for hatched pets of the crossover roster, else empty. */
function getAlienHostStatusText({ rosterId, rosterSettings, stage, alienLineage }: PetFields): string {
  // The pet's own roster id wins; the id from the settings is used when the pet has none.
  if ((rosterId || rosterSettings.id) !== ALIEN_CROSSOVER_ROSTER || stage < 1) return "";
  if (!alienLineage?.host) return "HOST: UNASSIGNED";
  return `HOST: ${alienLineage.host.toUpperCase()}${alienLineage.royal ? " / ROYAL" : ""}`;
}

function row(label: string, count: number): VitalsRow {
  return { label, value: countText(count) };
}

/**
 * Negative counts show as 0.
 */
export function countText(count: number): string {
  return String(Math.max(0, toInteger(count)));
}

function careMistakesRow({ careMistakes, careCleanerPopup }: PetFields): VitalsRow {
  // While the cleaner loads, or with no mistakes to clear, the row carries no action, so tapping
  // the greyed button finds nothing to trigger.
  const isBusy = careCleanerPopup.loading;
  const disabled = isBusy || careMistakes <= 0;
  return {
    ...row("Care Mistakes", careMistakes),
    button: { text: isBusy ? "WAIT" : "CLEAR", disabled },
    ...(!disabled && { action: "CARE_MISTAKES_CLEAR" }),
  };
}

/** Rows specific to the pet's device. */
function deviceRows(pet: PetFields): VitalsRow[] {
  // Tested first, so a crossover pet returns here and never gets the daily roll rows below.
  if (isCrossoverDevicePet(pet)) {
    // An active fragment takes precedence over an active trait.
    const egg = pet.zurgoFragmentActive ? "FRAGMENT" : pet.zurgoTraitActive ? "ACTIVE" : "NO";
    return [
      { label: "Kelsites", value: cellMeterLabel(pet) },
      { label: "Kelsite Level", value: `LV ${cellMeter(pet).level}` },
      row("Protein OD", pet.proteinOverdose),
      { label: "Traited Egg", value: egg },
    ];
  }
  if (!usesDailyRollFields(pet)) return [];
  const rolls = isDailyRollEdition(pet);
  return [
    { label: rolls ? "GILOV Level" : "Level", value: `LV ${countText(pet.gilovLevel || 1)}` },
    row("Experience", pet.gilovExperience),
    ...(rolls
      ? [
          rollRow("Daily WUBO", pet.gilovDailyWubo, "GILOV_WUBO_DAILY"),
          rollRow("Quest WUBO", pet.gilovQuestWubo, "GILOV_WUBO_QUEST"),
        ]
      : []),
    { label: "Traited Egg", value: pet.gilovTraitActive ? "ACTIVE" : "NO" },
  ];
}

/**
 * A value of 0 shows "-" and leaves out the action, so there is nothing to view or tap.
 */
function rollRow(label: string, value: number, action: MenuHitId): VitalsRow {
  return value ? { label, value: `${value}  VIEW`, action } : { label, value: "-" };
}

/** `openPath` is one past the last cleared area. */
function clearedAreaLetter(openPath: number): string {
  // An open path of 4 means three areas cleared, so "C"; a path of 1 or less gives 0 or below and
  // hence no letter.
  const cleared = Math.min(LAST_AREA, toInteger(openPath) - 1);
  return cleared >= 1 ? String.fromCharCode("A".charCodeAt(0) + cleared - 1) : "";
}
