import { buildAttackerSnapshot } from "../../src/battle/snapshots";
import { speciesEntryOfPet } from "../../src/core/evolution/clock";
import { inheritOnEvolution } from "../../src/core/evolution/successors";
import type { VPet } from "../../src/core/vpet";
import type { BattleSnapshot } from "../../src/data/battle";
import { isFusionDevicePet } from "../../src/data/device-lines";
import { uniqueStrings } from "../../src/shared/stored-values";
import type { Albums } from "../accounts/album";
import type { Economies } from "../economy/economies";
import { conflict } from "../errors";
import type { Identities } from "./identities";
import type { PetFactory } from "./pet-factory";
import type { LoadedPet, PetAuthority, PetResponse, Pets } from "./pets";

type Change = (vpet: VPet) => void;

/**
 * Runs game rules on a stored pet. This is how a server topic changes the values that a save cannot: counters,
 * quest progress, slots and species.
 *
 * Every write raises the revision by one. Return `stateRevision` to the page; a page that does not adopt it has
 * its next save refused as stale, and merges. A `LoadedPet` is out of date after a write, so load it again. Energy
 * and items belong to the account: change them through `Economies`, before the write.
 */
export interface PetUpdates {
  /** Builds the pet, with its account's energy, items and earned album. Changes to it are not stored. */
  open(pet: LoadedPet): VPet;
  /** Applies `change` and stores the result. */
  update(pet: LoadedPet, change: Change, authority?: Partial<PetAuthority>): PetResponse;
  /** Evolves the pet without checking its routes. `change` runs on the new form before it is stored. */
  evolve(pet: LoadedPet, targetName: string, change?: Change): PetResponse;
  /** The pet as it enters a battle. `applyForm` may put it into a battle form first. */
  snapshot(pet: LoadedPet, applyForm?: Change): BattleSnapshot;
}

export interface PetUpdatesDeps {
  pets: Pets;
  economies: Economies;
  petFactory: PetFactory;
  identities: Identities;
  albums: Pick<Albums, "earned" | "earn">;
}

export function createPetUpdates(deps: PetUpdatesDeps): PetUpdates {
  const { pets, economies, petFactory, identities, albums } = deps;

  function open({ id, accountId, state, authority }: LoadedPet): VPet {
    const vpet = petFactory.loadPet(state, authority.identity.speciesName);
    if (!vpet) throw conflict("UNKNOWN_SPECIES", "Unknown species");
    // These seed the draws that the page makes too, so they never come from a save.
    Object.assign(vpet, { id, _serverCompetitiveIdentity: { ...authority.identity } });
    vpet.accountInventory = { ...economies.read(accountId).inventory };
    vpet._fieldGuideUnlocks = albums.earned(accountId, vpet.rosterId);
    if (isFusionDevicePet(vpet)) {
      vpet.wendalAlbumUnlocks = uniqueStrings([
        ...(vpet.wendalAlbumUnlocks ?? []),
        ...vpet._fieldGuideUnlocks,
      ]);
    }
    return vpet;
  }

  /** Records the species that the pet has become, fought as or met. Those of a keepsake do not count. */
  function fillAlbum({ accountId, authority }: LoadedPet, before: readonly string[], vpet: VPet): void {
    if (authority.imported) return;
    for (const name of knownSpecies(vpet)) {
      if (!before.includes(name)) albums.earn(accountId, vpet.rosterId, name);
    }
    for (const { rosterId, marker } of vpet._fieldGuideDiscoveryQueue)
      albums.earn(accountId, rosterId, marker);
  }

  return {
    open,

    update(pet, change, authority) {
      const vpet = open(pet);
      const known = knownSpecies(vpet);
      change(vpet);
      fillAlbum(pet, known, vpet);
      // No time has passed for the pet, so its time away still counts from the last save.
      return pets.write(pet, vpet.toState(), economies.read(pet.accountId), authority, pet.savedAt);
    },

    evolve(pet, targetName, change) {
      const next = petFactory.build(pet.state, targetName);
      const species = next && speciesEntryOfPet(next);
      if (!species) throw conflict("UNKNOWN_SPECIES", "Unknown species");
      const old = open(pet);
      inheritOnEvolution(next, old);
      change?.(next);
      fillAlbum(pet, knownSpecies(old), next);
      return pets.write(pet, next.toState(), economies.read(pet.accountId), {
        identity: identities.begin(species),
        nextEvolutionAt: 0,
      });
    },

    snapshot(pet, applyForm) {
      const vpet = open(pet);
      applyForm?.(vpet);
      return buildAttackerSnapshot(vpet);
    },
  };
}

function knownSpecies({ name, wendalAlbumUnlocks = [], wendalUsedForms = [] }: VPet): string[] {
  return [name, ...wendalAlbumUnlocks, ...wendalUsedForms];
}
