/*
 * Runs the adverts end to end, from the ZELVO_ADS setting to spins, content policy and impression
 * counts. Each test starts its own server, as the setting differs, and the clock is moved with
 * `pass`, in seconds, so nothing waits for real.
 */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, it, onTestFinished } from "vitest";
import { testServer } from "../testing";

let server: ReturnType<typeof testServer>;
afterEach(() => server.close());

it("pays one spin per advert that ran its time, five times a day", async () => {
  server = testServer({ env: { ZELVO_ADS: "test" } });
  const client = await server.player("mira");
  // A refused start has no session, so "none" stands in as an id that matches no advert.
  const start = async () => (await client.startRewardedAd()).session?.id ?? "none";
  const complete = async (id: string) => (await client.completeRewardedAd(id)).completed;

  const cancelled = await start();
  await client.cancelRewardedAd(cancelled);
  server.pass(5);
  expect(await complete(cancelled)).toBe(false);

  // The starts run one after the other, so the second replaces the first and only `watched` can be
  // paid. It fails after 4 seconds, pays at 5, and fails when sent again because its session is
  // gone.
  const [replaced, watched] = [await start(), await start()];
  server.pass(4);
  expect(await complete(watched)).toBe(false);
  server.pass(1);
  expect([await complete(replaced), await complete(watched), await complete(watched)]).toEqual([
    false,
    true,
    false,
  ]);

  // One advert is paid already, so four of these six bring the total to the limit of five and the
  // last two are refused at the start.
  for (let advert = 0; advert < 6; advert += 1) {
    const id = await start();
    server.pass(5);
    await complete(id);
  }
  expect((await client.getPrizeWheel()).status?.spins).toBe(5);
  // A day later the local date has changed, which restores all five.
  server.pass(86_400);
  expect((await client.getRewardedAd()).status).toMatchObject({ canStart: true, remainingToday: 5 });
});

it("offers nothing by default", async () => {
  server = testServer();
  const client = await server.player("mira");
  expect(await client.startRewardedAd()).toMatchObject({ started: false, status: { enabled: false } });
  expect((await server.request("/api/rewarded-ad/test-tag.js")).status).toBe(404);
});

it("serves an operator's banners, admits their origins and counts an impression once", async () => {
  const folder = mkdtempSync(join(tmpdir(), "zelvo-ads-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const banner = {
    slotOrigin: "https://slots.example",
    placements: { game: { formats: { mobile: { width: 320, height: 50 } } } },
  };
  const rewarded = { adUnitPath: "/1/spin", scriptUrl: "https://tags.example/tag.js", durationMs: 30_000 };
  writeFileSync(join(folder, "ads.json"), JSON.stringify({ banner, rewarded }));
  writeFileSync(join(folder, "index.html"), "game");
  server = testServer({ pageFolder: folder, env: { ZELVO_ADS: join(folder, "ads.json") } });
  const client = await server.player("mira");

  expect(await client.getBannerAdConfiguration()).toMatchObject({ enabled: true, ...banner });
  const policy = (await server.request("/")).headers.get("Content-Security-Policy");
  // Only the origin of `scriptUrl` appears in the policy, without the path.
  expect(policy).toContain("script-src 'self' https://tags.example");
  expect(policy).toContain("frame-src 'self' https://slots.example");
  // The second "a" is a repeat, so three reports leave a count of 2 in a single row, as day,
  // placement and format are the same.
  for (const eventId of ["a", "b", "a"])
    await client.recordAdImpression({ eventId, placement: "game", format: "mobile" });
  expect(server.game().database.all("SELECT count FROM ad_impressions")).toEqual([{ count: 2 }]);
});
