import { describe, expect, it } from "vitest";
import { pixelAt } from "../drawing/picture";
import { outlineDistance, outlineOfLook, TOO_ALIKE } from "./alike";
import { dressAll, readFitting } from "./dress";
import { type CreatureLook, LOOK_PARTS } from "./look";
import { drawCreatureSheet } from "./sheet";
import { WARDROBE } from "./wardrobe";

const CELL = 16;
const fitting = readFitting();
const { stamps, rows, rosters } = fitting;
const looks = new Map(rows.flatMap(({ key, look }) => (look ? [[key, look] as const] : [])));

describe("the species book", () => {
  it("dresses every species", () => {
    expect(rows.filter(({ look }) => !look).map(({ key }) => `${key}: run "npm run creatures"`)).toEqual([]);
  });

  it("lets every creature stand on the ground in all its cells", () => {
    const floating = rows.filter(({ look, stage }) => {
      if (!look) return false;
      const sheet = drawCreatureSheet(stamps, look);
      const cells = Array.from({ length: stage === 0 ? 3 : 15 }, (_, cell) => cell * CELL);
      const stands = (left: number) =>
        Array.from({ length: CELL }, (_, x) => pixelAt(sheet, left + x, CELL - 1)).some(
          (pixel) => pixel !== 0,
        );
      return sheet.width !== cells.length * CELL || !cells.every(stands);
    });
    expect(floating.map(({ key }) => key)).toEqual([]);
  });

  it.each([...rosters])("tells the creatures of %s apart by their outlines", (_, keys) => {
    const outlines = [...new Set(keys)].flatMap((key) => {
      const look = looks.get(key);
      return look ? [{ key, outline: outlineOfLook(stamps, look) }] : [];
    });
    const alike = outlines.flatMap((one, index) =>
      outlines
        .slice(index + 1)
        .filter((other) => outlineDistance(one.outline, other.outline) < TOO_ALIKE)
        .map((other) => `${one.key} and ${other.key}`),
    );
    expect(alike).toEqual([]);
  });
});

describe("the wardrobe", () => {
  it("holds only clothes that fit", () => {
    const misfits = WARDROBE.flatMap(({ kin, first, outfit }) => {
      const most = Math.max(...LOOK_PARTS.map((part) => outfit[part].length));
      return Array.from({ length: most }, (_, turn) => {
        const worn = LOOK_PARTS.map((part) => [
          part,
          outfit[part][turn % outfit[part].length]?.replace("*", "") ?? "",
        ]);
        const look = { ...Object.fromEntries(worn), ramps: ["ember", "cream", "corn"] } as CreatureLook;
        try {
          drawCreatureSheet(stamps, { ...look, top: stamps.top.has(look.top) ? look.top : "" });
          return [];
        } catch (error) {
          return [`${kin} ${first}: ${error}`];
        }
      }).flat();
    });
    expect(misfits).toEqual([]);
  });

  it("dresses newcomers in the colours of their family, and always alike", () => {
    const newcomers = rows.map((row) =>
      row.line === "vulprin" && row.stage > 3 ? { ...row, look: undefined } : row,
    );
    const dressed = dressAll({ ...fitting, rows: newcomers });
    expect(dressed.size).toBe(6);
    expect(new Set([...dressed.values()].map(({ ramps }) => ramps.join()))).toEqual(
      new Set(["ember,cream,corn"]),
    );
    expect(dressAll({ ...fitting, rows: newcomers })).toEqual(dressed);
  });
});
