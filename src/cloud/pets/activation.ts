import type { CloudClient } from "../client/cloud-client";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage, PlayState } from "../pet-page";
import type { PetSession } from "../saving/pet-session";
import type { SavePath } from "../saving/save-path";
import type { PetLoader } from "./load-game";

export interface ActivationDeps {
  client: Pick<CloudClient, "activatePet">;
  session: Pick<PetSession, "buildSaveSnapshot">;
  savePath: Pick<SavePath, "ensureSaved">;
  loader: Pick<PetLoader, "playPet">;
  offline: Pick<OfflinePlay, "lease" | "prepare" | "release">;
  page: Pick<PetPage, "refreshAccount">;
  play: PlayState;
}

/** Plays another of the account's creatures; false when it cannot be shown here. */
export function createActivation(deps: ActivationDeps) {
  const { client, session, savePath, loader, offline, page, play } = deps;
  return async (petId: number): Promise<boolean> => {
    await savePath.ensureSaved();
    // The server lends one creature at a time.
    if (offline.lease && offline.lease.petId !== petId) {
      await offline.release(session.buildSaveSnapshot()?.state ?? null);
    }
    const answer = await client.activatePet(petId);
    await offline.prepare(answer.id);
    await page.refreshAccount(answer);
    play.isPlayedElsewhere = false;
    return loader.playPet(answer, { force: true });
  };
}
