import type { BattleSnapshot, BattleStats, TrainingFocus } from "../data/battle";
import { FULL_HEARTS } from "../data/pet-fields";
import { clamp, finiteOr, numberOrZero, roundHalfUp } from "../shared/numbers";
import { nonNegative } from "../shared/stored-values";
import { calculatePower } from "./power";

/** The power at which the health curve crosses the attack and defence curve. */
const REFERENCE_POWER = 50;
const GENTLE_CURVE = 0.25;
const HEALTH_CURVE = 0.65;

export interface Fitness {
  stats: BattleStats;
  /** Health grows faster with power than attack does, so damage taken is scaled up by the same factor. */
  healthDamageScale: number;
}

/** Each training type's share of all training, relative to an even third. */
export function computeTrainingFocus(snapshot: BattleSnapshot): TrainingFocus {
  const { trainingFocus } = snapshot;
  const power = nonNegative(trainingFocus?.power ?? snapshot.trainingPowerMastery);
  const shoot = nonNegative(trainingFocus?.shoot ?? snapshot.trainingShootMastery);
  const reflex = nonNegative(trainingFocus?.reflex ?? snapshot.trainingReflexMastery);

  const assigned = power + shoot + reflex;
  const total = Math.max(assigned, nonNegative(snapshot.trainingMastery));
  if (total === 0) return { power: 0, shoot: 0, reflex: 0 };

  const unassignedThird = (total - assigned) / 3;
  const focus = (own: number) => roundHalfUp((own + unassignedThird) / total - 1 / 3, 4);
  return { power: focus(power), shoot: focus(shoot), reflex: focus(reflex) };
}

export function calculateFitness(snapshot: BattleSnapshot): Fitness {
  const power = Math.max(1, finiteOr(snapshot.power, null) ?? calculatePower(snapshot).power);
  const focus = computeTrainingFocus(snapshot);
  const factors = balancedFactors(snapshot, focus);

  const gentle = REFERENCE_POWER * (power / REFERENCE_POWER) ** GENTLE_CURVE;
  const steep = REFERENCE_POWER * (power / REFERENCE_POWER) ** HEALTH_CURVE;
  const healthOn = (curve: number) => Math.max(40, roundHalfUp(90 + curve * 4.4 * factors.health));
  const health = healthOn(steep);
  const speed = Math.max(30, roundHalfUp(45 + Math.sqrt(gentle) * 6.3 * factors.speed));

  return {
    stats: {
      version: 3,
      power,
      health,
      attack: Math.max(8, roundHalfUp(18 + gentle * 0.88 * factors.attack)),
      defense: Math.max(6, roundHalfUp(14 + gentle * 0.72 * factors.defense)),
      speed,
      rhythmOpeningMs: roundHalfUp(clamp(700 - speed * 4, 220, 440)),
      rhythmRecoveryMs: roundHalfUp(clamp(1450 - speed * 6, 620, 1050)),
      focus,
      factors: {
        health: roundHalfUp(factors.health, 3),
        attack: roundHalfUp(factors.attack, 3),
        defense: roundHalfUp(factors.defense, 3),
        speed: roundHalfUp(factors.speed, 3),
      },
    },
    healthDamageScale: roundHalfUp(health / healthOn(gentle), 4),
  };
}

/** Care, weight and training trade the four stats against each other; they never raise all four. */
function balancedFactors(snapshot: BattleSnapshot, focus: TrainingFocus): BattleStats["factors"] {
  const strength = heartShare(snapshot.strength);
  const effort = heartShare(snapshot.effort);
  const bulk = bulkOf(snapshot);

  const within = (factor: number) => clamp(factor, 0.76, 1.24);
  const health = within(1 + (effort - 0.5) * 0.08 + bulk * 0.06);
  const attack = within(1 + (strength - 0.5) * 0.12 + focus.power * 0.12 + focus.shoot * 0.05);
  const defense = within(1 + (effort - 0.5) * 0.07 + bulk * 0.07 + focus.reflex * 0.03);
  const speed = within(1 - bulk * 0.1 + focus.reflex * 0.14 + focus.shoot * 0.03);

  const mean = 0.34 * health + 0.27 * attack + 0.23 * defense + 0.16 * speed;
  const balanced = (factor: number) => clamp(factor / mean, 0.78, 1.22);
  return {
    health: balanced(health),
    attack: balanced(attack),
    defense: balanced(defense),
    speed: balanced(speed),
  };
}

/** −1 for a pet far below its min weight, 1 for one far above it. */
function bulkOf({ minWeight, weight }: BattleSnapshot): number {
  const min = Math.max(1, numberOrZero(minWeight));
  return clamp((Math.max(0, finiteOr(weight, min)) - min) / Math.max(6, min * 0.5), -1, 1);
}

function heartShare(hearts: number | undefined): number {
  return clamp(numberOrZero(hearts) / FULL_HEARTS, 0, 1);
}
