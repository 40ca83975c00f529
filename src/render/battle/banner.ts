/*
 * Draws the battle banner across the buffer's full width, centred vertically and in proportion,
 * switching between the sheet's two halves as the caller's seconds advance. Nothing is drawn while
 * the image is unavailable.
 */
import type { CanvasRenderer } from "../canvas-renderer";
import { frameAt } from "./timing";

const FRAME_SECONDS = 0.18;

/** The sheet holds two frames, one above the other. */
export function drawBattleBanner(renderer: CanvasRenderer, seconds: number): void {
  const sheet = renderer.image("assets/legacy/battle_banner.png");
  if (!sheet) return;
  const { width, height } = renderer.bufferCanvas;
  const frameHeight = Math.floor(sheet.height / 2);
  const top = (frameAt(seconds, FRAME_SECONDS) % 2) * frameHeight;
  const h = Math.round((frameHeight / sheet.width) * width);
  renderer.ctx.drawImage(sheet, 0, top, sheet.width, frameHeight, 0, Math.floor((height - h) / 2), width, h);
}
