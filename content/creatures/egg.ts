import { DARK_STEP, EMPTY, inRampOf, TONES } from "../drawing/tones";
import { createFigure, type Figure, FLOOR, finish, place, setTone, toneAt } from "./figure";
import type { CreatureLook } from "./look";
import { getStamp, type Stamp, type StampBook } from "./stamps";

const LEFT = 3;
/** Height of the crack above the floor; TEETH makes its edge zigzag. */
const CRACK = 5;
const TEETH = [0, 1, 2, 1];
const LID_RISE = 3;

const NIGHT = TONES["k"] ?? EMPTY;
const EYE = TONES["w"] ?? EMPTY;

/** Takes each pixel's ramp from the pattern and its shading from the egg shape. */
function paintShell(shape: Stamp, pattern: Stamp): Stamp {
  const tones = shape.tones.map((tone, index) => {
    const x = index % shape.width;
    const y = Math.floor(index / shape.width) - (shape.height - pattern.height);
    const over = x < pattern.width && y >= 0 ? (pattern.tones[y * pattern.width + x] ?? EMPTY) : EMPTY;
    return tone === EMPTY || over === EMPTY ? tone : inRampOf(over, tone);
  });
  return { ...shape, tones };
}

function drawUpright(book: StampBook, look: CreatureLook): Figure {
  const figure = createFigure();
  const shape = getStamp(book, "egg", look.torso);
  const shell = look.mark === "" ? shape : paintShell(shape, getStamp(book, "shell", look.mark));
  const top = FLOOR + 1 - shape.height;
  place(figure, shell, LEFT, top);
  if (look.top !== "") {
    const signature = getStamp(book, "top", look.top);
    const crown = shape.points["crown"] ?? { x: 0, y: 0 };
    place(figure, signature, LEFT + crown.x - signature.pin.x, top + crown.y - signature.pin.y, {
      ring: DARK_STEP,
    });
  }
  return figure;
}

/** Returns a copy with every pixel moved to the position that `move` returns. */
function moved(figure: Figure, move: (x: number, y: number) => readonly [number, number]): Figure {
  const result = createFigure();
  for (let y = -4; y <= FLOOR; y++) {
    for (let x = 0; x <= FLOOR; x++) {
      const tone = toneAt(figure, x, y);
      if (tone !== EMPTY) setTone(result, ...move(x, y), tone);
    }
  }
  return result;
}

function lean(figure: Figure): Figure {
  return moved(figure, (x, y) => [x - Math.floor((FLOOR - y) / 5), y]);
}

/** Lifts the top of the shell and draws two eyes in the gap. */
function crack(figure: Figure): Figure {
  const edge = (x: number) => FLOOR - CRACK + (TEETH[x % TEETH.length] ?? 0);
  const opened = moved(figure, (x, y) => (y < edge(x) ? [x + 1, y - LID_RISE] : [x, y]));
  for (let x = LEFT + 1; x < LEFT + 9; x++)
    for (let y = edge(x) - 1; toneAt(opened, x, y) === EMPTY && y > FLOOR - CRACK - LID_RISE; y--)
      setTone(opened, x, y, NIGHT);
  for (const x of [LEFT + 3, LEFT + 6]) setTone(opened, x, FLOOR - CRACK - 1, EYE);
  return opened;
}

/** The three cells of an egg: standing, leaning, cracked. */
export function drawEggCells(book: StampBook, look: CreatureLook): Uint8Array[] {
  const egg = drawUpright(book, look);
  return [egg, lean(egg), crack(egg)].map((figure) => finish(figure, 0));
}
