/*
 * Applies single outcomes to a fixture pet and checks both the returned flag and the pet
 * afterwards. The table covers outcomes that change something and ones that are refused or have no
 * effect; a separate case looks at the event sent for an activity.
 */
import { expect, it } from "vitest";
import type { Pet } from "../../data/pet";
import { createEventFixture } from "../testing";
import { applySceneOutcome } from "./scene-outcomes";

const lineage = { origin: "spore", host: "human", royal: false, succession: null };

// Columns are the type, its other fields, the pet before, the expected return value and the pet
// after. `Unlock-Origin` shows that case does not matter, and `__proto__` that only the lineage's
// own tags can be set.
it.each<[string, Record<string, unknown>, Partial<Pet>, boolean, Partial<Pet>]>([
  ["unlock-host", { id: "sevrath" }, {}, true, { questStoryUnlocks: { test: ["host:sevrath"] } }],
  [
    "Unlock-Origin",
    { value: "spore", rosterId: "other" },
    {},
    true,
    { questStoryUnlocks: { other: ["origin:spore"] } },
  ],
  ["unlock-discovery", {}, {}, false, { questStoryUnlocks: {} }],
  [
    "set-lineage-tag",
    { key: "royal", value: true },
    { alienLineage: lineage },
    true,
    { alienLineage: { ...lineage, royal: true } },
  ],
  [
    "set-lineage-tag",
    { key: "host", value: "sevrath" },
    { alienLineage: lineage },
    false,
    { alienLineage: lineage },
  ],
  [
    "set-lineage-tag",
    { key: "__proto__", value: {} },
    { alienLineage: lineage },
    false,
    { alienLineage: lineage },
  ],
  ["queue-evolution", { name: "Pipra" }, {}, true, { _pendingStoryEvolution: "Pipra" }],
  ["set-evolution-ready", {}, { evolvedTime: 9, timeToEvolve: 5 }, false, { evolvedTime: 9 }],
  ["something-new", {}, {}, false, {}],
])("%s with %o on %o changes something: %s", (type, fields, before, changes, after) => {
  // Cloned because rows share `lineage` and setting a tag changes that object in place.
  const { pet } = createEventFixture({ pet: structuredClone(before) });
  expect(applySceneOutcome(pet, { type, ...fields })).toBe(changes);
  expect(pet).toMatchObject(after);
});

it("reports an activity's actual gains after capping", () => {
  const { pet, log } = createEventFixture({ pet: { careScore: 90, strength: 1 } });
  // Caps the score at 100, so 90 plus 30 must be reported as a gain of 10, not 30.
  pet.updateCareScore = (delta) => {
    pet.careScore = Math.min(100, pet.careScore + delta);
  };
  applySceneOutcome(pet, { type: "activity-reward", activity: "scout", care: 30 });
  expect(log).toEqual(['scout.completed {"companion":null,"careGain":10,"strengthGain":0}']);
});
