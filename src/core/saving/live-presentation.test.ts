import { describe, expect, it } from "vitest";
import { testEnvironment, testPet } from "../testing";
import {
  applyLivePresentation,
  applyPetPosition,
  captureLivePresentation,
  isSamePetIdentity,
  petIdentity,
} from "./live-presentation";

describe("what a creature shows on another device", () => {
  const environment = testEnvironment();
  const state = { screen: "BATTLE", x: 12, battleTimer: Number.NaN, opponent: { name: "Slouch" } } as const;
  const shown = testPet("Brindle", { environment, state });
  shown.playAction("HAPPY");
  shown.currentAnimation?.update(1);
  const snapshot = JSON.parse(JSON.stringify(captureLivePresentation(shown)));

  it("looks the same there", () => {
    const pet = testPet("Brindle", { environment });
    expect(applyLivePresentation(pet, snapshot)).toBe(true);
    expect(pet).toMatchObject({ ...state, battleTimer: 0, currentAction: "HAPPY", hunger: 2 });
    expect(pet.currentAnimation).toMatchObject({ name: "happy", currentFrameIndex: 2 });
  });

  it("walks when it tells no action, on a frame that its animation has", () => {
    const pet = testPet("Brindle", { environment });
    applyLivePresentation(pet, { ...snapshot, presentation: { animationFrame: 99 } });
    expect(pet.currentAnimation).toMatchObject({ name: "walking", currentFrameIndex: 8 });
  });

  it.each([
    ["is too old", {}, 16],
    ["shows another creature", { cloudPetId: "43" }, 0],
    ["shows another stage", { stage: 4 }, 0],
    ["shows another species", { name: "Slouch" }, 0],
  ])("is left alone when it %s", (_, identity, age) => {
    const later = testEnvironment({ now: environment.now() + age * 1000 });
    const changed = { ...snapshot, identity: { ...snapshot.identity, ...identity } };
    expect(applyLivePresentation(testPet("Brindle", { environment: later }), changed)).toBe(false);
    expect(applyLivePresentation(testPet("Brindle", { environment: later }), null)).toBe(false);
  });
});

it("puts a creature built anew back where it stood, but not off the screen", () => {
  const pet = testPet();
  expect(applyPetPosition(pet, { ...petIdentity(pet), x: 200, flip: true })).toBe(true);
  expect(pet).toMatchObject({ x: 64, flip: true });
  expect(applyPetPosition(pet, null)).toBe(false);
});

it.each([
  [{ speciesId: "a", name: "Brindle" }, { entryId: "b", name: "Brindle" }, false],
  [{ speciesId: "a", name: "Brindle" }, { ombrixName: "Brindle" }, true],
  [{ id: 1, name: "Brindle" }, { cloudPetId: 2, name: "Brindle" }, false],
  [{ name: "Brindle", stage: 4 }, { name: "Brindle" }, false],
])("tells whether %j and %j are one creature in one form", (a, b, expected) => {
  const base = { rosterId: "test-meadow", stage: 3 };
  expect(isSamePetIdentity({ ...base, ...a }, { ...base, ...b })).toBe(expected);
});
