/*
 * Turns the evolution requirements stored in a roster into forms tied to that roster's own quest.
 * `routeRules` resolves the quest and special area once, then returns a function that handles one
 * species at a time: the area F rewrite comes first, then the partner and area rewrites, and last
 * the split into natural and server-granted parts. `fixVictoryRanges` is a separate pass over a
 * whole roster that shares the route walker `rewriteRoute`. Stored objects are not mutated: a
 * change yields a copy, and several steps use `===` to detect that nothing changed.
 */
import { areaFRules } from "../../data/built-in/roster-tables";
import { isCrossoverDevicePet } from "../../data/device-lines";
import type { QuestAdventureData } from "../../data/quests";
import type {
  EvolutionRequirement,
  EvolutionRoute,
  ExternalRouteType,
  RosterRecord,
  SpeciesEntry,
} from "../../data/rosters";
import { alphanumericKey, trimmedKey } from "../../shared/names";
import { isRecord } from "../../shared/records";
import { stageEvolveMinutes } from "../evolution/timing";

/**
 * A rewrite must not modify its argument. Returning the same object signals "no change" to
 * `rewriteRoute`.
 */
type Rewrite = (requirement: EvolutionRequirement) => EvolutionRequirement;

const AREA_F_MINUTES = 1440;

/** In these lines, "12 to 15 victories" is a data error for "12 or more". */
const OPEN_VICTORIES_ROSTER = /^(?:fandu20|qua20)-/;
const LAST_FORM_STAGE = 6;
const LAST_FORM_MINUTES = 2880;

/** Requirements that only the server can grant, and the route type that each implies. */
const SERVER_ONLY: readonly (readonly [keyof EvolutionRequirement, ExternalRouteType])[] = [
  ["gilovSpecialEncounterCleared", "special_event"],
  ["befriend", "quest_encounter"],
];

/** Corrects the victory ranges and last-form timers of the two anniversary lines. */
export function fixVictoryRanges(roster: RosterRecord): RosterRecord {
  if (!OPEN_VICTORIES_ROSTER.test(roster.id)) return roster;
  // The timer changes only for stage 6 species with at least one route. Otherwise the condition
  // yields false, 0 or undefined, and spreading those adds nothing.
  const fix = (species: SpeciesEntry): SpeciesEntry => ({
    ...species,
    nextEvolutions: species.nextEvolutions?.map((route) => rewriteRoute(route, fixVictoryRangeRequirement)),
    ...(species.stage === LAST_FORM_STAGE &&
      species.nextEvolutions?.length && { timeToEvolve: LAST_FORM_MINUTES }),
  });
  return { ...roster, ombrixData: roster.ombrixData.map(fix) };
}

function fixVictoryRangeRequirement(requirement: EvolutionRequirement): EvolutionRequirement {
  const { currentStageWins, sourceText, sourceApi } = requirement;
  // A missing or non-array value leaves both bounds undefined, so the check below rejects it.
  const [min, max] = Array.isArray(currentStageWins) ? currentStageWins : [];
  if (min !== 12 || max !== 15) return requirement;
  // Only exactly [12, 15] gets here, and 999 serves as the open upper end.
  const opened: EvolutionRequirement = { ...requirement, currentStageWins: [12, 999] };
  if (typeof sourceText !== "string") return opened;
  // For example, "12 - 15 victories" becomes "12+ Victories"; the match ignores case and spaces
  // around the hyphen.
  const text = sourceText.replace(/12\s*-\s*15\s+Victories\b/gi, "12+ Victories");
  if (text === sourceText) return opened;
  // `sourceApi` is spread last, so a `sourceRequirementText` that it already holds wins over the
  // current text.
  const source = { sourceRequirementText: sourceText, ...(isRecord(sourceApi) && sourceApi) };
  return { ...opened, sourceText: text, sourceApi: source };
}

/** Returns a function that normalises a species' routes and evolution time for this roster. */
export function routeRules(
  roster: RosterRecord,
  adventures: readonly QuestAdventureData[],
): (species: SpeciesEntry) => Pick<SpeciesEntry, "nextEvolutions" | "timeToEvolve"> {
  const specialArea = specialAreaOf(roster, adventures);
  const isGiant = isCrossoverDevicePet({ rosterSettings: roster });
  const ownQuestId = isGiant ? roster.defaultQuestAdventureId : specialArea?.adventureId;
  // The special area is inserted as an object that already names its adventure, so `withOwnAreas`,
  // which converts only numbers, leaves it alone.
  const rewriteRequirement: Rewrite = (requirement) =>
    withOwnAreas(withSpecialArea(withPartner(requirement), specialArea), ownQuestId);
  return (stored) => {
    // This must come before `stageEvolveMinutes`, which has to see the `timeToEvolve` that the
    // area F rewrite sets.
    const species = applyAreaFRewrite(stored, roster.id);
    const routes = species.nextEvolutions ?? [];
    // The server split runs last so that the natural part is taken from requirements that already
    // have their partners and areas rewritten.
    return {
      nextEvolutions: routes.map((route) => withServerRequirements(rewriteRoute(route, rewriteRequirement))),
      timeToEvolve: stageEvolveMinutes(species),
    };
  };
}

/**
 * A route without requirements is returned as it is. One whose requirements have `anyOf` is always
 * copied, because `rewriteAlternatives` rebuilds that list.
 */
function rewriteRoute(route: EvolutionRoute, rewrite: Rewrite): EvolutionRoute {
  const requirements = route.requirements && rewriteAlternatives(route.requirements, rewrite);
  return requirements === route.requirements ? route : { ...route, requirements };
}

/**
 * Applies the rewrite to the outer requirement first, then to its alternatives at any depth.
 */
function rewriteAlternatives(requirement: EvolutionRequirement, rewrite: Rewrite): EvolutionRequirement {
  const rewritten = rewrite(requirement);
  const { anyOf } = rewritten;
  if (!anyOf) return rewritten;
  return { ...rewritten, anyOf: anyOf.map((alternative) => rewriteAlternatives(alternative, rewrite)) };
}

/** Rewrites a generic "clear area F" to Qasseth's area F, for the species in `areaFRules`. */
function applyAreaFRewrite(species: SpeciesEntry, rosterId: string): SpeciesEntry {
  const rule = areaFRules[rosterId];
  const isNamed = (names: readonly string[], name: string) =>
    names.some((known) => alphanumericKey(known) === alphanumericKey(name));
  if (!rule || !isNamed(rule.sources, species.name)) return species;

  // Set inside the callback, which `map` runs before the flag is read. The timer therefore changes
  // only if a route to the target really asked for area F.
  let isRewritten = false;
  const rewrite: Rewrite = (requirement) => {
    const { clearArea, ...others } = requirement;
    // Area numbers and objects that already name an adventure are left alone; "f" counts as "F".
    if (typeof clearArea !== "string" || clearArea.toUpperCase() !== "F") return requirement;
    isRewritten = true;
    return { ...others, quacAreaF: { area: "F", target: rule.target } };
  };
  const nextEvolutions = species.nextEvolutions?.map((route) =>
    isNamed([rule.target], route.name) ? rewriteRoute(route, rewrite) : route,
  );
  return isRewritten ? { ...species, nextEvolutions, timeToEvolve: AREA_F_MINUTES } : species;
}

/** Rewrites a tag-battle requirement to a fusion with the same partner. */
function withPartner(requirement: EvolutionRequirement): EvolutionRequirement {
  const partner = requirement.tagBattles?.with;
  if (!partner?.trim()) return requirement;
  // Everything else in `tagBattles` is dropped, while other fields of an existing `kinvex` survive
  // and its `with` is replaced.
  const { tagBattles: _, kinvex, ...others } = requirement;
  return { ...others, kinvex: { ...(kinvex || {}), with: partner } };
}

interface SpecialArea {
  adventureId: string;
  area: number | string;
}

/** Resolves the "special area" that some routes refer to: the last area of the roster's own adventure. */
function specialAreaOf(
  { id, deviceType, questsData }: RosterRecord,
  adventures: readonly QuestAdventureData[],
): SpecialArea | null {
  if (trimmedKey(deviceType) !== "gilov") return null;
  // Tries an adventure that lists this roster, then one whose id starts with the roster id and a
  // hyphen, then the sole adventure if there is just one.
  const own =
    adventures.find(({ rosterIds = [] }) =>
      rosterIds.some((owner) => trimmedKey(owner) === trimmedKey(id)),
    ) ??
    adventures.find((adventure) => adventure.id.startsWith(`${id}-`)) ??
    (adventures.length === 1 ? adventures[0] : undefined);
  // `questsData` is used only if no areas list was found. An empty list gives undefined and so no
  // special area.
  const area = (own?.areas ?? questsData)?.at(-1)?.id;
  return area === undefined ? null : { adventureId: own?.id ?? `${id}-quest`, area };
}

function withSpecialArea(requirement: EvolutionRequirement, area: SpecialArea | null): EvolutionRequirement {
  // Compares with undefined because false has a meaning: true becomes `clearArea`, false becomes
  // `areaNotCleared`.
  if (!area || requirement.gilovAreaSpCleared === undefined) return requirement;
  const { gilovAreaSpCleared, ...others } = requirement;
  return { ...others, [gilovAreaSpCleared ? "clearArea" : "areaNotCleared"]: { ...area } };
}

/** Limits plain area numbers to the roster's own quest; otherwise that area of any adventure would count. */
function withOwnAreas(
  requirement: EvolutionRequirement,
  adventureId: string | undefined,
): EvolutionRequirement {
  if (!adventureId) return requirement;
  const { clearArea, areaNotCleared } = requirement;
  // With the quest "reef-quest", `clearArea: 3` becomes `{ adventureId: "reef-quest", area: 3 }`.
  // Strings and objects stay as they are.
  return {
    ...requirement,
    ...(typeof clearArea === "number" && { clearArea: { adventureId, area: clearArea } }),
    ...(typeof areaNotCleared === "number" && { areaNotCleared: { adventureId, area: areaNotCleared } }),
  };
}

/** Separates the requirements that a pet can meet naturally from those that only the server grants. */
function withServerRequirements(route: EvolutionRoute): EvolutionRoute {
  const { requirements } = route;
  if (!requirements) return route;
  const natural = naturalPart(requirements);
  if (natural === requirements) return route;
  // Mixed routes keep their full requirements and carry the natural ones beside them.
  if (natural) return { ...route, serverNaturalRequirements: natural };
  // The order of `SERVER_ONLY` decides: a route that needs both kinds becomes "special_event".
  const [, routeType] = SERVER_ONLY.find(([key]) => requires(requirements, key)) ?? [];
  return { ...route, routeType };
}

/** Removes server-granted alternatives; returns null if nothing remains. */
function naturalPart(requirement: EvolutionRequirement): EvolutionRequirement | null {
  // A server-only key at this level rules out the whole requirement, including its alternatives.
  if (SERVER_ONLY.some(([key]) => requirement[key] !== undefined)) return null;
  const { anyOf } = requirement;
  if (!anyOf) return requirement;
  const natural = anyOf.map(naturalPart);
  // Returning the same object tells the caller that nothing was removed.
  if (natural.every((alternative, index) => alternative === anyOf[index])) return requirement;
  const left = natural.filter((alternative) => alternative !== null);
  return left.length > 0 ? { ...requirement, anyOf: left } : null;
}

/**
 * Searches nested alternatives too, since the key that made `naturalPart` return null may be at
 * any depth.
 */
function requires(requirement: EvolutionRequirement, key: keyof EvolutionRequirement): boolean {
  return requirement[key] !== undefined || (requirement.anyOf ?? []).some((other) => requires(other, key));
}
