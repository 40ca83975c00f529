/*
 * Builds a table from image paths to functions that draw rooms of a spaceship. A room is described
 * by a wall ramp, a brightness and a list of fixtures; `drawShipRoom` paints the bare wall and
 * floor and then runs the fixtures in list order. Fixtures that need settings are made by
 * functions that return the actual painter, while the others are painters themselves. One random
 * source per room passes through all its fixtures, so their order affects both what covers what
 * and where random details land.
 */
import { type Random, randomFromKey } from "../../../src/shared/random";
import { colour, createImage, fillRect, type Image, setPixel } from "../../drawing/image";
import { INK, RAMPS, type RampName } from "../../drawing/ramps";
import { fillEllipse, fillRounded } from "../../drawing/shapes";
import { mix } from "../../drawing/tint";
import type { ImageTable } from "../table";
import { plant, prop, SCREEN, toneOf } from "./brushes";
import { CORAL, MUSHROOM, TUFT } from "./props";

/** Backgrounds of the alien crossover: rooms of a drifting spaceship. */

type Fixture = (room: Image, random: Random) => void;

/**
 * The row where the floor begins. Wall panels, door leaves and growths end just above it, but many
 * fixtures use fixed rows that assume this value, so moving it means adjusting them too.
 */
const FLOOR = 57;
const SPACE = colour("#0b0a1c");

function starWindow(x: number, width: number): Fixture {
  return (room, random) => {
    fillRounded(room, x, 18, width, 20, 4, RAMPS.steel.dark);
    fillRounded(room, x + 2, 20, width - 4, 16, 3, SPACE);
    // A window 36 wide gets 18 stars. Their offsets run from 3 to 32 and their rows from 21 to 34,
    // one pixel inside the dark pane on every side. Two may land on the same pixel.
    for (let star = 0; star < width / 2; star++) {
      const [dx, dy] = [3 + Math.floor(random() * (width - 6)), 21 + Math.floor(random() * 14)];
      setPixel(room, x + dx, dy, random() < 0.3 ? INK.white : RAMPS.violet.light);
    }
  };
}

function tanks(ramp: RampName, content?: string): Fixture {
  return (room) => {
    const { outline, dark, mid, light } = RAMPS[ramp];
    for (const x of [6, 28, 54, 76]) {
      fillRounded(room, x, 20, 14, 36, 4, outline);
      fillRounded(room, x + 1, 21, 12, 34, 3, mix(dark, mid, 0.35));
      fillRect(room, x + 3, 24, 1, 20, mix(mid, light, 0.4));
      // The content is planted before the steel base and lid, which are drawn last and stick out
      // one pixel on either side of the glass. Without content the tank stays empty.
      if (content) plant(room, prop(content, [ramp, ramp, ramp]), x + 7, 52);
      fillRect(room, x - 1, 53, 16, 4, RAMPS.steel.dark);
      fillRect(room, x - 1, 19, 16, 3, RAMPS.steel.dark);
    }
  };
}

function screens(ramp: RampName): Fixture {
  return (room, random) => {
    for (const x of [8, 30, 60, 78]) {
      fillRect(room, x, 24, 12, 9, INK.black);
      fillRect(room, x + 1, 25, 10, 7, RAMPS[ramp].outline);
      // Three lines of readout at rows 26, 28 and 30, each 2 to 8 pixels long, so even the longest
      // stays inside the 10 pixel screen.
      for (let y = 26; y < 31; y += 2)
        fillRect(room, x + 2, y, 2 + Math.floor(random() * 7), 1, RAMPS[ramp].mid);
    }
  };
}

/**
 * Two leaves of nine columns leave a two pixel slit between them, where the dark frame shows
 * through as the seam. The warning stripe goes across both afterwards.
 */
const door: Fixture = (room) => {
  fillRounded(room, 36, 20, 24, 38, 4, RAMPS.steel.outline);
  fillRect(room, 38, 23, 9, FLOOR - 23, RAMPS.steel.dark);
  fillRect(room, 49, 23, 9, FLOOR - 23, RAMPS.steel.dark);
  fillRect(room, 38, 36, 20, 3, RAMPS.corn.dark);
  for (let x = 38; x < 58; x += 6) fillRect(room, x, 36, 3, 3, INK.black);
};

/**
 * These are strips painted straight into the room. Ship rooms have no separate lamps image, unlike
 * the landscape scenes.
 */
function lamps(ramp: RampName): Fixture {
  return (room) => {
    for (let x = 8; x < SCREEN; x += 26) {
      fillRect(room, x, 8, 14, 2, RAMPS[ramp].highlight);
      fillRect(room, x, 10, 14, 1, RAMPS[ramp].mid);
    }
  };
}

function stains(ramp: RampName): Fixture {
  return (room, random) => {
    for (const [x, y] of [
      [14, 40],
      [66, 33],
      [48, 78],
      [20, 88],
    ] as const) {
      fillEllipse(room, x, y, 6, 3, RAMPS[ramp].dark);
      // Drops start at the middle row of the blot, so they hang from it without a gap, and reach 3
      // to 9 rows down within six columns to either side.
      for (let drop = 0; drop < 6; drop++) {
        fillRect(
          room,
          x - 6 + Math.floor(random() * 13),
          y,
          1,
          3 + Math.floor(random() * 7),
          RAMPS[ramp].dark,
        );
      }
    }
  };
}

/** Ribs of something that grows over the walls. */
function growth(ramp: RampName): Fixture {
  return (room, random) => {
    const { outline, dark, mid } = RAMPS[ramp];
    for (let x = 0; x < SCREEN; x += 13) {
      // One random phase for each rib keeps neighbours from bending in step. The wave repeats
      // after about 57 rows, so a rib makes roughly one full swing between ceiling and floor.
      const sway = random() * 6;
      for (let y = 0; y < FLOOR; y++) {
        const middle = x + Math.sin(y / 9 + sway) * 3;
        fillRect(room, Math.round(middle), y, 5, 1, mix(outline, dark, 0.7));
        // Lies inside the five pixel strip of the same row, one column in from its left edge,
        // which makes the rib look round.
        fillRect(room, Math.round(middle) + 1, y, 2, 1, mix(dark, mid, 0.35));
      }
    }
  };
}

const eyes: Fixture = (room, random) => {
  for (let eye = 0; eye < 9; eye++) {
    // Lays the nine eyes out as five above and four below, each shifted by up to 5 pixels. Eye 7
    // is in column 2 of the second row, so its x is 46 to 51 and its y 34 to 39.
    const [x, y] = [
      6 + (eye % 5) * 20 + Math.floor(random() * 6),
      18 + Math.floor(eye / 5) * 16 + Math.floor(random() * 6),
    ];
    fillEllipse(room, x, y, 4, 2, RAMPS.cream.mid);
    fillRect(room, x - 1, y - 1, 3, 3, RAMPS.ember.mid);
    setPixel(room, x, y, INK.black);
  }
};

const cages: Fixture = (room) => {
  for (const x of [2, 26, 50, 74]) {
    fillRect(room, x, 26, 20, 30, RAMPS.coal.outline);
    // The limit of 21 adds a sixth bar at `x + 20`, just past the 20 pixel back, which closes the
    // cage on the right; the rails are 21 wide to meet it.
    for (let bar = x; bar < x + 21; bar += 4) fillRect(room, bar, 26, 1, 30, RAMPS.steel.mid);
    fillRect(room, x, 26, 21, 2, RAMPS.steel.light);
    fillRect(room, x, 40, 21, 1, RAMPS.steel.mid);
  }
};

const vents: Fixture = (room) => {
  for (const [x, y] of [
    [4, 14],
    [38, 24],
    [70, 13],
    [10, 38],
    [66, 38],
  ] as const) {
    fillRect(room, x, y, 22, 13, RAMPS.coal.outline);
    // Slats fall on the 2nd, 5th, 8th and 11th row of the 13 row opening and stop one pixel short
    // of its sides.
    for (let slat = y + 1; slat < y + 12; slat += 3) fillRect(room, x + 1, slat, 20, 1, RAMPS.steel.mid);
  }
};

/**
 * Digits draw the handles. The caller passes the same ramp three times, so cup and handles come
 * out in one metal.
 */
const CUP = `
3.llmmmd.3
3.lhmmmd.3
.3lhmmmd3.
..llmmmd..
...lmmd...
....md....
....md....
...lmmd...
`;

/** Prize cups on shelves, with pennants between them. */
const trophies: Fixture = (room) => {
  for (const [x, ramp] of [
    [10, "corn"],
    [48, "steel"],
    [86, "copper"],
  ] as const) {
    fillRounded(room, x - 9, 18, 18, 22, 6, RAMPS.pine.outline);
    // Squares off the lower corners of the rounded shape above, leaving an arched niche that
    // stands flat on its shelf.
    fillRect(room, x - 9, 30, 18, 9, RAMPS.pine.outline);
    plant(room, prop(CUP, [ramp, ramp, ramp]), x, 38);
    fillRect(room, x - 10, 39, 20, 2, RAMPS.bark.mid);
    fillRect(room, x - 10, 41, 20, 1, RAMPS.bark.outline);
  }
  for (const [x, ramp] of [
    [29, "wine"],
    [67, "navy"],
  ] as const) {
    const { dark, mid, light } = RAMPS[ramp];
    fillRect(room, x - 6, 17, 12, 1, RAMPS.corn.dark);
    for (let row = 0; row < 16; row++) {
      // Full width down to row 9, then one pixel narrower on each side every two rows: half is 5
      // at row 9, 4 at row 10 and 2 at row 15, so the tip ends blunt.
      const half = row < 8 ? 5 : 5 - Math.floor((row - 8) / 2);
      fillRect(room, x - half, 18 + row, 2 * half, 1, row === 4 || row === 5 ? light : mid);
      fillRect(room, x + half - 1, 18 + row, 1, 1, dark);
    }
  }
};

const garden: Fixture = (room, random) => {
  for (const x of [8, 24, 72, 88]) {
    fillRect(room, x, 26, 3, 32, RAMPS.steel.light);
    fillEllipse(room, x + 1, 22, 10, 8, RAMPS.cream.light);
    fillEllipse(room, x - 1, 20, 6, 5, RAMPS.cream.highlight);
  }
  // Tufts are not sorted by row, so a farther one may be painted over a nearer one.
  for (let tuft = 0; tuft < 14; tuft++)
    plant(room, prop(TUFT, ["leaf"], 0.5), random() * 96, 62 + Math.floor(random() * 34));
};

const stalls: Fixture = (room, random) => {
  fillRect(room, 0, 44, SCREEN, 3, RAMPS.bark.mid);
  fillRect(room, 0, 52, SCREEN, 3, RAMPS.bark.mid);
  for (let x = 4; x < SCREEN; x += 18) fillRect(room, x, 38, 4, 20, RAMPS.bark.light);
  for (let straw = 0; straw < 60; straw++) {
    fillRect(
      room,
      Math.floor(random() * 94),
      60 + Math.floor(random() * 36),
      3,
      1,
      mix(RAMPS.corn.mid, RAMPS.bark.mid, 0.3),
    );
  }
};

const throne: Fixture = (room) => {
  fillRounded(room, 32, 14, 32, 44, 12, RAMPS.violet.outline);
  // The seat is inset by three pixels at the sides and top, but both shapes end on row 57, so the
  // throne stands open at the foot.
  fillRounded(room, 35, 17, 26, 41, 10, RAMPS.violet.dark);
  for (const x of [10, 82]) {
    fillRect(room, x, 30, 4, 28, RAMPS.corn.dark);
    fillEllipse(room, x + 2, 28, 5, 4, RAMPS.corn.mid);
    fillRect(room, x + 1, 25, 2, 3, RAMPS.corn.highlight);
  }
};

interface Room {
  readonly wall: RampName;
  /** 0 is the darkest tone of the wall's ramp, 1 its lightest. */
  readonly brightness: number;
  /**
   * Painted in this order, later ones on top: `stains` follows `door`, for example, so that a blot
   * is not hidden by it.
   */
  readonly fixtures: readonly Fixture[];
}

/**
 * The file name is both the end of the output path and the room's random key. Renaming a room
 * therefore redraws its random details, and the two medlab rooms draw their screens from different
 * keys.
 */
const ROOMS: Readonly<Record<string, Room>> = {
  "rq318.png": {
    wall: "steel",
    brightness: 0.23,
    fixtures: [starWindow(8, 36), starWindow(52, 36), lamps("sky")],
  },
  "breathing-hold.png": { wall: "coal", brightness: 0.24, fixtures: [growth("lagoon")] },
  "eidolon-medlab.png": {
    wall: "lagoon",
    brightness: 0.45,
    fixtures: [screens("leaf"), door, lamps("cream")],
  },
  "eidolon-medlab-blood.png": {
    wall: "lagoon",
    brightness: 0.32,
    fixtures: [screens("ember"), door, stains("leaf")],
  },
  "eidolon-corridor.png": { wall: "steel", brightness: 0.3, fixtures: [door, lamps("amber")] },
  "kennel-cargo.png": { wall: "bark", brightness: 0.29, fixtures: [cages, lamps("corn")] },
  "eidolon-farm-deck.png": {
    wall: "cream",
    brightness: 0.35,
    fixtures: [starWindow(30, 36), stalls, lamps("corn")],
  },
  "engineer-vault.png": { wall: "lagoon", brightness: 0.16, fixtures: [growth("coal"), throne] },
  "trophy-deck.png": { wall: "pine", brightness: 0.24, fixtures: [trophies, lamps("corn")] },
  "white-garden.png": { wall: "cream", brightness: 0.52, fixtures: [garden] },
  "royal-chamber.png": { wall: "violet", brightness: 0.26, fixtures: [throne, lamps("corn")] },
  "genetic-nursery.png": {
    wall: "coal",
    brightness: 0.3,
    fixtures: [tanks("leaf", MUSHROOM), lamps("leaf")],
  },
  "glass-menagerie.png": { wall: "steel", brightness: 0.36, fixtures: [tanks("sky", CORAL), lamps("sky")] },
  "ventilation-maze.png": { wall: "coal", brightness: 0.29, fixtures: [vents] },
  "watching-room.png": { wall: "rose", brightness: 0.19, fixtures: [growth("violet"), eyes] },
};

function drawShipRoom(name: string, { wall, brightness, fixtures }: Room): Image {
  const random = randomFromKey("ship", name);
  const [seam, edge] = [toneOf(wall, brightness - 0.07), toneOf(wall, brightness + 0.06)];
  const room = createImage(SCREEN, SCREEN, toneOf(wall, brightness));
  for (let x = 0; x < SCREEN; x += 16) {
    // A dark line with a light one right beside it reads as a groove between wall panels, repeated
    // every 16 pixels.
    fillRect(room, x, 12, 1, FLOOR - 12, seam);
    fillRect(room, x + 1, 12, 1, FLOOR - 12, edge);
  }
  fillRect(room, 0, 0, SCREEN, 7, toneOf(wall, brightness - 0.14));
  fillRect(room, 0, 7, SCREEN, 1, edge);
  fillRect(room, 0, 46, SCREEN, 1, seam);
  // The floor is a little darker than the wall but never below 0.07: a wall at 0.16 would give
  // 0.06 and gets 0.07 instead.
  const ground = toneOf(wall, Math.max(0.07, brightness - 0.1));
  // `y` moves on by the old height before the height grows, so the rows start at 57, 60, 66, 75
  // and 87 and deepen towards the viewer.
  for (let y = FLOOR, height = 3, row = 0; y < SCREEN; y += height, height += 3, row++) {
    const isOdd = row % 2 === 1;
    fillRect(room, 0, y, SCREEN, height, isOdd ? mix(ground, toneOf(wall, brightness), 0.25) : ground);
    fillRect(room, 0, y, SCREEN, 1, toneOf(wall, brightness - 0.17));
  }
  for (const fixture of fixtures) fixture(room, random);
  return room;
}

const FOLDER = "rosters/original/alien-crossover";

/**
 * Each entry holds a function, so no room is drawn while the table is built. Every call starts a
 * new random source from the file name, so repeated calls draw from the same key.
 */
export const SHIP_ROOMS: ImageTable = Object.fromEntries(
  Object.entries(ROOMS).map(([file, room]) => [`${FOLDER}/${file}`, () => drawShipRoom(file, room)]),
);
