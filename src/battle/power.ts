/*
 * Computes battle power as base power plus a bonus, together with the figures behind it. An active
 * battle form short-circuits the calculation with its own bonus. Otherwise eight weighted
 * components add up to a score from 0 to 100, which decides how much of the gap between base power
 * and the stage's normal target is earned. A high score also opens a second gap, up to the mastery
 * target, and sickness and injuries shrink both parts. The functions read the state without
 * changing it, and missing fields count as zero or as absent.
 */
import type { ActiveBattleForm } from "../data/battle";
import { isCrossoverDevicePet, usesDailyRollFields } from "../data/device-lines";
import { FULL_HEARTS } from "../data/pet-fields";
import { clamp, finiteOr, roundHalfUp, toInteger } from "../shared/numbers";
import { nonNegative } from "../shared/stored-values";

const POWER_BREAKDOWN_VERSION = 1;
const LAST_STAGE = 10;

/** The power expected of a stage; each further stage adds 80. */
const STAGE_POWER = [0, 5, 10, 25, 50, 85, 125, 170, 220, 280, 350];
const FURTHER_STAGE_POWER = 80;

/** The max score of each component; they sum to 100. */
const SCORE_WEIGHTS = {
  training: 40,
  effort: 15,
  strength: 10,
  battle: 10,
  fitness: 10,
  condition: 8,
  care: 5,
  hunger: 2,
};

export const FULL_TRAINING_MASTERY = 64;
const TRAININGS_PER_EFFORT = 4;
const FULL_STAGE_BATTLES = 20;
const TOP_ROLL_LEVEL = 10;
export const FULL_KELSITE_POINTS = 472;

/** The development score above which training and wins earn the mastery bonus. */
const MASTERY_SCORE = 85;
const MASTERY_WINS = 12;

export type PowerComponents = Record<keyof typeof SCORE_WEIGHTS, number>;

type PowerCounter =
  | "basePower"
  | "stage"
  | "trainingMastery"
  | "trainingCount"
  | "effort"
  | "_effortTrainingCounter"
  | "strength"
  | "hunger"
  | "conditionHearts"
  | "careScore"
  | "stageBattles"
  | "stageWins"
  | "weight"
  | "minWeight"
  | "injuryCount"
  | "gilovLevel"
  | "zurgoKelsitePoints";

type BonusForm = Partial<ActiveBattleForm> | null;

/** The inputs to battle power; satisfied by a pet, a save record and a battle snapshot. */
export interface PowerState extends Partial<Record<PowerCounter, number | null>> {
  isSick?: boolean;
  zurgoTraitActive?: boolean;
  wendalActiveBattleForm?: BonusForm;
  battleForm?: BonusForm;
  rosterSettings?: { deviceType?: string } | null;
  deviceType?: string | null;
  rosterId?: string | null;
}

export interface PowerResult {
  version: number;
  /**
   * Equals the base power plus the total bonus.
   */
  power: number;
  basePower: number;
  developmentBonus: number;
  masteryBonus: number;
  totalBonus: number;
  /** 0 to 100; a battle form has none. */
  developmentScore: number | null;
  /** Scales the bonus down for sickness and injuries. */
  temporaryMultiplier: number;
  fusion: boolean;
  /**
   * Absent for a battle form, whose bonus does not depend on the stage.
   */
  targets?: {
    currentStage: number;
    nextStage: number;
    secondStage: number;
    normal: number;
    mastery: number;
  };
  components: Partial<PowerComponents>;
}

/** The species' base power plus the bonus earned by care, training and battles in the current stage. */
export function calculatePower(state: PowerState): PowerResult {
  const basePower = nonNegative(state.basePower);
  const formBonus = formDevelopmentBonus(state);
  // Returning here means stage, care, sickness and injuries have no influence on a battle form.
  if (formBonus !== null) return formPower(basePower, formBonus);

  const stage = clamp(toInteger(state.stage), 0, LAST_STAGE);
  const [current, next, second] = [stagePower(stage), stagePower(stage + 1), stagePower(stage + 2)];
  // A species below the next stage's power aims for that power; one already there still gets a
  // quarter of the step, at least 2. At stage 3, base 30 aims for 50 and base 60 for 66.25.
  const normal = basePower < next ? next : basePower + Math.max(2, (next - current) * 0.25);
  // At least 3 above the normal target, so there is a mastery gap even when the base power has
  // outgrown the second stage ahead.
  const mastery = Math.max(second, normal + Math.max(3, (second - next) * 0.25));

  const components = powerComponents(state);
  const score = clamp(
    Object.values(components).reduce((sum, part) => sum + part, 0),
    0,
    100,
  );
  const condition = conditionFactor(state);
  // Squaring rewards a complete upbringing: a score of 50 earns a quarter of the gap, not half.
  const developmentBonus = Math.max(0, normal - basePower) * (score / 100) ** 2 * condition;
  const masteryBonus = Math.max(0, mastery - normal) * masteryShare(state, score) * condition;
  // Rounds the sum once, so the two rounded parts in the result may not add up to it: 4.4 + 3.4
  // gives 8, though the parts show 4 and 3.
  const totalBonus = roundHalfUp(developmentBonus + masteryBonus);

  return {
    version: POWER_BREAKDOWN_VERSION,
    power: basePower + totalBonus,
    basePower,
    developmentBonus: roundHalfUp(developmentBonus),
    masteryBonus: roundHalfUp(masteryBonus),
    totalBonus,
    developmentScore: roundHalfUp(score, 1),
    temporaryMultiplier: condition,
    fusion: false,
    targets: {
      currentStage: current,
      nextStage: next,
      secondStage: second,
      normal: roundHalfUp(normal, 1),
      mastery: roundHalfUp(mastery, 1),
    },
    components: rounded(components),
  };
}

function formPower(basePower: number, bonus: number): PowerResult {
  return {
    version: POWER_BREAKDOWN_VERSION,
    power: basePower + bonus,
    basePower,
    developmentBonus: bonus,
    masteryBonus: 0,
    totalBonus: bonus,
    developmentScore: null,
    temporaryMultiplier: 1,
    fusion: true,
    components: {},
  };
}

/** A battle form's bonus, which replaces the pet's own; null without a form. */
function formDevelopmentBonus({ wendalActiveBattleForm, battleForm }: PowerState): number | null {
  // The pet's active form comes first and the snapshot's form second. A bonus of 0 still counts as
  // a form, which is why absence is null.
  const bonus = finiteOr(wendalActiveBattleForm?.developmentBonus ?? battleForm?.developmentBonus, null);
  return bonus === null ? null : roundHalfUp(Math.max(0, bonus));
}

function stagePower(stage: number): number {
  // The table ends at stage 10, but the targets look two stages ahead: stage 12 gives 350 + 2 × 80
  // = 510. The recursion ends at once, as stage 10 is in the table.
  return STAGE_POWER[stage] ?? stagePower(LAST_STAGE) + (stage - LAST_STAGE) * FURTHER_STAGE_POWER;
}

function powerComponents(state: PowerState): PowerComponents {
  // Capped at 3, so partial progress adds at most three quarters of a heart. Effort 2 with a
  // counter of 2 counts as 2.5.
  const trainings = clamp(nonNegative(state._effortTrainingCounter), 0, TRAININGS_PER_EFFORT - 1);
  const effort = nonNegative(state.effort) + trainings / TRAININGS_PER_EFFORT;
  // Each component is its weight times a share from 0 to 1. For battles the larger of the two
  // shares counts, so a device level never adds to battles fought.
  return {
    training: SCORE_WEIGHTS.training * share(trainingMasteryOf(state), FULL_TRAINING_MASTERY),
    effort: SCORE_WEIGHTS.effort * share(effort, FULL_HEARTS),
    strength: SCORE_WEIGHTS.strength * share(state.strength, FULL_HEARTS),
    battle: SCORE_WEIGHTS.battle * Math.max(battleActivity(state), deviceLevelShare(state)),
    fitness: SCORE_WEIGHTS.fitness * weightFitness(state),
    condition: SCORE_WEIGHTS.condition * share(state.conditionHearts, FULL_HEARTS),
    care: SCORE_WEIGHTS.care * share(state.careScore, 100),
    hunger: SCORE_WEIGHTS.hunger * share(state.hunger, FULL_HEARTS),
  };
}

/** Old saves have only a training count. */
function trainingMasteryOf({ trainingMastery, trainingCount }: PowerState): number {
  // Null marks a missing value, so a recorded mastery of 0 is kept and does not fall back to the
  // count.
  const mastery = finiteOr(trainingMastery, null);
  if (mastery !== null) return Math.max(0, toInteger(mastery));
  // The cap fills the training component but leaves nothing above the threshold for the mastery
  // bonus.
  return clamp(toInteger(trainingCount), 0, FULL_TRAINING_MASTERY);
}

function battleActivity(state: PowerState): number {
  const battles = nonNegative(state.stageBattles);
  // Avoids dividing by zero below.
  if (battles === 0) return 0;
  // Wins are limited to the number of battles, which keeps the ratio at 1 or less in inconsistent
  // records.
  const winRatio = Math.min(battles, nonNegative(state.stageWins)) / battles;
  // A win ratio up to 0.4 gives 60 percent of the credit, and 0.8 or more gives all of it. Ten
  // battles with six wins score 0.5 × 0.8 = 0.4.
  return share(battles, FULL_STAGE_BATTLES) * (0.6 + 0.4 * clamp((winRatio - 0.4) / 0.4, 0, 1));
}

/** On device lines with levels, a high level substitutes for battles. */
function deviceLevelShare(state: PowerState): number {
  const device = { rosterSettings: state.rosterSettings, rosterId: state.deviceType || state.rosterId };
  // Level 1 is the starting point and gives nothing; level 10 gives the full share.
  if (usesDailyRollFields(device)) return share(nonNegative(state.gilovLevel) - 1, TOP_ROLL_LEVEL - 1);
  if (isCrossoverDevicePet(device)) {
    return state.zurgoTraitActive ? 1 : share(state.zurgoKelsitePoints, FULL_KELSITE_POINTS);
  }
  return 0;
}

/** 1 from the min weight to 10 above it; falls twice as fast when underweight as when overweight. */
function weightFitness({ minWeight, weight }: PowerState): number {
  const [min, current] = [finiteOr(minWeight, null), finiteOr(weight, null)];
  // Without both weights the fitness can't be judged and scores nothing.
  if (min === null || current === null) return 0;
  const low = Math.max(0, min);
  const high = low + 10;
  // Being 5 below the minimum gives 0.5, while 5 above the upper limit gives 0.75.
  if (current < low) return clamp(1 - (low - current) / 10, 0, 1);
  return clamp(1 - (current - high) / 20, 0, 1);
}

function conditionFactor({ isSick, injuryCount }: PowerState): number {
  // Several injuries weigh no more than one. Sick and injured together give 0.8 × 0.85 = 0.68.
  return roundHalfUp((isSick ? 0.8 : 1) * (nonNegative(injuryCount) > 0 ? 0.85 : 1), 2);
}

/** The earned share of the mastery bonus, which needs a high score, long training and many wins together. */
function masteryShare(state: PowerState, score: number): number {
  // Zero up to a score of 85, a quarter at 92.5 and 1 at 100.
  const gate = clamp((score - MASTERY_SCORE) / (100 - MASTERY_SCORE), 0, 1) ** 2;
  const trainings = Math.max(0, trainingMasteryOf(state) - FULL_TRAINING_MASTERY);
  // Taking the smaller count ignores wins without matching battles, so a trait that replaces
  // battles earns no mastery.
  const wins = Math.max(
    0,
    Math.min(nonNegative(state.stageBattles), nonNegative(state.stageWins)) - MASTERY_WINS,
  );
  // Each factor nears 1 without reaching it, passing one half at 96 extra trainings or 36 extra
  // wins. Because they are multiplied, a zero in one cancels the whole bonus.
  return gate * (trainings / (trainings + 96)) * (wins / (wins + 36));
}

function rounded(components: PowerComponents): Partial<PowerComponents> {
  // Rounds for display after the score has been summed from the exact parts.
  return Object.fromEntries(Object.entries(components).map(([name, part]) => [name, roundHalfUp(part, 1)]));
}

function share(value: number | null | undefined, full: number): number {
  // Anything beyond full earns no more, and callers pass a positive full value.
  return clamp(nonNegative(value) / full, 0, 1);
}
