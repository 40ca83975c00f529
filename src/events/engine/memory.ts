/*
 * Keeps the run counts, cooldowns, counters, switches and variables that decide whether an event
 * may occur. A caller builds one memory object and passes it to these functions, which change its
 * maps in place. The check before a run and the record after it both pick their completion map
 * through the same two helpers, so the check reads what an earlier completion wrote. Cooldowns
 * live in the saved state whatever the scope, while completions are split by scope.
 */
import type {
  AccountEventProgress,
  CompletionMap,
  EventCompletionRecord,
  EventScope,
  GameEventDefinition,
  GameEventState,
} from "../../data/events";
import { bareRecord } from "../../shared/records";
import { nonNegative } from "../../shared/stored-values";
import { localDayKey } from "../../shared/time";

/** All of the engine's state. `session` resets when the pet is loaded, evolves or is reborn. */
export interface EventMemory {
  readonly state: GameEventState;
  /**
   * Not readonly, unlike its neighbours, so the whole object can be replaced. The functions below
   * read it from the memory on each call; a reference held elsewhere would go stale after a swap.
   */
  accountProgress: AccountEventProgress;
  readonly session: {
    completions: CompletionMap;
    switches: Record<string, boolean>;
    variables: Record<string, unknown>;
  };
}

export interface Moment {
  nowMs: number;
  timezone?: string;
}

export function createEventMemory(state: GameEventState, accountProgress: AccountEventProgress): EventMemory {
  const session = {
    completions: bareRecord<EventCompletionRecord>(),
    switches: bareRecord<boolean>(),
    variables: bareRecord(),
  };
  return { state, accountProgress, session };
}

export function variablesOf(
  { state, accountProgress, session }: EventMemory,
  scope: string,
): Record<string, unknown> {
  if (scope === "session") return session.variables;
  if (scope === "account") return accountProgress.variables;
  // The scope is a plain string, so it is compared by name before it is used as a key. Another
  // value throws instead of returning undefined.
  if (scope === "generation" || scope === "pet") return state.variables[scope];
  throw new Error(`Unknown event variable scope: ${scope}`);
}

export function switchesOf(
  { state, accountProgress, session }: EventMemory,
  scope: string,
): Record<string, boolean> {
  if (scope === "session") return session.switches;
  if (scope === "account") return accountProgress.switches;
  if (scope === "generation" || scope === "pet") return state.switches[scope];
  throw new Error(`Unknown event switch scope: ${scope}`);
}

/** Whether the event has runs left and its cooldowns are over. */
export function canOccurAgain(memory: EventMemory, event: GameEventDefinition, moment: Moment): boolean {
  const scope = scopeOf(event);
  const { cooldowns, actionCooldowns } = memory.state;
  // All three conditions must hold. A missing or null maxRuns means one run, a missing cooldown
  // counts as 0, and a time cooldown is over at the exact millisecond it names.
  return (
    (scope === "unlimited" ||
      runsOf(memory, scope, event.id, moment) < nonNegative(event.occurrence?.maxRuns ?? 1)) &&
    (cooldowns[event.id] ?? 0) <= moment.nowMs &&
    (actionCooldowns[event.id] ?? 0) <= 0
  );
}

/** Counts a completed run and starts the cooldowns. */
export function recordCompletion(
  memory: EventMemory,
  event: Pick<GameEventDefinition, "id" | "occurrence">,
  moment: Moment,
): void {
  const { id } = event;
  const { cooldownSeconds, cooldownActions } = event.occurrence ?? {};
  const scope = scopeOf(event);
  const { state } = memory;
  const completions = completionsOf(memory, scope);
  if (completions) {
    // The old count is read before the record is replaced. For a daily event last completed on
    // another day that count is 0, so the new record starts at 1.
    completions[id] = {
      runs: runsOf(memory, scope, id, moment) + 1,
      lastCompletedAt: moment.nowMs,
      generationId: scope === "generation" ? state.generationId : null,
      dayKey: scope === "daily" ? dayKeyOf(moment) : null,
    };
  }
  // Cooldowns start even for the unlimited scope, which has no completion map. With nowMs 1000 and
  // 5 seconds, the event may occur again from 6000.
  if (cooldownSeconds) state.cooldowns[id] = moment.nowMs + cooldownSeconds * 1000;
  if (cooldownActions) state.actionCooldowns[id] = nonNegative(cooldownActions);
}

/** Counts a player action and decrements the cooldowns measured in actions. */
export function recordAction({ state }: EventMemory, name: string): void {
  const { actionCooldowns, counters } = state;
  // Stops at 0, so a finished cooldown stays finished. A cooldown of 3 goes to 2, 1 and 0, and the
  // event is allowed again after the third action.
  for (const [id, left] of Object.entries(actionCooldowns)) actionCooldowns[id] = Math.max(0, left - 1);
  counters[name] = (counters[name] ?? 0) + 1;
}

function scopeOf({ occurrence }: Pick<GameEventDefinition, "occurrence">): EventScope {
  return occurrence?.scope ?? "pet";
}

function runsOf(memory: EventMemory, scope: EventScope, eventId: string, moment: Moment): number {
  const record = completionsOf(memory, scope)?.[eventId];
  // A daily record from another day counts as no runs. It is not deleted here; the next completion
  // overwrites it.
  if (!record || (scope === "daily" && record.dayKey !== dayKeyOf(moment))) return 0;
  return record.runs;
}

function completionsOf(
  { state, accountProgress, session }: EventMemory,
  scope: EventScope,
): CompletionMap | null {
  // Null tells callers that there is nothing to count, so no completion is stored for this scope.
  if (scope === "unlimited") return null;
  if (scope === "session") return session.completions;
  if (scope === "account") return accountProgress.completions;
  return state.completions[scope];
}

function dayKeyOf({ nowMs, timezone }: Moment): string {
  return localDayKey(nowMs, timezone);
}
