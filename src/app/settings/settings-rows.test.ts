/*
 * Exercises the rows through `value` and `choose`, with a plain settings object and a test pet.
 * Saving the evolution mode to the account is made to fail, so that test sees the rollback, and
 * `saveGame` is a spy that shows whether a pet row saved.
 */
import { expect, test, vi } from "vitest";
import { testPet } from "../../core/testing";
import type { EvolutionMode } from "../../data/pet-fields";
import { createPageState } from "../state";
import { createSettingsRows } from "./settings-rows";

function testRows({ volume = 0.25, isPlayedElsewhere = false } = {}) {
  const pet = testPet();
  const settings = {
    volume,
    muted: false,
    evolutionMode: "automatic" as EvolutionMode,
    toggleMuted: () => true,
    save() {},
    setVolume(value: number): void {
      settings.volume = value;
    },
    setEvolutionMode(mode: EvolutionMode): void {
      settings.evolutionMode = mode;
    },
  };
  const saveGame = vi.fn();
  const rows = createSettingsRows({
    state: { ...createPageState(), pet, isPlayedElsewhere },
    settings,
    persistEvolutionMode: () => Promise.reject(new Error("lost")),
    saveGame,
  });
  return { rows, pet, saveGame };
}

// 0.25 - 0.05 gives 20%, while 0 - 0.05 and 0.98 + 0.05 leave the range and are clamped to 0 and
// 1.
test.each([
  [0.25, -1, "20%"],
  [0, -1, "0%"],
  [0.98, 1, "100%"],
] as const)("a volume of %d stepped by %i is %s", (volume, direction, value) => {
  const { rows } = testRows({ volume });
  rows.volume.choose(direction);
  expect(rows.volume.value()).toBe(value);
});

// 23:30 is minute 1410; an hour more is 1470, which wraps at 1440 to 30. Minute 0 less 5 wraps to
// 1435, or 23:55.
test.each([
  ["clock-hour", 23, 30, 1, "00:30"],
  ["clock-minute", 0, 0, -1, "23:55"],
] as const)("%s wraps around midnight", (key, hour, minute, direction, time) => {
  const { rows, pet, saveGame } = testRows();
  pet.setGameClockTime(hour, minute);
  rows[key].choose(direction);
  // Both rows are read because a step of either one can change the hour.
  expect(`${rows["clock-hour"].value()}:${rows["clock-minute"].value()}`).toBe(time);
  expect(saveGame).toHaveBeenCalledWith(true);
});

test("leaves a pet that is played on another device alone", () => {
  const { rows, saveGame } = testRows({ isPlayedElsewhere: true });
  rows["sleep-mode"].choose(1);
  expect([rows["sleep-mode"].value(), saveGame.mock.calls]).toEqual(["AUTOMATIC", []]);
});

test("restores the evolution mode if the account cannot save it", async () => {
  const row = testRows().rows["evolution-mode"];
  // The error must also reach the caller, which could not report the failure otherwise.
  await expect(row.choose()).rejects.toThrow("lost");
  expect(row.value()).toBe("AUTOMATIC");
});
