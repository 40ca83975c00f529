import type { VPet } from "../core/vpet";

/**
 * What the parts of the page share. Few write here: whoever loads, evolves or stores the creature, and the input.
 * All others take it as `Readonly<PageState>`.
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
}

export function createPageState(): PageState {
  return {
    pet: null,
    careMenuIndex: -1,
    isPlayedElsewhere: false,
    isReconnecting: false,
    isLeaseOver: false,
  };
}
