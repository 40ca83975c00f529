import { expect, test } from "@playwright/test";
import { newName, Player, SPOTS } from "./player";

test("two players take turns on one device, each with a creature of their own", async ({
  page,
  hasTouch,
}) => {
  test.setTimeout(60_000);
  const player = new Player(page, hasTouch);
  const [first, second] = [newName("mira"), newName("theo")];

  await player.signUp(first);
  await player.chooseEgg();
  await player.signOut();
  await expect(page.locator("#auth-showcase canvas")).toHaveAttribute("data-runner-count", "5");
  expect(
    await page.evaluate(() => Object.keys(localStorage).filter((key) => /token|save|pet/.test(key))),
  ).toEqual([]);

  await player.signUp(second);
  await player.sees({ screen: "WELCOME" });
  await player.signOut();

  await player.signIn(first);
  await player.sees({ screen: "GAME" });
  expect(player.faults).toEqual([]);
});

test("who types a wrong password is told so and can try again by keys alone", async ({ page, hasTouch }) => {
  test.skip(hasTouch, "phones have no keys");
  const player = new Player(page, hasTouch);
  const name = newName("ines");
  await player.signUp(name);
  await player.sees({ screen: "WELCOME" });
  await player.signOut();

  const username = page.getByLabel("USERNAME OR EMAIL");
  await expect(username).toBeFocused();
  await page.keyboard.type(name);
  await page.keyboard.press("Enter");
  await page.keyboard.type("a short walk");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("alert")).toHaveText("Wrong username or password");
  await expect(page.getByLabel("PASSWORD", { exact: true })).toBeFocused();
  await page.keyboard.press("ControlOrMeta+a");
  await page.keyboard.type("a long walk home");
  await page.keyboard.press("Enter");
  await player.sees({ screen: "WELCOME" });
});

test("who signs out on another device signs in again here, and finds the creature as it was", async ({
  page,
  hasTouch,
}) => {
  test.setTimeout(60_000);
  const player = new Player(page, hasTouch);
  const name = newName("alma");
  await player.signUp(name);
  await player.chooseEgg();
  await player.sees({ stage: "1" }, 20_000);
  await page.evaluate(() => {
    const headers = { Authorization: `Bearer ${localStorage.getItem("quenor_token")}` };
    return fetch("/api/auth/logout", { method: "POST", headers });
  });

  await player.tap(SPOTS.food);
  await player.sees({ screen: "FOOD_SELECT" });
  await player.tap(SPOTS.meat);
  await player.sees({ hunger: "3" }, 20_000);
  // The creature is saved when it has eaten.
  await expect(page.getByRole("alert")).toHaveText(/Sign in again/, { timeout: 20_000 });
  await player.signIn(name);
  await expect(page.locator("#auth-screen")).toHaveCount(0);
  await player.sees({ screen: "GAME", hunger: "3" });
  await expect(player.canvas).toBeFocused();
});
