/*
 * Pins the pixel geometry of the menu screens on a 96 × 96 canvas by calling their layout
 * functions directly, without a renderer. The first test compares a table of rectangles with fixed
 * numbers, so a shift of one pixel in a listed control fails it. The later tests cover the
 * tolerance around a close button, bubbles on a screen that is not square, and the scroll limits
 * of the quest list.
 */
import { describe, expect, it } from "vitest";
import type { LayoutRect } from "../../shared/rects";
import { hitsCloseBox } from "../widgets/close-button";
import { onlineListLayout } from "../widgets/player-lists";
import { activityMenuLayout } from "./activity-menu";
import { battleModeLayout } from "./battle-modes";
import { foodMenuLayout } from "./food-menu";
import { onlineModeLayout } from "./online-modes";
import { playActivityLayout, playResultLayout } from "./play-scene";
import { questListLayout } from "./quest-list";
import { sleepMenuLayout } from "./sleep-menu";
import { trainingMenuLayout } from "./training-menu";

const SCREEN = { width: 96, height: 96 };

/**
 * Keeps only the four coordinates, because cards also carry fields such as action or label that
 * toEqual would otherwise compare.
 */
function box({ x, y, w, h }: LayoutRect): number[] {
  return [x, y, w, h];
}

it("lays out every menu control on the default screen", () => {
  const training = trainingMenuLayout(SCREEN, true);
  const activities = activityMenuLayout(SCREEN, 2);
  const babyActivities = activityMenuLayout(SCREEN, 1);
  const result = playResultLayout(SCREEN);
  const modes = battleModeLayout(SCREEN);
  const food = foodMenuLayout(SCREEN);
  const sleep = sleepMenuLayout(SCREEN);
  const invites = onlineListLayout("ONLINE_INVITE_LIST", SCREEN);
  const defenders = onlineListLayout("ONLINE_DEFENDER_LIST", SCREEN);
  const places: [LayoutRect | undefined, number[]][] = [
    [training.panel, [6, 8, 84, 80]],
    [training.close, [77, 10, 8, 8]],
    [training.cards[0], [10, 21, 76, 19]],
    [training.cards[2], [10, 63, 76, 19]],
    [activities.panel, [6, 4, 84, 88]],
    [activities.cards[2], [10, 67, 76, 23]],
    [activities.close, [77, 6, 8, 8]],
    [babyActivities.panel, [6, 14, 84, 67]],
    [babyActivities.cards[1], [10, 52, 76, 23]],
    [result.panel, [8, 6, 80, 84]],
    [result.continueButton, [14, 58, 68, 12]],
    [result.backButton, [14, 73, 68, 12]],
    [modes.panel, [2, 2, 92, 92]],
    [modes.cards.online, [7, 19, 82, 18]],
    [modes.cards.quest, [7, 61, 82, 18]],
    [food.panel, [2, 24, 92, 48]],
    [food.rows.meat, [4, 38, 88, 14]],
    [food.rows.protein, [4, 54, 88, 14]],
    [sleep.panel, [2, 12, 92, 72]],
    [sleep.content, [6, 26, 84, 54]],
    [sleep.warning, [6, 51, 84, 7]],
    [sleep.actionButton, [6, 65, 84, 15]],
    [onlineModeLayout(SCREEN).cards.invite, [7, 19, 82, 59]],
    [invites.search, [7, 15, 82, 11]],
    [invites.rows[1], [7, 54, 82, 23]],
    [invites.actions.left, [7, 80, 31, 11]],
    [invites.actions.right, [42, 80, 47, 11]],
    [defenders.rows[1], [7, 49, 82, 28]],
  ];
  // An undefined rectangle stays undefined here and fails the comparison instead of throwing
  // inside box.
  for (const [rect, place] of places) expect(rect && box(rect)).toEqual(place);
  expect(training.cards.map(({ action }) => action)).toContain("TRAINING_DIFFICULTY_2");
  expect(babyActivities.cards.map(({ label }) => label)).toEqual(["PLAY", "SCOUT"]);
});

it("counts a tap just outside the close button as a hit", () => {
  const { close } = foodMenuLayout(SCREEN);
  // The accepted area reaches at least from (79, 25) to (89, 35), and x 90 is already outside it.
  expect(hitsCloseBox(close, { x: 89, y: 35 })).toBe(true);
  expect(hitsCloseBox(close, { x: 79, y: 25 })).toBe(true);
  expect(hitsCloseBox(close, { x: 90, y: 30 })).toBe(false);
});

it("stretches the bubble field over the screen and keeps bubbles round", () => {
  const bubble = { id: 3, x: 48, y: 48, vx: 0, vy: 0, size: 16 };
  expect(playActivityLayout(SCREEN, [bubble]).targets).toEqual([{ id: 3, x: 40, y: 40, w: 16, h: 16 }]);
  // This screen has scales 2 and 1. The smaller one sets the diameter, so 40 stays 40, while the
  // centre moves to x 96 and the left edge to 96 − 20 = 76.
  const wide = playActivityLayout({ width: 192, height: 96 }, [{ ...bubble, size: 40 }]);
  expect(wide.targets).toEqual([{ id: 3, x: 76, y: 28, w: 40, h: 40 }]);
});

describe("questListLayout", () => {
  // Rows start at y 17 and are 34 apart. With the last of five selected, a scroll of 92 puts row 2
  // at 17 + 68 − 92 = −7, and rows 0 and 1 are left out. A negative scroll, or one on a list too
  // short to scroll, comes back as 0.
  it.each([
    [{ itemCount: 5, selectedIndex: 0 }, 0, [17, 51, 85]],
    [{ itemCount: 5, selectedIndex: 4 }, 92, [-7, 27, 61]],
    [{ itemCount: 5, scrollY: -5 }, 0, [17, 51, 85]],
    [{ itemCount: 2, scrollY: 40 }, 0, [17, 51]],
    [{ itemCount: 0 }, 0, []],
  ])("%j", (state, scrollY, tops) => {
    const layout = questListLayout(SCREEN, state);
    expect(layout.scrollY).toBe(scrollY);
    expect(layout.rows.map(({ y }) => y)).toEqual(tops);
  });
});
