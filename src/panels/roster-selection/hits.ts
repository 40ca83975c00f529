/*
 * Turns a point on the canvas into the control it touches, or null, without changing the state.
 * The point also carries the canvas size, from which the layout is computed. An open unlock dialog
 * takes precedence, then the close control, and after that the mode decides which helper looks
 * further.
 */
import type { ScreenPoint } from "../../render/device-screen";
import { insideRect } from "../../shared/rects";
import {
  LIST_ROW_HEIGHT,
  type RosterSelectLayout,
  rosterListRect,
  rosterSelectLayout,
  showsCommissionButton,
} from "./layout";
import { visibleRosterCategories } from "./roster-list";
import { canPage, filterRosterList, type RosterSelectHit, type RosterSelectState } from "./roster-selection";

/** Returns the control under a point. While the unlock dialog is open, only its button can be hit. */
export function hitRosterSelect(state: RosterSelectState, point: ScreenPoint): RosterSelectHit | null {
  const layout = rosterSelectLayout(point);
  if (!state.active) return null;
  if (state.unlockDialog) {
    return insideRect(layout.targets.unlockInfoClose, point.x, point.y)
      ? { type: "unlock-info-close" }
      : null;
  }
  if (insideRect(layout.targets.close, point.x, point.y)) return { type: "close" };
  if (state.mode === "category") return hitCategory(state, layout, point);
  return state.mode === "list" ? hitList(state, layout, point) : hitActions(state, layout, point);
}

function hitCategory(
  state: RosterSelectState,
  { categoryCard }: RosterSelectLayout,
  { x, y }: ScreenPoint,
): RosterSelectHit | null {
  const categories = visibleRosterCategories(state);
  const index = categories.findIndex((_, place) => insideRect(categoryCard(place), x, y));
  const category = categories[index]?.id;
  return category ? { type: "category", category, index } : null;
}

function hitList(
  state: RosterSelectState,
  { targets, customRequest }: RosterSelectLayout,
  point: ScreenPoint,
): RosterSelectHit | null {
  const { x, y } = point;
  if (insideRect(targets.search, x, y)) return { type: "search" };
  // The layout has a rectangle for this button even when it is not shown, so without the
  // visibility check it would swallow presses on the rows there.
  if (showsCommissionButton(state) && insideRect(customRequest, x, y))
    return { type: "request-custom-roster" };
  const list = rosterListRect(state, point);
  // Adding the scroll offset turns a screen position into one in the whole list: y 40 with the
  // list at 29 and a scroll of 30 gives floor(41 / 20), row 2.
  const index = Math.floor((y - list.y + state.scrollY) / LIST_ROW_HEIGHT);
  // The rectangle test rules out negative indexes, and the length test rules out the blank space
  // below a short list.
  const isRow = insideRect(list, x, y) && index < filterRosterList(state).length;
  return isRow ? { type: "row", index } : null;
}

const ACTIONS = ["prev", "next", "back", "hatch"] as const;

function hitActions(
  state: RosterSelectState,
  { targets }: RosterSelectLayout,
  { x, y }: ScreenPoint,
): RosterSelectHit | null {
  const type = ACTIONS.find((action) => insideRect(targets[action], x, y));
  const isDisabled = (type === "prev" && !canPage(state, -1)) || (type === "next" && !canPage(state, 1));
  return type && !isDisabled ? { type } : null;
}
