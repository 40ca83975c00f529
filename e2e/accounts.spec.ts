/*
 * Runs the account flows in a real browser: two players sharing a device, a mistyped password, and
 * a session ended from elsewhere. Each test signs up under names from `newName` and drives the
 * game through `Player`, waiting for a reported state after an action before relying on it.
 */
import { expect, test } from "@playwright/test";
import { holdEvolutions } from "./evolutions";
import { newName, Player, SPOTS } from "./player";

// A save may still be in an intercepted route when a test ends.
test.afterEach(({ page }) => page.unrouteAll({ behavior: "ignoreErrors" }));

test("two players take turns on one device, each with their own pet", async ({ page, hasTouch }) => {
  // Two sign-ups and five page loads take most of a minute on a busy machine.
  test.setTimeout(120_000);
  const player = new Player(page, hasTouch);
  const [first, second] = [newName("mira"), newName("theo")];

  await player.signUp(first);
  await player.chooseEgg();
  await player.signOut();
  await expect(page.locator("#auth-showcase canvas")).toHaveAttribute("data-runner-count", "5");
  // After a sign-out, no stored key may mention a token, save or pet, or the next player could
  // inherit it.
  expect(
    await page.evaluate(() => Object.keys(localStorage).filter((key) => /token|save|pet/.test(key))),
  ).toEqual([]);

  await player.signUp(second);
  // The second player must be welcomed as new, not land in the first player's game.
  await player.waitForState({ screen: "WELCOME" });
  await player.signOut();

  await player.signIn(first);
  await player.waitForState({ screen: "GAME" });
  expect(player.errors).toEqual([]);
});

test("a wrong password shows an error and can be retried by keyboard alone", async ({ page, hasTouch }) => {
  test.skip(hasTouch, "phones have no keys");
  const player = new Player(page, hasTouch);
  const name = newName("ines");
  await player.signUp(name);
  await player.waitForState({ screen: "WELCOME" });
  await player.signOut();

  const username = page.getByLabel("USERNAME OR EMAIL");
  // Keyboard input goes to whatever has the focus, so the focus is asserted before typing.
  await expect(username).toBeFocused();
  await page.keyboard.type(name);
  await page.keyboard.press("Enter");
  await page.keyboard.type("a short walk");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("alert")).toHaveText("Wrong username or password");
  await expect(page.getByLabel("PASSWORD", { exact: true })).toBeFocused();
  // Selects the rejected password so that the right one replaces it instead of being appended.
  await page.keyboard.press("ControlOrMeta+a");
  await page.keyboard.type("a long walk home");
  await page.keyboard.press("Enter");
  await player.waitForState({ screen: "WELCOME" });
});

test("after a sign-out on another device, signing in again keeps the pet's state", async ({
  page,
  hasTouch,
}) => {
  test.setTimeout(60_000);
  const player = new Player(page, hasTouch);
  const name = newName("alma");
  await holdEvolutions(player);
  await player.signUp(name);
  await player.chooseEgg();
  await player.waitForState({ stage: "1" }, 20_000);
  // Ends the session by calling the server directly. The page's own sign-out is bypassed, so the
  // game carries on with a token that no longer works.
  await page.evaluate(() => {
    const headers = { Authorization: `Bearer ${localStorage.getItem("quenor_token")}` };
    return fetch("/api/auth/logout", { method: "POST", headers });
  });

  await player.tap(SPOTS.food);
  await player.waitForState({ screen: "FOOD_SELECT" });
  await player.tap(SPOTS.meat);
  await player.waitForState({ hunger: "3" }, 20_000);
  // The save after the meal is the first request to be rejected.
  await expect(page.getByRole("alert")).toHaveText(/Sign in again/, { timeout: 20_000 });
  // Signs in without reloading the page. The hunger of 3 reached after the session ended must
  // still be there afterwards.
  await player.signIn(name);
  await expect(page.locator("#auth-screen")).toHaveCount(0);
  await player.waitForState({ screen: "GAME", hunger: "3" });
  await expect(player.canvas).toBeFocused();
});
