import { type AlbumUnlocks, type EggOption, eggOptionsForDevice } from "../../core/eggs/egg-options";
import { type EggUnlockProgress, NO_EGG_PROGRESS } from "../../core/eggs/unlock-progress";
import type { RosterCategory, RosterRecord } from "../../data/rosters";
import { clamp, wrapIndex } from "../../shared/numbers";
import { LIST_ROW_HEIGHT, rosterListRect } from "./layout";
import {
  findRosterCategory,
  matcherOf,
  type RosterListSource,
  searchRosters,
  visibleRosterCategories,
} from "./roster-list";

/** A control of the roster selection. */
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

/** State of the screen where the player picks a category, then a roster or device, then an egg. */
export interface RosterSelectState extends RosterListSource {
  active: boolean;
  /** "detail" shows a roster with one egg; "egg" pages through a device's eggs. */
  mode: "category" | "list" | "detail" | "egg";
  category: RosterCategory | null;
  categoryIndex: number;
  searchQuery: string;
  searchFocused: boolean;
  selectedIndex: number;
  scrollY: number;
  hoverHit: RosterSelectHit | null;
  /** A hatch request is pending. */
  loading: boolean;
  /** Whether the dialog with the selected egg's requirement is open. */
  unlockDialog: boolean;
  unlocksByRoster: AlbumUnlocks;
  progression: EggUnlockProgress;
  eggOptions: readonly EggOption[];
  selectedEggIndex: number;
}

export type RosterSelectOptions = Pick<RosterSelectState, "rosters"> &
  Partial<Pick<RosterSelectState, "unlocksByRoster" | "progression" | "customRosterMarketplaceEnabled">>;

const MAX_SEARCH_LENGTH = 32;

export function createRosterSelectState({
  rosters,
  unlocksByRoster = {},
  progression = NO_EGG_PROGRESS,
  customRosterMarketplaceEnabled = false,
}: RosterSelectOptions): RosterSelectState {
  return {
    // Copy the list: the catalogue can be updated while this screen is open.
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
  return list[clampIndex(state.selectedIndex, list)] ?? null;
}

export function selectedEggOption({ eggOptions, selectedEggIndex }: RosterSelectState): EggOption | null {
  return eggOptions[clampIndex(selectedEggIndex, eggOptions)] ?? null;
}

function clampIndex(place: number, list: readonly unknown[]): number {
  return clamp(place, 0, Math.max(0, list.length - 1));
}

/** Returns false if the query is unchanged. */
export function setRosterSearchQuery(state: RosterSelectState, text: string): boolean {
  const searchQuery = text.slice(0, MAX_SEARCH_LENGTH);
  if (searchQuery === state.searchQuery) return false;
  Object.assign(state, { searchQuery, selectedIndex: 0, scrollY: 0, hoverHit: null });
  return true;
}

/** Opens a category by id, or by index among the visible ones. */
export function openRosterCategory(state: RosterSelectState, which: string | number): boolean {
  const categories = visibleRosterCategories(state);
  const categoryIndex =
    typeof which === "number"
      ? clampIndex(which, categories)
      : categories.findIndex(({ id }) => id === findRosterCategory(which));
  const category = categories[categoryIndex]?.id;
  if (!category) return false;
  resetList(state);
  Object.assign(state, { category, categoryIndex, mode: "list" });
  return true;
}

export function backToRosterCategories(state: RosterSelectState): void {
  const place = visibleRosterCategories(state).findIndex(({ id }) => id === state.category);
  if (place >= 0) state.categoryIndex = place;
  resetList(state);
  Object.assign(state, { category: null, mode: "category" });
}

function resetList(state: RosterSelectState): void {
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

/** Opens the selected egg's requirement dialog. Returns false if the egg is already unlocked. */
export function openEggUnlockInfo(state: RosterSelectState): boolean {
  if (selectedEggOption(state)?.unlocked !== false) return false;
  Object.assign(state, { unlockDialog: true, hoverHit: null });
  return true;
}

/** Eggs wrap around; other lists stop at their ends. Returns false if the list is empty. */
export function stepRosterSelection(state: RosterSelectState, step: number): boolean {
  state.unlockDialog = false;
  if (state.mode === "category") {
    state.categoryIndex = clampIndex(state.categoryIndex + step, visibleRosterCategories(state));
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
  state.selectedIndex = clampIndex(state.selectedIndex + step, list);
  if (state.mode === "list") scrollRosterRowIntoView(state, state.selectedIndex);
  return true;
}

/** Whether there is another egg or roster in this direction. */
export function canPage(state: RosterSelectState, direction: 1 | -1): boolean {
  if (state.mode === "egg") return state.eggOptions.length > 1;
  const list = filterRosterList(state);
  return list[clampIndex(state.selectedIndex, list) + direction] !== undefined;
}

/** Applies a hit that only changes the selection. Returns false for hits that the caller must handle. */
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
  const place = clampIndex(index, list);
  const roster = list[place];
  if (!roster) return false;
  state.selectedIndex = place;
  if (!openEggs(state, roster)) state.mode = "detail";
  Object.assign(state, { searchFocused: false, hoverHit: null });
  return true;
}

/**
 * Opens the egg page at the first unlocked egg, or the first egg if all are locked. After a search, the eggs
 * that match it come first. Returns false for a roster without an egg choice.
 */
export function openEggs(state: RosterSelectState, roster: RosterRecord): boolean {
  if (!roster.isDeviceGroup && !roster.eggOptions?.length && !roster.eggUnlock) return false;
  const eggOptions = eggOptionsForDevice(roster, state.unlocksByRoster, state.progression);
  const isMatch = matcherOf(state.searchQuery);
  const matching = eggOptions.filter((egg) => isMatch(egg.roster));
  const candidates = matching.length > 0 ? matching : eggOptions;
  const first = candidates.find(({ unlocked }) => unlocked) ?? candidates[0];
  const selectedEggIndex = first ? eggOptions.indexOf(first) : 0;
  Object.assign(state, { eggOptions, selectedEggIndex, mode: "egg", unlockDialog: false, hoverHit: null });
  return true;
}

/** Returns whether the list moved. */
export function scrollRosterList(state: RosterSelectState, distance: number, height?: number): boolean {
  if (state.mode !== "list") return false;
  const room = rosterListRect(state, { height }).h;
  const maxScroll = Math.max(0, filterRosterList(state).length * LIST_ROW_HEIGHT - room);
  const scrollY = clamp(state.scrollY + distance, 0, maxScroll);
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
