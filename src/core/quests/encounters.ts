import type { QuestArea, QuestEncounter } from "../../data/quests";
import { trimmedKey } from "../../shared/names";

const MEETINGS: ReadonlySet<string> = new Set(["friend", "partner", "story"]);
/** Types that the player sees as a battle. */
const PLAIN_BATTLES: ReadonlySet<string> = new Set(["", "event", "dravik"]);

/** The area's encounters in order; older data keeps them under `enemies` and may only name them. */
export function areaEncounters(area: QuestArea | null | undefined): QuestEncounter[] {
  const encounters = area?.encounters ?? area?.enemies ?? [];
  return encounters
    .map((encounter) => (typeof encounter === "string" ? { name: encounter } : encounter))
    .filter(({ name }) => name);
}

/** Friends are met and stories are watched; everybody else is fought. */
export function isNonBattleEncounter({ type, scene, eventRef, nonBattle }: QuestEncounter): boolean {
  const kind = trimmedKey(type);
  return MEETINGS.has(kind) || (kind === "event" && Boolean(scene || eventRef || nonBattle));
}

/** What the encounter list calls it: "BATTLE", "BOSS", "FRIEND". */
export function encounterKind(encounter: QuestEncounter): string {
  const kind = trimmedKey(encounter.type);
  const isPlainBattle = PLAIN_BATTLES.has(kind) && !isNonBattleEncounter(encounter);
  return isPlainBattle ? "BATTLE" : kind.toUpperCase();
}

/** How many encounters clear an area: all up to its last boss; secret ones at the end are for the curious. */
export function requiredEncounterCount(area: QuestArea): number {
  const kinds = areaEncounters(area).map(({ type }) => trimmedKey(type));
  const lastBoss = kinds.lastIndexOf("boss");
  const last = lastBoss >= 0 ? lastBoss : kinds.findLastIndex((kind) => kind !== "secret");
  return last >= 0 ? last + 1 : kinds.length;
}
