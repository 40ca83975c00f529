import type { SpriteProfile } from "../../data/sprites";
import { toInteger } from "../../shared/numbers";
import { listOf } from "../../shared/stored-values";

/** Anything that has a sprite profile: a pet, a species or a combatant. */
export interface SpriteOwner {
  spriteProfile?: Partial<SpriteProfile> | null;
  spriteMeta?: { spriteProfile?: SpriteProfile } | null;
}

/** The cells of an action, in playback order. */
export type FrameCells = readonly [number, ...number[]];

type Cells = readonly number[];
/** Cells by action; a missing action falls back to walking. */
type ActionCells = { readonly WALKING: Cells } & Readonly<Record<string, Cells | undefined>>;

const ACTION_FRAME_SEQUENCES: ActionCells = {
  WALKING: [0, 1, 0, 1, 2],
  STANDING: [2],
  BATTLE_WALKING: [0, 1],
  HATCHING: [0, 1],
  HATCHING_FINAL: [2],
  HAPPY: [2, 0, 2, 1],
  ANGRY: [3, 0, 3, 1],
  TRAINING: [4, 5],
  ATTACK: [6, 7],
  EATING: [8, 9, 8, 9],
  REFUSE: [10, 0],
  SLEEPING: [11, 12],
  SICK: [13, 14],
  DEAD: [10],
};

const LARGE_CELL_ACTION_FRAME_SEQUENCES: ActionCells = {
  ...ACTION_FRAME_SEQUENCES,
  ANGRY: [2, 0, 2, 1],
  TRAINING: [0, 1],
  ATTACK: [1, 2],
  EATING: [0, 1],
  REFUSE: [2, 0],
  SLEEPING: [2, 2],
  SICK: [2, 2],
  DEAD: [2],
};

const ACTOR_ACTION_FRAME_SEQUENCES: ActionCells = {
  WALKING: [2, 3],
  STANDING: [0, 1],
  BATTLE_WALKING: [2, 3],
  HAPPY: [0, 1],
  ATTACK: [4, 5],
  SLEEPING: [6, 7],
  SICK: [8, 9],
  DEAD: [8, 9],
  LIFTING: [4, 5],
  INTERACTING: [4, 5],
  DAMAGE: [8, 9],
};

const ACTIONS_BY_FORMAT: ReadonlyMap<string, ActionCells> = new Map([
  ["BAZWEN", LARGE_CELL_ACTION_FRAME_SEQUENCES],
  ["Actor2x5", ACTOR_ACTION_FRAME_SEQUENCES],
]);

/** "battleWalking", "battle-walking" and "BATTLE_WALKING" are one action. */
function normalizeActionName(action: string): string {
  const name = (action || "WALKING")
    .trim()
    .replace(/([a-z0-9])([A-Z])/g, "$1_$2")
    .replace(/[-\s]+/g, "_")
    .toUpperCase();
  return name === "HIT" ? "SICK" : name;
}

/** Returns an action's cells from the owner's profile, falling back to the format's defaults. */
export function actionFramesFor(format: string, action = "WALKING", owner: SpriteOwner = {}): FrameCells {
  const name = normalizeActionName(action);
  const profile = profileOf(owner);
  const defaults = ACTIONS_BY_FORMAT.get(format || profile?.format || "") ?? ACTION_FRAME_SEQUENCES;
  const [first = 0, ...others] = readCells(
    findAction(profile?.actions, name) ?? defaults[name] ?? defaults.WALKING,
  );
  return [first, ...others];
}

/** Whether the owner's profile gives the action cells of its own. */
export function hasOwnAction(action: string, owner: SpriteOwner): boolean {
  return readCells(findAction(profileOf(owner)?.actions, normalizeActionName(action))).length > 0;
}

/** Returns the action's right-facing cells, or null if it has none. */
export function mirroredActionFrames(action = "WALKING", owner: SpriteOwner = {}): number[] | null {
  const cells = readCells(findAction(profileOf(owner)?.mirroredActions, normalizeActionName(action)));
  return cells.length > 0 ? cells : null;
}

function profileOf({ spriteProfile, spriteMeta }: SpriteOwner): Partial<SpriteProfile> | null {
  return spriteProfile ?? spriteMeta?.spriteProfile ?? null;
}

function findAction(actions: SpriteProfile["actions"] = {}, name: string): Cells | undefined {
  return Object.entries(actions).find(([action]) => normalizeActionName(action) === name)?.[1];
}

/** Published rosters can supply profiles too, so cells must be validated. */
function readCells(cells: unknown): number[] {
  return listOf(cells, (cell) => Math.max(0, toInteger(cell)));
}
