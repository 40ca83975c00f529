/**
 * Maps the keys of items and rewards to the image paths that stand for them. The rewards that are
 * also items reuse the item's path, so both show one picture. Note the keys: `care_cleaner` here,
 * "care-cleaner" among the rewards.
 */
export const ITEM_ICON_PATHS = {
  battery: "assets/common/Items/Battery.png",
  revive_backup: "assets/common/Items/Backup.png",
  care_cleaner: "assets/common/Items/Care Mistake Cleaner.png",
  care_resetter: "assets/common/Items/Care Mistake Reseter.png",
} as const;

export const ITEM_ICON_SIZE = 16;

export const REWARD_ICON_PATHS = {
  bits: "assets/common/app/topbar_bits.png",
  spin: "assets/common/daily-reward/prize-wheel-icon-16.png",
  battery: ITEM_ICON_PATHS.battery,
  "care-cleaner": ITEM_ICON_PATHS.care_cleaner,
  "care-resetter": ITEM_ICON_PATHS.care_resetter,
} as const;
