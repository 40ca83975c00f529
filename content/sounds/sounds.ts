/*
 * Defines the game's sounds as lists of synthesized tones and writes each one as a WAV file. Four
 * small helpers build tones: two parse note strings through `tune`, two make a single gliding
 * tone. Each table entry spreads their results into one flat list, in which tones overlap freely
 * because each carries its own start time. `writeSounds` then renders and encodes every list.
 * Rendering scales each sound to the same target loudness, so a `level` only balances a tone
 * against the others of its own sound.
 */
import { addFile, type ContentFiles } from "../files";
import { encodeWav, render, type Tone, tune } from "./synth";

/**
 * Leaves `to`, `level`, `decay` and `vibrato` open to callers; the four omitted fields are set by
 * the helpers themselves.
 */
type Extra = Partial<Omit<Tone, "wave" | "at" | "length" | "from">>;

/**
 * Notes follow each other from `at`, each lasting its count times `step`. "A5 E6:1.4" with step 45
 * gives A5 from 0 to 45 ms and E6 from 45 to 108 ms. A layer meant to start after another needs
 * the sum worked out by hand: the bass "C3:8 F3:8 G3:8" at step 62 lasts 24 * 62 = 1488 ms, which
 * is the `at` of the closing chord in that sound. Changing the step or the notes means changing
 * that number too.
 */
const lead = (notes: string, step: number, at = 0, extra: Extra = {}) =>
  tune(notes, step, { wave: "pulse", at, ...extra });
/**
 * Holds its volume longer than `lead`: halfway through a note, 0.5 ** 0.6 leaves about 66% of the
 * level instead of 50%. `extra` is spread last, so a caller's level or decay replaces these
 * defaults rather than multiplying them.
 */
const soft = (notes: string, step: number, at = 0, extra: Extra = {}) =>
  tune(notes, step, { wave: "triangle", at, level: 1.2, decay: 0.6, ...extra });
/**
 * Returns a list of one tone so that it can be spread like the note helpers. The glide is
 * exponential: from 240 to 110 it passes about 162 halfway, not 175.
 */
const slide = (from: number, to: number, length: number, at = 0, extra: Extra = {}): Tone[] => [
  { wave: "square", at, length, from, to, ...extra },
];
/**
 * Here `from` and `to` are rates of new random values, not musical pitches. A falling rate makes
 * the hiss duller as it fades.
 */
const noise = (from: number, to: number, length: number, at = 0, extra: Extra = {}): Tone[] => [
  { wave: "noise", at, length, from, to, ...extra },
];

/** Every sound of the game by its id. */
export const SOUNDS: Readonly<Record<string, readonly Tone[]>> = {
  // Buttons and menus
  Option_click: lead("E6", 35, 0, { decay: 2 }),
  Cursor: [...soft("B5", 55), ...lead("B5", 30, 0, { level: 0.3 })],
  select: lead("A5 E6:1.4", 45),
  Decision: [...lead("G5 C6 E6:2", 50), ...soft("C5:4", 50)],
  Cancel: lead("E5 A4:1.6", 55),
  Event: [
    ...slide(196, 185, 70, 0, { decay: 0.3, level: 0.4 }),
    ...slide(196, 165, 120, 95, { decay: 0.6, level: 0.4 }),
    ...slide(588, 555, 70, 0, { decay: 0.3, level: 0.6 }),
    ...slide(588, 495, 120, 95, { decay: 0.6, level: 0.6 }),
  ],

  // Care
  Byte: [
    ...noise(5200, 1500, 45),
    ...noise(3800, 900, 60, 55, { level: 0.8 }),
    ...slide(240, 110, 110, 0, { level: 0.5 }),
  ],
  Happy: [...lead("C5 E5 G5 C6 - G5 C6:3", 62), ...soft("C4:2 E4:2 - C5:4", 62)],
  Call: [...lead("A5 D6 - A5 D6 - - A5 D6 - A5 D6:2", 60), ...soft("D5:12", 60, 0, { level: 0.3 })],
  Heal: [...soft("E5 B5:3", 80), ...lead("B5 E6:3", 80, 40, { level: 0.4 })],
  Heal_when_Sick: [
    ...soft("E4 G#4 B4 E5 G#5 B5:4", 75),
    ...lead("E5 G#5 B5 E6 G#6 B6:4", 75, 35, { level: 0.45 }),
  ],
  Flush_begin: [
    ...noise(700, 6500, 420, 0, { decay: 0.2, level: 0.8 }),
    ...slide(180, 420, 380, 0, { level: 0.2 }),
  ],
  Flush: [
    ...noise(6500, 900, 520, 0, { level: 0.8 }),
    ...slide(520, 170, 420, 60, { level: 0.2, vibrato: 0.12 }),
    ...soft("C6 E6 G6:3", 65, 440),
  ],
  Egg: [
    ...noise(4200, 1600, 40),
    ...noise(4200, 1600, 40, 150),
    ...noise(5600, 1200, 110, 300),
    ...lead("C5 E5 G5 B5 C6:4", 55, 400),
    ...soft("C4:8", 55, 400),
  ],
  Evolution: [
    ...lead("C4 E4 G4 C5 E4 G4 C5 E5 F4 A4 C5 F5 A4 C5 F5 A5 G4 B4 D5 G5 B4 D5 G5 B5", 62, 0, { decay: 0.6 }),
    ...soft("C3:8 F3:8 G3:8", 62),
    ...lead("C6:10", 62, 1488, { vibrato: 0.006 }),
    ...lead("E5:10", 62, 1488, { level: 0.6 }),
    ...soft("C4:10", 62, 1488),
  ],
  Evolution_BAZOKOG: [
    ...soft("A3:3 C4:3 E4:3 A4:3 C5:3 E5:3", 80, 0, { vibrato: 0.008 }),
    ...lead("A4:3 C5:3 E5:3 A5:3 C6:3 E6:3", 80, 120, { level: 0.35 }),
    ...soft("C#5:9", 80, 1440, { vibrato: 0.01 }),
    ...lead("A5:9", 80, 1440, { level: 0.5, vibrato: 0.006 }),
    ...soft("A3:9", 80, 1440),
  ],
  Death_Music: [
    ...soft("E5:3 D5 C5:4 D5:3 C5 A4:4 G4:2 A4:2 B4:2 C5:2 A4:8", 125, 0, { vibrato: 0.006 }),
    ...soft("A3:8 F3:8 E3:8 A3:8", 125, 0, { level: 0.7 }),
    ...lead("C4:8 A3:8 G#3:8 E4:8", 125, 0, { level: 0.18 }),
  ],

  // Training and battle
  Training: [...slide(220, 520, 90), ...noise(3000, 700, 80, 90), ...lead("G5:2", 60, 110)],
  Attack: [...noise(2500, 7500, 110, 0, { level: 0.6 }), ...slide(700, 240, 130, 20)],
  Battle_Projectile: [...slide(1500, 260, 230), ...noise(7000, 3000, 90, 0, { level: 0.25 })],
  Battle_Impact: [
    ...noise(9000, 1500, 260, 0, { decay: 1.6 }),
    ...slide(380, 60, 220, 0, { decay: 0.8, level: 0.35 }),
  ],
  Battle_Guard: [
    ...lead("A5:2", 110, 0, { decay: 1.8 }),
    ...slide(1245, 1230, 190, 0, { decay: 2, level: 0.7 }),
    ...noise(8000, 6000, 40, 0, { level: 0.5 }),
  ],
  Battle_Clash: [
    ...noise(7000, 900, 150),
    ...noise(7000, 500, 260, 130),
    ...slide(980, 940, 160, 0, { decay: 2, level: 0.5 }),
    ...slide(1240, 1180, 260, 130, { decay: 2, level: 0.5 }),
    ...slide(160, 60, 240, 130, { level: 0.7 }),
  ],
  Battle_Awaiting_Start: [
    ...lead("A2 - A2 - C3 - A#2", 110, 0, { decay: 0.6, level: 0.35 }),
    ...lead("A4 - A4 - C5 - A#4", 110, 0, { decay: 0.6 }),
    ...lead("- E5 - E5 - F5 - E5:2", 110, 0, { decay: 0.8 }),
  ],
  Battle_Start: [
    ...lead("C5 G4 C5 D#5:2 D5 D#5 G5:4", 70, 0, { decay: 0.5 }),
    ...lead("G4 D#4 G4 C5:2 A#4 C5 D5:4", 70, 0, { decay: 0.5, level: 0.5 }),
    ...noise(6000, 3000, 60, 0, { level: 0.4 }),
    ...noise(6000, 1500, 150, 490, { level: 0.5 }),
    ...soft("C3:3 G#3:2 A#3:2 G3:4", 70),
  ],
  Battle_Won: [
    ...lead("E5 G5 - E5 G5 C6:3 - B5 A5 B5 C6:6", 95, 0, { decay: 0.5 }),
    ...lead("C5 E5 - C5 E5 G5:3 - G5 F5 G5 E5:6", 95, 0, { decay: 0.5, level: 0.45 }),
    ...soft("C3:3 C3:5 - G3:3 C4:6", 95),
  ],
  Defeat: [
    ...lead("G4:2 F#4:2 F4:2 E4:6", 110, 0, { decay: 0.6, vibrato: 0.008 }),
    ...soft("C4:2 B3:2 A#3:2 A3:6", 110),
  ],
};

/**
 * The result is repeatable, because noise is seeded by a tone's position in its list. Reordering
 * the tones of a sound can therefore change its noise.
 */
export function writeSounds(files: ContentFiles): void {
  for (const [id, tones] of Object.entries(SOUNDS)) {
    // The id becomes the file name, so renaming a key also changes the address under which the
    // sound is fetched.
    addFile(files, `public/assets/Sounds/${id}.wav`, encodeWav(render(tones)));
  }
}
