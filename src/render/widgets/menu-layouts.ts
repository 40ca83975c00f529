/*
 * Works out the rectangles of menu panels and option cards and draws nothing itself. A partial
 * size goes through screenSize first, as in cardMenu and smallPanel, while largePanel, centred and
 * wholeScreen need a complete one. The two panel functions pick a width and a height and leave the
 * placing to centred.
 */
import type { LayoutRect } from "../../shared/rects";
import type { MenuHitId } from "../hits";
import { type CanvasSize, screenSize } from "../view-modes";
import { closeBoxOf } from "./close-button";

/** The screen size. The buffer canvas and a `ScreenPoint` both fit this type. */
type Size = Partial<CanvasSize>;

export const HEADER_HEIGHT = 14;

export function centred(w: number, h: number, { width, height }: CanvasSize): LayoutRect {
  return { x: Math.floor((width - w) / 2), y: Math.floor((height - h) / 2), w, h };
}

export function wholeScreen({ width, height }: CanvasSize): LayoutRect {
  return { x: 0, y: 0, w: width, h: height };
}

export interface MenuOption {
  label: string;
  action: MenuHitId;
  accent?: string;
  /** The card's fill while it is selected. */
  fill?: string;
}

export interface OptionCard extends LayoutRect, MenuOption {
  index: number;
}

export interface CardMenuLayout {
  panel: LayoutRect;
  close: LayoutRect;
  cards: OptionCard[];
}

export function cardMenu(size: Size, options: readonly MenuOption[], minCardHeight: number): CardMenuLayout {
  const { width, height } = screenSize(size);
  const header = 11;
  const gap = 2;
  const cardHeight = Math.max(minCardHeight, Math.floor(height / 5));
  // The side margin is 7% of the width but at least 5 pixels, and the panel stops growing at 84. A
  // width of 100 leaves 86, so w becomes 84.
  const w = Math.min(width - 2 * Math.max(5, Math.floor(0.07 * width)), 84);
  // One gap is taken off because the last card needs none below it. With a height of 100, a
  // minimum of 16 and three options, cards are 20 high, h is 11 + 8 + 66 - 2 = 83, y is 8 and the
  // cards start at 21, 43 and 65.
  const h = Math.min(height - 8, header + 8 + options.length * (cardHeight + gap) - gap);
  const x = Math.floor((width - w) / 2);
  const y = Math.max(4, Math.floor((height - h) / 2));
  const panel = { x, y, w, h };
  const cards = options.map((option, index) => {
    const top = y + header + gap + index * (cardHeight + gap);
    return { ...option, index, x: x + 4, y: top, w: w - 8, h: cardHeight };
  });
  return { panel, close: closeBoxOf(panel, 5), cards };
}

/** A panel that fills the screen except for a thin margin. */
export function largePanel(size: CanvasSize): LayoutRect {
  return centred(Math.floor(0.96 * size.width), Math.floor(0.96 * size.height), size);
}

export const ACTION_ROW = 14;

export function smallPanel(size: Size, heightShare: number): LayoutRect {
  const { width, height } = screenSize(size);
  return centred(Math.floor(0.96 * width), Math.floor(heightShare * height), { width, height });
}
