import type { RankedEntry } from "../../data/online-battles";
import type { SpriteProfile } from "../../data/sprites";
import { roundHalfUp } from "../../shared/numbers";
import { fnv1a, mulberry32, randomInt } from "../../shared/random";

/** The actions of pets shown in lists; "idle" fills the gaps between the others. */
type ListAction = "idle" | "step" | "happy" | "attack" | "power" | "taunt";

interface ActionSequence {
  readonly cells: readonly number[];
  /** Milliseconds per cell. */
  readonly frameMs: number;
}
type ActionSequences = Readonly<Record<ListAction, ActionSequence>>;

const sequence = (frameMs: number, ...cells: number[]): ActionSequence => ({ cells, frameMs });

const STRIP_SEQUENCES: ActionSequences = {
  idle: sequence(260, 0, 1, 0, 2),
  step: sequence(180, 0, 1, 0, 1, 2),
  happy: sequence(160, 2, 0, 2, 1),
  attack: sequence(130, 6, 7, 6, 2),
  power: sequence(150, 4, 5, 4, 2),
  taunt: sequence(150, 3, 0, 3, 1),
};

const LARGE_CELL_SEQUENCES: ActionSequences = {
  ...STRIP_SEQUENCES,
  attack: sequence(130, 1, 2, 1, 2),
  power: sequence(150, 0, 1, 0, 2),
  taunt: sequence(150, 2, 0, 2, 1),
};

const TWELVE_CELL_SEQUENCES: ActionSequences = {
  idle: sequence(300, 0, 1, 0),
  step: sequence(190, 0, 1, 0, 1),
  happy: sequence(160, 7, 0, 7, 1),
  attack: sequence(140, 11, 0, 11, 1),
  power: sequence(160, 11, 0, 11, 0),
  taunt: sequence(150, 8, 0, 8, 1),
};

const FOUR_ROW_SEQUENCES: ActionSequences = {
  ...TWELVE_CELL_SEQUENCES,
  attack: sequence(140, 8, 1, 8, 0),
  power: sequence(160, 0, 1, 0, 1),
};

const SPACED_GRID_SEQUENCES: ActionSequences = {
  ...TWELVE_CELL_SEQUENCES,
  happy: sequence(160, 3, 0, 3, 1),
  attack: sequence(140, 7, 0, 7, 1),
  power: sequence(160, 7, 0, 7, 0),
  taunt: sequence(150, 5, 0, 5, 1),
};

const SEQUENCES_BY_FORMAT: ReadonlyMap<string, ActionSequences> = new Map([
  ["BAZWEN", LARGE_CELL_SEQUENCES],
  ["QUAC", TWELVE_CELL_SEQUENCES],
  ["QUACHorizontal", TWELVE_CELL_SEQUENCES],
  ["QUACVertical", TWELVE_CELL_SEQUENCES],
  ["Tortoiseshell", FOUR_ROW_SEQUENCES],
  ["GGG", SPACED_GRID_SEQUENCES],
]);

/** The profile action used for each list action; its cells play at the default strip's speed. */
const PROFILE_ACTIONS: Readonly<Record<ListAction, string>> = {
  idle: "walking",
  step: "walking",
  happy: "happy",
  attack: "attack",
  power: "training",
  taunt: "angry",
};

/** "attack" is listed twice to double its odds. */
const LIST_IDLE_ACTIONS: readonly ListAction[] = ["happy", "attack", "power", "taunt", "step", "attack"];

const LIST_IDLE_CYCLE_MS = 7600;
const LIST_IDLE_CYCLE_JITTER_MS = 2600;
const MIN_ACTION_MS = 360;

export interface IdleAnimationOptions {
  /** Position in the list. */
  rank: number;
  /** Any string that is unique to this pet. */
  animationKey: string;
  /** In milliseconds. */
  monotonicNow: number;
  spriteProfile?: Partial<SpriteProfile> | null;
}

export interface IdleFrame {
  action: ListAction;
  /** Index of the cell in the sheet. */
  frameIndex: number;
}

/**
 * Stateless animation for a pet in a list. Its key seeds a cycle length and the occasional actions within
 * each cycle.
 */
export function idleAnimationFrame(format: string, options: IdleAnimationOptions): IdleFrame {
  const { rank, animationKey, monotonicNow, spriteProfile } = options;
  const identity = `${format}|${rank}|${animationKey}`;
  const seed = fnv1a(identity);
  const cycleMs = LIST_IDLE_CYCLE_MS + seededInt(seed, "cycle", 0, LIST_IDLE_CYCLE_JITTER_MS);
  const offset = seededInt(seed, "offset", 0, cycleMs - 1);
  const time = Math.max(0, monotonicNow + offset);
  const position = time % cycleMs;
  const cycle = fnv1a(`${identity}|cycle:${Math.floor(time / cycleMs)}`);

  const frameOf = (action: ListAction, elapsed: number): IdleFrame => {
    const { cells, frameMs } = listAnimationSequence(format, action, spriteProfile);
    return { action, frameIndex: cells[Math.floor(elapsed / frameMs) % cells.length] ?? 0 };
  };

  let end = 600 + seededInt(cycle, "opening-idle", 0, 1200);
  const actions = 2 + seededInt(cycle, "action-count", 0, 1);
  for (let turn = 0; turn < actions && position >= end; turn += 1) {
    const start = end;
    const action =
      LIST_IDLE_ACTIONS[seededInt(cycle, `action-${turn}`, 0, LIST_IDLE_ACTIONS.length - 1)] ?? "idle";
    const { cells, frameMs } = listAnimationSequence(format, action, spriteProfile);
    const repeats = action === "attack" ? 1 + seededInt(cycle, `attack-loop-${turn}`, 0, 1) : 1;
    end += Math.max(MIN_ACTION_MS, cells.length * frameMs * repeats);
    if (position < end) return frameOf(action, position - start);
    end += 750 + seededInt(cycle, `idle-gap-${turn}`, 0, 1500);
  }
  return frameOf("idle", position + offset);
}

/** Each draw is seeded by its own label, so that it does not depend on the number of earlier draws. */
function seededInt(seed: number, label: string, min: number, max: number): number {
  return randomInt(mulberry32(fnv1a(`${seed}|${label}`)), min, max);
}

function listAnimationSequence(
  format: string,
  action: ListAction,
  profile: Partial<SpriteProfile> | null | undefined,
): ActionSequence {
  const cells = profile?.actions?.[PROFILE_ACTIONS[action]];
  if (cells?.length) return { cells, frameMs: STRIP_SEQUENCES[action].frameMs };
  return (SEQUENCES_BY_FORMAT.get(format) ?? STRIP_SEQUENCES)[action];
}

/** A stable key, so that a podium pet's animation does not jump when the ladder reloads. */
export function podiumAnimationKey(
  rank: number,
  { petId, userId, id, player, activeOmbrix }: RankedEntry,
): string {
  const { id: ombrixId, cloudPetId, rosterId, asset, name } = activeOmbrix ?? {};
  return [rank, petId, userId, id, player?.id, player?.name, ombrixId, cloudPetId, rosterId, asset, name]
    .filter((part) => part !== undefined && part !== null && part !== "")
    .join("|");
}

/** The vertical offset of the marker above the player's own pet: −1, 0 or 1 pixel. */
export function podiumBobOffset(rank: number, monotonicNow: number): number {
  return roundHalfUp(Math.sin((monotonicNow + rank * 200) / 220));
}
