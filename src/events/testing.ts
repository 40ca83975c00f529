/*
 * Builds a real event runtime around a stub pet whose presenter calls and sounds are written to a
 * text log instead of being shown or played. Time and randomness come from the clock and draws
 * objects, which the stubs read on each call, so a test steers the runtime by changing them
 * between updates. A reload passes the runtime's state through JSON and builds a second fixture
 * from it.
 */
import type { EventRuntimeContext, GameEventRuntime } from "../data/event-runtime";
import type { GameEventDefinition } from "../data/events";
import type { Pet } from "../data/pet";
import type { RosterRecord } from "../data/rosters";
import type { EventAudioCommand } from "../data/scenes";
import type { EventPetRules } from "./built-in/built-in-calls";
import { createGameEventRuntime } from "./runtime";

/** A minimal pet with an event runtime, for tests. */
export interface EventFixture {
  pet: Pet;
  runtime: GameEventRuntime;
  /** Presenter calls, sounds, signals and warnings, oldest first. */
  log: string[];
  /** In milliseconds; advanced only by the test. */
  clock: { now: number };
  /** Values for the random source to return in order; 0.5 once they run out. */
  draws: number[];
  /**
   * Runs one runtime update with the given seconds, 0 by default. It does not move the clock,
   * which has to be changed separately.
   */
  update(seconds?: number): string;
}

export interface EventFixtureOptions {
  pet?: Partial<Pet>;
  roster?: Partial<RosterRecord>;
  events?: GameEventDefinition[];
  rules?: Partial<EventPetRules>;
  context?: EventRuntimeContext;
}

/**
 * Overrides are spread last and are shallow: passing an environment in pet replaces the whole stub
 * environment, and with it the link to clock and draws.
 */
export function createEventFixture({
  pet: fields,
  roster,
  events,
  rules,
  context,
}: EventFixtureOptions = {}): EventFixture {
  const log: string[] = [];
  const clock = { now: 1_000_000 };
  const draws: number[] = [];
  // Makes a presenter stub that reports success. A command with id "a" logs "scene a", or "scene a
  // again" when a third argument is passed; trim removes the space left by a missing id.
  const show = (name: string) => (command: { id?: string }, _instance: unknown, resumed?: object) => {
    log.push(`${name} ${command.id ?? ""}${resumed ? " again" : ""}`.trim());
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
      // With draws of [0, 0.9] the results are 0, 0.9, then 0.5 each time; ?? keeps the 0, which
      // || would replace.
      random: () => draws.shift() ?? 0.5,
      createId: () => "id",
      logger: { warn: (...parts: unknown[]) => log.push(parts.join(" ")), error: () => {} },
    },
    _fieldGuideUnlocks: [],
    _fieldGuideDiscoveryQueue: [],
    prepareForUserAction: () => false,
    queueSound: (sound: string) => sound && log.push(`sound ${sound}`),
    queueEventAudio: ({ kind, name }: EventAudioCommand) => log.push(`${kind} ${name}`),
    completeQuestEncounter: () => true,
    emitGameEvent: (name: string, payload: object) => {
      log.push(`${name} ${JSON.stringify(payload)}`);
      return [];
    },
    ...fields,
  } as Partial<Pet> as Pet;
  const runtimeContext: EventRuntimeContext = {
    pet,
    startScene: show("scene"),
    showMessage: show("message"),
    showChoice: show("choice"),
    showNumberInput: show("number"),
    showPetSelection: show("pets"),
    showStorageSelection: show("storage"),
    startBattle: show("battle"),
    onEventCompleted: ({ eventId }) => log.push(`completed ${eventId}`),
    onEventCancelled: ({ eventId }, reason) => log.push(`cancelled ${eventId}: ${reason}`),
    ...context,
  };
  const runtime = createGameEventRuntime(pet, {
    rules: {
      pickRandomEncounterEvent: () => false,
      checkTimedEncounter: () => false,
      promptFusionEvent: () => null,
      acceptFusionEvent: () => false,
      ...rules,
    },
    context: runtimeContext,
  });
  return {
    pet,
    runtime,
    log,
    clock,
    draws,
    update: (seconds = 0) => runtime.update(seconds),
  };
}

/** Simulates a reload: only saved state survives. */
export function reloadFixture(
  { pet, runtime }: EventFixture,
  options: EventFixtureOptions = {},
): EventFixture {
  // The JSON round trip drops functions and undefined values and breaks shared references, so the
  // new runtime cannot lean on live objects of the old one.
  const saved = JSON.parse(JSON.stringify({ state: runtime.snapshot(), progress: runtime.accountProgress }));
  // The saved state comes last and wins over options.pet. Clock, log and draws start afresh, and
  // rules and context have to be passed again if the test needs them.
  return createEventFixture({
    events: pet.rosterSettings.gameEvents,
    ...options,
    pet: { ...options.pet, gameEventState: saved.state, accountEventProgress: saved.progress },
  });
}
