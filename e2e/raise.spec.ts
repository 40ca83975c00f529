import { expect, test } from "@playwright/test";
import { activityMenuLayout } from "../src/render/screens/activity-menu";
import { foodMenuLayout } from "../src/render/screens/food-menu";
import { sleepMenuLayout } from "../src/render/screens/sleep-menu";
import { trainingMenuLayout } from "../src/render/screens/training-menu";
import type { LayoutRect } from "../src/shared/rects";
import { newName, Player, SPOTS, type Spot } from "./player";

const size = { width: 96, height: 96 };

function middleOf({ x, y, w, h }: LayoutRect | undefined = { x: 0, y: 0, w: 0, h: 0 }): Spot {
  return [Math.floor(x + w / 2), Math.floor(y + h / 2)];
}

test("a new player raises a creature and finds it again", async ({ page, hasTouch }) => {
  test.setTimeout(150_000);
  const player = new Player(page, hasTouch);
  const attempts: string[] = [];
  page.on("request", (request) => {
    if (request.url().includes("/evolution-attempts")) attempts.push(request.url());
  });

  await player.signUp(newName("raiser"));
  await player.chooseEgg();
  await player.sees({ stage: "1" }, 20_000);
  expect(attempts).toHaveLength(1);

  await test.step("feeds it", async () => {
    await player.sees({ hunger: "2" });
    await player.tap(SPOTS.food);
    await player.sees({ screen: "FOOD_SELECT" });
    await player.tap(middleOf(foodMenuLayout(size).rows.meat));
    await player.sees({ screen: "GAME", currentAction: "EATING" });
    await player.sees({ hunger: "3", currentAction: "WALKING" }, 20_000);
  });

  await test.step("finds it as it was after a reload", async () => {
    const [petName, hunger] = [await player.read("petName"), await player.read("hunger")];
    await page.reload();
    await player.sees({ screen: "GAME", petName, hunger });
  });

  await test.step("cleans up after it and heals it", async () => {
    const isLoaded = (url: URL) => url.pathname === "/api/pets/active";
    // What would take the creature an hour.
    await page.route(isLoaded, async (route) => {
      const answer = await route.fetch();
      const pet = await answer.json();
      const neglect = { poopCount: 2, poopPositions: [{ x: 10 }, { x: 60 }], isSick: true };
      await route.fulfill({ response: answer, json: { ...pet, state: { ...pet.state, ...neglect } } });
    });
    await page.reload();
    await player.sees({ screen: "GAME", poopCount: "2", isSick: "true" });
    await page.unroute(isLoaded);
    await player.tap(SPOTS.clean);
    await player.sees({ poopCount: "0", isCleaning: "false" });
    await player.tap(SPOTS.heal);
    await player.sees({ isSick: "false" });
  });

  await test.step("uses the buttons of the device", async () => {
    await page.getByRole("button", { name: "A: next" }).click();
    await expect(page.locator("#device-status")).toHaveText("Status");
    await page.getByRole("button", { name: "B: choose" }).click();
    await player.sees({ screen: "STATUS" });
    await page.keyboard.press("Escape");
    await player.sees({ screen: "GAME" });
  });

  await test.step("trains it once it has grown", async () => {
    await player.sees({ stage: "2", isEvolving: "false" }, 60_000);
    await player.tap(SPOTS.training);
    await player.sees({ screen: "ACTIVITY_SELECT" });
    const train = activityMenuLayout(size, 2).cards.find(({ label }) => label === "TRAIN");
    await player.tap(middleOf(train));
    await player.sees({ screen: "TRAINING_SELECT" });
    await player.tap(middleOf(trainingMenuLayout(size).cards[0]));
    await player.sees({ trainingDifficultyMenuOpen: "true" });
    await player.tap(middleOf(trainingMenuLayout(size, true).cards[0]));
    await player.sees({ screen: "TRAINING_EASY" });
    await expect(async () => {
      if ((await player.read("screen")) === "TRAINING_EASY") await player.tap(SPOTS.pet);
      expect(await player.read("screen")).not.toBe("TRAINING_EASY");
    }).toPass({ intervals: [60], timeout: 30_000 });
    await player.sees({ screen: "GAME", energy: "19" }, 20_000);
  });

  await test.step("puts it to bed and wakes it", async () => {
    // Nobody can go to bed while growing, and nobody grows in bed.
    await player.sees({ stage: "3", isEvolving: "false" }, 60_000);
    const button = middleOf(sleepMenuLayout(size).actionButton);
    for (const isSleeping of ["true", "false"]) {
      await player.tap(SPOTS.sleep);
      await player.sees({ screen: "SLEEP_MENU" });
      await player.tap(button);
      await player.sees({ isSleeping }, 30_000);
      await player.tap(SPOTS.outside);
    }
  });
  expect(player.faults).toEqual([]);
});

test("the keys alone are enough", async ({ page, hasTouch }) => {
  test.skip(hasTouch, "phones have no keys");
  test.setTimeout(60_000);
  const player = new Player(page, hasTouch);
  await player.signUp(newName("typist"));
  await player.sees({ screen: "WELCOME" });
  await expect(player.canvas).toBeFocused();
  await expect(async () => {
    if ((await player.read("screen")) === "WELCOME") await page.keyboard.press("Enter");
    expect(await player.read("rosterMode")).toBe("category");
  }).toPass();
  for (const mode of ["list", "egg"]) {
    await page.keyboard.press("Enter");
    await player.sees({ rosterMode: mode });
  }
  await page.keyboard.press("Enter");
  await player.sees({ screen: "GAME", stage: "0" });
  await player.sees({ stage: "1" }, 20_000);
  await page.keyboard.press("ArrowRight");
  await page.keyboard.press("ArrowRight");
  await expect(page.locator("#device-status")).toHaveText("Food");
  await page.keyboard.press("Enter");
  await player.sees({ screen: "FOOD_SELECT" });
  await page.keyboard.press("Escape");
  await player.sees({ screen: "GAME" });
});
