/*
 * Derives the lookup tables that tie names to rosters, species and sheets. Former roster names
 * lead to current ids in one table and are listed again under their roster in the identity map, so
 * both draw on the same list. The coverage report and the list of babies read the species of the
 * rosters and do not depend on the aliases.
 */
import type { RosterCoverageEntry, RosterRecord, SpeciesEntry } from "../../src/data/rosters";
import type { RosterIdentityMap } from "../../src/data/runtime-tables";
import { slug, speciesKey } from "../../src/shared/names";

/** Maps former roster names to current ids. */
const FORMER_NAMES: Readonly<Record<string, string>> = {
  Kordeth: "quac-kdt",
  Vintor: "quac-vnt",
  Bolvane: "quac-bvn",
  Gorlun: "quac-gln",
  Zalmor: "quac-zlm",
  Faywen: "quac-fwn",
  "quaz_Kordeth Z": "quaz-kdt",
  "quaz_Vintor Z": "quaz-vnt",
  "quaz_Bolvane Z": "quaz-bvn",
  "quaz_Gorlun Z": "quaz-gln",
  "quaz_Zalmor Z": "quaz-zlm",
  "quaz_Faywen Z": "quaz-fwn",
  "quac-kordeth": "quac-kdt",
  "quac-bolvane": "quac-bvn",
  "quac-gorlun": "quac-gln",
  tarsel: "bazok-v1",
  tarsel2: "bazok-v2",
  tarsel3: "bazok-v3",
  tarsel4: "bazok-v4",
  tarsel5: "bazok-v5",
  bazok: "bazok-v1",
  "bazok-v01": "bazok-v1",
  bazokog: "bazok-v1",
  zurg: "zurgo",
  zurgo70: "zurgo",
  bazwen: "wendal",
  "quorl-wars": "wendal",
};

/**
 * Current ids are listed as aliases of themselves, so one lookup serves old and new names. Former
 * names are added whether or not their roster is passed in.
 */
export function buildRosterAliases(rosters: readonly RosterRecord[]): Record<string, string> {
  const rows = [...rosters.map(({ id }) => [id, id]), ...Object.entries(FORMER_NAMES)];
  return Object.fromEntries(rows.sort(([a = ""], [b = ""]) => (a < b ? -1 : 1)));
}

/** Assigns stable ids to all species; a species has the same id in every roster that lists it. */
export function buildIdentityMap(
  rosters: readonly RosterRecord[],
  rosterAliases: Record<string, string>,
): RosterIdentityMap {
  // Species ids come from the name alone, which keeps them equal across rosters; renaming a
  // species changes its id. The legacy ids start with the current one, so bazok-v1 is followed by
  // tarsel, bazok, bazok-v01 and bazokog.
  return {
    rosterAliases,
    rosters: rosters.map(({ id, assetsPath, ombrixData }) => ({
      canonicalRosterId: id,
      assetsPaths: { zelvo: assetsPath ?? `assets/rosters/${id}/` },
      legacyIds: { zelvo: [id, ...Object.keys(FORMER_NAMES).filter((name) => FORMER_NAMES[name] === id)] },
      entries: ombrixData.map(({ name }) => ({
        entryId: slug(name),
        speciesId: slug(name),
        aliases: { zelvo: [slug(name), name] },
      })),
    })),
  };
}

/** Counts, per roster, the species that have their own sprite sheet. */
export function buildAssetCoverage(
  rosters: readonly RosterRecord[],
  hasSheet: (species: SpeciesEntry) => boolean,
): Record<string, RosterCoverageEntry> {
  return Object.fromEntries(
    rosters.map(({ id, ombrixData }) => {
      const missingSpecies = ombrixData.filter((species) => !hasSheet(species)).map(({ name }) => name);
      const total = ombrixData.length;
      const mapped = total - missingSpecies.length;
      // Rounded to four places: two of three species give 0.6667.
      const mappedRatio = Math.round((mapped / total) * 10_000) / 10_000;
      const missing = missingSpecies.length;
      const hasFallbacks = missing > 0;
      return [id, { total, mapped, fallback: 0, missing, mappedRatio, hasFallbacks, missingSpecies }];
    }),
  );
}

/** Baby species of the official rosters, which count as official in any roster. */
export function listOfficialBabies(rosters: readonly RosterRecord[]): string[] {
  const babies = rosters
    .filter(({ official }) => official)
    .flatMap(({ ombrixData }) => ombrixData.filter(({ stage }) => stage === 1 || stage === 2));
  // A baby that appears in several official rosters is listed once, and sorting makes the result
  // independent of roster order.
  return [...new Set(babies.map(({ name }) => speciesKey(name)))].sort();
}
