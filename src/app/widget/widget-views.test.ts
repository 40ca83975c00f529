/*
 * Checks the widget's view builders against a test pet, then the caching around them with
 * hand-picked times.
 */
import { expect, test } from "vitest";
import { TEST_SPECIES, testPet } from "../../core/testing";
import { buildEvolutionView, buildFieldGuideView, buildVitalsRows, createWidgetViews } from "./widget-views";

test("vitals are whole and in range", () => {
  // Each value breaks a limit or needs rounding: hunger 6 is cut to 4 hearts, strength -1 is
  // raised to 0, effort 2.7 drops to 2, and energy -3 of 0 reads "0/1".
  const state = { hunger: 6, strength: -1, effort: 2.7, energy: -3, maxEnergy: 0, age: 1.9, careMistakes: 0 };
  expect(buildVitalsRows(testPet("Brindle", { state }))).toEqual(
    expect.arrayContaining([
      { kind: "heart", label: "Hunger:", value: "4" },
      { kind: "heart", label: "Strength:", value: "0" },
      { kind: "heart", label: "Effort:", value: "2" },
      { kind: "value", label: "Energy:", value: "0/1" },
      { kind: "inline", label: "Age:", value: "1d" },
      { kind: "metric", label: "Care Mistakes", value: "0", buttonText: "CLEAR", disabled: true },
    ]),
  );
});

test("evolution candidates come nearest first and include the routes that the chart hides", () => {
  const { candidates } = buildEvolutionView(testPet("Brindle", { state: { trainingCount: 20 } }));
  const names = candidates.map(({ name }) => name);
  expect(names).toContain("ORACAN");
  // Compares positions instead of the whole order, so that further species in the test roster do
  // not break the test.
  expect(names.indexOf("GALLOWAN")).toBeLessThan(names.indexOf("FENWICK"));
  const gallowan = candidates[names.indexOf("GALLOWAN")];
  expect(gallowan).toMatchObject({ met: true, locked: false, percent: 100 });
  expect(gallowan?.requirements[0]).toMatchObject({ summary: "", kind: "requirement", met: true, indent: 0 });
});

test("the guide lists a name once, and a recruited friend as met but not raised", () => {
  // "fen-wick" and "Fenwick" have the same key once punctuation and case are ignored, so the guide
  // must merge them.
  const ombrixData = [...TEST_SPECIES, { name: "fen-wick", stage: 5 }];
  const pet = testPet("Brindle", {
    roster: { id: "wendal", ombrixData },
    state: { wendalFriends: ["Fenwick"] },
  });
  const { entries, rosterName } = buildFieldGuideView(pet);
  expect([rosterName, entries.length]).toEqual(["Ombrix Quorl Wars", 8]);
  expect(entries.filter(({ unlocked }) => unlocked)).toMatchObject([
    { name: "Brindle", owned: true },
    { name: "Fenwick", owned: false },
  ]);
});

test("vitals are rebuilt once a second, the guide as soon as a species is met", () => {
  const pet = testPet("Brindle", { state: { hunger: 1 } });
  const views = createWidgetViews();
  const first = views(pet, 1000);
  // Both changes happen within the same second. The new hunger must wait, because 1000 and 1999
  // both fall in second 1, while the unlock pushed into the same array must show at once. At 2000
  // the next second begins and the vitals follow.
  pet.hunger = 2;
  pet._fieldGuideUnlocks.push("__encountered__:Slouch");
  const second = views(pet, 1999);
  expect(second["widgetVitalRows"]).toBe(first["widgetVitalRows"]);
  expect(second["widgetFieldGuideEntries"]).not.toBe(first["widgetFieldGuideEntries"]);
  expect(views(pet, 2000)["widgetVitalRows"]).not.toBe(first["widgetVitalRows"]);
});
