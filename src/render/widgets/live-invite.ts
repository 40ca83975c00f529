/*
 * Shows a battle invitation as a panel over a dimmed screen, with a partner sprite, up to three
 * lines of text and two buttons. Drawing and hit testing both derive their boxes from the same
 * layout, so they agree as long as they get the same screen size. The hit names for the two
 * buttons are also the hover hints that light them up. A separate one-line notice can be drawn
 * without the panel.
 */
import { isRankedBattle } from "../../core/battles/player-lists";
import type { BattleInvitation } from "../../data/online-battles";
import { clamp } from "../../shared/numbers";
import { insideRectClosed } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { ScreenPoint } from "../device-screen";
import { drawPartner, PARTNER_SIZE } from "../images/species-sheets";
import { drawBox } from "../pixel-shapes";
import { drawCenteredFittedText, drawPingPongText, pixelFontName } from "../text/text-fitting";
import { THEME } from "../theme";
import { drawPrimaryButton, drawSecondaryButton, drawTitledPanel, WARNING_STYLE } from "./menu-controls";

const BUTTON_HEIGHT = 11;
const GAP = 4;
const MARGIN = 5;
const LINE_HEIGHT = 9;

export function liveInviteLayout({ width = 96, height = 96 }) {
  // At 96 × 96 the panel is 92 × 62 and starts at (2, 17). Larger screens keep that size and only
  // centre it; a screen narrower than 72 gives a negative x.
  const w = clamp(width - 4, 72, 92);
  const h = clamp(height - 12, 54, 62);
  const panel = { x: Math.floor((width - w) / 2), y: Math.floor((height - h) / 2), w, h };
  const content = { x: panel.x + MARGIN, y: panel.y + 14, w: w - 2 * MARGIN, h: h - 30 };
  const declineWidth = clamp(Math.floor(w * 0.3), 22, 26);
  const row = { y: panel.y + h - BUTTON_HEIGHT - GAP, h: BUTTON_HEIGHT };
  // At width 96 accept covers x 7 to 59 and decline 63 to 89: decline takes its width first, and
  // accept gets what is left after the gap.
  return {
    panel,
    content,
    accept: { ...row, x: content.x, w: content.w - GAP - declineWidth },
    decline: { ...row, x: content.x + content.w - declineWidth, w: declineWidth },
  };
}

export function hitLiveInvite(point: ScreenPoint) {
  // The point carries the screen's width and height, from which the layout is rebuilt for each
  // press.
  const { panel, accept, decline } = liveInviteLayout(point);
  if (!insideRectClosed(panel, point.x, point.y)) return null;
  if (insideRectClosed(accept, point.x, point.y)) return "LIVE_INVITE_ACCEPT";
  // A press on the panel beside both buttons still gets a name, which tells it apart from a press
  // outside, where the result is null.
  return insideRectClosed(decline, point.x, point.y) ? "LIVE_INVITE_DECLINE" : "LIVE_INVITE_PANEL";
}

export function liveInviteTexts(invitation: BattleInvitation) {
  const { requester, attackerSnapshot: partner } = invitation;
  // A power of 0 falls back to `basePower`; if that is missing or 0 too, the power line is dropped
  // and two lines remain.
  const power = partner?.power || partner?.basePower;
  return {
    title: isRankedBattle(invitation) ? "RANKED INVITE" : "BATTLE INVITE",
    lines: [requester?.name || "Tamer", partner?.name || "Partner", ...(power ? [`POWER ${power}`] : [])],
  };
}

export function drawLiveInvite(renderer: CanvasRenderer, invitation: BattleInvitation): void {
  const { ctx, bufferCanvas, hoverMenuHint } = renderer;
  const { panel, content, accept, decline } = liveInviteLayout(bufferCanvas);
  const { title, lines } = liveInviteTexts(invitation);
  // The dimming has to come before the panel, or it would darken the panel as well.
  ctx.fillStyle = "rgba(20, 24, 28, 0.24)";
  ctx.fillRect(0, 0, bufferCanvas.width, bufferCanvas.height);
  drawTitledPanel(renderer, panel, title, { close: false });
  ctx.fillStyle = THEME.accent;
  ctx.fillRect(content.x, content.y + 1, 2, Math.max(8, content.h - 4));

  const sprite = { x: content.x + 5, y: content.y + Math.floor((content.h - PARTNER_SIZE) / 2) };
  drawPartner(renderer, invitation.attackerSnapshot, sprite);
  const left = sprite.x + PARTNER_SIZE + 5;
  // The text gets the room right of the sprite, but at least 12 pixels, however narrow the panel
  // is.
  const width = Math.max(12, content.x + content.w - left);
  for (const [index, line] of lines.entries()) {
    const colour = index === 0 ? THEME.text : THEME.textDim;
    drawPingPongText(
      renderer,
      pixelFontName(line, "?"),
      left,
      content.y + index * LINE_HEIGHT,
      width,
      colour,
    );
  }
  drawPrimaryButton(renderer, accept, "ACCEPT", { hovered: hoverMenuHint === "LIVE_INVITE_ACCEPT" });
  drawSecondaryButton(renderer, decline, "NO", hoverMenuHint === "LIVE_INVITE_DECLINE");
}

/** One line about an invitation, just below the top row of icons. */
export function drawInviteNotice(renderer: CanvasRenderer, text: string): void {
  const box = { x: 2, y: 18, w: renderer.bufferCanvas.width - 4, h: 13 };
  drawBox(renderer.ctx, box, 2, WARNING_STYLE.fill, WARNING_STYLE.border);
  drawCenteredFittedText(renderer, text, box.x + 2, box.y + 3, box.w - 4, WARNING_STYLE.label);
}
