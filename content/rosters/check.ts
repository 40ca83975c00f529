/*
 * Checks finished rosters against themselves, against each other and against the shared
 * adventures. Names and skills of all rosters are gathered first, since some references may point
 * to any roster while others must stay within their own. Each check is a generator that yields the
 * rest of a sentence about one roster, and the roster's id is put in front later. Nothing is
 * thrown until all checks have run, so one failed build shows every problem found.
 */
import { rosterAdventures } from "../../src/core/catalogue/roster-adventures";
import { areaEncounters, isNonBattleEncounter } from "../../src/core/quests/encounters";
import type { SkillEffectAsset } from "../../src/data/battle";
import type { QuestAdventureData, QuestAreaData, QuestEnemyData } from "../../src/data/quests";
import type { EvolutionRequirement, RosterRecord, SpeciesEntry } from "../../src/data/rosters";
import { alternativesOf, findReach } from "./reachability";

export interface RosterContent {
  /** With their own adventures. */
  readonly rosters: readonly RosterRecord[];
  /** The adventures that all rosters share. */
  readonly adventures: readonly QuestAdventureData[];
  readonly skillEffects: Readonly<Record<string, SkillEffectAsset>>;
}

/** What a roster may refer to outside itself. */
interface World {
  readonly species: readonly SpeciesEntry[];
  /**
   * Names from all rosters, for references that may cross from one roster to another.
   */
  readonly names: ReadonlySet<string>;
  readonly adventures: readonly QuestAdventureData[];
  /**
   * Holds the legacyAssetId of each effect, not the key under which the effect is stored.
   */
  readonly skills: ReadonlySet<string>;
}

/**
 * Yields texts that continue after the roster id, as in "tarsel lists Pyrrel twice".
 */
type Check = (roster: RosterRecord, world: World) => Generator<string>;

function duplicates(names: readonly string[]): string[] {
  // Keeps every occurrence after the first, so a name listed three times is reported twice.
  return names.filter((name, index) => names.indexOf(name) !== index);
}

function encountersOf(areas: readonly QuestAreaData[] = []): QuestEnemyData[] {
  return areas.flatMap(areaEncounters);
}

function enemiesOf(areas: readonly QuestAreaData[] = []): string[] {
  // An encounter without a battle gives an empty list, which flatMap drops.
  return encountersOf(areas).flatMap((enemy) => (isNonBattleEncounter(enemy) ? [] : enemy.name));
}

/** Enemies that have neither a species nor, as story characters do, an image of their own. */
function unknownEnemies({ areas }: QuestAdventureData, names: ReadonlySet<string>): string[] {
  const enemies = encountersOf(areas).filter(({ asset }) => !asset);
  // The remaining enemies are wrapped as one area so that enemiesOf can sort out the encounters
  // without battle.
  return enemiesOf([{ enemies }]).filter((name) => !names.has(name));
}

function offeredAdventures(roster: RosterRecord, world: World): QuestAdventureData[] {
  return [...world.adventures, ...rosterAdventures(roster)];
}

/** Every name that must be one of the roster's own species, with what refers to it. */
function* ownReferences(roster: RosterRecord): Generator<readonly [string, unknown]> {
  const { ombriquorl = [], modeChanges = [], events = [], randomEncounters = [] } = roster;
  // The values may be nested lists with undefined in them, and checkSpecies flattens and filters
  // them.
  yield ["starts with", [roster.startOmbrix, roster.eggOptions?.map(({ species }) => species)]];
  for (const { name, nextEvolutions = [] } of roster.ombrixData)
    yield [`leads from ${name} to`, nextEvolutions.map((route) => route.name)];
  yield ["has the quest enemy", enemiesOf(roster.questsData)];
  yield ["lets a boss unlock", encountersOf(roster.questsData).map(({ unlockSpecies }) => unlockSpecies)];
  for (const { name, bases, components } of [...ombriquorl, ...modeChanges])
    yield ["has a recipe with", [name, bases, components]];
  for (const { opponent, allowedBases, rewards } of events)
    yield ["has an event with", [opponent, allowedBases, rewards?.friends]];
  for (const { opponent, unlockSpecies } of randomEncounters)
    yield ["has an encounter with", [opponent, unlockSpecies]];
  yield ["has an encounter with", Object.values(roster.randomEncounterOpponentGroups ?? {})];
  yield ["has the fragment donor", roster.fragmentDonors];
}

const checkSpecies: Check = function* (roster, { skills }) {
  const names = roster.ombrixData.map(({ name }) => name);
  for (const name of duplicates(names)) yield `lists ${name} twice`;
  // The set reports a name once per reference even if it is used there several times. The test for
  // a string skips optional fields that are not set.
  for (const [reference, value] of ownReferences(roster))
    for (const name of new Set([value].flat(3)))
      if (typeof name === "string" && !names.includes(name))
        yield `${reference} ${name}, which it does not list`;
  for (const { name, stage, skill } of roster.ombrixData) {
    // Only a stage-0 species may go without a skill, and one that it does have is still checked.
    // For later stages a missing skill is looked up as "undefined" and so gets reported.
    const isSkillOptional = stage === 0 && skill === undefined;
    if (!isSkillOptional && !skills.has(String(skill)))
      yield `gives ${name} the skill ${skill}, which has no effect`;
  }
};

function* requirementProblems(
  requirement: EvolutionRequirement,
  roster: RosterRecord,
  world: World,
): Generator<string> {
  const { kinvex, tagBattles, battleAgainst, albumSpecies, albumSpeciesMissing, worldCleared } = requirement;
  // A tag battle's partner is checked like a kinvex partner when the kinvex names none.
  const { with: partner = tagBattles?.with, attributes, stage } = kinvex || {};
  // A partner may carry its origin: "Ab from Ver.2" is looked up as "Ab".
  const partnerName = partner?.split(" from ")[0];
  if (partnerName && !world.names.has(partnerName)) yield `fuse with ${partnerName}, which no roster lists`;
  // One and the same species must have both the stage and one of the attributes. It may be in any
  // roster.
  const fits = (other: SpeciesEntry) => other.stage === stage && attributes?.includes(other.attribute ?? "");
  if (attributes && !world.species.some(fits))
    yield `fuse with a ${attributes.join(" or ")} species of stage ${stage}, which no roster lists`;
  // Flattening puts the single name and the two lists into one, and fields that are not set are
  // skipped.
  for (const name of [battleAgainst, albumSpecies, albumSpeciesMissing].flat())
    if (name && !world.names.has(name)) yield `depend on ${name}, which no roster lists`;
  if (worldCleared && !hasWorld(roster, world, worldCleared))
    yield `depend on the world ${worldCleared}, which no quest has`;
}

function hasWorld(roster: RosterRecord, world: World, id: string): boolean {
  // The encounter's world is turned into text because the id it is compared with is a string.
  return offeredAdventures(roster, world).some(({ areas }) =>
    encountersOf(areas).some((encounter) => String(encounter.world) === id),
  );
}

const checkRoutes: Check = function* (roster, world) {
  // Each alternative is checked by itself, and its problem completes a sentence such as "lets Ab
  // fuse with Cd, which no roster lists".
  for (const { name, nextEvolutions = [] } of roster.ombrixData)
    for (const requirement of nextEvolutions.flatMap(({ requirements }) => alternativesOf(requirements)))
      for (const problem of requirementProblems(requirement, roster, world)) yield `lets ${name} ${problem}`;

  const start = offeredAdventures(roster, world).find(({ id }) => id === roster.defaultQuestAdventureId);
  // The number of areas comes from the default adventure, or else from the roster's own quest
  // areas, or is 0 if it has neither.
  const areaCount = (start?.areas ?? roster.questsData ?? []).length;
  const { deadRoutes, lateEvolutions, unreachable } = findReach(roster, areaCount);
  for (const [from, to] of deadRoutes) yield `has a route from ${from} to ${to} that no care can take`;
  for (const [from, to] of lateEvolutions) yield `leaves ${from} too little time to become ${to}`;
  for (const name of unreachable) yield `lists ${name}, which no care can reach`;
};

const checkEggs: Check = function* ({ eggUnlock = {}, eggOptions = [] }, { names, adventures }) {
  for (const id of duplicates(eggOptions.map((egg) => egg.id))) yield `offers the egg ${id} twice`;
  const { albumSpecies = [], questDefeat, questAdventureComplete } = eggUnlock;
  // The unlock rule and the egg options can both ask for album species, so both are gathered. They
  // may come from any roster.
  const albumNames = [eggUnlock, ...eggOptions].flatMap((rule) => rule.unlockAlbumSpecies ?? []);
  for (const name of [...albumNames, ...albumSpecies])
    if (!names.has(name)) yield `unlocks an egg by ${name}, which no roster lists`;
  // Looks only among the shared adventures, so an egg cannot depend on an adventure that belongs
  // to a single roster.
  const areasOf = (id: string) => adventures.find((adventure) => adventure.id === id)?.areas;
  // An unknown adventure has no enemies, so it is reported here as well.
  if (questDefeat && !enemiesOf(areasOf(questDefeat.adventureId)).includes(questDefeat.enemy))
    yield `unlocks its egg by defeating ${questDefeat.enemy}, which is not in ${questDefeat.adventureId}`;
  if (questAdventureComplete && !areasOf(questAdventureComplete))
    yield `unlocks its egg by completing ${questAdventureComplete}, which is not a shared quest`;
};

const checkQuestsAndEvents: Check = function* (roster, world) {
  const { questAdventures = [], defaultQuestAdventureId: start, events = [] } = roster;
  // Only the roster's own adventures are checked here. The shared ones are checked once in
  // checkRosterContent, which would otherwise repeat their problems for each roster.
  for (const adventure of questAdventures)
    for (const name of unknownEnemies(adventure, world.names))
      yield `has the enemy ${name} in ${adventure.id}, which no roster lists`;
  if (start && !offeredAdventures(roster, world).some(({ id }) => id === start))
    yield `starts in the quest ${start}, which it does not offer`;
  for (const [index, { id, requiresEvent, world: worldId }] of events.entries()) {
    // Only events before this one in the list count, so the order of events matters and an event
    // cannot require itself.
    if (requiresEvent && !events.slice(0, index).some((earlier) => earlier.id === requiresEvent))
      yield `has the event ${id} after ${requiresEvent}, which is not an earlier event`;
    if (worldId && !hasWorld(roster, world, worldId))
      yield `has the event ${id} after the world ${worldId}, which no quest has`;
  }
};

const CHECKS = [checkSpecies, checkRoutes, checkEggs, checkQuestsAndEvents];

/** Throws one error that lists every duplicate, broken reference and unreachable species. */
export function checkRosterContent({ rosters, adventures, skillEffects }: RosterContent): void {
  const species = rosters.flatMap(({ ombrixData }) => ombrixData);
  const names = new Set(species.map(({ name }) => name));
  const skills = new Set(Object.values(skillEffects).map(({ legacyAssetId }) => legacyAssetId));
  const world: World = { species, names, adventures, skills };
  // Duplicate ids come first, then the problems of each roster in the order of CHECKS, then those
  // of the shared adventures.
  const problems = [
    ...duplicates(rosters.map(({ id }) => id)).map((id) => `Duplicate roster id ${id}`),
    ...duplicates(adventures.map(({ id }) => id)).map((id) => `Duplicate adventure id ${id}`),
    ...rosters.flatMap((roster) =>
      CHECKS.flatMap((check) => [...check(roster, world)]).map((text) => `${roster.id} ${text}`),
    ),
    ...adventures.flatMap((adventure) =>
      unknownEnemies(adventure, names).map(
        (name) => `${adventure.id} has the enemy ${name}, which no roster lists`,
      ),
    ),
  ];
  if (problems.length > 0) throw new Error(`Invalid roster content:\n${problems.join("\n")}`);
}
