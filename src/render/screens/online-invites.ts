import {
  cancelOutgoingInvites,
  confirmInviteSelection,
  leaveInviteList,
  onlineBattleOf,
  selectOnlineRow,
} from "../../core/battles/online-menus";
import { firstVisibleRow, inviteRows, type StatusRow, type TargetRow } from "../../core/battles/player-lists";
import type { Pet } from "../../data/pet";
import { clamp } from "../../shared/numbers";
import { insideRectClosed, type LayoutRect } from "../../shared/rects";
import type { DeviceScreen } from "../device-screen";
import type { MenuHitId } from "../hits";
import { closeMenu, DONE, hitIndex } from "../menu-actions";
import { drawCenteredFittedText, pixelFontName } from "../text/text-fitting";
import { THEME } from "../theme";
import { type CanvasSize, screenSize } from "../view-modes";
import { drawPrimaryButton, drawSecondaryButton, drawTitledPanel } from "../widgets/menu-controls";
import { ACTION_ROW, largePanel } from "../widgets/menu-layouts";
import { drawPlayerRow, type RowTexts, scrollRows, spokenRow } from "../widgets/player-lists";
import { drawListScrollbar } from "../widgets/scrolling";
import { drawSearchBox } from "../widgets/search-box";

const TITLE = "ONLINE TAMERS";

/** The players that can be invited to a battle. */
export const onlineInvites: DeviceScreen = {
  draw(renderer, pet) {
    const { state, layout, rows, selected, visible, button } = contentOf(pet, renderer.bufferCanvas);
    const { panel, search, list, actions } = layout;
    const hint = renderer.hoverMenuHint;
    drawTitledPanel(renderer, panel, TITLE, { close: false });
    const { searchQuery: query, searchFocused } = state;
    drawSearchBox(renderer, search, {
      query,
      focused: searchFocused || query !== "",
      hovered: hint === "ONLINE_SEARCH",
    });
    if (rows.length === 0) {
      const { x, y, w, h } = list;
      const top = y + Math.floor((h - renderer.font.height) / 2);
      drawCenteredFittedText(renderer, "NO DATA", x, top, w, THEME.textDim);
    }
    for (const { row, box, index } of visible) {
      drawPlayerRow(renderer, box, describe(row), {
        selected: index === selected,
        hovered: hint === `ONLINE_ROW_${index}`,
      });
    }
    if (rows.length > layout.rows.length) {
      const visibleFraction = layout.rows.length / rows.length;
      const position = selected / (rows.length - 1);
      drawListScrollbar(renderer, { ...list, x: list.x + list.w + 1 }, { visibleFraction, position });
    }
    drawSecondaryButton(renderer, actions.left, "BACK", hint === "BACK");
    const { label, hit, disabled = false } = button;
    drawPrimaryButton(renderer, actions.right, label, { hovered: hint === hit, disabled });
  },

  speak(pet, { bufferCanvas }) {
    const { rows, selected } = contentOf(pet, bufferCanvas);
    const row = rows[selected];
    return `${TITLE}: ${spokenRow(row && describe(row))}`;
  },

  hit(point, pet) {
    const { layout, visible, button } = contentOf(pet, point);
    const isOn = (box: LayoutRect) => insideRectClosed(box, point.x, point.y);
    if (isOn(layout.search)) return "ONLINE_SEARCH";
    const row = visible.find(({ box }) => isOn(box));
    if (row) return `ONLINE_ROW_${row.index}`;
    if (isOn(layout.actions.left)) return "BACK";
    return isOn(layout.actions.right) ? button.hit : null;
  },

  act(hit, pet) {
    if (hit.startsWith("ONLINE_ROW_")) selectOnlineRow(pet, hitIndex(hit));
    else if (hit === "ONLINE_SEND_INVITE" || hit === "ONLINE_REFRESH") confirmInviteSelection(pet);
    else if (hit === "BACK") leaveInviteList(pet);
    else if (hit === "CLOSE") {
      // A player who leaves the list is no longer available to fight.
      cancelOutgoingInvites(pet);
      return closeMenu(pet);
    } else return null;
    return DONE;
  },

  scroll: (pixels, pet) => scrollRows(pet, pixels),
  bounds: (size) => onlineListLayout(size).panel,
};

/** Two visible rows, with the buttons below. */
export function onlineListLayout(size: Partial<CanvasSize>) {
  const panel = largePanel(screenSize(size));
  const inner = { x: panel.x + 5, w: panel.w - 10 };
  const search = { ...inner, y: panel.y + 13, h: 11 };
  const top = search.y + search.h + 3;
  const actionY = panel.y + panel.h - ACTION_ROW;
  const rowHeight = Math.floor((actionY - top - 5) / 2);
  const leftWidth = Math.floor(0.4 * (panel.w - 14));
  const rightWidth = inner.w - leftWidth - 4;
  return {
    panel,
    search,
    /** The area covered by the rows. */
    list: { ...inner, y: top, h: 2 * rowHeight + 2 },
    rows: [0, 1].map((index) => ({ ...inner, y: top + index * (rowHeight + 2), h: rowHeight })),
    actions: {
      left: { x: inner.x, y: actionY, w: leftWidth, h: 11 },
      right: { x: panel.x + panel.w - rightWidth - 5, y: actionY, w: rightWidth, h: 11 },
    },
  };
}

function contentOf(pet: Pet, size: Partial<CanvasSize>) {
  const state = onlineBattleOf(pet);
  const layout = onlineListLayout(size);
  const rows = inviteRows(state);
  const selected = clamp(state.selection, 0, Math.max(0, rows.length - 1));
  const first = firstVisibleRow(rows.length, selected, layout.rows.length);
  const visible = layout.rows.flatMap((box, place) => {
    const row = rows[first + place];
    return row ? [{ row, box, index: first + place }] : [];
  });
  return { state, layout, rows, selected, visible, button: mainButton(rows[selected]) };
}

function describe(row: TargetRow | StatusRow): RowTexts {
  if (row.kind === "status") return row;
  const { player, activeOmbrix, wins = 0 } = row.target;
  const isPending = row.pendingInvitation !== null;
  return {
    partner: activeOmbrix,
    title: pixelFontName(player?.name, "TAMER"),
    meta: isPending ? "INVITE PENDING" : `${pixelFontName(activeOmbrix?.name, "PARTNER")} / ${wins}W`,
    isHighlighted: isPending,
  };
}

function mainButton(row?: TargetRow | StatusRow): { label: string; hit: MenuHitId; disabled?: boolean } {
  if (row?.kind !== "target") return { label: "REFRESH", hit: "ONLINE_REFRESH" };
  const isPending = row.pendingInvitation !== null;
  return { label: isPending ? "PENDING" : "INVITE", hit: "ONLINE_SEND_INVITE", disabled: isPending };
}
