/*
 * Runs the player's care actions and the droppings against test pets, checking the returned
 * boolean, the pet's state and the queued actions together. A refused action has to return false
 * and leave the queue as it was. An accepted one queues its own entry, preceded by an entry for
 * waking if the pet slept. Cleaning is the exception: it is recorded only when its wave ends, so
 * those tests have to advance the pet with update.
 */
import { describe, expect, it } from "vitest";
import type { CareAction, ProgressionEvent } from "../../data/queues";
import { randomFromKey } from "../../shared/random";
import { testPet } from "../testing";
import type { VPet } from "../vpet";
import { applyFeedMeat } from "./care";
import { poop } from "./droppings";
import { clean, feedMeat, feedProtein, heal } from "./player-care";

/**
 * The age timer holds seconds of the day, so 23 * 3600 puts the pet at 23:00.
 */
const asleep = { isSleeping: true, lightsOn: false, _sleepKind: "natural", _ageTimer: 23 * 3600 } as const;
const careAction = (sequence: number): CareAction => ({
  id: `a${sequence}`,
  sequence,
  type: "heal",
  occurredAt: 1,
  payload: {},
});
const overfed = (sequence: number): ProgressionEvent => ({ ...careAction(sequence), type: "care.overfed" });
/**
 * Sequence numbers start at 1, so every generated entry also gets its own id.
 */
const entries = <Entry>(count: number, entry: (sequence: number) => Entry) =>
  Array.from({ length: count }, (_, index) => entry(index + 1));
const types = (pet: VPet) => pet._pendingCareActions.map(({ type }) => type);

describe("a meal", () => {
  it("wakes the pet first, then draws from the source of the queued action", () => {
    const pet = testPet("Brindle", { state: { ...asleep, hunger: 3 } });
    expect(feedMeat(pet)).toBe(true);
    expect(types(pet)).toEqual(["wake-for-action", "feed-meat"]);
    expect(pet).toMatchObject({
      currentAction: "EATING",
      foodType: "MEAT",
      flip: true,
      sleepDisturbances: 1,
    });

    // A twin in the same state repeats the two steps by hand: wake, then feed with a source seeded
    // from the id of the queued meal. Equal care scores show that feedMeat drew from that id and
    // not from one computed before the waking.
    const woken = testPet("Brindle", { state: { ...asleep, hunger: 3 } });
    woken.prepareForUserAction();
    const [, meal] = pet._pendingCareActions;
    applyFeedMeat(woken, randomFromKey(42, meal?.id ?? "", 2));
    expect(woken.careScore).toBe(pet.careScore);
  });

  it("is refused on a full stomach, and without side effects when the queue is full", () => {
    const full = testPet("Brindle", { roster: { deviceType: "quac" }, state: { hunger: 4 } });
    expect(feedMeat(full)).toBe(false);
    expect([full.menuFeedback, types(full)]).toEqual(["FOOD_FULL", []]);

    // With 1985 entries, the 64 slots of QUEUE_RESERVE are no longer all free, so player actions
    // are refused.
    const offline = testPet("Brindle", {
      state: { ...asleep, _pendingCareActions: entries(1985, careAction) },
    });
    // One pet can serve all four calls, because each checks for room before it wakes, feeds or
    // cleans anything.
    for (const act of [feedMeat, feedProtein, heal, clean]) expect(act(offline)).toBe(false);
    expect(offline).toMatchObject({
      menuFeedback: "ONLINE REQUIRED",
      _careSyncRequired: true,
      isSleeping: true,
    });
  });

  it("needs room in the progression queue if it would overfeed, unlike protein", () => {
    const pet = testPet("Brindle", {
      state: { hunger: 4, _pendingProgressionEvents: entries(1985, overfed) },
    });
    // The care queue is empty here. Hunger 4 makes feedMeat ask for room in the progression queue
    // too, while feedProtein never asks.
    expect(feedMeat(pet)).toBe(false);
    expect(pet).toMatchObject({ overfeedCount: 0, _progressionSyncRequired: true });
    expect(feedProtein(pet)).toBe(true);
  });
});

it.each<[string, (pet: VPet) => boolean, Partial<VPet>]>([
  ["medicine that it does not need", heal, {}],
  ["meat on a full stomach", feedMeat, { rosterSettings: { deviceType: "quac" }, hunger: 4 }],
  [
    "an eleventh extra meal",
    feedMeat,
    { rosterSettings: { deviceType: "zurgo" }, hunger: 4, _zurgoExtraMeatCount: 10 },
  ],
])("%s is refused without waking the pet", (_, act, fields) => {
  // The refusal has to come before beginCare, which would wake the pet and queue that waking even
  // if no meal followed.
  const pet = Object.assign(testPet("Brindle", { state: asleep }), fields);
  expect(act(pet)).toBe(false);
  expect(pet).toMatchObject({ isSleeping: true, sleepDisturbances: 0, _pendingCareActions: [] });
});

describe("healing", () => {
  it("angers a healthy pet and is not recorded", () => {
    const pet = testPet();
    expect(pet.heal()).toBe(false);
    expect([pet.currentAction, types(pet)]).toEqual(["ANGRY", []]);
  });

  it("cures a sick pet and plays the cure sound", () => {
    const pet = testPet("Brindle", { state: { isSick: true } });
    expect(pet.heal()).toBe(true);
    expect([pet.drainSoundQueue(), types(pet)]).toEqual([["Heal_when_Sick"], ["heal"]]);
  });
});

describe("cleaning", () => {
  it("removes the droppings once the wave has crossed the screen, without waking the pet", () => {
    const pet = testPet("Brindle", { state: { ...asleep, gameClockMode: "manual", poopCount: 3 } });
    expect(pet.clean()).toBe(true);
    // The first wave is still running, so a second one is not started.
    expect(pet.clean()).toBe(false);
    // The wave crosses 96 px of screen plus 32 px of sprite at 120 px/s.
    pet.update(1);
    // After one second the wave is at 96 - 120 = -24, not yet past -32. Another 0.1 s takes it to
    // -36, which ends the cleaning.
    expect(pet.poopCount).toBe(3);
    pet.update(0.1);
    expect(pet).toMatchObject({ poopCount: 0, isCleaning: false, isSleeping: true });
    expect(types(pet)).toEqual(["clean"]);
  });

  it("angers a pet whose room is clean", () => {
    const pet = testPet();
    expect([pet.clean(), pet.currentAction]).toEqual([false, "ANGRY"]);
  });
});

describe("droppings", () => {
  it.each([
    ["Pimble", 3001],
    ["Brindle", 18_001],
  ])("come from a %s after %d seconds", (species, expected) => {
    const pet = testPet(species, { state: { gameClockMode: "manual", sleepMode: "manual", hunger: 4 } });
    let seconds = 0;
    // The bound ends the loop if no dropping ever comes.
    while (pet.poopCount === 0 && seconds < 20_000) {
      // Both fields are reset before each tick, so that neither accumulated age nor a care score
      // of zero, which kills after 10,800 seconds, can disturb a run of 18,001 seconds.
      pet.evolvedTime = 0;
      pet.careScore = 100;
      pet.update(1);
      seconds += 1;
    }
    expect(seconds).toBe(expected);
  });

  it("lower the care score at seven, injure from eight on, and land behind the pet", () => {
    const pet = testPet("Brindle", {
      roster: { settings: { ui: { poopStyle: "free" } } },
      state: { poopCount: 5, x: 20, flip: true },
    });
    const seen = [0, 1, 2, 3].map(() => {
      poop(pet);
      // Without movement the pet stays at x 20, so the droppings land on the same spot.
      pet.update(1, { movementDeltaSeconds: 0 });
      return [pet.poopCount, pet.careScore, pet.injuryCount];
    });
    expect(seen).toEqual([
      [6, 50, 0],
      [7, 30, 0],
      [8, 30, 1],
      [8, 30, 1],
    ]);
    // Four calls leave three positions: the fourth found eight droppings and added none, and the
    // five from the initial state never had a position.
    expect(pet.poopPositions).toEqual([{ x: 48 }, { x: 48 }, { x: 48 }]);
  });
});
