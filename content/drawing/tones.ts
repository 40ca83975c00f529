import { type Colour, colour } from "./image";
import { INK, RAMPS, type Ramp, type RampName } from "./ramps";

/** A palette index that each species maps to its own colours: three ramps of five tones, then the inks. */
export type Tone = number;

export const EMPTY: Tone = 0;
/** Erases the pixel underneath, for example to open a jaw. */
export const ERASE: Tone = 255;

const RAMP_LETTERS = ["odmlh", "ODMLH", "01234"];
const TONES_PER_RAMP = 5;
const FIRST_INK = 1 + RAMP_LETTERS.length * TONES_PER_RAMP;

/** Steps of a ramp, counted from its outline. */
export const OUTLINE_STEP = 0;
export const DARK_STEP = 1;

const INKS: Readonly<Record<string, Colour>> = {
  k: INK.black,
  w: INK.white,
  W: INK.pale,
  r: INK.mouth,
  t: INK.tongue,
  e: INK.glow,
  f: INK.hotGlow,
  s: INK.water,
};

/** The tone of each letter in a stamp. */
export const TONES: Readonly<Record<string, Tone>> = {
  ".": EMPTY,
  _: ERASE,
  ...Object.fromEntries(
    RAMP_LETTERS.flatMap((letters) => [...letters]).map((letter, index) => [letter, index + 1]),
  ),
  ...Object.fromEntries(Object.keys(INKS).map((letter, index) => [letter, FIRST_INK + index])),
};

/** Darkens a tone to at most `step` of its own ramp. Inks are unchanged. */
export function darken(tone: Tone, step: number): Tone {
  if (tone === EMPTY || tone >= FIRST_INK) return tone;
  const ofRamp = (tone - 1) % TONES_PER_RAMP;
  return ofRamp > step ? tone - ofRamp + step : tone;
}

export function darkenBy(tone: Tone, steps: number): Tone {
  if (tone === EMPTY || tone >= FIRST_INK) return tone;
  return tone - Math.min(steps, (tone - 1) % TONES_PER_RAMP);
}

/** Combines the ramp of one tone with the step of another. */
export function inRampOf(ramp: Tone, step: Tone): Tone {
  return ramp - ((ramp - 1) % TONES_PER_RAMP) + ((step - 1) % TONES_PER_RAMP);
}

/** The darkest tone of the same ramp; black for inks and empty for empty. */
export function outlineOf(tone: Tone): Tone {
  return tone >= FIRST_INK ? FIRST_INK : darken(tone, OUTLINE_STEP);
}

function rampColours(ramp: Ramp): Colour[] {
  return [ramp.outline, ramp.dark, ramp.mid, ramp.light, ramp.highlight];
}

/** Returns the colours for these three ramps, indexed by tone. */
export function colourTable(ramps: readonly [RampName, RampName, RampName]): readonly Colour[] {
  return [colour("#00000000"), ...ramps.flatMap((name) => rampColours(RAMPS[name])), ...Object.values(INKS)];
}
