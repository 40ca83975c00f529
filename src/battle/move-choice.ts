import type { BattleMoveKind, BattleStats } from "../data/battle";
import type { Random } from "../shared/random";
import type { BattleMove, MoveList } from "./moves";

/** What a combatant's next move depends on. */
export interface MoveChooser {
  readonly moves: MoveList;
  readonly stats: BattleStats;
  readonly health: number;
  readonly maxHealth: number;
  /** Battle clock; the special may be chosen from `specialReadyAt` on. */
  readonly elapsedMs: number;
  readonly specialReadyAt: number;
  readonly specialUses: number;
  readonly lastMoveKind: BattleMoveKind | null;
}

/**
 * Draws one random number for the special if it is ready, and one to choose between normal moves. Page and
 * server replay each other's battles, so the number of draws must not change.
 */
export function chooseBattleMove(chooser: MoveChooser, random: Random): BattleMove {
  const { moves, specialReadyAt, elapsedMs } = chooser;
  const special = moves.find((move) => move.special);
  if (special && specialReadyAt <= elapsedMs && random() < specialChance(chooser)) return special;

  const normal = moves.filter((move) => !move.special);
  return normal.length > 1 ? drawByWeight(normal, chooser, random) : (normal[0] ?? moves[0]);
}

function specialChance({ health, maxHealth, specialUses }: MoveChooser): number {
  if (health / maxHealth < 0.4) return 0.72;
  return specialUses === 0 ? 0.26 : 0.4;
}

function drawByWeight(moves: readonly BattleMove[], chooser: MoveChooser, random: Random): BattleMove {
  let rest = random() * moves.reduce((sum, move) => sum + weightOf(move, chooser), 0);
  let drawn = chooser.moves[0];
  for (const move of moves) {
    drawn = move;
    rest -= weightOf(move, chooser);
    if (rest <= 0) break;
  }
  return drawn;
}

/** Training favours the matching kind of move, and repeating the last kind is less likely. */
function weightOf({ kind }: BattleMove, { stats, lastMoveKind }: MoveChooser): number {
  const focus = kind === "projectile" ? stats.focus.shoot : stats.focus.power;
  return Math.max(0.1, (1 + focus * 0.035) * (kind === lastMoveKind ? 0.46 : 1));
}
