import { readFileSync } from "node:fs";
import type { QuestAdventureData, QuestAreaData, QuestEnemyData } from "../../src/data/quests";
import { speciesKey } from "../../src/shared/names";
import type { SpeciesBook } from "../species/book";

/** The campaigns that every roster offers, in the order of the quest list. */
const ADVENTURES = [
  "bazok-zabro-island",
  "quac-bvn",
  "quac-kdt",
  "quac-gln",
  "quac-fwn",
  "quac-vnt",
  "quac-zlm",
  "quac-the-net",
  "quac-qmr",
  "quac-wrd",
  "quac-qasseth-sky",
  "quorl-loader-map-1",
  "quorl-loader-map-2",
  "quorl-loader-map-3",
  "quorl-loader-map-4",
  "quorl-ombriquartz",
  "gruvo-zabro-island",
  "fodekc-adventure",
];

/** "Forest Day: bazok-v3 ForestDay": the area's name, the roster that it is set in, and its scene. */
const AREA = /^(.+): (\S+) (\S+)$/;
/**
 * "41 75 Duskant": number in the guide, power, species. After the number, "c" marks a battle of the edition's own
 * quest and "s" a guest species from another egg line: "23s 27 Ottrin / quac-bvn Fese".
 */
const ENEMY = /^(\d+)([cs]?) (\d+) ([^/]+?)(?: \/ (\S+) (.+))?$/;
/** "Friend Ottrin", "Story THE CAMP", "Episode Trundel" or "Event AMBUSH = some:event-id". */
const MEETING = /^(Friend|Story|Episode|Event) (.+?)(?: = (\S+))?$/;
/** "World 7" applies to the rows below it in its area. */
const WORLD = /^World (\w+)$/;
const BAND = /(Day|Dusk|Night)$/;

function parseEnemy(line: string, area: QuestAreaData, book: SpeciesBook): QuestEnemyData {
  const [, number, mark, power, name, rosterId, eggLine] = ENEMY.exec(line) ?? [];
  if (!name) throw new Error(`Invalid enemy: ${line}`);
  const { stage, attribute } = book.find(name);
  const order = Number(number);
  const shared = {
    name,
    type: "Battle",
    stage,
    power: Number(power),
    attribute,
    sceneRosterId: area.rosterId,
    background: area.sceneBackground,
    routeOrder: order,
    sourceCode: speciesKey(name),
  };
  if (mark === "s") {
    const line = { round: order, egg1: eggLine, specialRoster: eggLine };
    return { ...shared, ...line, origin: "FANDU20-SPECIAL", rosterId, rosterIds: [] };
  }
  const rosterIds = area.rosterId ? [area.rosterId] : [];
  return mark === "c"
    ? { ...shared, origin: "BAZOK", afterRound: order, rosterIds }
    : { ...shared, origin: "FANDU20", fandu20Round: order, rosterIds };
}

function parseMeeting(line: string, area: QuestAreaData, book: SpeciesBook): QuestEnemyData | undefined {
  const [, type, name, eventRef] = MEETING.exec(line) ?? [];
  if (!name) return undefined;
  if (type === "Event" && !eventRef) throw new Error(`Missing event id: ${line}`);
  // An episode is an event that an override of the catalogue gives its scene.
  if (type === "Episode") return { name, type: "Event", nonBattle: true, background: area.sceneBackground };
  const stage = type === "Friend" ? book.find(name).stage : undefined;
  return { name, type, stage, eventRef, background: area.sceneBackground };
}

/** The last battle of an area is its boss. */
function parseEncounters(lines: readonly string[], area: QuestAreaData, book: SpeciesBook): QuestEnemyData[] {
  const encounters: QuestEnemyData[] = [];
  let world: string | undefined;
  for (const line of lines) {
    const [, nextWorld] = WORLD.exec(line) ?? [];
    if (nextWorld) world = nextWorld;
    else encounters.push({ ...(parseMeeting(line, area, book) ?? parseEnemy(line, area, book)), world });
  }
  const boss = encounters.findLast(({ type }) => type === "Battle");
  if (boss) boss.type = "Boss";
  return encounters;
}

/** README.md describes the format. */
export function parseAdventure(id: string, text: string, book: SpeciesBook): QuestAdventureData {
  const [head = "", ...blocks] = text.trimEnd().split("\n\n");
  const [name = "", mapBackground = ""] = head.split("\n");
  const family = id.replace(/-.*$/, "");

  const areas = blocks.map((block, index): QuestAreaData => {
    const [title = "", ...lines] = block.split("\n");
    const [, areaName, rosterId, scene = ""] = AREA.exec(title) ?? [];
    if (!areaName) throw new Error(`Invalid area: ${title}`);
    const area: QuestAreaData = {
      id: index + 1,
      name: areaName,
      background: mapBackground,
      sceneBackground: `adventures/${family}/backgrounds/${scene}.png`,
      rosterId,
      levelBand: BAND.exec(scene)?.[1] ?? "Night",
    };
    return { ...area, enemies: parseEncounters(lines, area, book) };
  });
  return { id, name, label: name, family, format: "quest", formatLabel: "ROUNDS", mapBackground, areas };
}

export function readAdventures(book: SpeciesBook): QuestAdventureData[] {
  return ADVENTURES.map((id) =>
    parseAdventure(id, readFileSync(new URL(`./quests/${id}.txt`, import.meta.url), "utf8"), book),
  );
}
