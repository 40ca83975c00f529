import type { GameEventDefinition } from "../../src/data/events";
import { createEventMemory, type EventMemory, recordCompletion } from "../../src/events/engine/memory";
import { normalizeAccountEventProgress, normalizeGameEventState } from "../../src/events/engine/state";
import { DAY_SECONDS } from "../../src/shared/time";
import type { Database } from "../data/database";

/** An event of one pet in one of its lives. */
export interface RunOwner {
  accountId: number;
  petId: number;
  life: number;
  event: GameEventDefinition;
}

export interface EventRun {
  instanceId: string;
  /** The results of the calls made so far, by command id. */
  results: Map<string, object>;
  endedAt: number | null;
}

/** The pet and the life that the event's limit applies to; null for any. */
function limitedTo({ petId, life, event }: RunOwner) {
  const scope = event.occurrence?.scope;
  return { petId: scope === "account" ? null : petId, life: scope === "generation" ? life : null };
}

/** The server's own record of event runs. The one in a pet's save is the client's and limits nothing. */
export function createEventRuns(database: Database, now: () => number) {
  /** The runs that count towards the owner's limit, open ones included. */
  function list(owner: RunOwner): EventRun[] {
    const { petId, life } = limitedTo(owner);
    return database
      .all<Omit<EventRun, "results"> & { results: string }>(
        `SELECT instance_id AS instanceId, results, ended_at AS endedAt FROM event_runs
         WHERE account_id = ? AND event_id = ? AND pet_id IS ? AND life IS ? ORDER BY rowid`,
        owner.accountId,
        owner.event.id,
        petId,
        life,
      )
      .map((row) => ({ ...row, results: new Map(Object.entries<object>(JSON.parse(row.results))) }));
  }

  const remove = ({ instanceId }: EventRun) =>
    database.run("DELETE FROM event_runs WHERE instance_id = ?", instanceId);

  return {
    list,

    add(owner: RunOwner, instanceId: string): void {
      const { petId, life } = limitedTo(owner);
      // Runs of earlier lives never count again.
      database.run(
        "DELETE FROM event_runs WHERE pet_id = ? AND event_id = ? AND life < ?",
        petId,
        owner.event.id,
        life,
      );
      database.run(
        "INSERT INTO event_runs (instance_id, account_id, event_id, pet_id, life) VALUES (?, ?, ?, ?, ?)",
        instanceId,
        owner.accountId,
        owner.event.id,
        petId,
        life,
      );
    },

    addResult({ instanceId, results }: EventRun, commandId: string, result: object): void {
      const stored = JSON.stringify({ ...Object.fromEntries(results), [commandId]: result });
      database.run("UPDATE event_runs SET results = ? WHERE instance_id = ?", stored, instanceId);
    },

    /** A cancelled run counts as well once it has made a call, or its rewards could be collected again. */
    end(owner: RunOwner, run: EventRun, status: "completed" | "cancelled"): void {
      if (status === "cancelled" && run.results.size === 0) {
        remove(run);
        return;
      }
      for (const old of list(owner))
        if (old.endedAt !== null && isSpent(owner.event, old.endedAt)) remove(old);
      database.run("UPDATE event_runs SET ended_at = ? WHERE instance_id = ?", now(), run.instanceId);
    },
  };

  /** Whether an ended run no longer matters once a later one has ended, which alone decides the cooldown. */
  function isSpent(event: GameEventDefinition, endedAt: number): boolean {
    const isOfAnotherDay = now() - endedAt > 2 * DAY_SECONDS * 1000;
    return !hasRunLimit(event) || (event.occurrence?.scope === "daily" && isOfAnotherDay);
  }
}

/** Only the page knows when a session begins. */
function hasRunLimit({ occurrence }: GameEventDefinition): boolean {
  return occurrence?.scope !== "unlimited" && occurrence?.scope !== "session";
}

/** Replays the ended runs into a blank memory, on which the client's repeat rule can be checked. */
export function memoryOfRuns(event: GameEventDefinition, runs: readonly EventRun[]): EventMemory {
  const memory = createEventMemory(normalizeGameEventState(null), normalizeAccountEventProgress(null));
  // Actions are counted on the page.
  const occurrence = {
    ...event.occurrence,
    cooldownActions: 0,
    ...(!hasRunLimit(event) && { scope: "unlimited" as const }),
  };
  for (const { endedAt } of runs) {
    if (endedAt !== null) recordCompletion(memory, { id: event.id, occurrence }, { nowMs: endedAt });
  }
  return memory;
}
