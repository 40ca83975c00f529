/*
 * Works out which fused forms a species can take and describes each one with the components it
 * uses up. getAvailableForms resolves the active species and the stored pets once, puts them in a
 * context, and hands that to three finders: roster recipes, pair fusions and shared recipes. The
 * finders choose components, and fusedForm turns a complete choice into a form or into an empty
 * list, so a recipe that can't be met simply drops out. Nothing here changes the pet or its
 * storage.
 */
import type { BattleForm, ComponentRef, FusionMaterial, FusionRecipe } from "../../data/battle-forms";
import type { KinvexRequirement } from "../../data/rosters";
import { distinctBy } from "../../shared/lists";
import { alphanumericKey } from "../../shared/names";
import { getKinvexRoutes, kinvexPartnerName, kinvexRequirementsOf } from "../evolution/routes";
import { type FusionRoster, matchesName, type ResolvedSpecies, resolveSpecies } from "./species-lookup";

export const FIRST_FUSION_STAGE = 3;
export const FORM_ENERGY = 1;

/** What fused forms can be made from. */
export interface FusionSources {
  /** The pet's own roster first. */
  rosters: readonly [FusionRoster, ...FusionRoster[]];
  /**
   * The active species has to be among a recipe's materials for the recipe to apply.
   */
  recipes: readonly FusionRecipe[];
  /**
   * A stored pet whose species can't be resolved in the rosters is left out.
   */
  storageMaterials: readonly FusionMaterial[];
  /** Species that can stand in for a component of the roster's own recipes. */
  collectionNames: readonly string[];
}

interface FusionContext extends FusionSources {
  active: ResolvedSpecies;
  /**
   * Compares with the name the caller asked for, not with the name of the resolved species.
   */
  isActive(name: string): boolean;
  materials: ComponentRef[];
}

/** The fused forms that are open to a species: its roster's recipes, its pair fusions, then the shared recipes. */
export function getAvailableForms(speciesName: string, sources: FusionSources): BattleForm[] {
  const active = resolveSpecies(sources.rosters, speciesName, [sources.rosters[0].id]);
  if (!active || active.species.stage < FIRST_FUSION_STAGE) return [];
  const materials = resolveStorageMaterials(sources);
  const context = { ...sources, active, isActive: matchesName(speciesName), materials };
  // The order settles duplicates: if a roster recipe and a shared recipe both give Oracan, only
  // the roster's form remains, since one form is kept for each name key.
  const forms = [getAuthoredForms, getKinvexForms, getSuperQuorlWarsForms].flatMap((get) => get(context));
  return distinctBy(forms, ({ name }) => alphanumericKey(name));
}

/**
 * Each stored pet becomes an object of its own, even when two share a species. pickComponents
 * relies on this, because it tells used pets apart by object identity.
 */
function resolveStorageMaterials({ rosters, storageMaterials }: FusionSources): ComponentRef[] {
  return storageMaterials.flatMap(({ name = "", rosterId, petId }) => {
    const resolved = resolveSpecies(rosters, name, [rosterId]);
    return resolved ? { ...componentOf(resolved, "storage"), petId } : [];
  });
}

/**
 * The petId stays null for the active species and for collected names; resolveStorageMaterials
 * fills it in for stored pets.
 */
function componentOf({ roster, species }: ResolvedSpecies, source: ComponentRef["source"]): ComponentRef {
  const { name, stage, attribute = "Free", asset = null } = species;
  return { petId: null, rosterId: roster.id, name, stage, attribute, asset, powerBonus: null, source };
}

function getAuthoredForms(context: FusionContext): BattleForm[] {
  const { rosters, collectionNames, isActive } = context;
  const [{ id, ombriquorl = [] }] = rosters;
  // Serves as the fallback once no unused stored pet fits. A collected name isn't used up, so it
  // can fill several places of one recipe.
  const resolveComponent = (name: string) => {
    const resolved = collectionNames.some(matchesName(name)) && resolveSpecies(rosters, name, [id]);
    return resolved ? componentOf(resolved, "collection") : undefined;
  };
  return ombriquorl
    .filter(({ bases }) => bases?.some(isActive))
    .flatMap(({ name, components = [] }) =>
      fusedForm(context, name, "roster", pickComponents(context, components, resolveComponent)),
    );
}

function getKinvexForms(context: FusionContext): BattleForm[] {
  return getKinvexRoutes(context.active.species).flatMap(({ name, requirements }) => {
    const wanted = kinvexRequirementsOf(requirements);
    // The first stored pet that meets any one of the alternatives is taken, so the order of
    // storage decides between several suitable partners.
    const partner = context.materials.find((material) => wanted.some((one) => satisfies(material, one)));
    return partner ? fusedForm(context, name, "kinvex", [partner]) : [];
  });
}

/** Every given condition must hold, and at least one must be given. */
function satisfies(material: ComponentRef, requirement: KinvexRequirement): boolean {
  const { stage, attributes = [] } = requirement;
  const name = kinvexPartnerName(requirement);
  const attribute = alphanumericKey(material.attribute);
  // Null marks a condition that wasn't given. For a stage 4 Fenwick, a requirement of "Fenwick" at
  // stage 5 gives [true, false, null] and fails, while an empty requirement gives three nulls and
  // fails for lack of a true.
  const conditions = [
    name ? matchesName(name)(material.name) : null,
    stage === undefined ? null : stage === material.stage,
    attributes.length > 0 ? attributes.map(alphanumericKey).includes(attribute) : null,
  ];
  return conditions.includes(true) && !conditions.includes(false);
}

function getSuperQuorlWarsForms(context: FusionContext): BattleForm[] {
  // Without stored pets the list is empty even for a recipe made up solely of the active species,
  // for which pickComponents would return an empty array and not null.
  if (context.materials.length === 0) return [];
  return context.recipes
    .filter(({ materials }) => materials.some(context.isActive))
    .flatMap(({ result, materials }) =>
      fusedForm(context, result, "super-quorl-wars", pickComponents(context, materials)),
    );
}

/** Each stored pet is used once, and the active species needs none. Returns null if a component is missing. */
function pickComponents(
  { materials, isActive }: FusionContext,
  names: readonly string[],
  fallback?: (name: string) => ComponentRef | undefined,
): ComponentRef[] | null {
  // Tracks the pets already taken for this recipe only, so the same stored pet can still appear in
  // other forms.
  const picked: ComponentRef[] = [];
  // Every place that names the active species is dropped, not just one. For Brindle, the materials
  // Slouch, Brindle (Spade) and Slouch leave two places, which need two stored pets.
  for (const name of names.filter((needed) => !isActive(needed))) {
    const isWanted = matchesName(name);
    const component =
      materials.find((material) => !picked.includes(material) && isWanted(material.name)) ?? fallback?.(name);
    if (!component) return null;
    picked.push(component);
  }
  return picked;
}

/** Returns no form if the components or the result are missing. */
function fusedForm(
  { rosters, active }: FusionContext,
  name: string,
  source: string,
  components: ComponentRef[] | null,
): BattleForm[] {
  // Only null means failure; an empty array is a complete choice and gives a form with the active
  // species as its sole component.
  if (!components) return [];
  // The result is looked up with the pet's own roster first, then with the rosters its components
  // come from.
  const result = resolveSpecies(rosters, name, [
    rosters[0].id,
    ...components.map(({ rosterId }) => rosterId),
  ]);
  if (!result) return [];
  // The active species always leads the list, followed by the components in recipe order.
  const componentRefs = [componentOf(active, "active"), ...components];
  return [{ ...formOf(result), kind: "ombriquorl", source, energyCost: FORM_ENERGY, componentRefs }];
}

export function formOf({
  roster,
  species,
}: ResolvedSpecies): Pick<BattleForm, "name" | "species" | "rosterId"> {
  return { name: species.name, species, rosterId: roster.id };
}
