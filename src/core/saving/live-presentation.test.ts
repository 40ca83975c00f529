/*
 * Checks that what one device shows can be captured, sent as JSON and applied to a pet on another.
 * One snapshot of a battling Brindle is taken once and then altered by the cases to give it a
 * different screen, identity or age. The last tests cover the identity helpers that are also used
 * without a snapshot.
 */
import { describe, expect, it } from "vitest";
import type { PetScreen } from "../../data/screens";
import { testEnvironment, testPet } from "../testing";
import type { VPet } from "../vpet";
import {
  applyLivePresentation,
  applyPetPosition,
  captureLivePresentation,
  isSamePetIdentity,
  petIdentity,
} from "./live-presentation";

describe("a live presentation from another device", () => {
  const environment = testEnvironment();
  // The NaN timer checks that numbers which JSON cannot hold arrive as 0 instead of null.
  const state = { screen: "BATTLE", x: 12, battleTimer: Number.NaN, opponent: { name: "Slouch" } } as const;
  const shown = testPet("Brindle", { environment, state });
  shown.playAction("HAPPY");
  shown.currentAnimation?.update(1);
  // The round trip through JSON leaves only what would survive being sent.
  const snapshot = JSON.parse(JSON.stringify(captureLivePresentation(shown)));

  it("restores the screen, position and animation", () => {
    const pet = testPet("Brindle", { environment });
    expect(applyLivePresentation(pet, snapshot)).toBe(true);
    // Hunger is not a presentation field, so the receiving pet keeps its own value.
    expect(pet).toMatchObject({ ...state, battleTimer: 0, currentAction: "HAPPY", hunger: 2 });
    expect(pet.currentAnimation).toMatchObject({ name: "happy", currentFrameIndex: 2 });
  });

  // Most of these screens need state that the bare presentation lacks, so the pet goes home.
  // GILOV_EVENT is restored once the receiving pet itself has a pending event, because its own
  // state counts as well.
  it.each<[string, Partial<VPet>, PetScreen]>([
    ["TRAINING_MEDIUM", {}, "GAME"],
    ["QUEST_ENCOUNTER", {}, "GAME"],
    ["PLAY", {}, "GAME"],
    ["EVOLUTION_SELECT", {}, "GAME"],
    ["BATTLE", {}, "GAME"],
    ["GILOV_EVENT", {}, "GAME"],
    ["GILOV_EVENT", { gilovPendingEventId: "duel" }, "GILOV_EVENT"],
    ["FOOD_SELECT", {}, "FOOD_SELECT"],
    ["A_NEWER_SCREEN", {}, "GAME"],
  ])("of %s on a pet with %j shows %s", (screen, ownState, expected) => {
    // Starting on STATUS shows that GAME is really set and not just left over.
    const pet = testPet("Brindle", { environment, state: { screen: "STATUS", ...ownState } });
    const presentation = { screen, currentAction: "TRAINING" };
    expect(applyLivePresentation(pet, { ...snapshot, presentation })).toBe(true);
    // The sent action is applied only together with its screen; at home the pet walks.
    expect([pet.screen, pet.currentAction]).toEqual([expected, expected === "GAME" ? "WALKING" : "TRAINING"]);
  });

  it("defaults to walking and clamps the animation frame", () => {
    const pet = testPet("Brindle", { environment });
    // The walking animation has nine frames, so frame 99 becomes the last index, 8.
    applyLivePresentation(pet, { ...snapshot, presentation: { animationFrame: 99 } });
    expect(pet.currentAnimation).toMatchObject({ name: "walking", currentFrameIndex: 8 });
  });

  // The age is in seconds. At 16 the snapshot is just past the limit of 15; the other rows are
  // fresh but differ in one part of the identity.
  it.each([
    ["is too old", {}, 16],
    ["shows another pet", { cloudPetId: "43" }, 0],
    ["shows another stage", { stage: 4 }, 0],
    ["shows another species", { name: "Slouch" }, 0],
  ])("is ignored when it %s", (_, identity, age) => {
    const later = testEnvironment({ now: environment.now() + age * 1000 });
    const changed = { ...snapshot, identity: { ...snapshot.identity, ...identity } };
    expect(applyLivePresentation(testPet("Brindle", { environment: later }), changed)).toBe(false);
    expect(applyLivePresentation(testPet("Brindle", { environment: later }), null)).toBe(false);
  });
});

it("restores a rebuilt pet's position, clamped to the screen", () => {
  const pet = testPet();
  // The requested x of 200 is cut to 64, the furthest right at which the sprite still fits.
  expect(applyPetPosition(pet, { ...petIdentity(pet), x: 200, flip: true })).toBe(true);
  expect(pet).toMatchObject({ x: 64, flip: true });
  expect(applyPetPosition(pet, null)).toBe(false);
});

// In order: differing species ids outweigh equal names, names decide when one side has no species
// id, differing pet ids never match, and neither do differing stages.
it.each([
  [{ speciesId: "a", name: "Brindle" }, { entryId: "b", name: "Brindle" }, false],
  [{ speciesId: "a", name: "Brindle" }, { ombrixName: "Brindle" }, true],
  [{ id: 1, name: "Brindle" }, { cloudPetId: 2, name: "Brindle" }, false],
  [{ name: "Brindle", stage: 4 }, { name: "Brindle" }, false],
])("checks whether %j and %j are the same pet in the same form", (a, b, expected) => {
  const base = { rosterId: "test-meadow", stage: 3 };
  expect(isSamePetIdentity({ ...base, ...a }, { ...base, ...b })).toBe(expected);
});
