/*
 * Builds the encounter events of three device lines and picks the set that fits the pet. Each set
 * has an event that opens the prompt of a pending encounter. Further events bring up new
 * encounters: by chance after trainings and battles, from the roster's list when the device menu
 * opens, or at set times of the game clock. These require that nothing is pending yet, then create
 * the encounter and open its prompt. `deviceEvent` adds the settings and the final command that
 * they share.
 */
import { isCrossoverDevicePet, isDailyRollEdition, isFusionDevicePet } from "../../data/device-lines";
import type { EventCondition, GameEventDefinition } from "../../data/events";
import type { Pet } from "../../data/pet";
import type { FusionDeviceEvent, RosterRecord } from "../../data/rosters";
import { clockTimeToMinute } from "../../shared/time";
import type { EventContent } from "../engine/contracts";

/**
 * These names also start the event ids and are passed to `device.openPendingPrompt`, so a new
 * device needs a case there too.
 */
type Device = "gilov" | "wendal" | "zurgo";

/** Encounter prompts open only on the home screen and in the battle menus. */
const PROMPT_SCREENS = ["GAME", "BATTLE_MODE_SELECT", "BATTLE_SELECT"];
/** Trainings and quest battles before a special encounter of the daily-roll line may appear. */
export const ACTIVITIES_PER_ENCOUNTER = 3;
/** The min stage for encounters on the crossover device line. */
export const FIRST_ENCOUNTER_STAGE = 3;

/** The built-in encounters of the pet's device line. */
export function deviceEvents(pet: Pet): EventContent {
  // The lines are tested in this order and the first match decides, so a pet never gets the events
  // of two lines. A pet of no device line gets none.
  if (isDailyRollEdition(pet)) return { events: [createDevicePromptEvent("gilov", 40), RANDOM_ENCOUNTER] };
  if (isFusionDevicePet(pet)) {
    return {
      events: [createDevicePromptEvent("wendal", 45), ...createPendingEventDefinitions(pet.rosterSettings)],
    };
  }
  if (!isCrossoverDevicePet(pet)) return {};
  return {
    events: [createDevicePromptEvent("zurgo", 50), ...createScheduledEncounterEvents(pet.rosterSettings)],
  };
}

/** Opens the prompt of a pending encounter. */
function createDevicePromptEvent(device: Device, priority: number): GameEventDefinition {
  // No condition is needed here, because `device.openPendingPrompt` leaves the screen alone when
  // no prompt is due.
  return deviceEvent({
    id: `${device}:pending-event-prompt`,
    activation: { listen: ["device.event.ready"], edge: "always" },
    presentation: { priority, safeScreens: PROMPT_SCREENS },
    commands: [openPrompt(device)],
  });
}

/** After some training and fighting, one of the roster's special opponents may turn up. */
const RANDOM_ENCOUNTER: GameEventDefinition = deviceEvent({
  id: "gilov:random-encounter-selector",
  activation: {
    listen: ["training.completed", "battle.completed"],
    edge: "always",
    offline: "ignore",
    when: {
      all: [
        { fact: "gilov.activityCount", op: "gte", value: ACTIVITIES_PER_ENCOUNTER },
        { fact: "gilov.pendingEventId", op: "exists", value: false },
        { fact: "pet.isDead", op: "eq", value: false },
      ],
    },
  },
  occurrence: { chance: 0.12, exclusiveGroup: "gilov-random-encounter" },
  presentation: { priority: 40, safeScreens: [...PROMPT_SCREENS, "TRAINING_RESULTS"] },
  commands: [{ id: "select", type: "call", name: "device.selectGilovEvent", args: {} }, openPrompt("gilov")],
});

/** Offers the first of the fusion device's events that is due when the quest menu opens. */
function createPendingEventDefinitions({ events = [] }: Partial<RosterRecord>): GameEventDefinition[] {
  // Entries without an id are dropped before the rest are numbered. Priorities then fall by a
  // hundredth per entry, 60, 59.99, 59.98 and so on, so the roster's order decides between events
  // that are due together.
  return events
    .filter(({ id }) => id)
    .map((entry, index) =>
      deviceEvent({
        id: `wendal:event:${entry.id}`,
        activation: {
          listen: ["device.menu.opened"],
          edge: "always",
          offline: "ignore",
          when: {
            all: [
              { fact: "wendal.pendingEventId", op: "exists", value: false },
              { fact: "wendal.cooldownActions", op: "lte", value: 0 },
              ...buildPendingEventConditions(entry),
            ],
          },
        },
        occurrence: { exclusiveGroup: "wendal-pending-event" },
        presentation: { priority: 60 - index / 100, safeScreens: PROMPT_SCREENS },
        commands: [
          { id: "select", type: "call", name: "device.setWendalPendingEvent", args: { eventId: entry.id } },
          openPrompt("wendal"),
        ],
      }),
    );
}

/**
 * Turns the requirements of an entry into conditions that must all hold. A repeatable entry with
 * only `stageMin: 4` set yields a single condition, a stage of at least 4.
 */
function buildPendingEventConditions(entry: FusionDeviceEvent): EventCondition[] {
  const { id, repeatable, stageMin, trainingMin, world, requiresEvent, eggRoute, allowedBases } = entry;
  const completed = (value: unknown): EventCondition => ({
    fact: "wendal.completedEvents",
    op: "contains",
    value,
  });
  // Every condition is built, even from an unset field, and the first element of its row decides
  // whether it is kept. The first row works in reverse: an event that is not repeatable must not
  // have been completed before.
  const rows: [isSet: unknown, condition: EventCondition][] = [
    [!repeatable, { not: completed(id) }],
    [stageMin, { fact: "pet.stage", op: "gte", value: stageMin }],
    [trainingMin, { fact: "pet.trainingCount", op: "gte", value: trainingMin }],
    [world, { call: "device.wendalWorldCleared", args: { world }, op: "eq", value: true }],
    [requiresEvent, completed(requiresEvent)],
    [eggRoute, { fact: "wendal.eggRoute", op: "eq", value: eggRoute }],
    [allowedBases, { fact: "pet.species", op: "in", value: allowedBases }],
  ];
  // The test is for truthiness, so a minimum of 0 adds no condition, just like a missing one.
  return rows.filter(([isSet]) => isSet).map(([, condition]) => condition);
}

/** One event for each time of day at which a species may be challenged. */
function createScheduledEncounterEvents({
  randomEncounterTimeGroups = {},
}: Partial<RosterRecord>): GameEventDefinition[] {
  // Two groups with three times each give six events in one flat list; a roster without time
  // groups gives none.
  return Object.entries(randomEncounterTimeGroups).flatMap(([group, times]) =>
    times.map((time, index) => {
      // Object keys are strings, but the condition on `zurgo.timeGroup` compares with a number.
      const timeGroup = Number(group);
      const minuteOfDay = clockTimeToMinute(time);
      // The index keeps ids distinct even if a group lists the same time twice: "07:30" in first
      // place of group 2 ends in `2:0730:0`. Unlike the other new encounters, these are also
      // enqueued for time spent offline.
      return deviceEvent({
        id: `zurgo:scheduled:${group}:${time.replace(":", "")}:${index}`,
        activation: {
          listen: ["pet.loaded", "simulation.minute", "offline.catchup"],
          edge: "false-to-true",
          offline: "enqueue",
          when: {
            all: [
              { fact: "pet.stage", op: "gte", value: FIRST_ENCOUNTER_STAGE },
              { fact: "pet.isDead", op: "eq", value: false },
              { fact: "zurgo.pendingOpponent", op: "exists", value: false },
              { fact: "zurgo.timeGroup", op: "eq", value: timeGroup },
              { call: "device.gameClockCrossedMinute", args: { minuteOfDay }, op: "eq", value: true },
            ],
          },
        },
        occurrence: { exclusiveGroup: "zurgo-scheduled-encounter" },
        presentation: { priority: 50, safeScreens: ["GAME"] },
        commands: [
          {
            id: "schedule",
            type: "call",
            name: "device.createZurgoEncounter",
            args: { timeGroup, minuteOfDay },
          },
          openPrompt("zurgo"),
        ],
      });
    }),
  );
}

/** Applies the defaults of device events: they repeat without limit and are deferred while the pet sleeps. */
function deviceEvent({
  occurrence,
  presentation,
  commands,
  ...definition
}: GameEventDefinition): GameEventDefinition {
  // Defaults stand before the spreads, so an event's own values win. `occurrence` and
  // `presentation` are merged separately; otherwise an event that sets only a `chance` would lose
  // the "unlimited" scope. The final command is added here, so callers must not list it.
  // `RANDOM_ENCOUNTER` calls this function while the module loads, which works because function
  // declarations are hoisted.
  return {
    schemaVersion: 1,
    version: 1,
    ...definition,
    occurrence: { scope: "unlimited", ...occurrence },
    presentation: { deferWhileSleeping: true, ...presentation },
    commands: [...commands, { id: "finish", type: "event.complete" }],
  };
}

/**
 * Events that create an encounter must place this command after the creating call, since the
 * prompt needs something pending to show.
 */
function openPrompt(device: Device) {
  return { id: "open", type: "call", name: "device.openPendingPrompt", args: { device } };
}
