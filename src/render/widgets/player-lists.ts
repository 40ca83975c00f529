/*
 * Turns a short description of a player list into a complete device screen, and draws the rows.
 * Drawing, speech, hit tests and risk checks each call contentOf, which derives the layout, the
 * selection and the visible rows afresh from the pet's battle state, so they agree without a
 * cache. Scrolling moves the selection instead of an offset, and the window of visible rows
 * follows from the selection. The one thing remembered here between calls is each pet's unused
 * scroll distance.
 */
import { ensureOnlineBattleState, moveOnlineSelection } from "../../core/battles/online-menus";
import { type StatusRow, scrollWindowStart } from "../../core/battles/player-lists";
import type { OnlineBattleState, PartnerPet } from "../../data/online-battles";
import type { Pet } from "../../data/pet";
import { clamp } from "../../shared/numbers";
import { insideRectClosed, type LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen } from "../device-screen";
import type { MenuHitId } from "../hits";
import { drawPartner, PARTNER_SIZE } from "../images/species-sheets";
import { drawBox } from "../pixel-shapes";
import { drawCenteredFittedText, drawPingPongText } from "../text/text-fitting";
import { THEME } from "../theme";
import type { Risk } from "../touch/unread";
import { type CanvasSize, screenSize } from "../view-modes";
import { drawPrimaryButton, drawSecondaryButton, drawTitledPanel } from "./menu-controls";
import { ACTION_ROW, largePanel } from "./menu-layouts";
import { drawYouBadge, OWN_COLOUR, YOU_BADGE } from "./own-markers";
import { drawListScrollbar } from "./scrolling";
import { drawSearchBox } from "./search-box";

export interface RowTexts {
  title: string;
  /** The second line, if the row has one. */
  meta?: string;
  /** Draws the second line in the accent colour. */
  isHighlighted?: boolean;
  /** Omit the key for a row without a sprite. Null or undefined draws the placeholder. */
  partner?: PartnerPet | null | undefined;
}

export interface PlayerListButton {
  label: string;
  hit: MenuHitId;
  disabled?: boolean;
  risk?: Risk;
}

/** A list of players with two buttons below it. */
export interface PlayerList<Row> {
  screen: "ONLINE_INVITE_LIST" | "ONLINE_DEFENDER_LIST";
  title: string;
  rowsOf(state: OnlineBattleState): (Row | StatusRow)[];
  describe(row: Row): RowTexts;
  left: PlayerListButton;
  /** Returns the right-hand button for the selected row. */
  right(row: Row | StatusRow | undefined): PlayerListButton;
  act: DeviceScreen["act"];
}

/** Two visible rows, with the buttons below. */
export function onlineListLayout(
  screen: "ONLINE_INVITE_LIST" | "ONLINE_DEFENDER_LIST",
  size: Partial<CanvasSize>,
) {
  const panel = largePanel(screenSize(size));
  const inner = { x: panel.x + 5, w: panel.w - 10 };
  const search = { ...inner, y: panel.y + 13, h: 11 };
  // The invite list starts below its search box and the defender list starts higher, without one.
  // The search rectangle is returned for both, so a caller has to check the screen before using
  // it.
  const top = screen === "ONLINE_INVITE_LIST" ? search.y + search.h + 3 : panel.y + 17;
  const actionY = panel.y + panel.h - ACTION_ROW;
  // The 5 pixels are the gap of 2 between the rows and at least 3 above the buttons. For a panel
  // with y 3 and height 122, the buttons start at 111. Invite rows start at 30 and are 38 high, so
  // the list ends at 108.
  const rowHeight = Math.floor((actionY - top - 5) / 2);
  const leftWidth = Math.floor(0.4 * (panel.w - 14));
  // The right button takes what the left one and a gap of 4 leave over. A panel 122 wide has 112
  // inside its margins, which gives 43 on the left and 65 on the right.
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

export function playerList<Row extends { kind: string }>({
  screen,
  title,
  rowsOf,
  describe,
  left,
  right,
  act,
}: PlayerList<Row>): DeviceScreen {
  const hasSearch = screen === "ONLINE_INVITE_LIST";

  // Gathers what the screen's methods need for one moment. The size decides the boxes alone, while
  // the rows, the selection and the right button come from the state.
  const contentOf = (pet: Pet, size: Partial<CanvasSize>) => {
    const state = ensureOnlineBattleState(pet);
    const layout = onlineListLayout(screen, size);
    const rows = rowsOf(state);
    // The stored selection may point past the end of a list that has become shorter, so it is
    // clamped on each read. For an empty list it becomes 0, rows[0] is undefined, and right() has
    // to cope with that.
    const selected = clamp(state.selection, 0, Math.max(0, rows.length - 1));
    const first = scrollWindowStart(rows.length, selected, layout.rows.length);
    // Places without a row are dropped, so a short list gives fewer boxes. The index counts from
    // the start of the whole list: with first at 3, the two boxes carry 3 and 4, and hits name
    // ONLINE_ROW_3 and ONLINE_ROW_4.
    const visible = layout.rows.flatMap((box, place) => {
      const row = rows[first + place];
      return row ? [{ row, box, index: first + place }] : [];
    });
    return { state, layout, rows, selected, visible, button: right(rows[selected]) };
  };

  // The button does not depend on the size, so an empty one will do for callers that have no
  // canvas at hand.
  const buttonOf = (pet: Pet) => contentOf(pet, {}).button;

  return {
    // The button changes from REFRESH when the list arrives.
    question(pet) {
      // Gives the right button's hit if that button carries a risk, and a falsy value otherwise.
      const { risk, hit } = buttonOf(pet);
      return risk && hit;
    },

    risk(hit, pet) {
      const button = buttonOf(pet);
      // "B" counts as a press of the right-hand button, so both ways of triggering it report the
      // same risk.
      return hit === "B" || hit === button.hit ? (button.risk ?? null) : null;
    },

    draw(renderer, pet) {
      const { state, layout, rows, selected, visible, button } = contentOf(pet, renderer.bufferCanvas);
      const { panel, search, list, actions } = layout;
      const hint = renderer.hoverMenuHint;
      drawTitledPanel(renderer, panel, title, { close: false });
      if (hasSearch) {
        const { searchQuery: query, searchFocused } = state;
        drawSearchBox(renderer, search, {
          query,
          focused: searchFocused || query !== "",
          hovered: hint === "ONLINE_SEARCH",
        });
      }
      if (rows.length === 0) {
        const { x, y, w, h } = list;
        const top = y + Math.floor((h - renderer.font.height) / 2);
        drawCenteredFittedText(renderer, "NO DATA", x, top, w, THEME.textDim);
      }
      for (const { row, box, index } of visible) {
        // A status row already holds its own texts. Passing it to describe would break that
        // function's promise of getting a real Row.
        const texts = isStatus(row) ? row : describe(row);
        drawPlayerRow(renderer, box, texts, {
          selected: index === selected,
          hovered: hint === `ONLINE_ROW_${index}`,
        });
      }
      // Having more rows than places also means at least three rows, so the division by
      // rows.length - 1 below cannot be by zero. Five rows with the third selected give a visible
      // fraction of 0.4 and a position of 0.5.
      if (rows.length > layout.rows.length) {
        const visibleFraction = layout.rows.length / rows.length;
        const position = selected / (rows.length - 1);
        drawListScrollbar(renderer, { ...list, x: list.x + list.w + 1 }, { visibleFraction, position });
      }
      drawSecondaryButton(renderer, actions.left, left.label, hint === left.hit);
      const { label, hit, disabled = false } = button;
      drawPrimaryButton(renderer, actions.right, label, { hovered: hint === hit, disabled });
    },

    speak(pet, { bufferCanvas }) {
      const { rows, selected } = contentOf(pet, bufferCanvas);
      const row = rows[selected];
      return `${title}: ${spokenRow(row && (isStatus(row) ? row : describe(row)))}`;
    },

    hit(point, pet) {
      // The point doubles as the size, so the boxes are laid out for the screen it belongs to.
      const { layout, visible, button } = contentOf(pet, point);
      const isOn = (box: LayoutRect) => insideRectClosed(box, point.x, point.y);
      if (hasSearch && isOn(layout.search)) return "ONLINE_SEARCH";
      const row = visible.find(({ box }) => isOn(box));
      if (row) return `ONLINE_ROW_${row.index}`;
      if (isOn(layout.actions.left)) return left.hit;
      return isOn(layout.actions.right) ? button.hit : null;
    },

    act,
    scroll: (pixels, pet) => scrollRows(pet, pixels),
    bounds: (size) => onlineListLayout(screen, size).panel,
  };
}

/**
 * Joins the title and the second line with a comma. A missing or empty second line is filtered
 * out, so no comma is left dangling.
 */
export function spokenRow(texts: RowTexts | undefined): string {
  return texts ? [texts.title, texts.meta].filter(Boolean).join(", ") : "No data";
}

/**
 * Tells the two row types apart by kind alone. A Row type must therefore not use the kind
 * "status", or its rows would skip describe.
 */
function isStatus(row: { kind: string }): row is StatusRow {
  return row.kind === "status";
}

const PIXELS_PER_ROW = 20;
/** Scroll distance that has not yet added up to a whole row. */
const scrollRemainder = new WeakMap<Pet, number>();

/** Player lists scroll by whole rows. */
export function scrollRows(pet: Pet, pixels: number): boolean {
  // Small movements add up across calls. Two scrolls of 15 pixels give no row and a rest of 15,
  // then one row and a rest of 10. Truncating towards zero makes upward scrolling mirror this: -30
  // gives -1 row and a rest of -10.
  const rest = (scrollRemainder.get(pet) ?? 0) + pixels;
  const rows = Math.trunc(rest / PIXELS_PER_ROW);
  scrollRemainder.set(pet, rest - rows * PIXELS_PER_ROW);
  // Less than a whole row leaves the selection alone and returns false. Otherwise the result is
  // whatever moveOnlineSelection reports.
  return rows !== 0 && moveOnlineSelection(pet, rows);
}

export interface RowState {
  selected?: boolean;
  hovered?: boolean;
  /** The player's own row gets a green tint, a bar on the left and a YOU badge. */
  isMine?: boolean;
}

function drawRowBackground(
  { ctx }: CanvasRenderer,
  box: LayoutRect,
  { selected = false, hovered = false, isMine = false }: RowState,
): void {
  // The player's own row keeps its green look even while hovered or selected, and hovering wins
  // over selection for the fill.
  const fill = isMine ? "#ecfff3" : hovered ? THEME.hovered : selected ? THEME.selected : "#ffffff";
  const border = isMine ? OWN_COLOUR : selected || hovered ? THEME.accent : THEME.border;
  drawBox(ctx, box, 2, fill, border);
  if (!isMine) return;
  ctx.fillStyle = OWN_COLOUR;
  ctx.fillRect(box.x + 2, box.y + 2, 1, box.h - 4);
}

/** Draws a row of one or two lines, beside the pet's sprite if it has one. */
export function drawPlayerRow(
  renderer: CanvasRenderer,
  box: LayoutRect,
  texts: RowTexts,
  state: RowState,
): void {
  const { x, y, w, h } = box;
  const lineHeight = renderer.font.height + 1;
  const hasSprite = "partner" in texts;
  drawRowBackground(renderer, box, state);
  if (hasSprite)
    drawPartner(renderer, texts.partner, { x: x + 4, y: y + Math.floor((h - PARTNER_SIZE) / 2) });
  const left = x + (hasSprite ? 24 : 5);
  // One or two lines are centred as a block. The test is for undefined, so an empty second line
  // still takes up its height.
  const top = y + Math.floor((h - (texts.meta === undefined ? 1 : 2) * lineHeight) / 2);
  const right = x + w - 3;
  if (state.isMine) drawYouBadge(renderer, right - YOU_BADGE.w, y + Math.floor((h - YOU_BADGE.h) / 2));
  // Text on the player's own row stops 2 pixels before the badge. A row at x 8, 112 wide and
  // without a sprite, has 104 pixels for text, or 82 with the badge.
  const width = right - left - (state.isMine ? YOU_BADGE.w + 2 : 0);
  drawPingPongText(renderer, texts.title, left, top, width);
  if (texts.meta === undefined) return;
  drawPingPongText(
    renderer,
    texts.meta,
    left,
    top + lineHeight,
    width,
    texts.isHighlighted ? THEME.accent : THEME.textDim,
  );
}
