import { isWaitingForBattle } from "../../battle/pending-starts";
import { findRosterEntry } from "../../core/catalogue/find-species";
import { resolveRosterId } from "../../core/catalogue/roster-ids";
import { syncGameClock } from "../../core/clock/game-clock";
import { eggRouteRoster } from "../../core/eggs/egg-route";
import { attachLegacySpecies } from "../../core/saving/legacy-species";
import { applyPetPosition, isSamePetIdentity, petIdentity } from "../../core/saving/live-presentation";
import type { LocalSaveStore } from "../../core/saving/local-save";
import { assignProgress } from "../../core/saving/save-record";
import type { VPet } from "../../core/vpet";
import { legacySpeciesRosters } from "../../data/built-in/roster-tables";
import { isFusionDevicePet } from "../../data/device-lines";
import type { PetIdentity } from "../../data/live-presentation";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import type { PetSaveRecord } from "../../data/save-record";
import { chainByKey } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import type { CloudClient } from "../client/cloud-client";
import type { PetResponse } from "../client/responses";
import type { EvolutionController } from "../evolution/evolution-controller";
import type { GameplaySettingsSync } from "../evolution/gameplay-settings";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage, SessionState } from "../pet-page";
import type { PetSession } from "../saving/pet-session";
import type { SavePath } from "../saving/save-path";
import type { SetSyncStatus } from "../saving/sync-status";
import type { ServerTraining } from "../training/server-training";
import type { BuildPet } from "./pet-builder";

export interface PetLoaderDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated" | "deviceType" | "getActivePet" | "getMobilePet">;
  session: PetSession;
  state: SessionState;
  page: PetPage;
  buildPet: BuildPet;
  findRoster(id: string): RosterRecord | null | undefined;
  localSave: Pick<LocalSaveStore, "backUp">;
  settings: Pick<GameplaySettingsSync, "resolve">;
  evolution: Pick<EvolutionController, "queueHydrated">;
  savePath: Pick<SavePath, "saveGame">;
  training: Pick<ServerTraining, "recoverPendingTraining">;
  offline: Pick<OfflinePlay, "lease">;
  setSyncStatus: SetSyncStatus;
  logger: Logger;
}

/** A record with its roster and species looked up in the catalogue. */
interface ResolvedRecord {
  record: PetSaveRecord;
  roster: RosterRecord;
  species: SpeciesEntry;
}

export type PetLoader = ReturnType<typeof createPetLoader>;

/** Turns save records into the page's live pet. */
export function createPetLoader(deps: PetLoaderDeps) {
  const { cloudClient, session, state, page, savePath, logger } = deps;
  const runInOrder = chainByKey();

  /** Loads the pet from the active state. Returns false if there is none or it cannot be loaded. */
  const loadGame = (): Promise<boolean> =>
    runInOrder("load", async () => {
      const stored = session.getStoredActiveState();
      if (!stored) return false;
      const resolved = resolveRecord(stored);
      if (resolved) await Promise.all([page.openRoster(resolved.roster), deps.settings.resolve()]);
      const pet = resolved && (await restore(resolved));
      if (!pet) {
        logger.error(`The pet "${stored.name}" of "${stored.rosterId}" could not be loaded.`);
        // Otherwise the previous pet would be saved over this record.
        state.pet = null;
        deps.localSave.backUp();
        page.reportUnloadable(stored);
        return false;
      }
      await activate(pet, resolved.record);
      return true;
    });

  /** Resolves a record against the current catalogue. Returns null rather than substitute another species. */
  function resolveRecord(stored: PetSaveRecord): ResolvedRecord | null {
    const rosterId = resolveRosterId(stored.rosterId || stored.rosterSettings?.id);
    const ownRoster = deps.findRoster(rosterId);
    if (!ownRoster) return null;
    const eggRosterId = stored.eggRosterId || stored.rosterSettings?.eggRosterId;
    const eggRoster = (eggRosterId && deps.findRoster(resolveRosterId(eggRosterId))) || ownRoster;
    const eggRouteId = stored.eggRouteId || stored.wendalEggRoute || eggRoster.id;
    const {
      rosterData: roster,
      state: record,
      legacySpecies,
    } = attachLegacySpecies(
      eggRouteRoster(ownRoster, eggRoster),
      { ...stored, rosterId, eggRosterId: eggRoster.id, eggRouteId },
      legacySpeciesRosters,
    );
    const name = record.name || record.ombrixName;
    if (legacySpecies)
      logger.info?.(
        `Loaded legacy species '${name}' inside official roster '${rosterId}' until reset/death.`,
      );
    const species = findRosterEntry(roster, { ...record, name });
    return species && { record, roster, species };
  }

  async function restore({ record, roster, species }: ResolvedRecord): Promise<VPet | null> {
    try {
      const { ombrixData, questsData } = roster;
      const pet = await deps.buildPet(species, { ombrixData, questsData, roster });
      pet.fromState(record);
      return pet;
    } catch (error) {
      logger.error("Failed to load save:", error);
      return null;
    }
  }

  async function activate(pet: VPet, record: PetSaveRecord): Promise<void> {
    const position = state.pet && petIdentity(state.pet);
    state.pet = pet;
    const isGuest = !cloudClient.isAuthenticated();
    const isLeased = deps.offline.lease !== null;
    if (isLeased) page.syncPetEnergyToEconomy();
    const isRepaired = Boolean(pet._speciesDefinitionMigrated || pet._wendalRecoveredBattleForm);
    pet._speciesDefinitionMigrated = false;
    delete pet._wendalRecoveredBattleForm;

    try {
      await page.onPetLoaded(pet, record);
    } catch (error) {
      logger.warn("Pet loaded, but its onPetLoaded hook failed:", error);
    }
    // The pet may have evolved while this page was closed.
    page.recordAlbumUnlock(pet.name);
    if (isFusionDevicePet(pet)) copyAlbumUnlocks(pet);
    showAt(pet, position);
    deps.evolution.queueHydrated(record);
    if (isGuest || session.getCurrentPetId() === null) deps.setSyncStatus("local", "Local");
    else if (isLeased) deps.setSyncStatus("local", "Offline");
    else deps.setSyncStatus("synced", "Synced");
    if (isRepaired) void savePath.saveGame(true);
    void deps.training.recoverPendingTraining();
  }

  /** Loads the pet in a response, unless the local one is newer. Returns false if it cannot be loaded. */
  async function loadServerPet(response: PetResponse, options: { force?: boolean } = {}): Promise<boolean> {
    const taken = session.adoptServerPet(response, options);
    const isShown = taken ? await show(taken.record) : state.pet !== null || (await loadGame());
    if (taken?.hasUnsent && state.pet) state.pet._needsSave = true;
    page.applyEconomy(response);
    return isShown;
  }

  /** Applies a record to the live pet in place where possible, and rebuilds the pet otherwise. */
  async function show(record: PetSaveRecord): Promise<boolean> {
    const { pet } = state;
    if (pet && isInBattle(pet) && isSamePetIdentity({ ...pet, ...pet._wendalBaseForm }, record)) {
      // The battle goes on.
      assignProgress(pet, record);
      syncGameClock(pet);
      return true;
    }
    // Scene and menu state is not in the record, so those screens need a rebuild.
    if (pet?.screen !== "GAME" || !isSamePetIdentity(pet, record)) return loadGame();
    const position = petIdentity(pet);
    pet.fromState(record);
    showAt(pet, position);
    return true;
  }

  function showAt(pet: VPet, position: PetIdentity | null): void {
    applyPetPosition(pet, position);
    syncGameClock(pet);
    page.refreshView();
  }

  /** Fetches the pet that this device controls. */
  const readControlledPet = (): Promise<PetResponse> =>
    cloudClient.deviceType === "mobile" ? cloudClient.getMobilePet() : cloudClient.getActivePet();

  return {
    loadGame,
    loadServerPet,
    readControlledPet,

    /** Reloads the pet after a server-side change. Rejects if it is not the expected pet. */
    async reloadCurrentPet(expectedId?: number): Promise<PetResponse> {
      const response = await readControlledPet();
      if (!response.state) throw new Error("Controlled Ombrix was not found");
      if (expectedId !== undefined && response.id !== expectedId)
        throw new Error("Controlled Ombrix changed");
      await loadServerPet(response);
      return response;
    },
  };
}

/** Whether a battle is on the screen or about to be. */
function isInBattle(pet: VPet): boolean {
  return pet.screen === "BATTLE" || isWaitingForBattle(pet);
}

/** Fusion-device evolutions depend on the species in the album. Entries starting with "__" are markers. */
function copyAlbumUnlocks(pet: VPet): void {
  const species = pet._fieldGuideUnlocks.filter((entry) => !entry.startsWith("__"));
  pet.wendalAlbumUnlocks = [...new Set([...(pet.wendalAlbumUnlocks ?? []), ...species])];
}
