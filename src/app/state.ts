import { GUEST_PROFILE, type PlayerProfile } from "../account/player-profile";
import { type ContentAvailability, readContentAvailability } from "../cloud/content/content-availability";
import type { SessionState } from "../cloud/pet-page";
import type { VPet } from "../core/vpet";

/**
 * State shared across the page. Only start-up, input and the code that loads, evolves or stores the pet write to it.
 * Everything else takes it as `Readonly<PageState>`.
 */
export interface PageState extends SessionState {
  /** The care bar icon selected with the keyboard; -1 for none. */
  careMenuIndex: number;
  offlineLeaseExpired: boolean;
  player: PlayerProfile;
  /** Which rosters the server lets this player see and hatch. */
  content: ContentAvailability;
}

export function createPageState(): PageState {
  return {
    pet: null,
    evolvedAt: 0,
    careMenuIndex: -1,
    isPlayedElsewhere: false,
    isReconnecting: false,
    isSwitchingPet: false,
    offlineLeaseExpired: false,
    player: GUEST_PROFILE,
    content: readContentAvailability(),
  };
}

/** The active pet, or null while another device controls it. */
export function playedPet({ pet, isPlayedElsewhere }: Readonly<PageState>): VPet | null {
  return isPlayedElsewhere ? null : pet;
}
