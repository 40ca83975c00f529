/*
 * Moves an event run between its states and manages the stack of command blocks it works through.
 * Each way of ending a run sets the status and clears the wait mode; completing and cancelling
 * then tell the context, while failing changes just the instance.
 */
import type { EventFrame, GameEventInstance } from "../../data/events";
import { errorMessage } from "../../shared/errors";
import { evaluateCondition } from "./conditions";
import type { EventRun } from "./contracts";

/** Includes the root block. */
const MAX_STACK_DEPTH = 16;

export function completeRun({ instance, context }: EventRun): void {
  instance.status = "completed";
  instance.waitMode = null;
  context.onEventCompleted?.(instance);
}

export function cancelRun({ instance, context }: EventRun, reason: string): void {
  instance.status = "cancelled";
  instance.waitMode = null;
  // An empty reason is stored as null, but the callback below gets it unchanged.
  instance.error = reason || null;
  context.onEventCancelled?.(instance, reason);
}

export function failInstance(instance: GameEventInstance, message: string): void {
  instance.status = "error";
  instance.waitMode = null;
  instance.error = message || "Unknown event error";
}

/** An error thrown by `action` fails only this event. */
export function attempt(instance: GameEventInstance, action: () => void): void {
  try {
    action();
  } catch (error) {
    failInstance(instance, errorMessage(error));
  }
}

/** Pushes commands to run next; a missing or empty list is skipped. */
export function pushBlock(
  { instance }: EventRun,
  commands: unknown,
  kind: string,
  details: Partial<EventFrame> = {},
): void {
  if (!Array.isArray(commands) || commands.length === 0) return;
  // The check comes before the push, so 16 frames fit and the seventeenth throws.
  if (instance.stack.length >= MAX_STACK_DEPTH) {
    throw new Error(`Event stack exceeded depth ${MAX_STACK_DEPTH}`);
  }
  const frame = { index: 0, iteration: 0, maxIterations: 0, condition: null, eventId: null };
  // Details may replace the defaults, for example the iteration limit of a loop, but not the
  // commands or the kind, which are spread last.
  instance.stack.push({ ...frame, ...details, commands, kind });
}

/** Conditions inside an event also see its local variables. */
export function evaluateInRun(condition: unknown, { instance, context }: EventRun): boolean {
  // The event and its locals come after the context, so they win over fields of the same name.
  return evaluateCondition(condition, { ...context, event: instance, locals: instance.locals });
}
