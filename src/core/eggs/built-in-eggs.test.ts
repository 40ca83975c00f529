/*
 * Checks the built-in rosters against the egg unlock rules. The catalogue is built once and its
 * rosters are grouped by device; each device is then asked for its eggs, first with nothing done
 * and then after a full play-through. The play-through draws only on rosters without an unlock
 * rule, so an egg that can be opened only with species from locked rosters fails the test.
 */
import { expect, it } from "vitest";
import { canonicalRosters } from "../../data/built-in/canonical-rosters";
import type { RosterRecord } from "../../data/rosters";
import { CROSSOVER_STORY_SCENES } from "../../events/stories/quest-scenes";
import { groupRostersByDevice } from "../catalogue/device-groups";
import { buildRosterCatalog } from "../catalogue/roster-catalogue";
import { areaEncounters } from "../quests/encounters";
import { eggOptionsForDevice } from "./egg-options";
import { buildEggUnlockProgress } from "./unlock-progress";

const { rosters, questAdventures: adventures } = buildRosterCatalog({ canonicalRosters, legacyRosters: [] });
const devices = groupRostersByDevice(rosters).map((device) => [device.name, device] as const);
/**
 * Called with a device alone, this leaves album and progress at their empty defaults, the state of
 * a new player.
 */
const lockedIds = (...args: Parameters<typeof eggOptionsForDevice>) =>
  eggOptionsForDevice(...args).flatMap(({ id, unlocked }) => (unlocked ? [] : id));

/** The album and progress of a player who has done everything with the rosters that are open from the start. */
function playThrough(device: RosterRecord) {
  const open = (device.memberRosters ?? [device]).filter(({ eggUnlock }) => !eggUnlock);
  const album = Object.fromEntries(
    open.map(({ id, ombrixData }) => [id, ombrixData.map(({ name }) => name)]),
  );
  const questAdventureProgress = Object.fromEntries(
    adventures.map(({ id, areas }) => [id, areas.map((area) => areaEncounters(area).length)]),
  );
  const origins = CROSSOVER_STORY_SCENES.flatMap(({ outcomes = [] }) => outcomes).flatMap(({ type, id }) =>
    type === "unlock-origin" ? `origin:${id}` : [],
  );
  const questStoryUnlocks = { "alien-crossover": origins };
  // The wins count only for the device group of this one roster, so a rule that asks for wins on a
  // different device stays unmet.
  const pet = { rosterId: open[0]?.id, wins: 100, questAdventureProgress, questStoryUnlocks };
  return [album, buildEggUnlockProgress({ pet, storedPets: [], rosters, adventures })] as const;
}

it("starts with every anniversary egg locked", () => {
  const locked = devices.flatMap(([, device]) => lockedIds(device));
  expect(locked.filter((id) => /^(fandu|qua)20-/.test(id))).toHaveLength(23);
});

it.each(devices)("lets a player unlock every egg of %s", (_, device) => {
  expect(lockedIds(device, ...playThrough(device))).toEqual([]);
});

it("gives every bracelet an egg that no other roster has", () => {
  const eggs = rosters.map(({ id, ombrixData }) => ({ id, sheet: ombrixData[0]?.spriteCandidates?.[0] }));
  // Two rosters without a sprite candidate both have an undefined sheet, and so count as sharing
  // one.
  const shared = eggs.filter(({ id, sheet }) =>
    eggs.some((other) => other.id !== id && other.sheet === sheet),
  );
  expect(shared.filter(({ id }) => id.startsWith("xc"))).toEqual([]);
});
