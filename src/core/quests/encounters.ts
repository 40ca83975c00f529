import type { QuestArea, QuestEncounter } from "../../data/quests";
import { trimmedKey } from "../../shared/names";

const NON_BATTLE_TYPES: ReadonlySet<string> = new Set(["friend", "partner", "story"]);
/** Types that the player sees as a battle. */
const PLAIN_BATTLES: ReadonlySet<string> = new Set(["", "event", "dravik"]);

/** The area's encounters in order. Older data stores them under `enemies`, sometimes as bare names. */
export function areaEncounters(area: QuestArea | null | undefined): QuestEncounter[] {
  const encounters = area?.encounters ?? area?.enemies ?? [];
  return encounters
    .map((encounter) => (typeof encounter === "string" ? { name: encounter } : encounter))
    .filter(({ name }) => name);
}

/** Whether the encounter plays a scene instead of a battle. */
export function isNonBattleEncounter({ type, scene, eventRef, nonBattle }: QuestEncounter): boolean {
  const kind = trimmedKey(type);
  return NON_BATTLE_TYPES.has(kind) || (kind === "event" && Boolean(scene || eventRef || nonBattle));
}

/** The label in the encounter list, such as "BATTLE", "BOSS" or "FRIEND". */
export function encounterKind(encounter: QuestEncounter): string {
  const kind = trimmedKey(encounter.type);
  const isPlainBattle = PLAIN_BATTLES.has(kind) && !isNonBattleEncounter(encounter);
  return isPlainBattle ? "BATTLE" : kind.toUpperCase();
}

/** The number of encounters needed to clear an area: all up to its last boss. Trailing secret ones are optional. */
export function requiredEncounterCount(area: QuestArea): number {
  const kinds = areaEncounters(area).map(({ type }) => trimmedKey(type));
  const lastBoss = kinds.lastIndexOf("boss");
  const last = lastBoss >= 0 ? lastBoss : kinds.findLastIndex((kind) => kind !== "secret");
  return last >= 0 ? last + 1 : kinds.length;
}
