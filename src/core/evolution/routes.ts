import type { RoutePath } from "../../data/evolution";
import type {
  EvolutionRequirement,
  EvolutionRoute,
  ExternalRouteType,
  KinvexRequirement,
  SpeciesEntry,
} from "../../data/rosters";
import { matchingFirst } from "../../shared/lists";

const EXTERNAL_ROUTE_KINDS: ReadonlySet<unknown> = new Set<ExternalRouteType>([
  "story",
  "special_event",
  "quest_encounter",
]);

interface RequirementParts {
  natural: EvolutionRequirement | null;
  kinvex: EvolutionRequirement | null;
}

/** Cached, because catalogue routes never change and the evolution chart reads them on every draw. */
const pathCache = new WeakMap<EvolutionRoute[], readonly RoutePath[]>();

/** Returns all paths from a species. A route with both natural and fusion alternatives yields two. */
export function getRoutePaths(species: SpeciesEntry | undefined): readonly RoutePath[] {
  const routes = species?.nextEvolutions;
  if (!routes) return [];
  const paths = pathCache.get(routes) ?? routes.flatMap(pathsOf);
  pathCache.set(routes, paths);
  return paths;
}

function pathsOf(route: EvolutionRoute, sourceRouteIndex: number): RoutePath[] {
  const routeType = EXTERNAL_ROUTE_KINDS.has(route.routeType) ? route.routeType : undefined;
  const { requirements = {}, serverNaturalRequirements = requirements } = route;
  const { natural, kinvex } = splitRequirementTree(serverNaturalRequirements);
  const paths: RoutePath[] = [];
  if (natural && !routeType) {
    paths.push({ ...route, requirements: natural, routeKind: "natural", sourceRouteIndex });
  }
  if (kinvex) paths.push({ ...route, requirements: kinvex, routeKind: "kinvex", sourceRouteIndex });
  if (routeType) paths.push({ ...route, requirements, routeKind: routeType, sourceRouteIndex });
  return paths;
}

/** The paths that are taken when the evolution timer runs out. */
export function getNaturalRoutes(species: SpeciesEntry | undefined): RoutePath[] {
  return getRoutePaths(species).filter(({ routeKind }) => routeKind === "natural");
}

/** The pair-fusion paths, those that name a partner first. */
export function getKinvexRoutes(species: SpeciesEntry | undefined): RoutePath[] {
  const routes = getRoutePaths(species).filter(({ routeKind }) => routeKind === "kinvex");
  return matchingFirst(routes, ({ requirements }) =>
    kinvexRequirementsOf(requirements).some((partner) => partner.with),
  );
}

/** Collects the partner requirements of a tree, the root's first. */
export function kinvexRequirementsOf({ kinvex, anyOf = [] }: EvolutionRequirement): KinvexRequirement[] {
  return [...(kinvex ? [kinvex] : []), ...anyOf.flatMap(kinvexRequirementsOf)];
}

/** The required partner's species, without the note of where it is from; empty if any species will do. */
export function kinvexPartnerName({ with: partner = "" }: KinvexRequirement): string {
  return partner.replace(/\s+from\s.*$/is, "");
}

/** Splits a requirement tree into its natural and its pair-fusion alternatives. */
function splitRequirementTree(requirement: EvolutionRequirement): RequirementParts {
  const { anyOf, ...shared } = requirement;
  if (requirement.kinvex) return { natural: null, kinvex: requirement };
  if (!anyOf?.length) return { natural: requirement, kinvex: null };
  const parts = anyOf.map(splitRequirementTree);
  const side = (kind: keyof RequirementParts): EvolutionRequirement | null => {
    const alternatives = parts.flatMap((part) => part[kind] ?? []);
    return alternatives.length > 0 ? { ...shared, anyOf: alternatives } : null;
  };
  return { natural: side("natural"), kinvex: side("kinvex") };
}
