/*
 * Takes new accounts through the early life of a pet, once by touch or mouse and once by keyboard
 * alone. The first test is one long story whose steps build on each other: each starts from the
 * home screen and the pet that the previous step left behind. Evolutions are held from the start,
 * so that a new stage comes when a step asks for it and not in the middle of another.
 */
import { expect, test } from "@playwright/test";
import { activityMenuLayout } from "../src/render/screens/activity-menu";
import { foodMenuLayout } from "../src/render/screens/food-menu";
import { sleepMenuLayout } from "../src/render/screens/sleep-menu";
import { holdEvolutions } from "./evolutions";
import { middleOf, newName, Player, SPOTS } from "./player";
import { finishEasyTraining, startEasyTraining } from "./training";

/**
 * Must equal the real canvas size, or the layout functions give positions that the taps miss.
 */
const size = { width: 96, height: 96 };

// A save may still be in an intercepted route when the test ends.
test.afterEach(({ page }) => page.unrouteAll({ behavior: "ignoreErrors" }));

test("a new player raises a pet from the egg", async ({ page, hasTouch }) => {
  test.setTimeout(240_000);
  const player = new Player(page, hasTouch);
  const attempts: string[] = [];
  page.on("request", (request) => {
    if (request.url().includes("/evolution-attempts")) attempts.push(request.url());
  });

  const evolutions = await holdEvolutions(player);

  await player.signUp(newName("raiser"));
  await player.chooseEgg();
  await player.waitForState({ stage: "1" }, 20_000);
  // Hatching needs no input and should ask the server just once; a repeated request would appear
  // here as a second entry.
  expect(attempts).toHaveLength(1);

  await test.step("feeds it", async () => {
    // Fixes the starting value, so that the 3 below is the effect of this one meal.
    await player.waitForState({ hunger: "2" });
    await player.tap(SPOTS.food);
    await player.waitForState({ screen: "FOOD_SELECT" });
    await player.tap(middleOf(foodMenuLayout(size).rows.meat));
    await player.waitForState({ screen: "GAME", currentAction: "EATING" });
    await player.waitForState({ hunger: "3", currentAction: "WALKING" }, 20_000);
  });

  await test.step("keeps its state after a reload", async () => {
    // Read before the reload, which must bring back these same values.
    const [petName, hunger] = [await player.read("petName"), await player.read("hunger")];
    await page.reload();
    await player.waitForState({ screen: "GAME", petName, hunger });
  });

  await test.step("evolves it to stage 2", () => evolutions.evolveTo("2"));

  await test.step("cleans up after it and heals it", async () => {
    // Compares the path alone, so a query string does not matter and longer paths are left alone.
    const isActivePet = (url: URL) => url.pathname === "/api/pets/active";
    // Simulates an hour of neglect.
    await page.route(isActivePet, async (route) => {
      // Starts from the server's real answer and overlays only the neglect, so the rest of the pet
      // stays true. The two positions go with the count of 2.
      const response = await route.fetch();
      const pet = await response.json();
      const neglect = { poopCount: 2, poopPositions: [{ x: 10 }, { x: 60 }], isSick: true };
      const body = JSON.stringify({ ...pet, state: { ...pet.state, ...neglect } });
      // A route added later is asked first, and fulfilling ends the matter there, so the evolution
      // hold has to be applied to this body as well.
      await route.fulfill({ response, body: evolutions.postpone(body) });
    });
    await page.reload();
    await player.waitForState({ screen: "GAME", poopCount: "2", isSick: "true" });
    // Removed before the cleaning, or the next load of the pet would bring the neglect back.
    await page.unroute(isActivePet);
    await player.tap(SPOTS.clean);
    // Also waits for the cleaning to end, so that the tap on heal does not fall into it.
    await player.waitForState({ poopCount: "0", isCleaning: "false" });
    await player.tap(SPOTS.heal);
    await player.waitForState({ isSick: "false" });
  });

  await test.step("uses the buttons of the device", async () => {
    await page.getByRole("button", { name: "A: next" }).click();
    await expect(page.locator("#device-status")).toHaveText("Status");
    await page.getByRole("button", { name: "B: choose" }).click();
    await player.waitForState({ screen: "STATUS" });
    await page.keyboard.press("Escape");
    await player.waitForState({ screen: "GAME" });
  });

  await test.step("trains it", async () => {
    await player.tap(SPOTS.training);
    await player.waitForState({ screen: "ACTIVITY_SELECT" });
    // Found by its label, not its place. Without such a card `middleOf` gives [0, 0], and the
    // training does not start.
    const train = activityMenuLayout(size, 2).cards.find(({ label }) => label === "TRAIN");
    await player.tap(middleOf(train));
    await startEasyTraining(player);
    await finishEasyTraining(player, 30_000);
    await player.waitForState({ screen: "GAME", energy: "19" }, 20_000);
  });

  await test.step("evolves it to stage 3", () => evolutions.evolveTo("3"));

  await test.step("puts it to bed and wakes it", async () => {
    const button = middleOf(sleepMenuLayout(size).actionButton);
    // One button does both: the first pass puts the pet to sleep and the second wakes it. The tap
    // outside closes the menu for the next pass.
    for (const isSleeping of ["true", "false"]) {
      await player.tap(SPOTS.sleep);
      await player.waitForState({ screen: "SLEEP_MENU" });
      await player.tap(button);
      await player.waitForState({ isSleeping }, 30_000);
      await player.tap(SPOTS.outside);
    }
  });
  expect(player.errors).toEqual([]);
});

test("the game is playable by keyboard alone", async ({ page, hasTouch }) => {
  test.skip(hasTouch, "phones have no keys");
  test.setTimeout(60_000);
  const player = new Player(page, hasTouch);
  await holdEvolutions(player);
  await player.signUp(newName("typist"));
  await player.waitForState({ screen: "WELCOME" });
  // Nothing has clicked the canvas, so it must have taken the focus by itself for the keys to
  // reach it.
  await expect(player.canvas).toBeFocused();
  await expect(async () => {
    // Pressed only on the welcome screen, because in the storage Enter already opens the next
    // choice.
    if ((await player.read("screen")) === "WELCOME") await page.keyboard.press("Enter");
    expect(await player.read("screen")).toBe("CANVAS_STORAGE");
  }).toPass();
  await player.waitForState({ canvasPanelLoading: "false" });
  await page.keyboard.press("Enter");
  await player.waitForState({ rosterMode: "category" });
  // Waits for each mode before the next press: category leads to list, list to egg, and the Enter
  // after the loop takes the egg.
  for (const mode of ["list", "egg"]) {
    await page.keyboard.press("Enter");
    await player.waitForState({ rosterMode: mode });
  }
  await page.keyboard.press("Enter");
  await player.waitForState({ screen: "GAME", stage: "0" });
  await player.waitForState({ stage: "1" }, 20_000);
  await page.keyboard.press("ArrowRight");
  // The first press selects Status, the second Food.
  await page.keyboard.press("ArrowRight");
  await expect(page.locator("#device-status")).toHaveText("Food");
  await page.keyboard.press("Enter");
  await player.waitForState({ screen: "FOOD_SELECT" });
  await page.keyboard.press("Escape");
  await player.waitForState({ screen: "GAME" });
});
