/*
 * Draws the evolution chart as a status page and handles its clicks, keys and speech. `draw`,
 * `hit` and `pressKey` each compute the layout again through `layoutOf` and place its items with
 * `rectOf`, so what is clicked matches what is drawn as long as pet and view are the same. Clicks
 * and the key return hit identifiers and do not act on the pet themselves. Speech uses the same
 * chart, but without line wrapping.
 */
import type { VPet } from "../../core/vpet";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { MenuHitId } from "../../render/hits";
import { spriteDrawBox } from "../../render/images/sprite-sizing";
import { drawPart } from "../../render/images/sprites";
import { drawBox } from "../../render/pixel-shapes";
import { deviceText } from "../../render/text/languages";
import { drawCenteredFittedText, drawFittedText, drawInkCenteredText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { insideRect, type LayoutRect } from "../../shared/rects";
import { LOCK_IMAGE, speciesCell } from "../panel-images";
import {
  CARD_LINE_HEIGHT,
  CARD_LINES_TOP,
  type ChartBranch,
  type ChartItem,
  type ChartLayout,
  chartLayout,
  MARKER_WIDTH,
  type RequirementLine,
} from "./evolution-chart";
import { type PageView, type StatusPage, TOUCH_SCROLL_SCALE } from "./status-page";

const TOP = 2;
const BOTTOM = 1;
const CARD_MARGIN = 1;
/** 2 pixels on the left plus 1 on the right. */
const CARD_PADDING = 3;

/** The pet's possible evolutions and their requirements. */
export const evolutionPage: StatusPage = {
  touchScrollScale: TOUCH_SCROLL_SCALE,

  // An empty chart still has a height of its own, which leaves room for the "STAGE FINAL" text.
  height: (renderer, pet, view) => TOP + layoutOf(renderer, pet, view).height + BOTTOM,

  draw(renderer, pet, view) {
    const { items } = layoutOf(renderer, pet, view);
    if (items.length === 0) {
      drawCenteredFittedText(renderer, "STAGE FINAL", view.x, view.y + 5, view.w, THEME.textDim);
    }
    for (const item of items) {
      const place = rectOf(item, view);
      // Items entirely above or below the view are skipped, which saves drawing them. Partly
      // visible ones are still drawn in full.
      if (place.y >= view.y + view.h || place.y + place.h < view.y) continue;
      if (item.kind === "card") drawCard(renderer, item, place);
      else if (item.kind === "clock") drawClock(renderer, pet, place);
      else drawSection(renderer, item.section.label, item.section.routeKind === "kinvex", place);
    }
  },

  hit({ x, y }, pet, renderer, view) {
    // A point in the gap between two items finds none, and the result is null.
    const item = layoutOf(renderer, pet, view).items.find((one) => insideRect(rectOf(one, view), x, y));
    // While the clock only shows the time, it falls through to the next line and gives null, as it
    // is not a card.
    if (item?.kind === "clock" && pet.canRequestManualEvolution()) return "EVOLUTION_MANUAL_TRIGGER";
    return item?.kind === "card" ? profileHit(pet, item.branch) : null;
  },

  /** Enter is taken by the evolve button, so I opens the species of the card in the middle of the view. */
  pressKey(key, pet, renderer, view) {
    // False tells the caller that the key was not used.
    if (key.toLowerCase() !== "i") return false;
    const cards = layoutOf(renderer, pet, view).items.filter((item) => item.kind === "card");
    // Cards are stacked downwards, so the last one that starts at or above the middle is the one
    // there. If all of them start lower, the first card is taken.
    const card = cards.findLast((one) => rectOf(one, view).y <= view.y + view.h / 2) ?? cards[0];
    return card ? profileHit(pet, card.branch) : false;
  },

  speak(pet) {
    if (pet.canRequestManualEvolution()) return "Evolution: press Enter to evolve";
    // Unlimited width, so that no line is wrapped.
    const { items } = chartLayout(pet.getEvolutionStatus().branches, Number.POSITIVE_INFINITY, () => 0);
    const cards = items.flatMap((item) => (item.kind === "card" ? [item] : []));
    const forms = cards.map(({ branch: { name, readiness }, lines }) =>
      [`${name} ${readiness.percent} %`, ...lines.map(({ text }) => text)].join(", "),
    );
    // Without charted branches the joined text is empty, and "final stage" is spoken instead.
    return `Evolution: ${forms.join(". ") || "final stage"}`;
  },
};

function profileHit({ rosterId, ombrixData }: VPet, branch: ChartBranch): MenuHitId {
  // The roster's names are compared in upper case with the branch's name as it is, so a match
  // needs an upper-case branch name. The roster's own spelling is used for the identifier, or the
  // branch's name if nothing matches.
  const name = ombrixData.find((species) => species.name.toUpperCase() === branch.name)?.name ?? branch.name;
  // Encoding turns a colon within a part into %3A, so the colons between the parts remain
  // unambiguous.
  return `EVOLUTION_PROFILE:${encodeURIComponent(rosterId)}:${encodeURIComponent(name)}`;
}

function layoutOf({ font }: CanvasRenderer, pet: VPet, { w }: LayoutRect): ChartLayout {
  // Must equal the width that `drawCard` gives its lines, or text would wrap at a different width
  // than it is drawn with. A view 82 wide gives 82 - 2 - 3 = 77.
  const lineWidth = w - 2 * CARD_MARGIN - CARD_PADDING;
  return chartLayout(pet.getEvolutionStatus().branches, lineWidth, (text) => font.getTextWidth(text));
}

function rectOf({ y, h }: ChartItem, { x, w, top }: PageView): LayoutRect {
  // Content is placed from `top`, whereas `view.y` and `view.h` bound the visible area in `draw`.
  return { x: x + CARD_MARGIN, y: top + TOP + y, w: w - 2 * CARD_MARGIN, h };
}

function drawSection(renderer: CanvasRenderer, label: string, isKinvex: boolean, rect: LayoutRect): void {
  const { ctx } = renderer;
  const { x, y, w, h } = rect;
  ctx.fillStyle = isKinvex ? "#e7f5fd" : "#fff6e3";
  ctx.fillRect(x, y, w, h);
  ctx.fillStyle = isKinvex ? THEME.accent : THEME.amber;
  ctx.fillRect(x, y + h - 1, w, 1);
  drawFittedText(renderer, label, x + 2, y + 1, w - 4, isKinvex ? THEME.accent : THEME.amber);
}

/** Draws the remaining time, or the evolve button if a manual evolution is available. */
function drawClock(renderer: CanvasRenderer, pet: VPet, { x, y, w, h }: LayoutRect): void {
  if (!pet.canRequestManualEvolution()) {
    drawCenteredFittedText(renderer, clockLabel(pet), x, y + 1, w);
    return;
  }
  const { ctx, hoverMenuHint } = renderer;
  // This must be the identifier that `hit` returns for the clock, or the button would not light
  // up.
  const isHovered = hoverMenuHint === "EVOLUTION_MANUAL_TRIGGER";
  drawBox(ctx, { x, y, w, h }, 1, isHovered ? "#d3f2e1" : "#eaf8f4", THEME.success);
  drawInkCenteredText(renderer, deviceText("evolution.action"), x, y, w, h, THEME.success);
}

function clockLabel(pet: VPet): string {
  const time = pet.getEvolutionFormattedTime();
  // The timer label takes precedence, then the formatted time. The dashes appear only if both are
  // empty.
  return pet.getEvolutionTimerLabel(deviceText) || (time ? `IN ${time}` : "TIME --:--");
}

interface CardStyle {
  fill: string;
  border: string;
  ink: string;
}

/**
 * The first matching case wins: a ready Kinvex branch is green, and the yellow highlight is left
 * for the leading natural branch if it is neither ready nor locked.
 */
function cardStyle({ isReady, routeKind, locked }: ChartBranch, isFirst: boolean): CardStyle {
  if (isReady) return { fill: "#eefaf3", border: THEME.success, ink: THEME.success };
  if (routeKind === "kinvex") return { fill: "#f0f9fe", border: THEME.accent, ink: THEME.accent };
  if (isFirst && !locked) return { fill: "#fffbf0", border: "#ffd166", ink: THEME.textDim };
  return { fill: "#ffffff", border: THEME.border, ink: THEME.textDim };
}

const HEAD_LEFT = 20;
const BAR_HEIGHT = 4;

function drawCard(
  renderer: CanvasRenderer,
  { branch, isFirst, lines }: Extract<ChartItem, { kind: "card" }>,
  { x, y, w, h }: LayoutRect,
): void {
  const { ctx } = renderer;
  const { percent } = branch.readiness;
  const style = cardStyle(branch, isFirst);
  drawBox(ctx, { x, y, w, h }, 2, style.fill, style.border);
  drawBranchImage(renderer, branch, x + 2, y + 7);

  const left = x + HEAD_LEFT;
  const width = w - HEAD_LEFT - 2;
  drawFittedText(renderer, branch.name, left, y + 3, width);
  drawFittedText(renderer, `REQS ${percent}%`, left, y + 13, width, style.ink);
  ctx.fillStyle = "#e4e7ea";
  ctx.fillRect(left, y + 24, width, BAR_HEIGHT);
  ctx.fillStyle = branch.isReady ? THEME.success : branch.routeKind === "kinvex" ? THEME.accent : "#f2b84b";
  // Rounding down keeps the bar visibly short of full until 100 percent: at a width of 58, 99
  // percent fills 57 pixels.
  ctx.fillRect(left, y + 24, Math.floor((width * percent) / 100), BAR_HEIGHT);
  ctx.fillStyle = style.border;
  // The divider lies at 31, between the bar, which ends at 28, and the first line at
  // `CARD_LINES_TOP`.
  ctx.fillRect(x + 1, y + 31, w - 2, 1);

  lines.forEach((line, index) => {
    const place = { x: x + 2, y: y + CARD_LINES_TOP + index * CARD_LINE_HEIGHT, w: w - CARD_PADDING };
    drawRequirementLine(renderer, line, place);
  });
}

const IMAGE_SIZE = 16;

function drawBranchImage(
  renderer: CanvasRenderer,
  { asset, locked }: ChartBranch,
  x: number,
  y: number,
): void {
  const { ctx } = renderer;
  // A locked branch shows the lock even if it has an image, so its look is not revealed.
  const image = renderer.image(locked || !asset ? LOCK_IMAGE : `assets/${asset}`);
  // The space stays empty if there is no image, and the rest of the card is drawn as usual.
  if (!image) return;
  const clip = speciesCell(image, {});
  const box = { x, y, width: IMAGE_SIZE, height: IMAGE_SIZE, allowDownscale: true };
  const { drawSize, dx, dy } = spriteDrawBox(renderer, clip, box);
  drawPart(ctx, image, clip, { x: dx, y: dy, w: drawSize, h: drawSize });
}

function drawRequirementLine(
  renderer: CanvasRenderer,
  line: RequirementLine,
  { x, y, w }: Omit<LayoutRect, "h">,
): void {
  const { ctx, font } = renderer;
  const { text, met, summary = "", indent, marker, continuation } = line;
  if (line.kind === "group") {
    drawFittedText(renderer, text, x, y, w, THEME.accent);
  } else if (line.kind === "option") {
    ctx.fillStyle = met ? "#d9f3e4" : "#fff0cf";
    ctx.fillRect(x, y, w, CARD_LINE_HEIGHT);
    // The summary is measured first, because the option's name gets what is left. With 5 pixels
    // taken off, the name ends 2 pixels before the summary.
    const summaryWidth = font.getTextWidth(summary);
    font.drawText(ctx, summary, x + w - summaryWidth - 1, y, met ? THEME.success : THEME.textDim);
    drawFittedText(renderer, text, x + 2, y, w - summaryWidth - 5);
  } else {
    const left = x + indent;
    if (marker && !continuation) drawChevron(renderer, left, y + 2, met ? THEME.success : THEME.amber);
    // Wrapped lines have no chevron but keep its space, so their text lines up with the first
    // line.
    const start = left + (marker ? MARKER_WIDTH : 0);
    drawFittedText(renderer, text, start + 1, y, x + w - start, met ? THEME.success : THEME.text);
  }
}

/** Draws a 3 × 5 bullet. */
function drawChevron({ ctx }: CanvasRenderer, x: number, y: number, colour: string): void {
  ctx.fillStyle = colour;
  // Each number is the column of the pixel in that row, which forms a ">".
  [0, 1, 2, 1, 0].forEach((column, row) => {
    ctx.fillRect(x + column, y + row, 1, 1);
  });
}
