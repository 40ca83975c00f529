import type { CloudClient } from "../cloud/client/cloud-client";
import type { AccountUser, PetId } from "../cloud/client/responses";
import type { Logger } from "../shared/logger";

export interface PlayerProfile {
  name: string;
  userId: PetId | null;
  user: AccountUser | null;
}

export interface PlayerProfileDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated" | "me">;
  /** The user from sign-in, if already fetched. */
  user: AccountUser | null;
  logger: Logger;
}

/** Used for guests, and until the profile has loaded. */
export const GUEST_PROFILE: PlayerProfile = { name: "PLAYER", userId: null, user: null };

/** Uppercases a name and collapses its whitespace. */
export function formatPlayerName(name: string | null | undefined): string {
  return (name ?? "").trim().replace(/\s+/g, " ").toUpperCase() || GUEST_PROFILE.name;
}

/** Fetches the signed-in user unless already known. */
export async function loadPlayerProfile({
  cloudClient,
  logger,
  ...known
}: PlayerProfileDeps): Promise<PlayerProfile> {
  if (!cloudClient.isAuthenticated()) return GUEST_PROFILE;
  try {
    const user = known.user ?? (await cloudClient.me()).user;
    return user
      ? { name: formatPlayerName(user.username || user.name), userId: user.id, user }
      : GUEST_PROFILE;
  } catch (error) {
    logger.warn("Player profile refresh failed:", error);
    return GUEST_PROFILE;
  }
}
