/*
 * Turns an evolution requirement and a pet's state into a list of labelled checks with a met flag
 * and, for many of them, progress. analyzeRequirements runs the RULES table from top to bottom; a
 * rule picks out its key, compares the value with the state and returns one check, several or
 * null. The rules for area F and for alternatives call analyzeRequirements again, so nested checks
 * use the same random source as the outer ones. The label helpers at the end look up quest maps to
 * say where an area is and whether the pet is still too weak for it. Since some rules draw,
 * evaluating the same input twice can give two results.
 */
import { calculatePower } from "../../battle/power";
import type { RequirementCheck, RequirementOption, RequirementState } from "../../data/evolution";
import { FULL_HEARTS } from "../../data/pet-fields";
import type {
  AreaReference,
  CounterRange,
  CounterRequirementKey,
  EvolutionRequirement,
  SpeciesEntry,
  WinRatioSteps,
} from "../../data/rosters";
import { alphanumericKey } from "../../shared/names";
import { clamp, numberOrZero, roundHalfUp } from "../../shared/numbers";
import type { Random } from "../../shared/random";
import { nonNegative } from "../../shared/stored-values";
import { cellMeter } from "../device-lines/kelsites";
import { FIRST_FUSION_EGG } from "../eggs/fusion-eggs";
import { questAdventuresOf } from "../quests/adventures";
import { areaEncounters } from "../quests/encounters";
import { questFamilyOf, questMapLabel } from "../quests/families";
import {
  areaOfWorld,
  hasName,
  isAreaCleared,
  isFriendBefriended,
  isSlotUnlocked,
  isSpeciesKnown,
  isSpeciesUnlocked,
  isWorldCleared,
  kinvexPartnerMatches,
  libraryMapOf,
  storyRecordsOf,
} from "./unlocks";

/** The catalogue's value for "no maximum". Labels hide it, but comparisons still enforce it. */
const UNBOUNDED_MAX = 999;
/**
 * Applies where a requirement sets no steps of its own. A ratio of 65 reaches mid but not high and
 * gives a chance of 0.5; 40 gives 0.25, and 39 gives none.
 */
const WIN_RATIO_STEPS: WinRatioSteps = { high: 80, mid: 60, low: 40, midChance: 0.5, lowChance: 0.25 };

/** Replaces the area F requirement once its target is in the album. */
const AREA_F_FALLBACK_REQUIREMENT: EvolutionRequirement = {
  careMistakes: [0, 1],
  currentStageBattles: [15, UNBOUNDED_MAX],
  winRatioChance: true,
};
const AREA_F_LABEL = "CLEAR QASSETH STAGE F WITH THIS OMBRIX";

/** A fully trained pet has no chance against an enemy with more than this many times its power. */
const HOPELESS_POWER_RATIO = 1.1;
/** Cleared areas are inherited, so a grown pet can clear them for the young ones after it. */
const FOR_NEXT_LIFE = " WHEN GROWN, FOR THE NEXT LIFE";

/**
 * What a rule gets besides the requirement. The target is undefined inside alternatives, so rules
 * must cope without it.
 */
interface Evaluation {
  state: RequirementState;
  target: SpeciesEntry | undefined;
  random: Random;
}

type Rule = (requirement: EvolutionRequirement, evaluation: Evaluation) => Outcome;
/**
 * Null means that the rule doesn't apply and adds nothing to the list, which differs from an unmet
 * check.
 */
type Outcome = RequirementCheck | RequirementCheck[] | null;

/**
 * Evaluates a requirement to a list of checks. The order is fixed, because it determines the order of random
 * draws.
 */
export function analyzeRequirements(
  state: RequirementState,
  requirement: EvolutionRequirement,
  target: SpeciesEntry | undefined,
  random: Random,
): RequirementCheck[] {
  const evaluation = { state, target, random };
  const checks: RequirementCheck[] = [];
  for (const rule of RULES) {
    const outcome = rule(requirement, evaluation);
    if (outcome) checks.push(...listOf(outcome));
  }
  // Added before the lock check below, so a locked species without requirements lists both
  // AUTOMATIC and its lock.
  if (checks.length === 0) checks.push({ label: "AUTOMATIC", met: true });
  if (!isSpeciesUnlocked(state, target)) {
    // The lock is a blocking check of its own, so it holds even when all the species' requirements
    // are met.
    checks.push(condition(target?.unlockQuestId ? `QUEST ${target.unlockQuestId}` : "EVENT UNLOCK", false));
  }
  return checks;
}

/** Returns the inclusive [min, max] of a range. */
export function requirementRange(range: CounterRange): [number, number] {
  // A plain number is an exact value, not a minimum: 16 becomes [16, 16], so 17 fails as well.
  if (typeof range === "number") return [range, range];
  const [min, max] = Array.isArray(range) ? range : [range.min, range.max];
  // An open end becomes 0 or infinity, so { min: 4 } gives [4, Infinity] and callers can compare
  // without null checks.
  return [min ?? 0, max ?? Number.POSITIVE_INFINITY];
}

/**
 * Takes the first of three field names that is set. Without them the weaker meter decides: hunger
 * 3 and strength 2 give 2 hearts.
 */
function conditionHeartsOf(state: RequirementState): number {
  const hearts =
    state.conditionHearts ??
    state.condition ??
    state.condition_hearts ??
    Math.min(numberOrZero(state.hunger), numberOrZero(state.strength));
  return clamp(numberOrZero(hearts), 0, FULL_HEARTS);
}

/**
 * Draws can come from quacAreaF, randomChance, winRatioChance and anyOf, so moving one of these
 * past another hands them different numbers. The table is built while the module loads and calls
 * on and counter, which stand further down; that works because they are function declarations, and
 * would fail if they became constants.
 */
const RULES: readonly Rule[] = [
  counter(["careScore"], "CARE SCORE", ({ careScore }) => careScore),
  counter(["careMistakes"], "CARE MISTAKES", ({ careMistakes }) => careMistakes),
  counter(["trainingCount"], "TRAINING", ({ trainingCount }) => trainingCount),
  counter(["effort"], "EFFORT", ({ effort }) => effort),
  counter(["level"], "LEVEL", ({ gilovLevel }) => gilovLevel),
  counter(["overfeedCount", "overfeeds"], "OVERFEEDS", ({ overfeedCount }) => overfeedCount),
  counter(["sleepDisturbances"], "SLEEP DISTURB", ({ sleepDisturbances }) => sleepDisturbances),
  counter(["battles"], "BATTLES", ({ battles }) => battles),
  counter(["currentStageBattles", "stageBattles"], "STAGE BATTLES", ({ stageBattles }) => stageBattles),
  counter(["currentStageWins", "stageWins"], "STAGE WINS", ({ stageWins }) => stageWins),
  counter(["gilovQuestStageSixDefeats"], "QUEST STAGE VI", (state) => state.gilovQuestStageSixDefeats),
  counter(["winRatio"], "WIN %", ({ winRatio }) => winRatio),
  counter(["conditionHearts"], "CONDITION", conditionHeartsOf),

  on("alienHost", (hosts, { state }) =>
    condition(`HOST: ${upperCaseKeys(hosts)}`, hasName(listOf(hosts), state.alienLineage?.host ?? "")),
  ),
  on("alienOrigin", (origins, { state }) =>
    condition(
      `ORIGIN: ${upperCaseKeys(origins)}`,
      hasName(listOf(origins), state.alienLineage?.origin ?? ""),
    ),
  ),
  on("alienRoyal", (royal, { state }) =>
    condition(royal ? "ROYAL LINEAGE" : "NO ROYAL LINEAGE", !!state.alienLineage?.royal === royal),
  ),
  on("alienHostUnlockCount", (count, { state }) => {
    const hosts = storyRecordsOf(state).filter((record) => /^host:/i.test(record));
    // Records with the same alphanumeric key count once, so a host stored under two spellings in
    // different lists doesn't raise the total.
    const known = new Set(hosts.map(alphanumericKey)).size;
    const min = Math.max(0, count);
    return { ...amount(`HOST RECORDS: ${min}`, known, min), met: known >= min, blocking: true };
  }),
  on("storyUnlock", (records, { state }) => {
    const held = storyRecordsOf(state);
    const label = `RECORD: ${listOf(records).join(" + ").toUpperCase()}`;
    return condition(
      label,
      listOf(records).every((record) => hasName(held, record)),
    );
  }),
  on("quacAreaF", areaFChecks),
  on("zurgoKelsites", (range, { state }) => {
    if (!range) return null;
    const { color = "blue", min = 0, max = Number.POSITIVE_INFINITY } = range;
    const cells = cellMeter(state)[color];
    const target = Number.isFinite(max) ? `${min}-${max}` : `${min}+`;
    // The spread comes first so that progress can be replaced. amount would report full progress
    // for 112 cells with a maximum of 10, but a value over the maximum can't count as progress and
    // gives 0.
    return {
      ...amount(`KELSITES ${color.toUpperCase()}: ${target}`, cells, min),
      met: cells >= min && cells <= max,
      progress: cells > max ? 0 : progressOf(cells, min),
    };
  }),
  on("zurgoFragmentActive", (active, { state }) =>
    condition(active ? "KELSITE FRAGMENT" : "NO KELSITE FRAGMENT", !!state.zurgoFragmentActive === active),
  ),
  on("areaNotCleared", (area, { state }) =>
    condition(notClearedLabel(state, area), !isAreaCleared(state, area)),
  ),
  on("clearAreas", (areas, { state }) =>
    whenAny(areas, `CLEAR AREAS ${areas.map(areaText).join(" + ")}`, () =>
      areas.every((area) => isAreaCleared(state, area)),
    ),
  ),
  on("areasNotCleared", (areas, { state }) =>
    whenAny(
      areas,
      `AREAS ${areas.map(areaText).join(" + ")} NOT CLEARED`,
      () => !areas.some((area) => isAreaCleared(state, area)),
    ),
  ),
  on("clearAreaAs", (required, { state }) => {
    const area = required.area ?? required.id ?? "";
    const species = required.species || required.name || "";
    const clearedAs = state.gilovAreasClearedAs?.[area];
    // Both parts must hold: the area is cleared now, and the recorded species is the required one.
    // An empty species never matches.
    return condition(
      `CLEAR AREA ${area} AS ${species.toUpperCase()}`,
      species !== "" && isAreaCleared(state, area) && hasName([clearedAs], species),
    );
  }),
  on("gilovAreaSpCleared", (cleared, { state }) =>
    condition(`AREA SP ${cleared ? "CLEARED" : "NOT CLEARED"}`, !!state.gilovAreaSpCleared === cleared),
  ),
  on("gilovSpecialEncounterCleared", (cleared, { state }) => {
    // A completed event counts as a cleared encounter too, so the flag alone doesn't decide.
    const hasCleared = state.gilovSpecialEncounterCleared || !!state.gilovCompletedEvents?.length;
    return condition(`SPECIAL ENCOUNTER ${cleared ? "CLEARED" : "NOT CLEARED"}`, hasCleared === cleared);
  }),
  on("tagBattles", (required, { state }) => {
    const partner = required.with || required.partner || "";
    const min = Math.max(1, required.count ?? 1);
    // Without a partner the battles with all partners are added up: counts of 2 and 3 give 5. With
    // one, just the entries whose name matches are counted.
    const battles = Object.entries(state.tagBattleCounts ?? {})
      .filter(([name]) => !partner || hasName([name], partner))
      .reduce((sum, [, count]) => sum + nonNegative(count), 0);
    const label = `TAG BATTLES: ${battles}/${min}${partner && ` WITH ${partner.toUpperCase()}`}`;
    return { label, met: battles >= min, progress: progressOf(battles, min) };
  }),
  on("waitMinutes", (minutes, { state }) => {
    const min = Math.max(0, minutes);
    const waited = numberOrZero(state.evolvedTime) / 60;
    // The label rounds down but the comparison doesn't. After 599 seconds it shows 9/10 and the
    // check is unmet; at 600 seconds it is met.
    const label = `WAIT: ${Math.floor(waited)}/${Math.floor(min)} MIN`;
    return { ...condition(label, waited >= min), progress: progressOf(waited, min) };
  }),
  on("randomChance", (probability, { random }) => {
    const chance = clamp(probability, 0, 1);
    // Draws once even when the chance is 0 or 1, unlike the win-ratio rule, which skips the draw
    // in those cases.
    return chanceCheck(`${roundHalfUp(chance * 100)}% CHANCE`, chance, random() < chance);
  }),
  on("eggRoute", (routes, { state }) =>
    condition(
      `EGG: ${listOf(routes).join("/").toUpperCase()}`,
      hasName(listOf(routes), state.wendalEggRoute || state.eggRoute || FIRST_FUSION_EGG),
    ),
  ),
  on("albumSpecies", (names, { state }) => {
    // The label names the first missing species, so the player sees the next one to get. Once none
    // is missing, it lists them all.
    const missing = names.find((name) => !isSpeciesKnown(state, name));
    return whenAny(names, `ALBUM: ${missing ?? names.join(" + ")}`, () => missing === undefined);
  }),
  on("albumSpeciesMissing", (names, { state }) =>
    whenAny(
      names,
      `ALBUM MISSING: ${names.join(" + ")}`,
      () => !names.some((name) => isSpeciesKnown(state, name)),
    ),
  ),
  on("worldCleared", (world, { state }) => {
    const area = areaOfWorld(state, world);
    // Names the area to clear if the world has one in the pet's quests, and otherwise falls back
    // to the world's own name.
    const label = area ? clearLabel(state, area) : `WORLD ${world.toUpperCase()}`;
    return condition(label, isWorldCleared(state, world));
  }),
  on("eventWonAs", (name, { state }) =>
    condition(`EVENT AS: ${name.toUpperCase()}`, hasName(state.wendalEventEvolutionWins, name)),
  ),
  on("battleAgainst", (names, { state }) =>
    condition(
      `BATTLE AGAINST: ${upperCaseKeys(names)}${whereToMeet(state, listOf(names))}`,
      listOf(names).some((name) => hasName(state.stageBattleOpponents, name)),
    ),
  ),
  on("winRatioChance", (steps, evaluation) =>
    steps ? winRatioCheck(steps === true ? {} : steps, evaluation) : null,
  ),
  on("slotUnlocked", (slot, { state }) =>
    condition(slotsLabel(state, [slot], true), isSlotUnlocked(state, slot)),
  ),
  on("slotLocked", (slot, { state }) =>
    condition(slotsLabel(state, [slot], false), !isSlotUnlocked(state, slot)),
  ),
  on("slotsUnlocked", (slots, { state }) =>
    whenAny(slots, slotsLabel(state, slots, true), () =>
      slots.filter(numberOrZero).every((slot) => isSlotUnlocked(state, slot)),
    ),
  ),
  on("slotsLocked", (slots, { state }) =>
    whenAny(slots, slotsLabel(state, slots, false), () => !slots.some((slot) => isSlotUnlocked(state, slot))),
  ),
  on("clearArea", (area, { state }) => condition(clearLabel(state, area), isAreaCleared(state, area))),
  on("befriend", (friend, { state }) => {
    // The name is for the label; the match below gets the whole reference, which may hold more
    // than a name.
    const name = (typeof friend === "string" ? friend : friend.name) || "FRIEND";
    return condition(`BEFRIEND: ${name.toUpperCase()}`, isFriendBefriended(state, friend));
  }),
  on("kinvex", (required, { state }) => {
    if (!required) return null;
    const partner = required.with || required.attributes?.join("/");
    const stage = required.stage === undefined ? "" : ` STAGE ${required.stage}`;
    return condition(`KINVEX${partner ? `: ${partner}` : ""}${stage}`, kinvexPartnerMatches(state, required));
  }),
  on("anyOf", alternativeChecks),
  on("modeChange", (isSet) => (isSet ? { label: "MODE CHANGE", met: true } : null)),
  on("fallback", (isSet) => (isSet ? { label: "FALLBACK", met: true } : null)),
];

/** Creates a rule that runs only if the requirement has this key. */
function on<Key extends keyof EvolutionRequirement>(
  key: Key,
  check: (value: NonNullable<EvolutionRequirement[Key]>, evaluation: Evaluation) => Outcome,
): Rule {
  return (requirement, evaluation) => {
    const value = requirement[key];
    // Tests for undefined and null rather than falsiness, because false and 0 are real
    // requirements. For example, zurgoFragmentActive: false demands that no fragment is active.
    return value === undefined || value === null ? null : check(value, evaluation);
  };
}

/** Creates a rule for a counter range. Older data may use the second key. */
function counter(
  [key, legacyKey = key]: [CounterRequirementKey, CounterRequirementKey?],
  name: string,
  read: (state: RequirementState) => number | undefined,
): Rule {
  return (requirement, { state }) => {
    // The first key wins if both are set. A range of 0 is kept, since ?? skips just null and
    // undefined.
    const range = requirement[key] ?? requirement[legacyKey] ?? null;
    if (range === null) return null;
    const value = nonNegative(read(state));
    const [min, max] = requirementRange(range);
    // Shows a single number if there is no real maximum or if both ends are equal: [0, 999] gives
    // "0", 16 gives "16", and [0, 3] gives "0-3".
    const target = max >= UNBOUNDED_MAX || max === min ? min : `${min}-${max}`;
    // Compares with the real maximum, even where the label hides it, so 1000 battles fail [0,
    // 999].
    const met = value >= min && value <= max;
    return {
      label: `${name}: ${value}/${target}`,
      met,
      currentValue: value,
      targetValue: min,
      targetMax: max,
      progress: met ? 1 : value < min ? progressOf(value, min) : 0,
    };
  };
}

/**
 * Marks a check that closes the route while it is unmet. Counter checks don't set this flag.
 */
function condition(label: string, met: boolean): RequirementCheck {
  return { label, met, blocking: true };
}

function chanceCheck(label: string, chance: number, met: boolean): RequirementCheck {
  // Progress and influence show the chance, not the outcome, so a failed draw at 50 % still reads
  // 0.5.
  return { ...condition(label, met), influence: chance, progress: chance };
}

/** The progress fields of a check for a minimum value. */
function amount(label: string, value: number, min: number): Omit<RequirementCheck, "met"> {
  // Leaves met out of its type, so each caller has to decide it, for example to enforce a maximum
  // as well.
  return { label, currentValue: value, targetValue: min, progress: progressOf(value, min) };
}

/** Returns no check for an empty list. */
function whenAny(list: readonly unknown[], label: string, isMet: () => boolean): RequirementCheck | null {
  // isMet runs only for a filled list. Without this guard an empty list would add a condition that
  // is met automatically, since every is true for no items.
  return list.length > 0 ? condition(label, isMet()) : null;
}

/**
 * Has three outcomes: met for a target that was just won or authorized, care and battle checks for
 * a target already in the album, and a closed condition otherwise. The requirement's own target
 * takes precedence over the species being evaluated.
 */
function areaFChecks(
  required: NonNullable<EvolutionRequirement["quacAreaF"]>,
  { state, target, random }: Evaluation,
): Outcome {
  const name = required.target || target?.name || "";
  const { _quacAreaFImmediateTarget, _quacAreaFEvolutionAuthorizedTarget } = state;
  // The name must not be empty, so a requirement without any target falls through to the closed
  // condition.
  if (name && hasName([_quacAreaFImmediateTarget, _quacAreaFEvolutionAuthorizedTarget], name)) {
    return { label: AREA_F_LABEL, met: true };
  }
  const { _fieldGuideUnlocks = [], albumUnlocks = [], _quacAreaFUnlockedTargets = [] } = state;
  if (name && hasName([..._fieldGuideUnlocks, ...albumUnlocks, ..._quacAreaFUnlockedTargets], name)) {
    // The fallback requirement has no area F key, so this call can't recurse again. Its counters
    // don't block by themselves, hence the flag set on each check.
    return analyzeRequirements(state, AREA_F_FALLBACK_REQUIREMENT, target, random).map((check) => ({
      ...check,
      blocking: true,
    }));
  }
  return condition(AREA_F_LABEL, false);
}

function winRatioCheck(changes: Partial<WinRatioSteps>, { state, random }: Evaluation): RequirementCheck {
  // A requirement can change single steps: { high: 70 } keeps the default mid and low.
  const steps = { ...WIN_RATIO_STEPS, ...changes };
  const winRatio = nonNegative(state.winRatio);
  const chance = chanceByWinRatio(winRatio, steps);
  const label = `WIN RATIO: ${winRatio}/${steps.high}% · EVO CHANCE: ${roundHalfUp(chance * 100)}%`;
  // Draws only if the result is open. At 65 the chance is 0.5, so a draw of 0.4 passes and 0.5
  // fails; at 80 or at 39 no number is used up, which leaves the later draws unchanged.
  const met = chance >= 1 || (chance > 0 && random() < chance);
  return { ...chanceCheck(label, chance, met), currentValue: winRatio, targetValue: steps.high };
}

/**
 * Bounds are inclusive and tested from the top, so the steps must descend from high to low for
 * each of them to be reachable.
 */
function chanceByWinRatio(winRatio: number, steps: WinRatioSteps): number {
  if (winRatio >= steps.high) return 1;
  if (winRatio >= steps.mid) return steps.midChance;
  return winRatio >= steps.low ? steps.lowChance : 0;
}

/** A single alternative is unwrapped into its own checks. */
function alternativeChecks(alternatives: EvolutionRequirement[], { state, random }: Evaluation): Outcome {
  // Evaluates every alternative even after one has passed, so the number of draws doesn't depend
  // on which one succeeds, and the result can show them all.
  const options = alternatives.map((alternative): RequirementOption => {
    // No target is passed on, so an area F requirement in an alternative has to name its own.
    const checks = analyzeRequirements(state, alternative, undefined, random);
    return { label: optionLabel(checks), met: checks.every(({ met }) => met), checks };
  });
  const [only] = options;
  // An empty list counts as no requirement rather than as one that can't be met.
  if (!only) return null;
  if (options.length === 1) return only.checks;
  const labels = options.map(({ label }) => label).join(" OR ");
  return { label: `ANY OF ${options.length}: ${labels}`, met: options.some(({ met }) => met), options };
}

function optionLabel(checks: RequirementCheck[]): string {
  const labels = checks.map(({ label }) => label).filter((label) => label && label !== "AUTOMATIC");
  if (labels.length === 0) return "AUTOMATIC";
  // Two labels are joined in full. From three on, the first stands for the rest: three checks give
  // "CARE MISTAKES: 0/0 + 2 MORE".
  return labels.length > 2 ? `${labels[0]} + ${labels.length - 1} MORE` : labels.join(" + ");
}

function clearLabel(state: RequirementState, area: AreaReference): string {
  // A plain area number or letter names no adventure. The difficulty test then finds no map, so
  // the hint about the next life appears just for references that name one.
  const { adventureId } = typeof area === "object" ? area : {};
  const isTooHard =
    !isAreaCleared(state, area) && isAreaTooHard(state, adventureId, numberOrZero(areaText(area)));
  return `CLEAR ${areaLabel(state, area)}${isTooHard ? FOR_NEXT_LIFE : ""}`;
}

/** Whether an enemy on the way to the end of the area is too strong for the pet, however well it is trained. */
function isAreaTooHard(
  state: RequirementState,
  adventureId: string | undefined,
  areaNumber: number,
): boolean {
  const map = questAdventuresOf(state).find(({ id }) => id === adventureId);
  // Includes the areas before the requested one, because the pet has to pass them first. An
  // unknown map gives no enemies and so never counts as too hard.
  const enemies = map?.areas.slice(0, areaNumber).flatMap(areaEncounters) ?? [];
  // With a normal power target of 50 the limit is about 55, so an enemy of 56 is too strong.
  // Without a target the limit is infinite and no enemy is.
  const limit = (calculatePower(state).targets?.normal ?? Number.POSITIVE_INFINITY) * HOPELESS_POWER_RATIO;
  return enemies.some(({ power = 0 }) => power > limit);
}

/** Returns " IN AREA 6 OF THE NET", the first place in the pet's quests that has one of these enemies. */
function whereToMeet(state: RequirementState, names: string[]): string {
  for (const { id, areas } of questAdventuresOf(state)) {
    const index = areas.findIndex((area) => areaEncounters(area).some(({ name }) => hasName(names, name)));
    // Counts areas by their position in the adventure, not by their id, since an area may have
    // none.
    if (index >= 0) return ` IN AREA ${index + 1}${ofMap(state, id)}`;
  }
  return "";
}

function notClearedLabel(state: RequirementState, area: AreaReference): string {
  return `${areaLabel(state, area)} NOT CLEARED`;
}

function areaLabel(state: RequirementState, area: AreaReference): string {
  const { label = "", adventureId = "" } = typeof area === "object" ? area : {};
  // A custom label replaces both the area and the map, so "Sky F" becomes "SKY F". A blank one is
  // ignored after trimming.
  return label.trim().toUpperCase() || `AREA ${areaText(area)}${ofMap(state, adventureId)}`;
}

/** Returns " OF BOLVANE", as the map is called in the quest menu. */
function ofMap(state: RequirementState, adventureId: string): string {
  const adventures = questAdventuresOf(state);
  const map = adventures.find(({ id }) => id === adventureId);
  // Without a matching adventure the label stays short, as in "AREA 1", which also covers
  // references that name no map.
  if (!map) return "";
  // The map's index is taken among the maps of its own family, not among all adventures, and
  // starts at 0.
  const maps = adventures.filter((other) => questFamilyOf(other) === questFamilyOf(map));
  return ` OF ${questMapLabel(map, maps.indexOf(map))}`;
}

/** Library slots are unlocked by clearing the areas of the same numbers. */
function slotsLabel(state: RequirementState, slots: readonly number[], areUnlocked: boolean): string {
  const [name, numbers, map] = [slots.length > 1 ? "S" : "", slots.join("/"), libraryMapOf(state)];
  // A pet without a library map has no areas to point to, so the slots themselves are named, as in
  // "SLOT: 2" or "SLOTS LOCKED: 1/2".
  if (!map) return `SLOT${name}${areUnlocked ? "" : " LOCKED"}: ${numbers}`;
  const areas = `AREA${name} ${numbers}${ofMap(state, map)}`;
  if (!areUnlocked) return `${areas} NOT CLEARED`;
  // Slots that are already unlocked are skipped, so a strong enemy in a cleared area doesn't put
  // off the label to the next life.
  const isTooHard = slots.some((slot) => !isSlotUnlocked(state, slot) && isAreaTooHard(state, map, slot));
  return `CLEAR ${areas}${isTooHard ? FOR_NEXT_LIFE : ""}`;
}

function areaText(area: AreaReference): string {
  // Takes area before id and shows "?" if a reference has neither.
  return String(typeof area === "object" ? (area.area ?? area.id ?? "?") : area);
}

function progressOf(value: number, min: number): number {
  // A minimum of 0 counts as reached, which also avoids dividing by zero. Otherwise 12 of 16 gives
  // 0.75, and anything past the minimum stays at 1.
  return min > 0 ? Math.min(1, value / min) : 1;
}

function upperCaseKeys(names: string | string[]): string {
  // Labels show the alphanumeric key of a name instead of its stored spelling.
  return listOf(names).map(alphanumericKey).join("/").toUpperCase();
}

function listOf<Item>(items: Item | Item[]): Item[] {
  // An array comes back as the same object, so callers must not change the result.
  return Array.isArray(items) ? items : [items];
}
