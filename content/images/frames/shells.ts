import { createImage, fillRect, type Image } from "../../drawing/image";
import { INK, type Ramp } from "../../drawing/ramps";
import { fillRounded } from "../../drawing/shapes";
import { writeHeadline } from "../../fonts/text";
import { cutOutScreen, drawButton } from "../device";
import { ORNAMENTS } from "./ornaments";
import { PATTERNS } from "./patterns";
import {
  box,
  type Decal,
  drawPiece,
  FRAME_SIZE,
  mirrored,
  polygon,
  type Region,
  union,
  without,
} from "./regions";

interface Shell {
  body: Region;
  /** Parts behind the body, in the plate's material. */
  fittings: Region;
  /** The corner radius of the plate around the screen. */
  plateRadius: number;
  /** Centre x, centre y and radius. */
  buttons: readonly (readonly [number, number, number])[];
}

/** One shape per device line. */
const SHELLS = {
  /** An octagon with a carrying loop, ribbed grips and two feet. */
  bazok: {
    body: mirrored(polygon("81,13 30,13 11,32 11,137 29,155 81,155")),
    fittings: mirrored(
      union(
        without(box(64, 2, 32, 20, 7), box(71, 7, 18, 12, 3)),
        ...[58, 69, 80, 91, 102].map((y) => box(5, y, 12, 9, 2)),
        box(32, 150, 16, 9, 2),
      ),
    ),
    plateRadius: 2,
    buttons: [
      [52, 144, 5],
      [80, 144, 5],
      [108, 144, 5],
    ],
  },
  /** A shield. */
  quavel: {
    body: mirrored(
      polygon("81,10 62,11 44,14 29,18 19,25 12,35 8,48 7,64 9,90 13,116 18,135 25,143 38,149 58,155 81,160"),
    ),
    fittings: () => false,
    plateRadius: 9,
    buttons: [
      [58, 143, 4],
      [80, 146, 6],
      [102, 143, 4],
    ],
  },
  /** A boulder on clawed feet. */
  zurgo: {
    body: mirrored(
      polygon("81,9 66,13 50,10 34,17 20,19 12,36 14,54 7,72 11,92 8,114 14,134 28,150 52,152 64,156 81,154"),
    ),
    fittings: mirrored(union(polygon("12,130 2,158 22,146"), polygon("20,140 18,159 38,148"))),
    plateRadius: 3,
    buttons: [
      [54, 143, 5],
      [80, 144, 5],
      [106, 143, 5],
    ],
  },
  /** A wristwatch with its strap and crown. */
  xelcord: {
    body: union(box(13, 16, 134, 137, 18), mirrored(union(box(34, 9, 9, 20, 3), box(34, 140, 9, 18, 3)))),
    fittings: union(box(45, 0, 70, FRAME_SIZE), box(144, 48, 11, 20, 3), box(144, 88, 7, 26, 2)),
    plateRadius: 7,
    buttons: [
      [56, 143, 4],
      [80, 143, 4],
      [104, 143, 4],
    ],
  },
} satisfies Record<string, Shell>;

export interface FrameLook {
  line: keyof typeof SHELLS;
  shell: Ramp;
  plate: Ramp;
  buttons: Ramp;
  ornament: keyof typeof ORNAMENTS;
  patterns: Partial<Record<keyof typeof PATTERNS, Ramp>>;
}

/** A collectible frame: its line's shell, with a pattern and an ornament of its own. */
export function drawFrame({ line, shell, plate, buttons, ornament, patterns }: FrameLook): Image {
  const { body, fittings, plateRadius, buttons: places } = SHELLS[line];
  const image = createImage(FRAME_SIZE, FRAME_SIZE);
  const decals = Object.entries(patterns).map(
    ([name, ramp]): Decal => [PATTERNS[name as keyof typeof PATTERNS], ramp],
  );

  drawPiece(image, fittings, plate, 2);
  for (const [region, ramp] of ORNAMENTS[ornament]) drawPiece(image, mirrored(region), ramp);
  drawPiece(image, body, shell, 3, decals);
  drawPiece(image, union(box(26, 26, 108, 108, plateRadius), box(62, 18, 36, 14, 3)), plate);
  fillRounded(image, 30, 30, 100, 100, 3, INK.black);
  writeHeadline(image, "ZELVO", 68, 22, 1, line === "xelcord" ? buttons.light : plate.outline);
  fillRect(image, 122, 131, 3, 1, buttons.light);
  for (const [x, y, radius] of places) drawButton(image, x, y, radius, buttons, shell.dark);
  cutOutScreen(image);
  return image;
}
