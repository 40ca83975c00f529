import { expect, it } from "vitest";
import { testEnvironment, testPet } from "../testing";

const MORNING = 9 * 3600 + 46 * 60;

it("challenges the crossover device's creature at its times of day, also after a pause", () => {
  const roster = {
    id: "zurgo",
    randomEncounterTimeGroups: { 0: ["09:47", "21:12"] },
    randomEncounterOpponents: ["Fenwick"],
  };
  const pet = testPet("Brindle", { roster, state: { gameClockMode: "manual", _ageTimer: MORNING } });
  pet.update(1);
  expect(pet.screen).toBe("GAME");
  pet.update(600);
  pet.update(1);
  expect(pet).toMatchObject({ screen: "ZURGO_EVENT", zurgoPendingEncounter: { opponent: "Fenwick" } });

  let fights = 0;
  pet.startDeviceEventBattle = () => {
    fights += 1;
    return true;
  };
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

it("lets a special opponent turn up after three trainings, sometimes", () => {
  const roster = { id: "gilov-xa", randomEncounters: [{ id: "rival", opponent: "Slouch" }] };
  const environment = testEnvironment();
  const pet = testPet("Brindle", { roster, environment, state: { gilovActivityCount: 3 } });
  pet.gilovDailyWuboSeenKey = pet.gilovDailyKey;
  const train = (draw: number) => {
    environment.draw(draw);
    pet.emitGameEvent("training.completed", { success: true });
    pet.update(0);
    return pet.screen;
  };
  expect(train(0.12)).toBe("GAME");
  expect(train(0.11)).toBe("GILOV_EVENT");

  // Whoever leaves the prompt open finds it again on the way to the quests.
  pet.screen = "BATTLE_MODE_SELECT";
  pet.battleModeSelection = 2;
  pet.handleButtonB();
  expect(pet.screen).toBe("GILOV_EVENT");
  pet.handleButtonC();
  pet.battleModeSelection = 2;
  pet.handleButtonB();
  expect(pet).toMatchObject({ screen: "GILOV_WUBO", gilovWuboPresentation: { kind: "quest" } });
  expect(pet.opponentPreview).toBeNull();
  pet.handleButtonB();
  pet.handleButtonB();
  expect(pet).toMatchObject({ screen: "BATTLE_SELECT", opponentPreview: { rosterId: "gilov-xa" } });
});
