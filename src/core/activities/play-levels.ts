/*
 * Holds the rules of the bubble game as pure functions of level and score: limits, stars and Bits.
 * Every tenth level is special, a timed round without a goal.
 */
import type { PlayLevelConfig, PlayState } from "../../data/play";
import { clamp, roundHalfUp } from "../../shared/numbers";

const PLAY_MAX_LEVEL = 99;
const PLAY_SPECIAL_LEVEL_EVERY = 10;
const SPECIAL_SECONDS = 30;
const PLAY_BITS_PER_TEN_POPS = 5;

/** Higher levels allow less time and spawn bubbles faster. */
export function playLevelConfig(requested: number): PlayLevelConfig {
  // Levels past the last repeat it: 100 gives the settings of 99.
  const level = clamp(Math.trunc(requested), 1, PLAY_MAX_LEVEL);
  const special = isSpecial(level);
  // Runs from 0 at level 1 to 1 at level 99. Level 50 gives 49 / 98 = 0.5, so its interval is 0.85
  // - 0.335 = 0.515 s.
  const progress = (level - 1) / (PLAY_MAX_LEVEL - 1);
  return {
    level,
    label: special ? "30S MAX POP" : `LEVEL ${level}`,
    duration: special ? SPECIAL_SECONDS : roundHalfUp(10 - 5 * progress, 2),
    goal: special ? null : Math.min(16, 8 + Math.floor((level - 1) / 4)),
    maxBubbles: Math.min(10, 3 + Math.floor((level - 1) / 8) + (special ? 2 : 0)),
    spawnInterval: roundHalfUp(0.85 - 0.67 * progress, 3),
    speed: roundHalfUp(12 + 0.6 * (level - 1), 2),
    mode: special ? "timed" : "goal",
    special,
  };
}

/** Stars for a cleared level: by pops on special levels, otherwise by the time left. */
export function playStars({ config, hits, timer }: PlayState): number {
  // On level 9, 6 of 9.59 s left is about 0.63, which earns three stars.
  const [score, two, three] = config.special ? [hits, 20, 30] : [timer / config.duration, 0.3, 0.6];
  return 1 + Number(score >= two) + Number(score >= three);
}

/** Only special levels award Bits. */
export function playRewardBits(level: number, hits: number): number {
  // 27 pops make two full tens, so 10 Bits.
  return isSpecial(level) ? Math.floor(hits / 10) * PLAY_BITS_PER_TEN_POPS : 0;
}

function isSpecial(level: number): boolean {
  return level % PLAY_SPECIAL_LEVEL_EVERY === 0;
}
