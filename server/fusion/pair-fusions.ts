/*
 * Fuses two pets of one account. The server works out the pair's result itself and uses the
 * requested name just to confirm it. Every check comes before the partner is removed and the
 * active pet evolves.
 */
import { pairFusionTarget } from "../../src/core/fusion/pair-fusion";
import { isEligibleStoredPet } from "../../src/core/saving/pet-summary";
import { trimmedKey } from "../../src/shared/names";
import type { Economies } from "../economy/economies";
import { conflict } from "../errors";
import type { PhoneLinks } from "../links/phone-links";
import type { DeviceControl } from "../pets/devices";
import type { PetUpdates } from "../pets/pet-updates";
import { absorbing, type Pets } from "../pets/pets";
import type { Command } from "../requests";

export interface PairFusionDeps {
  pets: Pets;
  petUpdates: PetUpdates;
  economies: Economies;
  devices: DeviceControl;
  links: PhoneLinks;
  now(): number;
}

export type CompleteKinvex = ReturnType<typeof createPairFusions>;

/** Evolves the active pet and deletes its stored partner. Like every command, it is one transaction. */
export function createPairFusions({ pets, petUpdates, economies, devices, links, now }: PairFusionDeps) {
  return function completeKinvex(request: Command<{ storedPetId: number; targetName: string }>): object {
    const { accountId, deviceId, petId, body } = request;
    devices.check(accountId, deviceId);
    const pet = pets.load(accountId, petId);
    const stored = pets.load(accountId, body.storedPetId);
    const { activePetId } = pets.selection(accountId);
    if (petId !== activePetId) throw conflict("BAD_KINVEX", "Active Ombrix changed before Kinvex");

    const vpet = petUpdates.open(pet);
    // Adds the seconds since the last save, so the pair is judged as of now: 90,000 ms adds 90.
    vpet.evolvedTime += (now() - pet.savedAt) / 1000;
    const partner = petUpdates.open(stored);
    // A partner with a phone session is not eligible.
    const mobileSession = links.sessions(request, activePetId).get(stored.id);
    const isEligible = isEligibleStoredPet(petId, { id: stored.id, stage: partner.stage, mobileSession });
    const target = isEligible && pairFusionTarget(vpet, partner);
    // Covers an ineligible partner, a pair without a result and a differing name.
    if (!target || trimmedKey(target) !== trimmedKey(body.targetName)) {
      throw conflict("BAD_KINVEX", "Invalid Kinvex partner");
    }
    // Removed before the economy is read, so the reply counts the freed storage slot.
    pets.remove(stored);
    return {
      activePet: petUpdates.evolve(absorbing(pet, stored), target),
      economy: economies.read(accountId),
    };
  };
}
