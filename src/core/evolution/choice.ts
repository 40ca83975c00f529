/*
 * Decides which species a pet evolves into and reports the possible routes. A species' routes are
 * filtered by kind, checked against the pet's state, and reduced to a met flag plus a closeness
 * ratio that ranks the unmet ones. Choosing and listing share these steps and differ in the random
 * source: a real one rolls the chances, while `ALWAYS_PASS` shows what is possible. The pet's
 * state is read and never changed here.
 */
import type {
  EvolutionBranch,
  FusionPartner,
  RequirementCheck,
  RequirementState,
  RoutePath,
} from "../../data/evolution";
import type { EvolutionRequirement, ProvenanceKey, SpeciesEntry } from "../../data/rosters";
import { matchingFirst } from "../../shared/lists";
import { trimmedKey } from "../../shared/names";
import { clamp } from "../../shared/numbers";
import type { Random } from "../../shared/random";
import { analyzeRequirements, requirementRange } from "./requirements";
import { getKinvexRoutes, getNaturalRoutes, getRoutePaths } from "./routes";
import { isSpeciesUnlocked } from "./unlocks";

/**
 * Keys that `isCareMistakeFallback` skips, so a route that carries them can still count as a
 * catch-all.
 */
const PROVENANCE_KEYS: ReadonlySet<string> = new Set<ProvenanceKey>([
  "source",
  "sourceFiles",
  "sourceText",
  "sourceApi",
  "vitalSourceStats",
  "generated",
  "note",
]);
/**
 * Checks with these labels get no weight, so they neither raise nor lower a route's ratio.
 */
const UNSCORED_LABELS = new Set(["AUTOMATIC", "FALLBACK", "MODE CHANGE"]);

/** A random source that passes every chance check, to list what is possible without rolling. */
export const ALWAYS_PASS: Random = () => 0;

/**
 * `weight` counts the scored checks and `total` adds up their progress, so `total` stays between 0
 * and `weight`.
 */
interface Score {
  total: number;
  weight: number;
}

interface Candidate {
  route: RoutePath;
  isMet: boolean;
  /** 0 to 1; null when a blocking check is unmet. */
  ratio: number | null;
}

/** Picks the evolution target: the first met route, or else a fallback, or else the closest unmet route. */
export function chooseNaturalEvolution(
  state: RequirementState,
  species: SpeciesEntry | undefined,
  random: Random,
): string | null {
  return chooseAmong(state, timedRoutes(state, species), random);
}

/** The natural routes, and those that a friend met on a quest has opened. The latter are never the closest miss. */
function timedRoutes(state: RequirementState, species: SpeciesEntry | undefined): RoutePath[] {
  return getRoutePaths(species).filter(
    (route) =>
      route.routeKind === "natural" ||
      (route.routeKind === "quest_encounter" &&
        route.requirements.befriend &&
        analyzeRoute(state, route, ALWAYS_PASS).isMet),
  );
}

/** Like `chooseNaturalEvolution`, but limited to the routes to one target. */
export function checkEvolutionCandidate(
  state: RequirementState,
  species: SpeciesEntry | undefined,
  targetName: string,
  random: Random,
): string | null {
  const key = trimmedKey(targetName);
  // Without the test for an empty key, a blank target name would match a route whose name is also
  // blank.
  const routes = timedRoutes(state, species).filter(({ name }) => key !== "" && trimmedKey(name) === key);
  return chooseAmong(state, routes, random);
}

/** Rolls the candidate's chance. If it fails and was the only candidate, returns an open fallback instead. */
export function rollEvolution(
  state: RequirementState,
  species: SpeciesEntry | undefined,
  candidate: string,
  random: Random,
): string | null {
  const target = checkEvolutionCandidate(state, species, candidate, random);
  // The count assumes that chances pass, so the candidate whose roll just failed is still
  // included. With two or more candidates the failed roll stands, and no fallback is tried.
  if (target || listEvolutionCandidates(state, species).length > 1) return target;
  const fallbacks = getNaturalRoutes(species).filter(({ requirements }) => isFallback(requirements));
  return chooseAmong(state, fallbacks, random);
}

/**
 * A met route returns at once, so later routes make no draw. An open fallback is only remembered,
 * because an ordinary route further on may still be met. With a fallback listed before a route of
 * `randomChance` 0.5, a draw of 0.4 gives the route and 0.6 gives the fallback.
 */
function chooseAmong(state: RequirementState, routes: RoutePath[], random: Random): string | null {
  let fallback: string | null = null;
  const candidates: Candidate[] = [];
  for (const route of matchingFirst(routes, ({ requirements }) => requiresAreaF(requirements))) {
    if (isFallback(route.requirements)) {
      // Once a fallback is open, `??=` skips the check for later ones, so the first open one wins.
      fallback ??= isFallbackOpen(state, route, random) ? route.name : null;
      continue;
    }
    const candidate = analyzeRoute(state, route, random);
    if (candidate.isMet) return route.name;
    candidates.push(candidate);
  }
  // An open fallback beats a near miss. The result is null if there is none and each candidate has
  // an unmet blocking check.
  return fallback ?? closest(candidates)?.name ?? null;
}

/** Lists the species that the pet can evolve into now, assuming that every chance passes. */
export function listEvolutionCandidates(
  state: RequirementState,
  species: SpeciesEntry | undefined,
): string[] {
  // Locked targets go first, so they can't be listed even as the closest miss.
  const routes = timedRoutes(state, species).filter((route) =>
    isSpeciesUnlocked(state, targetOf(state, route)),
  );
  const candidates = routes
    .filter(({ requirements }) => !isFallback(requirements))
    .map((route) => analyzeRoute(state, route, ALWAYS_PASS));
  const met = candidates.filter(({ isMet }) => isMet).map(({ route }) => route);
  // One met area F route hides the other met routes, in keeping with the priority it has in
  // `chooseAmong`.
  const areaF = met.find(({ requirements }) => requiresAreaF(requirements));
  if (areaF) return [areaF.name];
  if (met.length > 0) return distinctNames(met);

  const fallbacks = routes.filter(
    (route) => isFallback(route.requirements) && isFallbackOpen(state, route, ALWAYS_PASS),
  );
  if (fallbacks.length > 0) return distinctNames(fallbacks);
  // The list may therefore hold a route that is not met yet; a single entry does not prove that
  // the pet can evolve.
  const best = closest(candidates);
  return best ? [best.name] : [];
}

/** Returns the result of a fusion with this partner, or null if no route matches. */
export function findFusionEvolution(
  state: RequirementState,
  species: SpeciesEntry | undefined,
  partner: FusionPartner | null,
  random: Random,
): string | null {
  if (!partner) return null;
  // The partner goes into a copy, so the checks see it while the pet's own state stays as it was.
  const withPartner = { ...state, kinvexPartner: partner };
  return (
    getKinvexRoutes(species).find((route) => analyzeRoute(withPartner, route, random).isMet)?.name ?? null
  );
}

/** Returns all branches of the species, met or not, for the evolution chart. */
export function getEvolutionBranches(
  state: RequirementState,
  species: SpeciesEntry | undefined,
): EvolutionBranch[] {
  const branches = getRoutePaths(species).map((route) => branchOf(state, route));
  const natural = branches.filter(({ routeKind }) => routeKind === "natural");
  // A fallback applies only when no ordinary natural route is met, so the chart must not show both
  // as met. The filtered array holds the same objects as `branches`, so the change reaches the
  // result.
  if (natural.some(({ met, fallback }) => met && !fallback)) {
    for (const branch of natural.filter(({ fallback }) => fallback)) markUnmet(branch);
  }
  return branches.sort((one, other) => one.range[0] - other.range[0]);
}

function branchOf(state: RequirementState, route: RoutePath): EvolutionBranch {
  const { requirements, routeKind, sourceRouteIndex } = route;
  const target = state.ombrixData?.find(({ name }) => trimmedKey(name) === trimmedKey(route.name));
  // A catch-all is analysed as a plain fallback, which spares the chart its three or more
  // alternatives.
  const isCatchAll = isCareMistakeFallback(requirements);
  const reqs = analyzeRequirements(
    state,
    isCatchAll ? { fallback: true } : requirements,
    target,
    ALWAYS_PASS,
  );
  return {
    name: route.name.toUpperCase(),
    asset: target?.asset ?? null,
    met: reqs.every(({ met }) => met),
    locked: !isSpeciesUnlocked(state, target),
    fallback: isFallback(requirements),
    routeKind,
    sourceRouteIndex,
    reqs,
    range: requirementRange(
      requirements.careScore ?? requirements.careMistakes ?? requirements.conditionHearts ?? [0, 100],
    ),
  };
}

function markUnmet(branch: EvolutionBranch): void {
  if (!branch.met) return;
  branch.met = false;
  // Only the fallback check is flipped; the branch's other conditions keep their own results.
  branch.reqs = branch.reqs.map((check) => (check.label === "FALLBACK" ? { ...check, met: false } : check));
}

/**
 * A route without checks counts as met. For one met check and one at progress 0.5, neither
 * blocking, the ratio is 1.5 / 2 = 0.75.
 */
function analyzeRoute(state: RequirementState, route: RoutePath, random: Random): Candidate {
  const checks = analyzeRequirements(state, route.requirements, targetOf(state, route), random);
  const score = scoreRequirementChecks(checks);
  return { route, isMet: checks.every(({ met }) => met), ratio: score && ratioOf(score) };
}

function targetOf(state: RequirementState, route: RoutePath): SpeciesEntry | undefined {
  return state.ombrixData?.find(({ name }) => name === route.name);
}

/** Returns the route with the best score; ties go to the earlier route. */
function closest(candidates: Candidate[]): RoutePath | undefined {
  let best: Candidate | undefined;
  // Sorting a copy by source index undoes the area F ordering before ties are settled. The
  // starting value of -1 lets a ratio of 0 win if nothing is better.
  for (const candidate of candidates.toSorted(bySourceIndex)) {
    if (candidate.ratio !== null && candidate.ratio > (best?.ratio ?? -1)) best = candidate;
  }
  return best?.route;
}

function bySourceIndex(one: Candidate, other: Candidate): number {
  return one.route.sourceRouteIndex - other.route.sourceRouteIndex;
}

/** Sums the progress of the checks; returns null if a blocking one is unmet. */
function scoreRequirementChecks(checks: RequirementCheck[]): Score | null {
  const sum: Score = { total: 0, weight: 0 };
  for (const check of checks) {
    const score = scoreCheck(check);
    if (!score) return null;
    sum.total += score.total;
    sum.weight += score.weight;
  }
  return sum;
}

function scoreCheck({ label, met, blocking, progress, options }: RequirementCheck): Score | null {
  // A check with alternatives takes the whole score of its best one, weight included: 2 of 3 beats
  // 1 of 2 and adds weight 3. It is null only if each alternative is blocked.
  if (options) {
    return options
      .map(({ checks }) => scoreRequirementChecks(checks))
      .reduce((best, score) => (score && (!best || ratioOf(score) > ratioOf(best)) ? score : best), null);
  }
  if (blocking && !met) return null;
  // A met blocking check is a gate, not progress, so it adds nothing.
  if (blocking || UNSCORED_LABELS.has(label)) return { total: 0, weight: 0 };
  return { total: met ? 1 : clamp(progress ?? 0, 0, 1), weight: 1 };
}

/**
 * With nothing to score the ratio is 1. Dividing 0 by 0 would give NaN, which loses every
 * comparison in `closest`.
 */
function ratioOf({ total, weight }: Score): number {
  return weight > 0 ? total / weight : 1;
}

/**
 * Looks into nested alternatives too; one that needs area F is enough.
 */
function requiresAreaF({ quacAreaF, anyOf = [] }: EvolutionRequirement): boolean {
  return !!quacAreaF || anyOf.some(requiresAreaF);
}

function isFallback(requirement: EvolutionRequirement): boolean {
  return !!requirement.fallback || isCareMistakeFallback(requirement);
}

/** A fallback may have conditions of its own. */
function isFallbackOpen(state: RequirementState, route: RoutePath, random: Random): boolean {
  const target = targetOf(state, route);
  if (!isSpeciesUnlocked(state, target)) return false;
  // A catch-all is open whatever the pet's care mistakes are; its alternatives are not checked.
  if (isCareMistakeFallback(route.requirements)) return true;
  // The flag is removed so that only the route's remaining conditions decide.
  const { fallback: _, ...conditions } = route.requirements;
  return analyzeRequirements(state, conditions, target, random).every(({ met }) => met);
}

/** Detects a catch-all route: three or more alternatives, each requiring at least four care mistakes. */
function isCareMistakeFallback(requirement: EvolutionRequirement): boolean {
  // Three alternatives with `careMistakes` of [4, 999] qualify, but two do not. Any other
  // condition set beside `anyOf`, such as `clearArea`, also rules the route out.
  const { anyOf = [] } = requirement;
  if (anyOf.length < 3 || !anyOf.every(({ careMistakes }) => isFourOrMore(careMistakes))) return false;
  return Object.entries(requirement).every(
    ([key, value]) => key === "anyOf" || PROVENANCE_KEYS.has(key) || value === undefined || value === null,
  );
}

/**
 * A plain number or a range with a lower top, such as [4, 8], does not count.
 */
function isFourOrMore(range: EvolutionRequirement["careMistakes"]): boolean {
  return Array.isArray(range) && range[0] >= 4 && range[1] >= 999;
}

/**
 * Keeps the first spelling of each name in route order, and drops names whose key is empty.
 */
function distinctNames(routes: RoutePath[]): string[] {
  const byKey = new Map<string, string>();
  for (const { name } of routes) {
    const key = trimmedKey(name);
    if (key && !byKey.has(key)) byKey.set(key, name);
  }
  return [...byKey.values()];
}
