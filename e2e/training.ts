import { expect } from "@playwright/test";
import { trainingMenuLayout } from "../src/render/screens/training-menu";
import { middleOf, type Player, SPOTS } from "./player";

const size = { width: 96, height: 96 };

/** Picks the first mode and the easy difficulty in the training menu. */
export async function startEasyTraining(player: Player): Promise<void> {
  await player.waitForState({ screen: "TRAINING_SELECT" });
  await player.tap(middleOf(trainingMenuLayout(size).cards[0]));
  await player.waitForState({ trainingDifficultyMenuOpen: "true" });
  await player.tap(middleOf(trainingMenuLayout(size, true).cards[0]));
  await player.waitForState({ screen: "TRAINING_EASY" });
}

/** Taps the screen until the easy training ends. */
export async function finishEasyTraining(player: Player, timeout: number): Promise<void> {
  await expect(async () => {
    if ((await player.read("screen")) === "TRAINING_EASY") await player.tap(SPOTS.pet);
    expect(await player.read("screen")).not.toBe("TRAINING_EASY");
  }).toPass({ intervals: [60], timeout });
}
