/*
 * Publishes snapshots into a small catalogue of two rosters and checks which entries take effect.
 * The catalogue is changed in place, so it is rebuilt before each test. Valid entries are reported
 * by key, while invalid ones must leave the catalogue as it was and be reported as ignored.
 */
import { beforeEach, expect, it } from "vitest";
import type { QuestAdventure } from "../../data/quests";
import { testEnvironment, testRoster } from "../testing";
import { applyContentSnapshot } from "./content-snapshot";
import type { RosterCatalogue } from "./current-catalogue";

const quest = (id: string, name = "built in"): QuestAdventure => ({ id, name, areas: [] });

let catalogue: RosterCatalogue;
let environment: ReturnType<typeof testEnvironment>;

beforeEach(() => {
  environment = testEnvironment();
  // The same object sits in three lists. Replacement swaps the slot in each list and does not edit
  // the object, so all three have to be visited.
  const shared = quest("shared");
  catalogue = {
    rosterDataSource: "canonical",
    questAdventures: [shared],
    rosters: [
      testRoster({ id: "meadow", questAdventures: [shared, quest("own")] }),
      testRoster({ id: "brook", questAdventures: [shared] }),
    ],
  };
});

const publish = (...entries: unknown[]) => applyContentSnapshot({ entries }, catalogue, environment.logger);
const names = () => catalogue.rosters.map((roster) => roster.questAdventures?.map(({ name }) => name));

it("applies rosters first, then replaces adventures in every list that has them", () => {
  // Carries an outdated copy of the shared adventure. Its entry comes after the newer adventure,
  // so the result is right only if rosters are applied first, whatever the order of the entries.
  const document = testRoster({ id: "brook", name: "New Brook", questAdventures: [quest("shared", "old")] });
  const applied = publish(
    { type: "quest-path", key: "shared", document: quest("shared", "new") },
    { type: "roster", key: "brook", document },
    { type: "quest-path", key: "own", document: quest("own", "new") },
    { type: "poster", key: "x" },
    null,
  );
  // The poster and the null are not listed as ignored: other types are skipped silently, and
  // entries that are not records are filtered out beforehand.
  expect(applied).toEqual({ rosters: ["brook"], questPaths: ["shared", "own"], ignored: [] });
  expect(catalogue.questAdventures[0]?.name).toBe("new");
  expect(names()).toEqual([["new", "new"], ["new"]]);
  expect(catalogue.rosters[1]).toMatchObject({ name: "New Brook", assetsPath: "assets/rosters/brook/" });
  // The catalogue must hold a copy, or later changes to the response would reach into it.
  expect(catalogue.rosters[1]).not.toBe(document);
});

// Each case fails at a different point: the comparison of id and key, which is case-sensitive, the
// validation of the lists, or the search for a counterpart in the catalogue.
it.each([
  ["whose id differs from its key", "roster", "meadow", testRoster({ id: "Meadow" })],
  ["that is not in the catalogue", "roster", "lake", testRoster({ id: "lake" })],
  ["whose species are not an array", "roster", "meadow", { id: "meadow", ombrixData: {} }],
  ["whose areas are not an array", "quest-path", "shared", { id: "shared", areas: "none" }],
  ["with a nameless enemy", "quest-path", "shared", { id: "shared", areas: [{ enemies: [null] }] }],
  ["that no roster offers", "quest-path", "lost", quest("lost")],
  ["that is null", "quest-path", "shared", null],
])("ignores a document %s", (_, type, key, document) => {
  // A deep copy is needed, since a mere reference would change along with the catalogue and always
  // compare equal.
  const before = structuredClone(catalogue);
  expect(publish({ type, key, document }).ignored).toEqual([{ type, key }]);
  expect(catalogue).toEqual(before);
  // Ignored entries are collected and logged in one warning.
  expect(environment.logged).toHaveLength(1);
});

it.each([null, {}, { entries: "none" }])("treats %j as an empty snapshot", (snapshot) => {
  const applied = applyContentSnapshot(snapshot, catalogue, environment.logger);
  expect(applied).toEqual({ rosters: [], questPaths: [], ignored: [] });
});
