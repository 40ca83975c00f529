/*
 * Lets the player pick a host from a list that shows four rows at a time. There is no separate
 * scroll position: the visible rows are worked out from the selection, so scrolling moves the
 * selection and the window follows. Only the pixels that do not yet make a full row are kept, in a
 * module variable shared by every use of the screen. Drawing, tapping and scrolling all derive the
 * first row in the same way.
 */
import { refreshHostOptions, selectAlienHostOption } from "../../core/stories/hosts";
import type { VPet } from "../../core/vpet";
import type { SceneActor } from "../../data/scenes";
import { clamp } from "../../shared/numbers";
import { insideRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen } from "../device-screen";
import { drawBox } from "../pixel-shapes";
import { drawActorIcon } from "../story/scene-actors";
import { drawCenteredFittedText } from "../text/text-fitting";
import type { CanvasSize } from "../view-modes";
import { drawScrollbar } from "../widgets/scrolling";

const HIT_PREFIX = "ALIEN_HOST_";
const VISIBLE_ROWS = 4;
const LIST_TOP = 17;
const ROW_HEIGHT = 18;
const ROW_STEP = ROW_HEIGHT + 1;
const ACCENT = "#72d9d0";
const SELECTED = { fill: "#d9f2ff", border: ACCENT, label: "#071014" };
const PLAIN = { fill: "#101a20", border: "#52636a", label: "#ffffff" };

/**
 * Most icons belong to the default roster; another can be named as the third argument, as one
 * entry below does.
 */
const icon = (asset: string, format: string, rosterId = "alien-crossover"): SceneActor => ({
  id: asset,
  asset,
  format,
  rosterId,
  frame: 0,
});

const HOST_ICON_TABLE: Readonly<Record<string, SceneActor>> = {
  human: icon("Astronaut.png", "Actor2x5"),
  "human-royal": icon("Astronaut.png", "Actor2x5"),
  quadruped: icon("Sheep.png", "GGG"),
  engineer: icon("Engineer.png", "Actor2x5"),
  sevrath: icon("Sevrath.png", "Actor2x5"),
  pyrrel: icon("pyrrel.png", "BAZOK", "bazok-v1"),
  cat: icon("Hollix_cat.png", "GGG"),
  sheep: icon("Hollix_sheep.png", "GGG"),
};

/** The distance scrolled towards the next row. */
let scrolledPixels = 0;

/** Lets the player choose the host of a crossover larva. */
export const hostSelect: DeviceScreen = {
  draw: renderHostSelect,
  question: ({ screen }) => screen,
  risk: (hit) => hit && "choice",

  speak: ({ alienHostOptions, alienHostSelection }) =>
    `Select host: ${alienHostOptions[alienHostSelection]?.label ?? ""}`,

  hit(point, { alienHostOptions, alienHostSelection }) {
    const rows = hostSelectLayout(point, alienHostOptions.length, alienHostSelection);
    const row = rows.find((rect) => insideRect(rect, point.x, point.y));
    return row ? `${HIT_PREFIX}${row.index}` : null;
  },

  act(hit, pet) {
    if (!hit.startsWith(HIT_PREFIX)) return null;
    // The tapped index goes straight to the selection call, without first moving the highlight.
    // Nothing is saved at this point.
    return { handled: selectAlienHostOption(pet, Number(hit.slice(HIT_PREFIX.length))), shouldSave: false };
  },

  scroll(pixels, pet) {
    const { length } = pet.alienHostOptions;
    // When all options fit there is nothing to scroll, so the gesture is reported as unused and no
    // pixels are collected.
    if (length <= VISIBLE_ROWS) return false;
    scrolledPixels += pixels;
    // Truncation and the remainder both work towards zero, so the two directions behave alike. A
    // move of 25 gives one row and keeps 6; another 13 then completes the next row. The + 1 below
    // undoes the - 1 in firstVisibleRow. Counting from the visible row matters at the end: with 6
    // hosts and index 5 selected, scrolling up one row selects 2 and shows 1 to 4, whereas index 4
    // would not move the list.
    const rows = Math.trunc(scrolledPixels / ROW_STEP);
    scrolledPixels %= ROW_STEP;
    // The visible rows follow the selection.
    if (rows !== 0) refreshHostOptions(pet, firstVisibleRow(length, pet.alienHostSelection) + rows + 1);
    return true;
  },
};

/** The selected row stays second from the top while it can. */
function firstVisibleRow(optionCount: number, selectedIndex: number): number {
  // With 6 options the result lies between 0 and 2. The inner maximum keeps the upper bound at 0
  // when fewer than four exist.
  return clamp(selectedIndex - 1, 0, Math.max(0, optionCount - VISIBLE_ROWS));
}

/** The visible rows. */
export function hostSelectLayout({ width, height }: CanvasSize, optionCount: number, selectedIndex: number) {
  const visible = Math.min(VISIBLE_ROWS, optionCount);
  const first = firstVisibleRow(optionCount, selectedIndex);
  // The - 1 drops the gap after the last row, and the + 12 shifts the list down by 6 to allow for
  // the title. At a height of 96, four rows come to 16 and are pushed to 17, while two rows start
  // at 35.
  const top = Math.max(LIST_TOP, Math.floor((height - (ROW_STEP * visible - 1) + 12) / 2));
  return Array.from({ length: visible }, (_, row) => ({
    index: first + row,
    x: 8,
    y: top + ROW_STEP * row,
    w: width - 16,
    h: ROW_HEIGHT,
  }));
}

function renderHostSelect(renderer: CanvasRenderer, { alienHostOptions, alienHostSelection }: VPet): void {
  const { ctx, font, bufferCanvas } = renderer;
  ctx.fillStyle = "rgba(4, 9, 12, 0.82)";
  ctx.fillRect(0, 0, bufferCanvas.width, bufferCanvas.height);
  drawCenteredFittedText(renderer, "SELECT HOST", 0, 5, bufferCanvas.width, ACCENT);
  for (const row of hostSelectLayout(bufferCanvas, alienHostOptions.length, alienHostSelection)) {
    const { id = "", label = "" } = alienHostOptions[row.index] ?? {};
    const style = row.index === alienHostSelection ? SELECTED : PLAIN;
    drawBox(ctx, row, 1, style.fill, style.border);
    const host = HOST_ICON_TABLE[id];
    // A host without an entry in the table gets no icon, and its label stays aligned with the
    // others.
    if (host) drawActorIcon(renderer, host, row.x + 3, row.y + 1);
    font.drawText(ctx, label, row.x + 23, row.y + 6, style.label);
  }
  // Height is in pixels, but the scroll values count rows. The bar stands in the 8 pixel margin to
  // the right of the list.
  drawScrollbar(renderer, {
    x: bufferCanvas.width - 6,
    y: LIST_TOP,
    height: ROW_STEP * VISIBLE_ROWS - 1,
    scrollY: firstVisibleRow(alienHostOptions.length, alienHostSelection),
    maxScroll: alienHostOptions.length - VISIBLE_ROWS,
    viewportHeight: VISIBLE_ROWS,
    totalHeight: alienHostOptions.length,
  });
}
