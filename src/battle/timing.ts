/** How the screen paces a battle; milliseconds and pixels. */
export const BATTLE_TIMING = {
  openingMs: 100,
  impactMs: {
    normal: { physical: 700, projectile: 720 },
    special: { physical: 850, projectile: 880 },
  },
  specialPreparationMs: 1000,
  /** Two shots meet halfway. */
  collidingShotsMultiplier: 0.7,
  collisionStruggleMs: 900,
  largeCollisionHoldMs: 700,
  simpleCollisionHoldMs: 110,
  projectileMissExitMs: 180,
  settleMs: 420,
  gapMs: 80,
  resultLeadMs: 250,

  /** Share of the approach that the run takes before the lunge. */
  runShare: 0.72,
  runOffset: 21,
  lungeOffset: 25,
  recoilShare: 0.24,
  recoilOffset: 5,
  recoilHeight: 4,
  /** Share of the approach before the projectile leaves. */
  launchShare: 0.42,
} as const;
