import type { AccountUser, PetId } from "../cloud/client/answers";
import type { CloudClient } from "../cloud/client/cloud-client";
import type { Logger } from "../shared/logger";

/** Who is playing, as the page shows it. */
export interface PlayerProfile {
  name: string;
  userId: PetId | null;
  user: AccountUser | null;
}

export interface PlayerProfileDeps {
  client: Pick<CloudClient, "isAuthenticated" | "me">;
  /** As the sign-in has found out, if it has. */
  user: AccountUser | null;
  logger: Logger;
}

/** A guest, or somebody whom the server has not named yet. */
export const NOBODY: PlayerProfile = { name: "PLAYER", userId: null, user: null };

/** Capitals and single blanks, as the device writes names. */
export function formatPlayerName(name: string | null | undefined): string {
  return (name ?? "").trim().replace(/\s+/g, " ").toUpperCase() || NOBODY.name;
}

/** Asks the server who is signed in, unless that is known. */
export async function loadPlayerProfile({
  client,
  logger,
  ...known
}: PlayerProfileDeps): Promise<PlayerProfile> {
  if (!client.isAuthenticated()) return NOBODY;
  try {
    const user = known.user ?? (await client.me()).user;
    return user ? { name: formatPlayerName(user.username || user.name), userId: user.id, user } : NOBODY;
  } catch (error) {
    logger.warn("Player profile refresh failed:", error);
    return NOBODY;
  }
}
