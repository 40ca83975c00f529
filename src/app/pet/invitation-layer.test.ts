/*
 * Checks when a live invitation may cover the pet's screen and how the layer identifies the
 * question it asks. Each layer is built around one pet with the clock fixed at 0, so only the
 * pet's own fields change the results.
 */
import { expect, it } from "vitest";
import { startPlayActivity } from "../../core/activities/play";
import { testPet } from "../../core/testing";
import type { VPet } from "../../core/vpet";
import { testRenderer } from "../../render/testing";
import { createPageState } from "../state";
import { createInvitationLayer } from "./invitation-layer";

function layerOf(pet: VPet) {
  return createInvitationLayer({
    state: { ...createPageState(), pet },
    renderer: testRenderer().renderer,
    decline() {},
    showDevice() {},
    // No fusion is running in these tests, so that cannot be what hides an invitation.
    isFusing: () => false,
    playSound() {},
    monotonicNow: () => 0,
  }).layer;
}

it.each([
  ["GAME", true],
  ["QUEST_ENCOUNTER", true],
  ["TRAINING_HARD", false],
  ["PLAY", false],
  ["BATTLE", false],
] as const)("on the screen %s, an open invitation shows: %s", (screen, isShown) => {
  const pet = Object.assign(testPet(), { screen, liveInvitePopout: { invitation: { id: 1 } } });
  expect(layerOf(pet).isOpen()).toBe(isShown);
});

it("an invitation shows between two levels of the bubble game, and asks there", () => {
  const pet = testPet();
  startPlayActivity(pet);
  pet.liveInvitePopout = { invitation: { id: 1 } };
  const layer = layerOf(pet);
  // While a level is being played there is no question, although an invitation is waiting.
  expect(layer.question?.()).toBeFalsy();
  // A phaseResult marks the level as finished. The question that then appears is the invitation's
  // id, 1.
  Object.assign(pet.playState!, { phaseResult: "SUCCESS" });
  expect([layer.isOpen(), layer.question?.()]).toEqual([true, 1]);
});

it("an invitation stays the same question when a poll replaces its record", () => {
  const pet = testPet();
  const layer = layerOf(pet);
  // Each call stores a new record object, so an equal result for the same id shows that the
  // question follows the id and not the object.
  const questionOf = (id: number) => {
    pet.liveInvitePopout = { invitation: { id } };
    return layer.question?.();
  };
  const first = questionOf(1);
  expect(first).toBeTruthy();
  expect(questionOf(1)).toBe(first);
  expect(questionOf(2)).not.toBe(first);
});
