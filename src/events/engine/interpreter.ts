import type { EventRuntimeStatus } from "../../data/event-runtime";
import type { EventFrame, EventWait } from "../../data/events";
import { nonNegative } from "../../shared/stored-values";
import { runCommand } from "./commands";
import type { EventRun } from "./contracts";
import { attempt, completeRun, failInstance, holdsInRun, pushBlock } from "./run";
import { endWait, presentAgain } from "./waits";

/** An event that goes on for longer without waiting must not hold up the frame. */
const MAX_STEPS_PER_UPDATE = 100;

/** Begins a queued event, or goes on with a loaded one by showing again what it waited for. */
export function beginRun(run: EventRun): void {
  const { instance } = run;
  const { commandSnapshot, commandIndex: index, eventId, waitMode: wait } = instance;
  instance.status = "running";
  attempt(instance, () => {
    if (instance.stack.length === 0) pushBlock(run, commandSnapshot, "root", { index, eventId });
    if (wait?.type === "promise") askAgain(run, wait);
    else if (!wait || !presentAgain(run, wait)) return;
    run.context.onWaitResumed?.(wait, instance);
  });
}

/** Runs the event until it waits, ends or fails. */
export function continueRun(run: EventRun, seconds: number): EventRuntimeStatus {
  const { instance } = run;
  passTime(run, seconds);
  for (let steps = 0; instance.status === "running" && !instance.waitMode; steps += 1) {
    if (steps === MAX_STEPS_PER_UPDATE) {
      failInstance(instance, `Event exceeded ${MAX_STEPS_PER_UPDATE} commands in one update`);
    } else {
      attempt(instance, () => takeStep(run));
    }
  }
  return instance.waitMode ? "waiting" : instance.status;
}

/** Ends a wait from outside; time passes by itself. */
export function answerWait(run: EventRun, type: string, value: unknown): boolean {
  const { instance } = run;
  if (type === "time" || instance.waitMode?.type !== type) return false;
  attempt(instance, () => endWait(run, value));
  return true;
}

function passTime(run: EventRun, seconds: number): void {
  const { waitMode: wait } = run.instance;
  if (wait?.type !== "time") return;
  wait.remaining = nonNegative(wait.remaining) - nonNegative(seconds);
  if (wait.remaining <= 0) endWait(run, true);
}

/** One command, or the end of a block. */
function takeStep(run: EventRun): void {
  const { instance } = run;
  const frame = instance.stack.at(-1);
  if (!frame) {
    completeRun(run);
  } else if (frame.index >= frame.commands.length) {
    finishBlock(run, frame);
  } else {
    const command = frame.commands[frame.index] ?? { type: "" };
    frame.index += 1;
    instance.commandIndex += 1;
    runCommand({ ...run, command });
  }
}

function finishBlock(run: EventRun, frame: EventFrame): void {
  frame.iteration += 1;
  if (frame.kind === "loop" && frame.iteration < frame.maxIterations && holdsInRun(frame.condition, run)) {
    frame.index = 0;
  } else {
    run.instance.stack.pop();
  }
}

/** The answer to a promise is lost with the page, so its command runs once more. */
function askAgain(run: EventRun, { command }: EventWait): void {
  if (!command) throw new Error("Cannot resume promise wait without its command");
  run.instance.waitMode = null;
  runCommand({ ...run, command });
}
