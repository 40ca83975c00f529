/*
 * Taps points on the food and sleep menus, or passes a control straight to `handleMenuHit`, then
 * checks both the result and the pet's state. The screens and renderer are shared by all tests,
 * while each tap gets a new pet.
 */
import { describe, expect, it } from "vitest";
import { type TestPetOptions, testPet } from "../core/testing";
import type { DeviceScreens } from "./device-screen";
import type { MenuHitId } from "./hits";
import { handleMenuHit } from "./menu-actions";
import { foodMenu } from "./screens/food-menu";
import { sleepMenu } from "./screens/sleep-menu";
import { testRenderer, testTapper } from "./testing";

/**
 * GAME has no `hit`, `act` or `bounds`, so a tap there finds no control and no panel to close.
 */
const SCREENS: DeviceScreens = { FOOD_SELECT: foodMenu, SLEEP_MENU: sleepMenu, GAME: { draw() {} } };
const { renderer } = testRenderer();
const finger = testTapper(SCREENS, renderer);

/** Returns the result of a tap and the screen it leads to. */
function tap(x: number, y: number, state: TestPetOptions["state"]) {
  const pet = testPet("Brindle", { state });
  const result = finger.tap(pet, x, y);
  return { ...result, screen: pet.screen };
}

describe("a tap on the food menu", () => {
  // Rows list only the fields that matter, as the match is partial. At y = 53 the tap falls
  // between two controls but inside the panel, so the menu stays open. At y = 10 it is outside and
  // closes the menu.
  it.each([
    { at: [89, 35], hit: "CLOSE", screen: "GAME", menuIndex: -1 },
    { at: [50, 38], hit: "FOOD_MEAT", screen: "GAME", shouldSave: true },
    { at: [50, 54], hit: "FOOD_PROTEIN", screen: "GAME", shouldSave: true },
    { at: [50, 53], hit: null, screen: "FOOD_SELECT", handled: false },
    { at: [50, 10], hit: null, screen: "GAME", menuIndex: -1, clearHover: true },
    { at: [96, 50], hit: null, screen: "GAME" },
  ])("at $at: $hit", ({ at: [x = 0, y = 0], ...expected }) => {
    expect(tap(x, y, { screen: "FOOD_SELECT", hunger: 1, strength: 1 })).toMatchObject(expected);
  });

  it("stays open when the pet is full", () => {
    const pet = testPet("Brindle", {
      roster: { deviceType: "quac" },
      state: { screen: "FOOD_SELECT", hunger: 4 },
    });
    const result = handleMenuHit(SCREENS, "FOOD_MEAT", pet, renderer);
    // The refused meal counts as handled, so the tap goes no further, but nothing has changed that
    // needs saving.
    expect(result).toEqual({ handled: true, shouldSave: false });
    expect(pet).toMatchObject({ menuFeedback: "FOOD_FULL", screen: "FOOD_SELECT" });
  });
});

it("sends the pet to bed and requests a save", () => {
  const state = { screen: "SLEEP_MENU", energy: 0, accountEnergy: 0 } as const;
  // The screen is the same before and after, so the save request cannot depend on leaving the
  // menu.
  expect(tap(50, 70, state)).toMatchObject({ hit: "B", screen: "SLEEP_MENU", shouldSave: true });
});

it("shows on the menu why a battle cannot start", () => {
  const pet = testPet("Tufflet", { state: { screen: "SLEEP_MENU" } });
  // Each reason is both a control's id and the feedback it shows. The pet is reused, so each one
  // must replace the last.
  for (const reason of ["LOCKED_BATTLE", "NO_ENERGY", "STAGE III"] satisfies MenuHitId[]) {
    expect(handleMenuHit(SCREENS, reason, pet, renderer)).toMatchObject({ handled: true, sound: "Cursor" });
    expect(pet.menuFeedback).toBe(reason);
  }
});

it("ignores controls that the screen does not own", () => {
  expect(tap(50, 50, { screen: "GAME" })).toMatchObject({ hit: null, handled: false, screen: "GAME" });
  // Calling the handler directly skips the hit test. Neither the sleep menu nor the common
  // controls accept a food control.
  const pet = testPet("Brindle", { state: { screen: "SLEEP_MENU" } });
  expect(handleMenuHit(SCREENS, "FOOD_MEAT", pet, renderer)).toEqual({ handled: false, shouldSave: false });
});
