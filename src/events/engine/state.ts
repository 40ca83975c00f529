/*
 * Turns untrusted stored data into complete event state, for a single pet and for the account, and
 * resets a pet's state when a new generation begins. Each field is read through a helper that
 * replaces unusable values with a default, so callers can rely on every map and number being
 * present. The reset normalizes its input first and then overrides the generation-scoped parts,
 * which is why it accepts raw saves as well as live state.
 */
import type {
  AccountEventProgress,
  CompletionMap,
  EventCompletionRecord,
  GameEventState,
  StoryRecord,
  VariablePolicy,
} from "../../data/events";
import { finiteOr } from "../../shared/numbers";
import type { Random } from "../../shared/random";
import { bareRecord, copyData, isRecord, recordOrEmpty } from "../../shared/records";
import {
  booleanMap,
  dataMap,
  mapOf,
  nonNegative,
  numberMap,
  textOrNull,
  uniqueStrings,
} from "../../shared/stored-values";
import { normalizeEventInstance, normalizeEventInstances, timedSuffix } from "./instances";

/**
 * Also checked when a command changes an account variable, so a policy added here is accepted both
 * on load and at run time.
 */
export const VARIABLE_POLICIES: readonly VariablePolicy[] = ["latest", "max", "min", "union"];

/**
 * On load, `generationId` is used only if the save has no id of its own. For a new generation it
 * takes the place of the old id.
 */
export interface EventStateOptions {
  nowMs?: number;
  random?: Random;
  generationId?: string;
}

/** Normalizes a pet's saved event state, filling in defaults. */
export function normalizeGameEventState(state: unknown, options: EventStateOptions = {}): GameEventState {
  const stored = recordOrEmpty(state);
  const completions = recordOrEmpty(stored.completions);
  const switches = recordOrEmpty(stored.switches);
  const variables = recordOrEmpty(stored.variables);
  // Read once, so that a newly made id and the default start time come from the same moment.
  const nowMs = nonNegative(options.nowMs ?? Date.now());
  // An empty stored id counts as missing because of `||`. `lastClockMinute` stays null until a
  // minute has been seen; the scheduler then stores the first minute without emitting a signal, so
  // loading a fresh state does not look like a minute change.
  return {
    schemaVersion: 1,
    generationId:
      textOrNull(stored.generationId) || options.generationId || newGenerationId(nowMs, options.random),
    generationStartedAt: finiteOr(stored.generationStartedAt, nowMs),
    generationAgeSeconds: nonNegative(stored.generationAgeSeconds),
    lifetimeSeconds: nonNegative(stored.lifetimeSeconds),
    sleepDurationSeconds: nonNegative(stored.sleepDurationSeconds),
    completions: {
      session: normalizeCompletionRecords(completions.session),
      generation: normalizeCompletionRecords(completions.generation),
      pet: normalizeCompletionRecords(completions.pet),
      daily: normalizeCompletionRecords(completions.daily),
    },
    counters: numberMap(stored.counters),
    cooldowns: numberMap(stored.cooldowns),
    actionCooldowns: numberMap(stored.actionCooldowns),
    switches: {
      session: booleanMap(switches.session),
      generation: booleanMap(switches.generation),
      pet: booleanMap(switches.pet),
    },
    variables: {
      session: dataMap(variables.session),
      generation: dataMap(variables.generation),
      pet: dataMap(variables.pet),
    },
    activationStates: booleanMap(stored.activationStates),
    pendingInstances: normalizeEventInstances(stored.pendingInstances),
    activeInstance: normalizeEventInstance(stored.activeInstance),
    lastClockMinute: finiteOr(stored.lastClockMinute, null),
  };
}

/** Normalizes account event progress from the server or a save. */
export function normalizeAccountEventProgress(progress: unknown): AccountEventProgress {
  const stored = recordOrEmpty(progress);
  // An unknown merge policy falls back to "latest" instead of dropping the entry, so the variable
  // still has a policy when a later command changes it without naming one.
  return {
    schemaVersion: 1,
    completions: normalizeCompletionRecords(stored.completions),
    records: mapOf(stored.records, readStoryRecord),
    counters: numberMap(stored.counters),
    cooldowns: numberMap(stored.cooldowns),
    switches: booleanMap(stored.switches),
    variables: dataMap(stored.variables),
    variablePolicies: mapOf(
      stored.variablePolicies,
      (policy) => VARIABLE_POLICIES.find((known) => known === policy) ?? "latest",
    ),
    variableUpdatedAt: numberMap(stored.variableUpdatedAt),
    pendingInstances: normalizeEventInstances(stored.pendingInstances),
    appliedEffects: uniqueStrings(stored.appliedEffects),
  };
}

/** Resets generation-scoped state and keeps the rest. */
export function startNewEventGeneration(state: unknown, options: EventStateOptions = {}): GameEventState {
  const nowMs = nonNegative(options.nowMs ?? Date.now());
  // Passes the resolved time on, so that normalizing and resetting cannot see two different
  // clocks. An id generated here for a save without one is replaced below.
  const old = normalizeGameEventState(state, { ...options, nowMs });
  // Counters, cooldowns, lifetime and the session, pet and daily data carry over. The nested maps
  // are spread into new objects, so the old state keeps its generation data. Clearing
  // `activationStates` forgets which conditions were already true: one that still holds counts as
  // newly met and can trigger its event again in the new generation.
  return {
    ...old,
    generationId: options.generationId || newGenerationId(nowMs, options.random),
    generationStartedAt: nowMs,
    generationAgeSeconds: 0,
    sleepDurationSeconds: 0,
    completions: { ...old.completions, generation: bareRecord() },
    switches: { ...old.switches, generation: bareRecord() },
    variables: { ...old.variables, generation: bareRecord() },
    activationStates: bareRecord(),
    pendingInstances: old.pendingInstances.filter((instance) => instance.occurrenceScope !== "generation"),
    activeInstance: old.activeInstance?.occurrenceScope === "generation" ? null : old.activeInstance,
  };
}

/**
 * Shared by the pet's four completion scopes and the account, so legacy run counts are understood
 * in each of them.
 */
function normalizeCompletionRecords(records: unknown): CompletionMap {
  return mapOf(records, readCompletion);
}

/** Old saves hold the bare number of runs. */
function readCompletion(value: unknown): EventCompletionRecord {
  // A value that is not a record is taken as the run count: 2 is read as `{ runs: 2 }`, and the
  // other fields get their defaults.
  const stored = isRecord(value) ? value : { runs: value };
  return {
    runs: nonNegative(stored.runs),
    lastCompletedAt: nonNegative(stored.lastCompletedAt),
    generationId: textOrNull(stored.generationId),
    dayKey: textOrNull(stored.dayKey),
  };
}

/**
 * Anything that is not a record becomes an empty story record, and the copy keeps later changes
 * away from the data passed in.
 */
function readStoryRecord(value: unknown): StoryRecord {
  return copyData(recordOrEmpty(value));
}

/**
 * With time 36 and a random value of 0 this gives "generation-10-0". The random part separates
 * generations that start in the same millisecond.
 */
function newGenerationId(nowMs: number, random: Random | undefined): string {
  return `generation-${timedSuffix(nowMs, random)}`;
}
