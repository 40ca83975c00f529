import { expect, it } from "vitest";
import { testPet } from "../../core/testing";
import { testRenderer } from "../../render/testing";
import { createPageState } from "../state";
import { createInvitationLayer } from "./invitation-layer";

it.each([
  ["GAME", true],
  ["QUEST_ENCOUNTER", true],
  ["TRAINING_HARD", false],
  ["BATTLE", false],
] as const)("on the screen %s, an open invitation shows: %s", (screen, isShown) => {
  const pet = Object.assign(testPet(), { screen, liveInvitePopout: { invitation: { id: 1 } } });
  const { layer } = createInvitationLayer({
    state: { ...createPageState(), pet },
    renderer: testRenderer().renderer,
    decline() {},
    showDevice() {},
    isFusing: () => false,
    playSound() {},
    monotonicNow: () => 0,
  });
  expect(layer.isOpen()).toBe(isShown);
});
