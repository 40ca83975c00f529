/*
 * Reads built-in facts through readEventFact with small hand-made contexts, then checks which
 * names the registry refuses. The contexts leave out almost everything, so the table also pins
 * down the fallback values and which source wins when two could answer.
 */
import { expect, it } from "vitest";
import type { EventConditionContext } from "../../data/event-runtime";
import { readEventFact, registerEventFact } from "./facts";
import { createEventInstance } from "./instances";

/**
 * A replay whose locals hold the values that the runtime facts look up when a context carries no
 * payload of its own.
 */
const running = {
  ...createEventInstance({ id: "meeting", commands: [] }, { mode: "replay" }),
  locals: { evolutionTarget: "Pipra", battleResult: { won: true }, triggerPayload: { species: "Pip" } },
};
/**
 * Month 0 is January, so this is 31 January, 23:30 UTC, which is already 08:30 on 1 February in
 * Tokyo. A reader that ignored the timezone would fail both rows that use it.
 */
const noon = Date.UTC(2024, 0, 31, 23, 30);

it.each<[string, EventConditionContext, unknown]>([
  ["pet.stage", {}, 0],
  ["pet.isSick", { pet: { isSick: true } }, true],
  ["pet.id", { pet: { id: "local", cloudPetId: 7 } }, 7],
  ["pet.deviceType", { pet: { rosterId: "Quac-V2", rosterSettings: {} } }, "quac-v2"],
  ["pet.gameClockMinute", { pet: { _ageTimer: 86_460 } }, 1],
  ["pet.gameClockHour", { pet: { _ageTimer: 7300 } }, 2],
  ["pet.sleepDurationSeconds", {}, 0],
  [
    "zurgo.timeGroup",
    { pet: { name: "Pip", ombrixData: [{ name: "Pip", stage: 3, encounterTimeGroup: 2 }] } },
    2,
  ],
  ["zurgo.timeGroup", { pet: { name: "Pip", ombrixData: [] } }, 0],
  ["quest.area", { pet: { battleArea: 0 } }, 1],
  ["account.bits", { pet: { accountBits: 5 }, account: { bits: 9 } }, 9],
  ["account.realDate", { nowMs: noon, timezone: "Asia/Tokyo" }, "2024-02-01"],
  ["account.realLocalHour", { nowMs: noon, timezone: "Asia/Tokyo" }, 8],
  ["runtime.payload.species", { payload: { species: "Torvane" }, event: running }, "Torvane"],
  ["runtime.payload.species", { event: running }, "Pip"],
  ["runtime.evolutionTarget", { event: running }, "Pipra"],
  ["runtime.battleWon", { event: running }, true],
  ["runtime.battleWon", {}, false],
  ["runtime.replay", { event: running }, true],
])("%s of %o is %o", (name, context, value) => {
  expect(readEventFact(name, context)).toBe(value);
});

it("rejects duplicate and empty fact names", () => {
  // Names are trimmed before the check, so the padded name collides with the built-in one.
  expect(() => registerEventFact(" pet.stage ", () => 1)).toThrow("Duplicate event fact: pet.stage");
  expect(() => registerEventFact(" ", () => 1)).toThrow("Event fact name is required");
});
