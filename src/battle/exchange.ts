import type { BattleSide, CollisionOutcome } from "../data/battle";
import { roundHalfUp } from "../shared/numbers";
import { type Battle, cancelAction, finishBattle, otherSide, pushEvent } from "./battle";
import type { PendingAction } from "./combatant";
import { resolveImpact } from "./impact";

/** Moves that land within this window of each other collide. */
const SIMULTANEITY_MS = 100;
/** From this ratio of clash powers on, the stronger move breaks the weaker one. */
const BREAK_RATIO = 1.42;
const BREAK_DAMAGE = 0.74;

/** Resolves the moves that are due, at most one exchange per step. */
export function resolvePendingActions(battle: Battle): void {
  const attack = battle.combatants.attacker.pendingAction;
  const defence = battle.combatants.defender.pendingAction;
  if (attack && defence && Math.abs(attack.impactAt - defence.impactAt) <= SIMULTANEITY_MS) {
    const meetAt = Math.min(attack.impactAt, defence.impactAt);
    if (battle.elapsedMs >= meetAt) resolveSimultaneousActions(battle, attack, defence);
    return;
  }
  const first = attack && defence ? earlier(attack, defence) : (attack ?? defence);
  if (first && battle.elapsedMs >= first.impactAt) resolveImpact(battle, first);
}

function earlier(a: PendingAction, b: PendingAction): PendingAction {
  return a.impactAt < b.impactAt ? a : b;
}

interface Exchange {
  readonly battle: Battle;
  readonly attack: PendingAction;
  readonly defence: PendingAction;
  /** Clash power of the attacker's move against the defender's. */
  readonly ratio: number;
}

function resolveSimultaneousActions(battle: Battle, attack: PendingAction, defence: PendingAction): void {
  const ratio = clashPower(battle, attack) / Math.max(1, clashPower(battle, defence));
  const exchange = { battle, attack, defence, ratio };
  const [strike, shot] = attack.move.kind === "physical" ? [attack, defence] : [defence, attack];
  if (strike.move.kind === shot.move.kind) resolveCollision(exchange);
  else if (shot.move.special) resolveProjectileOverpower(exchange, strike, shot);
  else resolveNormalProjectileIntercept(exchange, strike, shot);
}

/** A special shot beats every strike. */
function resolveProjectileOverpower(exchange: Exchange, strike: PendingAction, shot: PendingAction): void {
  const { battle } = exchange;
  pushCollision(exchange, "overpower", shot.side);
  cancelAction(battle, battle.combatants[strike.side], "projectile-overpower");
  resolveImpact(battle, shot, { forceHit: true, collision: "overpower" });
}

/** A normal shot always hits the striker; a stronger strike still goes through. */
function resolveNormalProjectileIntercept(
  exchange: Exchange,
  strike: PendingAction,
  shot: PendingAction,
): void {
  const { battle } = exchange;
  const goesThrough = clashPower(battle, strike) > clashPower(battle, shot);
  const striker = battle.combatants[strike.side];
  const shooter = battle.combatants[shot.side];
  pushCollision(exchange, "intercept", goesThrough ? strike.side : shot.side);
  resolveImpact(battle, shot, { detached: true, forceHit: true, collision: "projectile-intercept" });
  shooter.pendingAction = null;
  if (goesThrough && striker.health > 0) {
    resolveImpact(battle, strike, { detached: true, collision: "physical-through" });
    striker.pendingAction = null;
  } else {
    cancelAction(battle, striker, "projectile-intercept");
  }
  resolveDoubleKnockout(battle);
}

/** Two strikes or two shots: one breaks the other, or they clash and the stronger lands. */
function resolveCollision(exchange: Exchange): void {
  const { battle, attack, defence, ratio } = exchange;
  const breaks = ratio >= BREAK_RATIO || ratio <= 1 / BREAK_RATIO;
  const outcome = breaks ? "break" : "clash";
  const winner = ratio === 1 ? fasterSide(battle) : ratio > 1 ? "attacker" : "defender";
  const large =
    (attack.move.kind === "physical" && defence.move.kind === "physical") ||
    (attack.move.special && defence.move.special);

  pushCollision(exchange, outcome, winner, large);
  cancelAction(battle, battle.combatants[otherSide(winner)], `collision-${outcome}`);
  resolveImpact(battle, winner === "attacker" ? attack : defence, {
    forceHit: true,
    damageMultiplier: breaks ? BREAK_DAMAGE : 1,
    collision: outcome,
  });
}

/** Uses a random draw only if both speeds are equal. */
function fasterSide({ combatants: { attacker, defender }, random }: Battle): BattleSide {
  const lead = attacker.stats.speed - defender.stats.speed;
  return (lead === 0 ? random() < 0.5 : lead > 0) ? "attacker" : "defender";
}

/** Also handles a single knockout; uses a random draw only if both sides are down. */
function resolveDoubleKnockout(battle: Battle): void {
  const { attacker, defender } = battle.combatants;
  if (attacker.health > 0 && defender.health > 0) return;
  const lead = attacker.health - defender.health;
  const attackerWins = lead === 0 ? battle.random() < 0.5 : lead > 0;
  finishBattle(battle, attackerWins ? "attacker" : "defender", "double-knockout");
}

function clashPower(battle: Battle, { side, move }: PendingAction): number {
  return battle.combatants[side].stats.attack * move.power * move.clashPower;
}

function pushCollision(
  { battle, attack, defence, ratio }: Exchange,
  outcome: CollisionOutcome,
  winner: BattleSide,
  large = false,
): void {
  pushEvent(battle, {
    type: "collision",
    outcome,
    winner,
    attackerMove: attack.move.id,
    attackerMoveName: attack.move.name,
    attackerMoveKind: attack.move.kind,
    attackerSpecial: attack.move.special,
    defenderMove: defence.move.id,
    defenderMoveName: defence.move.name,
    defenderMoveKind: defence.move.kind,
    defenderSpecial: defence.move.special,
    large,
    impactRatio: roundHalfUp(ratio, 2),
  });
}
