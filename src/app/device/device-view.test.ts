/*
 * Checks when opening the field guide moves the pet to its STATUS screen, and when it must leave
 * the pet where it is.
 */
import { expect, it, vi } from "vitest";
import { testPet } from "../../core/testing";
import type { PetFields } from "../../data/pet-fields";
import { testRenderer } from "../../render/testing";
import { createPageState } from "../state";
import { createDeviceView } from "./device-view";

// The last two rows hit the early return, so the screen stays as it was before the call.
it.each<{ condition: Partial<PetFields>; screen: string }>([
  { condition: {}, screen: "STATUS" },
  { condition: { isEvolving: true }, screen: "GAME" },
  { condition: { screen: "TRAINING_EASY" }, screen: "TRAINING_EASY" },
])("the field guide leads from $condition to $screen", ({ condition, screen }) => {
  const pet = testPet("Brindle");
  const { renderer } = testRenderer();
  // showDevice ends by focusing the canvas, so the test canvas needs this method.
  Object.assign(renderer.gameCanvas, { focus: vi.fn() });
  Object.assign(pet, condition);
  createDeviceView({
    state: { ...createPageState(), pet },
    renderer,
    panels: { close: vi.fn() },
    openGuideWithoutPet: vi.fn(),
    playSound: vi.fn(),
    render: vi.fn(),
  }).openFieldGuide();
  expect(pet.screen).toBe(screen);
});
