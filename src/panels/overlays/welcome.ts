/*
 * Draws a greeting scene in which a character alternates between two poses and, after a short
 * silence, has a line typed out beside it. The animation has no timer: each draw works out the
 * pose and the number of letters from the frame clock. Presses and confirm keys share one path,
 * which moves the start of typing and, once the line is complete, hands over to `onFinished`.
 */
import type { PetSound } from "../../data/screens";
import { drawSpeech, sceneTextBoxRect, speechPages } from "../../render/story/dialogue-box";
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

/** Greets a player who has no pet yet. */
export function createWelcomePanel({ monotonicNow, playSound, onFinished }: WelcomeDeps): Panel {
  // Poses are timed from here and not from `speaksAt`, so a tap that hurries the text does not
  // make the animation jump.
  const openedAt = monotonicNow();
  /** When typing starts. A tap moves it earlier. */
  let speaksAt = openedAt + SILENCE * 1000;

  // Letters typed so far, 0 during the silence. The result is not capped at the text's length: the
  // 21 letters are out after 0.875 seconds and the count keeps rising.
  const typedLength = () =>
    Math.max(0, Math.floor(((monotonicNow() - speaksAt) / 1000) * LETTERS_PER_SECOND));

  // Moves one stage per call: silence to typing, typing to full text, full text to `onFinished`.
  // Setting `speaksAt` to minus infinity makes `typedLength` infinite, which counts as finished at
  // the next call. The pressed point is ignored, so a tap anywhere counts.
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
      // At 1.2 seconds, 1.2 / 0.55 floors to 2, and 2 % 2 gives pose 0 again.
      const pose = Math.floor((monotonicNow() - openedAt) / 1000 / POSE_SECONDS) % POSES.length;
      const hobrenn = publicImage(renderer, POSES[pose] ?? "");
      if (hobrenn) drawWholeImage(ctx, hobrenn, HOBRENN);
      if (monotonicNow() < speaksAt) return;
      const dialoguePages = speechPages(renderer, GREETING);
      drawSpeech(renderer, SPEAKER, { dialoguePages, dialoguePage: 0, dialogueChars: typedLength() });
    },
    hover: (point) => point !== null && insideRect(sceneTextBoxRect(point), point.x, point.y),
    press: advance,
    key(key) {
      if (isConfirmKey(key)) advance();
    },
    question: () => null,
    speak: () => `${SPEAKER}: ${GREETING}`.toLowerCase(),
    attributes: () => ({ screen: "WELCOME", canvasPanel: "welcome" }),
  };
}
