/*
 * Draws both combatants' health at the top of the battle screen, in one of two layouts. Without a
 * `battleStrategicResult` there are two small bars in the corners; with one, each half of the
 * screen gets a name, a wider bar and its numbers. Both layouts share `drawHeatBar`, and in the
 * second the numbers go on after it because they lie on top of the bar.
 */
import type { PetFields } from "../../data/pet-fields";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { getHeatColor } from "../pixel-shapes";
import { THEME } from "../theme";
import { combatantName } from "./combatants";
import { BATTLE_COLOURS, drawMarqueeText, drawOutlinedText, getBattleFont } from "./text";

/** The first row that is clear of the bars. */
export const BELOW_HEALTH_BARS = 23;

/**
 * This layout has no maximum from the pet, so 3 counts as full health.
 */
const CLASSIC_BAR = { margin: 4, w: 24, h: 4, max: 3 };
const NAMED_BAR = { margin: 2, y: 12, h: 9 };
const MIN_SCROLLING_NAME = 9;
/** The slash between the two numbers, with the space around it. */
const SLASH_WIDTH = 5;

/**
 * `hp` may be fractional or lie outside 0 to `max`; the drawing functions round and limit it.
 */
interface Health {
  hp: number;
  max: number;
}

export function drawBattleHpBars(renderer: CanvasRenderer, pet: PetFields): void {
  const { ctx } = renderer;
  const { width } = ctx.canvas;
  if (!pet.battleStrategicResult) {
    const { margin, w, h, max } = CLASSIC_BAR;
    drawHeatBar(ctx, { x: margin, y: margin, w, h }, { hp: pet.playerVisualHP, max });
    drawHeatBar(ctx, { x: width - margin - w, y: margin, w, h }, { hp: pet.opponentVisualHP, max });
    return;
  }
  const { margin, y, h } = NAMED_BAR;
  // A canvas 192 wide gives bars of 92, at x 2 and x 98, with 4 pixels between them.
  const w = Math.floor(width / 2) - 2 * margin;
  const player = { name: combatantName(pet, "PLAYER"), align: "left" } as const;
  const opponent = { name: combatantName(pet, "OPPONENT"), align: "right" } as const;
  drawNamedHpBar(renderer, { x: margin, y, w, h }, player, { hp: pet.playerVisualHP, max: pet.playerMaxHP });
  drawNamedHpBar(renderer, { x: width - margin - w, y, w, h }, opponent, {
    hp: pet.opponentVisualHP,
    max: pet.opponentMaxHP,
  });
}

function drawNamedHpBar(
  renderer: CanvasRenderer,
  bar: LayoutRect,
  { name, align }: { name: string; align: "left" | "right" },
  health: Health,
): void {
  // Scrolling is forced by the number of characters, not by the measured width.
  drawMarqueeText(renderer, name, {
    x: bar.x + 1,
    y: 1,
    width: bar.w - 2,
    align,
    elapsedMs: renderer.now(),
    forceScroll: name.length >= MIN_SCROLLING_NAME,
  });
  drawHeatBar(renderer.ctx, bar, health);
  drawHpNumbers(renderer, bar, health);
}

function drawHeatBar(ctx: CanvasRenderingContext2D, { x, y, w, h }: LayoutRect, { hp, max }: Health): void {
  const fraction = clamp(hp / max, 0, 1);
  ctx.fillStyle = THEME.border;
  // The border lies one pixel outside the given rectangle, so callers have to leave room for it.
  ctx.fillRect(x - 1, y - 1, w + 2, h + 2);
  ctx.fillStyle = BATTLE_COLOURS.outline;
  ctx.fillRect(x, y, w, h);
  ctx.fillStyle = getHeatColor(100 * fraction);
  // Rounding down keeps the last column dark until health is full: 50 of 60 fills 76 of 92 pixels.
  // Both sides' bars empty towards the left.
  ctx.fillRect(x, y, Math.floor(fraction * w), h);
}

function drawHpNumbers(renderer: CanvasRenderer, { x, y, w }: LayoutRect, { hp, max }: Health): void {
  const font = getBattleFont(renderer);
  const [current, total] = [`${Math.max(0, Math.round(hp))}`, `${Math.round(max)}`];
  const currentWidth = font.getTextWidth(current);
  // Centres the numbers and the slash as one group. With x 2, w 92 and widths of 12 and 18, the
  // group starts at 31 and the total at 48.
  const left = Math.ceil(x + (w - currentWidth - SLASH_WIDTH - font.getTextWidth(total)) / 2);
  drawOutlinedText(renderer, current, left, y);
  drawHpSlash(renderer.ctx, left + currentWidth + 1, y);
  drawOutlinedText(renderer, total, left + currentWidth + SLASH_WIDTH, y);
}

/** Steeper than the font's slash, to leave room for three digits on either side. */
function drawHpSlash(ctx: CanvasRenderingContext2D, x: number, y: number): void {
  ctx.fillStyle = BATTLE_COLOURS.outline;
  // Fill the whole gap: slivers of the bar's colour would read as part of the slash.
  ctx.fillRect(x - 1, y, 4, 8);
  ctx.fillStyle = BATTLE_COLOURS.white;
  // Two strokes of three pixels, the upper one a column further right, make the slant.
  ctx.fillRect(x + 1, y + 1, 1, 3);
  ctx.fillRect(x, y + 4, 1, 3);
}
