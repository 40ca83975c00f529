import type { EventCommand } from "../../src/data/events";
import type { Pet } from "../../src/data/pet";
import { evaluateCondition } from "../../src/events/engine/conditions";
import { CodedError } from "../../src/shared/errors";
import { isRecord } from "../../src/shared/records";

export interface StoryChoice {
  choiceId: string;
  optionId: string;
}

interface Playthrough {
  pet: Pet;
  choices: readonly StoryChoice[];
  locals: Record<string, unknown>;
}

/**
 * Lists the commands of an event that a player with these choices passes. The caller may store a battle's result in
 * `locals` before it takes the next command, since later branches depend on it.
 */
export function* storyPath(
  play: Playthrough,
  commands: readonly EventCommand[] = [],
): Generator<EventCommand> {
  const { pet, choices, locals } = play;
  for (const command of commands) {
    if (command.type === "choice.show") yield* storyPath(play, chosenCommands(command, choices));
    else if (command.type !== "flow.if") yield command;
    else
      yield* storyPath(
        play,
        evaluateCondition(command.condition, { pet, locals }) ? command.then : command.else,
      );
  }
}

function chosenCommands(
  { id, choiceId = id, options }: EventCommand,
  choices: readonly StoryChoice[],
): EventCommand[] {
  const optionId = choices.find((choice) => choice.choiceId === choiceId)?.optionId;
  const listed: unknown[] = options ?? [];
  const option = listed.filter(isRecord).find(({ value }) => String(value) === optionId);
  if (!option) throw new CodedError("This story has no such choice", { status: 422, code: "UNKNOWN_CHOICE" });
  return Array.isArray(option.commands) ? option.commands : [];
}
