/*
 * Builds the mutable record of one side from its snapshot and derives the view shown to the
 * outside. The battle rules change health, items and timestamps in place. The rhythm is not stored
 * but computed from those timestamps and the pending move whenever a view is made.
 */
import type { BattleMoveKind, BattleRhythm, BattleSide, BattleSnapshot, CombatantView } from "../data/battle";
import { clamp, roundHalfUp } from "../shared/numbers";
import type { BattleMove, MoveList } from "./moves";
import { calculateFitness, type Fitness } from "./stats";

/** A move that has been launched but has not landed. */
export interface PendingAction {
  readonly side: BattleSide;
  readonly move: BattleMove;
  readonly launchedAt: number;
  readonly impactAt: number;
}

/** One side of a running battle; times are on the battle's clock. */
export interface BattleCombatant extends Fitness {
  readonly side: BattleSide;
  readonly snapshot: BattleSnapshot;
  readonly name: string;
  readonly maxHealth: number;
  readonly moves: MoveList;
  health: number;
  /** Absorbs damage before health does. */
  barrier: number;
  items: string[];
  consumedItems: string[];
  /**
   * Earliest time of the next launch, which must also wait until no move is pending.
   */
  readyAtMs: number;
  recoveryStartedAtMs: number;
  recoveryCount: number;
  itemReadyAt: number;
  /**
   * Set when a special is launched, not when it lands.
   */
  specialReadyAt: number;
  specialUses: number;
  lastMoveKind: BattleMoveKind | null;
  pendingAction: PendingAction | null;
  /** Battle time of the last launch. */
  elapsedMs: number;
}

const DEFAULT_NAMES: Record<BattleSide, string> = { attacker: "Attacker", defender: "Defender" };

/**
 * `getBattleMoves` is called as a bare function, so an implementation cannot rely on `this`.
 */
export function createCombatant(
  side: BattleSide,
  snapshot: BattleSnapshot,
  getBattleMoves: (snapshot: BattleSnapshot) => MoveList,
): BattleCombatant {
  const { stats, healthDamageScale } = calculateFitness(snapshot);
  // Items are copied so that using them up leaves the snapshot's list intact. The opening wait is
  // set up as a recovery that began at 0.
  return {
    side,
    snapshot,
    name: snapshot.name || DEFAULT_NAMES[side],
    stats,
    healthDamageScale,
    maxHealth: stats.health,
    moves: getBattleMoves(snapshot),
    health: stats.health,
    barrier: 0,
    items: [...(snapshot.items ?? [])],
    consumedItems: [],
    readyAtMs: stats.rhythmOpeningMs,
    recoveryStartedAtMs: 0,
    recoveryCount: 0,
    itemReadyAt: 0,
    specialReadyAt: 0,
    specialUses: 0,
    lastMoveKind: null,
    pendingAction: null,
    elapsedMs: 0,
  };
}

export function combatantView(combatant: BattleCombatant, atMs: number): CombatantView {
  const { side, name, health, maxHealth, barrier, stats, items, pendingAction } = combatant;
  return {
    side,
    name,
    health,
    maxHealth,
    barrier,
    rhythm: rhythmAt(combatant, atMs),
    stats,
    plugins: [],
    items: [...items],
    pendingMove: pendingAction?.move.id ?? null,
  };
}

function rhythmAt(
  { pendingAction, readyAtMs, recoveryStartedAtMs }: BattleCombatant,
  atMs: number,
): BattleRhythm {
  // Checked first because `readyAtMs` still belongs to the previous recovery during a windup and
  // usually lies in the past.
  if (pendingAction) {
    const { launchedAt, impactAt } = pendingAction;
    return { phase: "windup", progress: progressBetween(atMs, launchedAt, impactAt), readyAtMs };
  }
  // Inclusive, like the engine's launch check, so "ready" is shown from the moment a launch is
  // allowed.
  if (atMs >= readyAtMs) return { phase: "ready", progress: 1, readyAtMs };
  return { phase: "recovery", progress: progressBetween(atMs, recoveryStartedAtMs, readyAtMs), readyAtMs };
}

function progressBetween(atMs: number, from: number, to: number): number {
  // A window from 360 to 760 ms gives 0.35 at 500 ms. The minimum length of 1 avoids dividing by
  // zero when both ends coincide.
  return roundHalfUp(clamp((atMs - from) / Math.max(1, to - from), 0, 1), 3);
}
