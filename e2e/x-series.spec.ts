/*
 * Takes one seeded pet through its daily roll, an easy training and the encounter that follows, up
 * to the start of the battle.
 */
import { expect, test } from "@playwright/test";
import { subScreenLayout } from "../src/render/widgets/image-menus";
import { middleOf, Player, SPOTS } from "./player";
import { seedAccount } from "./seed";
import { startEasyTraining } from "./training";

const size = { width: 96, height: 96 };

test("an X pet rolls for the day and meets a challenger after training", async ({ page, hasTouch }) => {
  test.skip(!hasTouch, "the phone covers it");
  test.setTimeout(120_000);
  const player = new Player(page, hasTouch);
  // Every draw is low enough to pass the chance of an encounter.
  await page.addInitScript(() => {
    // Keeps the original function, since the replacement calls it. Dividing by ten turns a draw of
    // 0.73 into 0.073, so results stay below 0.1. The script is added before the first visit and
    // runs ahead of the page's own.
    const { random } = Math;
    Math.random = () => random() / 10;
  });
  const pet = {
    rosterId: "gilov-xa",
    name: "Porcelorn",
    gilovActivityCount: 2,
    sleepMode: "manual",
  } as const;
  await seedAccount(page, { name: "roller", pets: [pet] });
  await page.goto("/");

  await player.waitForState({ screen: "GILOV_WUBO" });
  // Repeats the tap until the roll is over, but taps only while its screen is showing, so that no
  // extra tap hits the home screen.
  await expect(async () => {
    if ((await player.read("screen")) === "GILOV_WUBO") await player.tap(SPOTS.pet);
    expect(await player.read("screen")).toBe("GAME");
  }).toPass();

  await player.tap(SPOTS.training);
  await startEasyTraining(player);

  await player.waitForState({ screen: "GILOV_EVENT" }, 60_000);
  await player.tap(middleOf(subScreenLayout(size).action));
  await player.waitForState({ screen: "BATTLE" });
  expect(player.errors).toEqual([]);
});
