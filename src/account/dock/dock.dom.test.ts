/*
 * Checks the dock's helpers through their return values and the whole dock through clicks on a
 * detached host element. Markup is mostly compared as plain text, so a change of tags or classes
 * does not break those tests. The last two tests await show before clicking, because the cards
 * exist only after the list of pets has loaded.
 */
import { expect, test, vi } from "vitest";
import { testRoster } from "../../core/testing";
import type { RosterRecord } from "../../data/rosters";
import { createPetDockController } from "./dock";
import { petCard, summaryStrip } from "./dock-markup";
import { pickRosterLineup, renderRosterDetail, syncRosterFilterTabs } from "./roster-picker";
import { countRostersByFamily, filterRostersByFamily, rosterImageUrl } from "./roster-views";

/**
 * The blank deviceType matters: it would otherwise decide the family before the family or id a
 * test sets.
 */
const roster = (fields: Partial<RosterRecord>): RosterRecord => ({
  ...testRoster(),
  deviceType: "",
  assetsPath: "",
  ...fields,
});
/**
 * Strips the tags and joins runs of white space. Escaped characters stay as they are, which lets a
 * test see that a name was escaped.
 */
const text = (markup: unknown) =>
  String(markup)
    .replace(/<[^>]*>/g, " ")
    .replace(/\s+/g, " ")
    .trim();

test("sorts rosters into families, and treats an unknown filter as all", () => {
  const rosters = [
    roster({ deviceType: "quac" }),
    roster({ family: "New QUAVEL" }),
    roster({ id: "bazok-v1" }),
    roster({ id: "x" }),
  ];
  // "New QUAVEL" counts as quac by the word inside it, regardless of case. The roster "x" fits
  // neither family and appears only in the total.
  expect(countRostersByFamily(rosters)).toEqual({ all: 4, bazok: 1, quac: 2 });
  expect(filterRostersByFamily(rosters, "other")).toEqual(rosters);
});

test("a lineup shows one species of each stage before the rest", () => {
  // The names must differ and the asset must be filled, as a lineup drops repeated names and
  // species without an asset.
  const ombrixData = [0, 1, 1, 2, 5].map((stage, index) => ({
    ...testRoster().ombrixData[0]!,
    name: `S${index}`,
    stage,
    asset: "a.png",
  }));
  // S0, S3 and S4 are the first of stages 0, 2 and 5. Stage 1 has no turn of its own while an egg
  // exists, so S1 and S2 follow.
  expect(pickRosterLineup(roster({ ombrixData })).map(({ name }) => name)).toEqual([
    "S0",
    "S3",
    "S4",
    "S1",
    "S2",
  ]);
});

// The cases are the default banner, a path from the root, a name with a space to encode, and an
// empty path that gives an empty address.
test.each([
  ["DefaultBanner.png", "/assets/DefaultBanner.png"],
  ["/common/a.png", "/assets/common/a.png"],
  ["day time.png", "/assets/rosters/x/day%20time.png"],
  ["", ""],
])("the image %s is at %s", (path, url) => {
  expect(rosterImageUrl(roster({ id: "x" }), path)).toBe(url);
});

test("the summary counts unknown rosters only if none is known", () => {
  const pets = ["a", "b"].map((rosterId, id) => ({ id, isActive: id === 0, rosterId }));
  expect(text(summaryStrip(pets, []))).toBe("2 partners 1 active 1 stored 2 devices");
  // Only "a" is known here, so "b" no longer counts and the label turns singular.
  expect(text(summaryStrip(pets, [roster({ id: "a" })]))).toMatch(/1 device$/);
});

test("a card has defaults for missing facts and escapes the name", () => {
  expect(text(petCard({ id: 1, isActive: false }, []))).toBe(
    "Unknown Unknown roster Stage 0 · 0/0 wins · 0%",
  );
  expect(text(petCard({ id: 1, isActive: true, name: "<img>" }, []))).toMatch(/^&lt;img&gt; Active/);
});

test("the picker offers to hatch the shown roster, and counts the tabs", () => {
  const rosters = ["bazok-a", "quac-b", "quac-c"].map((id) => roster({ id, ombrixData: [] }));
  const [detailPanel, tabs] = [document.createElement("div"), document.createElement("div")];
  renderRosterDetail(detailPanel, rosters[1]);
  expect(detailPanel.querySelector("[data-action=hatch-roster]")).toMatchObject({ value: "quac-b" });
  // Rendering again without a roster must replace the earlier details as well as hide the panel.
  renderRosterDetail(detailPanel, undefined);
  expect(detailPanel).toMatchObject({ hidden: true, textContent: "No roster selected" });

  // Each tab needs a b element, since that is where the count is written.
  tabs.innerHTML = `<i data-roster-filter="all"><b></b></i><i data-roster-filter="quac"><b></b></i>`;
  syncRosterFilterTabs(tabs, rosters, "quac");
  expect(tabs.querySelector(".active")?.textContent).toBe("2");
});

test("the dock stays open and says why when a pet cannot be woken", async () => {
  const host = document.createElement("div");
  const onSelectPet = vi.fn(() => Promise.reject(new Error("No connection")));
  const listPets = async () => [{ id: 7, isActive: false, name: "Brindle" }];
  await createPetDockController({
    host,
    rosters: [],
    listPets,
    onSelectPet,
    onCreatePet: vi.fn(),
    logger: console,
  }).show();
  // Both clicks happen before the rejection is handled, so the second one meets a dock that is
  // already leaving and is ignored.
  for (const _ of [1, 2]) host.querySelector<HTMLElement>(".dock-pet-card")?.click();
  // The message appears only after the rejected promise has been handled, so the test has to wait
  // for it.
  await vi.waitUntil(() => host.querySelector("#vpet-dock-status")?.textContent === "No connection");
  expect([onSelectPet.mock.calls.length, host.querySelector("section")?.hidden]).toEqual([1, false]);
});

test("a device card of an empty dock starts the creation", async () => {
  const host = document.createElement("div");
  const onCreatePet = vi.fn(async () => {});
  const rosters = [roster({ id: "bazok-a", ombrixData: [] })];
  const deps = {
    host,
    rosters,
    // An empty list makes the dock show the device previews in place of pet cards.
    listPets: async () => [],
    onSelectPet: vi.fn(),
    onCreatePet,
    logger: console,
  };
  await createPetDockController(deps).show();
  host.querySelector<HTMLElement>(".dock-previews button")?.click();
  expect(onCreatePet).toHaveBeenCalled();
});
