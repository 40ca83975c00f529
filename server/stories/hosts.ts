import { lacksHost } from "../../src/core/device-lines/alien-lineage";
import {
  canTakeStoredHost,
  hasMetVector,
  isStoredHostSpecies,
  listHostOptions,
  STORED_HOST,
} from "../../src/core/stories/hosts";
import { ALIEN_CROSSOVER_ROSTER } from "../../src/data/built-in/crossover/names";
import type { PetSaveRecord } from "../../src/data/save-record";
import { applySceneOutcome } from "../../src/events/scenes/scene-outcomes";
import { HOST_PREPARATION_SCENES } from "../../src/events/stories/host-scenes";
import { nonNegative } from "../../src/shared/stored-values";
import type { Economies } from "../economy/economies";
import { conflict } from "../errors";
import type { PhoneLinks } from "../links/phone-links";
import type { DeviceControl } from "../pets/devices";
import { withoutWait } from "../pets/identities";
import type { PetUpdates } from "../pets/pet-updates";
import { absorbing, type Pets } from "../pets/pets";
import type { Command } from "../requests";

export interface HostsDeps {
  pets: Pets;
  petUpdates: PetUpdates;
  economies: Economies;
  devices: DeviceControl;
  links: PhoneLinks;
}

export type ConsumeHost = ReturnType<typeof createConsumeHost>;

/** Gives the active larva a stored pet as its host. The stored pet is deleted. */
export function createConsumeHost({ pets, petUpdates, economies, devices, links }: HostsDeps) {
  return function consumeHost(command: Command<{ storedPetId: number; expectedRevision: number }>): object {
    const { accountId, deviceId, petId, body } = command;
    devices.check(accountId, deviceId);
    const pet = pets.load(accountId, petId);
    const host = pets.load(accountId, body.storedPetId);
    if (![0, nonNegative(pet.state._serverSimulationRevision)].includes(body.expectedRevision)) {
      throw conflict("STALE_SIMULATION_STATE", "This Ombrix has changed. Try again.");
    }
    if (pets.selection(accountId).activePetId !== petId || !canTakeStoredHost(petUpdates.open(pet))) {
      throw conflict("HOST_NOT_NEEDED", "This Ombrix needs no host");
    }
    if (!isStoredHostSpecies(host.authority.identity.speciesName))
      throw conflict("BAD_HOST", "Only a Pyrrel can be the host");
    if (links.sessions(command, petId).has(host.id)) throw conflict("BAD_HOST", "This Pyrrel is on a phone");

    pets.remove(host);
    const outcomes = [
      { type: "set-lineage-tag", key: "host", value: STORED_HOST },
      ...(HOST_PREPARATION_SCENES[STORED_HOST]?.outcomes ?? []),
    ];
    const activePet = petUpdates.update(
      absorbing(pet, host),
      (vpet) => {
        for (const outcome of outcomes) applySceneOutcome(vpet, outcome);
      },
      { identity: withoutWait(pet.authority.identity) },
    );
    return { activePet, economy: economies.read(accountId) };
  };
}

/**
 * The crossover roster's story decides its evolutions, so a save may change only one thing about it: it may report
 * that a larva has taken one of the hosts that it has unlocked. Returns whether that ends the larva's wait, which
 * takes a story that the server itself has recorded.
 */
export function settleSavedStory(state: PetSaveRecord, stored: PetSaveRecord): boolean {
  const { alienLineage: lineage, questStoryUnlocks, questStoryRecords } = stored;
  // On a pet of any roster, they open the crossover's eggs.
  if (state.questStoryUnlocks?.[ALIEN_CROSSOVER_ROSTER]) {
    const discoveries = questStoryUnlocks?.[ALIEN_CROSSOVER_ROSTER] ?? [];
    state.questStoryUnlocks = { ...state.questStoryUnlocks, [ALIEN_CROSSOVER_ROSTER]: discoveries };
  }
  if (stored.rosterId !== ALIEN_CROSSOVER_ROSTER || !lineage) {
    state.alienLineage = lineage ?? null;
    return false;
  }
  const { host = null, royal = false } = state.alienLineage ?? {};
  Object.assign(state, { alienLineage: lineage, questStoryUnlocks, questStoryRecords });

  const hostId = royal ? `${host}-royal` : host;
  if (!lacksHost(stored) || !listHostOptions(stored).some(({ id }) => id === hostId)) return false;
  state.alienLineage = { ...lineage, host, royal };
  const { outcomes = [] } = HOST_PREPARATION_SCENES[hostId ?? ""] ?? {};
  return hasMetVector(stored) && outcomes.some(({ type }) => type === "set-evolution-ready");
}
