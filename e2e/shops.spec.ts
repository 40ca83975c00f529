/*
 * Follows rewards, purchases and account mails from the player's side and compares the result with
 * what the server holds. Seeded balances are chosen so that each final number can be explained by
 * the steps before it. Where a shop is drawn on the canvas, the tap positions come from the game's
 * own layout functions, so they need the same inputs as the game: the screen size and the battery
 * count. The mails are read from files in the test server's data folder.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "@playwright/test";
import { accountRecords } from "../server/data/account-records";
import { SKU } from "../src/data/economy";
import { careItemShopLayout } from "../src/panels/shops/care-shop";
import { energyRefillLayout } from "../src/panels/shops/energy-refill";
import { middleOf, Player, SPOTS } from "./player";
import { DATA_FOLDER, seedAccount, withSeeder } from "./seed";

const size = { width: 96, height: 96 };
const PET = { name: "Torvane", sleepMode: "manual" } as const;

test("the seventh chest opens by itself and pays a spin, which lands on its prize", async ({
  page,
  hasTouch,
}) => {
  const player = new Player(page, hasTouch, { seesDailyReward: true });
  const { accountId } = await seedAccount(page, { pets: [PET], seesDailyReward: true });
  // Six claims and a last claim day long past make the next chest the seventh, and due now. It
  // needs the account's id and must be in place before the page loads, because the chest opens by
  // itself at the start.
  withSeeder((_, database) =>
    accountRecords(database, "daily-reward").write(accountId, { claims: 6, lastClaimDay: "2020-01-01" }),
  );
  await page.goto("/");
  await expect(page.locator("#daily-reward-kicker")).toBeVisible({ timeout: 20_000 });
  await expect(page.locator("#daily-reward-kicker")).toHaveText("ACCESS 7 OF 7");
  await page.getByRole("button", { name: "OPEN CHEST" }).click();
  await expect(page.locator("#daily-reward-result p")).toHaveText("YOU GOT 500 BITS + 1 SPIN");
  await expect(page.locator("#daily-reward-reset")).toHaveText(/NEXT REWARD \d\d:\d\d:\d\d/);
  await page.getByRole("button", { name: "REWARD CLAIMED" }).click();
  // The seed names no bits, so the counter shows just the 500 from the chest.
  await expect(page.locator("#topbar-bits")).toHaveText("500");

  await page.getByRole("button", { name: "1 prize wheel spin available" }).click();
  await page.getByRole("button", { name: "SPIN THE WHEEL" }).click();
  await expect(page.getByRole("button", { name: "NO SPINS" })).toBeDisabled();
  // The wheel is measured after its animations have finished, since the prizes are still moving
  // until then.
  const topPrize = await page.locator("#prize-wheel").evaluate(async (wheel) => {
    await Promise.all(wheel.getAnimations().map(({ finished }) => finished));
    const prizes = [...wheel.querySelectorAll<HTMLElement>(".daily-reward-wheel-prize")];
    const heightOf = (prize: HTMLElement) =>
      prize.getBoundingClientRect().top + prize.getBoundingClientRect().bottom;
    // Top plus bottom is twice the middle of a prize, and a smaller number is higher on the
    // screen. A prize from 40 to 60 gives 100 and comes before one from 200 to 220 with 420, so
    // the first is the one at the top of the wheel.
    return prizes.sort((a, b) => heightOf(a) - heightOf(b))[0]?.title;
  });
  await expect(page.locator("#prize-wheel-result p")).toHaveText(`YOU GOT ${topPrize}`);
  await expect(page.locator("#rewarded-ad-card")).toBeHidden();
  await expect(page.locator("iframe")).toHaveCount(0);
  expect(player.errors).toEqual([]);
});

test("energy and a care item are bought and used, and the store is offline", async ({ page, hasTouch }) => {
  const player = new Player(page, hasTouch);
  const spoken = page.locator("#device-status");
  const { read } = await seedAccount(page, {
    pets: [{ ...PET, careMistakes: 2, energy: 3 }],
    energy: 3,
    bits: 700,
    inventory: { [SKU.BATTERY]: 1 },
  });
  // The count must equal the one battery in the seeded inventory, because the layout is calculated
  // from it.
  const { options, battery } = energyRefillLayout({ ...size, batteryCount: 1 });
  await page.goto("/");
  await player.waitForState({ screen: "GAME" });

  // A refill leaves the player where they were.
  await player.tap(SPOTS.status);
  await player.waitForState({ screen: "STATUS" });
  // The first option adds one energy, from 3 to 4, and the battery then fills it up to 20. The
  // order matters: after the battery there would be no room left to see the single point arrive.
  for (const [row, energy] of [
    [options[0]?.row, "4/20"],
    [battery, "20/20"],
  ] as const) {
    await page.getByRole("button", { name: "Buy Energy" }).click();
    await player.waitForState({ energyRefillOpen: "true" });
    await player.tap(middleOf(row));
    await player.waitForState({ energyRefillOpen: "false" });
    await expect(page.locator("#topbar-energy")).toHaveText(energy);
  }

  await player.waitForState({ screen: "STATUS" });
  // The care mistakes are far down the second page.
  await page.keyboard.press("ArrowRight");
  // Pages are counted from 0, so this is the second one.
  await player.waitForState({ menuPage: "1" });
  for (let step = 0; step < 8; step += 1) await page.keyboard.press("ArrowDown");
  await player.tap([75, 69]);
  await expect(spoken).toContainText("Care items");
  await player.tap(middleOf(careItemShopLayout(size).options[0]?.row));
  await expect(spoken).not.toContainText("Care items");
  // The energy and the care item together cost 600 of the 700 bits; the battery was already owned.
  await expect(page.locator("#topbar-bits")).toHaveText("100");
  // Asking the server shows that the purchases were stored and not just drawn: one of the two care
  // mistakes is gone and the energy is full.
  const { state } = await read("pets/active");
  expect(state).toMatchObject({ careMistakes: 1, energy: 20 });

  await page.getByRole("button", { name: "Buy Bits" }).click();
  await expect(spoken).toContainText("STORE OFFLINE");
  await player.waitForState({ screen: "GAME" });
  await page.keyboard.press("Escape");
  await expect(spoken).not.toContainText("Bits shop");
  expect(player.errors).toEqual([]);
});

test("a new account's backup revives a dead pet for good", async ({ page, hasTouch }) => {
  test.skip(!hasTouch, "the phone covers it");
  const player = new Player(page, hasTouch);
  const { read } = await seedAccount(page, { pets: [{ ...PET, isDead: true }] });
  await page.goto("/");
  await player.waitForState({ screen: "GAME", isDead: "true" });
  await player.tap([48, 84]);
  await player.waitForState({ isDead: "false", hunger: "1" });
  // The reload drops what the page held in memory, so a pet that is still alive afterwards was
  // saved that way.
  await page.reload();
  await player.waitForState({ screen: "GAME", isDead: "false" });
  const { economy } = await read("economy");
  // An empty inventory means that the revival has used up the backup.
  expect(economy.inventory).toEqual({});
});

test("the mailed links confirm the address and reset the password", async ({ page, hasTouch }) => {
  test.skip(hasTouch, "the desktop covers it");
  const player = new Player(page, hasTouch);
  const { username } = await seedAccount(page, { name: "forgetful", pets: [PET] });
  const email = `${username}@example.com`;
  // Reads the whole mail folder again on each call and takes the first mail with both this
  // account's address and the parameter, then the first link in it. Without a match it returns an
  // empty string, so a caller can poll until the mail is there.
  function mailedLink(parameter: string): string {
    const folder = join(DATA_FOLDER, "mail");
    const mails = readdirSync(folder).map((file) => readFileSync(join(folder, file), "utf8"));
    return (
      /http\S+/.exec(mails.find((mail) => mail.includes(email) && mail.includes(parameter)) ?? "")?.[0] ?? ""
    );
  }

  await page.goto(mailedLink("emailVerificationToken"));
  await expect(page.getByRole("alertdialog")).toContainText("Email confirmed.", { timeout: 20_000 });
  await page.getByRole("button", { name: "OK" }).click();
  await player.signOut();
  await page.getByRole("button", { name: /forgot/i }).click();
  await page.fill("#auth-username", email);
  await page.keyboard.press("Enter");
  await expect(page.getByText("whoever runs the server")).toBeVisible();

  // The page's answer does not prove that the mail has been written yet, so the link is polled for
  // before it is opened.
  await expect.poll(() => mailedLink("passwordResetToken")).not.toBe("");
  await page.goto(mailedLink("passwordResetToken"));
  for (const field of ["password", "password-confirm"]) await page.fill(`#auth-${field}`, "a brand new one");
  await page.keyboard.press("Enter");
  await expect(page.getByText("Password changed.")).toBeVisible();
  await page.fill("#auth-username", username);
  await page.fill("#auth-password", "a brand new one");
  await page.keyboard.press("Enter");
  // The pet's name shows that the new password opens the same account as before.
  await player.waitForState({ screen: "GAME", petName: PET.name });
});
