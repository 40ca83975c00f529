import type { GameEventDefinition } from "../../data/events";
import type { Pet } from "../../data/pet";
import type { RosterRecord } from "../../data/rosters";
import { isCrossoverDevicePet, isDailyRollEdition } from "../../shared/device-lines";
import { parseClockTime } from "../../shared/time";
import type { EventContent } from "../engine/contracts";

type Device = "gilov" | "zurgo";

/** Encounters wait until the creature is at home or in the battle menus. */
const PROMPT_SCREENS = ["GAME", "BATTLE_MODE_SELECT", "BATTLE_SELECT"];
/** Trainings and quest battles before a special encounter of the daily-roll line may appear. */
export const ACTIVITIES_PER_ENCOUNTER = 3;
/** The youngest that opponents of the crossover device line challenge. */
export const FIRST_ENCOUNTER_STAGE = 3;

/** The encounters that a device line brings by itself. */
export function deviceEvents(pet: Pet): EventContent {
  if (isDailyRollEdition(pet)) return { events: [promptEvent("gilov", 40), RANDOM_ENCOUNTER] };
  if (!isCrossoverDevicePet(pet)) return {};
  return { events: [promptEvent("zurgo", 50), ...scheduledEncounters(pet.rosterSettings)] };
}

/** Shows the prompt of an encounter that waits for its fight. */
function promptEvent(device: Device, priority: number): GameEventDefinition {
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

/** One event for each time of day at which a species may be challenged. */
function scheduledEncounters({
  randomEncounterTimeGroups = {},
}: Partial<RosterRecord>): GameEventDefinition[] {
  return Object.entries(randomEncounterTimeGroups).flatMap(([group, times]) =>
    times.map((time, place) => {
      const timeGroup = Number(group);
      const minuteOfDay = parseClockTime(time);
      return deviceEvent({
        id: `zurgo:scheduled:${group}:${time.replace(":", "")}:${place}`,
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

/** What all of them have in common: they come again and again, and let the creature sleep. */
function deviceEvent({
  occurrence,
  presentation,
  commands,
  ...definition
}: GameEventDefinition): GameEventDefinition {
  return {
    schemaVersion: 1,
    version: 1,
    ...definition,
    occurrence: { scope: "unlimited", ...occurrence },
    presentation: { deferWhileSleeping: true, ...presentation },
    commands: [...commands, { id: "finish", type: "event.complete" }],
  };
}

function openPrompt(device: Device) {
  return { id: "open", type: "call", name: "device.openPendingPrompt", args: { device } };
}
