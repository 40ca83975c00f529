/*
 * Takes trainings that a server issues and judges from the request to the result screen, with
 * mocks standing in for both server calls. `signedInPet` builds a pet that takes this path, `pass`
 * advances game time in frames, and `settle` lets the mocked promises deliver their answers. The
 * tests alternate between the last two to step through request, play, submission and answer. Those
 * concerned only with the submission skip the menu and hand a challenge straight to
 * `startAuthorizedTraining`.
 */
import { describe, expect, it, vi } from "vitest";
import type { PetHooks } from "../../data/pet";
import type { TrainingChallenge } from "../../data/training";
import { CodedError } from "../../shared/errors";
import { settle } from "../../shared/testing";
import { handleButtonB } from "../buttons";
import { testPet } from "../testing";
import type { VPet } from "../vpet";
import { TRAINING_PROTOCOL_VERSION, TRAINING_RULES_VERSION } from "./constants";
import { startSelectedTraining } from "./start";

/**
 * Its difficulty of 2 differs from the 0 selected in the first test, which reveals whether the
 * issued or the selected value is played.
 */
const challenge: TrainingChallenge = {
  id: "c1",
  mode: "easy",
  difficulty: 2,
  seed: 3,
  protocolVersion: TRAINING_PROTOCOL_VERSION,
  rulesVersion: TRAINING_RULES_VERSION,
};
const refusal = (status: number, code?: string) => new CodedError("refused", { status, code });

/** A pet whose trainings are issued and judged by the server. */
function signedInPet(state: Partial<VPet> = {}) {
  const request = vi.fn<NonNullable<PetHooks["requestTrainingAuthorization"]>>(async () => challenge);
  const complete = vi.fn<NonNullable<PetHooks["completeTrainingAuthorization"]>>(async () => ({
    result: { success: true, outcome: "success" },
  }));
  // `state` is spread last, so a test can override any default here, including the hooks.
  const pet = testPet("Brindle", {
    state: {
      screen: "TRAINING_SELECT",
      energy: 3,
      shouldAuthorizeTraining: () => true,
      requestTrainingAuthorization: request,
      completeTrainingAuthorization: complete,
      ...state,
    },
  });
  return { pet, request, complete };
}

/**
 * One second is 50 updates of 0.02. The loop is synchronous, so an answer from a mock cannot
 * arrive within it, only at the next `await`.
 */
function pass(pet: VPet, seconds: number): void {
  for (let frame = 0; frame < seconds * 50; frame += 1) pet.update(0.02);
}

describe("a server-judged training", () => {
  it("is requested once, played as issued, and applies no gains locally", async () => {
    const { pet, request, complete } = signedInPet({ trainingDifficulty: 0 });
    // The second call also returns true, because a request is already pending, but it must not
    // send another one.
    expect([startSelectedTraining(pet), startSelectedTraining(pet)]).toEqual([true, true]);
    expect(request.mock.calls).toEqual([
      [{ mode: "easy", difficulty: 0, rulesVersion: TRAINING_RULES_VERSION }],
    ]);
    await settle();
    // The issued difficulty 2 has replaced the selected 0. Energy stays at 3 because the server
    // path never reaches the local spending step.
    expect(pet).toMatchObject({ trainingDifficulty: 2, energy: 3, _trainingAuthorizationPending: false });

    pass(pet, 1);
    handleButtonB(pet);
    handleButtonB(pet);
    pass(pet, 10);
    expect(pet.currentAction).toBe("TRAINING_SYNC");
    const [{ transcript }] = complete.mock.calls[0] ?? [{}];
    const [first, second] = transcript?.events ?? [];
    // No update runs between the two presses, so they share one moment of game time. The
    // transcript still places the second tap one millisecond after the first.
    expect(second).toEqual({ sequence: 2, offsetMs: (first?.offsetMs ?? 0) + 1, type: "tap" });

    await settle();
    // The count of 0 and the empty care queue show that a success was displayed without being
    // credited on this side.
    expect(pet).toMatchObject({
      screen: "TRAINING_RESULTS",
      currentAction: "HAPPY",
      trainingCount: 0,
      _trainingChallenge: null,
      _pendingCareActions: [],
    });
  });

  // Only a recognised energy shortage gets its own message; a plain `Error` without a code falls
  // back to the general one.
  it.each([
    [refusal(402, "NOT_ENOUGH_ENERGY"), "NO_ENERGY"],
    [new Error("network"), "ONLINE REQUIRED"],
  ])("costs nothing when the request fails: %s", async (error, feedback) => {
    const { pet, request } = signedInPet();
    request.mockRejectedValue(error);
    startSelectedTraining(pet);
    await settle();
    expect(pet).toMatchObject({ menuFeedback: feedback, screen: "TRAINING_SELECT", energy: 3 });
  });

  it("is rejected when its mode does not fit the pet", async () => {
    const { pet, request } = signedInPet();
    // This pet is not of the crossover line, so a "zurgo" challenge makes
    // `startAuthorizedTraining` throw, and the request's `catch` turns that into feedback.
    request.mockResolvedValue({ ...challenge, mode: "zurgo" });
    startSelectedTraining(pet);
    await settle();
    expect(pet).toMatchObject({ menuFeedback: "ONLINE REQUIRED", _trainingChallenge: null });
  });

  it.each<[string, Partial<VPet>]>([
    ["fights", { screen: "BATTLE" }],
    ["sleeps", { isSleeping: true, lightsOn: false }],
    ["is dead", { isDead: true, screen: "GAME" }],
    ["evolves", { isEvolving: true, screen: "GAME" }],
  ])("does not start if the pet %s by the time it is issued", async (_what, state) => {
    const { pet } = signedInPet();
    startSelectedTraining(pet);
    // The request is already out, but its answer is not handled until `settle`, so the pet changes
    // in between.
    Object.assign(pet, state);
    await settle();
    expect(pet).toMatchObject({ ...state, _trainingChallenge: null, transitionDirection: 0 });
  });
});

describe("a training submission", () => {
  async function finish(error: Error) {
    const set = signedInPet();
    // Only the first submission fails; a retry gets the default successful answer.
    set.complete.mockRejectedValueOnce(error);
    set.pet.startAuthorizedTraining(challenge);
    pass(set.pet, 10);
    await settle();
    return set;
  }

  it.each([503, 429])("is retried three seconds after a temporary failure: %d", async (status) => {
    const { pet, complete } = await finish(refusal(status));
    expect(pet.menuFeedback).toBe("SYNC PENDING");
    // The answer arrived before this point, so the wait starts here: 145 frames reach 2.9 seconds
    // and ten more reach 3.1, which brackets the three seconds.
    pass(pet, 2.9);
    expect(complete).toHaveBeenCalledTimes(1);
    pass(pet, 0.2);
    expect(complete).toHaveBeenCalledTimes(2);
    // The retry must repeat the same arguments, so that the same play is judged.
    expect(complete.mock.calls[1]).toEqual(complete.mock.calls[0]);
    await settle();
    expect(pet.screen).toBe("TRAINING_RESULTS");
  });

  it("returns to the game after a permanent failure", async () => {
    const { pet } = await finish(refusal(409));
    pass(pet, 1);
    expect(pet).toMatchObject({ screen: "GAME", menuFeedback: "ONLINE REQUIRED", _trainingChallenge: null });
  });

  it("ignores the response if the pet has another challenge by then", async () => {
    const { pet } = signedInPet();
    pet.startAuthorizedTraining(challenge);
    pass(pet, 10);
    // The submission for "c1" is under way and its answer has not been handled yet, so it must not
    // close "c2".
    pet._trainingChallenge = { ...challenge, id: "c2" };
    await settle();
    expect(pet).toMatchObject({ screen: "TRAINING_EASY", _trainingChallenge: { id: "c2" } });
  });
});

it("begins once no panel hides the screen", async () => {
  const { pet } = signedInPet({ isCovered: true });
  startSelectedTraining(pet);
  await settle();
  // The answer has arrived by now, and ticks alone must not start it while the pet is covered.
  pass(pet, 1);
  expect(pet).toMatchObject({ screen: "TRAINING_SELECT", _trainingChallenge: null });
  pet.isCovered = false;
  pass(pet, 1);
  expect(pet).toMatchObject({ screen: "TRAINING_EASY", _trainingChallenge: challenge });
});

it("keeps an open training when the pet loads the server's state", () => {
  const { pet } = signedInPet();
  pet.startAuthorizedTraining(challenge);
  // The changed count proves that the record was loaded, while the open challenge and its
  // transcript survive.
  pet.fromState({ ...pet.toState(), trainingCount: 9 });
  expect(pet).toMatchObject({
    trainingCount: 9,
    _trainingChallenge: challenge,
    _trainingTranscript: { events: [] },
  });
});
