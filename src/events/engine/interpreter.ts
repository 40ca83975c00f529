import type { EventRuntimeStatus } from "../../data/event-runtime";
import type { EventFrame, EventWait } from "../../data/events";
import { nonNegative } from "../../shared/stored-values";
import { runCommand } from "./commands";
import type { EventRun } from "./contracts";
import { attempt, completeRun, evaluateInRun, failInstance, pushBlock } from "./run";
import { endWait, resumeExternalWait } from "./waits";

/** Keeps an event that never waits from blocking the frame. */
const MAX_STEPS_PER_UPDATE = 100;

/** Starts a queued event, or resumes a loaded one by restoring its wait. */
export function beginRun(run: EventRun): void {
  const { instance } = run;
  const { commandSnapshot, commandIndex: index, eventId, waitMode: wait } = instance;
  instance.status = "running";
  attempt(instance, () => {
    if (instance.stack.length === 0) pushBlock(run, commandSnapshot, "root", { index, eventId });
    if (wait?.type === "promise") retryCommand(run, wait);
    else if (!wait || !resumeExternalWait(run, wait)) return;
    run.context.onWaitResumed?.(wait, instance);
  });
}

/** Runs the event until it waits, ends or fails. */
export function continueRun(run: EventRun, seconds: number): EventRuntimeStatus {
  const { instance } = run;
  advanceTimeWait(run, seconds);
  for (let steps = 0; instance.status === "running" && !instance.waitMode; steps += 1) {
    if (steps === MAX_STEPS_PER_UPDATE) {
      failInstance(instance, `Event exceeded ${MAX_STEPS_PER_UPDATE} commands in one update`);
    } else {
      attempt(instance, () => takeStep(run));
    }
  }
  return instance.waitMode ? "waiting" : instance.status;
}

/** Resolves a wait of the given type. Time waits cannot be resolved this way. */
export function resolveWait(run: EventRun, type: string, value: unknown): boolean {
  const { instance } = run;
  if (type === "time" || instance.waitMode?.type !== type) return false;
  attempt(instance, () => endWait(run, value));
  return true;
}

function advanceTimeWait(run: EventRun, seconds: number): void {
  const { waitMode: wait } = run.instance;
  if (wait?.type !== "time") return;
  wait.remaining = nonNegative(wait.remaining) - nonNegative(seconds);
  if (wait.remaining <= 0) endWait(run, true);
}

/** Runs one command, or ends the current block. */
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
  if (frame.kind === "loop" && frame.iteration < frame.maxIterations && evaluateInRun(frame.condition, run)) {
    frame.index = 0;
  } else {
    run.instance.stack.pop();
  }
}

/** A pending promise does not survive a reload, so its command is run again. */
function retryCommand(run: EventRun, { command }: EventWait): void {
  if (!command) throw new Error("Cannot resume promise wait without its command");
  run.instance.waitMode = null;
  runCommand({ ...run, command });
}
