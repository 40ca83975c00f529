/*
 * Runs the bubble game on `pet.playState`, from the first level until the player stops or misses.
 * `updatePlayActivity` advances the clock and `catchPlayTarget` handles taps, and both can end a
 * level by setting `phaseResult`. From then on time stands still until the next tap, which opens
 * the next level or closes the game. Bits are not paid here but queued on the pet until
 * `drainPlayLevelRewards` collects them.
 */
import type { Pet } from "../../data/pet";
import { FULL_HEARTS } from "../../data/pet-fields";
import type { PlayLevelReward, PlayState } from "../../data/play";
import type { Random } from "../../shared/random";
import { settleCareCalls } from "../care/care-calls";
import { addCareScore } from "../care/care-score";
import { emitGameEvent } from "../game-events/game-events";
import { checkState, triggerHappyState } from "../presentation/actions";
import { queueSound } from "../presentation/sounds";
import { prepareForUserAction } from "../sleep/sleep-actions";
import { newBubble, stepBubbles } from "./bubbles";
import { playLevelConfig, playRewardBits, playStars } from "./play-levels";

export function startPlayActivity(pet: Pet): boolean {
  prepareForUserAction(pet);
  pet.playState = newPlayState(1, pet.environment.random);
  pet.screen = "PLAY";
  checkState(pet);
  queueSound(pet, "Decision");
  emitGameEvent(pet, "play.started", { stage: pet.stage });
  return true;
}

export function updatePlayActivity(pet: Pet, dt: number): void {
  const { playState: state } = pet;
  // A finished level must not be settled again, or its care score and strength would be granted on
  // each update.
  if (!state || state.phaseResult) return;
  state.timer = Math.max(0, state.timer - dt);
  stepBubbles(state, dt, pet.environment.random);
  if (state.timer > 0) return;
  // Running out of time is how a timed level is cleared, even with no pops. A goal level that gets
  // here has missed its goal, as reaching it ends the level in `catchPlayTarget`.
  if (state.config.mode === "timed") clearLevel(pet, state);
  else missLevel(pet, state);
}

/**
 * Pops the given bubble (default: the oldest), or continues after a finished level. Returns false if nothing
 * happened.
 */
export function catchPlayTarget(pet: Pet, bubbleId?: number | string): boolean {
  const { playState: state } = pet;
  if (!state || pet.screen !== "PLAY") return false;
  if (state.phaseResult === "MISS") return cancelPlayActivity(pet);
  if (state.phaseResult === "SUCCESS") {
    const { level, runHits, completedLevels } = state;
    // Starts with fresh hits, bubbles and timer, so the totals of the run are carried over by
    // hand. After level 99 the same level comes again.
    const next = newPlayState(level + 1, pet.environment.random);
    pet.playState = { ...next, runHits, completedLevels: completedLevels + 1 };
    return true;
  }
  // New bubbles are added at the end, so the first match without an id is the oldest.
  const target = state.bubbles.find(({ id }) => bubbleId === undefined || String(id) === String(bubbleId));
  if (!target) return false;
  state.bubbles = state.bubbles.filter((bubble) => bubble !== target);
  state.hits += 1;
  state.runHits += 1;
  queueSound(pet, "Cursor");
  if (state.goal !== null && state.hits >= state.goal) clearLevel(pet, state);
  return true;
}

export function cancelPlayActivity(pet: Pet): boolean {
  pet.playState = null;
  pet.screen = "GAME";
  checkState(pet);
  return true;
}

/** Returns the unclaimed rewards and empties the queue. */
export function drainPlayLevelRewards(pet: Pet): PlayLevelReward[] {
  const rewards = pet._playLevelRewardQueue;
  // A new array, so later rewards do not appear in the list already handed out.
  pet._playLevelRewardQueue = [];
  return rewards;
}

function newPlayState(requestedLevel: number, random: Random): PlayState {
  const config = playLevelConfig(requestedLevel);
  return {
    level: config.level,
    config,
    timer: config.duration,
    hits: 0,
    runHits: 0,
    completedLevels: 0,
    goal: config.goal,
    bubbles: [newBubble(0, config, random, { fromBottom: false })],
    nextBubbleId: 1,
    spawnTimer: config.spawnInterval,
    phaseResult: null,
    stars: 0,
    rewardBits: 0,
  };
}

function clearLevel(pet: Pet, state: PlayState): void {
  const { level, hits, runHits, config } = state;
  // Kept from before the changes, so the event reports the real gains: at full hearts,
  // `strengthGain` is 0.
  const { strength, careScore } = pet;
  state.phaseResult = "SUCCESS";
  state.stars = playStars(state);
  state.rewardBits = playRewardBits(level, hits);
  if (state.rewardBits > 0) queuePlayLevelReward(pet, { level, pops: hits, bits: state.rewardBits });

  if (config.special) pet.strength = Math.min(FULL_HEARTS, strength + 1);
  addCareScore(pet, 1);
  settleCareCalls(pet);
  if (config.special) triggerHappyState(pet);
  else queueSound(pet, "Happy");
  // Set for a cleared level because it changed the pet. A miss changes no lasting values.
  pet._needsSave = true;
  emitGameEvent(pet, "play.level", {
    success: true,
    level,
    hits,
    runHits,
    special: config.special,
    bits: state.rewardBits,
    strengthGain: pet.strength - strength,
    careGain: pet.careScore - careScore,
  });
}

function missLevel(pet: Pet, state: PlayState): void {
  const { level, hits, runHits } = state;
  state.phaseResult = "MISS";
  queueSound(pet, "Decision");
  emitGameEvent(pet, "play.completed", { success: false, level, hits, runHits });
}

/** Queues at most one unclaimed reward per level. */
function queuePlayLevelReward(pet: Pet, reward: PlayLevelReward): void {
  // The first reward wins: a replay of the level with more pops adds nothing until the queue has
  // been drained.
  const isQueued = pet._playLevelRewardQueue.some(({ level }) => level === reward.level);
  if (!isQueued) pet._playLevelRewardQueue.push(reward);
}
