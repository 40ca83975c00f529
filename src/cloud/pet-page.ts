import type { SheetSize } from "../core/sprites/sheet-formats";
import type { VPet } from "../core/vpet";
import type { EvolutionMode } from "../data/pet-fields";
import type { RosterRecord } from "../data/rosters";
import type { PetSaveRecord } from "../data/save-record";
import type { EconomyAnswer, PetAnswer } from "./client/answers";

/** What these services change of the page's shared state. */
export interface PlayState {
  /** Loads, evolutions and rebirths put another object here: ask again after every `await`. */
  pet: VPet | null;
  /** Another device plays the creature; here it is only shown. */
  isPlayedElsewhere: boolean;
  /** The server's copy is being fetched; the creature waits for it. */
  isReconnecting: boolean;
}

/** What the page around the creature does for these services. */
export interface PetPage {
  /** Gets album, pictures, sounds and frame of a roster ready, whose creature is about to appear. */
  openRoster(roster: RosterRecord): Promise<unknown>;
  /** The size of a creature's sheet; null when the picture cannot be had. */
  loadSheet(asset: string): Promise<SheetSize | null>;
  /** Lends a creature that was just built what the page offers: tutorial, stored creatures, events and battles. */
  equipPet(pet: VPet): void;
  /** Gives a creature that was loaded its purse, its tutorial and the battle that it was waiting for. */
  welcomePet(pet: VPet, record: PetSaveRecord): unknown;
  /** Brings view, themes, backdrop and top bar in line with the creature, and draws. */
  refreshView(): void;
  /** The time that a load or a reconnection took is not lived through once more. */
  resetFrameClock(): void;

  /** Takes over the purse that came with an answer, if one did. */
  applyEconomy(answer: EconomyAnswer): unknown;
  /** Puts the energy that the creature has gained or spent into the purse. */
  persistPetEnergy(): void;
  /** Brings purse and frames in line with a creature that the server has just answered with. */
  refreshAccount(answer: PetAnswer): unknown;
  recordAlbumUnlock(speciesName: string): unknown;
  /** How the player wants evolutions to begin, as the settings of this device have it. */
  evolutionMode: { get(): EvolutionMode; set(mode: EvolutionMode): void };

  /** Tells the player that a creature cannot be shown, and offers the others. Nothing of it has been lost. */
  reportUnloadable(record: PetSaveRecord): unknown;
  /** Tells that a creature which is lent to this device has to wait for its next form. */
  reportOnlineOnly(change: "Evolution" | "Rebirth"): unknown;
  /** The server no longer knows the sign-in. The creature stays on the page meanwhile. */
  requireSignIn(): unknown;
  /** Lets the player choose between the eggs of the fusion device. */
  chooseSecondEgg(): Promise<boolean>;
  /** Shows the account's creatures; none is played. */
  openStorage(): unknown;
  openLowEnergyPopup(): unknown;
}
