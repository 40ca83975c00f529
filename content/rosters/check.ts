import type { SkillEffectAsset } from "../../src/data/battle";
import type { QuestAdventureData, QuestAreaData } from "../../src/data/quests";
import type { RosterRecord } from "../../src/data/rosters";

export interface RosterContent {
  readonly rosters: readonly RosterRecord[];
  readonly adventures: readonly QuestAdventureData[];
  readonly skillEffects: Readonly<Record<string, SkillEffectAsset>>;
}

function duplicates(names: readonly string[]): string[] {
  return names.filter((name, index) => names.indexOf(name) !== index);
}

function enemiesOf(areas: readonly QuestAreaData[] = []): string[] {
  return areas.flatMap(({ enemies = [] }) =>
    enemies.map((enemy) => (typeof enemy === "string" ? enemy : enemy.name)),
  );
}

/** `allSpecies` spans all rosters, because egg unlocks and fusion partners may refer to other rosters. */
function* problemsOf(
  { startOmbrix, ombrixData, questsData, eggUnlock, eggOptions = [] }: RosterRecord,
  allSpecies: ReadonlySet<string>,
  skills: ReadonlySet<string>,
): Generator<string> {
  const names = ombrixData.map(({ name }) => name);
  const known = new Set(names);
  for (const name of duplicates(names)) yield `lists ${name} twice`;
  for (const id of duplicates(eggOptions.map((egg) => egg.id))) yield `offers the egg ${id} twice`;
  for (const start of [startOmbrix, ...eggOptions.map(({ species }) => species)])
    if (!known.has(start)) yield `starts with ${start}, which it does not list`;
  for (const { name, nextEvolutions = [], skill } of ombrixData) {
    for (const { name: target, requirements: { kinvex } = {} } of nextEvolutions) {
      if (!known.has(target)) yield `leads from ${name} to ${target}, which it does not list`;
      const partner = kinvex ? kinvex.with?.split(" from ")[0] : undefined;
      if (partner && !allSpecies.has(partner))
        yield `lets ${name} fuse with ${partner}, which no roster lists`;
    }
    if (!skills.has(String(skill))) yield `gives ${name} the skill ${skill}, which has no effect`;
  }
  for (const enemy of enemiesOf(questsData))
    if (!known.has(enemy)) yield `has the quest enemy ${enemy}, which it does not list`;
  for (const name of [eggUnlock, ...eggOptions].flatMap((rule) => rule?.unlockAlbumSpecies ?? []))
    if (!allSpecies.has(name)) yield `unlocks an egg by ${name}, which no roster lists`;
}

/** Throws one error that lists every duplicate and broken reference. */
export function checkRosterContent({ rosters, adventures, skillEffects }: RosterContent): void {
  const skills = new Set(Object.values(skillEffects).map(({ legacyAssetId }) => legacyAssetId));
  const species = new Set(rosters.flatMap(({ ombrixData }) => ombrixData.map(({ name }) => name)));
  const problems = [
    ...duplicates(rosters.map(({ id }) => id)).map((id) => `Duplicate roster id ${id}`),
    ...duplicates(adventures.map(({ id }) => id)).map((id) => `Duplicate adventure id ${id}`),
    ...rosters.flatMap((roster) =>
      [...problemsOf(roster, species, skills)].map((text) => `${roster.id} ${text}`),
    ),
    ...adventures.flatMap(({ id, areas }) =>
      enemiesOf(areas)
        .filter((enemy) => !species.has(enemy))
        .map((enemy) => `${id} has the enemy ${enemy}, which no roster lists`),
    ),
  ];
  if (problems.length > 0) throw new Error(`Invalid roster content:\n${problems.join("\n")}`);
}
