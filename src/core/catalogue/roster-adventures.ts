/*
 * Finds the adventures that belong to one roster, for the catalogue build to normalise. The
 * roster's own list wins, then that of the original roster with the same id, and last a quest
 * generated from the roster's questsData. The generated quest reuses the stored areas, except for
 * two gilov rosters, whose affected areas are copied with a corrected enemy attribute so that the
 * source data stays unchanged.
 */
import { originalRosterList } from "../../data/built-in/authored-rosters";
import type { QuestAdventure, QuestAdventureData, QuestAreaData } from "../../data/quests";
import type { RosterRecord } from "../../data/rosters";

type Adventures = readonly (QuestAdventure | QuestAdventureData)[];

const GILOV_VERSION = /^X[A-F]$/;
/** Enemies that the XE and XF quest data lists with the wrong attribute, as 0-based [area, enemy]. */
const DATA_ENEMIES: readonly (readonly [number, number])[] = [
  [14, 0],
  [28, 1],
  [42, 2],
];
const DATA_ENEMY_ROSTERS: ReadonlySet<string> = new Set(["gilov-xe", "gilov-xf"]);

/** Returns the roster's own adventures, without the shared ones. */
export function rosterAdventures(roster: RosterRecord): Adventures {
  const authored = originalRosterList.find(({ id }) => id === roster.id);
  // An empty list counts as an answer, because ?? passes over only null and undefined: a roster
  // with questAdventures: [] gets no generated quest.
  return roster.questAdventures ?? authored?.questAdventures ?? deviceAdventures(roster);
}

/** The zurgo and gilov lines each get a quest built from the roster's areas. */
function deviceAdventures({ id, gilovVersion = "", questsData = [] }: RosterRecord): QuestAdventureData[] {
  if (questsData.length === 0) return [];
  const mapBackground = "background.png";
  if (id === "zurgo") {
    const name = "Tholgrath 70th Edition";
    const line = { family: "zurgo", format: "zurgo" };
    return [
      {
        id: "zurgo-tholgrath-70th",
        name,
        label: "THOLGRATH 70TH",
        ...line,
        mapBackground,
        areas: questsData,
      },
    ];
  }
  // The pattern is case-sensitive, so "xe" has to become "XE" before the test.
  const version = gilovVersion.toUpperCase();
  if (!GILOV_VERSION.test(version)) return [];
  return [
    {
      id: `${id}-quest`,
      name: `${version} Quest`,
      label: `${version} QUEST`,
      family: "gilov",
      format: "quest",
      formatLabel: "AREAS",
      mapBackground,
      rosterIds: [id],
      areas: DATA_ENEMY_ROSTERS.has(id) ? questsData.map(withDataEnemy) : questsData,
    },
  ];
}

function withDataEnemy(area: QuestAreaData, areaIndex: number): QuestAreaData {
  const [, dataEnemy] = DATA_ENEMIES.find(([index]) => index === areaIndex) ?? [];
  // Compares with undefined because 0 is a valid enemy index: area 14 yields 0, while an unlisted
  // area yields undefined.
  if (dataEnemy === undefined) return area;
  // An enemy stored as a bare name must become an object before it can carry an attribute.
  const enemies = area.enemies?.map((enemy, enemyIndex) =>
    enemyIndex === dataEnemy
      ? { ...(typeof enemy === "string" ? { name: enemy } : enemy), attribute: "Data" }
      : enemy,
  );
  return { ...area, enemies };
}
