/*
 * Fills in authored quest encounters, which may be as short as a bare opponent name, so that they
 * carry an id, attribute, power and skill. The rosters are indexed once, then each adventure is
 * copied with migrated background paths and its encounters are completed one by one. Catalogue
 * data is the base, authored data goes over it, and overrides found by encounter id are applied on
 * top.
 */
import type {
  QuestAdventure,
  QuestAdventureData,
  QuestArea,
  QuestAreaData,
  QuestEncounter,
  QuestEnemyData,
} from "../../data/quests";
import type { RosterRecord } from "../../data/rosters";
import { FRIEND_ENCOUNTER_EVENT } from "../../events/friend-encounter";
import { alphanumericKey, slug, trimmedKey } from "../../shared/names";
import { ENCOUNTER_OVERRIDES } from "./encounter-overrides";
import { mapQuestBackgroundPaths } from "./quest-backgrounds";

const FRIEND_TYPES: ReadonlySet<string> = new Set(["friend", "partner"]);

const WEAKEST_POWER = 10;

/**
 * A plain string is an encounter of which only the name was authored.
 */
type StoredEncounter = QuestEncounter | string;
/** What the catalogue knows of an opponent, by its name and by "<roster id>:<name>". */
type OpponentIndex = ReadonlyMap<string, QuestEnemyData>;

interface EncounterPlace {
  adventureId: string;
  area: QuestAreaData;
  /** Both counted from 0. */
  areaIndex: number;
  encounterIndex: number;
}

/** Completes the encounters of adventures from the species of these rosters. */
export function normalizeQuestAdventures(
  adventures: readonly (QuestAdventure | QuestAdventureData)[],
  rosters: readonly RosterRecord[],
): QuestAdventure[] {
  const opponents = indexOpponents(rosters);
  return adventures
    .filter(({ areas }) => areas.length > 0)
    .map(mapQuestBackgroundPaths)
    .map((adventure) => ({
      ...adventure,
      areas: adventure.areas.map((area, areaIndex): QuestArea => {
        const complete = (stored: StoredEncounter, encounterIndex: number) =>
          completeEncounter(stored, opponents, {
            adventureId: adventure.id,
            area,
            areaIndex,
            encounterIndex,
          });
        // Names are filtered after completion, so a dropped entry still counts in encounterIndex
        // and the generated ids of later encounters don't shift.
        const encounters = (area.encounters ?? area.enemies ?? []).map(complete).filter(({ name }) => name);
        return area.encounters ? { ...area, encounters } : { ...area, enemies: encounters };
      }),
    }));
}

function indexOpponents(rosters: readonly RosterRecord[]): OpponentIndex {
  const opponents = new Map<string, QuestEnemyData>();
  for (const { id: rosterId, ombrixData } of rosters) {
    for (const { name, asset, stage, attribute, basePower: power, skill = 1 } of ombrixData) {
      const opponent = { name, asset, rosterId, stage, attribute, power, skill };
      const key = alphanumericKey(name);
      opponents.set(`${rosterId}:${key}`, opponent);
      // The qualified key is exact, while the bare name belongs to the first roster that has it.
      // Roster order therefore decides who answers an encounter without a rosterId.
      if (!opponents.has(key)) opponents.set(key, opponent);
    }
  }
  return opponents;
}

function completeEncounter(
  stored: StoredEncounter,
  opponents: OpponentIndex,
  place: EncounterPlace,
): QuestEncounter {
  const encounter = typeof stored === "string" ? { name: stored } : stored;
  const key = alphanumericKey(encounter.name);
  const known = opponents.get(`${encounter.rosterId}:${key}`) ?? opponents.get(key);
  // The id has to be settled before the lookup below, because overrides are keyed by it.
  const id = encounter.id || questEncounterId(encounter, place);
  const override = ENCOUNTER_OVERRIDES.get(id);
  // An event, scene or override already says how the encounter plays, so only friends without one
  // get the shared friend event.
  const isPlainFriend =
    !override && !encounter.eventRef && !encounter.scene && FRIEND_TYPES.has(trimmedKey(encounter.type));
  // An authored power of 0 is kept because of ??, whereas an empty attribute or a skill of 0 falls
  // through to the catalogue and then to the default.
  return {
    ...known,
    ...encounter,
    id,
    ...(isPlainFriend && { eventRef: FRIEND_ENCOUNTER_EVENT }),
    ...override,
    attribute: encounter.attribute || known?.attribute || "Free",
    power: encounter.power ?? known?.power ?? WEAKEST_POWER,
    skill: encounter.skill || known?.skill || 1,
  };
}

/** "bazok-zabro-island:area-1:battle-hartil" */
function questEncounterId({ type, name }: QuestEncounter, place: EncounterPlace): string {
  const { adventureId, area, areaIndex, encounterIndex } = place;
  const word = (text: string) => slug(text) || "unknown";
  // Areas without an id are numbered from 1, so areaIndex 0 gives "area-1". In the same way a
  // nameless encounter at index 2 ends in "encounter-3".
  const areaSlug = word(String(area.id || areaIndex + 1));
  return `${word(adventureId)}:area-${areaSlug}:${word(type || "battle")}-${word(name || `encounter-${encounterIndex + 1}`)}`;
}
