import { expect, it } from "vitest";
import type { PetScreen } from "../data/screens";
import { menuOffset, stepMenuSlide } from "./frame";

const FRAME_MS = 1000 / 30;

function slider(screen: PetScreen | null = null, slide = 0) {
  const state = { activeMenuScreen: screen, menuSlide: slide, lastDrawAtMs: 0 as number | null };
  let now = 0;
  const draw = (next: PetScreen, ms = FRAME_MS) => {
    now += ms;
    stepMenuSlide(state, next, now);
    return menuOffset(state.menuSlide, 96);
  };
  return { state, draw };
}

it("slides a menu in within a fifth of a second", () => {
  const { draw } = slider();
  expect(Array.from({ length: 6 }, () => draw("FOOD_SELECT"))).toEqual([55, 28, 12, 3, 0, 0]);
});

it("lets a menu that is left slide out over the next screen", () => {
  const { state, draw } = slider("FOOD_SELECT", 1);
  expect(draw("GAME")).toBe(0);
  expect([draw("GAME"), state.activeMenuScreen]).toEqual([3, "FOOD_SELECT"]);
});

it("puts one menu in the place of another", () => {
  const { state, draw } = slider("BATTLE_SELECT", 1);
  expect([draw("QUEST_MAP_SELECT"), state.activeMenuScreen]).toEqual([0, "QUEST_MAP_SELECT"]);
});

it("shows the ladder no longer once it is left", () => {
  const { state, draw } = slider("ONLINE_RANKED_LIST", 1);
  draw("GAME");
  expect(state).toMatchObject({ menuSlide: 0, activeMenuScreen: null });
});

it("moves by half at most after a pause, and a little in the first frame", () => {
  const { state, draw } = slider();
  draw("STATUS", 2000);
  expect(state.menuSlide).toBeCloseTo(0.5);
  const first = { activeMenuScreen: null, menuSlide: 0, lastDrawAtMs: null };
  stepMenuSlide(first, "STATUS", 9000);
  expect(first.menuSlide).toBeCloseTo(5 / 60);
});
