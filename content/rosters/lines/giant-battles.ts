/*
 * Holds the battle data of the giants roster: the quest areas and the rotations of random
 * encounters. The areas are combined with attributes from the species book, while their powers
 * come from the table here, so one enemy can grow stronger between areas. Times and opponents are
 * written as compact rows and split into groups numbered from 0, and the care values of a species
 * refer to those numbers.
 */
import type { QuestAreaData } from "../../../src/data/quests";
import type { SpeciesBook } from "../../species/book";
import { DEFAULT_BACKGROUND } from "../records";

/** The enemies of each area with their powers, and what clearing it unlocks on the device. */
const KAIJU_AREAS: readonly (readonly [enemies: Readonly<Record<string, number>>, unlock?: string])[] = [
  [{ Buoyle: 10, Tholkin: 14, Torvane: 17 }, "Device Logo BG"],
  [{ Pyrrel: 14, Sludgeon: 18, Tugrunt: 22 }],
  [{ Stiltide: 23, Gustodon: 32, Dredgemaw: 42 }],
  [{ Pylonk: 34, Calderam: 40, Tholgar: 54, Viaduke: 60 }, "Kelsite BG 2"],
  [{ Sludgeon: 40, Tugrunt: 48, Smogalor: 72, Thundersail: 88 }],
  [{ Stiltide: 38, Torvane: 54, Slagmane: 88, Tholmaur: 110 }],
  [{ Dredgemaw: 54, Derrickon: 76, Gulfgullet: 92, Pharolith: 116, Fumarch: 140 }, "Evolution Unlocks"],
  [{ Calderam: 58, Craterback: 88, Riftwyrm: 110, Kelsarch: 140, Maelstrox: 160 }],
  [{ Viaduke: 80, Hollowthol: 110, Skyshoal: 140, Quaylossus: 160, Tholgrath: 188 }],
  [
    { Pharolith: 96, Tholmaur: 124, Breakwarden: 148, Ashmonarch: 174, "Tholgrath Zenith": 220 },
    "70th Logo BG",
  ],
];

/**
 * Turns each row into an area, taking the enemies in the order they are written. The last one
 * becomes the boss: in the first area Buoyle and Tholkin are ordinary battles and Torvane, with
 * power 17, is the boss. Reordering a row therefore changes its boss.
 */
export function buildKaijuAreas(book: SpeciesBook): QuestAreaData[] {
  // Ids run from 1 to 10, and the last area keeps its number as id though its name is "AREA F". An
  // area without an unlock gets null.
  return KAIJU_AREAS.map(([enemies, unlock = null], index) => ({
    id: index + 1,
    name: index === KAIJU_AREAS.length - 1 ? "AREA F" : `AREA ${index + 1}`,
    background: DEFAULT_BACKGROUND,
    unlock,
    enemies: Object.entries(enemies).map(([name, power], at, all) => ({
      name,
      attribute: book.find(name).attribute,
      power,
      type: at === all.length - 1 ? "Boss" : "Battle",
    })),
  }));
}

/**
 * Splits on single spaces, so a doubled space would add an empty word. The position of a row is
 * its group number; inserting a row shifts the groups after it.
 */
const byGroup = <Item>(rows: readonly string[], read: (word: string) => Item): Record<string, Item[]> =>
  Object.fromEntries(rows.map((row, group) => [group, row.split(" ").map(read)]));

/**
 * Groups differ in length: group 0 has four times and group 5 has six.
 */
export const KAIJU_ENCOUNTER_TIMES = byGroup(
  [
    "11:19 13:12 16:04 18:27",
    "10:43 14:27 16:55 19:04",
    "11:47 13:19 15:37 17:26 19:51",
    "09:47 12:10 14:44 18:03 20:20",
    "11:19 14:07 16:29 18:09 20:48",
    "10:12 13:12 15:09 17:06 19:04 21:12",
    "09:47 12:10 13:52 16:04 17:46 20:20",
    "10:43 12:33 14:27 16:55 18:27 20:48",
  ],
  String,
);

/** Rotations of 16 turns; "-" is a turn without an opponent. */
export const KAIJU_ENCOUNTER_OPPONENTS = byGroup(
  [
    "Buoyle Pyrrel - Tholkin Sludgeon - Buoyle Stiltide Pyrrel - Tholkin Gustodon - Buoyle Tholgar -",
    "Sludgeon - Pylonk Pyrrel - Tugrunt Gustodon Dredgemaw - Stiltide Torvane Calderam - Tholgar - Craterback",
    "Buoyle Gustodon - Dredgemaw Pylonk - Tholkin Viaduke - Calderam Tugrunt - Tholgar Torvane - Smogalor",
    "Viaduke - Smogalor Stiltide Derrickon - Slagmane - Thundersail Gulfgullet - Pharolith Fumarch - Riftwyrm Skyshoal",
    "Slagmane Pylonk - Gulfgullet Derrickon Craterback - Thundersail Riftwyrm - Pharolith Tholmaur - Maelstrox Quaylossus -",
    "- Sludgeon Pharolith - Tholmaur Fumarch Craterback - Kelsarch Skyshoal Riftwyrm - Maelstrox - Hollowthol Quaylossus",
    "Tholgar - Fumarch Tholmaur - Skyshoal Hollowthol - Maelstrox Quaylossus - Riftwyrm Breakwarden Ashmonarch - Tholgrath",
    "Tugrunt Kelsarch - Maelstrox Skyshoal - Quaylossus Craterback Breakwarden - Fumarch Ashmonarch Hollowthol Tholmaur - Tholgrath",
  ],
  (name) => (name === "-" ? null : name),
);
