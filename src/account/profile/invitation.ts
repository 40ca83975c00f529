import type { CloudClient } from "../../cloud/client/cloud-client";
import type { AccountUser } from "../../cloud/client/responses";
import type { Logger } from "../../shared/logger";

const PRESENTATION_KEY = "tamer-avatar:existing-player-v1";

/** Whether to invite this player to make an avatar. True once per account at most, across all devices. */
export async function claimAvatarInvitation(
  cloudClient: Pick<CloudClient, "claimPresentation">,
  user: AccountUser | null,
  logger: Logger,
): Promise<boolean> {
  if (!user || user.avatarAppearance) return false;
  try {
    return (await cloudClient.claimPresentation(PRESENTATION_KEY)).claimed === true;
  } catch (error) {
    logger.warn("Tamer avatar invitation could not be claimed:", error);
    return false;
  }
}
