/*
 * Lets an account open one advert at a time and pays a spin when it is completed late enough. Each
 * account has one record with the day, the adverts paid on it and the open session. `start` writes
 * the session, and `complete` or `cancel` clears it, provided that the id matches. Time is
 * measured by the server's clock alone.
 */
import { randomUUID } from "node:crypto";
import { localDayKey } from "../../src/shared/time";
import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";
import type { Economies } from "../economy/economies";
import type { AdvertSettings } from "./advert-settings";

const MAX_PER_DAY = 5;
const SPINS_PER_AD = 1;

interface WatchRecord {
  day: string;
  /** Adverts paid on that day. */
  paid: number;
  session: { id: string; startedAt: number } | null;
}

export interface RewardedAdsDeps {
  settings: AdvertSettings | null;
  database: Database;
  economies: Economies;
  now(): number;
}

/** Pays a spin for an advert that was open long enough. The server cannot know that anybody watched it. */
export function createRewardedAds({ settings, database, economies, now }: RewardedAdsDeps) {
  const records = accountRecords<WatchRecord>(database, "rewarded-ads");
  const config = settings?.rewarded;

  function read(accountId: number): WatchRecord {
    const day = localDayKey(now());
    const record = records.read(accountId);
    // A new day resets the count but keeps the open session, so an advert begun just before
    // midnight can still be paid, and then counts towards the new day.
    return record?.day === day ? record : { day, paid: 0, session: record?.session ?? null };
  }

  function status(accountId: number) {
    if (!config) return { enabled: false, canStart: false };
    const { adUnitPath, scriptUrl, durationMs } = config;
    const remainingToday = MAX_PER_DAY - read(accountId).paid;
    return {
      enabled: true,
      canStart: remainingToday > 0,
      remainingToday,
      adUnitPath,
      scriptUrl,
      durationMs,
      spins: SPINS_PER_AD,
      testMode: settings?.isTest,
    };
  }

  return {
    status,

    /** Replaces the account's open advert, if it has one. */
    start(accountId: number) {
      // The daily limit is checked only here. That is enough, because there is one session at most
      // and paying clears it: a start at 4 paid can lead to 5, never 6.
      if (!status(accountId).canStart) return { started: false, status: status(accountId) };
      const session = { id: randomUUID(), startedAt: now() };
      records.write(accountId, { ...read(accountId), session });
      return { started: true, session, status: status(accountId) };
    },

    complete(accountId: number, sessionId: string) {
      const { day, paid, session } = read(accountId);
      // The id must be that of the open session, so a replaced, cancelled or already paid advert
      // fails. Exactly `durationMs` is long enough.
      const isWatched = config && session?.id === sessionId && now() - session.startedAt >= config.durationMs;
      if (!isWatched) return { completed: false, status: status(accountId) };
      records.write(accountId, { day, paid: paid + 1, session: null });
      const economy = economies.grant(accountId, { spins: SPINS_PER_AD });
      return { completed: true, economy, status: status(accountId) };
    },

    cancel(accountId: number, sessionId: string) {
      const record = read(accountId);
      // A late cancel for a replaced advert leaves the current one open.
      if (record.session?.id === sessionId) records.write(accountId, { ...record, session: null });
      return { status: status(accountId) };
    },
  };
}
