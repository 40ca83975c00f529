import {
  moveOnlineSelection,
  onlineBattleOf,
  queueOnlineAction,
  setOnlineSearchQuery,
} from "../../core/battles/online-menus";
import type { VPet } from "../../core/vpet";
import type { PetScreen, PetSound } from "../../data/screens";
import { type SearchTarget, searchTextAfter } from "../input/canvas-search";

const LISTS: ReadonlySet<PetScreen> = new Set<PetScreen>([
  "ONLINE_INVITE_LIST",
  "ONLINE_DEFENDER_LIST",
  "ONLINE_RANKED_LIST",
]);

/** The server is asked when the player has stopped typing. */
const SEARCH_PAUSE_MS = 180;

/** Keys and search of the lists of other players. */
export function createOnlineLists(playSound: (sound: PetSound) => void) {
  let pause: ReturnType<typeof setTimeout> | undefined;

  function search(pet: VPet, text: string): void {
    setOnlineSearchQuery(pet, text);
    clearTimeout(pause);
    pause = setTimeout(() => {
      if (pet.screen === "ONLINE_INVITE_LIST") queueOnlineAction(pet, { type: "refresh-invite" });
    }, SEARCH_PAUSE_MS);
  }

  /** Letters search without a tap on the search box. */
  function editSearch(pet: VPet, key: string): boolean {
    const text = searchTextAfter(onlineBattleOf(pet).searchQuery, key);
    if (text !== null) search(pet, text);
    return text !== null;
  }

  return {
    /** Answers false for keys that the lists leave to the device's buttons. */
    key(pet: VPet, key: string): boolean {
      if (!LISTS.has(pet.screen)) return false;
      const step = key === "ArrowDown" ? 1 : key === "ArrowUp" ? -1 : 0;
      if (step !== 0) return moveOnlineSelection(pet, step);
      return pet.screen === "ONLINE_INVITE_LIST" && editSearch(pet, key);
    },

    searchBox: (pet: VPet): SearchTarget => ({
      label: "Search tamers or Ombrix",
      text: () => onlineBattleOf(pet).searchQuery,
      setText: (text) => search(pet, text),
      setFocused(isFocused) {
        onlineBattleOf(pet).searchFocused = isFocused;
      },
      step(direction) {
        if (moveOnlineSelection(pet, direction)) playSound("Cursor");
      },
      choose() {},
    }),
  };
}
