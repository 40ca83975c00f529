import type { PetSound } from "../../data/screens";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { THEME } from "../../render/theme";
import { insideRect, type LayoutRect } from "../../shared/rects";
import { drawWholeImage, publicImage } from "../panel-images";
import { isConfirmKey, type Panel } from "./panel";

export interface WelcomeDeps {
  /** The frame clock, in milliseconds. */
  monotonicNow(): number;
  playSound(sound: PetSound): void;
  /** Called when the player dismisses the greeting. */
  onFinished(): void;
}

const SPEAKER = "HOBRENN";
const GREETING = "WELCOME TO THE ZELVO!";
/** Seconds until Hobrenn speaks. */
const SILENCE = 0.55;
const LETTERS_PER_SECOND = 24;
const POSE_SECONDS = 0.55;
const ROOM = "assets/common/welcome/bg_room_2.png";
const POSES = [0, 1].map(
  (pose) => `assets/rosters/Fallback/bazok-sprite-database/entries/1308-hobrenn/${pose}.png`,
);
const HOBRENN: LayoutRect = { x: 32, y: 55, w: 32, h: 32 };
const BOX_MARGIN = 2;
const BOX_HEIGHT = 34;

/** Greets a player who has no pet yet. */
export function createWelcomePanel({ monotonicNow, playSound, onFinished }: WelcomeDeps): Panel {
  const openedAt = monotonicNow();
  /** When typing starts. A tap moves it earlier. */
  let speaksAt = openedAt + SILENCE * 1000;

  const typedLength = () =>
    Math.max(0, Math.floor(((monotonicNow() - speaksAt) / 1000) * LETTERS_PER_SECOND));

  function advance(): void {
    const isFinished = typedLength() >= GREETING.length;
    playSound(isFinished ? "Decision" : "Cursor");
    if (isFinished) onFinished();
    else if (monotonicNow() < speaksAt) speaksAt = monotonicNow();
    else speaksAt = Number.NEGATIVE_INFINITY;
  }

  return {
    draw(renderer) {
      const { ctx } = renderer;
      const { width, height } = ctx.canvas;
      const room = publicImage(renderer, ROOM);
      ctx.fillStyle = "#071017";
      ctx.fillRect(0, 0, width, height);
      if (room) ctx.drawImage(room, 0, 0, width, height);
      const pose = Math.floor((monotonicNow() - openedAt) / 1000 / POSE_SECONDS) % POSES.length;
      const hobrenn = publicImage(renderer, POSES[pose] ?? "");
      if (hobrenn) drawWholeImage(ctx, hobrenn, HOBRENN);
      if (monotonicNow() >= speaksAt) drawSpeech(renderer, typedLength());
    },
    hover: (point) => point !== null && insideRect(boxOf(point.width), point.x, point.y),
    press: advance,
    key(key) {
      if (isConfirmKey(key)) advance();
    },
    speak: () => `${SPEAKER}: ${GREETING}`.toLowerCase(),
    attributes: () => ({ screen: "WELCOME", canvasPanel: "welcome" }),
  };
}

function boxOf(width: number): LayoutRect {
  return { x: BOX_MARGIN, y: BOX_MARGIN, w: width - 2 * BOX_MARGIN, h: BOX_HEIGHT };
}

function drawSpeech(renderer: CanvasRenderer, letters: number): void {
  const { ctx, font } = renderer;
  const { x, y, w, h } = boxOf(ctx.canvas.width);
  ctx.fillStyle = "#a7c8c6";
  ctx.fillRect(x, y, w, h);
  ctx.fillStyle = "#050a0e";
  ctx.fillRect(x + 1, y + 1, w - 2, h - 2);
  font.drawText(ctx, SPEAKER, x + 4, y + 4, "#f2c879");
  let said = 0;
  font.getWrappedTextLines(GREETING, w - 12).forEach((line, index) => {
    const part = line.slice(0, Math.max(0, letters - said));
    font.drawText(ctx, part, x + 4, y + 14 + 8 * index, "#ffffff");
    said += line.length + 1;
  });
  const blinks = Math.floor(renderer.now() / 300) % 2 === 1;
  if (letters >= GREETING.length && blinks) font.drawText(ctx, ">", x + w - 8, y + 4, THEME.accent);
}
