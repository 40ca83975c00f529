/*
 * Gives a pet one animation for each known name, plus the popup frames, by turning cell numbers
 * into source rectangles with durations. The sheet format decides where the cell numbers come
 * from: a fixed layout defined here, or the pet's sprite profile by way of actionFramesFor. Both
 * routes return a function from animation name to a non-empty frame list, so setupAnimations need
 * not know which was chosen. The rectangles are computed immediately, so setup has to run again
 * after the pet's format, profile or sheet size changes.
 */
import type { Pet } from "../../data/pet";
import { PET_ANIMATIONS, type PetAnimationName } from "../../data/screens";
import type { SpriteFrame } from "../../data/sprites";
import { toInteger } from "../../shared/numbers";
import { isBabySprite } from "./baby-sheets";
import { actionFramesFor, type FrameCells, mirroredActionFrames } from "./sheet-actions";
import { SPRITE_CELL_SIZE, spriteCellRect } from "./sheet-formats";
import { SpriteAnimation } from "./sprite-animation";

/**
 * The full Record makes the compiler demand cells for every animation name, while durations may be
 * partial and fall back to the default.
 */
type AnimationCells = Readonly<Record<PetAnimationName, FrameCells>>;
type AnimationSeconds = Readonly<Partial<Record<PetAnimationName, number>>>;

/** The cells and frame durations for a sheet without a profile. */
interface SheetLayout {
  readonly cells: AnimationCells;
  readonly seconds: AnimationSeconds;
}

const SPRITE_FRAME_SECONDS = 0.5;
/**
 * Seconds per frame, not per animation: the eight eating cells of the strip last 2.4 seconds in
 * total.
 */
const ACTION_FRAME_SECONDS: AnimationSeconds = {
  battle_walking: 0.2,
  eating: 0.3,
  hatching: 1,
  hatching_final: 3,
};
/** Used if the profile sets no cycle count for eating. */
const DEFAULT_EATING_CYCLES = 4;

/**
 * Numbers are cell positions on the sheet, in playback order. Repeating a cell stretches the
 * animation: walking alternates 0 and 1 four times before showing cell 2 once.
 */
const STRIP_CELLS: AnimationCells = {
  walking: [0, 1, 0, 1, 0, 1, 0, 1, 2],
  standing: [2],
  battle_walking: [0, 1],
  hatching: [0, 1],
  hatching_final: [2],
  happy: [2, 0, 2, 1],
  angry: [3, 0, 3, 1],
  training: [4, 5],
  attack: [6, 7],
  eating: [8, 9, 8, 9, 8, 9, 8, 9],
  refuse: [10, 0],
  sleeping: [11, 12],
  sick: [13, 14],
  dead: [10],
};
const STRIP: SheetLayout = { cells: STRIP_CELLS, seconds: ACTION_FRAME_SECONDS };

/**
 * Keeps to cells 0 to 11. Sleeping names cell 11 twice, which holds a still picture for two
 * frames.
 */
const VERTICAL_STRIP: SheetLayout = {
  cells: { ...STRIP_CELLS, eating: [8, 9, 8, 9], sleeping: [11, 11], sick: [10, 11], dead: [11] },
  seconds: ACTION_FRAME_SECONDS,
};

/**
 * Made for sheets of twelve cells, so 11 is the highest usable number; spriteCellRect would clamp
 * anything above it to the last cell.
 */
const TWELVE_CELLS: AnimationCells = {
  walking: [0, 1, 0, 1, 0, 1, 0, 1, 0],
  standing: [0],
  battle_walking: [0, 1],
  hatching: [0, 1],
  hatching_final: [0],
  happy: [7, 0, 7, 1],
  angry: [8, 0, 8, 1],
  training: [11, 0],
  attack: [11, 0],
  eating: [2, 3, 2, 3, 2, 3],
  refuse: [6, 0],
  sleeping: [4, 5],
  sick: [9, 10],
  dead: [9],
};
const TWELVE: SheetLayout = { cells: TWELVE_CELLS, seconds: ACTION_FRAME_SECONDS };
/**
 * The pairs 4, 5 and 9, 10 trade places between sleeping and sick, and dead follows the sick pair.
 */
const BABY_TWELVE: SheetLayout = {
  cells: { ...TWELVE_CELLS, sleeping: [9, 10], sick: [4, 5], dead: [4] },
  seconds: ACTION_FRAME_SECONDS,
};

/**
 * With no durations listed, every animation of this layout runs at the default half second per
 * frame, eating included.
 */
const FOUR_ROWS: SheetLayout = {
  cells: {
    ...TWELVE_CELLS,
    training: [0, 1],
    attack: [8, 1],
    eating: [0, 1, 0, 1],
    refuse: [8, 0],
  },
  seconds: {},
};

const SPACED_GRID: SheetLayout = {
  cells: {
    ...TWELVE_CELLS,
    happy: [3, 0, 3, 1],
    angry: [5, 0, 5, 1],
    training: [7, 0],
    attack: [7, 0],
    eating: [2, 0, 2, 0, 2, 0],
    refuse: [4, 0],
    sleeping: [10, 11],
    sick: [8, 9],
    dead: [8],
  },
  seconds: { eating: 0.3 },
};

type FramesOf = (name: PetAnimationName) => [SpriteFrame, ...SpriteFrame[]];

/** Builds the pet's animations from its sheet format, plus the two frames of the skull popup. */
export function setupAnimations(pet: Pet): void {
  const framesOf = chooseFrames(pet);
  // Replaces the whole set, so nothing from an earlier format lingers after a second call.
  pet.animations = Object.fromEntries(
    PET_ANIMATIONS.map((name) => [name, new SpriteAnimation(name, framesOf(name))]),
  );
  const skull = (x: number) => ({
    clip: { x, y: 32, w: SPRITE_CELL_SIZE, h: SPRITE_CELL_SIZE },
    duration: 0.5,
  });
  pet.popups = { skull: [skull(0), skull(SPRITE_CELL_SIZE)] };
  // The index and timer restart together with the new frames, so the popup begins at its first
  // frame with its full duration.
  pet._popupIndex = 0;
  pet._popupTimer = 0;
}

function chooseFrames(pet: Pet): FramesOf {
  const { format, spriteProfile } = pet;
  // The pet's own format is tested first, so the fixed grids ignore a profile even if there is
  // one.
  switch (format) {
    case "Tortoiseshell":
      return layoutFrames(pet, format, FOUR_ROWS);
    case "GGG":
      return layoutFrames(pet, format, SPACED_GRID);
    case "QUACHorizontal":
    case "QUAC":
    case "QUACVertical":
      return layoutFrames(pet, format, isBabySprite(pet) ? BABY_TWELVE : TWELVE);
    case "BAZOKVertical":
      return layoutFrames(pet, format, VERTICAL_STRIP);
    case "BAZOK48":
      return spriteProfile?.actions ? profileFrames(pet, format) : layoutFrames(pet, format, STRIP);
    // These formats need no check for a profile, because actionFramesFor supplies default cells
    // itself. A BAZWEN attack without a profile uses cells 1 and 2.
    case "BAZWEN":
    case "ZURGO":
      return profileFrames(pet, format);
    // A profile's format takes precedence over the pet's here. Without profile actions, whatever
    // the format is called, the sheet is cut as a 16-pixel strip.
    default:
      return spriteProfile?.actions
        ? profileFrames(pet, spriteProfile.format || format)
        : layoutFrames(pet, "BAZOK", STRIP);
  }
}

function layoutFrames(pet: Pet, format: string, { cells, seconds }: SheetLayout): FramesOf {
  return (name) => {
    const frameAt = (cell: number): SpriteFrame => ({
      clip: spriteCellRect(format, cell, pet.spriteMeta),
      duration: seconds[name] ?? SPRITE_FRAME_SECONDS,
    });
    // Taking the first cell apart lets the compiler see that the result has at least one frame.
    const [first, ...others] = cells[name];
    return [frameAt(first), ...others.map(frameAt)];
  };
}

/** Builds frames from the sprite profile, pairing each with the right-facing cell at the same position. */
function profileFrames(pet: Pet, format: string): FramesOf {
  return (name) => {
    const mirrored = mirroredActionFrames(name, pet);
    const frameAt = (cell: number, position: number): SpriteFrame => {
      const clip = spriteCellRect(format, cell, pet.spriteMeta);
      const duration = ACTION_FRAME_SECONDS[name] ?? SPRITE_FRAME_SECONDS;
      // The mirrored list may be shorter, so its position wraps: three frames with mirrored cells
      // 3 and 4 get 3, 4, 3. Without mirrored cells the frame simply has no mirroredClip.
      const facingRight = mirrored?.[position % mirrored.length];
      if (facingRight === undefined) return { clip, duration };
      return { clip, mirroredClip: spriteCellRect(format, facingRight, pet.spriteMeta), duration };
    };
    const [first, ...others] = actionFramesFor(format, name, pet);
    // The rest starts at the second cell, hence index + 1; otherwise mirrored cells would be
    // paired one frame late.
    const once: [SpriteFrame, ...SpriteFrame[]] = [
      frameAt(first, 0),
      ...others.map((cell, index) => frameAt(cell, index + 1)),
    ];
    // One pass is already in the list, so a count of 4 adds three. The count is at least 1, which
    // keeps this length from going negative. Repeats reuse the same frame objects.
    const repeats = Array.from({ length: actionCycleCount(pet, name) - 1 }, () => once);
    return [...once, ...repeats.flat()];
  };
}

/**
 * Profiles key their counts in camel case, so "battle_walking" is looked up as "battleWalking".
 */
function actionCycleCount({ spriteProfile }: Pet, name: PetAnimationName): number {
  const configured =
    spriteProfile?.actionCycles?.[name.replace(/_(.)/g, (_, letter) => letter.toUpperCase())];
  // A configured 0 does not trigger the default, because ?? replaces just null and undefined; it
  // is raised to 1 instead.
  return Math.max(1, toInteger(configured ?? (name === "eating" ? DEFAULT_EATING_CYCLES : 1)));
}
