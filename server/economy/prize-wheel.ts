import { drawWhole, type Random, randomFromKey } from "../../src/shared/random";
import { localDayKey } from "../../src/shared/time";
import type { Purses, RewardBundle } from "./purse";

const PRIZES_A_DAY = 8;

/** What the wheel may hold; every day it shows some of it. */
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

export function createPrizeWheel(purses: Purses, now: () => number, random: Random): PrizeWheel {
  function status(accountId: number) {
    const spins = purses.spins(accountId);
    return { spins, canSpin: spins > 0, wheel: wheelOfDay(localDayKey(now())) };
  }
  return {
    status,
    spin(accountId) {
      purses.spendSpin(accountId);
      const wheel = wheelOfDay(localDayKey(now()));
      const reward = wheel[drawWhole(random, 0, wheel.length - 1)] ?? {};
      const economy = purses.grant(accountId, reward);
      return { spun: true, reward, economy, status: status(accountId) };
    },
  };
}

/** The same for everybody, until midnight. */
function wheelOfDay(day: string): (RewardBundle & { wheelIndex: number })[] {
  const random = randomFromKey("wheel", day);
  const left = [...PRIZES];
  return Array.from({ length: PRIZES_A_DAY }, (_, wheelIndex) => {
    const [prize] = left.splice(drawWhole(random, 0, left.length - 1), 1);
    return { ...prize, wheelIndex };
  });
}
