import {
  ensureOnlineBattleState,
  moveOnlineSelection,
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

/** Debounce for the search request. */
const SEARCH_DEBOUNCE_MS = 180;

/** Keyboard, wheel and search handling for the lists of other players. */
export function createOnlineLists(playSound: (sound: PetSound) => void) {
  let debounceTimer: ReturnType<typeof setTimeout> | undefined;

  function search(pet: VPet, text: string): void {
    setOnlineSearchQuery(pet, text);
    clearTimeout(debounceTimer);
    debounceTimer = setTimeout(() => {
      if (pet.screen === "ONLINE_INVITE_LIST")
        queueOnlineAction(pet, { type: "refresh-invite", isSearch: true });
    }, SEARCH_DEBOUNCE_MS);
  }

  /** Typing searches even when the search box is not focused. */
  function editSearch(pet: VPet, key: string): boolean {
    const text = searchTextAfter(ensureOnlineBattleState(pet).searchQuery, key);
    if (text !== null) search(pet, text);
    return text !== null;
  }

  return {
    /** Returns false for keys that should go to the device buttons. */
    key(pet: VPet, key: string): boolean {
      if (!LISTS.has(pet.screen)) return false;
      const step = key === "ArrowDown" ? 1 : key === "ArrowUp" ? -1 : 0;
      if (step !== 0) return moveOnlineSelection(pet, step);
      return pet.screen === "ONLINE_INVITE_LIST" && editSearch(pet, key);
    },

    /** Any turn of the wheel, however small, moves the selection by one row. */
    wheel(pet: VPet, deltaY: number): boolean {
      if (!LISTS.has(pet.screen)) return false;
      moveOnlineSelection(pet, deltaY > 0 ? 1 : -1);
      return true;
    },

    searchBox: (pet: VPet): SearchTarget => ({
      label: "Search tamers or Ombrix",
      text: () => ensureOnlineBattleState(pet).searchQuery,
      setText: (text) => search(pet, text),
      setFocused(isFocused) {
        ensureOnlineBattleState(pet).searchFocused = isFocused;
      },
      step(direction) {
        if (moveOnlineSelection(pet, direction)) playSound("Cursor");
      },
      choose() {},
    }),
  };
}
