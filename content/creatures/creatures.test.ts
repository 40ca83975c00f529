/*
 * Checks the real species book and wardrobe rather than made-up samples, so an edit to the data
 * can fail these tests as well as an edit to the code. The inputs are read once on loading and
 * shared; tests that need other rows pass a changed copy. Most checks collect the offending names
 * and compare them with an empty list, so that one run reports them all.
 */
import { describe, expect, it } from "vitest";
import { pixelAt } from "../drawing/image";
import { TONES } from "../drawing/tones";
import { assignLooks, readLookInputs } from "./assign-looks";
import { drawPoses } from "./compose";
import { FLOOR } from "./figure";
import { type CreatureLook, LOOK_PARTS, lookOf } from "./look";
import { drawCreatureSheet } from "./sheet";
import { MIN_SILHOUETTE_DISTANCE, silhouetteDistance, silhouetteOf } from "./silhouette";
import { getStamp } from "./stamps";
import { WARDROBE } from "./wardrobe";

const CELL = 16;
const inputs = readLookInputs();
const { stamps, rows, rosters } = inputs;
const looks = new Map(rows.flatMap(({ key, look }) => (look ? [[key, look] as const] : [])));

describe("the species book", () => {
  it("has a look for every species", () => {
    expect(rows.filter(({ look }) => !look).map(({ key }) => `${key}: run "npm run creatures"`)).toEqual([]);
  });

  it("keeps every species on the ground in every cell", () => {
    const floating = rows.filter(({ look }) => {
      if (!look) return false;
      const sheet = drawCreatureSheet(stamps, look);
      // A sheet is a single row of cells, 3 for an egg and 15 for other bodies. Each cell needs at
      // least one pixel that is not 0 in its bottom row.
      const cells = Array.from({ length: stamps.egg.has(look.torso) ? 3 : 15 }, (_, cell) => cell * CELL);
      const stands = (left: number) =>
        Array.from({ length: CELL }, (_, x) => pixelAt(sheet, left + x, CELL - 1)).some(
          (pixel) => pixel !== 0,
        );
      return sheet.width !== cells.length * CELL || !cells.every(stands);
    });
    expect(floating.map(({ key }) => key)).toEqual([]);
  });

  it("gives every egg a shell pattern of its own", () => {
    const marks = rows.flatMap(({ stage, look }) => (stage === 0 && look?.mark ? [look.mark] : []));
    const patterns = marks.map((mark) => getStamp(stamps, "shell", mark).tones.join());
    // Reports a mark if an equal pattern occurs earlier: for patterns A, B, A the third has first
    // index 0, below its own index 2.
    expect(marks.filter((_, index) => patterns.indexOf(patterns[index] ?? "") < index)).toEqual([]);
  });

  it.each([...rosters])("gives the species of %s distinct silhouettes", (_, keys) => {
    // A key listed twice in a roster would be compared with itself at distance 0, so duplicates
    // are dropped first.
    const silhouettes = [...new Set(keys)].flatMap((key) => {
      const look = looks.get(key);
      return look ? [{ key, silhouette: silhouetteOf(stamps, look) }] : [];
    });
    const tooSimilar = silhouettes.flatMap((one, index) =>
      silhouettes
        .slice(index + 1)
        .filter((other) => silhouetteDistance(one.silhouette, other.silhouette) < MIN_SILHOUETTE_DISTANCE)
        .map((other) => `${one.key} and ${other.key}`),
    );
    expect(tooSimilar).toEqual([]);
  });
});

describe("a body with its own feet", () => {
  const look = lookOf("cindrick", { ramps: ["sky", "snow", "corn"] });
  const talon = TONES["e"];

  // The numbers are the columns of the floor row that hold the talon tone. In "step" the front
  // foot moves from 5, 6 to 4, 5 and the hind foot from 8, 9 to 9, 10.
  it.each([
    ["stride", [5, 6, 8, 9]],
    ["step", [4, 5, 9, 10]],
    ["breatheIn", []],
  ] as const)("places them for the pose %s", (pose, columns) => {
    const [cell = []] = drawPoses(stamps, look, [pose]);
    const ground = [...cell.slice(FLOOR * CELL, (FLOOR + 1) * CELL)];
    expect(ground.flatMap((tone, x) => (tone === talon ? [x] : []))).toEqual(columns);
  });
});

describe("the wardrobe", () => {
  it("lists only parts that fit their body", () => {
    const misfits = WARDROBE.flatMap(({ archetype, first, outfit }) => {
      // Shorter lists start over, so every option is tried at least once, though not every
      // combination. With lists of 3 and 2 options, the turns pair 0 with 0, 1 with 1 and 2 with
      // 0.
      const maxOptions = Math.max(...LOOK_PARTS.map((part) => outfit[part].length));
      return Array.from({ length: maxOptions }, (_, turn) => {
        const chosenParts = LOOK_PARTS.map((part) => [
          part,
          outfit[part][turn % outfit[part].length]?.replace("*", "") ?? "",
        ]);
        const look = {
          ...Object.fromEntries(chosenParts),
          ramps: ["ember", "cream", "corn"],
        } as CreatureLook;
        try {
          // A top that names no stamp is drawn as no top instead of counting as a misfit.
          drawCreatureSheet(stamps, { ...look, top: stamps.top.has(look.top) ? look.top : "" });
          return [];
        } catch (error) {
          return [`${archetype} ${first}: ${error}`];
        }
      }).flat();
    });
    expect(misfits).toEqual([]);
  });

  it("assigns new species their family's colours, deterministically", () => {
    // The younger members keep their looks, and it is from these that the cleared ones must
    // inherit their ramps.
    const newcomers = rows.map((row) =>
      row.line === "tinderkit" && row.stage > 3 ? { ...row, look: undefined } : row,
    );
    const assigned = assignLooks({ ...inputs, rows: newcomers });
    expect(assigned.size).toBe(6);
    expect(new Set([...assigned.values()].map(({ ramps }) => ramps.join()))).toEqual(
      new Set([looks.get("tinderkit")?.ramps.join()]),
    );
    expect(assignLooks({ ...inputs, rows: newcomers })).toEqual(assigned);
  });
});
