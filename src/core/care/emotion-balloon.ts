/*
 * Turns a pet's state into the one emotion balloon shown beside it. `refreshMood` walks the
 * ordered `FEELINGS` table, takes the first entry with a nonzero intensity and stores the result
 * in `pet.mood`. Whether that balloon is drawn at a given moment is a separate question, answered
 * by `isBalloonVisible` from its priority, source and the clock. Lost hearts feed in through
 * `_needBalloonTimers`, which `startNeedBalloon` sets and `tickNeedBalloons` must count down, or
 * those balloons would never end.
 */
import type { Pet } from "../../data/pet";
import type { EmotionBalloon, EmotionType, PetFields, VitalFields } from "../../data/pet-fields";
import { OVERFEED_LIMIT } from "../../data/pet-fields";

/** Rows of the balloon sprite sheet. Row 0 is the outline that most emotions are drawn on top of. */
export const BalloonEmotion = {
  EMPTY: 0,
  SWEAT: 1,
  EXCLAMATION: 2,
  QUESTION: 3,
  HAPPINESS: 4,
  ANGER: 5,
  ELLIPSIS: 6,
  SLEEPING: 7,
  SICK: 8,
  HUNGRY: 9,
  HEART: 10,
  MUSIC: 11,
  CONFUSION: 12,
  FRUSTRATION: 13,
  BATTLE_INTENT: 14,
  TRAIN_INTENT: 15,
  EXHAUSTED: 16,
  WANTS_TRAIN: 15,
  ALERT: 18,
  FEAR: 20,
} as const;

/**
 * Four frames of 250 ms make a loop of one second.
 */
const FRAME_MS = 250;
const FRAMES = 4;
const NEED_SECONDS = 4;
/**
 * Repeated subtraction of `dt` can leave a minute remainder instead of zero; anything this small
 * counts as expired.
 */
const TIMER_EPSILON = 1e-6;

/** Balloons below this priority only show briefly, once per blink period. */
const URGENT_PRIORITY = 80;
/**
 * With the next constant, a low-priority balloon shows for the first 2.8 of every 14 seconds.
 */
const BLINK_PERIOD_MS = 14_000;
const BLINK_MS = 2800;

/**
 * Added to the minimum weight and the stomach capacity, so a pet with a full stomach is not yet
 * overweight.
 */
const OVERWEIGHT_MARGIN = 8;

interface Feeling {
  type: EmotionType;
  /**
   * A key of `BalloonEmotion`, translated to its sprite row only when the balloon is built.
   */
  emotion: keyof typeof BalloonEmotion;
  /**
   * Decides only whether the balloon blinks. Selection goes by position in `FEELINGS`, so a new
   * entry must be placed in the right spot as well as numbered.
   */
  priority: number;
  source: string;
  /** 1 to 100, or 0 when the feeling does not apply. */
  intensity(pet: PetFields): number;
}

/** In priority order: the first that applies is shown. */
const FEELINGS: readonly Feeling[] = [
  {
    type: "happy",
    emotion: "HAPPINESS",
    priority: 100,
    source: "recent_positive_care",
    intensity: (pet) => (pet.happyEmojiTimer > 0 ? 100 : 0),
  },
  {
    type: "sleepy",
    emotion: "SLEEPING",
    priority: 97,
    source: "recent_sleep_start",
    intensity: (pet) => (pet.isSleeping && pet._sleepBalloonTimer > 0 ? 100 : 0),
  },
  {
    type: "upset",
    emotion: "ANGER",
    priority: 96,
    source: "angry_action",
    intensity: (pet) => (pet.currentAction === "ANGRY" ? 90 : 0),
  },
  {
    type: "sleepy",
    emotion: "SLEEPING",
    priority: 96,
    source: "sleep_call",
    // Also applies when the pet sleeps with the lights on, even if no call is registered.
    intensity: (pet) => (pet._callReasons.sleep || (pet.isSleeping && pet.lightsOn) ? 90 : 0),
  },
  {
    type: "sleepy",
    emotion: "SLEEPING",
    priority: 95,
    source: "sleeping",
    // Stands after the more specific sleep entries, which it would otherwise hide, and before
    // sickness, so a sick pet that sleeps shows sleep.
    intensity: (pet) => (pet.isSleeping ? 45 : 0),
  },
  {
    type: "sick",
    emotion: "SICK",
    priority: 94,
    source: "sickness",
    // An injury count above zero keeps a weaker balloon up after the sickness itself is cured.
    intensity: (pet) => (pet.isSick ? 100 : pet.injuryCount > 0 ? 70 : 0),
  },
  {
    type: "hungry",
    emotion: "HUNGRY",
    priority: 89,
    source: "recent_hunger_drop",
    // Any running timer counts; an expired one has been deleted and reads as `undefined`.
    intensity: (pet) => (pet._needBalloonTimers.hunger ? 80 : 0),
  },
  {
    type: "hungry",
    emotion: "HUNGRY",
    priority: 88,
    source: "hunger",
    // An empty stomach gives full intensity, while a hunger call that is still open with hearts
    // left gives 70.
    intensity: (pet) => (pet.hunger <= 0 ? 100 : pet._callReasons.hunger ? 70 : 0),
  },
  {
    type: "wants_training",
    emotion: "WANTS_TRAIN",
    priority: 87,
    source: "recent_strength_drop",
    intensity: (pet) => (pet._needBalloonTimers.strength ? 80 : 0),
  },
  {
    type: "wants_training",
    emotion: "WANTS_TRAIN",
    priority: 86,
    source: "strength",
    intensity: (pet) => (pet.strength <= 0 ? 100 : pet._callReasons.strength ? 70 : 0),
  },
  {
    type: "dirty",
    emotion: "FRUSTRATION",
    priority: 84,
    source: "dirty_room",
    intensity: (pet) => (pet.poopCount >= 6 ? 95 : 0),
  },
  {
    type: "upset",
    emotion: "ANGER",
    priority: 82,
    source: "low_care",
    // Rounded first, so 14.4 applies and 14.5 does not. Scores from there up to 29 fall through to
    // the milder entry below, whose priority lets it blink.
    intensity: (pet) => (Math.round(pet.careScore) < 15 ? 95 : 0),
  },
  {
    type: "exhausted",
    emotion: "EXHAUSTED",
    priority: 70,
    source: "low_energy",
    // With a maximum of 20, energy 3 gives exactly 0.15 and applies; 4 to 6 fall to the sleepy
    // entry further down.
    intensity: (pet) => (energyRatio(pet) <= 0.15 ? 85 : 0),
  },
  {
    type: "upset",
    emotion: "FRUSTRATION",
    priority: 64,
    source: "low_care",
    intensity: (pet) => (Math.round(pet.careScore) < 30 ? 70 : 0),
  },
  {
    type: "upset",
    emotion: "FRUSTRATION",
    priority: 62,
    source: "condition",
    intensity: (pet) => (pet.conditionHearts <= 0 ? 90 : pet.conditionHearts <= 1 ? 65 : 0),
  },
  {
    type: "dirty",
    emotion: "ELLIPSIS",
    priority: 52,
    source: "dirty_room",
    // Three, four and five droppings give 54, 62 and 70. From six on, the urgent entry above has
    // already been chosen.
    intensity: (pet) => (pet.poopCount >= 3 ? 30 + 8 * pet.poopCount : 0),
  },
  {
    type: "sleepy",
    emotion: "SLEEPING",
    priority: 50,
    source: "low_energy",
    intensity: (pet) => (energyRatio(pet) <= 0.3 ? 55 : 0),
  },
  {
    type: "battle_ready",
    emotion: "BATTLE_INTENT",
    priority: 44,
    source: "battle",
    intensity: (pet) => (pet.screen.startsWith("BATTLE") || pet.currentAction.includes("BATTLE") ? 70 : 0),
  },
  {
    type: "training",
    emotion: "TRAIN_INTENT",
    priority: 42,
    source: "training",
    intensity: (pet) =>
      pet.screen.startsWith("TRAINING") || pet.currentAction.includes("TRAINING") ? 70 : 0,
  },
  {
    type: "overfed",
    emotion: "ELLIPSIS",
    priority: 36,
    source: "weight",
    // Either cause is enough: more than the allowed overfeeds, or too much weight.
    intensity: (pet) => (pet.overfeedCount > OVERFEED_LIMIT || isOverweight(pet) ? 45 : 0),
  },
];

/** Sources that never blink, whatever their priority. */
const STEADY_SOURCES = new Set(["recent_positive_care", "recent_sleep_start", "sleep_call", "sleeping"]);

/**
 * The stored mood and the returned one are the same object. It is a snapshot, so the state and the
 * frame go stale until the next call.
 */
export function refreshMood(pet: Pet, now = pet.environment.now()): EmotionBalloon {
  pet.mood = computeEmotionBalloon(pet, now);
  return pet.mood;
}

function computeEmotionBalloon(pet: PetFields, now: number): EmotionBalloon {
  // These states suppress all feelings, so even a starving pet shows nothing while it evolves.
  const showsNothing = pet.stage <= 0 || pet.isDead || pet.isEvolving || pet.isRebirthing;
  if (showsNothing) return neutralBalloon(now);
  for (const feeling of FEELINGS) {
    const intensity = feeling.intensity(pet);
    // Zero is the only value that means "does not apply", so an `intensity` function must return
    // exactly 0 and not `undefined`.
    if (intensity === 0) continue;
    const { type, emotion, priority, source } = feeling;
    return {
      type,
      emotion: BalloonEmotion[emotion],
      intensity,
      priority,
      source,
      frame: balloonFrameAt(now),
      visible: true,
    };
  }
  return neutralBalloon(now);
}

/**
 * `visible: false` keeps it hidden at any time, including inside the blink window.
 */
export function neutralBalloon(now: number): EmotionBalloon {
  return {
    type: "neutral",
    emotion: BalloonEmotion.EMPTY,
    intensity: 0,
    priority: 0,
    source: "neutral",
    frame: balloonFrameAt(now),
    visible: false,
  };
}

/** The sprite sheet column to draw at the given time. */
export function balloonFrameAt(ms: number): number {
  // At 1300 ms, 1300 / 250 floors to 5, and 5 % 4 gives column 1.
  return Math.floor(ms / FRAME_MS) % FRAMES;
}

/** False for a neutral balloon, and between the blinks of a low-priority one. */
export function isBalloonVisible(balloon: EmotionBalloon, now: number): boolean {
  if (!balloon.visible) return false;
  if (balloon.priority >= URGENT_PRIORITY || STEADY_SOURCES.has(balloon.source)) return true;
  // The phase comes from the clock and not from when the feeling began, so a new balloon can start
  // out hidden. At 16,000 ms the remainder is 2000, which is below 2800 and therefore visible.
  return Math.floor(now) % BLINK_PERIOD_MS < BLINK_MS;
}

/** Shows a balloon for a few seconds after a heart is lost. */
export function startNeedBalloon(pet: VitalFields, vital: "hunger" | "strength"): void {
  // Overwrites any time left, so a second loss restarts the four seconds instead of adding to
  // them.
  pet._needBalloonTimers[vital] = NEED_SECONDS;
}

/**
 * `dt` is in seconds, unlike the millisecond times used for frames and blinking.
 */
export function tickNeedBalloons(pet: VitalFields, dt: number): void {
  const timers = pet._needBalloonTimers;
  for (const vital of ["hunger", "strength"] as const) {
    const remaining = (timers[vital] ?? 0) - dt;
    // Expired entries are deleted, not set to zero. The loop runs over a fixed list, so removing
    // keys does not disturb it.
    if (remaining > TIMER_EPSILON) timers[vital] = remaining;
    else if (vital in timers) delete timers[vital];
  }
}

function isOverweight(pet: PetFields): boolean {
  // The limit itself is still allowed: if minimum weight and capacity add up to 14, then 22 is
  // fine and 23 is overweight.
  return pet.weight > pet.minWeight + pet.stomachCapacity + OVERWEIGHT_MARGIN;
}

/** A sleeping pet counts as fully rested. */
function energyRatio(pet: PetFields): number {
  // The lower bound of 1 avoids 0 / 0 when `maxEnergy` is zero. That would give `NaN`, which fails
  // both energy comparisons, whereas 0 / 1 counts as exhausted.
  return pet.isSleeping ? 1 : pet.energy / Math.max(1, pet.maxEnergy);
}
