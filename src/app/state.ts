import { NOBODY, type PlayerProfile } from "../account/player-profile";
import { type ContentAvailability, readContentAvailability } from "../cloud/content/content-availability";
import type { VPet } from "../core/vpet";

/**
 * What the parts of the page share. Few write here: whoever loads, evolves or stores the creature, the input, and the
 * start. All others take it as `Readonly<PageState>`.
 */
export interface PageState {
  /** The creature being played. Loads, evolutions and rebirths put another object here: ask again after every `await`. */
  pet: VPet | null;
  /** The place of the care bar that the keys have selected; -1 for none. */
  careMenuIndex: number;
  /** Another device plays the creature; here it is only shown. */
  isPlayedElsewhere: boolean;
  /** The server's copy is being fetched; the creature waits for it. */
  isReconnecting: boolean;
  /** The time for which the server has lent the creature to this device is over. */
  isLeaseOver: boolean;
  player: PlayerProfile;
  /** What the server offers this player to see and to hatch. */
  content: ContentAvailability;
}

export function createPageState(): PageState {
  return {
    pet: null,
    careMenuIndex: -1,
    isPlayedElsewhere: false,
    isReconnecting: false,
    isLeaseOver: false,
    player: NOBODY,
    content: readContentAvailability(),
  };
}

/** The creature as far as the player may do something with it here. */
export function playedPet({ pet, isPlayedElsewhere }: Readonly<PageState>): VPet | null {
  return isPlayedElsewhere ? null : pet;
}
