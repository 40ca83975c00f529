/*
 * Chooses the sheet cell that a combatant shows in battle and whether it must be mirrored. The
 * opponent's cell follows from its pose, the clock and the hit frame, while the player's comes
 * from the pet's running animation as long as that fits the battle sheet. Otherwise, and in the
 * intro, poseFrame steps through the pose's frames. Frame lists hold cell indexes, which
 * spriteCellRect turns into rectangles, and steps wrap around, so callers may pass ever-growing
 * ones.
 */
import { isBabySprite } from "../../core/sprites/baby-sheets";
import { actionFramesFor, mirroredActionFrames } from "../../core/sprites/sheet-actions";
import { type SheetSize, spriteCellRect } from "../../core/sprites/sheet-formats";
import type { PetFields } from "../../data/pet-fields";
import type { PetAction } from "../../data/screens";
import type { SpriteProfile } from "../../data/sprites";
import type { LayoutRect } from "../../shared/rects";
import { frameFacing, type SpritePose } from "../images/pet-sprites";

/** What is needed to cut a combatant's frames from its sheet. */
export interface BattleSheet {
  sheet: SheetSize;
  format: string;
  spriteProfile?: Partial<SpriteProfile> | null;
}

type Frames = readonly number[];
type PoseFrames = Partial<Record<PetAction, Frames>>;

const WALKING_FRAMES = [0, 1];
const STRIP: PoseFrames = { ATTACK: [6, 7], SLEEPING: [11, 12], SICK: [13, 14], HAPPY: [2, 0, 2, 1] };
const TWELVE_CELLS: PoseFrames = { ATTACK: [11, 0], SLEEPING: [4, 5], SICK: [9, 10], HAPPY: [7, 0, 7, 1] };
/**
 * Swaps the cells for sleeping and being sick; the other poses are the same.
 */
const BABY_TWELVE_CELLS: PoseFrames = { ...TWELVE_CELLS, SLEEPING: [9, 10], SICK: [4, 5] };

/** For sheets without a profile. A pose that is not listed shows the walking frames. */
const FRAMES_BY_FORMAT: Readonly<Record<string, PoseFrames>> = {
  QUAC: TWELVE_CELLS,
  QUACHorizontal: TWELVE_CELLS,
  QUACVertical: TWELVE_CELLS,
  BAZOKVertical: { ...STRIP, SLEEPING: [11, 11], SICK: [10, 11] },
  Tortoiseshell: { ...TWELVE_CELLS, ATTACK: [8, 1] },
  GGG: { ATTACK: [7, 0], SLEEPING: [6, 7], SICK: [8, 9], HAPPY: [3, 0, 3, 1] },
};
/**
 * These formats are missing from the table above and would fall back to STRIP, which gives cells 6
 * and 7 for an attack where Actor2x5 has 4 and 5.
 */
const FORMATS_WITH_ACTIONS = ["BAZWEN", "ZURGO", "Actor2x5"];

const RUN_FRAME_MS = 200;
const POSE_FRAME_MS = 500;
const INTRO_FRAME_SECONDS = 0.25;

interface Named {
  name?: string | null;
  asset?: string | null;
}

export function getOpponentActionFrames(
  source: Omit<BattleSheet, "sheet">,
  pose: PetAction,
  { name, asset }: Named,
): Frames {
  const { format, spriteProfile } = source;
  if (spriteProfile?.actions || FORMATS_WITH_ACTIONS.includes(format)) {
    return actionFramesFor(format, pose, source);
  }
  const frames = FRAMES_BY_FORMAT[format] ?? STRIP;
  // Compares the object itself, so the swap applies just to formats that share TWELVE_CELLS.
  // Tortoiseshell has a copy and keeps 9 and 10 for SICK even for a baby. Giving a QUAC format its
  // own copy would switch the swap off for it.
  const isBaby = frames === TWELVE_CELLS && isBabySprite({ name: name ?? "", asset: asset ?? "" });
  return (isBaby ? BABY_TWELVE_CELLS : frames)[pose] ?? WALKING_FRAMES;
}

/** The opponent has no animation of its own, so its frames follow the clock. */
export function opponentFrameIndex(pose: PetAction, hitFrame: number, count: number, nowMs: number): number {
  if (pose === "STANDING") return 0;
  if (pose === "SICK") return hitFrame % count;
  // HAPPY at 1300 ms is at step 2, which is the third entry of its list.
  return Math.floor(nowMs / (pose === "BATTLE_WALKING" ? RUN_FRAME_MS : POSE_FRAME_MS)) % count;
}

export function getOpponentBattleClip(
  source: BattleSheet,
  { opponent, opponentBattleAction: pose, hitFrame }: PetFields,
  nowMs: number,
): SpritePose {
  const frames = getOpponentActionFrames(source, pose, opponent ?? {});
  // An empty list makes the remainder NaN and the lookup undefined, so cell 0 is shown.
  const frame = frames[opponentFrameIndex(pose, hitFrame, frames.length, nowMs)] ?? 0;
  return { clip: spriteCellRect(source.format, frame, source.sheet), isMirrored: false };
}

/** Follows the pet's own animation. If that was cut for another sheet, the frame is looked up by its pose. */
export function getPlayerBattleClip(
  source: BattleSheet,
  { currentAction, currentAnimation }: Pick<PetFields, "currentAction" | "currentAnimation">,
): SpritePose {
  const frame = currentAnimation?.currentFrame;
  // The right-facing clip is tested when there is one, since that is the one frameFacing will
  // show.
  if (frame && isCellOf(source, frame.mirroredClip ?? frame.clip)) return frameFacing(frame, true);
  return poseFrame(source, currentAction, currentAnimation?.currentFrameIndex ?? 0, true);
}

function isCellOf({ sheet, format }: BattleSheet, { x, y, w, h }: LayoutRect): boolean {
  // Cells of one format are compared by the size of cell 0. A sheet without a known width or
  // height counts as 0, so no frame fits it and the pose lookup takes over.
  const cell = spriteCellRect(format, 0, sheet);
  return w === cell.w && h === cell.h && x + w <= (sheet.width ?? 0) && y + h <= (sheet.height ?? 0);
}

export function resolveBattleIntroFrame(
  source: BattleSheet,
  pose: PetAction,
  seconds: number,
  facesRight: boolean,
): SpritePose {
  return poseFrame(source, pose, Math.floor(seconds / INTRO_FRAME_SECONDS), facesRight);
}

/** Prefers frames that were drawn facing right over mirrored ones. */
export function poseFrame(
  source: BattleSheet,
  pose: PetAction,
  step: number,
  facesRight: boolean,
): SpritePose {
  const { sheet, format } = source;
  // Null means there is no right-facing art, or none is wanted. Mirroring depends on this, so that
  // cells already facing right are not flipped back to the left.
  const rightFacing = facesRight ? mirroredActionFrames(pose, source) : null;
  const frames = rightFacing ?? actionFramesFor(format, pose, source);
  return {
    clip: spriteCellRect(format, frames[step % frames.length] ?? 0, sheet),
    isMirrored: facesRight && !rightFacing,
  };
}
