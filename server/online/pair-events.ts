import { DAY_SECONDS, localDayKey } from "../../src/shared/time";
import type { Database } from "../data/database";

/** What is limited in time between two players. */
type PairEvent = "notified" | "counted" | "ranked" | "beaten";

/** No limit looks further back. */
const KEPT_MS = DAY_SECONDS * 1000;

export type PairEvents = ReturnType<typeof createPairEvents>;

/** Remembers when something last happened between two players, in the direction in which it is recorded. */
export function createPairEvents(database: Database, now: () => number) {
  /** In epoch milliseconds; 0 if it has not happened lately. */
  const lastAt = (event: PairEvent, fromId: number, toId: number): number =>
    database.get<{ at: number }>(
      "SELECT at FROM pair_events WHERE from_id = ? AND event = ? AND to_id = ?",
      fromId,
      event,
      toId,
    )?.at ?? 0;

  function record(event: PairEvent, fromId: number, toId: number): void {
    database.run("DELETE FROM pair_events WHERE from_id = ? AND at < ?", fromId, now() - KEPT_MS);
    database.run(
      "INSERT OR REPLACE INTO pair_events (from_id, event, to_id, at) VALUES (?, ?, ?, ?)",
      fromId,
      event,
      toId,
      now(),
    );
  }

  return {
    lastAt,
    record,

    /** Records it in either direction. Returns false if it has happened today, so that nobody can trade wins. */
    isFirstToday(event: PairEvent, oneId: number, otherId: number): boolean {
      const pair = [Math.min(oneId, otherId), Math.max(oneId, otherId)] as const;
      if (localDayKey(lastAt(event, ...pair)) === localDayKey(now())) return false;
      record(event, ...pair);
      return true;
    },
  };
}
