/*
 * Runs the settings panel: it holds the state, turns presses and keys into the same kind of hit,
 * and acts on that hit in one place. Items and layout are worked out afresh from the state
 * whenever they are needed, so a change of level, screen size or row availability is picked up by
 * the next call. Input and drawing go to the list, or to a view that stands in for it. Changes to
 * a setting may finish later, so the rows still waiting are tracked apart from the rest of the
 * state.
 */
import type { ScreenPoint } from "../../render/device-screen";
import { type WheelScale, wheelStep } from "../../render/touch/wheel-step";
import type { CanvasSize } from "../../render/view-modes";
import type { Logger } from "../../shared/logger";
import { clamp } from "../../shared/numbers";
import { insideRect } from "../../shared/rects";
import { answerRisk, confirmationKey } from "../overlays/confirmation";
import { panelFailureText } from "../overlays/failure-text";
import { isBackKey, isConfirmKey, type Panel, STEP_KEYS } from "../overlays/panel";
import type { PanelAttributes } from "../page-attributes";
import { type CategoryKey, type RowKey, rowInfo, type SettingsRows, settingsListItems } from "./categories";
import { drawSettingsOverlay } from "./draw";
import {
  hitSettingsOverlay,
  type SettingsHit,
  type SettingsState,
  scrollToRow,
  settingsLayout,
} from "./layout";

export interface SettingsPanelDeps {
  rows: SettingsRows;
  screenSize(): CanvasSize;
  playSound(sound: "Decision" | "Cursor"): void;
  onClose(): void;
  logger: Logger;
}

/** A picker that takes the place of the list until it closes itself. */
export interface SettingsView extends Omit<Panel, "attributes" | "question"> {
  attributes(): Partial<PanelAttributes>;
}

export interface SettingsPanel extends Panel {
  openCategory(key: CategoryKey): void;
  /** Null returns to the list. */
  showView(view: SettingsView | null): void;
}

const WHEEL: WheelScale = { scale: 0.3, min: 8, max: 34 };

export function createSettingsPanel(deps: SettingsPanelDeps): SettingsPanel {
  const { rows, screenSize, playSound, onClose, logger } = deps;
  // One object, changed in place, because drawing and hit testing are handed this same reference.
  const state: SettingsState = {
    activeCategory: null,
    selectedIndex: 0,
    scrollY: 0,
    confirm: null,
    error: "",
    hoverHit: null,
  };
  /** Rows whose last change has not finished. Choosing them again does nothing. */
  const busyRows = new Set<RowKey>();
  let view: SettingsView | null = null;

  const items = () => settingsListItems(rows, state.activeCategory);
  const layout = () => settingsLayout(screenSize(), items().length, state.scrollY);
  const hitAt = (point: ScreenPoint) => hitSettingsOverlay(state, layout(), point);

  // The index is clamped before the scroll is worked out, so stepping past either end stays on the
  // end row and keeps it in view.
  function select(index: number): void {
    state.selectedIndex = clamp(index, 0, items().length - 1);
    state.scrollY = scrollToRow(layout(), state.selectedIndex);
  }

  /** Returns whether the list moved. */
  function scrollBy(pixels: number): boolean {
    // Starts from the clamped offset of the layout, as the stored one may be too large after the
    // list has shrunk. At either end the offset stays the same and the result is false, which
    // keeps the wheel silent.
    const { scrollY, maxScroll } = layout();
    state.scrollY = clamp(scrollY + pixels, 0, maxScroll);
    return state.scrollY !== scrollY;
  }

  function showLevel(activeCategory: CategoryKey | null): void {
    const previous = state.activeCategory;
    // The level has to change before `select` runs, because `select` reads the items and layout of
    // the new level.
    Object.assign(state, { activeCategory, scrollY: 0, error: "", hoverHit: null });
    // Going back selects the category just left. If it is not in the list, `findIndex` gives -1,
    // which is clamped to the first row.
    select(activeCategory ? 0 : items().findIndex(({ key }) => key === previous));
  }

  // Runs the row's own `choose` and records a failure, whether thrown at once or by a later
  // rejection, so callers need not await it.
  async function changeSetting(key: RowKey, direction: 1 | -1): Promise<void> {
    if (busyRows.has(key)) return;
    state.error = "";
    try {
      const change = rows[key]?.choose?.(direction);
      // A result that is not a promise counts as finished, so the row is never marked busy.
      if (!(change instanceof Promise)) return;
      // Marked before the wait, so that a second choice in the meantime stops at the check above.
      busyRows.add(key);
      await change;
    } catch (error) {
      logger.warn(`Failed to change the setting "${key}":`, error);
      state.error = panelFailureText(error);
    }
    // Reached after success and after failure, since the catch block doesn't rethrow. Without it a
    // failed row could not be tried again.
    busyRows.delete(key);
  }

  function choose(index: number, direction: 1 | -1): void {
    const item = items()[index];
    if (!item) return;
    select(index);
    // The order of these cases matters: a category opens, a row without an action returns with no
    // sound, a row with a question waits for the answer, and the rest change at once.
    if (item.type === "settings-category") showLevel(item.key);
    else if (!rows[item.key]?.choose) return;
    else if (item.question) state.confirm = item.key;
    else void changeSetting(item.key, direction);
    // After the change, so that muting is silent and a new volume is heard at once.
    playSound(item.isStepper ? "Cursor" : "Decision");
  }

  function perform(hit: SettingsHit): void {
    if (hit.type === "item") {
      choose(hit.index, hit.direction);
      return;
    }
    playSound("Decision");
    // Kept before it is cleared, because the cases below need to know whether a question was
    // showing. With one, "back" just drops the question; without one, it closes the panel.
    const { confirm } = state;
    state.confirm = null;
    if (hit.type === "settings-back") showLevel(null);
    else if (!confirm) onClose();
    else if (hit.type === "confirm-yes") void changeSetting(confirm, 1);
  }

  function hitOfKey(key: string): SettingsHit | null {
    // A question takes all keys, so Enter can't reach the row behind it.
    if (state.confirm) {
      const type = confirmationKey(key);
      return type && { type };
    }
    // The keyboard has no left or right half, so Enter acts like a tap on the right half.
    if (isConfirmKey(key)) return { type: "item", index: state.selectedIndex, direction: 1 };
    if (isBackKey(key)) return { type: state.activeCategory ? "settings-back" : "back" };
    return null;
  }

  const list: SettingsView = {
    draw: (renderer) => drawSettingsOverlay(renderer, state, layout(), items()),
    hover(point) {
      state.hoverHit = point && hitAt(point);
      return state.hoverHit !== null;
    },
    press(point) {
      // The hit is fixed when the press starts, so a later tap acts on the row that was under the
      // point then.
      const hit = hitAt(point);
      const tap = () => hit && perform(hit);
      const { list: box, maxScroll } = layout();
      const canScroll = !state.confirm && maxScroll > 0 && insideRect(box, point.x, point.y);
      // On a list that can scroll the action waits for the tap, leaving room for a drag. Otherwise
      // it runs now and `void` makes the result undefined.
      return canScroll ? { tap, drag: scrollBy } : void tap();
    },
    key(key) {
      const hit = hitOfKey(key);
      const step = STEP_KEYS.get(key);
      if (hit) perform(hit);
      else if (step && !state.confirm) {
        select(state.selectedIndex + step);
        playSound("Cursor");
      }
    },
    wheel(deltaY) {
      if (!state.confirm && scrollBy(wheelStep(deltaY, WHEEL))) playSound("Cursor");
    },
    speak() {
      if (state.confirm) return `${rowInfo(state.confirm).question} Enter for yes, Escape for no.`;
      // The fallback covers an empty list, where there is no selected item to take a label from.
      const { label, value } = items()[state.selectedIndex] ?? {};
      return `Settings: ${[label, value, state.error].filter(Boolean).join(", ")}`;
    },
    attributes: () => ({}),
  };
  const shown = () => view ?? list;

  return {
    get isSeeThrough() {
      return shown().isSeeThrough;
    },
    draw: (renderer) => shown().draw(renderer),
    hover: (point) => shown().hover(point),
    press: (point) => shown().press(point),
    key: (key) => shown().key(key),
    wheel: (deltaY) => shown().wheel?.(deltaY),
    section: () => view?.section?.() ?? state.activeCategory ?? "root",
    question: () => (view ? null : state.confirm),
    risk: (input) =>
      answerRisk(layout().confirmation, input, (state.confirm && rowInfo(state.confirm).risk) || "cost"),
    speak: () => shown().speak(),
    // The attributes of the view are spread last, so they replace those of the list where both set
    // the same name.
    attributes: () => ({
      screen: "CANVAS_SETTINGS",
      canvasPanel: "settings",
      canvasPanelError: state.error,
      canvasPanelSelection: state.selectedIndex,
      canvasPanelScrollY: Math.round(state.scrollY),
      canvasPanelConfirm: state.confirm ?? "",
      canvasSettingsCategory: state.activeCategory ?? "",
      canvasSettingsVersion: rows.version?.value() ?? "",
      ...shown().attributes(),
    }),
    openCategory: showLevel,
    // The list keeps its category, selection and scroll offset under the view. The hover is
    // dropped because it belongs to what was showing before.
    showView(next) {
      view = next;
      state.hoverHit = null;
    },
  };
}
