const ONLINE_MS = 60_000;

export type Presence = ReturnType<typeof createPresence>;

/** Tracks who has sent a request lately. Held in memory: every open page reports again within seconds. */
export function createPresence(now: () => number) {
  /** Ordered by time, oldest first. */
  const heardAt = new Map<number, number>();
  const isOnline = (accountId: number) =>
    now() - (heardAt.get(accountId) ?? Number.NEGATIVE_INFINITY) < ONLINE_MS;

  return {
    isOnline,

    hear(accountId: number): void {
      heardAt.delete(accountId);
      heardAt.set(accountId, now());
    },

    /** Most recently seen first. */
    onlineIds(): number[] {
      for (const accountId of heardAt.keys()) {
        if (isOnline(accountId)) break;
        heardAt.delete(accountId);
      }
      return [...heardAt.keys()].reverse();
    },
  };
}
