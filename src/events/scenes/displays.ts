/*
 * Turns event commands into scenes on the pet's encounter screen. Each presenter builds a
 * `Display` from its command, opens it through `startEncounterScene`, and then restores saved
 * progress if the event is being resumed. The builders stack: a selection becomes a choice, and
 * choices and number inputs are messages with a prompt added. A builder that returns null opens
 * nothing, and the presenter then reports false.
 */
import type { EventPresenter, EventPresenters } from "../../data/event-runtime";
import type { EventCommand, GameEventInstance } from "../../data/events";
import type { Pet } from "../../data/pet";
import type { QuestEncounterScene, SceneChoice } from "../../data/quest-fields";
import type { EventScene } from "../../data/scenes";
import { PET_SCREENS } from "../../data/screens";
import { clamp, finiteOr } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { type EncounterSceneOptions, startEncounterScene } from "./encounter-scene";
import { restoreEventPresentationState } from "./presentation-state";

/**
 * The input fields that are put on the scene after it has opened, since `startEncounterScene`
 * takes no prompt.
 */
type Prompt = Partial<Pick<QuestEncounterScene, "eventChoice" | "eventNumberInput">>;
type Display = Pick<EncounterSceneOptions, "encounter" | "cancelable"> & { prompt?: Prompt };

const DEFAULT_MAX_NUMBER = 9999;

/** The pet's presenters. Every command is displayed as a scene; a message is a scene with one beat. */
export function eventPresenters(pet: Pet): EventPresenters {
  // Adapts a display builder to the presenter signature, so that opening, failure and resuming
  // work the same for each command.
  const presenter =
    (display: (command: EventCommand, instance: GameEventInstance) => Display | null): EventPresenter =>
    (command, instance, resumed) => {
      const shown = display(command, instance);
      if (!shown || !openDisplay(pet, instance, shown)) return false;
      // Must follow the opening, which resets the timer, beat and dialogue. The prompt must also
      // be in place by then, because the saved choice index or number is written into it.
      if (resumed) restoreEventPresentationState(pet, resumed.wait.presentationState);
      return true;
    };
  return {
    startScene: presenter((command, instance) => sceneDisplay(pet, command, instance)),
    showMessage: presenter((command, instance) =>
      messageDisplay(command, instance, command.text || command.message, command.cancelable === true),
    ),
    showChoice: presenter(choiceDisplay),
    showNumberInput: presenter(numberDisplay),
    showPetSelection: presenter((command, instance) => selectionDisplay(pet, "pet", command, instance)),
    showStorageSelection: presenter((command, instance) =>
      selectionDisplay(pet, "storage", command, instance),
    ),
  };
}

function openDisplay(
  pet: Pet,
  { mode, returnScreen }: GameEventInstance,
  { prompt, ...display }: Display,
): boolean {
  // The instance's return screen is accepted only if it is a known screen; otherwise closing the
  // scene leads to "GAME".
  const screen = PET_SCREENS.find((known) => known === returnScreen) ?? "GAME";
  const isOpen = startEncounterScene(pet, { ...display, mode, returnScreen: screen });
  // Starting replaces the scene object, so the prompt can only be attached now. An undefined
  // prompt adds nothing.
  if (pet.questEncounterScene) Object.assign(pet.questEncounterScene, prompt);
  return isOpen;
}

/** Uses the command's inline scene, or the registered one that `sceneRef` names. */
function sceneDisplay(pet: Pet, command: EventCommand, instance: GameEventInstance): Display | null {
  const { sceneRef = "" } = command;
  const scene =
    command.scene ?? pet.gameEventRuntime?.registry.resolveScene(sceneRef, { pet, command, instance });
  if (!scene) return null;
  // An encounter stored in the event's locals supplies the base fields, which the command's own
  // values then override.
  const encounter: EncounterSceneOptions["encounter"] = isRecord(instance.locals.encounter)
    ? instance.locals.encounter
    : {};
  // `type` comes after the spread, so a stored "Friend" encounter still plays as "Story" and is
  // not queued for the field guide. Names and backgrounds use `||` to skip empty strings, while
  // `cancelable` uses `??` to keep an explicit false.
  return {
    encounter: {
      ...encounter,
      name: command.name || encounter.name || scene.id || instance.eventId,
      type: "Story",
      sceneBackground: command.sceneBackground || encounter.sceneBackground || scene.background || undefined,
      scene,
    },
    cancelable: command.cancelable ?? scene.cancelable ?? true,
  };
}

function messageDisplay(
  command: EventCommand,
  { eventId }: GameEventInstance,
  text: string | undefined,
  cancelable: boolean,
): Display | null {
  if (!text) return null;
  const { id, name, background, actors, speaker, charactersPerSecond } = command;
  // The beat leaves `waitForInput` unset, so the text stays until the player presses; the duration
  // of at least 1 does not close it.
  const scene: EventScene = {
    id: id || `${eventId}:message`,
    duration: Math.max(1, finiteOr(command.duration, 1)),
    background,
    beats: [
      {
        at: 0,
        actors: Array.isArray(actors) ? actors : [],
        dialogue: { speaker: speaker || name || "SYSTEM", text, charactersPerSecond },
      },
    ],
  };
  return {
    encounter: { name: name || "MESSAGE", type: "Story", sceneBackground: background ?? undefined, scene },
    cancelable,
  };
}

function choiceDisplay(command: EventCommand, instance: GameEventInstance): Display | null {
  const { choiceId, id, defaultIndex } = command;
  const options = (Array.isArray(command.options) ? command.options : []).map(choiceOption);
  const text = command.text || command.prompt || "CHOOSE";
  const message = messageDisplay(command, instance, text, command.cancelable !== false);
  // Without options there is nothing to pick, so no scene opens. The check also keeps the upper
  // bound below from becoming -1.
  if (!message || options.length === 0) return null;
  // With three options, a `defaultIndex` of 7 selects index 2.
  const selectedIndex = clamp(finiteOr(defaultIndex, 0), 0, options.length - 1);
  return { ...message, prompt: { eventChoice: { id: choiceId || id || "choice", options, selectedIndex } } };
}

/**
 * A plain value is both label and result: 5 becomes label "5" with value 5. A record keeps its
 * fields, and one without label, text or value is labelled with its index.
 */
function choiceOption(option: unknown, index: number): SceneChoice["options"][number] {
  if (!isRecord(option)) return { label: String(option), value: option };
  return { ...option, label: String(option.label ?? option.text ?? option.value ?? index) };
}

function numberDisplay(command: EventCommand, instance: GameEventInstance): Display | null {
  const text = command.text || command.prompt || "ENTER NUMBER";
  const message = messageDisplay(command, instance, text, command.cancelable !== false);
  const min = finiteOr(command.min, 0);
  // A maximum below the minimum is raised to it: min 10 and max 3 give the range 10 to 10, and the
  // starting value is then 10 too.
  const max = Math.max(min, finiteOr(command.max, DEFAULT_MAX_NUMBER));
  const eventNumberInput = {
    id: command.inputId || command.id || "number",
    label: command.label || "NUMBER",
    min,
    max,
    step: Math.max(1, finiteOr(command.step, 1)),
    digits: command.digits,
    value: clamp(finiteOr(command.defaultValue ?? command.value, min), min, max),
  };
  return message && { ...message, prompt: { eventNumberInput } };
}

/** A choice among the command's options, or among the player's pets if it has none. */
function selectionDisplay(
  pet: Pet,
  kind: "pet" | "storage",
  command: EventCommand,
  instance: GameEventInstance,
): Display | null {
  // An empty `options` array still counts as given, so the pet's own list is not consulted and
  // `choiceDisplay` returns null.
  const listed: unknown[] = command.options ?? pet.getEventSelectionOptions?.(kind, command) ?? [];
  const options = listed.map((option, index) => {
    if (!isRecord(option)) return { label: String(option), value: option };
    const label = String(option.label || option.name || `OPTION ${index + 1}`);
    // The value falls back to the id and then the position: `{ name: "Nix", id: "p7" }` gets label
    // "Nix" and value "p7".
    return { ...option, label, value: option.value ?? option.id ?? index };
  });
  const prompt = command.prompt || (kind === "storage" ? "SELECT STORED OMBRIX" : "SELECT OMBRIX");
  const choiceId = command.choiceId || command.id || `${kind}-selection`;
  // `choiceDisplay` maps the options again, which leaves them unchanged because each already has a
  // string label. It prefers `command.text` to the prompt set here.
  return choiceDisplay({ ...command, options, prompt, choiceId }, instance);
}
