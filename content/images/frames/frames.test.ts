/*
 * Checks the frames drawn for three device lines pixel by pixel: the screen must be open and its
 * surroundings closed, and the buttons must lie where they are pressed.
 */
import { expect, it } from "vitest";
import { pixelAt } from "../../drawing/image";
import { RAMPS } from "../../drawing/ramps";
import { drawFrame } from "./shells";

it.each(["bazok", "quavel", "xelcord"] as const)(
  "the %s shell is open exactly over the screen, and has a button under each hit area",
  (line) => {
    const { sky: shell, cream: plate, ember: buttons } = RAMPS;
    const frame = drawFrame({ line, shell, plate, buttons, ornament: "none", patterns: {} });
    const wrong: string[] = [];
    for (let y = 24; y < 136; y++) {
      for (let x = 24; x < 136; x++) {
        const isScreen = x >= 32 && x < 128 && y >= 32 && y < 128;
        // Collects every mismatch, so a failure lists the exact pixels.
        if ((pixelAt(frame, x, y) === 0) !== isScreen) wrong.push(`${x},${y}`);
      }
    }
    expect(wrong).toEqual([]);
    // Row 144 of the image, which crosses all three buttons.
    const row = [...frame.pixels.subarray(144 * 160, 145 * 160)];
    const hitAreas = [row.slice(16, 65), row.slice(65, 95), row.slice(95, 144)];
    expect(hitAreas.map((area) => area.includes(buttons.mid))).toEqual([true, true, true]);
  },
);
