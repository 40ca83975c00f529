/*
 * These tests cover the tutorial at three levels: the controller that tracks and stores steps,
 * `dueGuide` that picks a guide from a pet's state and the steps done, and the geometry of the
 * overlay. The controller tests drive it as a player would, with taps through `notifyTarget` and
 * game events through `recordSignal`, then compare the current guide and what was stored. The
 * `dueGuide` tests need no controller, since the list of completed steps is passed in.
 */
import { describe, expect, it, vi } from "vitest";
import { GLYPHS } from "../../../content/fonts/glyphs";
import { TEST_NOON, testEnvironment, testPet } from "../../core/testing";
import type { VPet } from "../../core/vpet";
import { fillLines } from "../../render/text/text-wrapping";
import { createTutorialController } from "./controller";
import { dueGuide, GUIDES } from "./guides";
import { hitTutorialOverlay, tutorialOverlayLayout, tutorialTargetRect } from "./overlay-layout";

/**
 * The order matters: tests pass `FIRST_STEPS.slice(0, n)` to stand for a player who has done n
 * steps, so that the next one is due.
 */
const FIRST_STEPS = ["check-status", "feed-meat", "complete-play", "complete-training"];
const NIGHT = TEST_NOON + 10 * 3600_000;

/**
 * Without a status, `initialize` is not called, which leaves the controller as it is before the
 * progress has loaded.
 */
function tutorial(status?: string) {
  const persist = vi.fn(async (_change: object) => {});
  const logger = { ...console, warn: vi.fn() };
  const controller = createTutorialController({ persist, now: () => "2026-03-04T12:00:00.000Z", logger });
  if (status) controller.initialize({ status });
  return { controller, persist, logger };
}

describe("the controller", () => {
  it("leads through status, meat, play and training, and stores each step", () => {
    const { controller, persist } = tutorial("pending");
    // The pet calls from the start, yet its guide appears only after the play step: looking,
    // feeding and playing come first.
    const baby = testPet("Pimble", { state: { isCalling: true } });
    expect(controller.getGuide(baby)).toBe(GUIDES.status);
    // A tap on something other than the guide's own target is refused and leaves the step open.
    expect(controller.notifyTarget("icon:food", GUIDES.status)).toBe(false);
    controller.notifyTarget("pet", GUIDES.status);
    // Choosing meat does not finish the step, as the guide falls back to the food icon. It takes
    // the `care.fed` signal to complete it.
    controller.notifyTarget("menu:FOOD_MEAT", GUIDES.meat);
    expect(controller.getGuide(baby)).toBe(GUIDES.food);
    controller.recordSignal("care.fed");
    // The repeated signal must not store the step twice or skip ahead. The list of stored changes
    // below would then differ.
    controller.recordSignal("care.fed");
    expect(controller.getGuide(baby)).toBe(GUIDES.playIcon);
    controller.recordSignal("play.level");
    expect(controller.getGuide(baby)).toBe(GUIDES.call);
    expect(controller.getGuide(testPet("Tufflet"))).toBe(GUIDES.trainIcon);
    controller.recordSignal("training.completed");
    expect(controller.getGuide(testPet("Brindle"))).toBe(GUIDES.battle);
    // Each call has one argument, so `flat()` gives the plain list of changes. Indexes 0 to 2 are
    // stored as active, and index 3, the training, completes the tutorial.
    expect(persist.mock.calls.flat()).toEqual(
      FIRST_STEPS.map((id, index) => ({ completedStepId: id, status: index < 3 ? "active" : "completed" })),
    );
  });

  it("shows and stores nothing until the progress has loaded", () => {
    const { controller, persist } = tutorial();
    controller.recordSignal("care.fed");
    expect([controller.getGuide(testPet()), controller.settingLabel()]).toEqual([null, "START"]);
    expect(persist).not.toHaveBeenCalled();
  });

  it("replays for a player who has skipped, and stores nothing of the replay", () => {
    const { controller, persist } = tutorial("skipped");
    const pet = testPet("Pimble");
    expect([controller.getGuide(pet), controller.settingLabel()]).toEqual([null, "REPLAY"]);
    controller.resumeOrReplay();
    controller.notifyTarget("pet", GUIDES.status);
    // In a replay, choosing the meat is enough to finish feeding: no `care.fed` follows, and the
    // next guide is the play icon.
    controller.notifyTarget("menu:FOOD_MEAT", GUIDES.meat);
    controller.pause();
    expect(controller.getGuide(pet)).toBeNull();
    // Resuming goes on from the step reached before the pause and does not start the replay again.
    controller.resumeOrReplay();
    expect([controller.getGuide(pet), controller.settingLabel()]).toEqual([GUIDES.playIcon, "ACTIVE"]);
    controller.skip();
    expect([controller.getGuide(pet), persist.mock.calls]).toEqual([null, []]);
  });

  it("keeps a skip that the server did not get", async () => {
    const { controller, persist, logger } = tutorial("active");
    persist.mockRejectedValue(new Error("offline"));
    controller.skip();
    // The rejection is handled after `skip()` has returned, so the test waits for the warning
    // before it checks that the guide stays hidden.
    await vi.waitFor(() => expect(logger.warn).toHaveBeenCalled());
    expect(controller.getGuide(testPet())).toBeNull();
  });
});

// Each row gives a pet's state, the guide expected for it or null for none, and a time that
// defaults to noon.
it.each<[string, Partial<VPet>, keyof typeof GUIDES | null, number?]>([
  ["sickness before droppings", { isSick: true, poopCount: 1 }, "heal"],
  ["no healing for a care mistake that it cannot undo", { conditionHearts: 3, careScore: 60 }, null],
  ["healing for a neglected pet", { conditionHearts: 3, careScore: 10 }, "heal"],
  ["cleaning", { poopCount: 2 }, "clean"],
  ["nothing during the cleaning", { poopCount: 2, isCleaning: true }, null],
  ["nothing while paused", { poopCount: 2, isPaused: true }, null],
  ["sleep for a pet that is up at night", {}, "sleepIcon", NIGHT],
  ["the sleep button at night", { screen: "SLEEP_MENU" }, "sleep", NIGHT],
  ["no sleep button that would wake the pet", { screen: "SLEEP_MENU", isSleeping: true }, null, NIGHT],
  ["no nap for a rested pet", { screen: "SLEEP_MENU", energy: 99, accountEnergy: 99 }, null],
])("the care guides offer %s", (_, state, expected, now = TEST_NOON) => {
  const pet = testPet("Tufflet", { environment: testEnvironment({ now }), state });
  pet.syncGameClock(now);
  expect(dueGuide(pet, FIRST_STEPS, true)).toBe(expected && GUIDES[expected]);
});

it.each<[string, string, readonly string[], keyof typeof GUIDES | null]>([
  ["looking at", "Pimble", [], "status"],
  ["feeding", "Pimble", FIRST_STEPS.slice(0, 1), null],
  ["playing with", "Pimble", FIRST_STEPS.slice(0, 2), null],
  ["training", "Tufflet", FIRST_STEPS.slice(0, 3), null],
  ["a battle of", "Brindle", FIRST_STEPS, null],
])("offers %s a sleeping pet only if that does not wake it", (_, name, done, expected) => {
  // With n steps done, the pet is due for step n + 1: two done steps make playing the next one,
  // which would wake the pet. Looking at it does not, so only the first row expects a guide.
  const pet = testPet(name, { state: { isSleeping: true, lightsOn: false } });
  expect(dueGuide(pet, done, false)).toBe(expected && GUIDES[expected]);
});

it("asks for no training without energy", () => {
  const pet = testPet("Tufflet", { state: { energy: 0, accountEnergy: 0 } });
  expect(dueGuide(pet, FIRST_STEPS.slice(0, 3), false)).toBeNull();
});

describe("the overlay", () => {
  const size = { width: 96, height: 96 };
  // Adds the width of each glyph's first row and one pixel of spacing, so three letters 5 pixels
  // wide measure 18. A character without a glyph counts as 2.
  const measure = (text: string) =>
    [...text].reduce((sum, letter) => sum + (GLYPHS[letter]?.[0]?.length ?? 1) + 1, 0);

  it.each(Object.entries(GUIDES))("shows the whole %s message, clear of its target", (_, guide) => {
    const wrap = (width: number) => fillLines(guide.message.split(" "), width, measure);
    // Training mode and difficulty run through 0 to 2, so a target that moves with the selected
    // card is tried in each position.
    for (const card of [0, 1, 2]) {
      const pet = testPet("Tufflet", { state: { trainingMode: card, trainingDifficulty: card } });
      const target = tutorialTargetRect(guide.target, pet, size, 16)!;
      const layout = tutorialOverlayLayout(target, wrap, size);
      const { panel } = layout;
      expect(panel.lines.join(" ")).toBe(guide.message);
      // The panel must lie wholly below or wholly above the target, though the edges may touch.
      // For a target at y 10 with height 16, it starts at 26 or lower, or ends at 10 or higher.
      expect(panel.y >= target.y + target.h || panel.y + panel.h <= target.y).toBe(true);
      expect(hitTutorialOverlay(layout, target.x, target.y + 4)).toBe("target");
    }
  });

  it("has no target for a card that the menu lacks", () => {
    expect(tutorialTargetRect("menu:ACTIVITY_TRAIN", testPet("Pimble"), size, 16)).toBeNull();
  });
});
