/*
 * Tests releases and push messages with a real service worker, on a server whose build each test
 * may change. The release tests start from a working release that the page has adopted, then
 * publish or alter another, ask the worker for a check and look at what the page runs afterwards.
 * The push test needs no release: it delivers a message through the browser's developer protocol
 * and follows the subscription until sign-out.
 */
import { expect, type Page } from "@playwright/test";
import { Player } from "./player";
import {
  askWorker,
  expectRunning,
  ON_PROBATION,
  type ReleaseSite,
  releaseState,
  reopen,
  test,
} from "./release-site";
import { chooseRows, expectRow, leaveCategory, openSettings } from "./settings-panel";

/**
 * The seed is fixed, so a partial rollout meets the same player at each check.
 */
const CHECK = { type: "ZELVO_RELEASE_CHECK", cohortSeed: "seed-1" } as const;

const SLOW = { timeout: 30_000 };

/**
 * Reports "loading" until the page has set a status, which gives the polls a value to wait past.
 */
const pushStatus = (page: Page) => page.evaluate(() => Reflect.get(window, "__zelvoPushStatus") ?? "loading");

/** A new player's page registers the worker, adopts the release and reloads into it. */
async function playRelease(page: Page, site: ReleaseSite): Promise<string> {
  const releaseId = await site.publish();
  await new Player(page, false).signUp("mira");
  await expectRunning(page, releaseId);
  // The page's own release check has ended, so a later one is not merged with it.
  await expect.poll(() => pushStatus(page), SLOW).not.toBe("loading");
  return releaseId;
}

test("a broken release is rejected, and edited code shows after one reload", async ({ page, site }) => {
  const working = await playRelease(page, site);

  const brokenBundle = "assets/main-broken.js";
  // The working bundle stays in the build beside this one, so pointing the HTML back at it is
  // enough to undo the damage.
  site.addFile(brokenBundle, 'throw new Error("broken");');
  site.edit("index.html", (html) => html.replace(site.entryBundle, brokenBundle));
  const broken = await site.publish(ON_PROBATION);
  await askWorker(page, CHECK);
  // The page may be reloading by itself at this moment, as it tries the new release and falls
  // back.
  await reopen(page);
  await expectRunning(page, working);
  expect(Object.keys((await releaseState(page))?.rejectedReleases ?? {})).toEqual([broken]);

  site.edit("index.html", (html) => html.replace(brokenBundle, site.entryBundle));
  // This edit is not published, so the new title can only come from the network.
  site.retitle("Edited");
  await page.reload();
  await expectRunning(page, null);
  await expect(page).toHaveTitle("Edited");
});

test("a forged signature or a changed byte is never run", async ({ page, site }) => {
  const { errors } = new Player(page, false);
  const genuine = await playRelease(page, site);
  // Keeps the length: 100 characters become 124 with the added call and are cut back to 100. The
  // size therefore gives nothing away, and only the checksum can.
  const forge = (code: string) => 'console.error("forged");'.concat(code).slice(0, code.length);

  // The extra newline gives the next release different contents without changing what the game
  // does.
  site.edit(site.entryBundle, (code) => `${code}\n`);
  const next = await site.publish(ON_PROBATION);
  site.tamper(next, site.entryBundle, forge);
  expect((await askWorker(page, CHECK)).reason).toContain("Critical release file checksum mismatch");
  // Overwrites the first eight characters of the signature and keeps its length. The bundle is
  // still forged too, but the answer names the signature, so that is judged first.
  site.tamper(next, "zelvo-release.json", (json) => json.replace(/("value": ").{8}/, "$1AAAAAAAA"));
  expect((await askWorker(page, CHECK)).reason).toBe("Release manifest signature is invalid");
  await page.reload();
  await expectRunning(page, genuine);

  // The cache name and URL must be those the worker uses, so that the forged copy takes the place
  // of the genuine one.
  const cached = { name: `zelvo-release-files-${genuine}`, url: `/${site.entryBundle}` };
  const code = await page.evaluate(async ({ url }) => (await fetch(url)).text(), cached);
  await page.evaluate(
    async ({ name, url, code }) => {
      // Without a JavaScript type the browser might refuse the script for that reason alone.
      const headers = { "Content-Type": "text/javascript" };
      await (await caches.open(name)).put(url, new Response(code, { headers }));
    },
    { ...cached, code: forge(code) },
  );
  await page.reload();
  await expectRunning(page, null);
  expect(errors).not.toContain("forged");
});

test("a push shows a notification and reaches the page, until the player signs out", async ({
  page,
  context,
  site,
}) => {
  await context.grantPermissions(["notifications"]);
  // No push service can be reached from a test.
  await page.addInitScript(() => {
    const json = {
      endpoint: "https://fcm.googleapis.com/test",
      keys: { p256dh: "k".repeat(87), auth: "a".repeat(22) },
    };
    const subscription = { ...json, toJSON: () => json, unsubscribe: async () => true };
    PushManager.prototype.subscribe = async () => {
      // Replaced only on subscribing, so until then the page gets the browser's own answer, as a
      // new player would.
      Object.assign(PushManager.prototype, { getSubscription: async () => subscription });
      return subscription as unknown as PushSubscription;
    };
    addEventListener("zelvo:battle-invitation-push", (event) => {
      // Copies the event into the title, where the test can wait for it.
      document.title = (event as CustomEvent).detail.title;
    });
  });
  const devtools = await context.newCDPSession(page);
  const registered = new Promise<string>((resolve) => {
    // The listener is in place before the domain is enabled, so the first report is not missed.
    // Early reports may hold no registration yet.
    devtools.on("ServiceWorker.workerRegistrationUpdated", ({ registrations: [registration] }) => {
      if (registration) resolve(registration.registrationId);
    });
  });
  await devtools.send("ServiceWorker.enable");
  const player = new Player(page, false);
  await player.signUp("mira");
  await expect.poll(() => pushStatus(page), SLOW).toBe("enabled");

  // Has no body, so the notification below must show the default text.
  const data = JSON.stringify({ title: "Battle!", data: { eventType: "battle_invite" } });
  await devtools.send("ServiceWorker.deliverPushMessage", {
    origin: site.url,
    registrationId: await registered,
    data,
  });
  await expect(page).toHaveTitle("Battle!");
  const shown = () =>
    page.evaluate(async () => {
      const notifications = await (await navigator.serviceWorker.ready).getNotifications();
      return notifications.map(({ title, body }) => [title, body]);
    });
  await expect.poll(shown).toEqual([["Battle!", "Your Ombrix needs attention."]]);

  await devtools.detach();

  await openSettings(player);
  await chooseRows(player, "NOTIFICATIONS", "PUSH");
  await expectRow(player, "PUSH", "OFF");
  await leaveCategory(player);
  await chooseRows(player, "MORE");
  const button = page.locator("#btn-push-notifications");
  await expect(button).toHaveAttribute("data-push-status", "disabled");
  // Switched on again, so that signing out has a subscription to remove.
  await button.click();
  await expect(button).toHaveAttribute("aria-pressed", "true");

  // Accepts the first DELETE to any address and checks the address afterwards, so a wrong one
  // shows up in the comparison instead of as a timeout.
  const removed = page.waitForResponse((response) => response.request().method() === "DELETE");
  await page.click("#btn-logout");
  expect([(await removed).url(), (await removed).status()]).toEqual([
    `${site.url}/api/push/subscription`,
    200,
  ]);
  await expect(page.locator("#auth-username")).toBeVisible();
});
