import type { Logger } from "../../shared/logger";
import type { PetResponse } from "../client/responses";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage, SessionState } from "../pet-page";
import type { PetSession } from "../saving/pet-session";
import type { SavePath } from "../saving/save-path";

export interface HandOverDeps {
  state: SessionState;
  session: Pick<PetSession, "buildSaveSnapshot" | "getCurrentPetId">;
  savePath: Pick<SavePath, "ensureSaved" | "getLastFailure">;
  offline: Pick<OfflinePlay, "lease" | "prepare" | "release">;
  page: Pick<PetPage, "refreshAccount">;
  logger: Logger;
}

export type HandOver = ReturnType<typeof createHandOver>;

/** The steps that every change of the active pet shares, in the order that cannot lose or overwrite a pet. */
export function createHandOver({ state, session, savePath, offline, page, logger }: HandOverDeps) {
  /** Rejects on any failure, a device conflict included. A pet that is only mirrored has nothing to save. */
  async function saveActivePet(): Promise<void> {
    if (!state.pet || state.isPlayedElsewhere) return;
    await savePath.ensureSaved();
    const failure = savePath.getLastFailure();
    if (failure) throw failure;
  }

  /** Runs `change` while the pet is not ticked, so that nothing begins meanwhile. */
  async function withPetStopped<Result>(change: () => Promise<Result>): Promise<Result> {
    if (state.isSwitchingPet) throw new Error("Already changing partner");
    state.isSwitchingPet = true;
    try {
      return await change();
    } finally {
      state.isSwitchingPet = false;
    }
  }

  return {
    saveActivePet,
    withPetStopped,

    /**
     * Stops and saves the pet, takes it out of play and only then runs `change`, so that nothing can save it
     * under another id. If `change` fails before the id has changed, the pet carries on. `nextPetId` is the
     * pet that will be active afterwards, if it is known.
     */
    withPetOutOfPlay: <Result>(nextPetId: number | null, change: () => Promise<Result>): Promise<Result> =>
      withPetStopped(async () => {
        await saveActivePet();
        // Only one pet can be leased at a time.
        if (offline.lease && offline.lease.petId !== nextPetId) {
          await offline.release(session.buildSaveSnapshot()?.state ?? null);
        }
        const { pet } = state;
        const petId = session.getCurrentPetId();
        // A pet that is resumed stays, so that its unsent changes are merged with the server's copy.
        if (nextPetId === null || nextPetId !== petId) state.pet = null;
        return await change().catch((error) => {
          if (session.getCurrentPetId() === petId) state.pet ??= pet;
          throw error;
        });
      }),

    /** Prepares the page for a pet that the server has made active. It is too late to fail, so errors are logged. */
    async welcome(response: PetResponse): Promise<void> {
      state.isPlayedElsewhere = false;
      try {
        await offline.prepare(response.id);
        await page.refreshAccount(response);
      } catch (error) {
        logger.warn("Account refresh after changing partner failed:", error);
      }
    },
  };
}
