/*
 * Indexes the species of the given rosters once, when the service is created, and answers
 * profiles, searches and pages from that index. Entries whose names give the same key form one
 * group of variants, each kept with its roster. A profile merges the group, a page shows its
 * variants side by side, and the first variant alone stands for the species in search results and
 * in the list of hatched species. A species added to a roster later is not found.
 */
import { catalogueMoves } from "../../src/battle/skill-catalogue";
import { rosterAssetUrl } from "../../src/core/catalogue/roster-assets";
import { rosterLabel } from "../../src/core/catalogue/roster-labels";
import { compareText, fieldLabel, stageLabelOf } from "../../src/core/field-guide/entries";
import { type Relative, relativesOf } from "../../src/core/field-guide/relatives";
import type {
  SpeciesLink,
  SpeciesPage,
  SpeciesPageVariant,
  SpeciesProfile,
  SpeciesSearchResult,
} from "../../src/data/field-guide";
import { RENAMED_SPECIES } from "../../src/data/renamed-species";
import type { RosterRecord, SpeciesEntry } from "../../src/data/rosters";
import { distinctBy, groupBy } from "../../src/shared/lists";
import { foldedSlug, speciesKey } from "../../src/shared/names";

/**
 * The roster travels with the entry because labels, fields and sprite addresses depend on it.
 */
interface Listed {
  roster: RosterRecord;
  species: SpeciesEntry;
}

export type SpeciesService = ReturnType<typeof createSpeciesService>;

/** Public facts about species, read from the catalogue. A species' id is the slug of its name. */
export function createSpeciesService(rosters: readonly RosterRecord[]) {
  const listed = rosters.flatMap((roster) => roster.ombrixData.map((species) => ({ roster, species })));
  const byKey = groupBy(listed, ({ species }) => speciesKey(species.name));
  // Taken before the former names join the index, so a renamed species appears once here and not
  // again under its old name.
  const sorted = [...byKey.values()]
    .map(([first]) => first)
    .sort((one, other) => compareText(one.species.name, other.species.name));
  // Links to a page may have a former name.
  for (const [former, name] of RENAMED_SPECIES) {
    const variants = byKey.get(speciesKey(name));
    // A former name gives way to a species that bears it now, and is skipped if no roster has the
    // renamed species.
    if (variants && !byKey.has(speciesKey(former))) byKey.set(speciesKey(former), variants);
  }

  const hatched = sorted
    .filter(({ species }) => species.stage > 0)
    .map(({ roster, species }) => linkTo(roster, species));

  return {
    profile(nameOrId: string): SpeciesProfile | null {
      const variants = byKey.get(speciesKey(nameOrId));
      return variants ? { ...searchResultOf(variants[0]), ...profileFacts(variants) } : null;
    },

    /** The species whose name contains the text, an exact match first. */
    search(text: string, limit: number): SpeciesSearchResult[] {
      const key = speciesKey(text);
      // The index knows former names, which the partial search below does not, so an old name
      // typed in full still finds its species.
      const exact = byKey.get(key)?.slice(0, 1) ?? [];
      const partial = sorted.filter(({ species }) => speciesKey(species.name).includes(key));
      // The exact match is the same object as in `sorted`, so the set drops the repeat before the
      // limit counts. For "fimmo", [Fimmo] and [Fimmo, Fimmo Egg] become Fimmo, Fimmo Egg.
      return [...new Set([...exact, ...partial])].slice(0, limit).map(searchResultOf);
    },

    page(slug: string): SpeciesPage {
      const variants = byKey.get(speciesKey(slug));
      // A roster that lists the name twice gives one variant. An unknown slug is no error: it
      // falls through to the list.
      if (variants) return { variants: distinctBy(variants, ({ roster }) => roster.id).map(pageVariant) };
      return { species: hatched };
    },
  };
}

function searchResultOf({ species: { name } }: Listed): SpeciesSearchResult {
  return { id: foldedSlug(name), name };
}

/** Merges what the rosters say. A fact that none of them has is left out. */
function profileFacts(variants: readonly Listed[]): SpeciesProfile {
  // `read` may give one value, a list or nothing. Lists are flattened, empty values vanish, and
  // repeats keep their first place.
  const values = (read: (variant: Listed) => string | string[] | undefined, from = variants) => [
    ...new Set(from.flatMap((variant) => read(variant) || [])),
  ];
  // Device lines have different labels for the same stage.
  const stages = distinctBy(variants, ({ species }) => String(species.stage));
  const facts = {
    levels: values(({ species }) => stageLabelOf(species), stages).map((level) => ({ level })),
    attributes: values(({ species }) => species.attribute).map((attribute) => ({ attribute })),
    types: values(({ species }) => species.type).map((type) => ({ type })),
    fields: values(({ roster }) => fieldLabel(roster)).map((field) => ({ field })),
    skills: values(({ species }) => moveNames(species)).map((skill) => ({ skill })),
    descriptions: values(({ species }) => species.profile).map((description) => ({
      origin: "reference_book",
      language: "en_us",
      description,
    })),
  };
  return Object.fromEntries(Object.entries(facts).filter(([, list]) => list.length > 0));
}

/** The moves that the species uses in battle. Its own `moves` mostly just name an effect image. */
function moveNames({ name }: SpeciesEntry): string[] {
  return catalogueMoves(name).map((move) => move.name);
}

function linkTo(roster: RosterRecord, { name, asset }: Relative): SpeciesLink {
  return { name, sprite: rosterAssetUrl(roster, asset) };
}

function pageVariant({ roster, species }: Listed): SpeciesPageVariant {
  const { priorEntries, nextEntries } = relativesOf(roster, species);
  // Missing values become empty text, which the filter below removes. `||` does the same to a
  // power of 0, so no row shows "0".
  const facts: SpeciesPageVariant["facts"] = [
    ["Level", stageLabelOf(species)],
    ["Attribute", species.attribute ?? ""],
    ["Type", species.type ?? ""],
    ["Field", fieldLabel(roster)],
    ["Power", String(species.basePower || "")],
    ["Moves", moveNames(species).join(", ")],
  ];
  return {
    ...linkTo(roster, species),
    rosterId: roster.id,
    rosterName: rosterLabel(roster),
    facts: facts.filter(([, value]) => value),
    description: species.profile ?? "",
    from: priorEntries.map((relative) => linkTo(roster, relative)),
    to: nextEntries.map((relative) => linkTo(roster, relative)),
  };
}
