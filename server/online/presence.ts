import { createRecentMap } from "../data/recent-map";

const ONLINE_MS = 60_000;

export type Presence = ReturnType<typeof createPresence>;

/** Tracks who has sent a request lately. Held in memory: every open page reports again within seconds. */
export function createPresence(now: () => number) {
  const heard = createRecentMap<number, true>({ now, lifetimeMs: ONLINE_MS });
  return {
    isOnline: (accountId: number) => heard.get(accountId) !== undefined,
    hear: (accountId: number) => heard.set(accountId, true),
    /** Most recently seen first. */
    onlineIds: heard.keys,
  };
}
