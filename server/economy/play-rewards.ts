/*
 * Pays Bits for a cleared level at most once per account and UTC day. The claim checks the day's
 * list of levels, records the new one, and then has the economies grant what the capped number of
 * pops is worth. A repeated claim returns the current economy and zero Bits instead of failing.
 */
import { playLevelConfig, playRewardBits } from "../../src/core/activities/play-levels";
import { localDayKey } from "../../src/shared/time";
import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";
import type { Economies } from "./economies";

interface ClaimedLevels {
  /** The UTC date, as in "2026-03-04". */
  day: string;
  levels: number[];
}

/** Pays for cleared bubble levels, each once a day. */
export interface PlayRewards {
  claim(accountId: number, cleared: { level: number; pops: number }): object;
}

export function createPlayRewards(database: Database, economies: Economies, now: () => number): PlayRewards {
  const records = accountRecords<ClaimedLevels>(database, "play-levels");
  return {
    claim(accountId, cleared) {
      const { level, duration, spawnInterval } = playLevelConfig(cleared.level);
      const day = localDayKey(now(), 0);
      const record = records.read(accountId);
      // A record from another day counts as empty, so the next write replaces it and no cleanup is
      // needed.
      const levels = record?.day === day ? record.levels : [];
      if (levels.includes(level)) {
        return { claimed: false, reward: { level, bits: 0 }, economy: economies.read(accountId) };
      }
      records.write(accountId, { day, levels: [...levels, level] });
      // Cap the claim at the number of bubbles that the level spawns.
      const pops = Math.min(cleared.pops, 1 + Math.ceil(duration / spawnInterval));
      // For a duration of 10 and an interval of 3, the cap is 1 + 4 = 5 pops, however many were
      // reported.
      const bits = playRewardBits(level, pops);
      return { claimed: true, reward: { level, bits }, economy: economies.grant(accountId, { bits }) };
    },
  };
}
