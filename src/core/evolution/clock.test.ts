/*
 * Checks the evolution timer's label and readiness, the overlay of server counters on a pet, and
 * the countdown format. Times are measured from a fixed moment that is passed in, so the results
 * do not depend on the real clock.
 */
import { describe, expect, it } from "vitest";
import type { RequirementState } from "../../data/evolution";
import {
  formatCountdown,
  getEvolutionTimerLabel,
  getRequirementState,
  isEvolutionReady,
  remainingEvolutionSeconds,
} from "./clock";

const NOW = Date.UTC(2026, 3, 15, 12);

/**
 * The pet's name differs from the species' in case and by a trailing space, so the cases also rely
 * on lookup by trimmed key. `changes` comes last and replaces whole fields, including the server
 * identity.
 */
function waitingFor(seconds: number, changes: RequirementState = {}): RequirementState {
  const species = {
    name: "Brindle",
    stage: 3,
    nextEvolutions: [{ name: "Slouch", requirements: { careMistakes: 0 } }],
  };
  const evolutionReadyAt = new Date(NOW + seconds * 1000).toISOString();
  return {
    name: "brindle ",
    ombrixData: [species],
    _serverCompetitiveIdentity: { verified: true, evolutionReadyAt },
    ...changes,
  };
}

describe("the evolution clock", () => {
  // Partial units round up: 60.2 s becomes 61 s, or "1M 01S", and a cooldown of 90 s becomes 2
  // minutes. One care mistake breaks the route's requirement of 0, and a cooldown that ended 1 ms
  // ago no longer counts.
  it.each<{ pet: RequirementState; label: string; ready?: boolean }>([
    { pet: waitingFor(3 * 3600 + 5 * 60), label: "IN 3H 05M" },
    { pet: waitingFor(60.2), label: "IN 1M 01S" },
    { pet: waitingFor(42), label: "IN 42S" },
    { pet: waitingFor(-1), label: "READY", ready: true },
    { pet: waitingFor(-1, { careMistakes: 1 }), label: "WAITING FOR REQUIREMENTS" },
    { pet: waitingFor(-1, { _evolutionWaitReason: "requirements" }), label: "WAITING FOR REQUIREMENTS" },
    { pet: waitingFor(-1, { _evolutionParkedUntilMs: NOW + 90_000 }), label: "RETRY 00:02" },
    { pet: waitingFor(-1, { _evolutionParkedUntilMs: NOW - 1 }), label: "READY", ready: true },
    { pet: waitingFor(9, { _serverCompetitiveIdentity: { verified: false } }), label: "WAITING FOR SERVER" },
    { pet: waitingFor(9, { name: "Unknown", timeToEvolve: 0 }), label: "" },
  ])("shows '$label'", ({ pet, label, ready = false }) => {
    expect(getEvolutionTimerLabel(pet, NOW)).toBe(label);
    expect(isEvolutionReady(pet, NOW)).toBe(ready);
  });

  it("rounds up to whole seconds, and returns null without a server time", () => {
    expect(remainingEvolutionSeconds(waitingFor(60.2), NOW)).toBe(61);
    expect(remainingEvolutionSeconds(waitingFor(-5), NOW)).toBe(0);
    expect(remainingEvolutionSeconds({}, NOW)).toBeNull();
  });
});

describe("the requirement state", () => {
  const pet = { trainingCount: 3, _effortTrainingCounter: 1, careMistakes: 2 };
  // `hunger` is absent from the expected state, so only the two training counters may be taken
  // over.
  const competitiveCounters = { trainingCount: 9, effortTrainingCounter: 2, hunger: 4 };

  it("uses the server's counters where present", () => {
    const authorized = {
      ...pet,
      requiresServerEvolutionAuthorization: true,
      _serverProgression: { version: 4, competitiveCounters },
    };
    // `careMistakes` stays at the pet's own 2, since the server sent no value for it.
    expect(getRequirementState(authorized)).toEqual({
      ...authorized,
      trainingCount: 9,
      _effortTrainingCounter: 2,
    });
  });

  // Each case breaks one condition and keeps the other: version 2 is not among the accepted
  // versions, and the second pet has neither the flag nor a verified identity.
  it.each([
    { of: "an older progression version", requires: true, version: 2 },
    { of: "a pet without server authorisation", requires: false, version: 4 },
  ])("ignores the server's counters for $of", ({ requires, version }) => {
    const own = {
      ...pet,
      requiresServerEvolutionAuthorization: requires,
      _serverProgression: { version, competitiveCounters },
    };
    expect(getRequirementState(own)).toEqual(own);
  });
});

// At exactly 3600 s the hours appear; below that they are cut off.
it.each([
  [58.2, "00:59"],
  [3600, "01:00:00"],
  [86_401, "1 Day 00:00:01"],
  [172_800, "2 Days 00:00:00"],
])("formats %d s as %s", (seconds, text) => {
  expect(formatCountdown(seconds)).toBe(text);
});
