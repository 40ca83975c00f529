import { expect, it } from "vitest";
import type { Pet } from "../../data/pet";
import { type EventStageOptions, setEventStage } from "../testing";

/** Lets an event make one call. */
function call(name: string, args: Record<string, unknown>, options: EventStageOptions = {}, locals = {}) {
  const commands = [{ type: "call", id: "call", name, args }];
  const stage = setEventStage({
    ...options,
    events: [{ id: "main", occurrence: { scope: "unlimited" }, commands }],
  });
  const instance = stage.runtime.enqueue("main", { locals });
  stage.update();
  expect(instance?.error).toBeNull();
  return { ...stage, heard: stage.heard.filter((line) => line !== "completed main") };
}

it.each<[string, Record<string, unknown>, Partial<Pet>, Partial<Pet>]>([
  ["pet.queueEvolution", { name: "Ruptrel" }, {}, { _pendingStoryEvolution: "Ruptrel", _needsSave: true }],
  ["pet.queueEvolution", { fromLocal: "target" }, {}, { _pendingStoryEvolution: "Pipra" }],
  ["pet.setEvolutionReady", {}, { evolvedTime: 3, timeToEvolve: 9 }, { evolvedTime: 9 }],
  [
    "event.unlockDiscovery",
    { id: "light" },
    {},
    { questStoryUnlocks: { test: ["light"] }, _needsSave: true },
  ],
  [
    "event.unlockBackground",
    { value: " Background: Night Sky! " },
    {},
    { questStoryUnlocks: { test: ["background:night-sky"] } },
  ],
  [
    "device.openPendingPrompt",
    { device: "gilov" },
    { gilovPendingEventId: "g1" },
    { screen: "GILOV_EVENT", _needsSave: true },
  ],
  ["device.openPendingPrompt", { device: "zurgo" }, { zurgoPendingEncounter: null }, { screen: "GAME" }],
])("%s with %o", (name, args, before, after) => {
  expect(call(name, args, { pet: before }, { target: "Pipra" }).pet).toMatchObject(after);
});

it("opens the fusion device's event and plays its sound", () => {
  const { pet, heard } = call(
    "device.openPendingPrompt",
    { device: "wendal" },
    { rules: { promptFusionEvent: () => ({ id: "w1" }) } },
  );
  expect(pet).toMatchObject({ screen: "WENDAL_EVENT", wendalPendingEventId: "w1" });
  expect(heard).toEqual(["sound Event"]);
});

it("moves the creature on from the encounter that the event was about", () => {
  const { heard } = call(
    "quest.completeEncounter",
    {},
    {},
    { encounter: { id: "friend-1", type: "friend" } },
  );
  expect(heard).toEqual([
    'quest.encounter.completed {"encounterId":"friend-1","encounterType":"friend","pathProgressed":true}',
  ]);
});

it("books a story for the creature and its account, and asks for a save only when that is new", () => {
  const story = { id: "first", adventureId: "records", area: 2 };
  const { pet, runtime } = call("event.completeRecord", story);
  const record = { unlocked: true, completed: true, replayable: true };
  expect(pet).toMatchObject({
    questStoryRecords: { first: record },
    questAdventureProgress: { records: [0, 1] },
    _needsSave: true,
  });
  expect(runtime.accountProgress.records).toEqual({ first: { ...record, completedAt: 1_000_000 } });
  expect(
    call("event.completeRecord", story, { pet: { questStoryRecords: { first: record } } }).pet._needsSave,
  ).toBeUndefined();
});

it("meets the opponent of a minute that is written as text", () => {
  const times: unknown[] = [];
  call(
    "device.createZurgoEncounter",
    { timeGroup: "2", minuteOfDay: 450 },
    { rules: { checkTimedEncounter: (_pet, time) => times.push(time) > 0 } },
  );
  expect(times).toEqual([{ timeGroup: 2, minuteOfDay: 450 }]);
});
