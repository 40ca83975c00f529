import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, describe, expect, it } from "vitest";
import { refusalOf, testServer } from "./testing";

const folder = mkdtempSync(join(tmpdir(), "zelvo-app-"));
const pageFolder = join(folder, "page");
mkdirSync(join(pageFolder, "assets/common"), { recursive: true });
const server = testServer({ pageFolder });

beforeAll(() => {
  writeFileSync(join(folder, "secret.txt"), "secret");
  writeFileSync(join(pageFolder, "index.html"), "<title>Zelvo</title>");
  writeFileSync(join(pageFolder, "assets/main-Ab12_-cd.js"), "play()");
  writeFileSync(join(pageFolder, "assets/common/Care Mistake Cleaner.png"), "picture");
});
afterAll(() => {
  server.close();
  rmSync(folder, { recursive: true });
});

function post(path: string, body: string): Response | Promise<Response> {
  return server.request(path, { method: "POST", headers: { "Content-Type": "application/json" }, body });
}

describe("the interface", () => {
  it("lists what can be hatched", async () => {
    const { publicRosterIds, ownedRosterIds, serverNow } = await server.page().getContentAvailability();
    expect(publicRosterIds).toContain("bazok-v1");
    expect(ownedRosterIds).toEqual(["bivvel"]);
    expect(serverNow).toBe("2026-03-04T12:00:00.000Z");
  });

  it("answers what a page asks while it starts", async () => {
    const client = await server.player("mira");
    const { id, state } = await server.give(client);
    const album = { rosterId: "bazok-v1", unlocks: ["Fimmo Egg"] };
    expect(await client.unlockAlbumSpecies("bazok-v1", "Fimmo Egg")).toMatchObject({
      changed: true,
      unlocks: album.unlocks,
    });
    await client.updateTutorialProgress({ status: "skipped" });
    const answers = [
      [client.recordGameAccess("visit"), {}],
      [client.getBannerAdConfiguration(), { enabled: false }],
      [client.getContentSnapshot(), { entries: [] }],
      [client.getActiveGameAnnouncements(), { announcements: [] }],
      [client.heartbeat(), {}],
      [client.getPushConfiguration(), { configured: false }],
      [client.getPaymentConfiguration(), { payments: { enabled: false } }],
      [
        client.listPets(),
        { activePetId: id, pets: [{ id, isActive: true, name: "Fimmo Egg", stage: 0, state }] },
      ],
      [client.getAlbums("bazok-v1"), { ...album, albums: { "bazok-v1": ["Fimmo Egg"] } }],
      [client.getGameplaySettings(), { configured: false, evolutionMode: "automatic" }],
      [client.getTutorialProgress(), { progress: { version: 1, status: "skipped" } }],
      [client.reconcileFrames(), { selectedFrameId: "common" }],
      [client.listBattleInvitations(), { invitations: [] }],
      [client.listBattleInvitationChanges(), { schemaVersion: 1, nextCursor: "0" }],
    ] as const;
    for (const [answer, expected] of answers) expect(await answer).toMatchObject(expected);
    const { etag } = await client.listBattleInvitationChanges();
    expect(await client.listBattleInvitationChanges({ etag })).toMatchObject({ status: 304 });
    expect(await client.claimPresentation("frame:1")).toMatchObject({ claimed: true });
    expect(await client.claimPresentation("frame:1")).toMatchObject({ claimed: false });
  });

  it("says which features are not there", async () => {
    const client = await server.player("theo");
    expect(await refusalOf(client.startEventBattle({ petId: 1, kind: "story", eventId: "e" }))).toEqual({
      status: 404,
      code: "NOT_AVAILABLE",
    });
    expect(await refusalOf(client.checkout("bits_pack"))).toEqual({ status: 409, code: "PAYMENTS_DISABLED" });
  });

  it.each([
    ["an unknown request", () => server.request("/api/nothing"), 404, { code: "NOT_FOUND" }],
    ["a body that is not JSON", () => post("/api/game-access", "{"), 400, { code: "INVALID_JSON" }],
    ["a body of the wrong shape", () => post("/api/game-access", '{"event":"x"}'), 400, { field: "event" }],
    [
      "a body above 2 MiB",
      () => post("/api/game-access", " ".repeat(2 ** 21 + 1)),
      413,
      { code: "BODY_TOO_LARGE" },
    ],
  ])("refuses %s in words, as the server that the page expects", async (_, send, status, reason) => {
    const answer = await send();
    expect(answer.status).toBe(status);
    expect(answer.headers.get("X-Zelvo-Gameplay-Api-Version")).toBe("1");
    expect(answer.headers.get("X-Zelvo-Gameplay-Capabilities")).toContain("strategic-battle-rhythm-v3");
    expect(await answer.json()).toMatchObject({ error: expect.stringMatching(/\w/), ...reason });
  });
});

describe("the built game", () => {
  it.each([
    ["/", "<title>Zelvo</title>", "no-cache"],
    ["/assets/main-Ab12_-cd.js", "play()", "immutable"],
    ["/assets/common/Care%20Mistake%20Cleaner.png", "picture", "no-cache"],
    ["/assets/common/Care%20Mistake%20Cleaner.png?v=1", "picture", "immutable"],
  ])("serves %s", async (path, text, caching) => {
    const answer = await server.request(path);
    expect(await answer.text()).toBe(text);
    expect(answer.headers.get("Cache-Control")).toContain(caching);
    const again = await server.request(path, {
      headers: { "If-None-Match": answer.headers.get("ETag") ?? "" },
    });
    expect(again.status).toBe(304);
  });

  it("sends what is long in fewer bytes to browsers that can read them", async () => {
    writeFileSync(join(pageFolder, "assets/long.js"), "play();".repeat(1000));
    const answer = await server.request("/assets/long.js", { headers: { "Accept-Encoding": "gzip" } });
    expect((await answer.arrayBuffer()).byteLength).toBeLessThan(1000);
  });

  it.each(["/missing.png", "/..%2fsecret.txt", "/%2e%2e/secret.txt", "/assets/..%5c..%5c..%5csecret.txt"])(
    "has no %s",
    async (path) => {
      expect((await server.request(path)).status).toBe(404);
    },
  );
});
