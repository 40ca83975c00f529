import { expect, test } from "@playwright/test";
import { Player, SPOTS } from "./player";

test("a new player hatches an egg, cares for the creature and finds it again", async ({ page, hasTouch }) => {
  test.setTimeout(120_000);
  const player = new Player(page, hasTouch);
  const attempts: string[] = [];
  page.on("request", (request) => {
    if (request.url().includes("/evolution-attempts")) attempts.push(request.url());
  });

  await player.signUp(`raiser-${Date.now()}`);
  await player.chooseEgg();
  await player.sees({ stage: "1" }, 20_000);
  expect(attempts).toHaveLength(1);

  await player.sees({ hunger: "2" });
  await player.tap(SPOTS.food);
  await player.sees({ screen: "FOOD_SELECT" });
  await player.tap(SPOTS.meat);
  await player.sees({ screen: "GAME", currentAction: "EATING" });
  await player.sees({ hunger: "3", currentAction: "WALKING" }, 20_000);

  await player.tap(SPOTS.sleep);
  await player.sees({ screen: "SLEEP_MENU" });
  await player.tap(SPOTS.outside);
  await player.sees({ screen: "GAME" });

  const [name, hunger] = [await player.read("petName"), await player.read("hunger")];
  await page.reload();
  await player.sees({ screen: "GAME", petName: name, hunger });
  expect(player.faults).toEqual([]);
});

test("the keys alone are enough", async ({ page, hasTouch }) => {
  test.skip(hasTouch, "phones have no keys");
  test.setTimeout(60_000);
  const player = new Player(page, hasTouch);
  await player.signUp(`typist-${Date.now()}`);
  await player.sees({ screen: "WELCOME" });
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
