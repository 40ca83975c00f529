import type { EventRuntimeContext, PetEventRuntime } from "../data/event-runtime";
import type { GameEventDefinition } from "../data/events";
import type { Pet } from "../data/pet";
import type { RosterRecord } from "../data/rosters";
import type { EventAudioCommand } from "../data/scenes";
import type { EventCreatureRules } from "./built-in/built-in-calls";
import { createGameEventRuntime } from "./runtime";

/** A creature with just what events touch, and a record of what they did to it. */
export interface EventStage {
  pet: Pet;
  runtime: PetEventRuntime;
  /** What the creature was asked to show, and what else it heard, oldest first. */
  heard: string[];
  /** Milliseconds; moves only by hand. */
  clock: { now: number };
  /** Answers of the random source, in order; then always 0.5. */
  draws: number[];
  update(seconds?: number): string;
}

export interface EventStageOptions {
  pet?: Partial<Pet>;
  roster?: Partial<RosterRecord>;
  events?: GameEventDefinition[];
  rules?: Partial<EventCreatureRules>;
  context?: EventRuntimeContext;
}

export function setEventStage({
  pet: fields,
  roster,
  events,
  rules,
  context,
}: EventStageOptions = {}): EventStage {
  const heard: string[] = [];
  const clock = { now: 1_000_000 };
  const draws: number[] = [];
  const show = (name: string) => (command: { id?: string }, _instance: unknown, resumed?: object) => {
    heard.push(`${name} ${command.id ?? ""}${resumed ? " again" : ""}`.trim());
    return true;
  };
  const pet = {
    screen: "GAME",
    rosterId: "test",
    rosterSettings: { gameEvents: events ?? [], ...roster },
    questStoryUnlocks: {},
    questStoryRecords: {},
    questAdventureProgress: {},
    questAreaUnlocks: {},
    environment: {
      now: () => clock.now,
      random: () => draws.shift() ?? 0.5,
      createId: () => "id",
      logger: { warn: (...parts: unknown[]) => heard.push(parts.join(" ")), error: () => {} },
    },
    _fieldGuideUnlocks: [],
    _fieldGuideDiscoveryQueue: [],
    prepareForUserAction: () => false,
    queueSound: (sound: string) => sound && heard.push(`sound ${sound}`),
    queueEventAudio: ({ kind, name }: EventAudioCommand) => heard.push(`${kind} ${name}`),
    completeQuestEncounter: () => true,
    emitGameEvent: (name: string, payload: object) => {
      heard.push(`${name} ${JSON.stringify(payload)}`);
      return [];
    },
    ...fields,
  } as Partial<Pet> as Pet;
  const lent: EventRuntimeContext = {
    pet,
    startScene: show("scene"),
    showMessage: show("message"),
    showChoice: show("choice"),
    showNumberInput: show("number"),
    showPetSelection: show("pets"),
    showStorageSelection: show("storage"),
    startBattle: show("battle"),
    onEventCompleted: ({ eventId }) => heard.push(`completed ${eventId}`),
    onEventCancelled: ({ eventId }, reason) => heard.push(`cancelled ${eventId}: ${reason}`),
    ...context,
  };
  const runtime = createGameEventRuntime(pet, {
    rules: { pickRandomEncounterEvent: () => false, checkTimedEncounter: () => false, ...rules },
    context: lent,
  });
  return {
    pet,
    runtime,
    heard,
    clock,
    draws,
    update: (seconds = 0) => runtime.update(seconds),
  };
}

/** Leaves the game and comes back: only what a save record keeps is there again. */
export function reloadStage({ pet, runtime }: EventStage, options: EventStageOptions = {}): EventStage {
  const saved = JSON.parse(JSON.stringify({ state: runtime.snapshot(), progress: runtime.accountProgress }));
  return setEventStage({
    events: pet.rosterSettings.gameEvents,
    ...options,
    pet: { ...options.pet, gameEventState: saved.state, accountEventProgress: saved.progress },
  });
}
