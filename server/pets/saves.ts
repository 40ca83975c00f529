import type { StoredRecord } from "../../src/core/saving/save-record";
import type { EconomyRecord } from "../../src/data/economy";
import type { CareReceipt, ProgressionReceipt } from "../../src/data/queues";
import { trimmedKey } from "../../src/shared/names";
import { wholePart } from "../../src/shared/numbers";
import { nonNegative, trimmedText } from "../../src/shared/stored-values";
import type { Purses } from "../economy/purse";
import { staleCopy } from "../refusals";
import type { DeviceControl } from "./devices";
import type { Identities } from "./identities";
import type { Identity, PetAnswer, Pets, SaveMark, StoredPet } from "./pets";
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
  /** The state is that of the egg which a new generation begins with. */
  rebirth: boolean;
}

export interface SaveAnswer extends PetAnswer {
  economy: EconomyRecord;
  careReceipt: CareReceipt;
  progressionReceipt: ProgressionReceipt;
}

export interface SaveDeps {
  pets: Pets;
  purses: Purses;
  devices: DeviceControl;
  identities: Identities;
  now(): number;
}

export type Save = ReturnType<typeof createSave>;

/** Stores what a page has made of a creature, as far as that is the page's to decide. */
export function createSave({ pets, purses, devices, identities, now }: SaveDeps) {
  return function save({ accountId, deviceId, petId, state, rebirth }: SaveRequest): SaveAnswer {
    devices.check(accountId, deviceId);
    const pet = pets.find(accountId, petId);
    const lastSave = markOf(state, deviceId);
    refuseOlder(pet, { state, rebirth }, lastSave);
    const identity = identityAfter(pet, state, rebirth);

    const { settledCare, eventSequence } = pet.authority;
    const careReceipt = settleCareActions(state, pet.authority);
    const progressionReceipt = settleProgressionEvents(state, eventSequence, now());
    const economy = purses.followCreature(accountId, state);
    const answer = pets.write(pet, state, economy, {
      identity,
      nextEvolutionAt: identity === pet.authority.identity ? pet.authority.nextEvolutionAt : 0,
      careSequence: careReceipt.lastSequence,
      settledCare: rememberCare(settledCare, careReceipt),
      eventSequence: progressionReceipt.lastSequence,
      lastSave,
    });
    return { ...answer, economy, careReceipt, progressionReceipt };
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
    playedAt: wholePart(state.lastPlayed),
    lastEntries: newestEntries(state),
  };
}

/**
 * A page that works on an older copy first has to take the newer one over. One that never heard how its last save
 * went is not such a page: it has all that the save brought, and more.
 */
function refuseOlder(
  { revision, authority }: StoredPet,
  { state, rebirth }: Pick<SaveRequest, "state" | "rebirth">,
  mark: SaveMark,
): void {
  if (mark.basedOn >= revision) return;
  const { lastSave } = authority;
  const goesOn =
    lastSave?.deviceId === mark.deviceId &&
    mark.basedOn >= lastSave.basedOn &&
    mark.playedAt >= lastSave.playedAt &&
    // An egg has nothing to tell of the life before it.
    (rebirth || holdsEntries(state, lastSave.lastEntries));
  if (goesOn) return;
  throw staleCopy();
}
