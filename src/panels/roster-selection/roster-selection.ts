import { type AlbumUnlocks, type EggOption, eggOptionsForDevice } from "../../core/eggs/egg-options";
import { type EggUnlockProgress, NO_EGG_PROGRESS } from "../../core/eggs/unlock-progress";
import type { RosterCategory, RosterRecord } from "../../data/rosters";
import { clamp, wrapIndex } from "../../shared/numbers";
import { LIST_ROW_HEIGHT, rosterListRect } from "./layout";
import {
  findRosterCategory,
  type RosterListSource,
  searchRosters,
  visibleRosterCategories,
} from "./roster-list";

/** What a point of the screen means. */
export type RosterSelectHit =
  | { type: "category"; category: RosterCategory; index: number }
  | { type: "row"; index: number }
  | {
      type:
        | "unlock-info-close"
        | "close"
        | "search"
        | "request-custom-roster"
        | "prev"
        | "next"
        | "back"
        | "hatch";
    };

/** The screen on which a player chooses what to hatch: a category, a roster or device, and there an egg. */
export interface RosterSelectState extends RosterListSource {
  active: boolean;
  /** "detail" shows a roster with one egg, "egg" leafs through the eggs of a device. */
  mode: "category" | "list" | "detail" | "egg";
  category: RosterCategory | null;
  categoryIndex: number;
  searchQuery: string;
  searchFocused: boolean;
  selectedIndex: number;
  scrollY: number;
  /** What the pointer rests on. */
  hoverHit: RosterSelectHit | null;
  /** A hatch is on its way. */
  loading: boolean;
  /** Tells what the selected egg waits for. */
  unlockDialog: boolean;
  unlocksByRoster: AlbumUnlocks;
  progression: EggUnlockProgress;
  eggOptions: readonly EggOption[];
  selectedEggIndex: number;
}

export type RosterSelectOptions = Pick<RosterSelectState, "rosters"> &
  Partial<Pick<RosterSelectState, "unlocksByRoster" | "progression" | "customRosterMarketplaceEnabled">>;

const LONGEST_SEARCH = 32;

export function createRosterSelectState({
  rosters,
  unlocksByRoster = {},
  progression = NO_EGG_PROGRESS,
  customRosterMarketplaceEnabled = false,
}: RosterSelectOptions): RosterSelectState {
  return {
    // A list of its own: the server may publish into the catalogue's while this one is open.
    rosters: [...rosters],
    unlocksByRoster,
    progression,
    customRosterMarketplaceEnabled,
    active: true,
    mode: "category",
    category: null,
    categoryIndex: 0,
    searchQuery: "",
    searchFocused: false,
    selectedIndex: 0,
    scrollY: 0,
    hoverHit: null,
    loading: false,
    unlockDialog: false,
    eggOptions: [],
    selectedEggIndex: 0,
  };
}

/** The rosters and devices of the open category that match the search. */
export function filterRosterList(state: RosterSelectState): readonly RosterRecord[] {
  const isOffered = visibleRosterCategories(state).some(({ id }) => id === state.category);
  return state.category && isOffered ? searchRosters(state.rosters, state.category, state.searchQuery) : [];
}

export function selectedRoster(state: RosterSelectState): RosterRecord | null {
  const list = filterRosterList(state);
  return list[clampPlace(state.selectedIndex, list)] ?? null;
}

export function selectedEggOption({ eggOptions, selectedEggIndex }: RosterSelectState): EggOption | null {
  return eggOptions[clampPlace(selectedEggIndex, eggOptions)] ?? null;
}

function clampPlace(place: number, list: readonly unknown[]): number {
  return clamp(place, 0, Math.max(0, list.length - 1));
}

/** Answers false when the search stays as it was. */
export function setRosterSearchQuery(state: RosterSelectState, text: string): boolean {
  const searchQuery = text.slice(0, LONGEST_SEARCH);
  if (searchQuery === state.searchQuery) return false;
  Object.assign(state, { searchQuery, selectedIndex: 0, scrollY: 0, hoverHit: null });
  return true;
}

/** Opens a category by its id, or by its place among those in sight. */
export function openRosterCategory(state: RosterSelectState, which: string | number): boolean {
  const categories = visibleRosterCategories(state);
  const categoryIndex =
    typeof which === "number"
      ? clampPlace(which, categories)
      : categories.findIndex(({ id }) => id === findRosterCategory(which));
  const category = categories[categoryIndex]?.id;
  if (!category) return false;
  beginList(state);
  Object.assign(state, { category, categoryIndex, mode: "list" });
  return true;
}

export function backToRosterCategories(state: RosterSelectState): void {
  const place = visibleRosterCategories(state).findIndex(({ id }) => id === state.category);
  if (place >= 0) state.categoryIndex = place;
  beginList(state);
  Object.assign(state, { category: null, mode: "category" });
}

function beginList(state: RosterSelectState): void {
  Object.assign(state, {
    searchQuery: "",
    searchFocused: false,
    selectedIndex: 0,
    scrollY: 0,
    hoverHit: null,
  });
}

export function backToRosterList(state: RosterSelectState): void {
  Object.assign(state, {
    mode: "list",
    eggOptions: [],
    selectedEggIndex: 0,
    unlockDialog: false,
    hoverHit: null,
  });
  scrollRosterRowIntoView(state, state.selectedIndex);
}

/** Tells what a locked egg waits for; answers false for one that is open. */
export function openEggUnlockInfo(state: RosterSelectState): boolean {
  if (selectedEggOption(state)?.unlocked !== false) return false;
  Object.assign(state, { unlockDialog: true, hoverHit: null });
  return true;
}

/** Eggs go round; everything else stops at its ends. Answers false when there is nothing to choose from. */
export function stepRosterSelection(state: RosterSelectState, step: number): boolean {
  state.unlockDialog = false;
  if (state.mode === "category") {
    state.categoryIndex = clampPlace(state.categoryIndex + step, visibleRosterCategories(state));
    state.hoverHit = null;
    return true;
  }
  if (state.mode === "egg") {
    if (state.eggOptions.length === 0) return false;
    state.selectedEggIndex = wrapIndex(state.selectedEggIndex + step, state.eggOptions.length);
    state.hoverHit = null;
    return true;
  }
  const list = filterRosterList(state);
  if (list.length === 0) return false;
  state.selectedIndex = clampPlace(state.selectedIndex + step, list);
  if (state.mode === "list") scrollRosterRowIntoView(state, state.selectedIndex);
  return true;
}

/** Whether the arrows of an egg or a roster lead to another one. */
export function canLeaf(state: RosterSelectState, direction: 1 | -1): boolean {
  if (state.mode === "egg") return state.eggOptions.length > 1;
  const list = filterRosterList(state);
  return list[clampPlace(state.selectedIndex, list) + direction] !== undefined;
}

/** Performs what concerns the selection alone; false for hits that the page performs. */
export function applyRosterSelectHit(state: RosterSelectState, hit: RosterSelectHit): boolean {
  switch (hit.type) {
    case "category":
      return openRosterCategory(state, hit.category);
    case "unlock-info-close":
      Object.assign(state, { unlockDialog: false, hoverHit: null });
      return true;
    case "row":
      return chooseRow(state, hit.index);
    case "prev":
    case "next":
      stepRosterSelection(state, hit.type === "next" ? 1 : -1);
      return true;
    default:
      return false;
  }
}

function chooseRow(state: RosterSelectState, index: number): boolean {
  const list = filterRosterList(state);
  const place = clampPlace(index, list);
  const roster = list[place];
  if (!roster) return false;
  state.selectedIndex = place;
  if (!openEggs(state, roster)) state.mode = "detail";
  Object.assign(state, { searchFocused: false, hoverHit: null });
  return true;
}

/**
 * Shows the eggs to choose from, beginning with the first that may be hatched, or the one that must be earned. False
 * for a roster that is hatched as it is.
 */
export function openEggs(state: RosterSelectState, roster: RosterRecord): boolean {
  if (!roster.isDeviceGroup && !roster.eggOptions?.length && !roster.eggUnlock) return false;
  const eggOptions = eggOptionsForDevice(roster, state.unlocksByRoster, state.progression);
  const selectedEggIndex = Math.max(
    0,
    eggOptions.findIndex(({ unlocked }) => unlocked),
  );
  Object.assign(state, { eggOptions, selectedEggIndex, mode: "egg", unlockDialog: false, hoverHit: null });
  return true;
}

/** Moves the list; answers whether it moved. */
export function scrollRosterList(state: RosterSelectState, distance: number, height?: number): boolean {
  if (state.mode !== "list") return false;
  const room = rosterListRect(state, { height }).h;
  const farthest = Math.max(0, filterRosterList(state).length * LIST_ROW_HEIGHT - room);
  const scrollY = clamp(state.scrollY + distance, 0, farthest);
  const isMoved = scrollY !== state.scrollY;
  state.scrollY = scrollY;
  return isMoved;
}

function scrollRosterRowIntoView(state: RosterSelectState, index: number, height?: number): void {
  const top = index * LIST_ROW_HEIGHT;
  const lowest = top + LIST_ROW_HEIGHT - rosterListRect(state, { height }).h;
  const wanted = top < state.scrollY ? top : Math.max(state.scrollY, lowest);
  scrollRosterList(state, wanted - state.scrollY, height);
}
