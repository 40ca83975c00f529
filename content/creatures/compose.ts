import { DARK_STEP, EMPTY, OUTLINE_STEP, TONES } from "../drawing/tones";
import {
  createFigure,
  extentOf,
  type Figure,
  FLOOR,
  finish,
  fitOf,
  type PlaceOptions,
  place,
  setTone,
} from "./figure";
import type { CreatureLook } from "./look";
import { type Expression, POSES, type Pose, type PoseName } from "./poses";
import { getStamp, type Point, type Stamp, type StampBook, type StampKind } from "./stamps";

/** Legless bodies up to this height lie down by sinking instead of bending. */
const MAX_LOW_BODY_HEIGHT = 7;
/** Columns at the right edge that are never squeezed, so the back keeps its shape. */
const BACK_EDGE = 3;
const APART = 0;
const STRIKING = 2;
const UPRIGHT = 3;
/** Max pixels that the body shifts to make room for a weapon; the rest of the weapon is clipped. */
const MAX_WEAPON_REACH = 4;
const SWEAT = TONES["s"] ?? 0;

function eyeOf(book: StampBook, style: string, width: string, expression: Expression): Stamp {
  return book.eye.get(`${style}${width}.${expression}`) ?? getStamp(book, "eye", `${style}.${expression}`);
}

function setting(stamp: Stamp, key: string, fallback: number): number {
  return Number(stamp.settings[key] ?? fallback);
}

/** The body's position in a pose, and the offset of its upper half from the lower half. */
interface Stance {
  readonly left: number;
  readonly top: number;
  readonly slide: Point;
  /** First row of the lower half; parts attached above it move with the upper half. */
  readonly waist: number;
}

function stanceOf(torso: Stamp, pose: Pose): Stance {
  const legs = setting(torso, "legs", 0);
  const isWhole = torso.points["neck"] === undefined;
  const isLow = legs === 0 && torso.height <= MAX_LOW_BODY_HEIGHT;
  const maxDrop = setting(torso, "bob", Math.max(legs, 1));
  let down: number = Math.min(pose.body[1], maxDrop);
  if (pose.lying) down = isLow ? pose.head[1] : legs + 1;
  const top = FLOOR + 1 - legs - torso.height + down;
  const left = setting(torso, "x", 4) + (torso.settings["big"] ? 0 : pose.body[0]);
  if (!isWhole) return { left, top, slide: { x: pose.head[0], y: pose.head[1] }, waist: 0 };

  const waist = Math.min((torso.points["mouth"]?.y ?? 0) + 2, torso.height - 1);
  let slideDown: number = pose.head[1];
  if (pose.lying || pose.sweat !== undefined) slideDown += 1;
  if (slideDown < 0 && top <= 2) slideDown = 0;
  if (slideDown > 0 && isLow) slideDown = 0;
  if (torso.height - waist < 2) slideDown = Math.min(slideDown, 1);
  // Keep the eyes above the ground.
  const room = FLOOR - 2 - (torso.points["eye"]?.y ?? 0) - top;
  const rise = Math.min(0, room);
  // A body that fills its cell has no room to shift, so it leans instead.
  const lean = torso.settings["big"] ? pose.body[0] : 0;
  const slide = { x: pose.head[0] + lean, y: Math.min(slideDown, room - rise) };
  return { left, top: top + rise, slide, waist };
}

/** Crops a stamp to the rows from `from` up to, but not including, `to`. */
function rowsOf(stamp: Stamp, from: number, to: number): Stamp {
  return { ...stamp, height: to - from, tones: stamp.tones.slice(from * stamp.width, to * stamp.width) };
}

/** Removes columns near the right edge so that a full-width body can lean without leaving its cell. */
function squeeze(stamp: Stamp, columns: number): Stamp {
  if (columns <= 0 || !stamp.settings["big"]) return stamp;
  const edge = stamp.width - BACK_EDGE;
  const tones = stamp.tones.filter((_, index) => {
    const x = index % stamp.width;
    return x < edge - columns || x >= edge;
  });
  return { ...stamp, width: stamp.width - columns, tones };
}

/** Separates a body from the legs that are drawn in its last `feet` rows. */
function splitFeet(stamp: Stamp): { torso: Stamp; feet?: Stamp } {
  const legs = stamp.settings["feet"];
  if (legs === undefined) return { torso: stamp };
  const hips = stamp.height - Number(legs);
  return {
    torso: { ...rowsOf(stamp, 0, hips), settings: { ...stamp.settings, legs } },
    feet: rowsOf(stamp, hips, stamp.height),
  };
}

/** Moves the front and hind feet one pixel apart, where the stamp has room for it. */
function spread(feet: Stamp): Stamp {
  const tones = [...feet.tones];
  const sole = tones.splice(-feet.width);
  const first = sole.findIndex((tone) => tone !== EMPTY);
  const last = sole.findLastIndex((tone) => tone !== EMPTY);
  const gap = sole.indexOf(EMPTY, Math.floor((first + last) / 2));
  if (gap < 0 || gap > last) return feet;
  const [front, hind] = [sole.slice(0, gap), sole.slice(gap)];
  return {
    ...feet,
    tones: [
      ...tones,
      ...(first > 0 ? [...front.slice(1), EMPTY] : front),
      ...(last < feet.width - 1 ? [EMPTY, ...hind.slice(0, -1)] : hind),
    ],
  };
}

/** Draws the lower half, then the upper half over it, bending the body at the waist. */
function drawTorso(figure: Figure, torso: Stamp, { left, top, slide, waist }: Stance): void {
  if (waist === 0 || (slide.x === 0 && slide.y === 0)) {
    place(figure, torso, left, top);
    return;
  }
  const draw = (from: number, to: number, x: number, y: number) =>
    place(figure, squeeze(rowsOf(torso, from, to), Math.max(x, x - slide.x)), left + x, top + from + y);
  const hips = Math.ceil((waist + torso.height) / 2);
  draw(hips, torso.height, 0, 0);
  draw(waist, hips, Math.trunc(slide.x / 2), 0);
  if (slide.y < 0) draw(waist - 1, waist, slide.x, 0);
  draw(0, waist, slide.x, slide.y);
}

function drawFace(
  figure: Figure,
  book: StampBook,
  look: CreatureLook,
  pose: Pose,
  facePart: Stamp,
  at: Point,
): void {
  const { eye, far, mouth } = facePart.points;
  if (!eye) return;
  const lips = facePart.settings["lips"] ?? "soft";
  if (mouth && lips !== "none" && pose.mouth !== "shut") {
    const shape = getStamp(book, "mouth", `${lips}.${pose.mouth}`);
    place(figure, shape, at.x + mouth.x - shape.pin.x, at.y + mouth.y - shape.pin.y);
  }
  const near = eyeOf(book, look.eye, "", pose.eyes);
  place(figure, near, at.x + eye.x - near.pin.x, at.y + eye.y - near.pin.y);
  if (far) {
    const other = eyeOf(book, look.eye, facePart.settings["fw"] ?? "n", pose.eyes);
    place(figure, other, at.x + far.x - other.pin.x, at.y + far.y - other.pin.y);
  }
  if (pose.sweat === undefined) return;
  const x = Math.max(at.x + (far ?? eye).x - 3, 1);
  const y = at.y + eye.y - 3 + pose.sweat;
  setTone(figure, x, y, SWEAT);
  setTone(figure, x, y + 1, SWEAT);
}

interface Posed {
  readonly figure: Figure;
  /** Horizontal shift needed to fit the cell. */
  readonly fit: number;
}

/** Composes one pose from its stamps, back to front. */
function assemble(book: StampBook, look: CreatureLook, pose: Pose): Posed {
  const figure = createFigure();
  const { torso, feet } = splitFeet(getStamp(book, "torso", look.torso, pose.torso));
  const stance = stanceOf(torso, pose);

  const anchorOf = (name: string): Point => {
    const point = torso.points[name];
    if (!point) throw new Error(`The body "${look.torso}" has no anchor "${name}".`);
    const isAbove = point.y < stance.waist;
    return {
      x: stance.left + point.x + (isAbove ? stance.slide.x : 0),
      y: stance.top + point.y + (isAbove ? stance.slide.y : 0),
    };
  };
  const attach = (
    kind: StampKind,
    name: string,
    frame: number,
    anchor: string,
    options?: PlaceOptions,
  ): void => {
    if (name === "") return;
    const part = getStamp(book, kind, name, frame);
    const at = anchorOf(anchor);
    place(figure, part, at.x - part.pin.x, at.y - part.pin.y, options);
  };

  attach("tail", look.tail, pose.tail, "tail");
  attach("back", look.far, pose.wing, "wing");
  attach("arm", look.arm2, pose.arm, "arm2", { shade: 1 });
  if (look.legs !== "" && (!pose.lying || book.legs.has(`${look.legs}.3`))) {
    const legs = getStamp(book, "legs", look.legs, pose.legs);
    const left = setting(torso, "x", 4) + setting(torso, "hip", 0) - legs.pin.x;
    place(figure, legs, left, FLOOR + 1 - legs.height, { ring: DARK_STEP });
  }
  if (feet && !pose.lying)
    place(figure, pose.legs === APART ? spread(feet) : feet, setting(torso, "x", 4), FLOOR + 1 - feet.height);
  drawTorso(figure, torso, stance);
  attach("mark", look.mark, 0, "back", { inside: true });
  attach("back", look.back, pose.wing, "back", { ring: DARK_STEP });

  const head = look.head === "" ? undefined : getStamp(book, "head", look.head);
  let face = { x: stance.left + stance.slide.x, y: stance.top + stance.slide.y };
  if (head) {
    const neck = anchorOf("neck");
    const drop = pose.lying ? 1 : 0;
    face = {
      x: neck.x - head.pin.x + stance.slide.x,
      y: Math.min(neck.y - head.pin.y + stance.slide.y + drop, FLOOR + 1 - head.height),
    };
  }
  const facePart = head ?? torso;
  const crown = {
    x: face.x + (facePart.points["crown"]?.x ?? 0),
    y: face.y + (facePart.points["crown"]?.y ?? 0),
  };
  const ruff = look.top === "" ? undefined : book.top.get(`${look.top}.b`);
  if (ruff) place(figure, ruff, crown.x - ruff.pin.x, crown.y - ruff.pin.y, { ring: OUTLINE_STEP });
  if (head) place(figure, head, face.x, face.y, { ring: DARK_STEP });
  if (look.top !== "" && !ruff) {
    const top = getStamp(book, "top", look.top);
    place(figure, top, crown.x - top.pin.x, crown.y - top.pin.y, { ring: DARK_STEP });
  }
  drawFace(figure, book, look, pose, facePart, face);
  const body = extentOf(figure);
  // A long weapon does not fit in front of a full-width body, so it is carried upright.
  const isCarried = torso.settings["big"] && pose.arm < STRIKING && book.arm.has(`${look.arm}.${UPRIGHT}`);
  attach("arm", look.arm, isCarried ? UPRIGHT : pose.arm, "arm", { ring: DARK_STEP });
  return { figure, fit: Math.min(fitOf(extentOf(figure)), Math.max(fitOf(body), 0) + MAX_WEAPON_REACH) };
}

/** Returns one cell of 16 × 16 tones per pose. */
export function drawPoses(book: StampBook, look: CreatureLook, names: readonly PoseName[]): Uint8Array[] {
  const rest = Math.min(...[POSES.step, POSES.stride].map((pose) => assemble(book, look, pose).fit));
  return names.map((name) => {
    const { figure, fit } = assemble(book, look, POSES[name]);
    return finish(figure, Math.max(rest, fit));
  });
}
