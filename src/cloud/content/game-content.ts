/*
 * Assembles the game's content from the roster catalogue and the snapshot that the server
 * publishes. The skill tables are installed first, then catalogue and snapshot load side by side,
 * and the snapshot, or null if it failed, is applied to the catalogue before that is returned.
 */
import { installSkillTables } from "../../battle/skill-effects";
import { applyContentSnapshot } from "../../core/catalogue/content-snapshot";
import type { RosterCatalogue } from "../../core/catalogue/current-catalogue";
import { loadRosterCatalogue } from "../../core/catalogue/roster-catalogue";
import { skillEffectAssets, smallAttackBySpecies } from "../../data/built-in/roster-tables";
import { errorCode, errorMessage } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import type { CloudClient } from "../client/cloud-client";

/** After this timeout the bundled content is used instead. */
const SNAPSHOT_TIMEOUT_MS = 4000;

export interface GameContentDeps {
  cloudClient: Pick<CloudClient, "getContentSnapshot">;
  logger: Logger;
}

/** Loads rosters and quests. Rejects only if the server is incompatible with this client. */
export async function loadGameContent({ cloudClient, logger }: GameContentDeps): Promise<RosterCatalogue> {
  installSkillTables({ skillEffectAssets, smallAttackBySpecies });
  // Not awaited here, so that the request runs while the catalogue loads. Most failures become
  // null; the incompatibility code is rethrown and makes the `Promise.all` below reject.
  const published = cloudClient.getContentSnapshot({ timeoutMs: SNAPSHOT_TIMEOUT_MS }).catch((error) => {
    if (errorCode(error) === "SERVER_RUNTIME_INCOMPATIBLE") throw error;
    const reason = errorMessage(error);
    logger.warn("Published content snapshot could not be loaded; using the bundled catalog: ", reason);
    return null;
  });
  const [catalogue, snapshot] = await Promise.all([loadRosterCatalogue({ logger }), published]);
  applyContentSnapshot(snapshot, catalogue, logger);
  return catalogue;
}
