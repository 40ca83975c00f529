import { hasActivityEnergy } from "../../core/care/activity-energy";
import { canBeHealed, refusesMeat } from "../../core/care/care";
import { isNaturalSleepTime, isRested, sleepPhaseOf } from "../../core/sleep/sleep";
import type { VPet } from "../../core/vpet";
import { FULL_HEARTS } from "../../data/pet-fields";
import type { TutorialStep } from "../../data/tutorial";
import type { MenuIconName } from "../../render/widgets/care-bar";

export type GuideTarget =
  | "pet"
  | `icon:${MenuIconName}`
  | "menu:FOOD_MEAT"
  | "menu:ACTIVITY_PLAY"
  | "menu:ACTIVITY_TRAIN"
  | "menu:TRAINING_MODE"
  | "menu:TRAINING_DIFFICULTY"
  | "menu:SLEEP_ACTION";

export interface Guide {
  readonly stepId: TutorialStep;
  readonly message: string;
  readonly target: GuideTarget;
  /** The presses that count as pressing the target. A trailing "*" matches any ending. */
  readonly targetKeys: readonly string[];
  /** When pressing the target completes the step. Otherwise a signal from the pet does. */
  readonly completeOnTarget?: "always" | "replay";
}

function guide(stepId: TutorialStep, target: GuideTarget, message: string, more?: Partial<Guide>): Guide {
  return { stepId, target, message, targetKeys: [target], ...more };
}

const ALWAYS = { completeOnTarget: "always" } as const;
const IN_REPLAY = { completeOnTarget: "replay" } as const;

export const GUIDES = {
  status: guide("check-status", "pet", "THIS IS YOUR PARTNER. TAP IT TO CHECK STATUS.", {
    ...ALWAYS,
    // The keys reach the status through its icon.
    targetKeys: ["pet", "icon:status"],
  }),
  food: guide("feed-meat", "icon:food", "GIVE FOOD TO YOUR OMBRIX."),
  meat: guide("feed-meat", "menu:FOOD_MEAT", "MEAT RESTORES HUNGER. GIVE IT SOME MEAT.", IN_REPLAY),
  playIcon: guide("complete-play", "icon:training", "WHILE IT IS YOUNG, PLAY WITH YOUR OMBRIX."),
  play: guide("complete-play", "menu:ACTIVITY_PLAY", "CHOOSE PLAY AND COMPLETE THE ACTIVITY.", IN_REPLAY),
  trainIcon: guide("complete-training", "icon:training", "YOUR OMBRIX CAN TRAIN NOW. TAKE IT TO TRAINING."),
  train: guide("complete-training", "menu:ACTIVITY_TRAIN", "CHOOSE TRAIN."),
  mode: guide("complete-training", "menu:TRAINING_MODE", "CHOOSE A TRAINING MODE.", {
    targetKeys: ["menu:TRAINING_*"],
  }),
  difficulty: guide(
    "complete-training",
    "menu:TRAINING_DIFFICULTY",
    "CHOOSE A DIFFICULTY AND COMPLETE THE TRAINING.",
    { ...IN_REPLAY, targetKeys: ["menu:TRAINING_DIFFICULTY_*"] },
  ),
  heal: guide("heal-care", "icon:heal", "YOUR OMBRIX NEEDS CARE. USE HEAL.", IN_REPLAY),
  clean: guide("clean-care", "icon:clean", "KEEP THE AREA CLEAN. REMOVE THE POOP.", IN_REPLAY),
  call: guide("answer-call", "icon:call", "YOUR OMBRIX IS CALLING. CHECK WHAT IT NEEDS.", ALWAYS),
  sleepIcon: guide("start-sleep", "icon:sleep", "IT IS TIME TO REST. OPEN SLEEP."),
  sleep: guide("start-sleep", "menu:SLEEP_ACTION", "PRESS SLEEP WHEN YOU ARE READY.", {
    ...IN_REPLAY,
    targetKeys: ["menu:B"],
  }),
  battle: guide(
    "open-battle",
    "icon:battle",
    "YOUR OMBRIX IS READY TO BATTLE. OPEN THE BATTLE MENU.",
    ALWAYS,
  ),
} as const;

const TRAINING_STAGE = 2;
const BATTLE_STAGE = 3;

type Steps = readonly string[];

/** A guide blocks all other taps, so each one is due only while following it would work. */
export function dueGuide(pet: VPet, done: Steps, isCompleted: boolean): Guide | null {
  if (pet.stage < 1 || pet.isDead || pet.isPaused || pet.isEvolving || pet.battleScript) return null;
  // Let the player watch the result of the previous step.
  if (pet.currentAction === "EATING" || pet.isCleaning || pet.transitionTarget) return null;
  const firstStep = isCompleted ? null : firstStepsGuide(pet, done);
  const care = careGuide(pet, done);
  // A newly hatched pet calls at once, for the meal and the game that the first steps lead to anyway.
  if (care && !(care === GUIDES.call && firstStep)) return care;
  const canBattle = pet.stage >= BATTLE_STAGE && pet.screen === "GAME" && !done.includes("open-battle");
  const next = firstStep ?? (canBattle ? GUIDES.battle : null);
  // Every other activity would wake the pet, which is bad for it at night.
  return next === GUIDES.status || sleepPhaseOf(pet) === "awake" ? next : null;
}

function careGuide(pet: VPet, done: Steps): Guide | null {
  const teachesSleep = !done.includes("start-sleep") && sleepPhaseOf(pet) === "awake";
  if (pet.screen === "SLEEP_MENU") {
    return teachesSleep && (isNaturalSleepTime(pet) || !isRested(pet)) ? GUIDES.sleep : null;
  }
  if (pet.screen !== "GAME") return null;
  const isUnwell = pet.isSick || pet.conditionHearts < FULL_HEARTS;
  if (!done.includes("heal-care") && isUnwell && canBeHealed(pet)) return GUIDES.heal;
  if (!done.includes("clean-care") && pet.poopCount > 0) return GUIDES.clean;
  if (!done.includes("answer-call") && pet.isCalling) return GUIDES.call;
  // A pet that was woken at night stays up for a while, so that the player can look after it.
  return teachesSleep && pet.wakeUpTimer <= 0 && isNaturalSleepTime(pet) ? GUIDES.sleepIcon : null;
}

function firstStepsGuide(pet: VPet, done: Steps): Guide | null {
  const { screen } = pet;
  if (!done.includes("check-status")) return screen === "GAME" ? GUIDES.status : null;
  if (!done.includes("feed-meat")) {
    if (refusesMeat(pet)) return null;
    return screen === "GAME" ? GUIDES.food : screen === "FOOD_SELECT" ? GUIDES.meat : null;
  }
  if (pet.stage < TRAINING_STAGE) {
    if (done.includes("complete-play")) return null;
    return screen === "GAME" ? GUIDES.playIcon : screen === "ACTIVITY_SELECT" ? GUIDES.play : null;
  }
  if (done.includes("complete-training") || !hasActivityEnergy(pet)) return null;
  if (screen === "TRAINING_SELECT") return pet.trainingDifficultyMenuOpen ? GUIDES.difficulty : GUIDES.mode;
  return screen === "GAME" ? GUIDES.trainIcon : screen === "ACTIVITY_SELECT" ? GUIDES.train : null;
}

export function matchesTarget({ targetKeys }: Guide, key: string): boolean {
  return targetKeys.some((target) =>
    target.endsWith("*") ? key.startsWith(target.slice(0, -1)) : key === target,
  );
}
