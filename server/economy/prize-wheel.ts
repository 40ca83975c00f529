/*
 * Shows a daily wheel of prizes and lets an account trade a stored spin for one of them. Two
 * sources of chance are kept apart: the date alone decides which prizes are on the wheel, while
 * the random source passed in picks the winner. Nothing about the wheel is stored, since it can be
 * rebuilt from the day at any time.
 */
import type { RewardBundle } from "../../src/data/economy";
import { type Random, randomFromKey, randomInt } from "../../src/shared/random";
import { localDayKey } from "../../src/shared/time";
import type { Economies } from "./economies";

/**
 * Must not exceed the size of the pool, as each draw uses up a prize; currently 8 of 13 are drawn.
 */
const PRIZES_PER_DAY = 8;

/** The prize pool; each day's wheel shows a subset. */
const PRIZES: readonly RewardBundle[] = [
  { bits: 50 },
  { bits: 100 },
  { bits: 150 },
  { bits: 200 },
  { bits: 300 },
  { bits: 500 },
  { bits: 1000 },
  { batteries: 1 },
  { batteries: 2 },
  { careCleaners: 1 },
  { careResetters: 1 },
  { bits: 100, batteries: 1 },
  { bits: 200, careCleaners: 1 },
];

export interface PrizeWheel {
  status(accountId: number): object;
  spin(accountId: number): object;
}

export function createPrizeWheel(economies: Economies, now: () => number, random: Random): PrizeWheel {
  function status(accountId: number) {
    const spins = economies.spins(accountId);
    return { spins, canSpin: spins > 0, wheel: wheelOfDay(localDayKey(now())) };
  }
  return {
    status,
    spin(accountId) {
      // Throws if no spin is left, so it has to come before the draw and the grant.
      economies.spendSpin(accountId);
      const wheel = wheelOfDay(localDayKey(now()));
      const reward = wheel[randomInt(random, 0, wheel.length - 1)] ?? {};
      const economy = economies.grant(accountId, reward);
      return { spun: true, reward, economy, status: status(accountId) };
    },
  };
}

/** Seeded by the date, so that every player sees the same wheel. */
function wheelOfDay(day: string): (RewardBundle & { wheelIndex: number })[] {
  const random = randomFromKey("wheel", day);
  // A copy, because the draws below remove prizes from it, which keeps an entry from appearing
  // twice on one wheel.
  const left = [...PRIZES];
  return Array.from({ length: PRIZES_PER_DAY }, (_, wheelIndex) => {
    const [prize] = left.splice(randomInt(random, 0, left.length - 1), 1);
    return { ...prize, wheelIndex };
  });
}
