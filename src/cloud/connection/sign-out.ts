import type { CloudClient } from "../client/cloud-client";
import type { EvolutionController } from "../evolution/evolution-controller";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetSession } from "../saving/pet-session";
import type { SavePath } from "../saving/save-path";
import type { PageLifecycle } from "./page-lifecycle";

export interface SignOutDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated" | "revokeAllSessions" | "logout">;
  session: Pick<PetSession, "buildSaveSnapshot" | "end">;
  savePath: Pick<SavePath, "ensureSaved">;
  evolution: Pick<EvolutionController, "reset">;
  offline: Pick<OfflinePlay, "lease" | "release">;
  lifecycle: Pick<PageLifecycle, "stop">;
}

/**
 * Signs out and clears the account's data from this device. Rejects without changing anything if the pet
 * cannot be saved first. `beforeSignOut` runs once nothing can stop the sign-out, while the session is still valid.
 */
export function createSignOut(deps: SignOutDeps) {
  const { cloudClient, session, offline } = deps;
  return async (beforeSignOut?: () => Promise<unknown>): Promise<void> => {
    if (offline.lease) await offline.release(session.buildSaveSnapshot()?.state ?? null);
    if (cloudClient.isAuthenticated()) await deps.savePath.ensureSaved();
    await beforeSignOut?.();
    // Drop the pet before the token, or it would be saved as a guest's and found by the next player.
    deps.lifecycle.stop();
    deps.evolution.reset();
    session.end();
    try {
      if (cloudClient.isAuthenticated()) await cloudClient.revokeAllSessions();
    } catch {
      // The token expires eventually; clearing it locally is enough.
    }
    cloudClient.logout();
  };
}
