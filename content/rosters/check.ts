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

/** `everywhere` names the species of all rosters: eggs open by any album entry, and a partner lives in another roster. */
function* problemsOf(
  { startOmbrix, ombrixData, questsData, eggUnlock, eggOptions = [] }: RosterRecord,
  everywhere: ReadonlySet<string>,
  skills: ReadonlySet<string>,
): Generator<string> {
  const names = ombrixData.map(({ name }) => name);
  const known = new Set(names);
  for (const name of repeated(names)) yield `lists ${name} twice`;
  for (const id of repeated(eggOptions.map((egg) => egg.id))) yield `offers the egg ${id} twice`;
  for (const start of [startOmbrix, ...eggOptions.map(({ species }) => species)])
    if (!known.has(start)) yield `starts with ${start}, which it does not list`;
  for (const { name, nextEvolutions = [], skill } of ombrixData) {
    for (const { name: target, requirements: { kinvex } = {} } of nextEvolutions) {
      if (!known.has(target)) yield `leads from ${name} to ${target}, which it does not list`;
      const partner = kinvex ? kinvex.with?.split(" from ")[0] : undefined;
      if (partner && !everywhere.has(partner))
        yield `lets ${name} fuse with ${partner}, which no roster lists`;
    }
    if (!skills.has(String(skill))) yield `gives ${name} the skill ${skill}, which has no effect`;
  }
  for (const enemy of enemiesOf(questsData))
    if (!known.has(enemy)) yield `sends ${enemy} into a quest, which it does not list`;
  for (const name of [eggUnlock, ...eggOptions].flatMap((rule) => rule?.unlockAlbumSpecies ?? []))
    if (!everywhere.has(name)) yield `unlocks an egg by ${name}, which no roster lists`;
}

/** Throws a list of everything that leads nowhere: saves and players would run into it. */
export function checkRosterContent({ rosters, adventures, skillEffects }: RosterContent): void {
  const skills = new Set(Object.values(skillEffects).map(({ legacyAssetId }) => legacyAssetId));
  const species = new Set(rosters.flatMap(({ ombrixData }) => ombrixData.map(({ name }) => name)));
  const problems = [
    ...repeated(rosters.map(({ id }) => id)).map((id) => `Two rosters are called ${id}`),
    ...repeated(adventures.map(({ id }) => id)).map((id) => `Two adventures are called ${id}`),
    ...rosters.flatMap((roster) =>
      [...problemsOf(roster, species, skills)].map((text) => `${roster.id} ${text}`),
    ),
    ...adventures.flatMap(({ id, areas }) =>
      enemiesOf(areas)
        .filter((enemy) => !species.has(enemy))
        .map((enemy) => `${id} sends ${enemy}, which no roster lists`),
    ),
  ];
  if (problems.length > 0) throw new Error(`The rosters do not hold together:\n${problems.join("\n")}`);
}
