import type { SpriteProfile } from "../../data/sprites";
import { wholePart } from "../../shared/numbers";
import { listOf } from "../../shared/stored-values";

/** Whose sheet it is: a creature, a species, a combatant. */
export interface SpriteOwner {
  spriteProfile?: Partial<SpriteProfile> | null;
  spriteMeta?: { spriteProfile?: SpriteProfile } | null;
}

/** The cells of an action, in the order in which they show. */
export type FrameCells = readonly [number, ...number[]];

type Cells = readonly number[];
/** Cells by action; one that is missing shows as walking. */
type ActionCells = { readonly WALKING: Cells } & Readonly<Record<string, Cells | undefined>>;

const STRIP_ACTIONS: ActionCells = {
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

const LARGE_CELL_ACTIONS: ActionCells = {
  ...STRIP_ACTIONS,
  ANGRY: [2, 0, 2, 1],
  TRAINING: [0, 1],
  ATTACK: [1, 2],
  EATING: [0, 1],
  REFUSE: [2, 0],
  SLEEPING: [2, 2],
  SICK: [2, 2],
  DEAD: [2],
};

const ACTOR_ACTIONS: ActionCells = {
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
  ["BAZWEN", LARGE_CELL_ACTIONS],
  ["Actor2x5", ACTOR_ACTIONS],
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

/** The cells that show an action: as the owner's own profile has them, else as is usual for the format. */
export function actionFramesFor(format: string, action = "WALKING", owner: SpriteOwner = {}): FrameCells {
  const name = normalizeActionName(action);
  const profile = profileOf(owner);
  const usual = ACTIONS_BY_FORMAT.get(format || profile?.format || "") ?? STRIP_ACTIONS;
  const [first = 0, ...others] = readCells(
    findAction(profile?.actions, name) ?? usual[name] ?? usual.WALKING,
  );
  return [first, ...others];
}

/** The cells that were drawn facing right, if the action has such. */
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

/** Profiles also come with published rosters, so a cell may be anything. */
function readCells(cells: unknown): number[] {
  return listOf(cells, (cell) => Math.max(0, wholePart(cell)));
}
