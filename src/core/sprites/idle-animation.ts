import type { RankedEntry } from "../../data/online-battles";
import type { SpriteProfile } from "../../data/sprites";
import { roundHalfUp } from "../../shared/numbers";
import { drawWhole, fnv1a, mulberry32 } from "../../shared/random";

/** What creatures in lists do; "idle" between all others. */
type ListAction = "idle" | "step" | "happy" | "attack" | "power" | "taunt";

interface ActionSequence {
  readonly cells: readonly number[];
  /** Milliseconds of one cell. */
  readonly pace: number;
}
type ActionSequences = Readonly<Record<ListAction, ActionSequence>>;

const sequence = (pace: number, ...cells: number[]): ActionSequence => ({ cells, pace });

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

/** The action of a profile that shows each of them; its cells keep the pace of a plain strip. */
const PROFILE_ACTIONS: Readonly<Record<ListAction, string>> = {
  idle: "walking",
  step: "walking",
  happy: "happy",
  attack: "attack",
  power: "training",
  taunt: "angry",
};

/** Attacks come twice as often as any other. */
const DRAWN_ACTIONS: readonly ListAction[] = ["happy", "attack", "power", "taunt", "step", "attack"];

const CYCLE_MS = 7600;
const CYCLE_JITTER_MS = 2600;
const SHORTEST_ACTION_MS = 360;

export interface IdleAnimationOptions {
  /** Place in the list. */
  rank: number;
  /** Whatever tells this creature from the others. */
  animationKey: string;
  /** Milliseconds of any clock that goes on steadily. */
  now: number;
  spriteProfile?: Partial<SpriteProfile> | null;
}

export interface IdleFrame {
  action: ListAction;
  /** The sheet's cell. */
  frameIndex: number;
}

/**
 * Animates a creature in a list without any state: each goes through cycles of its own length, in which it idles and
 * now and then does something, all of it drawn from its key.
 */
export function idleAnimationFrame(format: string, options: IdleAnimationOptions): IdleFrame {
  const { rank, animationKey, now, spriteProfile } = options;
  const identity = `${format}|${rank}|${animationKey}`;
  const seed = fnv1a(identity);
  const cycleMs = CYCLE_MS + drawFor(seed, "cycle", 0, CYCLE_JITTER_MS);
  const offset = drawFor(seed, "offset", 0, cycleMs - 1);
  const time = Math.max(0, now + offset);
  const position = time % cycleMs;
  const cycle = fnv1a(`${identity}|cycle:${Math.floor(time / cycleMs)}`);

  const frameOf = (action: ListAction, elapsed: number): IdleFrame => {
    const { cells, pace } = sequenceOf(format, action, spriteProfile);
    return { action, frameIndex: cells[Math.floor(elapsed / pace) % cells.length] ?? 0 };
  };

  let end = 600 + drawFor(cycle, "opening-idle", 0, 1200);
  const actions = 2 + drawFor(cycle, "action-count", 0, 1);
  for (let turn = 0; turn < actions && position >= end; turn += 1) {
    const start = end;
    const action = DRAWN_ACTIONS[drawFor(cycle, `action-${turn}`, 0, DRAWN_ACTIONS.length - 1)] ?? "idle";
    const { cells, pace } = sequenceOf(format, action, spriteProfile);
    const repeats = action === "attack" ? 1 + drawFor(cycle, `attack-loop-${turn}`, 0, 1) : 1;
    end += Math.max(SHORTEST_ACTION_MS, cells.length * pace * repeats);
    if (position < end) return frameOf(action, position - start);
    end += 750 + drawFor(cycle, `idle-gap-${turn}`, 0, 1500);
  }
  return frameOf("idle", position + offset);
}

/** Every decision has its own label, so that none depends on how many came before. */
function drawFor(seed: number, label: string, least: number, most: number): number {
  return drawWhole(mulberry32(fnv1a(`${seed}|${label}`)), least, most);
}

function sequenceOf(
  format: string,
  action: ListAction,
  profile: Partial<SpriteProfile> | null | undefined,
): ActionSequence {
  const cells = profile?.actions?.[PROFILE_ACTIONS[action]];
  if (cells?.length) return { cells, pace: STRIP_SEQUENCES[action].pace };
  return (SEQUENCES_BY_FORMAT.get(format) ?? STRIP_SEQUENCES)[action];
}

/** Keeps a creature on the podium in its own time while the ladder is loaded anew. */
export function podiumAnimationKey(
  rank: number,
  { petId, userId, id, player, activeOmbrix }: RankedEntry,
): string {
  const { id: omId, cloudPetId, rosterId, asset, name } = activeOmbrix ?? {};
  return [rank, petId, userId, id, player?.id, player?.name, omId, cloudPetId, rosterId, asset, name]
    .filter((part) => part !== undefined && part !== null && part !== "")
    .join("|");
}

/** How far the marker above the player's own creature has risen or sunk: −1, 0 or 1 pixel. */
export function podiumBobOffset(rank: number, now: number): number {
  return roundHalfUp(Math.sin((now + rank * 200) / 220));
}
