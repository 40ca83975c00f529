/*
 * Checks the menu slide on its own and then whole frames. The slide tests step a plain state
 * object with a made-up clock, so their offsets are exact. The frame tests run `drawOmbrix` with
 * stub screens and popups that push their names into the same `drawn` list as the images, which
 * makes the drawing order, and anything left out, visible in one array.
 */
import { describe, expect, it } from "vitest";
import { type TestPetOptions, testPet } from "../core/testing";
import type { PetScreen } from "../data/screens";
import { closedPopups } from "../data/shop-popups";
import { type DeviceContent, drawOmbrix, menuOffset, stepMenuSlide } from "./draw-device";
import { testRenderer } from "./testing";

const FRAME_MS = 1000 / 30;

/**
 * Starts with `lastDrawAtMs` at 0 rather than null, so the first `draw` already counts as a normal
 * frame. Each call moves the clock by `ms` and returns the offset on a screen 96 pixels high.
 */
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
  // Each frame adds 5 × 1/30 = 1/6 to the slide. After the first, 96 × (5/6)³ = 55.6 is rounded
  // down to 55; after the fifth, 0.44 already gives 0.
  expect(Array.from({ length: 6 }, () => draw("FOOD_SELECT"))).toEqual([55, 28, 12, 3, 0, 0]);
});

it("slides a closed menu out over the next screen", () => {
  const { state, draw } = slider("FOOD_SELECT", 1);
  // The slide has dropped to 5/6, but the ease-out still rounds to 0. The next frame reaches 4/6,
  // which gives 3.
  expect(draw("GAME")).toBe(0);
  expect([draw("GAME"), state.activeMenuScreen]).toEqual([3, "FOOD_SELECT"]);
});

it("swaps one menu for another without sliding", () => {
  const { state, draw } = slider("BATTLE_SELECT", 1);
  // The slide stays clamped at 1. Had it restarted from 0, the offset would be 55.
  expect([draw("QUEST_MAP_SELECT"), state.activeMenuScreen]).toEqual([0, "QUEST_MAP_SELECT"]);
});

it("hides the ladder as soon as it is closed", () => {
  const { state, draw } = slider("ONLINE_RANKED_LIST", 1);
  draw("GAME");
  expect(state).toMatchObject({ menuSlide: 0, activeMenuScreen: null });
});

it("caps the step after a pause and uses a small one in the first frame", () => {
  const { state, draw } = slider();
  // Two seconds are capped at 0.1, so the slide advances by 5 × 0.1 = 0.5.
  draw("STATUS", 2000);
  expect(state.menuSlide).toBeCloseTo(0.5);
  const first = { activeMenuScreen: null, menuSlide: 0, lastDrawAtMs: null };
  // With no earlier frame to measure from, the clock value of 9000 has no effect on the step.
  stepMenuSlide(first, "STATUS", 9000);
  expect(first.menuSlide).toBeCloseTo(5 / 60);
});

describe("a frame", () => {
  /** Returns what is drawn, in order, with the care bar as "icons". */
  function frameOf(state: TestPetOptions["state"], options?: Parameters<typeof drawOmbrix>[3]) {
    const { renderer, drawn } = testRenderer();
    const recorder = (name: string) => ({ draw: () => void drawn.push(name) });
    const content: DeviceContent = {
      screens: { GAME: recorder("home"), FOOD_SELECT: recorder("food"), PLAY: recorder("play") },
      popups: [
        { isOpen: (pet) => pet.bitsShopPopup.open, ...recorder("shop") },
        { isOpen: () => false, ...recorder("closed") },
      ],
    };
    const pet = testPet("Brindle", { state: { ...state, _ageTimer: 43_200 } });
    drawOmbrix(renderer, pet, content, options);
    // The care bar draws several icons, so they get one shared name here and the filter below
    // merges neighbouring repeats into a single entry.
    const names = drawn.map((name) => (name.startsWith("icon_") ? "icons" : name));
    const { gameplayBackground, sceneLightEffect } = renderer.gameCanvas.dataset;
    return {
      attributes: [gameplayBackground, sceneLightEffect],
      drawn: names.filter((name, at) => name !== names[at - 1]),
    };
  }

  it("draws the menu over the home screen and the popup over both, without the care bar", () => {
    const popup = { ...closedPopups().bitsShopPopup, open: true };
    const { drawn, attributes } = frameOf({ screen: "FOOD_SELECT", lightsOn: false, bitsShopPopup: popup });
    expect(drawn.filter((name) => name !== "screen")).toEqual([
      "background.png",
      "home",
      "food",
      "shop",
      "frame.png",
    ]);
    // Without the popup the care bar returns, even though a menu is open, because that menu has
    // only begun to slide in.
    expect(frameOf({ screen: "FOOD_SELECT" }).drawn.filter((name) => name !== "screen")).toEqual([
      "background.png",
      "icons",
      "home",
      "food",
      "frame.png",
    ]);
    expect(attributes).toEqual(["assets/background.png", "day-lights-off"]);
  });

  it("shows an evolution instead of the shop that was open", () => {
    const bitsShopPopup = { ...closedPopups().bitsShopPopup, open: true };
    expect(frameOf({ isEvolving: true, bitsShopPopup }).drawn).not.toContain("shop");
  });

  it("shows no care bar in scenes and while the pet evolves", () => {
    expect(frameOf({ screen: "PLAY" }).drawn).toEqual(["background.png", "play", "screen", "frame.png"]);
    expect(frameOf({ isEvolving: true }).drawn).toEqual(["background.png", "home", "screen", "frame.png"]);
  });

  it.each([
    ["behind a short menu", 24, 1, true],
    ["behind a menu that is still sliding in", 4, 0.5, true],
    ["except behind a tall menu", 4, 1, false],
  ])("draws the care bar %s", (_, y, slide, isDrawn) => {
    // The care bar is decided before the slide advances, so it sees exactly the `menuSlide` set
    // here. Only at 1 does the menu's top edge count: 4 lies above the bottom of the icons, 24
    // does not.
    const { renderer, drawn } = testRenderer();
    Object.assign(renderer, {
      activeMenuScreen: "STATUS",
      menuSlide: slide,
      lastDrawAtMs: performance.now(),
    });
    const status = { draw() {}, bounds: () => ({ x: 2, y, w: 92, h: 48 }) };
    const pet = testPet("Brindle", { state: { screen: "STATUS" } });
    drawOmbrix(renderer, pet, { screens: { STATUS: status }, popups: [] });
    expect(drawn.some((name) => name.startsWith("icon_"))).toBe(isDrawn);
  });

  it("skips presenting when `present` is false", () => {
    expect(frameOf({ screen: "PLAY" }, { present: false }).drawn).not.toContain("screen");
  });

  it("keeps the last background until the next has loaded", () => {
    const { renderer, drawn } = testRenderer();
    const pet = testPet("Brindle", { state: { _ageTimer: 43_200 } });
    drawOmbrix(renderer, pet, { screens: {}, popups: [] });
    // From here on every image counts as still loading, so the stored scene must not be replaced
    // by null.
    Object.assign(renderer.assets, { imageAt: () => null, isLoading: () => true });
    pet._ageTimer = 80_000;
    // Emptied in place, because the renderer keeps pushing to this same array.
    drawn.length = 0;
    drawOmbrix(renderer, pet, { screens: {}, popups: [] });
    // The device frame is missing because its path has not changed since the first frame, so the
    // overlay is left alone.
    expect(drawn).toEqual(["background.png", "screen"]);
  });
});
