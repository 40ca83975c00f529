/** Battle animation constants, in milliseconds and pixels. */
export const BATTLE_TIMING = {
  openingMs: 100,
  impactMs: {
    normal: { physical: 700, projectile: 720 },
    special: { physical: 850, projectile: 880 },
  },
  specialPreparationMs: 1000,
  /** Two shots meet halfway. */
  collisionProjectileImpactMultiplier: 0.7,
  collisionStruggleMs: 900,
  largeCollisionHoldMs: 700,
  simpleCollisionHoldMs: 110,
  projectileMissExitMs: 180,
  settleMs: 420,
  gapMs: 80,
  resultLeadMs: 250,

  /** Share of the approach spent running before the lunge. */
  physicalRunLungeRatio: 0.72,
  physicalRunContactOffset: 21,
  physicalImpactOffset: 25,
  projectileRecoilRatio: 0.24,
  projectileRecoilOffset: 5,
  projectileRecoilHeight: 4,
  /** Share of the approach before the projectile leaves. */
  projectileLaunchRatio: 0.42,
} as const;
