/*
 * Opens one reward chest per calendar day and moves an account along a repeating track of seven.
 * The stored record holds just a count of claims and the day of the last one; statusOf derives the
 * rest from it, and claim relies on that same status to decide whether to pay. Skipped days don't
 * reset the track, because the position depends on the count alone.
 */
import type { RewardBundle } from "../../src/data/economy";
import { localDayKey } from "../../src/shared/time";
import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";
import type { Economies } from "./economies";

/** One chest a day; the last of the cycle includes a prize-wheel spin. */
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
  /**
   * Null until the first claim. It equals no day key, so a new account can claim at once.
   */
  lastClaimDay: string | null;
}

const NOTHING_CLAIMED: DailyRecord = { claims: 0, lastClaimDay: null };

export interface DailyRewards {
  status(accountId: number): object;
  claim(accountId: number): object;
}

export function createDailyRewards(
  database: Database,
  economies: Economies,
  now: () => number,
): DailyRewards {
  const records = accountRecords<DailyRecord>(database, "daily-reward");
  const read = (accountId: number) => records.read(accountId) ?? NOTHING_CLAIMED;

  function statusOf({ claims, lastClaimDay }: DailyRecord) {
    const canClaim = lastClaimDay !== localDayKey(now());
    // Before the first claim this is -1, which finds no reward and is reported as null. After 7
    // claims, last is 6 and next is 0, so cycleDay shows 7 until the day changes and 1 from then
    // on.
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
    status: (accountId) => statusOf(read(accountId)),
    claim(accountId) {
      const record = read(accountId);
      const status = statusOf(record);
      if (!status.canClaim) return { claimed: false, status };
      const { nextReward: reward = {} } = status;
      // The count keeps growing past 7; the remainder in statusOf wraps it.
      const claimed = { claims: record.claims + 1, lastClaimDay: localDayKey(now()) };
      records.write(accountId, claimed);
      const economy = economies.grant(accountId, reward);
      return { claimed: true, reward, economy, status: statusOf(claimed) };
    },
  };
}

/**
 * Hour 24 rolls over to 00:00 of the following day, in the time zone of the process.
 */
function nextMidnight(now: number): number {
  return new Date(now).setHours(24, 0, 0, 0);
}
