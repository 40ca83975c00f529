import type { GameEventDefinition } from "../../src/data/events";
import { createEventMemory, type EventMemory, recordCompletion } from "../../src/events/engine/memory";
import { normalizeAccountEventProgress, normalizeGameEventState } from "../../src/events/engine/state";
import type { Database } from "../data/database";

/** An event of one pet in one generation. */
export interface RunOwner {
  accountId: number;
  petId: number;
  generationId: string;
  event: GameEventDefinition;
}

export interface EventRun {
  instanceId: string;
  petId: number;
  generationId: string;
  /** The results of the calls made so far, by command id. */
  results: Map<string, object>;
  endedAt: number | null;
}

/** The server's own record of event runs. The one in a pet's save is the client's and limits nothing. */
export function createEventRuns(database: Database, now: () => number) {
  function list({ accountId, event }: RunOwner): EventRun[] {
    return database
      .all<Omit<EventRun, "results"> & { results: string }>(
        `SELECT instance_id AS instanceId, pet_id AS petId, generation_id AS generationId, results, ended_at AS endedAt
         FROM event_runs WHERE account_id = ? AND event_id = ? ORDER BY rowid`,
        accountId,
        event.id,
      )
      .map((row) => ({ ...row, results: new Map(Object.entries<object>(JSON.parse(row.results))) }));
  }

  const remove = ({ instanceId }: EventRun) =>
    database.run("DELETE FROM event_runs WHERE instance_id = ?", instanceId);

  return {
    /** The runs that count towards the owner's limit, open ones included. */
    of(owner: RunOwner): EventRun[] {
      const scope = owner.event.occurrence?.scope;
      return list(owner).filter(
        ({ petId, generationId }) =>
          scope === "account" ||
          (petId === owner.petId && (scope !== "generation" || generationId === owner.generationId)),
      );
    },

    add({ accountId, petId, generationId, event }: RunOwner, instanceId: string): void {
      database.run(
        "INSERT INTO event_runs (instance_id, account_id, pet_id, event_id, generation_id) VALUES (?, ?, ?, ?, ?)",
        instanceId,
        accountId,
        petId,
        event.id,
        generationId,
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
      // Without a limit, only the latest run matters, for the cooldown.
      if (!hasRunLimit(owner.event)) {
        for (const old of list(owner)) if (old.petId === run.petId && old.endedAt !== null) remove(old);
      }
      database.run("UPDATE event_runs SET ended_at = ? WHERE instance_id = ?", now(), run.instanceId);
    },
  };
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
