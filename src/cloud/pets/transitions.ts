import {
  FIRST_FUSION_EGG,
  isEggRouteUnlocked,
  SECOND_FUSION_EGG,
  startSpeciesOfRoute,
} from "../../core/eggs/fusion-eggs";
import { announceEvolution, inheritOnEvolution, inheritOnRebirth } from "../../core/evolution/successors";
import { waitForEvolution } from "../../core/evolution/waits";
import { applyCareReceipt, applyProgressionReceipt } from "../../core/queues/queue-receipts";
import type { VPet } from "../../core/vpet";
import { isFusionDevicePet } from "../../data/device-lines";
import type { SpeciesEntry } from "../../data/rosters";
import type { PetSaveRecord } from "../../data/save-record";
import type { Logger } from "../../shared/logger";
import { trimmedKey } from "../../shared/names";
import type { CloudClient } from "../client/cloud-client";
import type { PetResponse } from "../client/responses";
import type { EvolutionController } from "../evolution/evolution-controller";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage, SessionState } from "../pet-page";
import { type PetSession, recordOf } from "../saving/pet-session";
import type { SavePath } from "../saving/save-path";
import type { SetSyncStatus } from "../saving/sync-status";
import type { BuildPet } from "./pet-builder";

export interface PetTransitionDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated">;
  state: SessionState;
  session: PetSession;
  page: Pick<
    PetPage,
    "refreshView" | "applyEconomy" | "recordAlbumUnlock" | "chooseSecondEgg" | "reportOnlineOnly"
  >;
  buildPet: BuildPet;
  evolution: Pick<
    EvolutionController,
    "authorization" | "hasCommittedTransition" | "clearAuthorization" | "abandon"
  >;
  offline: Pick<OfflinePlay, "lease">;
  savePath: Pick<SavePath, "saveGame">;
  setSyncStatus: SetSyncStatus;
  now(): number;
  logger: Logger;
}

/** Replaces the live pet with its evolution or, on rebirth, with an egg. */
export function createPetTransitions(deps: PetTransitionDeps) {
  const { cloudClient, state, session, page, evolution, savePath, logger } = deps;

  /** A species change needs the server, so it is blocked during an offline lease. */
  function isBlockedOffline(change: "Evolution" | "Rebirth"): boolean {
    if (!cloudClient.isAuthenticated() || !deps.offline.lease) return false;
    deps.setSyncStatus("error", "Disable Offline");
    page.reportOnlineOnly(change);
    return true;
  }

  /** Builds the next pet from the same roster. Returns null if the live pet was replaced meanwhile. */
  async function buildSuccessor(old: VPet, species: SpeciesEntry): Promise<VPet | null> {
    const { ombrixData, questsData, rosterSettings: roster } = old;
    const next = await deps.buildPet(species, { ombrixData, questsData, roster });
    return state.pet === old ? next : null;
  }

  function replacePet(next: VPet): void {
    state.pet = next;
    state.evolvedAt = deps.now();
    page.refreshView();
  }

  /** Applies an evolution that the server has already committed, so no save is needed. */
  function applyCommitted(next: VPet, old: VPet, committed: PetResponse): void {
    const { receipt = {} } = evolution.authorization ?? {};
    session.setCurrentPetId(committed.id);
    const record = recordOf(committed);
    next.fromState(record);
    applyCareReceipt(next, receipt.careReceipt);
    applyProgressionReceipt(next, receipt.progressionReceipt);
    announceEvolution(next, old);
    session.setActiveState(record);
    replacePet(next);
    page.applyEconomy(receipt);
    evolution.clearAuthorization();
  }

  async function evolve(old: VPet, targetName: string): Promise<boolean> {
    const species = speciesNamed(old, targetName);
    if (!species) {
      logger.warn(`No Ombrix data found for: ${targetName}`);
      waitForEvolution(old);
      return false;
    }
    const next = await buildSuccessor(old, species);
    if (!next) return false;
    const committed = evolution.hasCommittedTransition(targetName) && evolution.authorization?.committedPet;
    if (committed) applyCommitted(next, old, committed);
    else {
      inheritOnEvolution(next, old);
      replacePet(next);
      await savePath.saveGame(true);
    }
    page.recordAlbumUnlock(next.name);
    return true;
  }

  return {
    /** Returns true if the pet evolved. */
    async evolveTo(targetName: string): Promise<boolean> {
      const { pet: old } = state;
      if (!old || isBlockedOffline("Evolution")) return false;
      try {
        return await evolve(old, targetName);
      } finally {
        // The server committed but the local pet did not follow; reload, or saves would stay blocked.
        if (evolution.hasCommittedTransition()) await evolution.abandon();
      }
    },

    /**
     * Evolves the pet through a request of the caller's, which is given the evolved state. The pet only changes once
     * the server has stored it. Returns false, without a request, if it cannot evolve.
     */
    async evolveWithoutSaving(
      targetName: string,
      commit: (evolved: PetSaveRecord) => Promise<PetResponse>,
    ): Promise<boolean> {
      const { pet: old } = state;
      const species = old && !isBlockedOffline("Evolution") && speciesNamed(old, targetName);
      const next = species && (await buildSuccessor(old, species));
      if (!next) return false;
      inheritOnEvolution(next, old);
      const record = recordOf(await commit(next.toState()));
      next.fromState(record);
      session.setActiveState(record);
      replacePet(next);
      page.recordAlbumUnlock(next.name);
      return true;
    },

    /** Replaces the pet with the roster's egg. If offline, the save is retried later. */
    async rebirthPartner(): Promise<boolean> {
      const { pet: old } = state;
      if (!old || isBlockedOffline("Rebirth")) return false;
      const isFusionDevice = isFusionDevicePet(old);
      const mayChoose = isFusionDevice && isEggRouteUnlocked(old, SECOND_FUSION_EGG);
      const eggRoute = mayChoose && (await page.chooseSecondEgg()) ? SECOND_FUSION_EGG : FIRST_FUSION_EGG;
      const { rosterSettings: roster } = old;
      const start = isFusionDevice ? startSpeciesOfRoute(roster, eggRoute) : roster.startOmbrix;
      const species = speciesNamed(old, start ?? "");
      const egg = species && (await buildSuccessor(old, species));
      if (!egg) return false;
      inheritOnRebirth(egg, old, isFusionDevice ? { eggRoute } : {});
      replacePet(egg);
      await savePath.saveGame(true, { rebirth: true });
      return true;
    },
  };
}

function speciesNamed({ ombrixData }: VPet, name: string): SpeciesEntry | undefined {
  return ombrixData.find((species) => trimmedKey(species.name) === trimmedKey(name));
}
