/*
 * Executes the commands that reach outside the interpreter: registered calls and checkpoints. A
 * call is looked up and checked, then performed by its own handler or by the context's server
 * function, and a promise is handed to `waitForPromise` while a direct result is applied at once.
 * An effect key is checked before the call and passed on afterwards for marking.
 */
import { isRecord } from "../../shared/records";
import type { CommandRun } from "./contracts";
import { cancelRun, completeRun, pushBlock } from "./run";
import { markApplied, waitForPromise } from "./waits";

/** Runs a registered call, at most once per command that has an id. */
export function runCall(run: CommandRun): void {
  const { registry, instance, context, command } = run;
  const { name = "", args = {} } = command;
  const call = registry.getCall(name);
  if (!call) throw new Error(`Unknown event call: ${name}`);
  if (call.validateArgs?.(args) === false) throw new Error(`Invalid arguments for event call: ${name}`);
  // A replay returns before any handler runs, but an unknown name or invalid arguments have
  // already thrown by then.
  if (instance.mode === "replay") {
    if (call.replayPolicy === "simulate") context.onReplayEffect?.(name, args, instance);
    return;
  }
  const perform = call.authority === "server" ? context.invokeServerCall : call.handler;
  if (!perform) throw new Error(`Event call '${name}' requires server authority`);

  // Instance `e1` and command `give` make the key `e1:give`. A command without an id has no key,
  // so it is performed each time it is reached.
  const effectKey = command.id ? `${instance.instanceId}:${command.id}` : null;
  if (effectKey && instance.appliedEffects.includes(effectKey)) return;
  const result = perform(args, { ...context, event: instance, command, callName: name, effectKey });
  if (isPromise(result)) {
    waitForPromise(run, result, effectKey);
  } else {
    markApplied(run, effectKey);
    applyHandlerResult(run, result);
  }
}

export function saveCheckpoint(run: CommandRun): void {
  const { instance, context, command } = run;
  if (!context.saveCheckpoint) throw new Error(`${command.type} requires context.saveCheckpoint`);
  const result = context.saveCheckpoint(command, instance);
  if (isPromise(result)) waitForPromise(run, result);
  else if (command.storeAs) instance.locals[command.storeAs] = result;
}

/** Applies a handler's result: complete, cancel, wait or run commands. Other values are ignored. */
function applyHandlerResult(run: CommandRun, result: unknown): void {
  if (!isRecord(result)) return;
  const { complete, cancel, reason, wait, commands, kind } = result;
  // The first match wins, so a result with both `complete` and `wait` completes the run.
  if (complete === true) {
    completeRun(run);
  } else if (cancel === true) {
    cancelRun(run, String(reason ?? "command"));
  } else if (isRecord(wait)) {
    run.instance.waitMode = { ...wait, type: String(wait.type), commandId: run.command.id ?? null };
  } else {
    pushBlock(run, commands, String(kind ?? "handler"));
  }
}

function isPromise(value: unknown): value is PromiseLike<unknown> {
  return isRecord(value) && typeof value.then === "function";
}
