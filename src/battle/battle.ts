/*
 * Holds the mutable record of a running battle and the helpers that change and report it. Events
 * enter the timeline through `pushEvent`, which numbers and stamps them from the shared clock. A
 * cancelled move starts a recovery at once, and finishing a battle cancels the loser's move before
 * the closing event is written. `battleState` can be read at any time, while `battleResult` needs
 * an outcome first.
 */
import type {
  BattleFinishReason,
  BattleRound,
  BattleSide,
  BattleTimelineEvent,
  CancelReason,
  CombatantView,
  RecoveryPhase,
  StrategicBattleResult,
} from "../data/battle";
import { roundHalfUp } from "../shared/numbers";
import type { Random } from "../shared/random";
import { type BattleCombatant, combatantView } from "./combatant";
import { consumedItemCounts } from "./items";
import type { BattleMove } from "./moves";

/** The state of a running battle. Rules change it in place; only the engine advances its clock. */
export interface Battle {
  /**
   * Besides being reported in the result, its parity decides which side gets the first quick
   * recovery.
   */
  readonly seed: number;
  /**
   * One generator serves both sides, so an extra draw anywhere shifts all later ones.
   */
  readonly random: Random;
  readonly combatants: Readonly<Record<BattleSide, BattleCombatant>>;
  elapsedMs: number;
  /** Null while the battle runs. */
  outcome: { readonly winner: BattleSide; readonly reason: BattleFinishReason } | null;
  /**
   * Append through `pushEvent`: event ids are derived from the length, so removing or inserting
   * entries would produce duplicates or gaps.
   */
  readonly timeline: BattleTimelineEvent[];
  readonly rounds: BattleRound[];
}

export interface BattleState {
  elapsedMs: number;
  finished: boolean;
  winner: BattleSide | null;
  attacker: CombatantView;
  defender: CombatantView;
  lastEvent: BattleTimelineEvent | null;
}

/** The sides alternate between a quick and a slow recovery. */
const QUICK_RECOVERY = 0.84;
/**
 * The two factors average 1, so a quick and a slow recovery from the same base together last as
 * long as two unmodified ones.
 */
const SLOW_RECOVERY = 1.16;
/**
 * Multiplies the quick or slow factor as well: 1.15 * 0.84 = 0.966, or 1.15 * 1.16 = 1.334.
 */
const CANCELLED_RECOVERY = 1.15;

/**
 * The conditional distributes over the union, so each event type keeps its own fields. A plain
 * `Omit` on the union would keep just the fields common to all of them.
 */
type WithoutStamp<Event> = Event extends unknown ? Omit<Event, "id" | "atMs"> : never;

export function otherSide(side: BattleSide): BattleSide {
  return side === "attacker" ? "defender" : "attacker";
}

export function pushEvent(battle: Battle, event: WithoutStamp<BattleTimelineEvent>): void {
  const stamp = { id: battle.timeline.length + 1, type: event.type, atMs: battle.elapsedMs };
  // The freeze is shallow: objects nested in an event, such as the combatant views of the start
  // event, are not frozen by it.
  battle.timeline.push(Object.freeze(Object.assign(stamp, event)));
}

/** The fields that identify a move, its user and its target in a timeline event. */
export function moveFields(side: BattleSide, { id, name, kind, special }: BattleMove) {
  return { side, target: otherSide(side), move: id, moveName: name, moveKind: kind, special };
}

/** Starts the recovery that follows a move and returns its timing. */
export function startRecovery(
  battle: Battle,
  combatant: BattleCombatant,
  { recoveryMultiplier }: BattleMove,
  extra = 1,
): RecoveryPhase {
  // At equal recovery counts the sides get opposite factors. With seed 1 and count 0 the sum is
  // odd, so the defender is quick and the attacker slow; at count 1 they swap.
  const favoured = (battle.seed + combatant.recoveryCount) % 2 === 0 ? "attacker" : "defender";
  const turn = combatant.side === favoured ? QUICK_RECOVERY : SLOW_RECOVERY;
  // Multipliers below 0.5 count as 0.5. A base of 1000 ms with multiplier 1 and the quick factor
  // gives 840 ms.
  const recoveryMs = roundHalfUp(
    combatant.stats.rhythmRecoveryMs * Math.max(0.5, recoveryMultiplier) * extra * turn,
  );
  // Counted after the parity is read. Cancelled moves count too, so a cancellation also uses up a
  // quick or slow turn.
  combatant.recoveryCount += 1;
  combatant.recoveryStartedAtMs = battle.elapsedMs;
  combatant.readyAtMs = battle.elapsedMs + recoveryMs;
  return { phase: "recovery", recoveryMs, readyAtMs: combatant.readyAtMs };
}

/** Cancels the combatant's pending move, if any. */
export function cancelAction(battle: Battle, combatant: BattleCombatant, reason: CancelReason): void {
  const { side, pendingAction } = combatant;
  if (!pendingAction) return;
  const { move } = pendingAction;
  // Runs before the event is pushed because the event carries the new recovery timing.
  const recovery = startRecovery(battle, combatant, move, CANCELLED_RECOVERY);
  pushEvent(battle, {
    type: "action-cancelled",
    side,
    move: move.id,
    moveName: move.name,
    reason,
    ...recovery,
  });
  // Until this is null the move could still land and the engine launches no other move for this
  // side.
  combatant.pendingAction = null;
}

export function finishBattle(battle: Battle, winner: BattleSide, reason: BattleFinishReason): void {
  const { attacker, defender } = battle.combatants;
  const loser = otherSide(winner);
  battle.outcome = { winner, reason };
  // Cancelled before the closing event, so that `battle-end` stays the last entry. A pending move
  // of the winner is left alone here.
  cancelAction(battle, battle.combatants[loser], "battle-ended");
  pushEvent(battle, {
    type: "battle-end",
    winner,
    loser,
    reason,
    attackerHealth: attacker.health,
    defenderHealth: defender.health,
  });
}

export function battleState({ elapsedMs, outcome, combatants, timeline }: Battle): BattleState {
  return {
    elapsedMs,
    finished: outcome !== null,
    winner: outcome?.winner ?? null,
    attacker: combatantView(combatants.attacker, elapsedMs),
    defender: combatantView(combatants.defender, elapsedMs),
    lastEvent: timeline.at(-1) ?? null,
  };
}

/** Returns null while the battle is running. */
export function battleResult(battle: Battle): StrategicBattleResult | null {
  const { outcome, rounds } = battle;
  if (!outcome) return null;
  const { attacker, defender } = battle.combatants;
  const hitsOf = (side: BattleSide) => rounds.filter((round) => round.side === side && round.hit).length;
  // Winning takes three hits on this scale, so the winner shows 3 even after a timeout without
  // hits, and a loser with 4 real hits shows 2.
  const threeHitScale = (side: BattleSide, hits: number) => (outcome.winner === side ? 3 : Math.min(2, hits));
  const [attackerHits, defenderHits] = [hitsOf("attacker"), hitsOf("defender")];
  return {
    version: 8,
    seed: battle.seed,
    attackerWon: outcome.winner === "attacker",
    winner: outcome.winner,
    finishReason: outcome.reason,
    durationMs: battle.elapsedMs,
    attackerHits: threeHitScale("attacker", attackerHits),
    defenderHits: threeHitScale("defender", defenderHits),
    actualAttackerHits: attackerHits,
    actualDefenderHits: defenderHits,
    attackerHealth: attacker.health,
    defenderHealth: defender.health,
    attackerMaxHealth: attacker.maxHealth,
    defenderMaxHealth: defender.maxHealth,
    stats: { attacker: attacker.stats, defender: defender.stats },
    rounds,
    timeline: battle.timeline,
    consumedItems: {
      attacker: consumedItemCounts(attacker.consumedItems),
      defender: consumedItemCounts(defender.consumedItems),
    },
  };
}
