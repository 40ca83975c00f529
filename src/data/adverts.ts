export const BANNER_PLACEMENTS = ["game", "reward", "spin"] as const;
export const BANNER_FORMATS = ["mobile", "desktop"] as const;

export type BannerPlacement = (typeof BANNER_PLACEMENTS)[number];
export type BannerFormat = (typeof BANNER_FORMATS)[number];

/** The page that shows one banner inside a sandboxed frame. */
export const SLOT_PAGE = "/adsterra-slot.html";
/** The `source` of the messages that a slot page posts to the game. */
export const SLOT_MESSAGE_SOURCE = "zelvo-adsterra-banner";
/** HTTPS, without a port or a path. */
export const SLOT_ORIGIN_PATTERN = /^https:\/\/[a-z0-9.-]+$/i;

export interface BannerUnit {
  available: boolean;
  width: number;
  height: number;
}

export interface BannerAdConfig {
  enabled?: boolean;
  /** The widest window that gets the mobile format. */
  breakpoint?: number;
  /** Empty for the game's own origin. */
  slotOrigin?: string;
  placements?: Partial<Record<BannerPlacement, { formats: Partial<Record<BannerFormat, BannerUnit>> }>>;
}
