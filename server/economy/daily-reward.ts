import { localDayKey } from "../../src/shared/time";
import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";
import type { Purses, RewardBundle } from "./purse";

/** One chest a day; the last one of a cycle brings a turn of the prize wheel. */
const DAILY_REWARDS: readonly RewardBundle[] = [
  { bits: 100 },
  { bits: 150 },
  { batteries: 1 },
  { bits: 200 },
  { bits: 250 },
  { bits: 150, batteries: 1 },
  { bits: 500, spins: 1 },
];

interface DailyRecord {
  /** Chests opened so far. */
  claims: number;
  lastClaimDay: string;
}

export interface DailyRewards {
  status(accountId: number): object;
  claim(accountId: number): object;
}

export function createDailyRewards(database: Database, purses: Purses, now: () => number): DailyRewards {
  const records = accountRecords<DailyRecord>(database, "daily-reward");

  function status(accountId: number) {
    const { claims, lastClaimDay } = records.read(accountId) ?? { claims: 0, lastClaimDay: null };
    const canClaim = lastClaimDay !== localDayKey(now());
    const last = (claims - 1) % DAILY_REWARDS.length;
    const next = claims % DAILY_REWARDS.length;
    return {
      canClaim,
      cycleDay: 1 + (canClaim ? next : last),
      track: DAILY_REWARDS,
      nextReward: DAILY_REWARDS[next],
      lastReward: DAILY_REWARDS[last] ?? null,
      lastClaimDay,
      nextClaimAt: canClaim ? now() : nextMidnight(now()),
    };
  }

  return {
    status,
    claim(accountId) {
      const { canClaim, nextReward: reward = {} } = status(accountId);
      if (!canClaim) return { claimed: false, status: status(accountId) };
      const claims = (records.read(accountId)?.claims ?? 0) + 1;
      records.write(accountId, { claims, lastClaimDay: localDayKey(now()) });
      const economy = purses.grant(accountId, reward);
      return { claimed: true, reward, economy, status: status(accountId) };
    },
  };
}

function nextMidnight(now: number): number {
  return new Date(now).setHours(24, 0, 0, 0);
}
