/*
 * Plays online battles from the first invitation to the ladder. In the first test two pages share
 * one server: one player invites by keyboard, the other answers a popup by touch, and the hub must
 * then list what became of each invitation. In the second, one page plays while its rival acts
 * only through API requests. Both tests seed their accounts before loading the game, then follow
 * it through the canvas state.
 */
import { devices, expect, type Page, test } from "@playwright/test";
import { liveInviteLayout } from "../src/render/widgets/live-invite";
import { middleOf, Player, SPOTS } from "./player";
import { seedAccount, withSeeder } from "./seed";

/**
 * Replaces the 20 second default of `waitForState` where a whole battle has to play out first. It
 * applies to each attribute in turn, not to the call as a whole.
 */
const BATTLE_TIMEOUT_MS = 90_000;
/**
 * Takes the button rectangles from the game's own layout code, so the taps follow when the popup
 * is rearranged.
 */
const POPUP = liveInviteLayout({ width: 96, height: 96 });
/**
 * The wins, the ranks and the "Aurothane won" text below all rest on this pet losing to the other
 * one.
 */
const WEAK = { name: "Pyrrel", sleepMode: "manual" } as const;
const STRONG = { name: "Aurothane", sleepMode: "manual" } as const;

/** Tells the page of a change as a push message would, instead of waiting for its next poll. */
const nudge = (page: Page) => page.evaluate(() => dispatchEvent(new Event("zelvo:battle-invitation-push")));

async function openFromMenu(page: Page, name: string): Promise<void> {
  await page.click("#topbar-player-menu-button");
  await page.getByRole("menuitem", { name }).click();
}

test("two players invite, decline, cancel, let expire, and then watch the same battle", async ({
  page,
  browser,
  hasTouch,
  baseURL,
}) => {
  test.skip(hasTouch, "one of the two players is on a phone already");
  test.setTimeout(180_000);
  // A page opened straight from the browser has a context of its own, which keeps the two sessions
  // apart. The test has to close it itself.
  const phone = await browser.newPage({ ...devices["Pixel 7"], baseURL, serviceWorkers: "block" });
  // Built before the first navigation, because init scripts only reach documents that load after
  // they are added.
  const [ada, bob] = [new Player(page, false), new Player(phone, true)];
  const { username: adaName } = await seedAccount(page, { name: "ada", pets: [STRONG] });
  const { username: bobName, accountId: bobId } = await seedAccount(phone, { name: "bob", pets: [WEAK] });
  await Promise.all([page.goto("/"), phone.goto("/")]);
  await Promise.all([ada.waitForState({ screen: "GAME" }), bob.waitForState({ screen: "GAME" })]);

  const popup = phone.getByText(`BATTLE INVITE: ${adaName}, Aurothane`);
  // Nudges again on each attempt, since a single event could come before the page listens or
  // before the server has the change.
  async function waitForPopup(count: 0 | 1): Promise<void> {
    await expect(async () => {
      await nudge(phone);
      await expect(popup).toHaveCount(count, { timeout: 1000 });
    }).toPass();
  }
  // Expects the battle mode screen, where `leaveList` must have brought the player back before the
  // next call.
  async function invite(): Promise<void> {
    await ada.waitForState({ screen: "BATTLE_MODE_SELECT" });
    await page.keyboard.press("Enter");
    await ada.waitForState({ screen: "ONLINE_INVITE_LIST", onlineStatus: "UPDATED" });
    // A name left in the search from an earlier invitation is not typed a second time.
    if (!(await ada.read("onlineSearch"))) {
      // Listens before typing, and for the complete name, so that replies to half-typed searches
      // do not count.
      const searched = page.waitForResponse(`**/api/users/search?q=${bobName}`);
      await page.keyboard.type(bobName);
      await searched;
    }
    await ada.waitForState({ onlineLoading: "false", onlineVisibleCount: "1" });
    await page.keyboard.press("Enter");
    await ada.waitForState({ onlineStatus: "INVITE SENT" });
    await waitForPopup(1);
  }
  async function leaveList(): Promise<void> {
    await page.keyboard.press("ArrowLeft");
    await ada.waitForState({ onlineStatus: "INVITE CANCELLED" });
  }
  await ada.tap(SPOTS.battle);

  await invite();
  // The decline must reach the server before the inviter leaves, or the invitation could end as
  // cancelled instead.
  await Promise.all([phone.waitForResponse("**/respond"), bob.tap(middleOf(POPUP.decline))]);
  await leaveList();

  await invite();
  await leaveList();
  await waitForPopup(0);

  await invite();
  // Ages the invitation in the database instead of waiting. Bob's older invitations move back by
  // the same amount, so their order stays as it was.
  withSeeder((_, database) =>
    database.run("UPDATE invitations SET updated_at = updated_at - 300000 WHERE recipient_id = ?", bobId),
  );
  await waitForPopup(0);
  await leaveList();

  await invite();
  await Promise.all([phone.waitForResponse("**/respond"), bob.tap(middleOf(POPUP.accept))]);
  // Lets the inviter's page learn of the acceptance at once.
  await nudge(page);
  await Promise.all([ada, bob].map((player) => player.waitForState({ screen: "BATTLE" })));
  await ada.waitForState({ screen: "GAME", battles: "1", wins: "1", energy: "19" }, BATTLE_TIMEOUT_MS);
  await bob.waitForState({ screen: "GAME", battles: "1", wins: "0", energy: "19" }, BATTLE_TIMEOUT_MS);

  for (const [tab, outcome] of [
    [page, "Victory"],
    [phone, "Defeat"],
  ] as const) {
    await openFromMenu(tab, "Battle Hub");
    // An array demands exactly these cards in this order. It is the reverse of the four rounds
    // above: accepted last, declined first.
    await expect(tab.locator(".battle-invitation-card")).toContainText([
      "Battle ready",
      "expired",
      "cancelled",
      "declined",
    ]);
    await tab.getByRole("tab", { name: "Ranked" }).click();
    // The `s` flag lets the match run across line breaks. Both players see the same winner, but
    // each their own outcome.
    await expect(tab.locator("#battle-ranked-spotlight")).toContainText(
      new RegExp(`${outcome}.*Aurothane won`, "s"),
    );
  }
  expect([...ada.errors, ...bob.errors]).toEqual([]);
  await phone.close();
});

test("a player publishes a defender, beats another, and takes a place on the ladder", async ({
  page,
  hasTouch,
}) => {
  test.skip(!hasTouch, "the phone covers it");
  test.setTimeout(180_000);
  const player = new Player(page, hasTouch);
  const rival = await seedAccount(page, { name: "rival", pets: [WEAK] });
  const asRival = async (method: string, path: string, data: object = {}) =>
    (await page.request.fetch(`/api/battle/${path}`, { method, data, headers: rival.headers })).json();
  const { username } = await seedAccount(page, { name: "climber", pets: [STRONG] });
  // Exact, because a plain name also matches longer ones: `Challenge #1` would find `Challenge
  // #12` too.
  const click = (name: string) => page.getByRole("button", { name, exact: true }).click();
  const openTab = (name: string) => page.getByRole("tab", { name }).click();
  await page.goto("/");
  await player.waitForState({ screen: "GAME" });

  await openFromMenu(page, "Battle Hub");
  await expect(page.locator("#battle-invitations")).toHaveText("No invitations yet");
  await asRival("POST", "defender");
  await openTab("Defenders");
  await click("Publish Defender");
  await expect(page.locator("#battle-publish-status")).toHaveText("Aurothane published.");
  await page.locator(".battle-opponent-card", { hasText: rival.username }).getByRole("button").click();
  await click("Confirm Challenge");
  await player.waitForState({ screen: "BATTLE" });
  await player.waitForState({ screen: "GAME", wins: "1", energy: "19" }, BATTLE_TIMEOUT_MS);

  // The rival joins first, so the climber enters below it and has a place to win.
  const { rank } = (await asRival("PATCH", "ranked", { participating: true })).me;
  await openFromMenu(page, "Battle Hub");
  await openTab("Ranked");
  await click("Join Ranked");
  const [sent] = await Promise.all([
    page.waitForResponse("**/ranked/challenge"),
    click(`Challenge #${rank}`),
  ]);
  await expect(page.locator("#battle-ranked-status")).toHaveText(`Ranked invite sent to ${rival.username}.`);
  // Once this invitation is declined, the same button leads straight into a battle that needs no
  // answer from the rival.
  await asRival("POST", `invitations/${(await sent.json()).id}/respond`, { action: "decline" });
  await click(`Challenge #${rank}`);
  await player.waitForState({ screen: "BATTLE" });

  const { ranking } = await (await page.request.get("/api/battle/ranked", { headers: rival.headers })).json();
  // Only the last two places are compared, so players ranked above them do not matter. The climber
  // now holds the rival's former rank.
  expect(ranking.slice(-2)).toMatchObject([
    { rank, player: { name: username } },
    { userId: rival.accountId },
  ]);
  expect(player.errors).toEqual([]);
});
