/*
 * Runs openWidgetTarget for each target against a fake address and history, and checks what opened
 * and what is left of the URL.
 */
import { expect, it, vi } from "vitest";
import { testPet } from "../../core/testing";
import { openWidgetTarget } from "./widget-target";

// The "shop" row stands for an unknown target: nothing opens and its parameter stays in the
// address.
it.each([
  { target: "storage", opened: "storage", address: "/?a=1" },
  { target: "settings", opened: "settings", address: "/?a=1" },
  { target: "training", opened: "TRAINING_SELECT", address: "/?a=1" },
  { target: "battle", opened: "BATTLE_MODE_SELECT", address: "/?a=1" },
  { target: "shop", opened: "GAME", address: "/?a=1&widgetTarget=shop" },
])("a tap on $target opens $opened", ({ target, opened, address }) => {
  const pet = testPet("Brindle");
  const open = vi.fn();
  const place = { href: `https://zelvo.example/?a=1&widgetTarget=${target}` };
  const isOpened = openWidgetTarget({
    location: place,
    history: {
      state: null,
      replaceState(_, __, href) {
        place.href = String(href);
      },
    },
    getPet: () => pet,
    openSettings: () => open("settings"),
    openStorage: () => open("storage"),
    // Records the screen at the time of the call, so the test fails if the device is shown before
    // its menu is open.
    showDevice: () => open(pet.screen),
  });
  expect([isOpened, open.mock.calls.flat()]).toEqual(opened === "GAME" ? [false, []] : [true, [opened]]);
  expect(place.href).toBe(`https://zelvo.example${address}`);
});
