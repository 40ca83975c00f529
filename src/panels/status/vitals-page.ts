/*
 * Lays out, hit-tests and speaks a page of a pet's vitals. The care gauge, the main values and the
 * facts flow down through a running y, while the counter rows start at a fixed offset and take
 * their place from their index. Drawing and tapping get the counter and button rectangles from the
 * same helpers, so a tap lands on what was drawn. The spoken text is built from the same value
 * lists as the drawing, so a new entry reaches both.
 */
import { cellMeterLabel } from "../../core/device-lines/kelsites";
import { effortProgress } from "../../core/training/gains";
import type { VPet } from "../../core/vpet";
import { isCrossoverDevicePet } from "../../data/device-lines";
import { FULL_HEARTS } from "../../data/pet-fields";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { drawBox } from "../../render/pixel-shapes";
import { drawFittedText, drawInkCenteredText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { drawHearts } from "../../render/widgets/hearts";
import { clamp } from "../../shared/numbers";
import { insideRect, type LayoutRect } from "../../shared/rects";
import type { PageView, StatusPage } from "./status-page";
import { countText, getEvolutionVitalsRows, type VitalsRow } from "./vitals-rows";

/** Offset of the counter rows, below the fixed values. */
const COUNTERS_TOP = 242;
const COUNTER_HEIGHT = 20;
const BOTTOM = 6;
const VALUE_PITCH = 21;
const FACT_PITCH = 15;
/**
 * `y` counts from the top of the counter row: 9 + 10 = 19, so the button ends inside the 20 pixels
 * of COUNTER_HEIGHT.
 */
const BUTTON = { y: 9, h: 10, minWidth: 38, padding: 3 };

/** The pet's vitals, as hearts and numbers. */
export const vitalsPage: StatusPage = {
  // Five counter rows give 242 + 5 * 20 + 6 = 348. The blocks above the counters are not measured
  // here; COUNTERS_TOP stands for them.
  height: (_renderer, pet) => COUNTERS_TOP + getEvolutionVitalsRows(pet).length * COUNTER_HEIGHT + BOTTOM,

  draw(renderer, pet, view) {
    const x = view.x + 3;
    const width = view.w - 5;
    let y = drawCareGauge(renderer, pet.careScore, x, view.top + 3, width);
    for (const { label, hearts, text = "" } of mainValues(pet)) {
      drawFittedText(renderer, `${label}:`, x, y, width);
      // Compares with undefined because 0 is a valid number of hearts and must still reach
      // drawHearts.
      if (hearts === undefined) drawFittedText(renderer, text, x, y + 10, width, THEME.textDim);
      else drawHearts(renderer, hearts, x, y + 9);
      y += VALUE_PITCH;
    }
    drawDivider(renderer, x, y, width);
    y += 8;
    for (const { label, value } of facts(pet)) {
      drawFittedText(renderer, `${label}:`, x, y, 40, THEME.textDim);
      drawFittedText(renderer, value, x + 42, y, width - 42);
      y += FACT_PITCH;
    }
    drawDivider(renderer, x, y, width);
    getEvolutionVitalsRows(pet).forEach((row, index) => {
      const place = counterRect(view, index);
      // Skips rows wholly outside the visible band; a row that is partly inside is still drawn.
      // Returning early, rather than filtering the list, keeps each index tied to its position and
      // stripe.
      if (place.y >= view.y + view.h || place.y + place.h <= view.y) return;
      // Stripes group each label with its value.
      if (index % 2 === 0) drawStripe(renderer, place);
      drawCounter(renderer, row, place);
    });
  },

  hit(point, pet, renderer, view) {
    const hit = getEvolutionVitalsRows(pet).find((row, index) => {
      const place = counterRect(view, index);
      // A row with a button reacts on the button alone, so a tap on its label does nothing. A row
      // without one reacts over its full area.
      const target = row.button ? buttonRectOf(renderer, place) : place;
      return row.action !== undefined && insideRect(target, point.x, point.y);
    });
    return hit?.action ?? null;
  },

  speak: (pet) =>
    [
      `Care ${pet.careScore} of 100`,
      ...mainValues(pet).map(
        ({ label, hearts, text }) => `${label} ${text ?? `${hearts} of ${FULL_HEARTS}`}`,
      ),
      ...[...facts(pet), ...getEvolutionVitalsRows(pet)].map(({ label, value }) => `${label} ${value}`),
    ].join(", "),
};

/**
 * An entry should set either `hearts` or `text`. With both set, the page would draw the hearts
 * while the speech would read the text.
 */
interface MainValue {
  label: string;
  hearts?: number;
  text?: string;
}

/** `effort` defaults to the progress that the device shows, which may be part of a heart. */
export function mainValues(pet: VPet, effort = effortProgress(pet)): MainValue[] {
  const { hunger, strength, conditionHearts, energy, maxEnergy, winRatio, power } = pet;
  // The maximum is kept at 1 or more, so a pet with no energy at all reads "0/1".
  const energyValue = { label: "Energy", text: `${countText(energy)}/${Math.max(1, maxEnergy)}` };
  // Both branches hold three entries, which keeps the main values at six rows for either kind of
  // pet. The fixed COUNTERS_TOP relies on that.
  const lineValues: MainValue[] = isCrossoverDevicePet(pet)
    ? [
        { label: "Kelsites", text: cellMeterLabel(pet) },
        energyValue,
        { label: "Win Ratio", text: `${Math.max(0, winRatio)}%` },
      ]
    : [{ label: "Effort", hearts: effort }, { label: "Condition", hearts: conditionHearts }, energyValue];
  return [
    { label: "Hunger", hearts: hunger },
    { label: "Strength", hearts: strength },
    ...lineValues,
    { label: "Power", text: String(Math.max(0, power)) },
  ];
}

export function facts({ age, weight, wins, battles, winRatio }: VPet): { label: string; value: string }[] {
  return [
    { label: "Age", value: `${countText(age)}d` },
    { label: "Weight", value: `${countText(weight)}G` },
    { label: "Wins", value: countText(wins) },
    { label: "Battles", value: countText(battles) },
    { label: "Ratio", value: `${Math.max(0, winRatio)}%` },
  ];
}

const GAUGE_HEIGHT = 4;

/** Draws a red-to-green bar with a marker at the care score. Returns the y of the next row. */
function drawCareGauge(
  renderer: CanvasRenderer,
  careScore: number,
  x: number,
  y: number,
  width: number,
): number {
  const { ctx } = renderer;
  drawFittedText(renderer, "CARE", x, y, width);
  const top = y + 11;
  // Leaves one pixel on each side for the dark frame, which is painted first as a slightly larger
  // rectangle.
  const length = width - 2;
  ctx.fillStyle = THEME.textDim;
  ctx.fillRect(x, top - 1, length + 2, GAUGE_HEIGHT + 2);
  // The gradient spans the whole bar and not the score, so a given place on the bar has the same
  // colour for every pet. The three stops fall at 0, 0.5 and 1.
  const heat = ctx.createLinearGradient(x + 1, 0, x + 1 + length, 0);
  [THEME.danger, "#f7d154", THEME.success].forEach((colour, place) => {
    heat.addColorStop(place / 2, colour);
  });
  ctx.fillStyle = heat;
  ctx.fillRect(x + 1, top, length, GAUGE_HEIGHT);
  ctx.fillStyle = "rgba(35, 38, 41, 0.45)";
  for (const quarter of [1, 2, 3]) {
    ctx.fillRect(x + 1 + Math.round((length * quarter) / 4), top, 1, GAUGE_HEIGHT);
  }
  // The marker is 3 pixels wide with a white centre at marker + 1. That centre runs from the first
  // bar pixel, x + 1 at score 0, to the last, x + length at score 100. Scores outside 0 to 100 are
  // held at the ends.
  const marker = x + Math.round(((length - 1) * clamp(careScore, 0, 100)) / 100);
  ctx.fillStyle = THEME.text;
  ctx.fillRect(marker, top - 2, 3, GAUGE_HEIGHT + 4);
  ctx.fillStyle = "#ffffff";
  ctx.fillRect(marker + 1, top - 1, 1, GAUGE_HEIGHT + 2);
  // Advances by the pitch of the main values, so the gauge takes up exactly one such row.
  return y + VALUE_PITCH;
}

function drawDivider({ ctx }: CanvasRenderer, x: number, y: number, width: number): void {
  ctx.fillStyle = THEME.border;
  ctx.fillRect(x, y, width, 1);
}

function drawStripe({ ctx }: CanvasRenderer, { x, y, w, h }: LayoutRect): void {
  ctx.fillStyle = "#eff2f5";
  // Reaches 2 pixels past the row on both sides and starts 1 pixel early, so the text does not
  // touch the edge of the stripe.
  ctx.fillRect(x - 2, y - 1, w + 4, h);
}

function counterRect({ x, w, top }: PageView, index: number): LayoutRect {
  return { x: x + 3, y: top + COUNTERS_TOP + index * COUNTER_HEIGHT, w: w - 5, h: COUNTER_HEIGHT };
}

/**
 * Measures "CLEAR" whatever the button says, so its size and tap area stay put while it reads
 * "WAIT". It needs just the font, and sits against the right edge of the row.
 */
function buttonRectOf({ font }: Pick<CanvasRenderer, "font">, { x, y, w }: LayoutRect): LayoutRect {
  const width = Math.max(BUTTON.minWidth, font.getTextWidth("CLEAR") + 2 * BUTTON.padding);
  return { x: x + w - width, y: y + BUTTON.y, w: width, h: BUTTON.h };
}

function drawCounter(
  renderer: CanvasRenderer,
  { label, value, button, action }: VitalsRow,
  place: LayoutRect,
): void {
  const { x, y, w } = place;
  const buttonRect = button && buttonRectOf(renderer, place);
  const isHovered = action !== undefined && renderer.hoverMenuHint === action;
  drawFittedText(renderer, label, x, y, w, THEME.textDim);
  // Ends the value 2 pixels before the button; without a button the value may use the full row.
  const valueWidth = buttonRect ? buttonRect.x - 2 - x : w;
  // With a button, the hover shows on the button's border instead of on the value.
  drawFittedText(renderer, value, x, y + 10, valueWidth, isHovered && !button ? THEME.accent : THEME.text);
  if (!button || !buttonRect) return;
  const { ctx } = renderer;
  const { x: left, y: top, w: width, h: height } = buttonRect;
  // Disabled is tested before hover, so a disabled button does not light up.
  const border = button.disabled ? "#d4d8dd" : isHovered ? THEME.accent : THEME.success;
  drawBox(ctx, { x: left, y: top, w: width, h: height }, 1, button.disabled ? "#eef0f2" : "#eaf8f4", border);
  const ink = button.disabled ? THEME.textDim : THEME.success;
  drawInkCenteredText(renderer, button.text, left, top, width, height, ink);
}
