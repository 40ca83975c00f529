import type { SkillEffectAsset } from "../../src/data/battle";
import type { QuestAdventureData, QuestAreaData } from "../../src/data/quests";
import type { RosterRecord } from "../../src/data/rosters";

export interface RosterContent {
  readonly rosters: readonly RosterRecord[];
  readonly adventures: readonly QuestAdventureData[];
  readonly skillEffects: Readonly<Record<string, SkillEffectAsset>>;
}

function repeated(names: readonly string[]): string[] {
  return names.filter((name, index) => names.indexOf(name) !== index);
}

function enemiesOf(areas: readonly QuestAreaData[] = []): string[] {
  return areas.flatMap(({ enemies = [] }) =>
    enemies.map((enemy) => (typeof enemy === "string" ? enemy : enemy.name)),
  );
}

function* problemsOf(roster: RosterRecord, skills: ReadonlySet<string>): Generator<string> {
  const names = roster.ombrixData.map(({ name }) => name);
  const known = new Set(names);
  for (const name of repeated(names)) yield `lists ${name} twice`;
  if (!known.has(roster.startOmbrix)) yield `starts with ${roster.startOmbrix}, which it does not list`;
  for (const { name, nextEvolutions = [], skill } of roster.ombrixData) {
    for (const route of nextEvolutions)
      if (!known.has(route.name)) yield `leads from ${name} to ${route.name}, which it does not list`;
    if (!skills.has(String(skill))) yield `gives ${name} the skill ${skill}, which has no effect`;
  }
  for (const enemy of enemiesOf(roster.questsData))
    if (!known.has(enemy)) yield `sends ${enemy} into a quest, which it does not list`;
  const unlocks = [roster.eggUnlock, ...(roster.eggOptions ?? [])].flatMap(
    (rule) => rule?.unlockAlbumSpecies ?? [],
  );
  for (const name of unlocks) if (!known.has(name)) yield `unlocks an egg by ${name}, which it does not list`;
}

/** Throws a list of everything that leads nowhere: saves and players would run into it. */
export function checkRosterContent({ rosters, adventures, skillEffects }: RosterContent): void {
  const skills = new Set(Object.values(skillEffects).map(({ legacyAssetId }) => legacyAssetId));
  const species = new Set(rosters.flatMap(({ ombrixData }) => ombrixData.map(({ name }) => name)));
  const problems = [
    ...repeated(rosters.map(({ id }) => id)).map((id) => `Two rosters are called ${id}`),
    ...repeated(adventures.map(({ id }) => id)).map((id) => `Two adventures are called ${id}`),
    ...rosters.flatMap((roster) => [...problemsOf(roster, skills)].map((text) => `${roster.id} ${text}`)),
    ...adventures.flatMap(({ id, areas }) =>
      enemiesOf(areas)
        .filter((enemy) => !species.has(enemy))
        .map((enemy) => `${id} sends ${enemy}, which no roster lists`),
    ),
  ];
  if (problems.length > 0) throw new Error(`The rosters do not hold together:\n${problems.join("\n")}`);
}
