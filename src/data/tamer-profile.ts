/**
 * Describes what a player's public profile holds: the account's name and chosen looks, together
 * with a list of partners.
 */
export interface TamerProfilePartner {
  name: string;
  rosterId: string;
  asset: string;
  stage: number;
  attribute?: string;
  isActive?: boolean;
}

/** What anyone may see of a player. */
export interface TamerProfile {
  user: {
    id: number | string;
    username: string;
    avatarAppearance?: unknown;
    selectedFrameId?: string;
    selectedBackdropId?: string;
  };
  partners: TamerProfilePartner[];
}
