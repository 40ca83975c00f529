import { findRosterEntry } from "../../core/catalogue/find-species";
import { resolveRosterId } from "../../core/catalogue/roster-ids";
import { syncGameClock } from "../../core/clock/game-clock";
import { eggRouteRoster } from "../../core/eggs/egg-route";
import { attachLegacySpecies } from "../../core/saving/legacy-species";
import { applyPetPosition, isSamePetIdentity, petIdentity } from "../../core/saving/live-presentation";
import type { LocalSaveStore } from "../../core/saving/local-save";
import { catchUpSleepOffline } from "../../core/sleep/sleep-recovery";
import type { VPet } from "../../core/vpet";
import { legacySpeciesRosters } from "../../data/built-in/roster-tables";
import type { PetIdentity } from "../../data/live-presentation";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import type { PetSaveRecord } from "../../data/save-record";
import { isFusionDevicePet } from "../../shared/device-lines";
import { chainByKey } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import type { PetAnswer } from "../client/answers";
import type { CloudClient } from "../client/cloud-client";
import type { EvolutionController } from "../evolution/evolution-controller";
import type { GameplaySettingsSync } from "../evolution/gameplay-settings";
import type { PetPage, PlayState } from "../pet-page";
import type { PetSession } from "../saving/pet-session";
import type { SavePath } from "../saving/save-path";
import type { SetSyncStatus } from "../saving/sync-status";
import type { ServerTraining } from "../training/server-training";
import type { BuildPet } from "./pet-builder";

export interface PetLoaderDeps {
  client: Pick<CloudClient, "isAuthenticated" | "deviceType" | "getActivePet" | "getMobilePet">;
  session: PetSession;
  play: PlayState;
  page: PetPage;
  buildPet: BuildPet;
  findRoster(id: string): RosterRecord | null | undefined;
  localSave: Pick<LocalSaveStore, "backUp">;
  settings: Pick<GameplaySettingsSync, "resolve">;
  evolution: Pick<EvolutionController, "resume">;
  savePath: Pick<SavePath, "saveGame">;
  training: Pick<ServerTraining, "recover">;
  setSyncStatus: SetSyncStatus;
  now(): number;
  logger: Logger;
}

/** A creature's place in the catalogue. */
interface Home {
  record: PetSaveRecord;
  roster: RosterRecord;
  species: SpeciesEntry;
}

export type PetLoader = ReturnType<typeof createPetLoader>;

/** Brings the creature of a record to life. */
export function createPetLoader(deps: PetLoaderDeps) {
  const { client, session, play, page, savePath, logger } = deps;
  const inTurn = chainByKey();

  /** Puts the creature of the active record on the page; false when there is none or it cannot be shown here. */
  const loadGame = (): Promise<boolean> =>
    inTurn("load", async () => {
      const stored = session.activeRecord();
      if (!stored) return false;
      const home = findHome(stored);
      if (home) await Promise.all([page.openRoster(home.roster), deps.settings.resolve()]);
      const pet = home && (await revive(home));
      if (!pet) {
        logger.error(`The creature "${stored.name}" of "${stored.rosterId}" cannot be shown.`);
        // Whatever is on the page now would be saved in its place.
        play.pet = null;
        deps.localSave.backUp();
        page.reportUnloadable(stored);
        return false;
      }
      await welcome(pet, home.record);
      return true;
    });

  /** The record as the present catalogue has it. An unknown creature is never taken for another one. */
  function findHome(stored: PetSaveRecord): Home | null {
    const rosterId = resolveRosterId(stored.rosterId || stored.rosterSettings?.id);
    const ownRoster = deps.findRoster(rosterId);
    if (!ownRoster) return null;
    const eggRosterId = stored.eggRosterId || stored.rosterSettings?.eggRosterId;
    const eggRoster = (eggRosterId && deps.findRoster(resolveRosterId(eggRosterId))) || ownRoster;
    const eggRouteId = stored.eggRouteId || stored.wendalEggRoute || eggRoster.id;
    const { rosterData: roster, state: record } = attachLegacySpecies(
      eggRouteRoster(ownRoster, eggRoster),
      { ...stored, rosterId, eggRosterId: eggRoster.id, eggRouteId },
      legacySpeciesRosters,
    );
    const species = findRosterEntry(roster, { ...record, name: record.name || record.ombrixName });
    return species && { record, roster, species };
  }

  async function revive({ record, roster, species }: Home): Promise<VPet | null> {
    try {
      const { ombrixData, questsData } = roster;
      const pet = await deps.buildPet(species, { ombrixData, questsData, roster });
      pet.fromState(record);
      return pet;
    } catch (error) {
      logger.error("Failed to read a creature:", error);
      return null;
    }
  }

  async function welcome(pet: VPet, record: PetSaveRecord): Promise<void> {
    const place = play.pet && petIdentity(play.pet);
    play.pet = pet;
    const isGuest = !client.isAuthenticated();
    const hasSleptOn = isGuest && catchUp(pet, record);
    const isRepaired = Boolean(pet._speciesDefinitionMigrated || pet._wendalRecoveredBattleForm);
    pet._speciesDefinitionMigrated = false;
    delete pet._wendalRecoveredBattleForm;

    try {
      await page.welcomePet(pet, record);
    } catch (error) {
      logger.warn("The creature is here, but not all that belongs to it:", error);
    }
    // It may have become what it is while this page was not there.
    page.recordAlbumUnlock(pet.name);
    if (isFusionDevicePet(pet)) learnFromAlbum(pet);
    showAt(pet, place);
    page.resetFrameClock();
    deps.evolution.resume(record);
    if (isGuest || session.getCurrentPetId() === null) deps.setSyncStatus("local", "Local");
    else deps.setSyncStatus("synced", "Synced");
    if (hasSleptOn || isRepaired) void savePath.saveGame(true);
    void deps.training.recover();
  }

  /** A guest's creature has slept on while the page was closed; others are the server's to bring up to date. */
  function catchUp(pet: VPet, { lastPlayed }: PetSaveRecord): boolean {
    if (!lastPlayed || !catchUpSleepOffline(pet, lastPlayed, deps.now())) return false;
    pet.checkState();
    pet.refreshMood();
    return true;
  }

  /** Plays the creature of an answer; false when it cannot be shown here. One that is ahead of it goes on as it is. */
  async function playPet(answer: PetAnswer, options: { force?: boolean } = {}): Promise<boolean> {
    const taken = session.takeServerPet(answer, options);
    const isShown = taken ? await show(taken.record) : play.pet !== null || (await loadGame());
    if (taken?.hasUnsent && play.pet) play.pet._needsSave = true;
    return isShown;
  }

  /** Puts another record of the creature on the page, without interrupting it where that is possible. */
  async function show(record: PetSaveRecord): Promise<boolean> {
    const { pet } = play;
    // What a scene or a menu shows is not in the record.
    if (pet?.screen !== "GAME" || !isSamePetIdentity(pet, record)) return loadGame();
    const place = petIdentity(pet);
    pet.fromState(record);
    showAt(pet, place);
    return true;
  }

  function showAt(pet: VPet, place: PetIdentity | null): void {
    applyPetPosition(pet, place);
    syncGameClock(pet);
    page.refreshView();
  }

  /** The creature that this device plays, as the server has it. */
  const readControlledPet = (): Promise<PetAnswer> =>
    client.deviceType === "mobile" ? client.getMobilePet() : client.getActivePet();

  return {
    loadGame,
    playPet,
    readControlledPet,

    /** Reads the creature anew after the server has changed it; fails when it is not the expected one. */
    async reloadCurrentPet(expectedId?: number): Promise<PetAnswer> {
      const answer = await readControlledPet();
      if (!answer.state) throw new Error("Controlled Ombrix was not found");
      if (expectedId !== undefined && answer.id !== expectedId) throw new Error("Controlled Ombrix changed");
      await playPet(answer);
      return answer;
    },
  };
}

/** Routes of the fusion device ask for species of the album, which lists other marks too. */
function learnFromAlbum(pet: VPet): void {
  const species = pet._fieldGuideUnlocks.filter((entry) => !entry.startsWith("__"));
  pet.wendalAlbumUnlocks = [...new Set([...(pet.wendalAlbumUnlocks ?? []), ...species])];
}
