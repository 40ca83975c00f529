import type { RoutePath } from "../../data/evolution";
import type {
  EvolutionRequirement,
  EvolutionRoute,
  ExternalRouteType,
  KinvexRequirement,
  SpeciesEntry,
} from "../../data/rosters";
import { matchingFirst } from "../../shared/lists";

const EXTERNAL_ROUTE_TYPES: ReadonlySet<unknown> = new Set<ExternalRouteType>([
  "story",
  "special_event",
  "quest_encounter",
]);

interface RequirementParts {
  natural: EvolutionRequirement | null;
  kinvex: EvolutionRequirement | null;
}

/** The routes of the catalogue never change, and every look at the evolution chart asks for them. */
const knownPaths = new WeakMap<EvolutionRoute[], readonly RoutePath[]>();

/** Every way on from a species. A route whose alternatives need a partner or none is two ways. */
export function routePathsOf(species: SpeciesEntry | undefined): readonly RoutePath[] {
  const routes = species?.nextEvolutions;
  if (!routes) return [];
  const paths = knownPaths.get(routes) ?? routes.flatMap(pathsOf);
  knownPaths.set(routes, paths);
  return paths;
}

function pathsOf(route: EvolutionRoute, sourceRouteIndex: number): RoutePath[] {
  const routeType = EXTERNAL_ROUTE_TYPES.has(route.routeType) ? route.routeType : undefined;
  const { requirements = {}, serverNaturalRequirements = requirements } = route;
  const { natural, kinvex } = splitRequirements(serverNaturalRequirements);
  const paths: RoutePath[] = [];
  if (natural && !routeType) {
    paths.push({ ...route, requirements: natural, routeKind: "natural", sourceRouteIndex });
  }
  if (kinvex) paths.push({ ...route, requirements: kinvex, routeKind: "kinvex", sourceRouteIndex });
  if (routeType) paths.push({ ...route, requirements, routeKind: routeType, sourceRouteIndex });
  return paths;
}

/** The ways that the evolution clock opens. */
export function naturalRoutesOf(species: SpeciesEntry | undefined): RoutePath[] {
  return routePathsOf(species).filter(({ routeKind }) => routeKind === "natural");
}

/** The pair fusions; those that name their partner come first. */
export function kinvexRoutesOf(species: SpeciesEntry | undefined): RoutePath[] {
  const routes = routePathsOf(species).filter(({ routeKind }) => routeKind === "kinvex");
  return matchingFirst(routes, ({ requirements }) =>
    kinvexRequirementsOf(requirements).some((asked) => asked.with),
  );
}

/** The partners that a tree asks for, its own first. */
function kinvexRequirementsOf({ kinvex, anyOf = [] }: EvolutionRequirement): KinvexRequirement[] {
  return [...(kinvex ? [kinvex] : []), ...anyOf.flatMap(kinvexRequirementsOf)];
}

/** Parts a tree into what a creature reaches alone and what it reaches with a partner. */
function splitRequirements(requirement: EvolutionRequirement): RequirementParts {
  const { anyOf, ...shared } = requirement;
  if (requirement.kinvex) return { natural: null, kinvex: requirement };
  if (!anyOf?.length) return { natural: requirement, kinvex: null };
  const parts = anyOf.map(splitRequirements);
  const side = (kind: keyof RequirementParts): EvolutionRequirement | null => {
    const alternatives = parts.flatMap((part) => part[kind] ?? []);
    return alternatives.length > 0 ? { ...shared, anyOf: alternatives } : null;
  };
  return { natural: side("natural"), kinvex: side("kinvex") };
}
