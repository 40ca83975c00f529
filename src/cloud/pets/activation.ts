/*
 * Switches the account to another pet by saving the current one, releasing a lease on a different
 * pet, asking the server and then loading its answer. A rejection ends the sequence: before the
 * activation request the server's active pet is unchanged, while after it only this page is
 * behind.
 */
import type { CloudClient } from "../client/cloud-client";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage, SessionState } from "../pet-page";
import type { PetSession } from "../saving/pet-session";
import type { SavePath } from "../saving/save-path";
import type { PetLoader } from "./load-game";

export interface ActivationDeps {
  client: Pick<CloudClient, "activatePet">;
  session: Pick<PetSession, "buildSaveSnapshot">;
  savePath: Pick<SavePath, "ensureSaved">;
  loader: Pick<PetLoader, "loadServerPet">;
  offline: Pick<OfflinePlay, "lease" | "prepare" | "release">;
  page: Pick<PetPage, "refreshAccount">;
  state: SessionState;
}

/** Makes another of the account's pets active. Returns false if it cannot be loaded. */
export function createActivation(deps: ActivationDeps) {
  const { client, session, savePath, loader, offline, page, state } = deps;
  return async (petId: number): Promise<boolean> => {
    await savePath.ensureSaved();
    // Only one pet can be leased at a time.
    if (offline.lease && offline.lease.petId !== petId) {
      // Must come before the activation below. The lease is returned with the pet's latest state,
      // or with null if there is no snapshot.
      await offline.release(session.buildSaveSnapshot()?.state ?? null);
    }
    const response = await client.activatePet(petId);
    await offline.prepare(response.id);
    await page.refreshAccount(response);
    state.isPlayedElsewhere = false;
    return loader.loadServerPet(response, { force: true });
  };
}
