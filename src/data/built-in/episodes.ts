/**
 * `as const` keeps ids and titles as literal types.
 */
export const EPISODE_TITLES = { "complete-opening": "HEAD COUNT", "cliff-fall": "THE WAY DOWN" } as const;
