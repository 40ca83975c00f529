/*
 * Connects the roster selection's state and rules to the page: drawing, speech, sounds, keys,
 * pointer, wheel and the search box. `open` creates one mutable state object, and the layer hands
 * it to the handlers, which change it in place. Keys and presses meet in `choose` and `perform`;
 * those either change the state or, for closing, going back, hatching and commissions, reach
 * outside it. A hatch marks the state as loading, which blocks input until the attempt has
 * settled.
 */
import type { EggOption } from "../../core/eggs/egg-options";
import type { RosterRecord } from "../../data/rosters";
import type { PetSound } from "../../data/screens";
import { isBackKey, isConfirmKey, STEP_KEYS } from "../../panels/overlays/panel";
import { drawRosterSelect } from "../../panels/roster-selection/draw";
import { hitRosterSelect } from "../../panels/roster-selection/hits";
import { rosterName, visibleRosterCategories } from "../../panels/roster-selection/roster-list";
import {
  applyRosterSelectHit,
  backToRosterCategories,
  backToRosterList,
  createRosterSelectState,
  openEggs,
  openEggUnlockInfo,
  openRosterCategory,
  type RosterSelectHit,
  type RosterSelectOptions,
  type RosterSelectState,
  scrollRosterList,
  selectedEggOption,
  selectedRoster,
  setRosterSearchQuery,
  stepRosterSelection,
} from "../../panels/roster-selection/roster-selection";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { type WheelScale, wheelStep } from "../../render/touch/wheel-step";
import type { Layer, ScreenPress } from "../device/layers";
import { type CanvasSearch, type SearchTarget, searchTextAfter } from "../input/canvas-search";

const WHEEL: WheelScale = { scale: 0.3, min: 8, max: 34 };

export interface RosterSelectionDeps {
  renderer: CanvasRenderer;
  search: CanvasSearch;
  playSound(sound: PetSound): void;
  /** Creates the egg and enters the game. Rejects if the egg cannot be created. */
  hatch(choice: { roster: RosterRecord; egg: EggOption | null }): Promise<unknown>;
  /** The player closed the selection without hatching. */
  onCancel(): unknown;
  onFailure(error: unknown): unknown;
  /** Opens the page for requesting a custom roster. */
  openCommissions(): void;
}

/** The screen on which the player chooses what to hatch. */
export function createRosterSelection(deps: RosterSelectionDeps) {
  const { renderer, search, playSound } = deps;
  // Each `open` makes a new object, so its identity tells work that was awaiting whether its own
  // selection is still showing.
  let selection: RosterSelectState | null = null;

  // Also works when nothing is open, as `open` relies on. It does not call `onCancel`, because a
  // finished hatch closes the selection too.
  function close(): void {
    search.end();
    selection = null;
  }

  // Reached by button and by key from the detail and egg pages. On the egg page the chosen egg
  // names its own roster; on the detail page there is no egg yet and the selected roster counts.
  async function hatchSelected(state: RosterSelectState): Promise<void> {
    const egg = state.mode === "egg" ? selectedEggOption(state) : null;
    const roster = egg?.roster ?? selectedRoster(state);
    // A truthy result from `openEggUnlockInfo` means that the requirement of a locked egg is now
    // showing, so the attempt ends here.
    if (!roster || openEggUnlockInfo(state)) return;
    // The arrow keys can move from a single-egg roster to a device with several eggs: show those first.
    if (!egg && openEggs(state, roster)) return;
    // Set before the first await, so that a second press directly after the first already finds
    // it.
    state.loading = true;
    try {
      await deps.hatch({ roster, egg });
      // `hatch` may have closed the selection itself, and another may have been opened since. That
      // newer one must stay open.
      if (selection === state) close();
    } catch (error) {
      // Cleared before the failure is reported, and the mode is untouched, so the player can retry
      // from the same page.
      state.loading = false;
      await deps.onFailure(error);
    }
  }

  // Goes one level up: from egg or detail to the list, from there to the categories, and from
  // those out of the selection.
  function goBack(state: RosterSelectState): void {
    if (state.mode === "category") cancel();
    else if (state.mode === "list") {
      search.end({ restoresFocus: true });
      backToRosterCategories(state);
    } else backToRosterList(state);
  }

  // Closing comes first, so the selection is already gone when `onCancel` opens whatever comes
  // next.
  function cancel(): void {
    close();
    void deps.onCancel();
  }

  // What confirming means on each page. The list reuses the row hit, so the keyboard opens a
  // roster by the same rules as a tap.
  function choose(state: RosterSelectState): void {
    if (state.mode === "category") openRosterCategory(state, state.categoryIndex);
    else if (state.mode === "list") applyRosterSelectHit(state, { type: "row", index: state.selectedIndex });
    else void hatchSelected(state);
  }

  /** Hits that have effects outside the selection's own state. */
  const pageActions: Partial<Record<RosterSelectHit["type"], (state: RosterSelectState) => unknown>> = {
    close: cancel,
    back: goBack,
    hatch: hatchSelected,
    "request-custom-roster": deps.openCommissions,
  };

  // Page actions sound before they run. Other hits sound only if they changed something, so a
  // press without effect stays silent.
  function perform(state: RosterSelectState, hit: RosterSelectHit): void {
    const action = pageActions[hit.type];
    if (action) {
      playSound("Decision");
      void action(state);
    } else if (applyRosterSelectHit(state, hit)) playSound(hit.type === "row" ? "select" : "Cursor");
  }

  // The search reads and writes the query through these functions, so it sees the current text
  // even after `editSearch` has changed it.
  function searchBox(state: RosterSelectState): SearchTarget {
    return {
      label: "Search rosters",
      text: () => state.searchQuery,
      setText: (text) => void setRosterSearchQuery(state, text),
      setFocused: (isFocused) => {
        state.searchFocused = isFocused;
      },
      step: (direction) => step(state, direction),
      choose: () => {
        playSound("Decision");
        choose(state);
      },
    };
  }

  function step(state: RosterSelectState, direction: number): void {
    if (stepRosterSelection(state, direction)) playSound("Cursor");
  }

  /** On the list, typing searches even when the search box is not focused. */
  function editSearch(state: RosterSelectState, { key }: KeyboardEvent): boolean {
    const { searchQuery } = state;
    // Space confirms while the query is empty.
    if (state.mode !== "list" || (key === " " && !searchQuery)) return false;
    // Null means that the key does not edit text, and `pressKey` goes on to treat it as
    // navigation.
    const text = searchTextAfter(searchQuery, key);
    if (text === null) return false;
    // Only added text moves the focus: going from "mar" to "mars" sets it, while deleting the "s"
    // leaves it as it was.
    if (text.length > searchQuery.length) state.searchFocused = true;
    setRosterSearchQuery(state, text);
    return true;
  }

  // Returns whether the key was used. The order matters: an open dialog comes before the search,
  // and the search before navigation.
  function pressKey(state: RosterSelectState, event: KeyboardEvent): boolean {
    const isConfirm = isConfirmKey(event.key);
    const isBack = isBackKey(event.key);
    // While the requirement is showing, other keys are swallowed too, so that they cannot move the
    // selection behind it.
    if (state.unlockDialog) {
      if (isConfirm || isBack) perform(state, { type: "unlock-info-close" });
      return true;
    }
    // Comes before the back key, so that Escape clears a query first and leaves the list only on
    // the next press.
    if (editSearch(state, event)) return true;
    const direction = STEP_KEYS.get(event.key);
    if (direction) step(state, direction);
    else if (isBack) perform(state, { type: "back" });
    else if (isConfirm) {
      playSound("Decision");
      choose(state);
    } else return false;
    return true;
  }

  function press(state: RosterSelectState, point: ScreenPress) {
    // During a hatch the press hits nothing, but it is still consumed and does not reach what lies
    // below.
    const hit = state.loading ? null : hitRosterSelect(state, point);
    state.hoverHit = hit;
    if (hit?.type === "search") {
      playSound("Cursor");
      search.begin(searchBox(state), point.event);
      return true;
    }
    // A press anywhere but on the search box ends typing before the hit takes effect.
    search.end();
    // A press on the list may turn into a scroll, so a row waits for the release; acting at once
    // would open a roster on every drag. Empty space can be dragged as well, but its tap does
    // nothing.
    if (state.mode === "list" && (hit === null || hit.type === "row")) {
      const drag = (step: number) => void scrollRosterList(state, step, point.height);
      return { tap: () => hit && perform(state, hit), drag };
    }
    if (hit) perform(state, hit);
    return true;
  }

  const layer: Layer = {
    isOpen: () => selection !== null,
    isOpaque: true,
    draw: () => void (selection && drawRosterSelect(renderer, selection)),
    speak: () => (selection ? spokenSelection(selection) : ""),
    placeAt: () => selection && (selection.unlockDialog ? "locked" : selection.mode),
    // The pages with the HATCH button.
    question: () => selection && ["detail", "egg"].includes(selection.mode),
    // A key counts by whether it confirms, whatever the page; a pointer counts only on the hatch
    // button.
    risk(input) {
      const isHatching =
        "key" in input
          ? isConfirmKey(input.key)
          : selection && hitRosterSelect(selection, input)?.type === "hatch";
      return isHatching ? "cost" : null;
    },
    press: (point) => selection !== null && press(selection, point),
    hover(point) {
      if (!selection) return undefined;
      selection.hoverHit = selection.loading ? null : hitRosterSelect(selection, point);
      return selection.hoverHit !== null;
    },
    leave: () => void (selection && Object.assign(selection, { hoverHit: null })),
    // False while closed, which leaves the key to others. While loading, each key is used up
    // without effect.
    key: (event) => selection !== null && (selection.loading || pressKey(selection, event)),
    wheel(deltaY) {
      if (!selection || deltaY === 0) return false;
      const { height } = renderer.bufferCanvas;
      // Only the list scrolls by distance. Elsewhere one wheel event moves one entry, whatever its
      // size: a `deltaY` of 120 and one of 3 both step by 1.
      if (selection.mode !== "list") step(selection, Math.sign(deltaY));
      else if (scrollRosterList(selection, wheelStep(deltaY, WHEEL), height)) playSound("Cursor");
      return true;
    },
  };

  return {
    layer,
    open(options: RosterSelectOptions): void {
      // Drops an earlier selection and its search without reporting a cancellation.
      close();
      selection = createRosterSelectState(options);
    },
    close,
    /** Null while the selection is closed. */
    state: () => selection,
  };
}

/**
 * The text follows the state from the most to the least pressing: a running hatch hides the rest,
 * then come the category, the egg and the roster.
 */
function spokenSelection(state: RosterSelectState): string {
  if (state.loading) return "Hatching";
  if (state.mode === "category") {
    return `Choose a roster type. ${visibleRosterCategories(state)[state.categoryIndex]?.label ?? ""}`;
  }
  const egg = state.mode === "egg" ? selectedEggOption(state) : null;
  if (egg) return `${egg.label}. ${egg.unlocked ? "Press Enter to hatch." : `Locked: ${egg.requirement}`}`;
  const roster = selectedRoster(state);
  // A search without matches leaves no roster selected.
  if (!roster) return "No rosters found";
  return state.mode === "detail" ? `${rosterName(roster)}. Press Enter to hatch.` : rosterName(roster);
}
