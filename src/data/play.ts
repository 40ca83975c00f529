/**
 * Types the bubble minigame's data: the pet's `playState` holds one level with its config and
 * bubbles, or null, while the rewards of levels queue separately in `_playLevelRewardQueue`.
 */
export interface PlayBubble {
  id: number;
  x: number;
  y: number;
  vx: number;
  vy: number;
  size: number;
}

export interface PlayLevelConfig {
  level: number;
  label: string;
  duration: number;
  goal: number | null;
  maxBubbles: number;
  spawnInterval: number;
  speed: number;
  mode: "timed" | "goal";
  special: boolean;
}

/** One level of the bubble minigame. */
export interface PlayState {
  level: number;
  config: PlayLevelConfig;
  timer: number;
  hits: number;
  runHits: number;
  completedLevels: number;
  /**
   * Null if the level has no target number.
   */
  goal: number | null;
  bubbles: PlayBubble[];
  nextBubbleId: number;
  spawnTimer: number;
  /**
   * Null as long as the level has no outcome.
   */
  phaseResult: "SUCCESS" | "MISS" | null;
  stars: number;
  rewardBits: number;
  rewardClaimed?: boolean;
  rewardSyncFailed?: boolean;
}

export interface PlayLevelReward {
  level: number;
  pops: number;
  bits: number;
}
