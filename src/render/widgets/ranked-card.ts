/*
 * Draws the detail card of one ranked player on top of the ladder. Shade, card and header come
 * first, then a clipped window of rows, then the arrows and the position marker. Row 0 shows the
 * pet and its owner, and the rows after it come from factsOf. The caller owns the scroll position
 * and passes it in as firstRow.
 */
import { RANKED_DETAIL_ROWS, RANKED_DETAIL_VISIBLE_ROWS } from "../../core/battles/online-menus";
import type { RankedRow } from "../../core/battles/player-lists";
import type { RankedEntry } from "../../data/online-battles";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawPartner, PARTNER_SIZE } from "../images/species-sheets";
import { drawBox, drawTriangle, fillPixelRoundedRect } from "../pixel-shapes";
import { clipped, drawPingPongText, pixelFontName } from "../text/text-fitting";
import { THEME } from "../theme";
import { drawCloseButton } from "./close-button";
import type { RankedLadderLayout } from "./ladder-layout";
import { drawOwnHighlight, drawYouBadge, OWN_COLOUR, YOU_BADGE } from "./own-markers";

/** Draws a player's record over the ladder, two rows at a time. */
export function drawRankedDetail(
  renderer: CanvasRenderer,
  layout: RankedLadderLayout,
  { entry, isMe }: RankedRow,
  firstRow: number,
): void {
  const { ctx, hoverMenuHint } = renderer;
  const { scroll, detailPanel: card, detailClose: close, detailInfoViewport: view } = layout;
  const accent = isMe ? OWN_COLOUR : THEME.accent;
  // The shade covers just the ladder's scroll area and has to be painted before the card, or it
  // would darken the card too.
  ctx.fillStyle = "rgba(0, 0, 0, 0.34)";
  ctx.fillRect(scroll.x, scroll.y, scroll.w, scroll.h);
  fillPixelRoundedRect(ctx, card.x + 2, card.y + 2, card.w, card.h, 2, "rgba(0, 0, 0, 0.24)");
  drawBox(ctx, card, 2, "#ffffff", accent);
  const rank = `#${entry.rank ?? "?"}`;
  if (isMe) drawYouBadge(renderer, card.x + 5, card.y + 4);
  // On the player's own card the badge takes the place of the word RANK, and the title moves right
  // to clear it.
  const left = card.x + 5 + (isMe ? YOU_BADGE.w + 4 : 0);
  const title = isMe ? rank : `RANK ${rank}`;
  drawPingPongText(renderer, title, left, card.y + 4, close.x - left - 2, isMe ? accent : THEME.text);
  drawCloseButton(renderer, close, hoverMenuHint === "ONLINE_RANKED_DETAIL_CLOSE");

  const { activeOmbrix, player } = entry;
  const facts = factsOf(entry);
  const height = Math.floor(view.h / RANKED_DETAIL_VISIBLE_ROWS);
  clipped(ctx, { ...view, w: view.w - 8 }, () => {
    for (let place = 0; place < RANKED_DETAIL_VISIBLE_ROWS; place += 1) {
      const row = firstRow + place;
      const box = { x: view.x, y: view.y + place * height, w: view.w - 9, h: height };
      // Facts start at row 1, hence the offset. Row 0 looks up facts[-1], which is undefined and
      // draws nothing, and so does a row past the last fact. With firstRow at 2, BATTLES is at the
      // top.
      const fact = facts[row - 1];
      if (fact) drawTwoLines(renderer, box, ...fact);
      if (row > 0) continue;
      drawPartner(renderer, activeOmbrix, { x: box.x + 1, y: box.y + 1 });
      // Drawn after the sprite so that the translucent tint lies over it.
      if (isMe) drawOwnHighlight(renderer, box.x + 1, box.y + 1, PARTNER_SIZE);
      const beside = { ...box, x: box.x + 20, w: box.w - 20 };
      drawTwoLines(
        renderer,
        beside,
        pixelFontName(activeOmbrix?.name, "NO PARTNER"),
        pixelFontName(player?.name, "TAMER"),
      );
    }
  });
  drawArrows(renderer, layout, firstRow, accent);
}

/** The rows that follow the pet's row. */
function factsOf(entry: RankedEntry): [string, string][] {
  const { wins = 0 } = entry;
  // Missing totals are derived from the others. Six wins and four losses give 10 battles, and 10
  // battles with six wins give four losses. With wins alone, battles equals wins and losses is 0.
  // The lower limit stops losses from going negative when wins exceed battles.
  const battles = entry.battles ?? wins + (entry.losses ?? 0);
  const losses = entry.losses ?? Math.max(0, battles - wins);
  // The pet's own power comes first, then the entry's, then 0.
  return [
    ["POWER", `${entry.activeOmbrix?.power ?? entry.power ?? 0}`],
    ["BATTLES", `${battles}`],
    ["WIN", `${wins}`],
    ["LOSE", `${losses}`],
    ["WINNING PERCENT", `${entry.winRatio ?? 0}%`],
  ];
}

function drawTwoLines(renderer: CanvasRenderer, { x, y, w }: LayoutRect, title: string, value: string): void {
  drawPingPongText(renderer, title, x, y + 1, w, THEME.text);
  drawPingPongText(renderer, value, x, y + 9, w, THEME.textDim);
}

function drawArrows(
  { ctx }: CanvasRenderer,
  { detailInfoScrollUp: up, detailInfoScrollDown: down }: RankedLadderLayout,
  firstRow: number,
  accent: string,
): void {
  // The highest firstRow that still fills the window. It must stay above 0, because the marker's
  // place is divided by it.
  const last = RANKED_DETAIL_ROWS - RANKED_DETAIL_VISIBLE_ROWS;
  const middle = up.x + Math.floor(up.w / 2);
  const top = up.y + up.h;
  const length = down.y - top;
  drawTriangle(ctx, middle, up.y + 5, 3, "up", firstRow > 0 ? accent : THEME.border);
  drawTriangle(ctx, middle, down.y + 2, 3, "down", firstRow < last ? accent : THEME.border);
  ctx.fillStyle = THEME.border;
  ctx.fillRect(middle, top, 1, length);
  ctx.fillStyle = accent;
  // The marker is 3 pixels high, so it travels 3 less than the track's length. On a track of 23
  // with last at 4, firstRow 2 puts it 10 pixels down.
  ctx.fillRect(middle - 1, top + Math.round(((length - 3) * firstRow) / last), 3, 3);
}
