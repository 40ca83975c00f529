/*
 * Checks that the home screen spells out a failed action's reason for a living pet and for a dead
 * one, which are drawn by different branches.
 */
import { expect, it, vi } from "vitest";
import { testPet } from "../../core/testing";
import { testRenderer } from "../testing";
import { petScene } from "./pet-scene";

it.each([false, true])("shows why an action failed when isDead is %s", (isDead) => {
  const { renderer } = testRenderer();
  const drawText = vi.spyOn(renderer.font, "drawText");
  // An endless expiry keeps the message active whatever the clock reads.
  const feedback = { menuFeedback: "ITEM_ERROR", menuFeedbackUntil: Number.POSITIVE_INFINITY };
  petScene.draw(renderer, testPet("Brindle", { state: { isDead, ...feedback } }));
  expect(drawText.mock.calls.map(([, text]) => text)).toContain("ITEM ERROR");
});
