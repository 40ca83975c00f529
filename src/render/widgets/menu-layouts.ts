import { type ActivityOption, activityOptionsForStage } from "../../core/activities/menu";
import type { PlayBubble } from "../../data/play";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { MenuHitId } from "../hits";
import { type CanvasSize, screenSize } from "../view-modes";
import { closeBoxOf, headerCloseBox } from "./close-button";

/** The size of the screen: the renderer's buffer canvas and a `ScreenPoint` serve as one. */
type Size = Partial<CanvasSize>;

export const HEADER_HEIGHT = 14;

function centred(w: number, h: number, { width, height }: CanvasSize): LayoutRect {
  return { x: Math.floor((width - w) / 2), y: Math.floor((height - h) / 2), w, h };
}

function wholeScreen({ width, height }: CanvasSize): LayoutRect {
  return { x: 0, y: 0, w: width, h: height };
}

export interface MenuOption {
  label: string;
  action: MenuHitId;
  accent?: string;
  /** The ground of the card while it is selected. */
  fill?: string;
}

/** A card of a menu with the option it stands for. */
export interface OptionCard extends LayoutRect, MenuOption {
  index: number;
}

export interface CardMenuLayout {
  panel: LayoutRect;
  close: LayoutRect;
  cards: OptionCard[];
}

export const TRAINING_MODE_OPTIONS: readonly MenuOption[] = [
  { label: "POWER", action: "TRAINING_0" },
  { label: "SHOOT", action: "TRAINING_1" },
  { label: "REFLEX", action: "TRAINING_2" },
];

export const TRAINING_DIFFICULTY_OPTIONS: readonly MenuOption[] = [
  { label: "EASY", action: "TRAINING_DIFFICULTY_0", accent: "#27ae60", fill: "#ddf5e7" },
  { label: "MEDIUM", action: "TRAINING_DIFFICULTY_1", accent: "#d89416", fill: "#fff0c7" },
  { label: "HARD", action: "TRAINING_DIFFICULTY_2", accent: "#da4453", fill: "#fde1e4" },
];

const ACTIVITY_CARDS: Record<ActivityOption["id"], Omit<MenuOption, "label">> = {
  play: { action: "ACTIVITY_PLAY", accent: "#27ae60", fill: "#dcf4e5" },
  train: { action: "ACTIVITY_TRAIN", accent: "#3daee9", fill: "#e1f3fc" },
  scout: { action: "ACTIVITY_SCOUT", accent: "#d89416", fill: "#fbf1de" },
};

export function activityMenuOptions(stage: number): readonly MenuOption[] {
  return activityOptionsForStage(stage).map(({ id, label }) => ({ label, ...ACTIVITY_CARDS[id] }));
}

/** First the kinds of training, then, in the same places, how hard it is to be. */
export function trainingMenuLayout(size: Size, isDifficultyOpen = false): CardMenuLayout {
  const options = isDifficultyOpen ? TRAINING_DIFFICULTY_OPTIONS : TRAINING_MODE_OPTIONS;
  return cardMenu(size, options, 18);
}

export function activityMenuLayout(size: Size, stage: number): CardMenuLayout {
  return cardMenu(size, activityMenuOptions(stage), 23);
}

function cardMenu(size: Size, options: readonly MenuOption[], leastCardHeight: number): CardMenuLayout {
  const { width, height } = screenSize(size);
  const header = 11;
  const gap = 2;
  const cardHeight = Math.max(leastCardHeight, Math.floor(height / 5));
  const w = Math.min(width - 2 * Math.max(5, Math.floor(0.07 * width)), 84);
  const h = Math.min(height - 8, header + 8 + options.length * (cardHeight + gap) - gap);
  const x = Math.floor((width - w) / 2);
  const y = Math.max(4, Math.floor((height - h) / 2));
  const panel = { x, y, w, h };
  const cards = options.map((option, index) => {
    const top = y + header + gap + index * (cardHeight + gap);
    return { ...option, index, x: x + 4, y: top, w: w - 8, h: cardHeight };
  });
  return { panel, close: closeBoxOf(panel), cards };
}

export interface PlayTarget extends LayoutRect {
  id: number;
}

/** Bubbles live on a field of 96 × 96 and are stretched over the screen. */
export function playActivityLayout(size: Size, bubbles: readonly PlayBubble[] = []) {
  const { width, height } = screenSize(size);
  const side = clamp(Math.floor(0.34 * Math.min(width, height)), 24, 36);
  const scaleX = width / 96;
  const scaleY = height / 96;
  const targets = bubbles.map(({ id, x, y, size: bubbleSize }): PlayTarget => {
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

export function playResultLayout(size: Size) {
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

export interface QuestListState {
  itemCount: number;
  selectedIndex?: number;
  /** Keeps the selected row in the middle when absent. */
  scrollY?: number | null;
}

const QUEST_ROW_HEIGHT = 32;
const QUEST_ROW_STEP = 34;

/** The list of campaigns; rows out of sight are left out. */
export function questListLayout(size: Size, { itemCount, selectedIndex = 0, scrollY }: QuestListState) {
  const { width, height } = screenSize(size);
  const viewport = { x: 0, y: HEADER_HEIGHT, w: width, h: height - HEADER_HEIGHT };
  const totalH = Math.max(0, itemCount * QUEST_ROW_STEP + 4);
  const maxScroll = Math.max(0, totalH - viewport.h);
  const centre = selectedIndex * QUEST_ROW_STEP - Math.floor((viewport.h - QUEST_ROW_HEIGHT) / 2) + 3;
  const scroll = Math.round(clamp(scrollY ?? centre, 0, maxScroll));
  const rows = Array.from({ length: Math.max(0, itemCount) }, (_, index) => ({
    index,
    x: 3,
    y: viewport.y + 3 + index * QUEST_ROW_STEP - scroll,
    w: width - 6,
    h: QUEST_ROW_HEIGHT,
  })).filter((row) => row.y < height && row.y + row.h > viewport.y);
  return {
    panel: wholeScreen({ width, height }),
    header: { x: 0, y: 0, w: width, h: HEADER_HEIGHT },
    close: headerCloseBox(width),
    viewport,
    rows,
    scrollY: scroll,
    maxScroll,
    totalH,
  };
}

/** Full-screen menus that leaf through pictures: quest maps and areas, opponents, forms and device events. */
export function subScreenLayout(size: Size) {
  const { width, height } = screenSize(size);
  const bottom = height - 13;
  return {
    panel: wholeScreen({ width, height }),
    header: { x: 0, y: 0, w: width, h: HEADER_HEIGHT },
    close: headerCloseBox(width),
    nav: { prev: { x: 2, y: 39, w: 10, h: 18 }, next: { x: width - 12, y: 39, w: 10, h: 18 } },
    preview: { x: 14, y: 16, w: width - 28, h: height - 34 },
    back: { x: 3, y: bottom, w: 32, h: 11 },
    action: { x: 38, y: bottom, w: width - 41, h: 11 },
  };
}

/** The panel of the menus that fill the screen but for a thin edge. */
function largePanel(size: CanvasSize): LayoutRect {
  return centred(Math.floor(0.96 * size.width), Math.floor(0.96 * size.height), size);
}

const ACTION_ROW = 14;

export function battleModeLayout(size: Size) {
  const panel = largePanel(screenSize(size));
  const top = panel.y + 17;
  const gap = 3;
  const h = Math.floor((panel.y + panel.h - ACTION_ROW - top - 2 * gap) / 3);
  const card = (index: number) => ({ x: panel.x + 5, y: top + index * (h + gap), w: panel.w - 10, h });
  return { panel, close: closeBoxOf(panel), cards: { online: card(0), ranked: card(1), quest: card(2) } };
}

function smallPanel(size: Size, heightShare: number): LayoutRect {
  const { width, height } = screenSize(size);
  return centred(Math.floor(0.96 * width), Math.floor(heightShare * height), { width, height });
}

export function foodMenuLayout(size: Size) {
  const panel = smallPanel(size, 0.5);
  const row = { x: panel.x + 2, w: panel.w - 4, h: 14 };
  return {
    panel,
    close: closeBoxOf(panel),
    rows: { meat: { ...row, y: panel.y + 14 }, protein: { ...row, y: panel.y + 30 } },
  };
}

export function sleepMenuLayout(size: Size) {
  const panel = smallPanel(size, 0.75);
  const content = { x: panel.x + 4, y: panel.y + 14, w: panel.w - 8, h: panel.h - 18 };
  const line = (y: number) => ({ x: content.x, y: content.y + y, w: content.w, h: 7 });
  return {
    panel,
    close: closeBoxOf(panel),
    content,
    scheduleLabel: line(0),
    scheduleValue: line(8),
    status: line(17),
    warning: line(25),
    actionButton: { x: content.x, y: panel.y + panel.h - 19, w: content.w, h: 15 },
  };
}

export function onlineModeLayout(size: Size) {
  const panel = largePanel(screenSize(size));
  const top = panel.y + 17;
  return {
    panel,
    cards: { invite: { x: panel.x + 5, y: top, w: panel.w - 10, h: panel.y + panel.h - top - 16 } },
  };
}

/** Lists of players: two rows in sight and a row of actions below. */
export function onlineListLayout(screen: "ONLINE_INVITE_LIST" | "ONLINE_DEFENDER_LIST", size: Size) {
  const panel = largePanel(screenSize(size));
  const inner = { x: panel.x + 5, w: panel.w - 10 };
  const search = { ...inner, y: panel.y + 13, h: 11 };
  const top = screen === "ONLINE_INVITE_LIST" ? search.y + search.h + 3 : panel.y + 17;
  const actionY = panel.y + panel.h - ACTION_ROW;
  const rowHeight = Math.floor((actionY - top - 5) / 2);
  const leftWidth = Math.floor(0.4 * (panel.w - 14));
  const rightWidth = inner.w - leftWidth - 4;
  return {
    panel,
    search,
    /** All that the rows take up. */
    list: { ...inner, y: top, h: 2 * rowHeight + 2 },
    rows: [0, 1].map((index) => ({ ...inner, y: top + index * (rowHeight + 2), h: rowHeight })),
    actions: {
      left: { x: inner.x, y: actionY, w: leftWidth, h: 11 },
      right: { x: panel.x + panel.w - rightWidth - 5, y: actionY, w: rightWidth, h: 11 },
    },
  };
}
