import type { Pet } from "../../data/pet";
import type { PetFields, ServerAndEventFields } from "../../data/pet-fields";
import type { CareAction, CareActionPreview, CareActionType } from "../../data/queues";
import type { GameSignal, SignalMeta, SignalPayload } from "../../data/signals";
import { clamp, finiteOr, toInteger } from "../../shared/numbers";
import { type Random, randomFromKey } from "../../shared/random";
import { copyData } from "../../shared/records";
import { QUEUE_LIMIT, readQueue, serverNow } from "./server-queue";

const CARE_ACTION_TYPES: readonly CareActionType[] = [
  "feed-meat",
  "feed-protein",
  "clean",
  "heal",
  "wake-for-action",
  "set-lights",
  "training-completed",
  "play-level",
];

const TRAINING_RESULTS = ["success", "partial", "failure"];

/** Version of the care-action protocol between page and server. */
export const CARE_CONTRACT_VERSION = 1;

type CareRecord = Pick<CareAction, "type" | "payload">;

/** Maps each signal to its care action, or to null if it is not one. */
const CARE_RECORDS: Partial<Record<GameSignal, (signal: SignalPayload, pet: Pet) => CareRecord | null>> = {
  "sleep.ended": ({ reason }) =>
    reason === "player_action" ? { type: "wake-for-action", payload: { reason } } : null,
  "care.fed": (signal, pet) => ({
    type: String(signal.foodType).toLowerCase() === "protein" ? "feed-protein" : "feed-meat",
    payload: buildPayload(signal, pet, [
      "hunger",
      "strength",
      "weight",
      "careScore",
      "overfeedCount",
      "injuryCount",
    ]),
  }),
  "care.cleaned": (signal, pet) => ({
    type: "clean",
    payload: {
      ...buildPayload(signal, pet, ["poopCount", "careScore", "injuryCount"]),
      poopPositions: copyData(pet.poopPositions),
    },
  }),
  "care.healed": (signal, pet) => ({
    type: "heal",
    payload: buildPayload(signal, pet, ["isSick", "injuryCount", "careScore"]),
  }),
  "training.completed": ({ success, difficulty, result }) => ({
    type: "training-completed",
    payload: {
      success: Boolean(success),
      difficulty: clamp(toInteger(difficulty), 0, 2),
      result: TRAINING_RESULTS.find((known) => known === String(result).trim().toLowerCase()) ?? "",
    },
  }),
  "play.level": ({ success, level, special }) =>
    success === true
      ? {
          type: "play-level",
          payload: {
            success,
            level: clamp(Math.trunc(finiteOr(level, 1)), 1, 99),
            special: special === true,
          },
        }
      : null,
  "lights.changed": ({ reason, lightsOn }) =>
    reason === "sleep_menu" || reason === "player_action"
      ? { type: "set-lights", payload: { lightsOn: lightsOn !== false } }
      : null,
};

/** Builds a payload from the signal's numbers and booleans, overlaid with the pet's values after the action. */
function buildPayload(
  signal: SignalPayload,
  pet: Pet,
  fields: readonly (keyof PetFields)[],
): Record<string, unknown> {
  const own = fields.map((field) => [field, pet[field]] as const);
  const values = [...Object.entries(signal), ...own].map(
    ([key, value]) => [key, typeof value === "boolean" ? value : finiteOr(value, null)] as const,
  );
  return Object.fromEntries(values.filter(([, value]) => value !== null));
}

export function normalizePendingCareActions(stored: unknown): CareAction[] {
  return readQueue(stored, CARE_ACTION_TYPES);
}

/** Whether another action fits while leaving `reserve` slots free. */
export function hasCareQueueRoom(pet: ServerAndEventFields, { reserve = 0 } = {}): boolean {
  return pet._pendingCareActions.length < QUEUE_LIMIT - reserve;
}

/** Returns the id, sequence and time that this signal's action will get, or null if it is not a care action. */
export function previewCareAction(
  pet: Pet,
  signal: GameSignal,
  payload: SignalPayload = {},
): CareActionPreview | null {
  const record = CARE_RECORDS[signal]?.(payload, pet);
  return record ? nextCareAction(pet, record.type) : null;
}

function nextCareAction(pet: Pet, type: CareActionType): CareActionPreview {
  return {
    id: pet.environment.createId(),
    sequence: pet._careActionSequence + 1,
    type,
    occurredAt: serverNow(pet),
  };
}

/** A random source seeded by pet and action, so that the outcome can be recomputed from the queued action. */
export function careActionRandom(pet: Pet, preview: CareActionPreview | null): Random {
  if (!preview) return pet.environment.random;
  const petId = pet.id ?? pet.cloudPetId ?? "pet";
  const number = Number(petId);
  return randomFromKey(Number.isFinite(number) ? Math.trunc(number) : petId, preview.id, preview.sequence);
}

/** Queues a care action for the server. Returns null if the signal is not one, or the queue is full. */
export function recordCareAction(
  pet: Pet,
  signal: GameSignal,
  payload: SignalPayload = {},
  meta: SignalMeta = {},
): CareAction | null {
  const record = CARE_RECORDS[signal]?.(payload, pet);
  if (!record) return null;
  if (!hasCareQueueRoom(pet)) {
    pet._careSyncRequired = true;
    return null;
  }
  const expected = meta.careAction ?? nextCareAction(pet, record.type);
  const action: CareAction = {
    ...expected,
    sequence: Math.max(expected.sequence, pet._careActionSequence + 1),
    payload: record.payload,
  };
  pet._pendingCareActions.push(action);
  pet._careActionSequence = action.sequence;
  pet._careActionContractVersion = CARE_CONTRACT_VERSION;
  pet._needsSave = true;
  return action;
}
