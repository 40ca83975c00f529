/*
 * Checks the die, the choice of an evolution and the battle rewards by their returned values, the
 * changed pet or what was drawn. One renderer serves the whole file and records the images it
 * draws in a shared list, which has to be emptied before a drawing is examined.
 */
import { describe, expect, it, vi } from "vitest";
import { testPet } from "../../core/testing";
import { testRenderer } from "../testing";
import { battleRewards } from "./battle-rewards";
import { diceFaceAt, diceRoll } from "./dice-roll";
import { evolutionChoice, evolutionChoiceLayout } from "./evolution-choice";

const SCREEN = { width: 96, height: 96 };
const { renderer, drawn } = testRenderer();

function imagesOf(draw: () => void): string[] {
  drawn.length = 0;
  draw();
  // Returns a copy, because the next call empties the shared list in place and the battery test
  // compares two results.
  return [...drawn];
}

describe("the die", () => {
  // By 1.8 s the die has settled on its value, kept within 1 to 7: 9 shows 7 and 0 shows 1. The
  // earlier faces differ from the rolled 6.
  it.each([
    [0, 6, 1],
    [0.1, 6, 2],
    [0.4, 6, 1],
    [1.8, 6, 6],
    [1.8, 9, 7],
    [1.8, 0, 1],
  ])("after %d s of a roll of %d shows %d", (elapsed, value, face) => {
    expect(diceFaceAt({ elapsed, value })).toBe(face);
  });

  it("shows the day's value when nothing is rolling", () => {
    const pet = testPet("Brindle", { state: { gilovDailyWubo: 3 } });
    expect(
      imagesOf(() => diceRoll.draw(renderer, pet)).filter((file) => file === "Wubo-marker.png"),
    ).toHaveLength(3);
  });
});

describe("the evolution choice", () => {
  // Of five choices three are shown, and the window moves so that the selected one is among them.
  // Two choices start 10 pixels lower.
  it.each([
    { count: 5, selected: 4, indexes: [2, 3, 4], top: 17 },
    { count: 5, selected: 2, indexes: [1, 2, 3], top: 17 },
    { count: 2, selected: 0, indexes: [0, 1], top: 27 },
  ])("$selected of $count", ({ count, selected, indexes, top }) => {
    const { rows } = evolutionChoiceLayout(SCREEN, count, selected);
    expect([rows.map(({ index }) => index), rows[0]?.y]).toEqual([indexes, top]);
  });

  it("starts the tapped evolution", () => {
    const pet = testPet("Brindle", {
      state: {
        screen: "EVOLUTION_SELECT",
        trainingCount: 20,
        evolvedTime: 1e9,
        evolutionChoices: ["Slouch", "Gallowan"],
      },
    });
    const hit = evolutionChoice.hit?.({ ...SCREEN, x: 40, y: 55 }, pet, renderer);
    expect(hit).toBe("EVOLUTION_CHOICE_1");
    expect(hit && evolutionChoice.act?.(hit, pet, renderer)).toEqual({ handled: true, shouldSave: true });
    // Choices count from 0, so row 1 is the second name.
    expect([pet.isEvolving, pet.evolutionTargetName]).toEqual([true, "Gallowan"]);
  });

  it("shows menu feedback in place of its title", () => {
    const drawText = vi.spyOn(renderer.font, "drawText");
    const state = { menuFeedback: "SYNCING", menuFeedbackUntil: Number.POSITIVE_INFINITY };
    evolutionChoice.draw(renderer, testPet("Brindle", { state }));
    expect(drawText.mock.calls[0]?.[1]).toBe("SYNCING");
    // Later tests use the same renderer, so the spy must not stay on its font.
    drawText.mockRestore();
  });
});

it("shows a battery only if one was won", () => {
  const reward = { returnScreen: "ENEMY_SELECT", encounterName: "Gallowan", bits: 150 } as const;
  const show = (batteries: number) =>
    imagesOf(() =>
      battleRewards.draw(
        renderer,
        testPet("Brindle", { state: { battleRewardScreen: { ...reward, batteries } } }),
      ),
    );
  expect([show(0), show(2)].map((files) => files.includes("Battery.png"))).toEqual([false, true]);
});
