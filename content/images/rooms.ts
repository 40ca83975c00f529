/*
 * Draws the backgrounds and small parts of the storage, die and welcome screens. Each function
 * layers plain shapes from the outermost or farthest to the nearest, mixing shades from shared
 * ramps, and returns a new image. The table at the end maps asset paths to these functions, and
 * the three capsules differ only in glass, lamp and light.
 */
import { randomFromKey } from "../../src/shared/random";
import { padded, placed } from "../drawing/arrange";
import { type Colour, createImage, fillRect, type Image, stamp } from "../drawing/image";
import { drawLetters, outlined } from "../drawing/letters";
import { INK, RAMPS, type RampName } from "../drawing/ramps";
import { fillEllipse, fillRounded } from "../drawing/shapes";
import { mix } from "../drawing/tint";
import { drawScene } from "./scenes/scene";
import type { ImageTable } from "./table";

const { bark, coal, cream, lagoon, leaf, steel } = RAMPS;

/** A dark panelled wall behind the storage lists. */
function drawSystemWall(): Image {
  // Seams and gaps show this colour, since the plates leave it uncovered.
  const base = mix(lagoon.outline, INK.black, 0.35);
  const image = createImage(96, 96, base);
  const random = randomFromKey("system", "wall");
  for (let y = 0; y < 96; y += 12) {
    // Every second row starts half a plate to the left, like brickwork. Plates of 22 by 10 in
    // cells of 24 by 12 leave seams of 2 pixels.
    for (let x = (y / 12) % 2 ? -12 : 0; x < 96; x += 24) {
      // Each plate takes two random values, one for its tone and one for its light, so another
      // draw in between would change the whole wall.
      const plate = mix(base, lagoon.dark, 0.1 + random() * 0.14);
      fillRect(image, x + 1, y + 1, 22, 10, plate);
      fillRect(image, x + 1, y + 1, 22, 1, mix(plate, lagoon.dark, 0.35));
      if (random() < 0.25) fillRect(image, x + 4, y + 8, 2, 1, mix(plate, lagoon.light, 0.6));
    }
  }
  return image;
}

/** A glass capsule for a stored pet; its lamp shows whether the pet is assigned to a phone. */
function drawChamber(glass: RampName, lamp: Colour, isLit: boolean): Image {
  // From the outside in: metal shell, glass rim, contents, shine and lamp. An unlit capsule uses
  // darker mixes for both halves of the glass, whatever its lamp shows.
  const image = createImage(32, 40);
  const tone = RAMPS[glass];
  fillRounded(image, 3, 2, 26, 36, 5, steel.outline);
  fillRounded(image, 4, 3, 24, 34, 4, steel.mid);
  fillRect(image, 6, 3, 18, 1, steel.light);
  fillRect(image, 4, 8, 1, 22, steel.light);
  fillRounded(image, 6, 9, 20, 24, 4, tone.outline);
  fillRounded(image, 7, 10, 18, 22, 3, isLit ? mix(tone.dark, tone.mid, 0.6) : tone.dark);
  // Covers the upper 13 of the 22 rows, so the glass looks brighter at the top.
  fillRounded(image, 7, 10, 18, 13, 3, isLit ? tone.mid : mix(tone.dark, tone.mid, 0.4));
  fillRect(image, 9, 12, 1, 7, tone.light);
  fillRect(image, 10, 11, 3, 1, tone.light);
  fillRect(image, 8, 30, 16, 2, mix(tone.dark, tone.outline, 0.5));
  fillRect(image, 13, 5, 6, 2, steel.outline);
  fillRect(image, 14, 5, 4, 1, lamp);
  fillRect(image, 9, 35, 14, 1, steel.dark);
  return image;
}

/** The face of a die, without its pips. */
function drawDieBoard(): Image {
  // Dots on a grid of 8, with every second row shifted by 4, form the table around the die.
  const image = createImage(96, 96, mix(coal.outline, coal.dark, 0.6));
  for (let y = 0; y < 96; y += 8) {
    for (let x = (y / 8) % 2 ? 4 : 0; x < 96; x += 8)
      fillRect(image, x + 1, y + 3, 2, 2, mix(coal.dark, coal.mid, 0.25));
  }
  // Each rounded layer leaves a rim of the one before. The light layer is 3 rows shorter than the
  // dark one at the same top, which leaves a thick lower edge.
  fillRounded(image, 4, 5, 88, 88, 16, coal.outline);
  fillRounded(image, 5, 5, 86, 86, 15, cream.dark);
  fillRounded(image, 5, 5, 86, 83, 15, cream.light);
  fillRounded(image, 8, 8, 80, 77, 12, cream.mid);
  fillRounded(image, 9, 9, 79, 76, 12, mix(cream.mid, cream.light, 0.6));
  return image;
}

/**
 * The inner ellipse sits half a pixel up and to the left, towards the highlights, so the pip looks
 * domed.
 */
function drawPip(): Image {
  const image = createImage(18, 18);
  const { outline, dark, mid, light } = RAMPS.ember;
  fillEllipse(image, 8.5, 8.5, 8, 8, outline);
  fillEllipse(image, 8.5, 8.5, 7, 7, dark);
  fillEllipse(image, 8, 8, 6, 6, mid);
  fillRect(image, 4, 5, 3, 2, light);
  fillRect(image, 5, 4, 2, 1, light);
  return image;
}

const EGG = `
  ..ll..
  .lhlm.
  lhlmmm
  ll33mm
  lm3mmd
  .mmmd.`;

const LAMP = `
  ..LMMD..
  .LLMMMD.
  LLMMMMMD
  ..wwww..`;

/** The keeper's room: eggs on the shelf, a window to the hills. */
function drawWelcomeRoom(): Image {
  // Painted from the wall forwards: stripes, window, shelves with eggs, lamp, floor and rug.
  // Moving a step earlier would bury it under a later one where they overlap.
  const wall = mix(cream.mid, lagoon.light, 0.35);
  const image = createImage(96, 96, wall);
  for (let x = 0; x < 96; x += 12) fillRect(image, x, 0, 6, 74, mix(wall, cream.light, 0.3));
  fillRect(image, 60, 20, 28, 26, bark.dark);
  // The view is cut to 24 by 22 and stamped 2 pixels inside the wooden rectangle, whose uncovered
  // border becomes the window frame. Sill and centre bar must come after it.
  stamp(image, placed(drawScene("grasslands", "day", "window"), 24, 22, -8, -34), 62, 22);
  fillRect(image, 62, 44, 24, 4, bark.mid);
  fillRect(image, 73, 22, 2, 22, bark.dark);
  fillRect(image, 58, 46, 32, 2, bark.light);
  // The index picks the set of colours and the value is the shelf's row, so the upper shelf is
  // index 0 at row 24.
  for (const [shelf, y] of [24, 40].entries()) {
    fillRect(image, 5, y, 44, 3, bark.mid);
    fillRect(image, 5, y, 44, 1, bark.light);
    fillRect(image, 5, y + 3, 44, 1, mix(wall, bark.dark, 0.4));
    const ramps: readonly RampName[] =
      shelf === 0 ? ["cream", "sky", "rose", "corn"] : ["leaf", "violet", "amber", "steel"];
    // Four eggs at a spacing of 10 start at x = 7, 17, 27 and 37, within the shelf's 5 to 48.
    ramps.forEach((ramp, index) => {
      const egg = outlined(padded(drawLetters(EGG, ramp, ramp, "cream")));
      stamp(image, egg, 7 + index * 10, y - 7);
    });
  }
  stamp(image, outlined(padded(drawLetters(LAMP, "ember", "corn"))), 48, 0);
  fillRect(image, 0, 70, 96, 4, bark.mid);
  fillRect(image, 0, 70, 96, 1, bark.light);
  const floor = mix(bark.mid, cream.mid, 0.35);
  fillRect(image, 0, 74, 96, 22, floor);
  // The board rows start at 74, 80, 86 and 92. Their remainders by 4 alternate between 2 and 0, so
  // the joints begin at 18 and 0 in turn and never line up between neighbouring rows.
  for (let y = 74; y < 96; y += 6) {
    fillRect(image, 0, y, 96, 1, mix(floor, bark.dark, 0.3));
    for (let x = (y % 4) * 9; x < 96; x += 32) fillRect(image, x, y, 1, 6, mix(floor, bark.dark, 0.3));
  }
  // The darker ellipse is larger and goes first, leaving a border around the rug.
  fillEllipse(image, 48, 87, 34, 5, mix(RAMPS.rose.dark, bark.mid, 0.4));
  fillEllipse(image, 48, 87, 30, 4, mix(RAMPS.rose.mid, bark.mid, 0.35));
  return image;
}

/**
 * Assigned and unassigned phones differ in more than the lamp: the second also has dark glass, so
 * the state can be told without relying on the lamp's colour.
 */
export const ROOM_IMAGES: ImageTable = {
  "common/SystemBackground.png": drawSystemWall,
  "common/chamber.png": () => drawChamber("lagoon", lagoon.light, true),
  "common/mobile-on.png": () => drawChamber("leaf", leaf.light, true),
  "common/mobile-off.png": () => drawChamber("coal", RAMPS.ember.mid, false),
  "common/GILOV/WUBO/Wubo.png": drawDieBoard,
  "common/GILOV/WUBO/Wubo-marker.png": drawPip,
  "common/welcome/bg_room_2.png": drawWelcomeRoom,
};
