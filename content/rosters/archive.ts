/*
 * Builds the archived roster from its source table and the quest paths below. The table's species
 * and rules go through the shared rebuild, which supplies the entries and the starting egg. Each
 * rebuilt entry is then adapted to the archive, and the result is laid over a bare chart record.
 */
import type { QuestAreaData } from "../../src/data/quests";
import type { RosterRecord, SpeciesEntry } from "../../src/data/rosters";
import { alphanumericKey } from "../../src/shared/names";
import type { SpeciesBook } from "../species/book";
import { buildRosterFromSourceList } from "./rebuild";
import { BAZOK_TIMERS, buildLegacySettings } from "./records";
import { readChartTable } from "./tables";

const ID = "tarsel";

/** Quest paths by id; 999 is for testing. UNLOCKED_BY locks some species until their path is cleared. */
const PATHS: readonly (readonly [id: number, name: string, enemies: readonly string[]])[] = [
  [1, "MEADOW PATH", ["Pyrrel", "Moggurn", "Slogum"]],
  [2, "BROOK PATH", ["Moggurn", "Torgill", "Fenmaw"]],
  [3, "STONE PATH", ["Pyrrel", "Cindrath", "Bracknib"]],
  [4, "ORCHARD PATH", ["Slogum", "Torgill", "Torvane"]],
  [5, "HOLLOW PATH", ["Mulduff", "Slogum", "Fenmaw", "Cindrath"]],
  [6, "MILL PATH", ["Bracknib", "Torgill", "Fenmaw", "Torvane"]],
  [7, "THISTLE PATH", ["Cindrath", "Mulduff", "Bracknib", "Torvane"]],
  [8, "AMBER PATH", ["Torvane", "Cindrath", "Lumodd"]],
  [9, "HERON PATH", ["Torgill", "Fenmaw", "Mirehold"]],
  [10, "RAVINE PATH", ["Bracknib", "Cindrath", "Mirehold", "Lumodd"]],
  [11, "LANTERN PATH", ["Mulduff", "Lumodd", "Mirehold", "Metal Torvane (Virus)"]],
  [12, "ASHEN PATH", ["Cindrath", "Lumodd", "Metal Torvane (Virus)", "Lumogast"]],
  [13, "THUNDER PATH", ["Mirehold", "Metal Torvane (Virus)", "Quagmorr"]],
  [14, "CROWN PATH", ["Lumodd", "Mirehold", "Lumogast", "Quagmorr", "Torvanax"]],
  [15, "LAST PATH", ["Metal Torvane (Virus)", "Lumogast", "Quagmorr", "Torvanax"]],
  [999, "TEST PATH", ["Pyrrel"]],
];
/**
 * The values are ids from PATHS. Each species is unlocked by the first path that has it as an
 * enemy: Lumodd first appears in path 8 and is unlocked by 8. The keys must match the species
 * names exactly, or the entry gets no lock.
 */
const UNLOCKED_BY: Readonly<Record<string, number>> = {
  Mulduff: 5,
  Lumodd: 8,
  Mirehold: 9,
  "Metal Torvane (Virus)": 11,
  Lumogast: 12,
  Quagmorr: 13,
  Torvanax: 14,
};

function archived({ api: _, ...species }: SpeciesEntry): SpeciesEntry {
  // The image name is built anew from the species name, replacing whatever the rebuild put there.
  // Stages 0 and 1 get null as their sleep time, whatever the entry held.
  const { name, stage } = species;
  // A species without a path gets no unlockQuestId key at all, since spreading false adds nothing.
  const path = UNLOCKED_BY[name];
  return {
    ...species,
    asset: `${alphanumericKey(name)}.png`,
    sleepTime: stage < 2 ? null : species.sleepTime,
    ...(path !== undefined && { unlockQuestId: String(path) }),
  };
}

/** The old version of the first Color roster: the fallback for saved species that their roster no longer lists. */
export function buildArchiveRoster(book: SpeciesBook): RosterRecord {
  const { species, rules } = readChartTable(ID, book);
  const chart: RosterRecord = {
    id: ID,
    name: "Tarsel",
    banner: "Banner.png",
    description: "The first Color edition as it was archived.",
    assetsPath: `assets/${ID}/`,
    settings: buildLegacySettings("bazok"),
    startOmbrix: "",
    ombrixData: [],
  };
  // The chart goes in with no species and an empty start, and both are taken from the result.
  const { ombrixData, startOmbrix } = buildRosterFromSourceList(chart, species, rules, BAZOK_TIMERS);
  const questsData = PATHS.map(
    ([id, name, enemies]): QuestAreaData => ({
      id,
      name,
      enemies: [...enemies],
      background: "Backgrounds/Path.png",
    }),
  );
  // The chart is spread first so that the rebuilt values replace its empty ones.
  return { ...chart, startOmbrix, questsData, ombrixData: ombrixData.map(archived) };
}
