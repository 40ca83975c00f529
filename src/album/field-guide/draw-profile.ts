/*
 * Paints the profile of one species over a dimmed canvas, from a view whose rows were laid out
 * beforehand. The panel, title, close button and scrollbar stay put, while the name, sprite and
 * rows are drawn inside a clip at positions moved by the scroll offset. The kind of a row picks
 * how it is drawn, and a roster row gets arrows if there are other rosters. No state is kept
 * between frames, so each call needs the full view.
 */
import type { FieldGuideEntry } from "../../core/field-guide/entries";
import { drawImageContain, drawWholeImage, rosterIcon } from "../../panels/panel-images";
import { drawArrowButton } from "../../panels/panel-widgets";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { drawBox, fillPixelRoundedRect } from "../../render/pixel-shapes";
import {
  clipped,
  drawCenteredFittedText,
  drawFittedText,
  toPixelFontText,
} from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { drawCloseButton } from "../../render/widgets/close-button";
import { drawScrollbar } from "../../render/widgets/scrolling";
import type { LayoutRect } from "../../shared/rects";
import { bandRect, profileLayout, profileRosterArrowsLayout } from "./profile-layout";
import type { ProfileRow } from "./profile-rows";
import { drawSpeciesIcon, HIGHLIGHT, speciesSprite } from "./widgets";

export interface ProfileView {
  name: string;
  /** The species in the roster that is being shown. */
  variant: FieldGuideEntry;
  hasOtherRosters: boolean;
  rows: readonly ProfileRow[];
  height: number;
  scrollY: number;
  maxScroll: number;
}

/**
 * The sprite box in content coordinates. The 12 pixels above it hold the name, and it ends at 12 +
 * 45 = 57, so a row with a smaller y would be drawn over it.
 */
const HERO = { y: 12, h: 45 };
const ICON_SIZE = 16;

export function drawFieldGuideProfile(renderer: CanvasRenderer, view: ProfileView): void {
  const { ctx, bufferCanvas, hoverMenuHint } = renderer;
  const { panel, close, content, viewport } = profileLayout(bufferCanvas);
  const { scrollY, maxScroll } = view;
  ctx.fillStyle = "rgba(35, 38, 41, 0.42)";
  ctx.fillRect(0, 0, bufferCanvas.width, bufferCanvas.height);
  fillPixelRoundedRect(ctx, panel.x + 2, panel.y + 2, panel.w, panel.h, 2, "rgba(35, 38, 41, 0.18)");
  drawBox(ctx, panel, 2, THEME.bg, THEME.border);
  drawFittedText(renderer, "PROFILE", panel.x + 4, panel.y + 4, close.x - panel.x - 6);
  drawCloseButton(renderer, close, hoverMenuHint === "FIELD_GUIDE_PROFILE_BACK");
  drawBox(ctx, content, 1, "#f4f5f6", THEME.border);
  drawScrollbar(renderer, {
    x: content.x + content.w - 4,
    y: viewport.y,
    height: viewport.h,
    scrollY,
    maxScroll,
    viewportHeight: viewport.h,
    totalHeight: view.height,
  });

  clipped(ctx, viewport, () => {
    drawHero(renderer, view, bandRect(viewport, scrollY, HERO.y, HERO.h));
    for (const row of view.rows) {
      // Both ends are inclusive, so a row that only touches an edge is still drawn and the clip
      // trims it. With scrollY 30, a row at y 10 with height 16 ends at 26 and is skipped.
      const isVisible = row.y + row.height >= scrollY && row.y <= scrollY + viewport.h;
      if (isVisible) drawRow(renderer, row, bandRect(viewport, scrollY, row.y, row.height), view);
    }
  });
}

function drawHero(renderer: CanvasRenderer, { name, variant }: ProfileView, box: LayoutRect): void {
  const { ctx } = renderer;
  const { x, y, w, h } = box;
  // The box already carries the scroll offset, so taking HERO.y off again gives the top of the
  // content, and the name scrolls along with the sprite.
  drawCenteredFittedText(renderer, toPixelFontText(name), x, y - HERO.y + 2, w);
  fillPixelRoundedRect(ctx, x, y, w, h, 1, "#ffffff");
  const sprite = speciesSprite(renderer, variant.roster, variant);
  // A sprite that is neither an object nor "missing" leaves the white box empty for this frame.
  if (typeof sprite === "object") drawImageContain(ctx, sprite.sheet, sprite.cell, box);
  else if (sprite === "missing") {
    drawCenteredFittedText(renderer, "SPRITE UNAVAILABLE", x + 2, y + 18, w - 4, THEME.textDim);
  }
}

function drawRow(renderer: CanvasRenderer, row: ProfileRow, band: LayoutRect, view: ProfileView): void {
  const { ctx, font } = renderer;
  const { kind, text, indent = 0, relative } = row;
  const { x, y, w, h } = band;
  if (kind === "heading") drawFittedText(renderer, text, x + 1, y + 1, w - 2);
  else if (kind === "copy") drawFittedText(renderer, text, x + 1 + indent, y, w - indent, THEME.textDim);
  else if (kind === "roster") drawRosterBand(renderer, text, band, view);
  else if (kind === "section") {
    font.drawText(ctx, text, x + 1, y + 1, THEME.textDim);
    // The text starts 1 pixel in, so a rule that starts at the text's width plus 4 leaves a gap of
    // 3. A text 30 wide in a band of 100 gets a rule from 34 to 99.
    const ruleStart = font.getTextWidth(text) + 4;
    ctx.fillStyle = THEME.border;
    ctx.fillRect(x + ruleStart, y + 4, w - ruleStart - 1, 1);
  } else if (relative) {
    ctx.fillStyle = "#ffffff";
    // The fill and the line below it take h - 1 pixels together, which leaves the last one free as
    // a gap before the next row.
    ctx.fillRect(x, y, w, h - 2);
    ctx.fillStyle = THEME.border;
    ctx.fillRect(x, y + h - 2, w, 1);
    const sprite = speciesSprite(renderer, view.variant.roster, relative);
    drawSpeciesIcon(renderer, sprite, { x: x + 2, y: y + 1, w: ICON_SIZE, h: ICON_SIZE });
    drawFittedText(renderer, text, x + 21, y + 6, w - 23);
  }
}

function drawRosterBand(renderer: CanvasRenderer, text: string, band: LayoutRect, view: ProfileView): void {
  const { ctx, hoverMenuHint } = renderer;
  const { prev, next, content } = profileRosterArrowsLayout(band);
  drawBox(ctx, { ...band, h: band.h - 1 }, 1, HIGHLIGHT, THEME.border);
  if (view.hasOtherRosters) {
    drawArrowButton(renderer, prev, -1, hoverMenuHint === "FIELD_GUIDE_PROFILE_PREV_ROSTER");
    drawArrowButton(renderer, next, 1, hoverMenuHint === "FIELD_GUIDE_PROFILE_NEXT_ROSTER");
  }
  // Without arrows the text may use the whole band less a pixel on each side. A band 100 wide
  // gives 98, and beside an icon the text keeps 98 - 19 - 1 = 78.
  const { x, y, w } = view.hasOtherRosters ? content : { ...band, x: band.x + 1, w: band.w - 2 };
  const icon = rosterIcon(renderer, view.variant.roster);
  if (icon) drawWholeImage(ctx, icon, { x, y: y + 1, w: ICON_SIZE, h: ICON_SIZE });
  const inset = icon ? ICON_SIZE + 3 : 2;
  drawFittedText(renderer, text, x + inset, y + 6, w - inset - 1);
}
