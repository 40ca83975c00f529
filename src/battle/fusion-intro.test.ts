/*
 * Checks which active battle forms get a fusion intro and what its descriptor lists.
 */
import { expect, it } from "vitest";
import type { ActiveBattleForm } from "../data/battle";
import { getFusionIntro } from "./fusion-intro";

/** Forms come from the server, so their kinds and sources are any text. */
const introOf = (form: object) =>
  getFusionIntro({ name: "Duomane", rosterId: "meadow", battleForm: form as ActiveBattleForm });

it.each([
  ["ombriquorl", "", "ombriquorl"],
  [" Ombrimemory ", "kinvex", "ombrimemory"],
  ["other", "KINVEX", "kinvex"],
  ["other", "roster", undefined],
  ["normal", "kinvex", undefined],
  ["ombriquorl", "mode-change", undefined],
])("a form of kind %j from source %j has the intro %s", (kind, source, intro) => {
  // When there is no intro the null result reads as undefined here, which is why the table expects
  // undefined.
  expect(introOf({ kind, source })?.kind).toBe(intro);
});

it("lists the named components, or else the base form", () => {
  // The bare string takes the snapshot's roster id, the object keeps its own, and the blank entry
  // disappears. With an empty list, the base name becomes the sole component.
  const form = { kind: "ombriquorl", baseName: "Brindle" };
  expect(
    introOf({ ...form, components: ["Fenwick", { name: "Slouch", rosterId: "bog" }, " "] }),
  ).toMatchObject({
    components: [
      { name: "Fenwick", rosterId: "meadow" },
      { name: "Slouch", rosterId: "bog" },
    ],
    result: { name: "Duomane" },
  });
  expect(introOf({ ...form, components: [] })?.components).toMatchObject([{ name: "Brindle" }]);
});
