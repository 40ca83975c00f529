/*
 * Builds event instances from definitions and restores them from saved data. Both routes end in
 * rebuildInstance, which writes every field anew, so a fresh instance and a loaded one have the
 * same shape and the same defaults. Unknown fields are dropped on the way, and invalid values are
 * replaced instead of raising an error. The commands are stored in the instance itself, so a
 * restored event can go on from its own list.
 */
import type {
  EventCommand,
  EventCondition,
  EventFrame,
  EventInstanceStatus,
  EventMode,
  EventScope,
  EventWait,
  GameEventDefinition,
  GameEventInstance,
} from "../../data/events";
import { clamp, numberOrZero } from "../../shared/numbers";
import type { Random } from "../../shared/random";
import { copyData, isRecord } from "../../shared/records";
import {
  dataMap,
  listOf,
  nonNegative,
  textOrNull,
  trimmedText,
  uniqueStrings,
} from "../../shared/stored-values";

/**
 * Also the list of accepted values when an instance is rebuilt; a scope outside it becomes "pet".
 */
export const OCCURRENCE_SCOPES: readonly EventScope[] = [
  "session",
  "generation",
  "pet",
  "account",
  "daily",
  "unlimited",
];

/**
 * A stored status outside this list is read as "pending".
 */
const INSTANCE_STATUSES: readonly EventInstanceStatus[] = [
  "pending",
  "running",
  "completed",
  "cancelled",
  "error",
];

export interface EventInstanceOptions {
  /**
   * Sets createdAt and the time part of a generated id; the current time is the default.
   */
  nowMs?: number;
  /**
   * Used only when both the random suffix and the time have to be generated, that is, without
   * instanceSuffix.
   */
  random?: Random;
  instanceId?: string;
  /** Replaces the time and random suffix of the instance id. */
  instanceSuffix?: string;
  subjectPetId?: string | number | null;
  /**
   * Takes precedence over the definition's priority, even when it is 0.
   */
  priority?: number;
  mode?: EventMode;
  locals?: Record<string, unknown>;
  expiresAt?: number | null;
  availableAt?: number | null;
  returnScreen?: string | null;
}

export function createEventInstance(
  definition: GameEventDefinition,
  options: EventInstanceOptions = {},
): GameEventInstance {
  // The id becomes part of the instance id, and normalizeEventInstance would refuse a saved
  // instance without one.
  if (!definition.id) throw new TypeError("Cannot create an event instance without an event id");
  const createdAt = nonNegative(options.nowMs ?? Date.now());
  const suffix = options.instanceSuffix ?? timedSuffix(createdAt, options.random);
  // The options come first so that the entries after them win; those that an option may override
  // fall back with ?? themselves.
  return rebuildInstance({
    ...options,
    instanceId: options.instanceId ?? `${definition.id}:${suffix}`,
    eventId: definition.id,
    eventVersion: definition.version,
    createdAt,
    priority: options.priority ?? definition.presentation?.priority,
    occurrenceScope: definition.occurrence?.scope,
    commandSnapshot: definition.commands,
    exclusiveGroup: definition.occurrence?.exclusiveGroup,
  });
}

/** Normalizes a saved or received instance; null if it lacks an instance id or event id. */
export function normalizeEventInstance(record: unknown): GameEventInstance | null {
  // The trimmed text serves only as a test for blank ids; the ids themselves are kept as stored.
  const isNamed = isRecord(record) && trimmedText(record.instanceId) && trimmedText(record.eventId);
  return isNamed ? rebuildInstance(record) : null;
}

export function normalizeEventInstances(records: unknown): GameEventInstance[] {
  // Unusable records are left out, so the result can be shorter than the input.
  return listOf(records, normalizeEventInstance).filter((instance) => instance !== null);
}

/** The time and a random number in base 36, so that ids created in the same millisecond differ. */
export function timedSuffix(nowMs: number, random: Random = Math.random): string {
  // The upper bound keeps the draw below 0xffffffff even if the source returns 1. With a time of
  // 1,000,000 and a random number of 0.5, the draw is 2,147,483,647 and the suffix "lfls-zik0zj".
  const draw = Math.trunc(clamp(random(), 0, 0.999999999) * 0xffffffff);
  return `${Math.trunc(nowMs).toString(36)}-${draw.toString(36)}`;
}

/**
 * Expects both ids to have been checked by the caller, since String would turn a missing one into
 * the text "undefined".
 */
function rebuildInstance(record: Record<string, unknown>): GameEventInstance {
  return {
    instanceId: String(record.instanceId),
    eventId: String(record.eventId),
    eventVersion: Math.max(1, numberOrZero(record.eventVersion)),
    subjectPetId:
      typeof record.subjectPetId === "number" ? record.subjectPetId : textOrNull(record.subjectPetId),
    createdAt: nonNegative(record.createdAt),
    priority: numberOrZero(record.priority),
    status: INSTANCE_STATUSES.find((status) => status === record.status) ?? "pending",
    mode: record.mode === "replay" ? "replay" : "canonical",
    occurrenceScope: OCCURRENCE_SCOPES.find((scope) => scope === record.occurrenceScope) ?? "pet",
    commandIndex: nonNegative(record.commandIndex),
    stack: listOf(record.stack, rebuildFrame),
    locals: dataMap(record.locals),
    waitMode: isWait(record.waitMode) ? copyData(record.waitMode) : null,
    choices: dataMap(record.choices),
    appliedEffects: uniqueStrings(record.appliedEffects),
    commandSnapshot: listOf(record.commandSnapshot, copyCommand),
    exclusiveGroup: textOrNull(record.exclusiveGroup),
    expiresAt: timestampOrNull(record.expiresAt),
    availableAt: timestampOrNull(record.availableAt),
    returnScreen: textOrNull(record.returnScreen),
    error: textOrNull(record.error),
  };
}

/**
 * A frame that is not an object becomes an empty block, which the interpreter simply pops, so the
 * frames around it keep their positions.
 */
function rebuildFrame(value: unknown): EventFrame {
  const frame = isRecord(value) ? value : {};
  return {
    commands: listOf(frame.commands, copyCommand),
    index: nonNegative(frame.index),
    kind: textOrNull(frame.kind) ?? "block",
    iteration: nonNegative(frame.iteration),
    maxIterations: nonNegative(frame.maxIterations),
    condition: copyCondition(frame.condition),
    eventId: textOrNull(frame.eventId),
  };
}

/** An invalid command is kept with an empty type, so indexes stay valid and running it fails the event. */
function copyCommand(value: unknown): EventCommand {
  const command = isRecord(value) ? copyData(value) : {};
  return { ...command, type: textOrNull(command.type) ?? "" };
}

/** An invalid condition becomes false. */
function copyCondition(value: unknown): EventCondition {
  if (isRecord(value)) return copyData(value);
  // Null stays apart from false because it means that there is no condition. Values such as 1 or
  // "yes" are not accepted as true.
  return value === null || value === undefined ? null : value === true;
}

function isWait(value: unknown): value is EventWait {
  // Checks the type alone; whoever resumes the wait has to check its other fields.
  return isRecord(value) && typeof value.type === "string";
}

/**
 * Keeps a missing time as null, so that it is not mistaken for the timestamp 0.
 */
function timestampOrNull(value: unknown): number | null {
  return value === null || value === undefined ? null : nonNegative(value);
}
