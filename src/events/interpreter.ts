/*
 * Executes a single event as a stack of command blocks, driven by repeated calls to `update`. An
 * event enters through `start` or `restore`, and each update lets time pass and then takes steps
 * until the event waits, ends or hits the step limit. Waits other than timed ones are ended from
 * outside, and the next update carries on from there. The held instance contains the whole
 * position, including stack and wait, so a saved event can be restored and its wait resumed.
 */
import type { EventRuntimeStatus } from "../data/event-runtime";
import type { EventFrame, EventWait, GameEventDefinition, GameEventInstance } from "../data/events";
import { runCommand } from "./commands";
import { createEventInstance, type EventInstanceOptions, normalizeEventInstance } from "./instances";
import type { GameEventRegistry } from "./registry";
import {
  attempt,
  cancelRun,
  completeRun,
  type EventLimits,
  type EventRun,
  failInstance,
  holdsInRun,
  type InterpreterContext,
  pushBlock,
} from "./run";
import { nonNegative } from "./stored-values";
import { endWait, presentAgain } from "./waits";

const DEFAULT_LIMITS: EventLimits = { maxCommandsPerUpdate: 100, maxStackDepth: 16, maxLoopIterations: 1000 };

/** Runs one event at a time, command by command, and stops wherever the event has to wait. */
export interface EventInterpreter {
  readonly registry: GameEventRegistry;
  readonly limits: EventLimits;
  /** The event that runs or ran last. */
  readonly instance: GameEventInstance | null;
  /**
   * Throws if the event is unknown or another one is still pending or running.
   */
  start(event: GameEventDefinition | string, options?: EventInstanceOptions): GameEventInstance;
  /** Takes over a queued or loaded event. */
  restore(record: unknown): GameEventInstance;
  /** Forgets the event. */
  release(): void;
  /**
   * Returns "idle" without an event and "waiting" during a wait, otherwise the event's own status.
   */
  update(context: InterpreterContext, seconds: number): EventRuntimeStatus;
  /**
   * Returns false if the event is not waiting for this type. True means that the answer was taken,
   * not that the event went on without an error.
   */
  resolveWait(type: string, value: unknown, context?: InterpreterContext): boolean;
  /** Shows again what a loaded event waits for, or asks again for what it was promised. */
  resumeWait(context: InterpreterContext): boolean;
  cancel(context: InterpreterContext, reason?: string): boolean;
  fail(message: string): void;
}

export function createEventInterpreter(
  registry: GameEventRegistry,
  limits: Partial<EventLimits> = {},
): EventInterpreter {
  let instance: GameEventInstance | null = null;

  const interpreter: EventInterpreter = {
    registry,
    limits: { ...DEFAULT_LIMITS, ...limits },
    // A getter, because the variable is reassigned; a plain property would keep the initial null.
    get instance() {
      return instance;
    },
    start(event, options) {
      const definition = typeof event === "string" ? registry.getEvent(event) : event;
      if (!definition) throw new Error(`Unknown game event: ${event}`);
      if (instance && isAlive(instance)) throw new Error(`Event '${instance.eventId}' is already running`);
      return interpreter.restore(createEventInstance(definition, options));
    },
    restore(record) {
      const restored = normalizeEventInstance(record);
      if (!restored) throw new TypeError("Invalid event instance");
      // An instance that has already ended keeps its status, so `update` reports it without
      // running a command.
      if (restored.status === "pending") restored.status = "running";
      // An empty stack means that no block is open yet, so the root block is opened at the saved
      // index. A saved stack is left alone, and the event continues inside its nested blocks.
      if (restored.status === "running" && restored.stack.length === 0) {
        const { commandSnapshot, commandIndex: index, eventId } = restored;
        pushBlock({ interpreter, instance: restored }, commandSnapshot, "root", { index, eventId });
      }
      // Assigned last, so an invalid record throws without displacing the event held so far.
      instance = restored;
      return restored;
    },
    release() {
      instance = null;
    },
    update(context, seconds) {
      if (!instance) return "idle";
      const run = { interpreter, instance, context };
      if (instance.status === "running") {
        // Time passes before the steps: a wait that runs out lets the next commands run in the
        // same update, and a timed wait begun by those commands does not lose this update's
        // seconds.
        passTime(run, seconds);
        advance(run);
      }
      return instance.waitMode ? "waiting" : instance.status;
    },
    resolveWait(type, value, context = {}) {
      // Timed waits are refused because they end only through `passTime`.
      if (!instance || type === "time" || instance.waitMode?.type !== type) return false;
      const run = { interpreter, instance, context };
      attempt(instance, () => endWait(run, value));
      return true;
    },
    resumeWait(context) {
      const wait = instance?.waitMode;
      if (!instance || !wait) return false;
      const run = { interpreter, instance, context };
      // Stays false if resuming throws, so the caller is not told that a display or request is
      // back.
      let resumed = false;
      attempt(instance, () => {
        resumed = wait.type === "promise" ? askAgain(run, wait) : presentAgain(run, wait);
        if (resumed) context.onWaitResumed?.(wait, run.instance);
      });
      return resumed;
    },
    cancel(context, reason = "cancelled") {
      if (!instance || !isAlive(instance)) return false;
      cancelRun({ interpreter, instance, context }, reason);
      return true;
    },
    fail(message) {
      // An event that has ended keeps its outcome.
      if (instance && isAlive(instance)) failInstance(instance, message);
    },
  };
  return interpreter;
}

function isAlive({ status }: GameEventInstance): boolean {
  return status === "pending" || status === "running";
}

function passTime(run: EventRun, seconds: number): void {
  const { waitMode: wait } = run.instance;
  if (wait?.type !== "time") return;
  // A wait with 1 second left and updates of 0.25 ends on the fourth. Any overshoot is dropped,
  // and negative seconds cannot lengthen the wait.
  wait.remaining = nonNegative(wait.remaining) - nonNegative(seconds);
  if (wait.remaining <= 0) endWait(run, true);
}

/** Every command and every end of a block counts: an event that never waits must not hold up the frame. */
function advance(run: EventRun): void {
  const { instance, interpreter } = run;
  const { maxCommandsPerUpdate } = interpreter.limits;
  // Status and wait are read again before each step, since the step itself may change them.
  for (let steps = 0; instance.status === "running" && !instance.waitMode; steps += 1) {
    // With a limit of 100, 98 plain commands just fit: closing the root block and completing the
    // event take the last two steps. With 99 commands the event fails before it can complete.
    if (steps === maxCommandsPerUpdate) {
      failInstance(instance, `Event exceeded ${maxCommandsPerUpdate} commands in one update`);
    } else {
      attempt(instance, () => takeStep(run));
    }
  }
}

function takeStep(run: EventRun): void {
  const { instance } = run;
  const frame = instance.stack.at(-1);
  if (!frame) {
    completeRun(run);
    return;
  }
  if (frame.index >= frame.commands.length) {
    finishBlock(run, frame);
    return;
  }
  const command = frame.commands[frame.index] ?? { type: "" };
  // Moved on before the command runs, so that after a wait, a nested block or a reload the event
  // continues with the following command instead of repeating this one.
  frame.index += 1;
  instance.commandIndex += 1;
  runCommand({ ...run, command });
}

function finishBlock(run: EventRun, frame: EventFrame): void {
  if (frame.kind === "loop") {
    frame.iteration += 1;
    // From iteration 0 with `maxIterations` 3, the first two ends restart the block if the
    // condition holds, and the third removes it. The condition is not evaluated once the limit is
    // reached.
    if (frame.iteration < frame.maxIterations && holdsInRun(frame.condition, run)) {
      frame.index = 0;
      return;
    }
  }
  run.instance.stack.pop();
}

/** The answer to a promise is lost with the page, so its command runs once more. */
function askAgain(run: EventRun, { command }: EventWait): boolean {
  if (!command) throw new Error("Cannot resume promise wait without its command");
  // Cleared first, because the command may set a new wait or finish at once; the old wait would
  // otherwise hold the event. The frame's index already points past this command and stays as it
  // is.
  run.instance.waitMode = null;
  runCommand({ ...run, command });
  return true;
}
