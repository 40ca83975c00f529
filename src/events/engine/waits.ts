import type { EventPresenters } from "../../data/event-runtime";
import type { EventCommand, EventWait } from "../../data/events";
import { errorMessage } from "../../shared/errors";
import { isRecord } from "../../shared/records";
import type { CommandRun, EventRun } from "./contracts";
import { attempt, failInstance, pushBlock } from "./run";

interface Presentation {
  command: string;
  wait: string;
  presenter: keyof EventPresenters;
}

/** Commands that display something, with their wait type and presenter. */
const PRESENTATIONS: readonly Presentation[] = [
  { command: "scene.play", wait: "scene", presenter: "startScene" },
  { command: "message.show", wait: "message", presenter: "showMessage" },
  { command: "choice.show", wait: "choice", presenter: "showChoice" },
  { command: "input.number", wait: "number", presenter: "showNumberInput" },
  { command: "pet.select", wait: "petSelect", presenter: "showPetSelection" },
  { command: "storage.select", wait: "storageSelect", presenter: "showStorageSelection" },
  { command: "battle.start", wait: "battle", presenter: "startBattle" },
];

/** Displays the command and waits for its result. */
export function present({ instance, context, command }: CommandRun): void {
  const presentation = PRESENTATIONS.find((row) => row.command === command.type);
  if (!presentation) throw new Error(`Unknown event command: ${command.type}`);
  const { wait, presenter } = presentation;
  const show = context[presenter];
  if (!show) throw new Error(`${command.type} requires context.${presenter}`);
  if (show(command, instance) === false) throw new Error(`${command.type} was rejected by ${presenter}`);
  instance.waitMode = {
    type: wait,
    commandId: command.id ?? null,
    sceneRef: command.sceneRef ?? null,
    storeAs: command.storeAs ?? null,
    choiceId: command.choiceId ?? command.id ?? null,
    command,
  };
}

/** Restores the display of a loaded event's wait. Returns false if the wait type has no display. */
export function resumeExternalWait({ instance, context }: EventRun, wait: EventWait): boolean {
  const presentation = PRESENTATIONS.find((row) => row.wait === wait.type);
  if (!presentation) return false;
  const { presenter } = presentation;
  const command = wait.command ?? commandOfWait(presentation.command, wait);
  const show = context[presenter];
  if (!show) throw new Error(`Cannot resume ${wait.type} wait without context.${presenter}`);
  if (show(command, instance, { resumed: true, wait }) === false) {
    throw new Error(`${command.type} resume was rejected by ${presenter}`);
  }
  return true;
}

/** Pauses the event until the promise settles. The result is ignored if the event has moved on or ended by then. */
export function waitForPromise(
  run: CommandRun,
  promise: PromiseLike<unknown>,
  effectKey: string | null = null,
): void {
  const { instance, command } = run;
  const wait: EventWait = {
    type: "promise",
    effectKey,
    commandId: command.id ?? null,
    storeAs: command.storeAs ?? null,
    command,
  };
  instance.waitMode = wait;
  const isAwaited = () => instance.status === "running" && instance.waitMode === wait;
  promise.then(
    (value) => {
      if (!isAwaited()) return;
      markApplied(run, effectKey);
      attempt(instance, () => endWait(run, value));
    },
    (error) => {
      if (isAwaited()) failInstance(instance, errorMessage(error));
    },
  );
}

/** Records an effect so that it is not repeated after a reload. */
export function markApplied({ instance }: EventRun, effectKey: string | null): void {
  if (effectKey && !instance.appliedEffects.includes(effectKey)) instance.appliedEffects.push(effectKey);
}

/** Ends the wait and stores its result; a choice continues with the chosen option's commands. */
export function endWait(run: EventRun, value: unknown): void {
  const { instance, context } = run;
  const wait = instance.waitMode;
  if (!wait) return;
  instance.waitMode = null;
  if (wait.storeAs) instance.locals[wait.storeAs] = value;
  if (wait.choiceId) instance.choices[wait.choiceId] = value;
  if (wait.type === "choice") pushBlock(run, chosenCommands(wait.command?.options, value), "choice");
  context.onWaitResolved?.(wait, value, instance);
}

/** Matches an option by value, then by id, then by index. */
function chosenCommands(options: unknown, picked: unknown): unknown {
  if (!Array.isArray(options) || picked === undefined) return undefined;
  const named = (field: string) =>
    options.find((option) => isRecord(option) && Object.is(option[field], picked));
  const byIndex = () => (typeof picked === "number" ? options[picked] : undefined);
  const chosen = options.includes(picked) ? picked : (named("value") ?? named("id") ?? byIndex());
  return isRecord(chosen) ? chosen.commands : undefined;
}

/** Rebuilds the command for old saves, whose waits do not include it. */
function commandOfWait(type: string, { commandId, sceneRef, choiceId, storeAs }: EventWait): EventCommand {
  return {
    type,
    id: commandId ?? undefined,
    sceneRef: sceneRef ?? undefined,
    choiceId: choiceId ?? undefined,
    storeAs: storeAs ?? undefined,
  };
}
