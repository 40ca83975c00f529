import { sheetOf } from "../../drawing/arrange";
import { type Colour, colour, createImage, type Image, pixelAt, setPixel, stamp } from "../../drawing/image";

const CELL = 16;
/** The outline colour of every layer; the game never recolours it. */
export const OUTLINE = colour("#2c1a37");

/** Upper left pixel of the head and of the trunk while standing. */
const HEAD = { x: 4, y: 2 };
const TRUNK = { x: 6, y: 9 };
const HIP_ROW = 12;
/** Head pieces are drawn with room around the head. */
const HEAD_MARGIN = 2;

type LegName = "stand" | "spread" | "pass";

/** h hip, a and b the two legs, p and q their shoes. */
const LEGS: Readonly<Record<LegName, readonly string[]>> = {
  stand: [".hhhhh.", ".aa.bb.", "ppp.qq."],
  spread: [".hhhhh.", "aa...bb", "pp...qq"],
  pass: [".hhhhh.", "..aab..", ".pppq.."],
};

type ArmName = "down" | "hold" | "throw" | "raised";

/** Pixels of the two arms, relative to the trunk's corner; the last of each is the hand. */
const ARMS: Readonly<Record<ArmName, readonly (readonly (readonly [number, number])[])[]>> = {
  down: [
    [
      [-1, 1],
      [-1, 2],
    ],
    [
      [5, 1],
      [5, 2],
    ],
  ],
  hold: [
    [
      [-1, 1],
      [-2, 1],
      [-3, 0],
    ],
    [
      [5, 1],
      [5, 2],
    ],
  ],
  throw: [
    [
      [-1, 1],
      [-2, 1],
      [-3, 1],
      [-4, 1],
    ],
    [
      [5, 0],
      [6, 0],
    ],
  ],
  raised: [
    [
      [-1, 0],
      [-2, -1],
      [-3, -2],
    ],
    [
      [5, 0],
      [6, -1],
      [7, -2],
    ],
  ],
};

interface Pose {
  readonly legs: LegName;
  readonly arms: ArmName;
  /** How far head and trunk sink or lean forward. */
  readonly down: number;
  readonly lean?: number;
  readonly isLying?: boolean;
}

/** Two cells per row: standing, walking, holding and throwing, sleeping. */
const POSES: readonly Pose[] = [
  { legs: "stand", arms: "down", down: 0 },
  { legs: "stand", arms: "down", down: 1 },
  { legs: "spread", arms: "down", down: 1 },
  { legs: "pass", arms: "down", down: 0 },
  { legs: "stand", arms: "hold", down: 0 },
  { legs: "spread", arms: "throw", down: 1, lean: -1 },
  { legs: "stand", arms: "down", down: 0, isLying: true },
  { legs: "stand", arms: "down", down: 1, isLying: true },
];

/** Sheet rows of story characters: standing, walking, acting, lying and startled. */
const STORY_POSES: readonly Pose[] = [
  ...POSES,
  { legs: "spread", arms: "raised", down: 0 },
  { legs: "spread", arms: "raised", down: 1 },
];

/** The pixel art of one avatar layer; every letter is a key of `colours`. */
export interface Layer {
  readonly colours: Readonly<Record<string, Colour>>;
  /** Drawn on the head: rows of twelve, the head itself fills columns 2 to 9 of rows 2 to 8. */
  readonly head?: readonly string[];
  /** Replaces `head` in the sleeping poses. */
  readonly asleep?: readonly string[];
  /** Three rows of five. */
  readonly trunk?: readonly string[];
  /** Colour letter of the sleeves; omit it to leave the arms uncovered. */
  readonly sleeve?: string;
  readonly hand?: string;
  /** Letters of hip, legs and shoes. */
  readonly legs?: Readonly<Record<string, string>>;
}

const BARE_HEAD = [
  "............",
  "............",
  "....####....",
  "...######...",
  "..########..",
  "..########..",
  "..########..",
  "...#######..",
  "....#####...",
];

type Paint = (x: number, y: number, letter: string) => void;

function paintRows(rows: readonly string[], left: number, top: number, paint: Paint): void {
  rows.forEach((row, dy) => {
    [...row].forEach((letter, dx) => {
      if (letter !== ".") paint(left + dx, top + dy, letter);
    });
  });
}

function paintLayer(layer: Layer, pose: Pose, paint: Paint): void {
  const [lean, down] = [pose.lean ?? 0, pose.down];
  const { legs, trunk, sleeve, hand } = layer;
  if (legs) {
    paintRows(LEGS[pose.legs], TRUNK.x - 1, HIP_ROW, (x, y, part) => {
      const letter = legs[part];
      if (letter) paint(x, y, letter);
    });
  }
  if (trunk) paintRows(trunk, TRUNK.x + lean, TRUNK.y + down, paint);
  for (const arm of ARMS[pose.arms]) {
    arm.forEach(([dx, dy], index) => {
      const letter = index === arm.length - 1 ? hand : sleeve;
      if (letter) paint(TRUNK.x + lean + dx, TRUNK.y + down + dy, letter);
    });
  }
  const head = pose.isLying ? (layer.asleep ?? layer.head) : layer.head;
  if (head) paintRows(head, HEAD.x + lean - HEAD_MARGIN, HEAD.y + down - HEAD_MARGIN, paint);
}

/** The body under all layers: no layer draws an outline across it. */
const BODY: Layer = {
  colours: {},
  head: BARE_HEAD,
  trunk: ["#####", "#####", "#####"],
  sleeve: "#",
  hand: "#",
  legs: { h: "#", a: "#", b: "#", p: "#", q: "#" },
};

function drawCell(layer: Layer, pose: Pose): Image {
  const cell = createImage(CELL, CELL);
  const body = createImage(CELL, CELL);
  paintLayer(BODY, pose, (x, y) => setPixel(body, x, y, OUTLINE));
  paintLayer(layer, pose, (x, y, letter) => setPixel(cell, x, y, layer.colours[letter] ?? 0));
  const closed = createImage(CELL, CELL);
  for (let y = 0; y < CELL; y++) {
    for (let x = 0; x < CELL; x++) {
      const own = pixelAt(cell, x, y);
      const isEdge = [
        pixelAt(cell, x + 1, y),
        pixelAt(cell, x - 1, y),
        pixelAt(cell, x, y + 1),
        pixelAt(cell, x, y - 1),
      ].some(Boolean);
      setPixel(closed, x, y, own || (isEdge && !pixelAt(body, x, y) ? OUTLINE : 0));
    }
  }
  return pose.isLying ? layDown(closed) : closed;
}

/** Rotates a standing figure onto its back, feet to the left, and moves it down to the floor. */
function layDown(cell: Image): Image {
  const lying = createImage(CELL, CELL);
  for (let y = 0; y < CELL; y++) {
    for (let x = 0; x < CELL; x++) setPixel(lying, CELL - 1 - y, x + 3, pixelAt(cell, x, y));
  }
  return lying;
}

export function drawLayerSheet(layer: Layer): Image {
  return sheetOf(
    POSES.map((pose) => drawCell(layer, pose)),
    2,
  );
}

/** Draws a story character's sheet with all its layers merged. */
export function drawPerson(layers: readonly Layer[]): Image {
  const cells = STORY_POSES.map((pose) => {
    const cell = createImage(CELL, CELL);
    for (const layer of layers) stamp(cell, drawCell(layer, pose), 0, 0);
    return cell;
  });
  return sheetOf(cells, 2);
}
