/*
 * Turns settings and pet state into rows with a `value` to show and a `choose` that steps or
 * toggles it. Sound and evolution go through `settings`, and the evolution mode is also sent to
 * the account. Clock and sleep rows come from `petRow`, which saves the game after each change.
 */
import type { VPet } from "../../core/vpet";
import type { EvolutionMode } from "../../data/pet-fields";
import type { SettingsRows } from "../../panels/settings/categories";
import type { SettingsRow } from "../../panels/settings/settings-row";
import { clamp, roundHalfUp, wrapIndex } from "../../shared/numbers";
import { clockTimeToMinute, DAY_MINUTES } from "../../shared/time";
import { type PageState, playedPet } from "../state";
import type { Settings } from "./settings";

export interface SettingsRowsDeps {
  state: Readonly<PageState>;
  settings: Pick<
    Settings,
    "muted" | "toggleMuted" | "volume" | "setVolume" | "save" | "evolutionMode" | "setEvolutionMode"
  >;
  /** Saves the evolution mode to the account. */
  persistEvolutionMode(mode: EvolutionMode): Promise<unknown>;
  saveGame(force: boolean): unknown;
}

const VOLUME_STEP = 0.05;

/**
 * Any mode other than "manual" counts as automatic and so becomes "manual".
 */
const otherMode = (mode: string) => (mode === "manual" ? "automatic" : "manual");

/** The rows that change a value in place: sound, clock, sleep and evolution. */
export function createSettingsRows({ state, settings, persistEvolutionMode, saveGame }: SettingsRowsDeps) {
  /** A row that changes the pet, and does nothing unless it is played on this device. */
  function petRow(value: (pet: VPet | null) => string, change: (pet: VPet, direction: number) => void) {
    return {
      // Reads `state.pet` rather than the played pet, so a pet that is played elsewhere still
      // shows its values.
      value: () => value(state.pet),
      choose(direction) {
        const pet = playedPet(state);
        if (!pet) return;
        change(pet, direction);
        saveGame(true);
      },
    } satisfies SettingsRow;
  }

  // `part` picks the hours or the minutes out of a time such as "23:30"; "--" stands in when there
  // is no pet.
  const clockRow = (part: 0 | 1, stepMinutes: number) =>
    petRow(
      (pet) => pet?.getGameTime().split(":")[part] ?? "--",
      (pet, direction) => {
        // Stepping the whole time in minutes carries into the hour: 10:55 is 655, and 5 more is
        // 660, or 11:00.
        const minute = wrapIndex(clockTimeToMinute(pet.getGameTime()) + direction * stepMinutes, DAY_MINUTES);
        pet.setGameClockTime(Math.floor(minute / 60), minute % 60);
      },
    );

  return {
    mute: { value: () => (settings.muted ? "ON" : "OFF"), choose: settings.toggleMuted },
    volume: {
      value: () => `${Math.round(settings.volume * 100)}%`,
      choose(direction) {
        // Rounding to two decimals keeps repeated steps from drifting: 0.1 + 0.05 is
        // 0.15000000000000002 and becomes 0.15.
        settings.setVolume(clamp(roundHalfUp(settings.volume + direction * VOLUME_STEP, 2), 0, 1));
        settings.save();
      },
    },
    "clock-source": petRow(
      (pet) => (pet?.gameClockMode === "manual" ? "MANUAL" : "DEVICE"),
      (pet) => pet.setGameClockMode(pet.gameClockMode === "manual" ? "device" : "manual"),
    ),
    "clock-hour": clockRow(0, 60),
    "clock-minute": clockRow(1, 5),
    "sleep-mode": petRow(
      (pet) => (pet?.sleepMode === "manual" ? "MANUAL" : "AUTOMATIC"),
      (pet) => pet.setSleepMode(otherMode(pet.sleepMode)),
    ),
    "evolution-mode": {
      value: () => settings.evolutionMode.toUpperCase(),
      async choose() {
        const previous = settings.evolutionMode;
        // Switches before the account answers, so the row shows the new mode at once.
        settings.setEvolutionMode(otherMode(previous));
        try {
          await persistEvolutionMode(settings.evolutionMode);
        } catch (error) {
          // Also undoes the copy stored on this device, since `setEvolutionMode` saves.
          settings.setEvolutionMode(previous);
          throw error;
        }
      },
    },
  } satisfies SettingsRows;
}
