/*
 * Gathers fusions from three places into one list for a species. A generator yields raw recipes
 * from the roster entries, then the kinvex routes, then the extra recipes passed in. The collector
 * drops those that do not involve the species or whose result no roster knows, and merges the rest
 * by result and materials. The order of the generator matters, because the first recipe of a kind
 * supplies the wording and the roster.
 */
import type { FusionRecipe } from "../../data/battle-forms";
import type { KinvexRequirement } from "../../data/rosters";
import { alphanumericKey } from "../../shared/names";
import { uniqueStrings } from "../../shared/stored-values";
import { getKinvexRoutes, kinvexPartnerName, kinvexRequirementsOf } from "../evolution/routes";
import { type FusionRoster, matchesName, resolveSpecies } from "./species-lookup";

/** A way to fuse, whether or not the player has the materials. */
export interface ReferenceRecipe extends FusionRecipe {
  source: "roster" | "kinvex" | "super-quorl-wars";
  /** The result's roster. */
  rosterId: string;
}

interface RecipeSources {
  rosters: readonly FusionRoster[];
  recipes: readonly FusionRecipe[];
}

/** Every recipe of the catalogue in which the species is the result or a material, each once. */
export function getReferenceRecipes(sources: RecipeSources, speciesName: string): ReferenceRecipe[] {
  const isWanted = matchesName(speciesName);
  const merged = new Map<string, ReferenceRecipe>();
  for (const { result, materials, source, rosterId } of listRecipes(sources)) {
    // Sorting makes the order of materials irrelevant: A with B and B with A share one identity.
    const keys = uniqueStrings(materials.map(alphanumericKey)).sort();
    if (keys.length < 2 || ![result, ...materials].some(isWanted)) continue;
    const resolved = resolveSpecies(sources.rosters, result, [rosterId]);
    if (!resolved) continue;
    // The result goes in under its resolved name, so recipes that call it by different aliases
    // still merge.
    const identity = `${alphanumericKey(resolved.species.name)}:${keys.join("+")}`;
    const recipe = merged.get(identity) ?? {
      result: resolved.species.name,
      materials: uniqueStrings(materials),
      source,
      rosterId: resolved.roster.id,
    };
    // A kinvex duplicate changes only the source; materials and roster stay those of the first
    // find.
    merged.set(identity, source === "kinvex" ? { ...recipe, source } : recipe);
  }
  return [...merged.values()];
}

function* listRecipes({ rosters, recipes }: RecipeSources): Generator<ReferenceRecipe> {
  for (const { id: rosterId, ombriquorl = [] } of rosters) {
    for (const { name: result, bases = [], components = [] } of ombriquorl) {
      // Bases are alternatives, components are all needed: bases X and Y with component Z give X+Z
      // and Y+Z.
      for (const base of bases)
        yield { result, materials: [base, ...components], source: "roster", rosterId };
    }
  }
  for (const { id: rosterId, ombrixData } of rosters) {
    for (const species of ombrixData) {
      for (const { name: result, requirements } of getKinvexRoutes(species)) {
        for (const partner of kinvexRequirementsOf(requirements).map(partnerLabel)) {
          yield { result, materials: [species.name, partner], source: "kinvex", rosterId };
        }
      }
    }
  }
  for (const recipe of recipes) {
    // One material that no roster can resolve rules the whole recipe out.
    const isKnown = recipe.materials.every((name) => resolveSpecies(rosters, name));
    if (isKnown) yield { ...recipe, source: "super-quorl-wars", rosterId: "" };
  }
}

function partnerLabel(requirement: KinvexRequirement): string {
  const { stage, attributes = [] } = requirement;
  // Stage 5 with attributes A and B reads "Stage 5 · A / B"; an absent part leaves no separator
  // behind.
  const traits = [stage && `Stage ${stage}`, attributes.join(" / ")].filter(Boolean).join(" · ");
  return kinvexPartnerName(requirement) || traits || "Compatible stored partner";
}
