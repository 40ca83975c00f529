import type { ScreenFields } from "../../data/pet-fields";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawSmallIcon, SMALL_ICON_SIZE, type SmallIcon } from "../images/small-icons";
import { drawArrow, drawBox, fillPixelRoundedRect } from "../pixel-shapes";
import { drawFittedText, drawInkCenteredText, drawPingPongText } from "../text/text-fitting";
import { THEME } from "../theme";
import { closeBoxOf, drawCloseButton, headerCloseBox } from "./close-button";
import { HEADER_HEIGHT } from "./menu-layouts";

const PLAIN = "#ffffff";
/** Amber colours for showing why a control is unavailable. */
export const WARNING_STYLE = { fill: "#fff2c9", border: "#f1c96b", label: "#7b5200" };

/** Draws the panel of a menu that opens over the pet scene. */
export function drawTitledPanel(
  renderer: CanvasRenderer,
  panel: LayoutRect,
  title: string,
  { close = closeBoxOf(panel), colour = THEME.text }: { close?: LayoutRect | false; colour?: string } = {},
): void {
  const { ctx } = renderer;
  const { x, y, w } = panel;
  drawBox(ctx, panel, 2, THEME.bg, THEME.border);
  drawFittedText(renderer, title, x + 5, y + 4, close ? w - 21 : w - 10, colour);
  if (close) drawCloseButton(renderer, close, renderer.hoverMenuHint === "CLOSE");
}

/** Draws the title bar of a full-screen menu. */
export function drawHeaderBar(renderer: CanvasRenderer, title: string): void {
  const { ctx } = renderer;
  const { width } = ctx.canvas;
  ctx.fillStyle = "#eef0f2";
  ctx.fillRect(0, 0, width, HEADER_HEIGHT);
  ctx.fillStyle = THEME.border;
  ctx.fillRect(0, HEADER_HEIGHT - 1, width, 1);
  drawPingPongText(renderer, title.toUpperCase(), 4, 4, width - 18);
  drawCloseButton(renderer, headerCloseBox(width), renderer.hoverMenuHint === "CLOSE");
}

export interface MenuCard extends LayoutRect {
  icon: SmallIcon;
  title: string;
  /** A second line, shown only if the card is tall enough. */
  meta?: string;
  selected?: boolean;
  hovered?: boolean;
  accent: string;
}

const TWO_LINE_CARD = 22;

export function drawMenuCard(renderer: CanvasRenderer, card: MenuCard): void {
  const { ctx, font } = renderer;
  const { x, y, w, h, icon, title, meta = "", selected = false, hovered = false } = card;
  const isLit = selected || hovered;
  const fill = hovered ? THEME.hovered : selected ? THEME.selected : PLAIN;
  drawBox(ctx, card, 2, fill, isLit ? card.accent : THEME.border);

  const isCompact = h < TWO_LINE_CARD;
  const iconTop = isCompact ? y + Math.floor((h - SMALL_ICON_SIZE) / 2) : y + 4;
  drawSmallIcon(ctx, icon, x + 5, iconTop, isLit ? card.accent : THEME.textDim);

  const titleTop = isCompact ? y + Math.floor((h - font.height) / 2) : y + 5;
  drawFittedText(renderer, title, x + 16, titleTop, w - 20);
  if (!isCompact) drawFittedText(renderer, meta, x + 16, y + h - 10, w - 20, THEME.textDim);
}

/** Draws a paging arrow of a full-screen menu: -1 points left, 1 right. */
export function drawNavArrow(
  { ctx }: CanvasRenderer,
  box: LayoutRect,
  direction: -1 | 1,
  hovered = false,
): void {
  const fill = hovered ? "rgba(61, 174, 233, 0.9)" : "rgba(8, 17, 24, 0.62)";
  drawBox(ctx, box, 1, fill, hovered ? "#ffffff" : "rgba(255, 255, 255, 0.72)");
  drawArrow(ctx, box, direction, "#ffffff");
}

export interface PageDots {
  x: number;
  y: number;
  w: number;
  count: number;
  selected: number;
  locked?: boolean;
}

const MAX_DOTS = 12;

export function drawPageDots({ ctx }: CanvasRenderer, dots: PageDots): void {
  const count = clamp(dots.count, 1, MAX_DOTS);
  const width = 4 * count + 4;
  const left = dots.x + Math.floor((dots.w - width) / 2);
  fillPixelRoundedRect(ctx, left, dots.y, width, 7, 2, "rgba(8, 17, 24, 0.68)");
  for (let index = 0; index < count; index += 1) {
    const selected = index === dots.selected;
    ctx.fillStyle = selected && !dots.locked ? "#7ee7ff" : "rgba(255, 255, 255, 0.68)";
    ctx.fillRect(left + 3 + 4 * index, dots.y + 2, 2, selected ? 3 : 2);
  }
}

/** For going back or declining. */
export function drawSecondaryButton(
  renderer: CanvasRenderer,
  { x, y, w, h }: LayoutRect,
  label: string,
  hovered = false,
): void {
  const { ctx } = renderer;
  drawBox(ctx, { x, y, w, h }, 2, hovered ? THEME.hovered : PLAIN, hovered ? THEME.accent : THEME.border);
  drawInkCenteredText(renderer, label, x, y, w, h, THEME.text);
}

export interface PrimaryButtonState {
  hovered?: boolean;
  disabled?: boolean;
  /** Highlights a disabled button in amber. */
  feedback?: boolean;
}

/** For the screen's main action. */
export function drawPrimaryButton(
  renderer: CanvasRenderer,
  { x, y, w, h }: LayoutRect,
  label: string,
  { hovered = false, disabled = false, feedback = false }: PrimaryButtonState = {},
): void {
  const { ctx } = renderer;
  const style = disabled
    ? feedback
      ? WARNING_STYLE
      : { fill: "#eff0f1", border: THEME.border, label: THEME.textDim }
    : hovered
      ? { fill: THEME.accent, border: THEME.accent, label: "#ffffff" }
      : { fill: THEME.selected, border: THEME.accent, label: THEME.text };
  drawBox(ctx, { x, y, w, h }, 2, style.fill, style.border);
  drawInkCenteredText(renderer, label, x, y, w, h, style.label);
}

/** Whether to show why a control is unavailable: while it is hovered, and briefly after a tap. */
export function isMenuFeedbackShown(
  renderer: Pick<CanvasRenderer, "hoverMenuHint" | "now">,
  pet: Pick<ScreenFields, "menuFeedback" | "menuFeedbackUntil">,
  code: string,
): boolean {
  if (renderer.hoverMenuHint === code) return true;
  return pet.menuFeedback === code && pet.menuFeedbackUntil > renderer.now();
}

/** Feedback that reports a wait, not a refusal. */
const PROGRESS_TEXTS: ReadonlySet<string> = new Set(["WAIT", "SYNCING", "LOADING STORY"]);

/** A menu's title, or in its place the feedback on the last press. A refusal has the danger colour. */
export function menuTitle(
  renderer: CanvasRenderer,
  pet: ScreenFields,
  title: string,
  colour: string = THEME.text,
) {
  const feedback = menuFeedbackText(renderer, pet);
  const isRefusal = feedback !== null && !PROGRESS_TEXTS.has(feedback);
  return { text: feedback ?? title, colour: isRefusal ? THEME.danger : colour };
}

/** Returns why the last press was refused; null once that feedback has expired. */
export function menuFeedbackText({ now }: CanvasRenderer, pet: ScreenFields): string | null {
  return (pet.menuFeedbackUntil > now() && pet.menuFeedback?.replaceAll("_", " ")) || null;
}
