/*
 * Draws the gauges of the training games and the result card from the pet's fields, without
 * changing them. Each gauge first picks a word for the current moment and passes it to
 * drawGaugeHeader, which paints the backdrop and texts and returns the bar's rectangle. The gauge
 * then paints its bar into that rectangle, so the header has to come first.
 */
import { POWER_SUCCESS_THRESHOLD, TRAINING_ATTEMPTS } from "../../core/training/constants";
import type { PetFields } from "../../data/pet-fields";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawBox } from "../pixel-shapes";
import { attackView } from "../scene/training-stage";
import { drawCenteredFittedText } from "../text/text-fitting";
import { THEME } from "../theme";
import { drawScrim } from "./scrim";

const GAUGE_WIDTH = 42;
const GAUGE_HEIGHT = 6;
const WORD_GAP = 3;

const EMPTY = "#4a3a46";
const DONE = "#00c800";
const MISSING = "#f80000";
const DUE = "#ffd868";
const WHITE = "#ffffff";

/**
 * Words not listed here, such as HIT, READY or STOP, are drawn in white.
 */
const WORD_COLOURS: Readonly<Record<string, string>> = {
  BEST: "#6cff7b",
  GOOD: "#6cff7b",
  SYNC: "#6cff7b",
  MISS: "#ff9090",
  LATE: "#ff9090",
};

const BEST_POWER = 95;

/** Draws the charged power and a mark at the success threshold. */
export function drawPowerGauge(renderer: CanvasRenderer, pet: PetFields, y: number): void {
  const { ctx } = renderer;
  const bar = drawGaugeHeader(renderer, y, powerGrade(pet), `${Math.ceil(pet.trainingTimer)}S`);
  // The charge is limited to 0 to 100 before scaling, so the fill cannot leave the bar. A power of
  // 40 fills round(16.8) = 17 of the 42 pixels.
  const filled = Math.round((bar.w * clamp(pet.trainingPower, 0, 100)) / 100);
  ctx.fillStyle = MISSING;
  // Painted in layers: red over the whole bar, green over the charged part, and the white mark
  // last so that it shows on both.
  ctx.fillRect(bar.x, bar.y, bar.w, bar.h);
  ctx.fillStyle = DONE;
  ctx.fillRect(bar.x, bar.y, filled, bar.h);
  ctx.fillStyle = WHITE;
  ctx.fillRect(bar.x + Math.round((bar.w * POWER_SUCCESS_THRESHOLD) / 100), bar.y, 1, bar.h);
}

/** Returns the attack's grade while its impact shows, otherwise "POWER". */
export function powerGrade(pet: PetFields): string {
  // No attack and an attack without an impact both end up as null. Comparing with null lets an
  // impact value of 0 still count as showing.
  if ((attackView(pet)?.impact ?? null) === null) return "POWER";
  if (!pet.trainingAttackSuccess) return "MISS";
  return pet.trainingPower >= BEST_POWER ? "BEST" : "GOOD";
}

/** Draws one cell per shot, green for a hit and red for a miss. The next one lights up during the hint. */
export function drawShootGauge(renderer: CanvasRenderer, pet: PetFields, y: number): void {
  const { ctx } = renderer;
  const isHint = pet.trainingHintTimer > 0;
  const bar = drawGaugeHeader(renderer, y, shootWord(pet), hitsText(pet));
  for (let shot = 0; shot < TRAINING_ATTEMPTS; shot += 1) {
    const isNext = shot === pet.offsetTraining && pet.currentAction === "TRAINING";
    // Each bit of trainingMissedShots stands for one shot, the lowest for the first. A value of 5
    // has bits 0 and 2 set, so the first and third cells turn red once those shots are fired.
    const fired = pet.trainingMissedShots & (1 << shot) ? MISSING : DONE;
    ctx.fillStyle = shot < pet.offsetTraining ? fired : isNext ? (isHint ? WHITE : DUE) : EMPTY;
    // Widths of 7, 8, 8, 8 and 7 with one-pixel gaps fill the bar.
    const left = Math.max(0, 9 * shot - 1);
    // The cells start at 0, 8, 17, 26 and 35, and the last ends at 42, the gauge's width. These
    // sums hold for five shots, so changing the number of attempts or the width means working them
    // out again.
    const isAtEnd = shot === 0 || shot === TRAINING_ATTEMPTS - 1;
    ctx.fillRect(bar.x + left, bar.y, isAtEnd ? 7 : 8, bar.h);
  }
}

function shootWord({ currentAction, trainingHintTimer }: PetFields): string {
  switch (currentAction) {
    case "HAPPY":
      return "SYNC";
    case "ANGRY":
      return "MISS";
    case "TRAINING_UP":
    case "TRAINING_DOWN":
      return "HIT";
    default:
      return trainingHintTimer > 0 ? "READY" : "SHOOT";
  }
}

/** Draws the target zone and the moving pointer. */
export function drawReflexGauge(renderer: CanvasRenderer, pet: PetFields, y: number): void {
  const { ctx } = renderer;
  const { start, end } = pet.trainingTargetZone;
  const bar = drawGaugeHeader(renderer, y, reflexWord(pet), hitsText(pet));
  // Maps a value from 0 to 100 to a pixel column, and limits values outside that range to the
  // bar's ends.
  const place = (value: number) => bar.x + Math.round((bar.w * clamp(value, 0, 100)) / 100);
  ctx.fillStyle = EMPTY;
  ctx.fillRect(bar.x, bar.y, bar.w, bar.h);
  ctx.fillStyle = DONE;
  // The width is the difference of two rounded columns, so the zone ends exactly where place(end)
  // falls. A zone from 40 to 60 covers columns 17 to 25, 8 pixels.
  ctx.fillRect(place(start), bar.y, place(end) - place(start), bar.h);
  ctx.fillStyle = WHITE;
  // The pointer is 2 pixels wide and stands out one pixel above and below the bar. The clamp keeps
  // it inside at the ends: a value of 100 would start at column 41 and is moved back to 40.
  ctx.fillRect(clamp(place(pet.trainingPointer) - 1, bar.x, bar.x + bar.w - 2), bar.y - 1, 2, bar.h + 2);
}

/** A pointer at either end was never stopped, which reads as "LATE". */
export function reflexWord(pet: PetFields): string {
  // Without an attack to show, the pointer is still waiting to be stopped.
  if (!attackView(pet)) return "STOP";
  if (pet.trainingAttackSuccess) return "GOOD";
  return pet.trainingPointer <= 0 || pet.trainingPointer >= 100 ? "LATE" : "MISS";
}

export function hitsText({ correctTrainingGuess }: PetFields): string {
  return `${correctTrainingGuess}/${TRAINING_ATTEMPTS}`;
}

const MARK_SIZE = 4;
const MARK_STEP = 6;

/** Draws the result card at the bottom of the screen. */
export function drawTrainingScore(renderer: CanvasRenderer, pet: PetFields): void {
  const { ctx, font } = renderer;
  const { width, height } = ctx.canvas;
  const isWon = pet.currentAction === "HAPPY";
  const tone = isWon ? THEME.success : THEME.danger;
  const card = { x: 9, y: height - 29, w: width - 18, h: 24 };
  drawBox(ctx, card, 2, THEME.bg, tone);
  drawCenteredFittedText(renderer, isWon ? "SUCCESS!" : "FAILED", card.x, card.y + 3, card.w, tone);

  const y = card.y + 13;
  // Mode 0 is judged by its power, so the card shows that number instead of hit marks.
  if (pet.trainingMode === 0) {
    const power = `POWER ${Math.round(pet.trainingPower)}`;
    drawCenteredFittedText(renderer, power, card.x, y, card.w, THEME.textDim);
    return;
  }
  const value = hitsText(pet);
  const marksWidth = TRAINING_ATTEMPTS * MARK_STEP + 2;
  // The marks and the text after them are centred as one unit. Five marks take 5 * 6 + 2 = 32
  // pixels, which leaves 4 between the last mark and the text.
  const left = card.x + Math.floor((card.w - marksWidth - font.getTextWidth(value)) / 2);
  for (let mark = 0; mark < TRAINING_ATTEMPTS; mark += 1) {
    // Marks fill from the left by the number of hits, so they do not tell which attempts
    // succeeded.
    ctx.fillStyle = mark < pet.correctTrainingGuess ? tone : THEME.border;
    ctx.fillRect(left + mark * MARK_STEP, y + 2, MARK_SIZE, MARK_SIZE);
  }
  font.drawText(ctx, value, left + marksWidth, y, THEME.textDim);
}

/** Draws a gauge's background, label and, if it fits, its value. Returns the bar's rectangle. */
function drawGaugeHeader(renderer: CanvasRenderer, y: number, word: string, value: string): LayoutRect {
  const { ctx, font } = renderer;
  const bar = { x: Math.floor((ctx.canvas.width - GAUGE_WIDTH) / 2), y, w: GAUGE_WIDTH, h: GAUGE_HEIGHT };
  // The backdrop reaches 4 pixels past the bar on both sides, 9 above it for the text and 2 below.
  drawScrim(renderer, { x: bar.x - 4, y: bar.y - 9, w: bar.w + 8, h: bar.h + 11 });
  font.drawText(ctx, word, bar.x, bar.y - 8, WORD_COLOURS[word] ?? WHITE);
  const valueWidth = font.getTextWidth(value);
  // The word has priority: the value is left out when both, with a gap of 3, would be wider than
  // the bar.
  if (font.getTextWidth(word) + WORD_GAP + valueWidth <= bar.w) {
    font.drawText(ctx, value, bar.x + bar.w - valueWidth + 1, bar.y - 8, WHITE);
  }
  return bar;
}
