/*
 * Works out what a won quest battle pays, without changing any state.
 * `estimateQuestEncounterReward` looks up the encounter, adds bonuses for position, stage, power
 * and type to a base amount, then rounds and caps the sum. The position comes from
 * `progressionOf`, which walks the areas of the whole adventure. `questEncounterKey` stands apart
 * and builds the text by which a payment is remembered.
 */
import type { QuestAdventure, QuestEncounter } from "../../data/quests";
import { trimmedKey } from "../../shared/names";
import { clamp, roundHalfUp, toInteger } from "../../shared/numbers";
import { nonNegative } from "../../shared/stored-values";
import { areaEncounters, isNonBattleEncounter } from "./encounters";

export type QuestReward = {
  bits: number;
  batteries: number;
  boss: boolean;
  encounterId: string;
  encounterName: string;
  /** The encounter's place among the adventure's battles, from 0 to 1. */
  progression: number;
};

interface RewardedWin {
  adventure: Pick<QuestAdventure, "areas">;
  /** 1-based. */
  areaIndex: number;
  encounterIndex: number;
  player: { stage?: number; basePower?: number; power?: number };
}

/** In Bits. */
const BASE_REWARD = 50;
const ROUNDING_STEP = 50;
const MAX_REWARD = 450;
const MAX_BOSS_REWARD = 500;
const LAST_BATTLE_BONUS = 200;
const STAGE_GAP_BONUS = 25;
const POWER_GAP_BONUS = 50;
const TYPE_BONUS: ReadonlyMap<string, number> = new Map([
  ["boss", 150],
  ["secret", 75],
  ["event", 25],
]);

const MAX_STAGE_GAP = 3;
/** As shares of the player's power, which counts as at least `MIN_POWER`. */
const MIN_POWER_GAP = -1;
const MAX_POWER_GAP = 1.5;
const MIN_POWER = 10;

/** What a win pays: more for a later battle and for a stronger opponent, and a battery for a boss. */
export function estimateQuestEncounterReward(win: RewardedWin): QuestReward {
  const { adventure, areaIndex, encounterIndex, player } = win;
  // An index past the area's last encounter gives an empty object, so the result still has a valid
  // shape, with an empty id and the name "ENEMY".
  const encounter: Partial<QuestEncounter> =
    areaEncounters(adventure.areas[areaIndex - 1])[encounterIndex] ?? {};
  const type = trimmedKey(encounter.type);
  const boss = type === "boss";
  const progression = progressionOf(win);

  // A stage missing on one side is taken from the other, which makes the gap 0.
  const playerStage = player.stage ?? encounter.stage ?? 0;
  const stageGap = clamp((encounter.stage ?? playerStage) - playerStage, -MAX_STAGE_GAP, MAX_STAGE_GAP);
  const playerPower = nonNegative(player.basePower ?? player.power);
  const powerGap =
    (nonNegative(encounter.power ?? encounter.basePower) - playerPower) / Math.max(MIN_POWER, playerPower);
  // A secret last battle can reach 50 + 200 + 75 + 75 + 75 = 475, which rounds to 500 and is then
  // capped at 450. An easy first battle can sink to 50 - 75 - 50 = -75 and is raised to 50.
  const bits =
    BASE_REWARD +
    progression * LAST_BATTLE_BONUS +
    stageGap * STAGE_GAP_BONUS +
    clamp(powerGap, MIN_POWER_GAP, MAX_POWER_GAP) * POWER_GAP_BONUS +
    (TYPE_BONUS.get(type) ?? 0);
  return {
    bits: clamp(
      roundHalfUp(bits / ROUNDING_STEP) * ROUNDING_STEP,
      BASE_REWARD,
      boss ? MAX_BOSS_REWARD : MAX_REWARD,
    ),
    batteries: boss ? 1 : 0,
    boss,
    encounterId: encounter.id ?? "",
    encounterName: encounter.name || "ENEMY",
    progression: roundHalfUp(progression, 4),
  };
}

/**
 * Non-battles take no place in the count, so the third of five battles gives 2 / 4 = 0.5. A sole
 * battle gives 0, as does an encounter that is not found among the battles.
 */
function progressionOf({ adventure, areaIndex, encounterIndex }: RewardedWin): number {
  const isWonBattle = adventure.areas.flatMap((area, place) =>
    areaEncounters(area).flatMap((encounter, index) =>
      isNonBattleEncounter(encounter) ? [] : [place + 1 === areaIndex && index === encounterIndex],
    ),
  );
  return Math.max(0, isWonBattle.indexOf(true)) / Math.max(1, isWonBattle.length - 1);
}

/** Identifies an encounter, so that its reward is paid once. */
export function questEncounterKey(adventureId: string, areaIndex: unknown, encounterIndex: unknown): string {
  return [adventureId.trim(), Math.max(1, toInteger(areaIndex)), Math.max(0, toInteger(encounterIndex))].join(
    ":",
  );
}
