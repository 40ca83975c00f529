import { setTamerAvatarCatalog } from "../../core/avatar/catalog";
import type { Logger } from "../../shared/logger";
import type { CloudClient } from "../client/cloud-client";

/** Installs the server's catalogue, or the built-in one if that fails. Never rejects. */
export async function refreshTamerAvatarCatalog(
  cloudClient: Pick<CloudClient, "getTamerAvatarCatalog">,
  logger: Logger,
): Promise<void> {
  try {
    setTamerAvatarCatalog((await cloudClient.getTamerAvatarCatalog()).catalog);
  } catch (error) {
    logger.warn("Tamer avatar catalog could not be refreshed; using the bundled catalog.", error);
    setTamerAvatarCatalog(null);
  }
}
