/*
 * Supplies extra encounter fields that are looked up by the full encounter id: story scenes, an
 * assisted battle and a friend event. The keys must equal the ids that encounters end up with,
 * since an entry whose key matches none has no effect.
 */
import { EPISODE_TITLES } from "../../data/built-in/episodes";
import type { QuestEncounter } from "../../data/quests";
import { buildFriendEncounterScene, REUNION_EVENT } from "../../events/built-in/friend-encounter";
import { loadAdventureQuestScenes } from "../stories/scene-loading";

/**
 * The parameter types tie the slug to a known title and the scene to one of two exports, so a
 * misspelt name fails at compile time.
 */
function episode(
  slug: keyof typeof EPISODE_TITLES,
  scene: "ADVENTURE_SKARRIB_OPENING_SCENE" | "ADVENTURE_SKARRIB_AFTER_SCENE",
): Partial<QuestEncounter> {
  return {
    type: "Story",
    displayName: `EP. 01 - ${EPISODE_TITLES[slug]}`,
    sceneId: `adventure:episode-01:${slug}`,
    // Wrapped in a function so that the scenes are requested only when the encounter needs them,
    // not while this table is built.
    sceneLoader: async () => (await loadAdventureQuestScenes())[scene],
  };
}

/** Extra fields merged into individual built-in encounters, by encounter id. */
export const ENCOUNTER_OVERRIDES: ReadonlyMap<string, Partial<QuestEncounter>> = new Map([
  ["gruvo-zabro-island:area-1:event-trundel", episode("complete-opening", "ADVENTURE_SKARRIB_OPENING_SCENE")],
  ["gruvo-zabro-island:area-1:event-slubbin", episode("cliff-fall", "ADVENTURE_SKARRIB_AFTER_SCENE")],
  [
    "gruvo-zabro-island:area-1:boss-tessolk",
    {
      assistedBattle: {
        lead: {
          name: "Torvane",
          rosterId: "bazok-v1",
          asset: "torvane.png",
          stage: 4,
          power: 50,
          attribute: "Vaccine",
          skill: "xelcord/atk_s_04",
          deviceType: "bazok",
        },
      },
    },
  ],
  [
    "fodekc-adventure:area-4:friend-pyrrel",
    { eventRef: REUNION_EVENT, scene: buildFriendEncounterScene(`${REUNION_EVENT}-scene`) },
  ],
]);
