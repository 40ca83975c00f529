/*
 * Resolves one move that reaches its target and records the outcome. A hit chance is computed from
 * both combatants, and one draw then leads to damage, a guard or a miss. Each outcome starts the
 * actor's recovery, adds a frozen round and pushes an event that carries the recovery fields.
 * Combatants are changed in place, so values from before the hit are read before barrier and
 * health are reduced.
 */
import type { BattleDamageEvent, BattleRound, HitCollision } from "../data/battle";
import { clamp, roundHalfUp } from "../shared/numbers";
import { attributeEdge } from "./attributes";
import { type Battle, finishBattle, moveFields, otherSide, pushEvent, startRecovery } from "./battle";
import type { BattleCombatant, PendingAction } from "./combatant";
import type { BattleMove } from "./moves";

export interface ImpactOptions {
  /** Set for the impacts of an intercept, where the caller clears the pending moves and ends the battle. */
  detached?: boolean;
  /** Skips the accuracy roll. */
  forceHit?: boolean;
  /**
   * Applied before rounding and before the barrier absorbs its part.
   */
  damageMultiplier?: number;
  /**
   * Copied into the round and event of a hit or guard; a miss records null in its round.
   */
  collision?: HitCollision | null;
}

/** One move arriving at its target. */
interface Impact {
  readonly battle: Battle;
  readonly actor: BattleCombatant;
  readonly target: BattleCombatant;
  readonly move: BattleMove;
  /** The actor's attribute advantage over the target, in percentage points. */
  readonly edge: number;
  readonly collision: HitCollision | null;
}

const CRITICAL_CHANCE = 0.12;
const CRITICAL_MULTIPLIER = 1.55;
const MIN_VARIANCE = 0.82;
/**
 * A draw between 0 and 1 scales damage from 0.82 up to 1.18.
 */
const VARIANCE_SPAN = 0.36;
const GUARDED_SHARE = 0.45;

/** Rolls for a hit and, on a hit, for a critical and for damage variance. */
export function resolveImpact(
  battle: Battle,
  { side, move }: PendingAction,
  { detached = false, forceHit = false, damageMultiplier = 1, collision = null }: ImpactOptions = {},
): void {
  const actor = battle.combatants[side];
  const target = battle.combatants[otherSide(side)];
  const impact = {
    battle,
    actor,
    target,
    move,
    edge: attributeEdge(actor.snapshot, target.snapshot),
    collision,
  };
  // A detached impact leaves the pending action alone, because its caller clears it.
  if (!detached) actor.pendingAction = null;

  const chance = hitChance(impact);
  // A forced hit short-circuits before the accuracy draw, so it uses one random number fewer than
  // a rolled hit.
  if (forceHit || battle.random() < chance) dealDamage(impact, damageMultiplier);
  else if (move.kind === "physical") guard(impact);
  else miss(impact, chance);

  // The attacking side is passed on with the knockout. Detached impacts skip this even at zero
  // health.
  if (!detached && target.health === 0) finishBattle(battle, side, "knockout");
}

function hitChance({ actor, target, move, edge }: Impact): number {
  const aim = move.kind === "projectile" ? actor.stats.focus.shoot * 0.035 : 0;
  const speed = (actor.stats.speed - target.stats.speed) * 0.001;
  // An edge of 25 adds 0.1 and a speed lead of 10 adds 0.01. The upper bound leaves an unforced
  // move at least a 1% chance to fail.
  return clamp(move.accuracy + speed + edge / 250 + aim, 0.7, 0.99);
}

function dealDamage(impact: Impact, damageMultiplier: number): void {
  const { battle, actor, target, move, edge } = impact;
  // The critical is drawn before the variance; swapping them would change the outcome for the same
  // sequence of draws.
  const critical = battle.random() < CRITICAL_CHANCE;
  const variance = MIN_VARIANCE + battle.random() * VARIANCE_SPAN;
  // With attack 100, power 50 and defense 150 the first four factors give 100 * 0.5 * 1.8 * 0.5 =
  // 45. The edge factor stops growing at an edge of 32 and stops shrinking at -25.
  const strength =
    actor.stats.attack *
    (move.power / 100) *
    1.8 *
    (150 / (150 + target.stats.defense)) *
    target.healthDamageScale *
    clamp(1 + edge / 100, 0.75, 1.32) *
    variance *
    (critical ? CRITICAL_MULTIPLIER : 1) *
    damageMultiplier;

  // Even the weakest hit deals 1, to the barrier if there is one.
  const dealt = Math.max(1, roundHalfUp(strength));
  const { barrier: barrierBefore, health: healthBefore } = target;
  // The barrier takes its part first: 45 dealt against a barrier of 30 leaves 15 for health.
  const absorbed = Math.min(barrierBefore, dealt);
  const damage = dealt - absorbed;
  target.barrier -= absorbed;
  // Health stops at zero, but the reported damage is not cut: 15 damage to a target with 10 health
  // is still reported as 15.
  target.health = Math.max(0, healthBefore - damage);
  reportHit(impact, { damage, absorbed, barrierBefore, healthBefore, critical });
}

/** A strike that fails its accuracy roll is guarded: it counts as a hit without damage. */
function guard(impact: Impact): void {
  const { actor, target, move } = impact;
  // The guarded amount is only reported and changes neither barrier nor health. Attack 100 with
  // power 50 gives 22.5, rounded to 23.
  reportHit(impact, {
    damage: 0,
    absorbed: 0,
    guarded: true,
    guardedAmount: Math.max(1, roundHalfUp(((actor.stats.attack * move.power) / 100) * GUARDED_SHARE)),
    barrierBefore: target.barrier,
    healthBefore: target.health,
    critical: false,
  });
}

function miss({ battle, actor, target, move }: Impact, chance: number): void {
  const recovery = startRecovery(battle, actor, move);
  const round = { hit: false, damage: 0, critical: false, collision: null };
  battle.rounds.push(roundOf(battle, actor, target, move, round));
  pushEvent(battle, {
    type: "miss",
    ...moveFields(actor.side, move),
    hitChance: roundHalfUp(chance, 3),
    ...recovery,
  });
}

type HitReport = Pick<
  BattleDamageEvent,
  "damage" | "absorbed" | "guarded" | "guardedAmount" | "barrierBefore" | "healthBefore" | "critical"
>;

function reportHit({ battle, actor, target, move, collision }: Impact, report: HitReport): void {
  const recovery = startRecovery(battle, actor, move);
  const { damage, critical, guarded } = report;
  // The guarded key is present only for a guard, and the damage excludes what the barrier
  // absorbed.
  const round = { hit: true, damage, critical, collision, ...(guarded && { guarded }) };
  battle.rounds.push(roundOf(battle, actor, target, move, round));
  pushEvent(battle, {
    type: "damage",
    ...moveFields(actor.side, move),
    ...report,
    barrier: target.barrier,
    health: target.health,
    maxHealth: target.maxHealth,
    collision,
    ...recovery,
  });
}

function roundOf(
  { elapsedMs }: Battle,
  actor: BattleCombatant,
  target: BattleCombatant,
  { id, name, kind, special }: BattleMove,
  outcome: Pick<BattleRound, "hit" | "damage" | "critical" | "collision" | "guarded">,
): BattleRound {
  return Object.freeze({
    atMs: elapsedMs,
    side: actor.side,
    attacker: actor.name,
    defender: target.name,
    move: id,
    moveName: name,
    moveKind: kind,
    special,
    ...outcome,
  });
}
