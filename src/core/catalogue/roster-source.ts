/*
 * Decides which list of rosters the catalogue is built from, and in which order. A valid legacy
 * list wins if requested, then a valid canonical list, then the legacy list as a fallback, and
 * otherwise the result is empty. needsLegacyRosters applies the same tests beforehand, so that the
 * caller can skip loading the legacy data when it cannot affect the choice.
 */
import type { RosterRecord } from "../../data/rosters";
import { trimmedKey } from "../../shared/names";
import { trimmedText } from "../../shared/stored-values";
import type { RosterCatalogue } from "./current-catalogue";

/** Device lines and their rosters, in release order. */
const LINES: readonly (readonly [line: string, rosters: string])[] = [
  ["bazok", "v1 v2 v3 v4 v5"],
  ["quac", "bvn kdt gln fwn vnt zlm qmr wrd"],
  ["quaz", "bvn kdt gln fwn vnt zlm"],
  ["wendal", ""],
  ["zurgo", ""],
  ["gilov", "xa xb xc xd xe xf"],
  ["fandu20", "fula buru foma bedo beno fese lorvek nerrit binu fida"],
  ["qua20", "g20 z20 fula biso fonu femu fero fotu k fida fodu fatu binu"],
  ["xckd", "zov kdw bame-ex bulu-ex fote bani fanu fone busi fimi bidu fesu foso bumi bamu fasa buno-ex"],
  [
    "xckd",
    "fonu-ex fito-ex fisi bomu fodu badi-ex boni-ex belu-ex fudi-ex basu-ex feni-ex grv fvr bele foli",
  ],
  ["xckd", "buno-gp buto-gp fito-gp filu-gp"],
  ["xczf", "bumi 25th fadu bamu fasa beto fita fedi buta bosu fodu binu bome bitu firu"],
  ["vaddorin", ""],
  ["alien-crossover", ""],
  ["bivvel", ""],
];
/**
 * Flattens the lines into ids with a running rank: "bazok-v1" is 0, "bazok-v5" is 4 and "quac-bvn"
 * is 5. A line with an empty roster list stands for a single roster whose id is the line itself,
 * such as "wendal".
 */
const HISTORICAL_ROSTER_ORDER: ReadonlyMap<string, number> = new Map(
  LINES.flatMap(([line, rosters]) =>
    rosters.split(" ").map((roster) => (roster ? `${line}-${roster}` : line)),
  ).map((id, index) => [id, index]),
);

export interface RosterSources {
  canonicalRosters: readonly RosterRecord[];
  legacyRosters: readonly RosterRecord[];
  /** "legacy" prefers the legacy rosters. */
  requestedSource?: string;
}

interface SelectedRosters {
  source: RosterCatalogue["rosterDataSource"];
  rosters: readonly RosterRecord[];
}

/** Picks the first valid source, in order of preference. */
export function selectRosterSource(sources: RosterSources): SelectedRosters {
  const { canonicalRosters, legacyRosters, requestedSource } = sources;
  const hasLegacy = isValidRosterList(legacyRosters);
  // A request alone is not enough: if the legacy list is empty or invalid, the canonical list is
  // tried next.
  if (isLegacyRequested(requestedSource) && hasLegacy) return { source: "legacy", rosters: legacyRosters };
  if (isValidRosterList(canonicalRosters)) {
    return { source: "canonical", rosters: inHistoricalOrder(canonicalRosters) };
  }
  // Reached only when the canonical list is invalid; the separate source name tells this case from
  // a requested legacy list.
  if (hasLegacy) return { source: "legacy-fallback", rosters: legacyRosters };
  return { source: "unavailable", rosters: [] };
}

/** Whether the legacy rosters must be loaded before a source can be selected. */
export function needsLegacyRosters({
  canonicalRosters,
  requestedSource,
}: Omit<RosterSources, "legacyRosters">): boolean {
  return isLegacyRequested(requestedSource) || !isValidRosterList(canonicalRosters);
}

function isLegacyRequested(requestedSource: string | undefined): boolean {
  return trimmedKey(requestedSource) === "legacy";
}

/** Every roster needs a unique id. The lists are generated data, so the id may be missing despite its type. */
function isValidRosterList(rosters: readonly RosterRecord[]): boolean {
  // Ids are compared after trimming, so "meadow" and "meadow " collide and make the set smaller
  // than the list.
  const ids = new Set(rosters.map(({ id }) => trimmedText(id)));
  // The check for "" catches a single missing id, which the size comparison alone would accept as
  // unique.
  return rosters.length > 0 && ids.size === rosters.length && !ids.has("");
}

function inHistoricalOrder(rosters: readonly RosterRecord[]): RosterRecord[] {
  // Unlisted ids share a rank one past the last listed one, which puts them at the end.
  const rankOf = ({ id }: RosterRecord) => HISTORICAL_ROSTER_ORDER.get(id) ?? HISTORICAL_ROSTER_ORDER.size;
  // toSorted returns a new array, so the source list keeps its order, and it is stable, so rosters
  // of equal rank stay in sequence.
  return rosters.toSorted((one, other) => rankOf(one) - rankOf(other));
}
