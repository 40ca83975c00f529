/*
 * Runs built-in calls through the event runtime and checks what they leave on the pet, the account
 * and the fixture's log. The tests go through the helper `call`, which wraps one call in an event,
 * enqueues it, updates the fixture once and returns the results. The table covers effects that
 * show on the pet alone, while the separate tests also look at sounds, emitted events, account
 * records and injected rules.
 */
import { expect, it } from "vitest";
import type { Pet } from "../../data/pet";
import { createEventFixture, type EventFixtureOptions } from "../testing";

/** Runs an event that makes a single call. */
function call(name: string, args: Record<string, unknown>, options: EventFixtureOptions = {}, locals = {}) {
  const commands = [{ type: "call", id: "call", name, args }];
  const fixture = createEventFixture({
    ...options,
    events: [{ id: "main", occurrence: { scope: "unlimited" }, commands }],
  });
  const instance = fixture.runtime.enqueue("main", { locals });
  fixture.update();
  // This also fails if `enqueue` returned no instance, because `undefined` is not null.
  expect(instance?.error).toBeNull();
  // The wrapper event logs its own completion, so that line is dropped to leave what the call
  // itself logged.
  return { ...fixture, log: fixture.log.filter((line) => line !== "completed main") };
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
  // Only the listed fields are compared. The local `target` is there for the row that reads it
  // through `fromLocal`.
  expect(call(name, args, { pet: before }, { target: "Pipra" }).pet).toMatchObject(after);
});

it("opens the fusion device's event and plays its sound", () => {
  const { pet, log } = call(
    "device.openPendingPrompt",
    { device: "wendal" },
    { rules: { promptFusionEvent: () => ({ id: "w1" }) } },
  );
  expect(pet).toMatchObject({ screen: "WENDAL_EVENT", wendalPendingEventId: "w1" });
  expect(log).toEqual(["sound Event"]);
});

it("completes the event's quest encounter", () => {
  const { log } = call("quest.completeEncounter", {}, {}, { encounter: { id: "friend-1", type: "friend" } });
  expect(log).toEqual([
    'quest.encounter.completed {"encounterId":"friend-1","encounterType":"friend","pathProgressed":true}',
  ]);
});

it("records a story on the pet and the account, and requests a save only if it is new", () => {
  const story = { id: "first", adventureId: "records", area: 2 };
  const { pet, runtime } = call("event.completeRecord", story);
  const record = { unlocked: true, completed: true, replayable: true };
  expect(pet).toMatchObject({
    questStoryRecords: { first: record },
    questAdventureProgress: { records: [0, 1] },
    _needsSave: true,
  });
  // The account keeps the later of the old time, 0 here, and the fixture's clock.
  expect(runtime.accountProgress.records).toEqual({ first: { ...record, completedAt: 1_000_000 } });
  // The pet already has the record this time, so the call reports no change and no save is
  // requested.
  expect(
    call("event.completeRecord", story, { pet: { questStoryRecords: { first: record } } }).pet._needsSave,
  ).toBeUndefined();
});

it("accepts numeric strings for a timed encounter", () => {
  const times: unknown[] = [];
  // `push` returns the new length, 1, so the rule reports success while it notes the time it was
  // given.
  call(
    "device.createZurgoEncounter",
    { timeGroup: "2", minuteOfDay: 450 },
    { rules: { checkTimedEncounter: (_pet, time) => times.push(time) > 0 } },
  );
  expect(times).toEqual([{ timeGroup: 2, minuteOfDay: 450 }]);
});
