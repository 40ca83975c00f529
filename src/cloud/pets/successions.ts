/*
 * Swaps the creature on the page for a successor and has the result saved. Evolution and rebirth
 * run alike: take the creature from the play state, stop if an offline lease forbids the change,
 * find the species among the creature's own data, build the successor, fill it from the old one,
 * show it, then save. An evolution that the server has already committed is filled from the
 * server's record instead and needs no save.
 */
import {
  FIRST_FUSION_EGG,
  isEggRouteUnlocked,
  SECOND_FUSION_EGG,
  startSpeciesOfRoute,
} from "../../core/eggs/fusion-eggs";
import { announceEvolution, beginGeneration, continueLife } from "../../core/evolution/successors";
import { waitForEvolution } from "../../core/evolution/waits";
import { applyCareReceipt, applyProgressionReceipt } from "../../core/queues/queue-receipts";
import type { VPet } from "../../core/vpet";
import type { SpeciesEntry } from "../../data/rosters";
import { isFusionDevicePet } from "../../shared/device-lines";
import type { Logger } from "../../shared/logger";
import { trimmedKey } from "../../shared/names";
import type { PetAnswer } from "../client/answers";
import type { CloudClient } from "../client/cloud-client";
import type { EvolutionController } from "../evolution/evolution-controller";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage, PlayState } from "../pet-page";
import { type PetSession, recordOf } from "../saving/pet-session";
import type { SavePath } from "../saving/save-path";
import type { SetSyncStatus } from "../saving/sync-status";
import type { BuildPet } from "./pet-builder";

export interface SuccessionDeps {
  client: Pick<CloudClient, "isAuthenticated">;
  /**
   * Shared with the page: put writes the creature here, and succeed reads it again after building.
   */
  play: PlayState;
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
  logger: Logger;
}

/** Puts another creature in the place of the one on the page: what it evolves into, or its egg. */
export function createSuccessions(deps: SuccessionDeps) {
  // The lease and the authorization change over time, so they are read through their owners at
  // each call and not unpacked here.
  const { client, play, session, page, evolution, savePath, logger } = deps;

  /** A change of species needs the server. */
  function isHeldBack(change: "Evolution" | "Rebirth"): boolean {
    // Without a login the lease does not matter, and the change goes ahead.
    if (!client.isAuthenticated() || !deps.offline.lease) return false;
    deps.setSyncStatus("error", "Disable Offline");
    page.reportOnlineOnly(change);
    return true;
  }

  /** Builds a creature of the same home; null when another one has come to the page meanwhile. */
  async function succeed(old: VPet, species: SpeciesEntry): Promise<VPet | null> {
    const { ombrixData, questsData, rosterSettings: roster } = old;
    const next = await deps.buildPet(species, { ombrixData, questsData, roster });
    // Compared as objects, so the same pet loaded afresh also counts as another one.
    return play.pet === old ? next : null;
  }

  function put(next: VPet): void {
    play.pet = next;
    page.refreshView();
  }

  /** The creature as the server has evolved it already; nothing is left to be sent. */
  function takeCommitted(next: VPet, old: VPet, committed: PetAnswer): void {
    const { receipt = {} } = evolution.authorization ?? {};
    // The session's id and the successor's cloudPetId both come from this answer. While the two
    // differ, buildSaveSnapshot returns null and nothing can be saved.
    session.setCurrentPetId(committed.id);
    const record = recordOf(committed);
    next.fromState(record);
    // The receipts follow fromState, since loading the record afterwards could overwrite what they
    // changed.
    applyCareReceipt(next, receipt.careReceipt);
    applyProgressionReceipt(next, receipt.progressionReceipt);
    announceEvolution(next, old);
    session.keepState(record);
    put(next);
    page.applyEconomy(receipt);
    // Must come before the finally block of evolveTo, which abandons a committed transition that
    // is still open.
    evolution.clearAuthorization();
  }

  async function become(old: VPet, targetName: string): Promise<boolean> {
    const species = speciesNamed(old, targetName);
    if (!species) {
      logger.warn(`No Ombrix data found for: ${targetName}`);
      waitForEvolution(old);
      return false;
    }
    const next = await succeed(old, species);
    if (!next) return false;
    // Only a commit to this very species counts. Without one, or without its pet, the successor
    // inherits from the old creature and is saved from here.
    const committed = evolution.hasCommittedTransition(targetName) && evolution.authorization?.committedPet;
    if (committed) takeCommitted(next, old, committed);
    else {
      continueLife(next, old);
      // saveGame is not told which creature to save, so the successor must be on the page first.
      put(next);
      await savePath.saveGame(true);
    }
    page.recordAlbumUnlock(next.name);
    return true;
  }

  return {
    /** True when the creature has become the species. */
    async evolveTo(targetName: string): Promise<boolean> {
      const { pet: old } = play;
      if (!old || isHeldBack("Evolution")) return false;
      try {
        // The await matters: without it, the finally block would run while the evolution is still
        // under way and could abandon it.
        return await become(old, targetName);
      } finally {
        // The server has evolved it already: as what it is here, it could never be saved again.
        if (evolution.hasCommittedTransition()) await evolution.abandon();
      }
    },

    /** Lets the roster's egg follow the creature. Without a connection the save is made up for later. */
    async rebirthPartner(): Promise<boolean> {
      // Held through the egg choice and the build. If the page's creature changes during either,
      // succeed returns null.
      const { pet: old } = play;
      if (!old || isHeldBack("Rebirth")) return false;
      const isFusionDevice = isFusionDevicePet(old);
      const mayChoose = isFusionDevice && isEggRouteUnlocked(old, SECOND_FUSION_EGG);
      // The player is asked only when the second route is unlocked; otherwise, or on a refusal, it
      // is the first egg. For other devices the route is not used.
      const eggRoute = mayChoose && (await page.chooseSecondEgg()) ? SECOND_FUSION_EGG : FIRST_FUSION_EGG;
      const { rosterSettings: roster } = old;
      const start = isFusionDevice ? startSpeciesOfRoute(roster, eggRoute) : roster.startOmbrix;
      const species = speciesNamed(old, start ?? "");
      const egg = species && (await succeed(old, species));
      // No species was found or the creature was replaced meanwhile; the page is still untouched.
      if (!egg) return false;
      beginGeneration(egg, old, isFusionDevice ? { eggRoute } : {});
      put(egg);
      await savePath.saveGame(true, { rebirth: true });
      // Tells that the egg is on the page, whatever value saveGame returned.
      return true;
    },
  };
}

function speciesNamed({ ombrixData }: VPet, name: string): SpeciesEntry | undefined {
  // Both names are compared by their trimmedKey, not letter by letter, and the first match wins.
  return ombrixData.find((species) => trimmedKey(species.name) === trimmedKey(name));
}
