import type { QuestEncounter } from "../../data/quests";
import { buildFriendEncounterScene, REUNION_EVENT } from "../../events/built-in/friend-encounter";

/** Extra fields merged into individual built-in encounters, by encounter id. */
export const ENCOUNTER_OVERRIDES: ReadonlyMap<string, Partial<QuestEncounter>> = new Map([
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
