/*
 * Runs device encounters through a whole pet, using only ticks, signals and buttons. One test
 * moves a hand-kept clock past a scheduled time, the other fixes the random draw.
 */
import { expect, it } from "vitest";
import { testEnvironment, testPet } from "../testing";

/**
 * 35160 seconds, one minute before the first scheduled encounter.
 */
const MORNING = 9 * 3600 + 46 * 60;

it("prompts a crossover-device encounter at its scheduled time, even if a long tick skips it", () => {
  const roster = {
    id: "zurgo",
    randomEncounterTimeGroups: { 0: ["09:47", "21:12"] },
    randomEncounterOpponents: ["Fenwick"],
  };
  const pet = testPet("Brindle", { roster, state: { gameClockMode: "manual", _ageTimer: MORNING } });
  pet.update(1);
  expect(pet.screen).toBe("GAME");
  // The clock jumps from 09:46:01 to 09:56:01, so no tick ends within 09:47 itself.
  pet.update(600);
  pet.update(1);
  expect(pet).toMatchObject({ screen: "ZURGO_EVENT", zurgoPendingEncounter: { opponent: "Fenwick" } });

  let fights = 0;
  pet.startDeviceEventBattle = () => {
    fights += 1;
    return true;
  };
  // Without energy the button gives feedback but keeps the encounter, so the next press can still
  // start it.
  pet.energy = 0;
  pet.handleButtonB();
  expect([fights, pet.menuFeedback]).toEqual([0, "NO_ENERGY"]);
  pet.energy = 1;
  pet.handleButtonB();
  expect([fights, pet.opponentPreview?.name]).toEqual([1, "Fenwick"]);
  pet.handleButtonC();
  pet.update(1);
  expect(pet).toMatchObject({ screen: "GAME", zurgoPendingEncounter: null });
});

it("has a chance to prompt a special encounter after three trainings", () => {
  const roster = { id: "gilov-xa", randomEncounters: [{ id: "rival", opponent: "Slouch" }] };
  const environment = testEnvironment();
  const pet = testPet("Brindle", { roster, environment, state: { gilovActivityCount: 3 } });
  pet.gilovDailyWuboSeenKey = pet.gilovDailyKey;
  // Fixes the next draw, then reports a training; the tick with no elapsed time lets the prompt
  // appear.
  const train = (draw: number) => {
    environment.draw(draw);
    pet.emitGameEvent("training.completed", { success: true });
    pet.update(0);
    return pet.screen;
  };
  // The two draws lie on either side of the chance: 0.12 leaves the screen alone, 0.11 prompts.
  expect(train(0.12)).toBe("GAME");
  expect(train(0.11)).toBe("GILOV_EVENT");

  // An unanswered prompt reappears when the quest menu is opened.
  pet.screen = "BATTLE_MODE_SELECT";
  pet.battleModeSelection = 2;
  pet.handleButtonB();
  expect(pet.screen).toBe("GILOV_EVENT");
  // Declining uses the prompt up, so the same menu entry now leads to the quest presentation
  // instead.
  pet.handleButtonC();
  pet.battleModeSelection = 2;
  pet.handleButtonB();
  expect(pet).toMatchObject({ screen: "GILOV_WUBO", gilovWuboPresentation: { kind: "quest" } });
  expect(pet.opponentPreview).toBeNull();
  pet.handleButtonB();
  pet.handleButtonB();
  expect(pet).toMatchObject({ screen: "BATTLE_SELECT", opponentPreview: { rosterId: "gilov-xa" } });
});
