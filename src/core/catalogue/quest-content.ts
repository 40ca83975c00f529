/*
 * Turns stored adventures into complete ones by giving each encounter an id, species data, a scene
 * or event where needed, and any override registered for it. Background paths are migrated first,
 * then every area's list is mapped one encounter at a time. Copies are returned at each level that
 * this code changes. The species index has to be built beforehand, as it is the only source for
 * missing stats.
 */
import type {
  QuestAdventure,
  QuestAdventureData,
  QuestArea,
  QuestAreaData,
  QuestEncounter,
} from "../../data/quests";
import { FRIEND_ENCOUNTER_EVENT } from "../../events/built-in/friend-encounter";
import { isFriendType } from "../../events/scenes/encounter-scene";
import { slug } from "../../shared/names";
import { mapQuestBackgroundPaths } from "../quests/quest-backgrounds";
import { loadStoryScene } from "../stories/scene-loading";
import { ENCOUNTER_OVERRIDES } from "./encounter-overrides";
import { findSpeciesByName, type SpeciesIndex } from "./species-index";

const DEFAULT_POWER = 10;

type StoredEncounter = QuestEncounter | string;

/**
 * The position of an encounter, needed only to build an id when none is stored.
 */
interface EncounterContext {
  adventureId: string;
  area: QuestAreaData;
  /** Both indexes are 0-based. */
  areaIndex: number;
  encounterIndex: number;
}

/** Fills in missing encounter fields from the catalogue's species. */
export function normalizeQuestAdventures(
  adventures: readonly (QuestAdventure | QuestAdventureData)[],
  index: SpeciesIndex,
): QuestAdventure[] {
  return adventures
    .filter(({ areas }) => areas.length > 0)
    .map(mapQuestBackgroundPaths)
    .map((adventure) => ({
      ...adventure,
      areas: adventure.areas.map((area, areaIndex): QuestArea => {
        const normalize = (stored: StoredEncounter, encounterIndex: number) =>
          normalizeQuestEncounter(stored, index, {
            adventureId: adventure.id,
            area,
            areaIndex,
            encounterIndex,
          });
        // Names are checked after mapping, so the indexes refer to positions in the stored list,
        // dropped encounters included.
        const encounters = (area.encounters ?? area.enemies ?? []).map(normalize).filter(({ name }) => name);
        // Writes the result back under the key it was read from; an area with neither list gets
        // empty enemies.
        return area.encounters ? { ...area, encounters } : { ...area, enemies: encounters };
      }),
    }));
}

function normalizeQuestEncounter(
  stored: StoredEncounter,
  index: SpeciesIndex,
  context: EncounterContext,
): QuestEncounter {
  const encounter = typeof stored === "string" ? { name: stored } : stored;
  // A roster named by the encounter is passed along, so that its version of the species can be
  // chosen.
  const known = findSpeciesByName(index, encounter.name, encounter.rosterId);
  const species = known?.entry;
  const id = encounter.id || questEncounterId(encounter, context);
  const override = ENCOUNTER_OVERRIDES.get(id);
  const { sceneId } = encounter;
  // The default friend event must not displace an event, scene or override that the encounter
  // already has.
  const isPlainFriend = !override && !encounter.eventRef && !encounter.scene && isFriendType(encounter.type);
  // Later spreads win: species data, then the stored encounter, then the override. The last three
  // fields come from the encounter or species even if an override sets them. Power uses ??, so a
  // stored 0 stays 0, whereas a skill of 0 counts as missing.
  return {
    asset: species?.asset,
    stage: species?.stage,
    rosterId: known?.roster.id,
    ...encounter,
    id,
    ...(isPlainFriend && { eventRef: FRIEND_ENCOUNTER_EVENT }),
    ...(sceneId && !encounter.scene && { sceneLoader: () => loadStoryScene(sceneId) }),
    ...override,
    attribute: encounter.attribute || species?.attribute || "Free",
    power: encounter.power ?? species?.basePower ?? DEFAULT_POWER,
    skill: encounter.skill || species?.skill || 1,
  };
}

/** Builds an id such as "bazok-zabro-island:area-1:battle-hartil". */
function questEncounterId({ type, name }: QuestEncounter, context: EncounterContext): string {
  const { adventureId, area, areaIndex, encounterIndex } = context;
  const word = (text: string) => slug(text) || "unknown";
  // An area without an id is numbered from 1, so the first becomes "area-1". Overrides are looked
  // up by the finished id, so changing this format would detach them.
  const areaSlug = word(String(area.id || areaIndex + 1));
  return `${word(adventureId)}:area-${areaSlug}:${word(type || "battle")}-${word(name || `encounter-${encounterIndex + 1}`)}`;
}
