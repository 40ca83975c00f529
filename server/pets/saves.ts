import type { StoredRecord } from "../../src/core/saving/save-record";
import type { EconomyRecord } from "../../src/data/economy";
import type { CareReceipt, ProgressionReceipt } from "../../src/data/queues";
import { trimmedKey } from "../../src/shared/names";
import { toInteger } from "../../src/shared/numbers";
import { nonNegative, trimmedText } from "../../src/shared/stored-values";
import type { Economies } from "../economy/economies";
import { staleStateError } from "../errors";
import type { DeviceControl } from "./devices";
import type { Identities } from "./identities";
import type { Identity, PetResponse, Pets, SaveMark, StoredPet } from "./pets";
import {
  holdsEntries,
  newestEntries,
  rememberCare,
  settleCareActions,
  settleProgressionEvents,
} from "./receipts";

export interface SaveRequest {
  accountId: number;
  deviceId: string;
  petId: number;
  state: StoredRecord;
  /** The state is the egg of a new generation. */
  rebirth: boolean;
}

export interface SaveResponse extends PetResponse {
  economy: EconomyRecord;
  careReceipt: CareReceipt;
  progressionReceipt: ProgressionReceipt;
}

export interface SaveDeps {
  pets: Pets;
  economies: Economies;
  devices: DeviceControl;
  identities: Identities;
  now(): number;
}

export type Save = ReturnType<typeof createSave>;

/** Stores a client's save, except for the server-owned fields. */
export function createSave({ pets, economies, devices, identities, now }: SaveDeps) {
  return function save({ accountId, deviceId, petId, state, rebirth }: SaveRequest): SaveResponse {
    devices.check(accountId, deviceId);
    const pet = pets.find(accountId, petId);
    const lastSave = markOf(state, deviceId);
    assertNotStale(pet, { state, rebirth }, lastSave);
    const identity = identityAfter(pet, state, rebirth);

    const { settledCare, eventSequence } = pet.authority;
    const careReceipt = settleCareActions(state, pet.authority);
    const progressionReceipt = settleProgressionEvents(state, eventSequence, now());
    const economy = economies.applyPetEnergy(accountId, state);
    const response = pets.write(pet, state, economy, {
      identity,
      life: (pet.authority.life ?? 0) + (rebirth ? 1 : 0),
      nextEvolutionAt: identity === pet.authority.identity ? pet.authority.nextEvolutionAt : 0,
      careSequence: careReceipt.lastSequence,
      settledCare: rememberCare(settledCare, careReceipt),
      eventSequence: progressionReceipt.lastSequence,
      lastSave,
    });
    return { ...response, economy, careReceipt, progressionReceipt };
  };

  function identityAfter(pet: StoredPet, state: StoredRecord, rebirth: boolean): Identity {
    const { identity } = pet.authority;
    const name = trimmedText(state.name) || trimmedText(state.ombrixName);
    if (rebirth) return identities.ofEgg(state, name);
    return trimmedKey(name) === trimmedKey(identity.speciesName)
      ? identity
      : identities.changed(pet, state, name);
  }
}

function markOf(state: StoredRecord, deviceId: string): SaveMark {
  return {
    deviceId,
    basedOn: nonNegative(state._serverStateRevision),
    playedAt: toInteger(state.lastPlayed),
    lastEntries: newestEntries(state),
  };
}

/**
 * Rejects a save based on an old revision. The exception is a client that only missed the response to its
 * last save: its state already includes everything in that save.
 */
function assertNotStale(
  { revision, authority }: StoredPet,
  { state, rebirth }: Pick<SaveRequest, "state" | "rebirth">,
  mark: SaveMark,
): void {
  if (mark.basedOn >= revision) return;
  const { lastSave } = authority;
  const continuesLastSave =
    lastSave?.deviceId === mark.deviceId &&
    mark.basedOn >= lastSave.basedOn &&
    mark.playedAt >= lastSave.playedAt &&
    // A reborn egg no longer has the previous generation's queues.
    (rebirth || holdsEntries(state, lastSave.lastEntries));
  if (continuesLastSave) return;
  throw staleStateError();
}
