import { applyProjection } from "../../core/saving/projection";
import { inheritNextStateRevision } from "../../core/saving/reconciliation";
import { isFusionDevicePet } from "../../data/device-lines";
import type { Pet } from "../../data/pet";
import { errorDetails } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import { isRecord } from "../../shared/records";
import type { KeyValueStore } from "../../shared/storage";
import type { CloudClient } from "../client/cloud-client";
import type { BattleStartResponse, EconomyResponse } from "../client/responses";
import { createStartMarkers } from "./start-markers";

export interface BattleAuthorizationDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated" | "startQuestBattle" | "startEventBattle">;
  state: { readonly pet: Pet | null };
  storage: KeyValueStore;
  getPetId(): number | null;
  hasOfflineLease(): boolean;
  ensureSaved(): Promise<void>;
  applyEconomy(response: EconomyResponse): unknown;
  logger: Logger;
}

/** Lets a signed-in player's pet ask the server for its quest and event battles. */
export function createBattleAuthorization(deps: BattleAuthorizationDeps) {
  const { cloudClient, state } = deps;
  const markers = createStartMarkers(deps.storage, deps.logger);
  /** Null for a guest. */
  const serverPetId = () => (cloudClient.isAuthenticated() ? deps.getPetId() : null);

  /** The server fights with the stored pet, so it is saved first. */
  async function authorize(
    pet: Pet,
    offlineMessage: string,
    send: (petId: number) => Promise<BattleStartResponse>,
  ): Promise<BattleStartResponse | null> {
    const petId = serverPetId();
    if (petId === null) return null;
    if (deps.hasOfflineLease()) throw new Error(offlineMessage);
    await deps.ensureSaved();
    // After a save conflict the reloaded pet resumes the request itself.
    if (state.pet !== pet) throw new Error("The pet has been replaced");
    return send(petId);
  }

  function applyResponse(pet: Pet, response: BattleStartResponse): BattleStartResponse {
    deps.applyEconomy(response);
    inheritNextStateRevision(pet, { stateRevision: response.stateRevision });
    return response;
  }

  /** Unlike a quest battle's, an event battle's changes to the pet apply before it is shown. */
  function applyEventResponse(pet: Pet, response: BattleStartResponse): BattleStartResponse {
    const { projection, stateRevision } = response;
    if (projection)
      applyProjection(pet, { ...projection, ...(stateRevision && { _serverStateRevision: stateRevision }) });
    return applyResponse(pet, response);
  }

  function installBattleAuthorization(pet: Pet): void {
    const persistIn =
      <Request>(marker: { write(petId: number, request: Request): void }) =>
      (request: Request) => {
        const petId = serverPetId();
        if (petId !== null) marker.write(petId, request);
      };
    pet.requiresServerQuestBattleAuthorization = cloudClient.isAuthenticated();
    pet.persistQuestBattleStart = persistIn(markers.quest);
    pet.persistEventBattleStart = persistIn(markers.event);
    pet.clearQuestBattleStart = markers.quest.clear;
    pet.clearEventBattleStart = markers.event.clear;

    pet.authorizeQuestBattle = (request) =>
      authorize(pet, "Quest battles require Online Play", async (petId) =>
        applyResponse(pet, await cloudClient.startQuestBattle({ petId, ...request })),
      );
    if (!isFusionDevicePet(pet)) return;
    pet.authorizeEventBattle = (request) =>
      authorize(pet, "Event Battles require Online Play", async (petId) => {
        try {
          return applyEventResponse(pet, await cloudClient.startEventBattle({ petId, ...request }));
        } catch (error) {
          const details = errorDetails(error);
          if (isRecord(details.projection)) applyEventResponse(pet, details);
          throw error;
        }
      });
  }

  /** Fills in the pending starts that did not make it into the pet's save. */
  function restorePendingBattleStarts(pet: Pet): void {
    const petId = serverPetId();
    if (petId === null) return;
    pet.pendingQuestBattleStart ??= markers.quest.read(petId);
    pet.pendingEventBattleStart ??= markers.event.read(petId);
  }

  return { installBattleAuthorization, restorePendingBattleStarts };
}
