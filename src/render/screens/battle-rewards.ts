/*
 * Shows what a won battle paid out and waits for CONTINUE. Drawing and hit testing both take their
 * rectangles from the same layout function, so the button reacts where it is painted. The amounts
 * come from the pet's battleRewardScreen, and missing ones fall back to zero or an empty name. A
 * tap travels from hit to act, which passes it on as a press of button B.
 */
import type { VPet } from "../../core/vpet";
import { insideRect, type LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen } from "../device-screen";
import { ITEM_ICON_PATHS, REWARD_ICON_PATHS } from "../images/item-icons";
import { pressed } from "../menu-actions";
import { drawBox } from "../pixel-shapes";
import { pixelFontName, truncateWithDot } from "../text/text-fitting";
import { THEME } from "../theme";
import { type CanvasSize, screenSize } from "../view-modes";
import { drawPrimaryButton, drawTitledPanel } from "../widgets/menu-controls";

/** The rewards of a won quest battle. */
export const battleRewards: DeviceScreen = {
  draw: drawBattleRewards,
  // It opens by itself, over the button that starts the next battle.
  question: ({ screen }) => screen,

  speak({ battleRewardScreen }) {
    // With no reward record this reads "Victory: 0 Bits". The battery part is left out at zero,
    // matching the drawing, which shows no battery count then either.
    const { bits = 0, batteries = 0 } = battleRewardScreen ?? {};
    return `Victory: ${bits} Bits${batteries > 0 ? `, batteries: ${batteries}` : ""}`;
  },

  hit(point) {
    // The point is handed over as the size too, so the layout is computed for the canvas that was
    // tapped.
    const { continueButton } = battleRewardsLayout(point);
    return insideRect(continueButton, point.x, point.y) ? "BATTLE_REWARDS_CONTINUE" : null;
  },

  act(hit, pet) {
    if (hit !== "BATTLE_REWARDS_CONTINUE") return null;
    return pressed(pet, () => pet.handleButtonB());
  },
};

export function battleRewardsLayout(size: Partial<CanvasSize>) {
  const { width, height } = screenSize(size);
  // Flooring keeps the panel on whole pixels. A 96 by 96 canvas gives an origin of 2, 2 and a size
  // of 90 by 90.
  const panel = {
    x: Math.floor(0.03 * width),
    y: Math.floor(0.03 * height),
    w: Math.floor(0.94 * width),
    h: Math.floor(0.94 * height),
  };
  // Offsets are relative to the panel, and the inset is taken off both sides, which keeps each row
  // centred. In a panel 90 wide, an inset of 14 leaves a button 62 wide.
  const row = (inset: number, y: number, h: number): LayoutRect => ({
    x: panel.x + inset,
    y: panel.y + y,
    w: panel.w - 2 * inset,
    h,
  });
  // The upper rows hang from the top of the panel and the button from its bottom. At 96 by 96 the
  // battery row ends at y 73 and the button starts at 75, so there is little room to make a row
  // taller.
  return {
    panel,
    result: row(5, 15, 8),
    opponent: row(5, 23, 8),
    bits: row(7, 32, 18),
    battery: row(7, 53, 18),
    continueButton: row(14, panel.h - 17, 13),
  };
}

const BACKGROUND = "#0a1720";
const GOLD = "#a8680c";
const GREEN = "#12815f";

function drawBattleRewards(renderer: CanvasRenderer, pet: VPet): void {
  const { ctx, bufferCanvas } = renderer;
  const { encounterName = "", bits = 0, batteries = 0 } = pet.battleRewardScreen ?? {};
  const layout = battleRewardsLayout(bufferCanvas);
  // A boss is recognised only by its batteries; the reward record is not asked for anything else.
  const isBoss = batteries > 0;
  ctx.fillStyle = BACKGROUND;
  ctx.fillRect(0, 0, bufferCanvas.width, bufferCanvas.height);
  drawTitledPanel(renderer, layout.panel, "REWARDS", { close: false });
  drawLine(renderer, isBoss ? "BOSS CLEAR" : "VICTORY", layout.result, THEME.success);
  drawLine(renderer, pixelFontName(encounterName, "ENEMY"), layout.opponent, THEME.text);
  drawReward(renderer, layout.bits, REWARD_ICON_PATHS.bits, [
    { text: `${Math.max(0, bits)} B`, colour: GOLD },
  ]);
  if (isBoss) {
    drawReward(renderer, layout.battery, ITEM_ICON_PATHS.battery, [
      { text: "BATTERY", colour: GREEN },
      { text: `FULL X${batteries}`, colour: THEME.textDim },
    ]);
  } else {
    const { x, y, w, h } = layout.battery;
    // drawLine takes the top of the text, so the line is centred here within the height that a
    // battery box would fill.
    const top = y + Math.floor((h - renderer.font.height) / 2);
    drawLine(renderer, "FIRST CLEAR", { x, y: top, w }, THEME.textDim);
  }
  const hovered = renderer.hoverMenuHint === "BATTLE_REWARDS_CONTINUE";
  drawPrimaryButton(renderer, layout.continueButton, "CONTINUE", { hovered });
}

function drawLine(
  { ctx, font }: CanvasRenderer,
  text: string,
  { x, y, w }: Omit<LayoutRect, "h">,
  colour: string,
): void {
  // The text is shortened before it is measured, so the centring uses the width that is really
  // drawn. Text 41 wide in a row of 80 starts 19 pixels in.
  const shown = truncateWithDot(font, text, w);
  font.drawText(ctx, shown, x + Math.floor((w - font.getTextWidth(shown)) / 2), y, colour);
}

const ICON_BOX = 16;

/** Draws an icon with one or two lines of text beside it. */
function drawReward(
  renderer: CanvasRenderer,
  { x, y, w, h }: LayoutRect,
  iconPath: string,
  lines: { text: string; colour: string }[],
): void {
  const { ctx, font } = renderer;
  drawBox(ctx, { x, y, w, h }, 1, "#ffffff", THEME.border);
  const icon = renderer.image(iconPath);
  if (icon) {
    // Icons are centred in a 16 pixel column, so differing widths still line up. One 12 pixels
    // wide starts at x + 4. If the image is unavailable, the text keeps its place.
    const left = x + 2 + Math.floor((ICON_BOX - icon.width) / 2);
    ctx.drawImage(icon, left, y + Math.floor((h - icon.height) / 2));
  }
  // Each line takes the font height plus a one pixel gap, and the + 1 removes the gap after the
  // last. With a font 7 high, two lines fill 15 of 18 pixels and start at y + 1 and y + 9.
  const top = y + Math.floor((h - lines.length * (font.height + 1) + 1) / 2);
  lines.forEach(({ text, colour }, index) => {
    drawLine(renderer, text, { x: x + 19, y: top + index * (font.height + 1), w: w - 21 }, colour);
  });
}
