import type { Pet } from "../../data/pet";
import type { PetFields, ServerProgression } from "../../data/pet-fields";
import type { CareAction, CareActionType, QueueEntry } from "../../data/queues";
import { finiteOr, wholePart } from "../../shared/numbers";
import { copyData, isRecord } from "../../shared/records";
import { distinctTexts } from "../../shared/stored-values";
import { carryFields } from "../saving/stored-fields";
import { CARE_CONTRACT_VERSION } from "./care-queue";
import { readProgressionCounters } from "./progression-counters";
import { QUEUE_LIMIT } from "./server-queue";

interface ReceiptOptions {
  /** False when the creature has lived on since the save: the receipt then only settles the queue. */
  applyProjection?: boolean;
}

const CALL_FIELDS = ["isCalling", "_callTimer", "_callReasons", "_callTimers", "_callCooldowns"] as const;
const TRAINED_FIELDS = [
  ...CALL_FIELDS,
  "strength",
  "careScore",
  "isSick",
  "_healthTimer",
  "_sickTimer",
  "_neglectTimer",
] as const;

/** What the server cannot know yet while an action of this type waits for it. */
export const FIELDS_IN_FLIGHT: Record<CareActionType, readonly (keyof PetFields)[]> = {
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

/** What an accepted action recorded of a field, against the server's value and the creature's own. */
interface Measured {
  recorded: unknown;
  server: unknown;
  local: unknown;
  payload: CareAction["payload"];
}
type Coverage = (measured: Measured) => boolean;

const isRaised: Coverage = ({ recorded, server, local }) =>
  number(server) <= number(recorded) && number(local) >= number(recorded);
const isLowered: Coverage = ({ recorded, server, local }) =>
  number(server) >= number(recorded) && number(local) <= number(recorded);

/** When an accepted action already explains why the server's value lags behind. */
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

/** No comparison with something that is no number holds. */
function number(value: unknown): number {
  return finiteOr(value, Number.NaN);
}

function lengthOf(value: unknown): number {
  return Array.isArray(value) ? value.length : 0;
}

/** Takes settled actions out of the queue and the server's values over, unless the creature is ahead of them. */
export function applyCareReceipt(
  pet: PetFields,
  receipt: unknown,
  { applyProjection = true }: ReceiptOptions = {},
): void {
  if (!isRecord(receipt)) return;
  const settledIds = idsOf(receipt.acceptedActionIds, receipt.duplicateActionIds);
  const settled = pet._pendingCareActions.filter(({ id }) => settledIds.has(id));
  pet._pendingCareActions = without(pet._pendingCareActions, settledIds, idsOf(receipt.rejectedActionIds));
  if (applyProjection && isRecord(receipt.state)) projectServerState(pet, receipt.state, settled);

  pet._careActionSequence = Math.max(pet._careActionSequence, wholePart(receipt.lastSequence));
  pet._careActionContractVersion = finiteOr(receipt.version, CARE_CONTRACT_VERSION);
  if (pet._pendingCareActions.length < QUEUE_LIMIT) pet._careSyncRequired = false;
}

function projectServerState(
  pet: PetFields,
  state: Record<string, unknown>,
  settled: readonly CareAction[],
): void {
  const inFlight = new Set<string>(pet._pendingCareActions.flatMap(({ type }) => FIELDS_IN_FLIGHT[type]));
  const own: Partial<Record<string, unknown>> = { ...pet };
  const isCovered = (field: string, server: unknown) =>
    settled.some(({ type, payload }) =>
      COVERED_FIELDS[type]?.get(field)?.({ recorded: payload[field], server, local: own[field], payload }),
    );
  const news = Object.entries(state).filter(
    ([field, value]) => !inFlight.has(field) && !isCovered(field, value),
  );
  carryFields(pet, copyData(Object.fromEntries(news)));
}

/** From this version on receipts count what competitions go by, too. */
const COMPETITIVE_VERSION = 3;

/** Takes settled events out of the queue and the server's counters over. */
export function applyProgressionReceipt(
  pet: Pet,
  receipt: unknown,
  { applyProjection = true }: ReceiptOptions = {},
): void {
  if (!isRecord(receipt)) return;
  syncProgressionClock(pet, receipt.serverNow, pet.environment.now());
  pet._pendingProgressionEvents = without(
    pet._pendingProgressionEvents,
    idsOf(receipt.acceptedEventIds, receipt.duplicateEventIds, receipt.rejectedEventIds),
  );
  if (applyProjection) {
    Object.assign(pet, readProgressionCounters(receipt.counters));
    keepServerProgression(pet, receipt);
  }
  pet._progressionEventSequence = Math.max(pet._progressionEventSequence, wholePart(receipt.lastSequence));
  if (pet._pendingProgressionEvents.length < QUEUE_LIMIT) pet._progressionSyncRequired = false;
}

function keepServerProgression(pet: PetFields, receipt: Record<string, unknown>): void {
  const version = finiteOr(receipt.version, 0);
  if (version < COMPETITIVE_VERSION || !isRecord(receipt.competitiveCounters)) return;
  const old: ServerProgression = pet._serverProgression ?? {};
  pet._serverProgression = {
    ...old,
    version,
    counters: { ...old.counters, ...readProgressionCounters(receipt.counters) },
    competitiveCounters: {
      ...old.competitiveCounters,
      ...readProgressionCounters(receipt.competitiveCounters),
    },
    lastSequence: Math.max(0, wholePart(old.lastSequence), wholePart(receipt.lastSequence)),
    ...(typeof receipt.serverNow === "string" ? { updatedAt: receipt.serverNow } : {}),
  };
}

/** Learns how far the server's clock is ahead of this one; null when either time cannot be read. */
export function syncProgressionClock(
  pet: Pick<PetFields, "_progressionClockOffsetMs"> | null,
  serverNow: unknown,
  localNow: number,
): number | null {
  const offset = Math.trunc(Date.parse(String(serverNow)) - localNow);
  if (Number.isNaN(offset)) return null;
  if (pet) pet._progressionClockOffsetMs = offset;
  return offset;
}

function idsOf(...lists: unknown[]): Set<string> {
  return new Set(lists.flatMap(distinctTexts));
}

function without<Entry extends QueueEntry>(queue: readonly Entry[], ...removed: Set<string>[]): Entry[] {
  return queue.filter(({ id }) => !removed.some((ids) => ids.has(id)));
}
