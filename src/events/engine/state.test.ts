/*
 * Checks how event instances and event state are built, saved, loaded and reset. Most cases feed
 * partial or damaged data to a normalizer and compare the result with literal values. A fixed
 * clock and random source make generated ids predictable, so they can be written out in the
 * expectations. The generation test relies on the two sample events having different scopes,
 * because only one of them may survive the reset.
 */
import { describe, expect, it } from "vitest";
import type { GameEventDefinition } from "../../data/events";
import { createEventInstance, normalizeEventInstance } from "./instances";
import { normalizeAccountEventProgress, normalizeGameEventState, startNewEventGeneration } from "./state";

/**
 * Generation-scoped, so its queued instances, its active instance and its completions must vanish
 * when a new generation starts.
 */
const meeting: GameEventDefinition = {
  id: "meeting",
  occurrence: { scope: "generation", exclusiveGroup: "friends" },
  presentation: { priority: 7 },
  commands: [{ type: "wait.seconds", seconds: 1 }],
};
/**
 * Has no `occurrence`, so it shows the defaults: its instances get the scope "pet" and outlive a
 * generation.
 */
const parade: GameEventDefinition = { id: "parade", commands: [{ type: "event.complete" }] };

/**
 * The time 36 is "10" in base 36 and the random value 0 gives "0", hence the suffix "10-0" in the
 * ids expected below.
 */
const clock = { nowMs: 36, random: () => 0 };

describe("event instances", () => {
  it("take their rules from the definition and own a copy of its commands", () => {
    const instance = createEventInstance(meeting, { ...clock, locals: { friend: { name: "Pip" } } });
    expect(instance).toMatchObject({
      instanceId: "meeting:10-0",
      priority: 7,
      status: "pending",
      occurrenceScope: "generation",
      exclusiveGroup: "friends",
      locals: { friend: { name: "Pip" } },
    });
    expect(instance.commandSnapshot).toEqual(meeting.commands);
    // `toEqual` would also pass for a shared object, so identity is checked separately: a running
    // event must not change when its definition does.
    expect(instance.commandSnapshot[0]).not.toBe(meeting.commands[0]);
  });

  // No `random` is passed, so only the default random part can keep the two ids apart.
  it("created in the same millisecond have different ids", () => {
    const first = createEventInstance(parade, { nowMs: 5 });
    expect(createEventInstance(parade, { nowMs: 5 }).instanceId).not.toBe(first.instanceId);
  });

  it("survive a save and load unchanged", () => {
    // Stopped in the middle of a loop while waiting for a choice, so the nested stack frame, the
    // wait's extra data and the applied effects must all come through.
    const running = {
      ...createEventInstance(meeting, clock),
      status: "running",
      stack: [
        {
          commands: meeting.commands,
          index: 1,
          kind: "loop",
          iteration: 1,
          maxIterations: 3,
          condition: true,
          eventId: null,
        },
      ],
      waitMode: { type: "choice", choiceId: "answer", presentationState: { timer: 2 } },
      appliedEffects: ["meeting:10-0:pay"],
    };
    expect(normalizeEventInstance(JSON.parse(JSON.stringify(running)))).toEqual(running);
  });
});

describe("the event state", () => {
  it("starts fresh when nothing is stored", () => {
    const state = normalizeGameEventState(undefined, clock);
    expect(state).toMatchObject({
      schemaVersion: 1,
      generationId: "generation-10-0",
      generationStartedAt: 36,
    });
    expect(state.lastClockMinute).toBeNull();
  });

  // A bare 2 becomes `{ runs: 2 }`, the text "3" becomes 3 and null counts as 0 runs. Of the three
  // pending entries only the one with an `eventId` stays, and its unknown status turns into
  // "pending".
  it("drops invalid instances and reads legacy run counts", () => {
    const state = normalizeGameEventState({
      completions: { pet: { parade: 2, fair: { runs: "3", dayKey: 5 }, broken: null } },
      pendingInstances: [
        { instanceId: "lost" },
        { instanceId: "a", eventId: "parade", status: "unheard" },
        4,
      ],
      counters: { "care.fed": 4, odd: "x" },
    });
    expect(state.completions.pet).toMatchObject({
      parade: { runs: 2 },
      fair: { runs: 3, dayKey: "5" },
      broken: { runs: 0 },
    });
    expect(state.pendingInstances).toMatchObject([
      { eventId: "parade", status: "pending", occurrenceScope: "pet" },
    ]);
    expect(state.counters).toEqual({ "care.fed": 4, odd: 0 });
  });

  // On an ordinary object, `["constructor"]` would find the inherited function and look like a
  // stored completion. The state is normalized twice because a reloaded map must stay free of
  // inherited keys too.
  it("does not mistake an inherited property for a completion", () => {
    const state = normalizeGameEventState(normalizeGameEventState({}));
    expect(state.completions.pet["constructor"]).toBeUndefined();
  });

  it("resets only generation-scoped data for a new generation", () => {
    const old = normalizeGameEventState({
      generationId: "generation-old",
      generationAgeSeconds: 50,
      lifetimeSeconds: 90,
      completions: { generation: { meeting: 1 }, pet: { parade: 1 } },
      activationStates: { parade: true },
      pendingInstances: [createEventInstance(meeting), createEventInstance(parade)],
      activeInstance: createEventInstance(meeting),
    });
    const next = startNewEventGeneration(old, clock);
    expect(next).toMatchObject({
      generationId: "generation-10-0",
      generationStartedAt: 36,
      generationAgeSeconds: 0,
      lifetimeSeconds: 90,
      activationStates: {},
      activeInstance: null,
    });
    expect(next.completions).toMatchObject({ generation: {}, pet: { parade: { runs: 1 } } });
    // `toMatchObject` accepts extra keys, so the empty map above would match even if `meeting`
    // were still there. This exact comparison proves that it is gone.
    expect(next.completions.generation).toEqual({});
    expect(next.pendingInstances.map((instance) => instance.eventId)).toEqual(["parade"]);
    // The old state must stay as it was: the reset returns a new object.
    expect(old.generationAgeSeconds).toBe(50);
  });
});

// "sum" is not a known policy and becomes "latest", while "max" is kept. Empty and repeated effect
// keys are dropped, 7 becomes text, and a list in place of the records map gives an empty map.
it("merges account variables by the latest value when the policy is unknown", () => {
  const progress = normalizeAccountEventProgress({
    variablePolicies: { coins: "sum", best: "max" },
    appliedEffects: ["a", "", "a", 7],
    records: ["no record"],
  });
  expect(progress.variablePolicies).toEqual({ coins: "latest", best: "max" });
  expect(progress.appliedEffects).toEqual(["a", "7"]);
  expect(progress.records).toEqual({});
});
