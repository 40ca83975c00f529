import type { SheetSize } from "../core/sprites/sheet-formats";
import type { VPet } from "../core/vpet";
import type { EvolutionMode } from "../data/pet-fields";
import type { RosterRecord } from "../data/rosters";
import type { PetSaveRecord } from "../data/save-record";
import type { EconomyResponse, PetResponse } from "./client/responses";

/** The part of the page state that the cloud services change. */
export interface SessionState {
  /** Replaced on load, evolution and rebirth: read it again after every `await`. */
  pet: VPet | null;
  /** When the pet last took a new form on this page, on the wall clock. */
  evolvedAt: number;
  /** Another device controls the pet; this one only mirrors it. */
  isPlayedElsewhere: boolean;
  /** The pet is paused while the server's copy is fetched. */
  isReconnecting: boolean;
  /** The pet is paused while it is stored or exchanged for another. */
  isSwitchingPet: boolean;
}

/** Callbacks from the cloud services into the page. */
export interface PetPage {
  /** Loads a roster's album, images, sounds and frame before its pet appears. */
  openRoster(roster: RosterRecord): Promise<unknown>;
  /** Returns the size of a sprite sheet; null if the image fails to load. */
  loadSheet(asset: string): Promise<SheetSize | null>;
  /**
   * Called for every new pet object, to install the page's hooks (tutorial, stored pets, events, battles).
   */
  onPetCreated(pet: VPet): void;
  /** Called after a pet is loaded from a record, to apply the economy and resume its tutorial or battle. */
  onPetLoaded(pet: VPet, record: PetSaveRecord): unknown;
  /** Updates view, themes, backdrop and top bar for the current pet, and redraws. */
  refreshView(): void;

  /** Applies the economy in a response, if it has one. */
  applyEconomy(response: EconomyResponse): unknown;
  /** Copies the pet's current energy into the economy. */
  syncPetEnergyToEconomy(): void;
  /** Refreshes the economy and frames after the server returns a pet. Frames are reconciled by default. */
  refreshAccount(response: PetResponse, options?: { reconcile: boolean }): unknown;
  recordAlbumUnlock(speciesName: string): unknown;
  /** The evolution mode in this device's settings. */
  evolutionMode: { get(): EvolutionMode; set(mode: EvolutionMode): void };

  /** Reports that a pet cannot be loaded and offers the others. Its data is kept. */
  reportUnloadable(record: PetSaveRecord): unknown;
  /** Reports that the change is unavailable during an offline lease. */
  reportOnlineOnly(change: "Evolution" | "Rebirth"): unknown;
  /** The session has expired. The pet stays loaded while the player signs in again. */
  requireSignIn(): unknown;
  /** Asks which fusion-device egg to start with; resolves to true for the second. */
  chooseSecondEgg(): Promise<boolean>;
  /** Opens the pet storage when no pet is active. */
  openStorage(): unknown;
  openLowEnergyPopup(): unknown;
}
