/*
 * Rewrites old adventure image paths to roster backgrounds, and turns the unlocks scattered
 * through quest data into uniform records. The path half walks content of any shape and tests each
 * string value it meets. The unlock half goes down from adventure to area to encounter and passes
 * each level's raw unlocks to one reader, along with the place they came from. That reader drops
 * entries without a usable id and fills gaps from the nearest level that has a value. Neither half
 * changes its input.
 */
import type { BackgroundUnlock, QuestAdventure, QuestArea, QuestEncounter } from "../../data/quests";
import { backgroundKey } from "../../events/scenes/story-progress";
import { trimmedKey } from "../../shared/names";
import { isRecord } from "../../shared/records";
import { trimmedText } from "../../shared/stored-values";
import { areaEncounters } from "./encounters";

/** Maps legacy quest backgrounds to the roster whose background replaces each. */
const ROSTER_BY_SCENE: ReadonlyMap<string, string> = new Map([
  ["bazok/backgrounds/Grasslands", "bazok-v1"],
  ["bazok/backgrounds/Desert", "bazok-v2"],
  ["bazok/backgrounds/Forest", "bazok-v3"],
  ["bazok/backgrounds/Mountains", "bazok-v4"],
  ["bazok/backgrounds/Beach", "bazok-v5"],
  ["quac/backgrounds/Lakeside", "quac-bvn"],
  ["quac/backgrounds/Underwater", "quac-kdt"],
  ["quac/backgrounds/Castle", "quac-gln"],
  ["quac/backgrounds/FlowerField", "quac-fwn"],
  ["quac/backgrounds/Factories", "quac-vnt"],
  ["quac/backgrounds/Sky", "quac-zlm"],
  ["quac/backgrounds/QuimbaContinent", "quac-qmr"],
  ["quac/backgrounds/WobrelIsland", "quac-wrd"],
]);
/**
 * The lazy group leaves the time of day out of the scene, so
 * "/assets/adventures/quac/backgrounds/SkyNight.png" gives "quac/backgrounds/Sky" and "Night".
 */
const SCENE_PATH = /^\/?(?:assets\/)?adventures\/(.+?)(Day|Dusk|Night)\.png$/;

/** Migrates a legacy background path; any other string is returned unchanged. */
export function mapQuestBackgroundPath(path: string): string {
  // Without a match the scene is empty and finds no roster, so the caller gets its own string
  // back, untrimmed.
  const [, scene = "", period = ""] = SCENE_PATH.exec(path.trim()) ?? [];
  const rosterId = ROSTER_BY_SCENE.get(scene);
  if (!rosterId) return path;
  // Day is the unsuffixed image: DesertDay becomes "rosters/bazok-v2/background.png" and
  // DesertDusk "rosters/bazok-v2/background-dusk.png".
  return `rosters/${rosterId}/background${period === "Day" ? "" : `-${period.toLowerCase()}`}.png`;
}

/** Deep-copies quest content, migrating every background path in it. */
export function mapQuestBackgroundPaths<Content>(content: Content): Content;
export function mapQuestBackgroundPaths(content: unknown): unknown {
  // The field name plays no part, so a matching path is migrated at whatever depth and under
  // whatever key it stands. Object keys stay as they are.
  if (typeof content === "string") return mapQuestBackgroundPath(content);
  if (Array.isArray(content)) return content.map((entry) => mapQuestBackgroundPaths(entry));
  if (!isRecord(content)) return content;
  return Object.fromEntries(
    Object.entries(content).map(([key, value]) => [key, mapQuestBackgroundPaths(value)]),
  );
}

/** Where in an adventure a background is unlocked. */
interface UnlockLocation {
  adventure: QuestAdventure;
  area?: QuestArea;
  areaIndex?: number;
  encounter?: QuestEncounter;
}

/** Collects every background that the adventures can unlock. */
export function collectBackgroundUnlocks(adventures: readonly QuestAdventure[]): BackgroundUnlock[] {
  return adventures.flatMap((adventure) => [
    ...readUnlocks([adventure.backgroundUnlocks], { adventure }),
    ...adventure.areas.flatMap((area, areaIndex) => [
      ...readUnlocks([area.backgroundUnlocks], { adventure, area, areaIndex }),
      ...areaEncounters(area).flatMap((encounter) =>
        readUnlocks(unlocksOf(encounter), { adventure, area, areaIndex, encounter }),
      ),
    ]),
  ]);
}

function unlocksOf({ backgroundUnlock, backgroundUnlocks, scene }: QuestEncounter): unknown[] {
  // Outcomes may be one object or a list; wrapping and flattening makes both a list that can be
  // filtered.
  const outcomes = [scene?.outcomes ?? []].flat();
  return [
    backgroundUnlock,
    backgroundUnlocks,
    outcomes.filter(({ type }) => trimmedKey(type) === "unlock-background"),
  ];
}

/** Quest data is inconsistent: it may have a single unlock instead of a list, and fields may be missing. */
function readUnlocks(authored: readonly unknown[], location: UnlockLocation): BackgroundUnlock[] {
  const { adventure, area, areaIndex = 0, encounter } = location;
  // The outer flat() opens one level of lists, so a lone unlock and a list of unlocks are read
  // alike. Missing fields arrive as undefined and are dropped by the record check.
  return authored.flat().flatMap((unlock) => {
    if (!isRecord(unlock)) return [];
    const key = backgroundKey(trimmedText(unlock["id"]) || trimmedText(unlock["value"]));
    if (!key) return [];
    const firstText = (...texts: unknown[]) => texts.map(trimmedText).find(Boolean) ?? "";
    // The authored fields are spread first so that the normalized ones below replace them. An
    // unlock's own values come first in each lookup, then the encounter's or area's, then the
    // adventure's.
    return {
      ...unlock,
      id: key.replace("background:", ""),
      adventureId: firstText(unlock["adventureId"], adventure.id),
      sourceRosterId: firstText(
        unlock["sourceRosterId"],
        unlock["rosterId"],
        area?.rosterId,
        adventure.rosterId,
      ),
      areaName: firstText(unlock["areaName"], area?.name),
      areaIndex,
      encounterId: firstText(unlock["encounterId"], encounter?.id),
      fallbackBackground: firstText(
        unlock["background"],
        encounter?.sceneBackground,
        area?.sceneBackground,
        encounter?.background,
        area?.background,
      ),
    };
  });
}
