/*
 * Brings a pet in line with the server's answer to its queued entries. Both receipt functions
 * first take the settled and rejected ids off the queue, then apply the server's values unless
 * projection is off, and finally raise the sequence and clear the sync flag if there is room. Care
 * fields need extra caution, because the server's state may lag behind the pet: a field is left
 * alone while a pending action touches it or a settled action accounts for the difference.
 * Progression counters are taken over directly, and the receipt's time also sets the pet's clock
 * offset.
 */
import type { Pet } from "../../data/pet";
import type { PetFields, ServerProgression } from "../../data/pet-fields";
import type { CareAction, CareActionType, QueueEntry } from "../../data/queues";
import { finiteOr, toInteger } from "../../shared/numbers";
import { copyData, isRecord } from "../../shared/records";
import { uniqueStrings } from "../../shared/stored-values";
import { assignStoredFields } from "../saving/stored-fields";
import { CARE_CONTRACT_VERSION } from "./care-queue";
import { COMPETITIVE_VERSION, readProgressionCounters } from "./progression-counters";
import { QUEUE_LIMIT } from "./server-queue";

interface ReceiptOptions {
  /** Pass false if the pet has changed since the save; the receipt then only updates the queue. */
  applyProjection?: boolean;
}

const CALL_FIELDS = ["isCalling", "_callTimer", "_callReasons", "_callTimers", "_callCooldowns"] as const;
/**
 * Shared by finished training and play levels, which protect the same fields while pending.
 */
const TRAINED_FIELDS = [
  ...CALL_FIELDS,
  "strength",
  "careScore",
  "isSick",
  "_healthTimer",
  "_sickTimer",
  "_neglectTimer",
] as const;

/**
 * The fields that each action type changes. The server's values for them are ignored while such an action is
 * pending.
 */
export const careActionFields: Record<CareActionType, readonly (keyof PetFields)[]> = {
  "feed-meat": [
    ...CALL_FIELDS,
    "hunger",
    "weight",
    "careScore",
    "overfeedCount",
    "isSick",
    "_sickTimer",
    "_heartDropTimer",
    "_heartDropTimers",
    "zurgoHungerEmptySeconds",
    "zurgoStrengthEmptySeconds",
    "_zurgoExtraMeatCount",
    "_healthTimer",
    "_neglectTimer",
  ],
  "feed-protein": [
    ...CALL_FIELDS,
    "strength",
    "weight",
    "careScore",
    "proteinOverdose",
    "zurgoHealDoseProgress",
    "_heartDropTimer",
    "_heartDropTimers",
    "_proteinCount",
    "_zurgoExtraMeatCount",
    "_healthTimer",
    "_neglectTimer",
  ],
  clean: [
    ...CALL_FIELDS,
    "poopCount",
    "poopPositions",
    "careScore",
    "isSick",
    "injuryCount",
    "_healthTimer",
    "_neglectTimer",
  ],
  heal: [
    ...CALL_FIELDS,
    "isSick",
    "injuryCount",
    "careScore",
    "zurgoHealDoseProgress",
    "_healthTimer",
    "_sickTimer",
    "_neglectTimer",
  ],
  "set-lights": [
    "isSleeping",
    "lightsOn",
    "_sleepAuthorityVersion",
    "_sleepKind",
    "_sleepPendingTimer",
    "wakeUpTimer",
  ],
  "wake-for-action": [
    "isSleeping",
    "lightsOn",
    "careScore",
    "wakeUpTimer",
    "_sleepAuthorityVersion",
    "_sleepKind",
    "_sleepEnergyWakeLock",
    "_sleepDebt",
    "_wakeOnPlayerReturn",
    "_returnWakeAnimationTimer",
    "_returnWakeAnimationWoke",
    "_sleepPendingTimer",
    "_sleepPendingManualOverride",
    "_manualSleepOverride",
    "_sleepBalloonTimer",
  ],
  "training-completed": TRAINED_FIELDS,
  "play-level": TRAINED_FIELDS,
};

/** One field's value as recorded by an accepted action, on the server, and on the local pet. */
interface FieldValues {
  /**
   * Undefined if the action's payload has no entry of the field's name; the numeric checks then
   * fail and the server's value is taken.
   */
  recorded: unknown;
  server: unknown;
  local: unknown;
  /**
   * The whole payload, for checks that depend on another entry, such as `curedSickness` for
   * `isSick`.
   */
  payload: CareAction["payload"];
}
/**
 * True means that the local value stays and the server's is ignored.
 */
type Coverage = (values: FieldValues) => boolean;

/**
 * For actions that push a value up. With 3 recorded, 2 on the server and 3 locally, the server has
 * not caught up and 3 stays. If the local value has since dropped to 1, the check fails and the
 * server's 2 is used.
 */
const isRaised: Coverage = ({ recorded, server, local }) =>
  number(server) <= number(recorded) && number(local) >= number(recorded);
/**
 * The mirror image, for values that an action brings down: with 1 recorded, 2 on the server and 1
 * locally, the local 1 stays.
 */
const isLowered: Coverage = ({ recorded, server, local }) =>
  number(server) >= number(recorded) && number(local) <= number(recorded);

/** Checks for whether an accepted action explains a lagging server value, in which case the local value is kept. */
const COVERED_FIELDS: Partial<Record<CareActionType, ReadonlyMap<string, Coverage>>> = {
  "feed-meat": new Map([
    ["hunger", isRaised],
    ["weight", isRaised],
    ["careScore", isRaised],
  ]),
  "feed-protein": new Map([
    ["strength", isRaised],
    ["weight", isRaised],
    ["careScore", isRaised],
  ]),
  clean: new Map<string, Coverage>([
    [
      "poopCount",
      ({ recorded, server, local }) => number(local) <= number(recorded) && number(server) >= number(local),
    ],
    [
      "poopPositions",
      ({ server, local, payload }) =>
        number(payload.poopCount) > 0 && lengthOf(server) > 0 && lengthOf(local) === 0,
    ],
    ["careScore", isRaised],
  ]),
  heal: new Map<string, Coverage>([
    [
      "isSick",
      ({ server, local, payload }) => payload.curedSickness === true && server === true && local === false,
    ],
    ["injuryCount", isLowered],
    ["careScore", isRaised],
  ]),
};

/** Returns NaN for a non-number, so that every comparison with it is false. */
function number(value: unknown): number {
  return finiteOr(value, Number.NaN);
}

function lengthOf(value: unknown): number {
  return Array.isArray(value) ? value.length : 0;
}

/** Removes settled actions from the queue and applies the server's values, except where the pet is ahead. */
export function applyCareReceipt(
  pet: PetFields,
  receipt: unknown,
  { applyProjection = true }: ReceiptOptions = {},
): void {
  if (!isRecord(receipt)) return;
  // Duplicates are actions the server already had, so they count as settled and can protect local
  // values. Rejected ones are only removed.
  const settledIds = idsOf(receipt.acceptedActionIds, receipt.duplicateActionIds);
  // Must be collected before the next statement takes these actions off the queue, as their
  // payloads are needed for the projection.
  const settled = pet._pendingCareActions.filter(({ id }) => settledIds.has(id));
  pet._pendingCareActions = without(pet._pendingCareActions, settledIds, idsOf(receipt.rejectedActionIds));
  if (applyProjection && isRecord(receipt.state)) projectServerState(pet, receipt.state, settled);

  // A receipt that arrives late may carry a lower number; taking the maximum keeps new actions
  // from reusing a sequence.
  pet._careActionSequence = Math.max(pet._careActionSequence, toInteger(receipt.lastSequence));
  pet._careActionContractVersion = finiteOr(receipt.version, CARE_CONTRACT_VERSION);
  if (pet._pendingCareActions.length < QUEUE_LIMIT) pet._careSyncRequired = false;
}

function projectServerState(
  pet: PetFields,
  state: Record<string, unknown>,
  settled: readonly CareAction[],
): void {
  // Built from the queue after settled and rejected actions have left it, so only actions still
  // waiting for an answer block the server's values.
  const inFlight = new Set<string>(pet._pendingCareActions.flatMap(({ type }) => careActionFields[type]));
  const own: Partial<Record<string, unknown>> = { ...pet };
  // One settled action that explains the difference is enough. Types and fields without a check in
  // `COVERED_FIELDS` give undefined, which lets the server's value through.
  const isCovered = (field: string, server: unknown) =>
    settled.some(({ type, payload }) =>
      COVERED_FIELDS[type]?.get(field)?.({ recorded: payload[field], server, local: own[field], payload }),
    );
  const updates = Object.entries(state).filter(
    ([field, value]) => !inFlight.has(field) && !isCovered(field, value),
  );
  // Keys come from the receipt and may name something other than a stored field, hence
  // `assignStoredFields` rather than a plain `Object.assign`.
  assignStoredFields(pet, copyData(Object.fromEntries(updates)));
}

/** Removes settled events from the queue and applies the server's counters. */
export function applyProgressionReceipt(
  pet: Pet,
  receipt: unknown,
  { applyProjection = true }: ReceiptOptions = {},
): void {
  if (!isRecord(receipt)) return;
  // Runs even when projection is off, since the clock offset does not depend on whether the pet
  // has changed since the save.
  syncProgressionClock(pet, receipt.serverNow, pet.environment.now());
  pet._pendingProgressionEvents = without(
    pet._pendingProgressionEvents,
    idsOf(receipt.acceptedEventIds, receipt.duplicateEventIds, receipt.rejectedEventIds),
  );
  if (applyProjection) {
    // A plain assignment is enough here, because `readProgressionCounters` returns only known
    // counters with finite values.
    Object.assign(pet, readProgressionCounters(receipt.counters));
    applyServerProgressionCounters(pet, receipt);
  }
  pet._progressionEventSequence = Math.max(pet._progressionEventSequence, toInteger(receipt.lastSequence));
  if (pet._pendingProgressionEvents.length < QUEUE_LIMIT) pet._progressionSyncRequired = false;
}

/**
 * A receipt without a version counts as version 0 and leaves the server progression as it was.
 */
function applyServerProgressionCounters(pet: PetFields, receipt: Record<string, unknown>): void {
  const version = finiteOr(receipt.version, 0);
  if (version < COMPETITIVE_VERSION || !isRecord(receipt.competitiveCounters)) return;
  const old: ServerProgression = pet._serverProgression ?? {};
  // Spreading the old counters first keeps those that the receipt omits: old `battles` 5 and new
  // `wins` 2 give both. `updatedAt` likewise keeps its old value if the receipt has no time as
  // text.
  pet._serverProgression = {
    ...old,
    version,
    counters: { ...old.counters, ...readProgressionCounters(receipt.counters) },
    competitiveCounters: {
      ...old.competitiveCounters,
      ...readProgressionCounters(receipt.competitiveCounters),
    },
    lastSequence: Math.max(0, toInteger(old.lastSequence), toInteger(receipt.lastSequence)),
    ...(typeof receipt.serverNow === "string" ? { updatedAt: receipt.serverNow } : {}),
  };
}

/** Stores and returns the server clock's offset from the local one; returns null if either time is invalid. */
export function syncProgressionClock(
  pet: Pick<PetFields, "_progressionClockOffsetMs"> | null,
  serverNow: unknown,
  localNow: number,
): number | null {
  // Positive if the server is ahead: a server time 2500 ms after the local one gives 2500. An
  // unreadable date becomes NaN, and the pet's earlier offset then stays.
  const offset = Math.trunc(Date.parse(String(serverNow)) - localNow);
  if (Number.isNaN(offset)) return null;
  if (pet) pet._progressionClockOffsetMs = offset;
  return offset;
}

function idsOf(...lists: unknown[]): Set<string> {
  return new Set(lists.flatMap(uniqueStrings));
}

/**
 * Builds a new array and keeps the order of the remaining entries.
 */
function without<Entry extends QueueEntry>(queue: readonly Entry[], ...removed: Set<string>[]): Entry[] {
  return queue.filter(({ id }) => !removed.some((ids) => ids.has(id)));
}
