/*
 * Supplies tests with the built-in roster catalogue, built once on import, and with pets from it.
 * The environment is returned beside the pet so that a test can control it.
 */
import { canonicalRosters } from "../../data/built-in/canonical-rosters";
import { buildRosterCatalog } from "../catalogue/roster-catalogue";
import { testEnvironment } from "../testing";
import { VPet } from "../vpet";

export const { rosters } = buildRosterCatalog({ canonicalRosters, legacyRosters: [] });

/** A pet of the built-in fusion device, with energy for a few battles. */
export function fusionPet(name = "Crestel", state: Partial<VPet> = {}) {
  const roster = rosters.find(({ id }) => id === "wendal");
  const species = roster?.ombrixData.find((entry) => entry.name === name);
  if (!roster || !species) throw new Error(`The fusion device has no species "${name}".`);
  const environment = testEnvironment();
  const pet = new VPet(species, roster.ombrixData, roster.questsData, roster, environment);
  // The given state is assigned last, so it overrides the default energy and rosters.
  return { pet: Object.assign(pet, { energy: 5, ombriQuorlRosters: rosters }, state), environment };
}
