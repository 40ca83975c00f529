/*
 * Draws the short-lived overlays of a fight: collision embers, the special portrait, damage or
 * healing text with sparks, and move names. The pet's current records decide what appears, and
 * their progress drives how far text rises and particles spread. Text and sparks share an anchor
 * cached per record, so they stay together while the layout moves. Nothing random is used, so the
 * same state gives the same picture.
 */
import type { ScreenSide } from "../../data/battle";
import type { BattleCollision, BattleDamagePopup, BattleMoveLabel } from "../../data/battle-scene";
import { easeOutCubic } from "../../shared/easing";
import { clamp } from "../../shared/numbers";
import { cachedByObject } from "../../shared/object-cache";
import type { CanvasRenderer } from "../canvas-renderer";
import { toPixelFontText, truncateWithDot } from "../text/text-fitting";
import type { FightFrame } from "./combatants";
import { drawBattleSpecialPortrait } from "./cut-in";
import { BELOW_HEALTH_BARS } from "./health-bars";
import { BATTLE_COLOURS, drawOutlinedText, getBattleFont } from "./text";
import { elapsedOf, progressOf } from "./timing";

const { white, gold, cyan } = BATTLE_COLOURS;
const HEALING_COLOUR = "#72ff8d";
const SPARK_COLOUR = "#ff5b61";
const POPUP_RISE = 6;
const LABEL_RISE = 4;

interface Anchor {
  x: number;
  y: number;
}

/** Text stays above the place where its side stood when it appeared. */
const anchors = cachedByObject<BattleDamagePopup | BattleMoveLabel, Anchor>();

function anchorOf(
  { layout }: FightFrame,
  record: BattleDamagePopup | BattleMoveLabel,
  side: ScreenSide,
): Anchor {
  const { x, y, size } = layout[side];
  return anchors(record, () => ({ x: x + Math.floor(size / 2), y }));
}

export function drawStrategicOverlays(frame: FightFrame): void {
  const { battleCollision, battleSpecialPortrait, battleDamagePopup, battleMoveLabel } = frame.pet;
  if (battleCollision) drawCollisionOverlay(frame.renderer, battleCollision);
  // These three exclude each other: a portrait hides the popup, and a popup hides the move name.
  // Embers are drawn first and so lie beneath them.
  if (battleSpecialPortrait) {
    drawBattleSpecialPortrait(frame, battleSpecialPortrait);
  } else if (battleDamagePopup) {
    drawBattleDamagePopup(frame, battleDamagePopup);
    // Misses and fully blocked hits have no damage and get text without sparks.
    if (battleDamagePopup.damage > 0) drawBattleHitSparks(frame, battleDamagePopup);
  } else if (battleMoveLabel) {
    drawBattleMoveLabel(frame, battleMoveLabel);
  }
}

/**
 * The order of the checks matters. Healing comes first, and a guard hides the number even when
 * some damage got through. A critical hit of 12.4 reads "12!", and zero damage reads "MISS".
 */
export function popupText({ healing, amount = 0, guarded, damage, critical }: BattleDamagePopup): string {
  if (healing) return `+${Math.round(amount)}`;
  if (guarded) return "GUARD";
  return damage > 0 ? `${Math.round(damage)}${critical ? "!" : ""}` : "MISS";
}

function drawBattleDamagePopup(frame: FightFrame, popup: BattleDamagePopup): void {
  const { x, y } = anchorOf(frame, popup, popup.target);
  const colour = popup.healing ? HEALING_COLOUR : popup.critical ? gold : white;
  // Halfway through its life the popup has risen 3 of its 6 pixels, so it is drawn at y - 10.
  const rise = Math.floor(progressOf(popup) * POPUP_RISE);
  drawFloatingText(frame.renderer, popupText(popup), { x, y: y - 7 - rise }, colour);
}

function drawBattleMoveLabel(frame: FightFrame, label: BattleMoveLabel): void {
  const { renderer } = frame;
  const { x, y } = anchorOf(frame, label, label.side);
  const maxWidth = renderer.bufferCanvas.width - 4;
  // The name is converted before it is measured, as the pixel-font text is what gets drawn.
  // Limiting the width also keeps the clamp range in drawFloatingText valid.
  const text = truncateWithDot(getBattleFont(renderer), toPixelFontText(label.name), maxWidth);
  const rise = Math.floor(progressOf(label) * LABEL_RISE);
  drawFloatingText(renderer, text, { x, y: y - 8 - rise }, label.side === "PLAYER" ? gold : cyan);
}

function drawFloatingText(renderer: CanvasRenderer, text: string, { x, y }: Anchor, colour: string): void {
  const width = getBattleFont(renderer).getTextWidth(text);
  // The one-pixel margin leaves room for the outline, which starts at left - 1 and is two pixels
  // wider than the text.
  const left = clamp(x - Math.floor(width / 2), 1, renderer.bufferCanvas.width - width - 1);
  drawOutlinedText(renderer, text, left, Math.max(BELOW_HEALTH_BARS, y), colour);
}

function drawBattleHitSparks(frame: FightFrame, popup: BattleDamagePopup): void {
  const { ctx } = frame.renderer;
  const { x, y: top } = anchorOf(frame, popup, popup.target);
  // The anchor is the top of the sprite, so half its size moves the sparks to its middle.
  const y = top + Math.floor(frame.layout[popup.target].size / 2);
  // The four sparks move from 2 to 12 pixels away from the centre.
  const distance = Math.floor(2 + progressOf(popup) * 10);
  ctx.fillStyle = popup.critical ? gold : SPARK_COLOUR;
  for (const offset of [-distance, distance]) {
    ctx.fillRect(x + offset, y, 2, 2);
    ctx.fillRect(x, y + offset, 2, 2);
  }
}

const EMBERS = { count: 10, seconds: 0.3, minDistance: 8, smallReach: 14, largeReach: 22 };
/** Spreads any number of embers evenly, without a visible pattern. */
const GOLDEN_ANGLE = 2.4;

/** Embers fly from the impact point: one burst, or burst after burst while a large collision lasts. */
function drawCollisionOverlay({ ctx }: CanvasRenderer, collision: BattleCollision): void {
  // After 0.45 seconds this is 1.5: a small collision has finished, while a large one is halfway
  // through its second burst.
  const bursts = elapsedOf(collision) / EMBERS.seconds;
  if (bursts >= 1 && !collision.large) return;
  const [burst, progress] = [Math.floor(bursts), bursts % 1];
  const reach = (collision.large ? EMBERS.largeReach : EMBERS.smallReach) * easeOutCubic(progress);
  const size = progress < 0.6 ? 2 : 1;
  for (let ember = 0; ember < EMBERS.count; ember += 1) {
    // Numbering continues across bursts, so the second one starts at 10 * 2.4 = 24 radians instead
    // of repeating the first one's directions.
    const angle = (burst * EMBERS.count + ember) * GOLDEN_ANGLE;
    // Embers take turns at 1, 0.8 and 0.6 of the reach. At the full large reach of 22 they end 30,
    // 25.6 and 21.2 pixels out.
    const distance = EMBERS.minDistance + reach * (1 - (ember % 3) / 5);
    const x = collision.impactX + Math.cos(angle) * distance;
    // The factor 0.8 flattens the burst into an ellipse.
    const y = ctx.canvas.height / 2 + Math.sin(angle) * distance * 0.8;
    ctx.fillStyle = ember % 2 ? gold : white;
    ctx.fillRect(Math.round(x), Math.round(y), size, size);
  }
}
