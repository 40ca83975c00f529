/*
 * Maps each built-in command type to the function that executes it and dispatches through that
 * table. Many commands work by changing the instance: they push a block on its stack, cut the
 * stack, move the index of the top frame or set a wait mode. Others hand over to the context or to
 * neighbouring modules. An unknown type, event, common event or label throws instead of being
 * skipped.
 */
import type { EventCommandType } from "../../data/events";
import { clamp, numberOrZero } from "../../shared/numbers";
import { nonNegative } from "../../shared/stored-values";
import { runCall, saveCheckpoint } from "./calls";
import type { CommandRun } from "./contracts";
import { cancelRun, completeRun, evaluateInRun, pushBlock } from "./run";
import { changeVariable, divide, setSwitch } from "./variables";
import { present } from "./waits";

const MAX_LOOP_ITERATIONS = 1000;

/**
 * The record type demands a handler for each `EventCommandType`, so a type added there without an
 * entry here does not compile.
 */
const COMMANDS: Record<EventCommandType, (run: CommandRun) => void> = {
  "event.complete": completeEvent,
  "event.cancel": (run) => cancelRun(run, run.command.reason || "command"),
  "event.run": runEvent,
  "event.enqueue": enqueueEvent,
  "event.checkpoint": saveCheckpoint,
  "event.reschedule": reschedule,

  "wait.seconds": ({ instance, command }) => {
    instance.waitMode = {
      type: "time",
      remaining: nonNegative(command.seconds),
      commandId: command.id ?? null,
    };
  },

  "flow.if": (run) => {
    const { condition, then, else: otherwise } = run.command;
    pushBlock(run, evaluateInRun(condition, run) ? then : otherwise, "if");
  },
  "flow.loop": loop,
  "flow.break": breakLoop,
  "flow.label": () => {},
  "flow.jump": jump,
  "common.event": runCommonEvent,

  "variable.set": (run) => changeVariable(run, (_old, operand) => operand),
  "variable.add": (run) => changeVariable(run, (old, operand) => numberOrZero(old) + numberOrZero(operand)),
  "variable.subtract": (run) =>
    changeVariable(run, (old, operand) => numberOrZero(old) - numberOrZero(operand)),
  "variable.multiply": (run) =>
    changeVariable(run, (old, operand) => numberOrZero(old) * numberOrZero(operand)),
  "variable.divide": (run) => changeVariable(run, divide),
  "switch.set": setSwitch,

  "scene.play": present,
  "message.show": present,
  "choice.show": present,
  "input.number": present,
  "pet.select": present,
  "storage.select": present,
  "battle.start": (run) => {
    const { instance, context, command } = run;
    // In a replay the battle is reported to the context and not presented.
    if (instance.mode === "replay") context.onReplayEffect?.(command.type, command, instance);
    else present(run);
  },
  call: runCall,
};

export function runCommand(run: CommandRun): void {
  const { instance, command } = run;
  const { type } = command;
  if (!type) throw new Error(`Event '${instance.eventId}' contains a command without type`);
  if (!isBuiltInCommand(type)) throw new Error(`Unknown event command: ${type}`);
  COMMANDS[type](run);
}

export function isBuiltInCommand(type: string): type is EventCommandType {
  // An own-property check keeps inherited names such as "constructor" from passing as commands.
  return Object.hasOwn(COMMANDS, type);
}

/** The id of the event that "event.run" or "event.enqueue" refers to. */
export function namedEvent({ eventId, eventRef, id }: Record<string, unknown>): string {
  // An empty string falls through to the next field: `{ eventId: "", id: "rain" }` names "rain".
  return String(eventId || eventRef || id || "");
}

export function namedCommonEvent({ id, eventId }: Record<string, unknown>): string {
  // `id` comes first here, the reverse of `namedEvent`: with `{ id: "a", eventId: "b" }` this
  // gives "a" and the other gives "b".
  return String(id || eventId || "");
}

/** Completes the event, or returns from one that "event.run" called. */
function completeEvent(run: CommandRun): void {
  const { stack } = run.instance;
  if (stack.at(-1)?.kind === "event") stack.pop();
  else completeRun(run);
}

function runEvent(run: CommandRun): void {
  const { instance, command } = run;
  const eventId = namedEvent(command);
  const event = run.registry.getEvent(eventId);
  if (!event) throw new Error(`Unknown game event: ${eventId}`);
  // A frame pushed below carries its `eventId`, so an event called this way cannot be called again
  // while that frame is on the stack. Once it is gone, the same event may run again.
  if (instance.stack.some((frame) => frame.eventId === eventId)) {
    throw new Error(`Recursive game event call: ${eventId}`);
  }
  pushBlock(run, event.commands, "event", { eventId });
}

function runCommonEvent(run: CommandRun): void {
  const id = namedCommonEvent(run.command);
  const commands = run.registry.getCommonEvent(id);
  if (!commands) throw new Error(`Unknown common event: ${id}`);
  pushBlock(run, commands, "common");
}

function enqueueEvent({ instance, context, command }: CommandRun): void {
  // This comes before the check of the context, so a replay does not need `enqueueEvent`.
  if (instance.mode === "replay") return;
  if (!context.enqueueEvent) throw new Error("event.enqueue requires context.enqueueEvent");
  context.enqueueEvent(namedEvent(command), command, instance);
}

function reschedule({ instance, context, command }: CommandRun): void {
  if (!context.rescheduleEvent) throw new Error("event.reschedule requires context.rescheduleEvent");
  // Status and wait mode are reset first, so `rescheduleEvent` receives an instance that is
  // already pending and no longer waits.
  instance.status = "pending";
  instance.waitMode = null;
  context.rescheduleEvent(command, instance);
}

/** The condition is checked after each iteration, so the body runs at least once. */
function loop(run: CommandRun): void {
  const { command } = run;
  // `maxIterations` takes precedence over `times`, and without either the cap itself applies. A
  // value of 5000 is cut to 1000, while 0 or -2 gives 0 and the body is skipped altogether.
  const iterations = numberOrZero(command.maxIterations ?? command.times ?? MAX_LOOP_ITERATIONS);
  const maxIterations = clamp(iterations, 0, MAX_LOOP_ITERATIONS);
  if (maxIterations > 0) {
    pushBlock(run, command.commands, "loop", { maxIterations, condition: command.condition });
  }
}

function breakLoop({ instance }: CommandRun): void {
  const innermost = instance.stack.findLastIndex((frame) => frame.kind === "loop");
  if (innermost < 0) throw new Error("flow.break used outside a loop");
  // Cutting at the loop's position removes the loop frame and everything above it. With the frames
  // root, loop, if, the loop is at 1, so just root remains.
  instance.stack.length = innermost;
}

function jump({ instance, command }: CommandRun): void {
  // The search covers the innermost block alone, so a label in an enclosing block is not found.
  const frame = instance.stack.at(-1);
  const index = frame?.commands.findIndex(
    ({ type, label }) => type === "flow.label" && label === command.label,
  );
  if (!frame || index === undefined || index < 0) throw new Error(`Unknown event label: ${command.label}`);
  frame.index = index + 1;
}
