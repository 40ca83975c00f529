/*
 * Runs the display and input of the bubble game, while the rules and the score live in the core
 * functions it calls. The phase result steers everything: none means bubbles can be popped,
 * SUCCESS shows the result panel with two buttons, and another value means the run is over.
 * Layouts are recomputed from the canvas size for both drawing and hit testing, so a tap lands on
 * what was drawn.
 */
import { cancelPlayActivity, catchPlayTarget } from "../../core/activities/play";
import type { VPet } from "../../core/vpet";
import type { PlayBubble, PlayState } from "../../data/play";
import { clamp } from "../../shared/numbers";
import { insideRect, type LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen } from "../device-screen";
import type { MenuHitId } from "../hits";
import { drawPose, petPose } from "../images/pet-sprites";
import { hitIndex } from "../menu-actions";
import { drawBox, strokePixelRoundedRect } from "../pixel-shapes";
import { drawCenteredFittedText, drawInkCenteredText } from "../text/text-fitting";
import { THEME } from "../theme";
import { type CanvasSize, screenSize } from "../view-modes";
import { centred } from "../widgets/menu-layouts";
import { drawScrim, drawScrimLabel } from "../widgets/scrim";

/** The bubble-popping game. */
export const playScene: DeviceScreen = {
  draw: drawPlayScene,
  section: ({ playState }) => playState?.phaseResult,

  // Level 2 after a success reads "Play, level 2: cleared. Enter continues". A result other than
  // MISS counts as cleared.
  speak({ playState }) {
    const end = playState?.phaseResult;
    const next = end ? `${end === "MISS" ? "missed" : "cleared"}. Enter continues` : "Enter pops a bubble";
    return `Play, level ${playState?.level}: ${next}`;
  },

  hit(point, { playState: state }) {
    if (!state) return null;
    const isHit = (rect: LayoutRect) => insideRect(rect, point.x, point.y);
    if (state.phaseResult === "SUCCESS") {
      const { continueButton, backButton } = playResultLayout(point);
      return isHit(continueButton) ? "PLAY_CONTINUE" : isHit(backButton) ? "PLAY_BACK" : null;
    }
    // After a lost run a tap anywhere gives the same hit, matching the "TAP TO LEAVE" hint. The
    // act method does not handle it and returns null.
    if (state.phaseResult) return "B";
    // Where bubbles overlap, the one earlier in the list takes the tap.
    const target = playActivityLayout(point, state.bubbles).targets.find(isHit);
    return target ? `PLAY_BUBBLE_${target.id}` : null;
  },

  act(hit, pet) {
    if (hit === "PLAY_BACK") return { handled: cancelPlayActivity(pet), shouldSave: true };
    // Without a bubble index the same core call serves to continue after a cleared level.
    if (hit === "PLAY_CONTINUE") return { handled: catchPlayTarget(pet), shouldSave: true };
    if (!hit.startsWith("PLAY_BUBBLE_")) return null;
    // Pops do not ask for a save, unlike leaving or continuing.
    return { handled: catchPlayTarget(pet, hitIndex(hit)), shouldSave: false };
  },
};

interface PlayTarget extends LayoutRect {
  id: number;
}

/** Bubble positions are on a 96 × 96 field that is stretched over the screen. */
export function playActivityLayout(size: Partial<CanvasSize>, bubbles: readonly PlayBubble[] = []) {
  const { width, height } = screenSize(size);
  // The pet takes about a third of the shorter side, within 24 to 36 pixels: 96 gives 32.
  const side = clamp(Math.floor(0.34 * Math.min(width, height)), 24, 36);
  const scaleX = width / 96;
  const scaleY = height / 96;
  const targets = bubbles.map(({ id, x, y, size: bubbleSize }): PlayTarget => {
    // One scale for both directions keeps the bubble round, and the minimum of 16 keeps it large
    // enough to tap on small screens.
    const diameter = Math.max(16, Math.round(bubbleSize * Math.min(scaleX, scaleY)));
    const radius = Math.floor(diameter / 2);
    const left = Math.round(x * scaleX) - radius;
    const top = Math.round(y * scaleY) - radius;
    return { id, x: left, y: top, w: diameter, h: diameter };
  });
  return {
    hud: { x: 4, y: 4, w: width - 8, h: 14 },
    sprite: {
      x: Math.floor((width - side) / 2),
      y: Math.max(24, height - side - 13),
      w: side,
      h: side,
    },
    targets,
    footerY: height - 8,
  };
}

/**
 * The buttons are placed from the panel's bottom edge and the text from its top. On a 96 × 96
 * screen the panel spans y 6 to 90, which puts the buttons at 58 and 73 with 3 pixels between
 * them.
 */
export function playResultLayout(size: Partial<CanvasSize>) {
  const { width, height } = screenSize(size);
  const panel = centred(Math.min(80, width - 12), Math.min(84, height - 8), { width, height });
  const button = { x: panel.x + 6, w: panel.w - 12, h: 12 };
  return {
    panel,
    continueButton: { ...button, y: panel.y + panel.h - 32 },
    backButton: { ...button, y: panel.y + panel.h - 17 },
    titleY: panel.y + 6,
    scoreY: panel.y + 18,
    starsY: panel.y + 29,
    rewardY: panel.y + 43,
  };
}

const SCRIM_BORDER = "rgba(255, 255, 255, 0.28)";
const DIM_COLOUR = "rgba(5, 9, 14, 0.62)";
const WHITE = "#ffffff";

function drawPlayScene(renderer: CanvasRenderer, pet: VPet): void {
  const { playState: state } = pet;
  if (!state) return;
  const { ctx } = renderer;
  const { hud, sprite, targets, footerY } = playActivityLayout(renderer.bufferCanvas, state.bubbles);
  const sheet = renderer.image(`assets/${pet.asset}`);
  if (sheet) drawPose(renderer, sheet, petPose(pet), sprite);
  // Bubbles vanish as soon as the run has a result, since they can no longer be popped.
  const bubble = state.phaseResult ? null : renderer.image("assets/Skills/1.png");
  if (bubble) for (const { x, y, w, h } of targets) ctx.drawImage(bubble, x, y, w, h);
  if (state.phaseResult === "SUCCESS") {
    drawLevelClear(renderer, state);
  } else {
    drawHud(renderer, state, hud);
    drawScrimLabel(renderer, state.phaseResult ? "RUN OVER" : state.config.label, footerY - 3);
    // An empty hint is skipped, so no empty label appears under the HUD.
    const hint = playHint(state);
    if (hint) drawScrimLabel(renderer, hint, hud.y + hud.h + 3);
  }
}

function playHint({ phaseResult, level, hits }: PlayState): string {
  if (phaseResult) return "TAP TO LEAVE";
  return level === 1 && hits === 0 ? "TAP THE BUBBLES!" : "";
}

/** Shows the level, the score and the time left. */
function drawHud(renderer: CanvasRenderer, { level, hits, goal, timer }: PlayState, hud: LayoutRect): void {
  const { ctx, font } = renderer;
  const { x, y, w, h } = hud;
  drawScrim(renderer, hud);
  strokePixelRoundedRect(ctx, x, y, w, h, 2, SCRIM_BORDER);
  const top = y + Math.floor((h - font.height) / 2);
  // Rounding up means that 0.2 seconds still reads 1S, and 0S appears only when no time is left.
  const seconds = `${Math.ceil(timer)}S`;
  font.drawText(ctx, `L${level}`, x + 4, top, WHITE);
  // A level without a goal shows the bare number of hits instead of a fraction.
  drawCenteredFittedText(renderer, goal === null ? `${hits}` : `${hits}/${goal}`, x, top, w, WHITE);
  font.drawText(ctx, seconds, x + w - 4 - font.getTextWidth(seconds), top, WHITE);
}

const STAR_SIZE = 12;
const MISSED_STAR = 0.22;

function drawLevelClear(renderer: CanvasRenderer, state: PlayState): void {
  const { ctx, bufferCanvas } = renderer;
  const layout = playResultLayout(bufferCanvas);
  const { x, w } = layout.panel;
  const line = (text: string, top: number, colour: string) =>
    drawCenteredFittedText(renderer, text, x + 5, top, w - 10, colour);
  // The dimming covers the pet drawn earlier, so it has to come before the panel.
  ctx.fillStyle = DIM_COLOUR;
  ctx.fillRect(0, 0, bufferCanvas.width, bufferCanvas.height);
  drawBox(ctx, layout.panel, 2, THEME.bg, THEME.success);
  line("LEVEL CLEAR", layout.titleY, THEME.text);
  line(`L${state.level} SCORE ${state.hits}`, layout.scoreY, THEME.textDim);
  line(playRewardLine(state), layout.rewardY, THEME.success);

  const star = renderer.image("assets/common/12/PlayResultStar.png");
  // Three stars of 12 with two gaps of 2 are 40 wide, so on a 96-pixel screen they start at 28, 42
  // and 56.
  const left = Math.floor((bufferCanvas.width - 3 * STAR_SIZE - 4) / 2);
  for (let place = 0; star && place < 3; place += 1) {
    ctx.globalAlpha = place < state.stars ? 1 : MISSED_STAR;
    ctx.drawImage(star, left + place * (STAR_SIZE + 2), layout.starsY, STAR_SIZE, STAR_SIZE);
  }
  // With fewer than three stars the loop ends on the faint setting, which would otherwise carry
  // over to the buttons.
  ctx.globalAlpha = 1;

  drawButton(renderer, layout.continueButton, { label: "CONTINUE", hit: "PLAY_CONTINUE", isPrimary: true });
  drawButton(renderer, layout.backButton, { label: "BACK", hit: "PLAY_BACK" });
}

/** Returns the level's reward, or a hint on how to earn one. */
function playRewardLine(state: PlayState): string {
  // The order sets the priority: a level that pays nothing shows its hint first, and a failed sync
  // hides the claim state. Only an explicit false counts as used up, so an undefined claim goes on
  // to the amount.
  if (!state.config.special) return "BONUS LEVELS PAY";
  if (state.rewardSyncFailed) return "REWARD PENDING";
  if (state.rewardClaimed === false) return "DAILY REWARD USED";
  return state.rewardBits > 0 ? `+${state.rewardBits} BITS` : "10 POPS = 5 BITS";
}

interface ResultButton {
  label: string;
  hit: MenuHitId;
  isPrimary?: boolean;
}

function drawButton(
  renderer: CanvasRenderer,
  rect: LayoutRect,
  { label, hit, isPrimary }: ResultButton,
): void {
  const { ctx, hoverMenuHint } = renderer;
  const { x, y, w, h } = rect;
  // The button compares the hovered hit with its own id, so that id must match the one returned by
  // the scene's hit method.
  const hovered = hoverMenuHint === hit;
  const style = isPrimary
    ? { fill: "#dcf4e5", border: THEME.success }
    : { fill: "#ffffff", border: THEME.border };
  drawBox(ctx, rect, 2, hovered ? "#d9f2ff" : style.fill, hovered ? THEME.accent : style.border);
  drawInkCenteredText(renderer, label, x, y, w, h);
}
