/*
 * Sends requests to one shared test server, partly through a player's client and partly as raw
 * HTTP, and checks both the API's answers and how the built game's files are served. The served
 * folder is temporary and exists before the server is created. beforeAll fills it, and several
 * tests add files of their own, which stay until afterAll removes the folder.
 */
import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { brotliDecompressSync, gunzipSync } from "node:zlib";
import { afterAll, beforeAll, describe, expect, it } from "vitest";
import { precompress } from "./precompress";
import { rejectionOf, testServer } from "./testing";

const folder = mkdtempSync(join(tmpdir(), "zelvo-app-"));
/**
 * Lies one level below the temporary folder, so that secret.txt beside it is a real file outside
 * what is served. Without a real target, the 404 cases for climbing out would pass even if the
 * server followed such paths.
 */
const pageFolder = join(folder, "page");
mkdirSync(join(pageFolder, "assets/common"), { recursive: true });
const server = testServer({ pageFolder });

beforeAll(() => {
  writeFileSync(join(folder, "secret.txt"), "secret");
  writeFileSync(join(pageFolder, "index.html"), "<title>Zelvo</title>");
  writeFileSync(join(pageFolder, "assets/main-Ab12_-cd.js"), "play()");
  writeFileSync(join(pageFolder, "assets/common/Care Mistake Cleaner.png"), "image");
});
afterAll(() => {
  server.close();
  rmSync(folder, { recursive: true });
});

function post(path: string, body: string): Response | Promise<Response> {
  return server.request(path, { method: "POST", headers: { "Content-Type": "application/json" }, body });
}

function cutOffUpload(): RequestInit {
  // The stream fails as soon as it is created, so the server meets an error while reading the
  // body, not a short but complete one.
  const body = new ReadableStream({ start: (upload) => upload.error(new Error("aborted")) });
  // Node refuses a streamed request body unless duplex is "half". The spread gets the property
  // past TypeScript's check for unknown properties in an object literal.
  return { method: "POST", body, ...{ duplex: "half" } };
}

describe("the API", () => {
  it("lists what can be hatched", async () => {
    const { publicRosterIds, ownedRosterIds, serverNow } = await server.page().getContentAvailability();
    expect(publicRosterIds).toContain("bazok-v1");
    expect(ownedRosterIds).toEqual(["bivvel"]);
    expect(serverNow).toBe("2026-03-04T12:00:00.000Z");
  });

  it("serves the requests that a page makes at startup", async () => {
    const client = await server.player("mira");
    const { id, state } = await server.give(client);
    const album = { rosterId: "bazok-v1", unlocks: ["Fimmo Egg"] };
    expect(await client.unlockAlbumSpecies("bazok-v1", "Fimmo Egg")).toMatchObject({
      changed: true,
      unlocks: album.unlocks,
    });
    await client.updateTutorialProgress({ status: "skipped" });
    // Building this array starts all its requests at once, and the loop then awaits them in order,
    // so none may depend on another. The unlock and the skipped tutorial are awaited beforehand
    // because two rows expect to see them.
    const responses = [
      [client.recordGameAccess("visit"), {}],
      [client.getBannerAdConfiguration(), { enabled: false }],
      [client.getContentSnapshot(), { entries: [] }],
      [client.getActiveGameAnnouncements(), { announcements: [] }],
      [client.heartbeat(), {}],
      [client.getPushConfiguration(), { configured: true, subscribed: false }],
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
    for (const [response, expected] of responses) expect(await response).toMatchObject(expected);
    const { etag } = await client.listBattleInvitationChanges();
    // Sending back the tag of an unchanged list gives a 304, which the client returns as a status
    // instead of throwing.
    expect(await client.listBattleInvitationChanges({ etag })).toMatchObject({ status: 304 });
    expect(await client.claimPresentation("frame:1")).toMatchObject({ claimed: true });
    expect(await client.claimPresentation("frame:1")).toMatchObject({ claimed: false });
  });

  it("reports unavailable features", async () => {
    const client = await server.player("theo");
    expect(await rejectionOf(client.checkout("bits_pack"))).toEqual({
      status: 409,
      code: "PAYMENTS_DISABLED",
    });
  });

  // Each request sits in a function so that it is sent when its case runs, not while the table is
  // built. The 10,000 opening brackets are invalid JSON as well as too long, so 413 instead of
  // INVALID_JSON shows that the size is checked before the text is parsed.
  it.each([
    ["an unknown request", () => server.request("/api/nothing"), 404, { code: "NOT_FOUND" }],
    ["a body that is not JSON", () => post("/api/game-access", "{"), 400, { code: "INVALID_JSON" }],
    ["a body of the wrong shape", () => post("/api/game-access", '{"event":"x"}'), 400, { field: "event" }],
    [
      "a large body from a stranger",
      () => post("/api/game-access", "[".repeat(10_000)),
      413,
      { code: "BODY_TOO_LARGE" },
    ],
    [
      "an upload that is cut off",
      () => server.request("/api/game-access", cutOffUpload()),
      400,
      { code: "REQUEST_CUT_OFF" },
    ],
  ])("rejects %s with a JSON error and the contract headers", async (_, send, status, reason) => {
    const response = await send();
    expect(response.status).toBe(status);
    expect(response.headers.get("X-Zelvo-Gameplay-Api-Version")).toBe("1");
    expect(response.headers.get("X-Zelvo-Gameplay-Capabilities")).toContain("strategic-battle-rhythm-v3");
    expect(await response.json()).toMatchObject({ error: expect.stringMatching(/\w/), ...reason });
  });
});

describe("the built game", () => {
  it.each([
    ["/", "<title>Zelvo</title>", "no-cache"],
    ["/tamers/mira", "<title>Zelvo</title>", "no-cache"],
    ["/tamers/mira/", "<title>Zelvo</title>", "no-cache"],
    ["/assets/main-Ab12_-cd.js", "play()", "immutable"],
    ["/assets/common/Care%20Mistake%20Cleaner.png", "image", "no-cache"],
    ["/assets/common/Care%20Mistake%20Cleaner.png?v=1", "image", "immutable"],
  ])("serves %s", async (path, text, caching) => {
    const response = await server.request(path);
    expect(await response.text()).toBe(text);
    expect(response.headers.get("Cache-Control")).toContain(caching);
    const again = await server.request(path, {
      headers: { "If-None-Match": response.headers.get("ETag") ?? "" },
    });
    expect(again.status).toBe(304);
  });

  it("sends a file again once it has changed", async () => {
    const file = join(pageFolder, "changing.txt");
    const read = async (tag = "") => server.request("/changing.txt", { headers: { "If-None-Match": tag } });
    writeFileSync(file, "old");
    const tag = (await read()).headers.get("ETag") ?? "";
    expect((await read(tag)).status).toBe(304);
    writeFileSync(file, "new");
    // Both texts are three bytes long and the time is set back to 1970, so neither the size nor a
    // test for a newer file would reveal the change.
    utimesSync(file, 0, 0);
    expect(await (await read(tag)).text()).toBe("new");
  });

  it("sends a file whole although it was first requested half-written", async () => {
    const file = join(pageFolder, "growing.txt");
    // The versions have 0, 4 and 13 bytes but the same modification time, so an answer remembered
    // by time alone would bring back the earlier text.
    for (const text of ["", "half", "half and half"]) {
      writeFileSync(file, text);
      // All of it can be written within one tick of the disk's clock.
      utimesSync(file, 1, 1);
      expect(await (await server.request("/growing.txt")).text()).toBe(text);
    }
  });

  it.each([
    ["long.js", "gzip, deflate, br", "br", brotliDecompressSync],
    ["long.js", "gzip", "gzip", gunzipSync],
    ["long.js", "identity", null, Buffer.from],
    ["long.wav", "br", "br", brotliDecompressSync],
  ])("serves %s precompressed to a browser that accepts %s", async (name, accepted, encoding, decode) => {
    const text = "play();".repeat(1000);
    writeFileSync(join(pageFolder, "assets", name), text);
    await precompress(pageFolder);
    const response = await server.request(`/assets/${name}`, { headers: { "Accept-Encoding": accepted } });
    expect(response.headers.get("Content-Encoding")).toBe(encoding);
    // Expected on the uncompressed answer too: without it, a shared cache could hand a brotli body
    // to a browser that asked for identity.
    expect(response.headers.get("Vary")).toBe("Accept-Encoding");
    expect(String(decode(Buffer.from(await response.arrayBuffer())))).toBe(text);
  });

  it("sends no compressed file that is still being written", async () => {
    const folder = join(pageFolder, "updated");
    mkdirSync(folder);
    const text = "play();".repeat(1000);
    const names = Array.from({ length: 100 }, (_, index) => `${index}.js`);
    for (const name of names) writeFileSync(join(folder, name), text);
    let isDone = false;
    // Not awaited here, so that the requests below run while files are being compressed. finally()
    // sets the flag on failure too, which ends the loop and lets the await after it report the
    // error.
    const build = precompress(folder).finally(() => {
      isDone = true;
    });
    while (!isDone) {
      for (const name of names) {
        const headers = { "Accept-Encoding": "br" };
        const response = await server.request(`/updated/${name}`, { headers });
        const body = Buffer.from(await response.arrayBuffer());
        // Either form is right while the build runs, but it has to be complete: decompressing a
        // cut-off brotli body throws, and a partial text differs.
        const isCompressed = response.headers.has("Content-Encoding");
        expect(String(isCompressed ? brotliDecompressSync(body) : body)).toBe(text);
      }
      // Gives the event loop a turn, so that the build's file work goes on even if the requests
      // are answered without waiting for I/O.
      await new Promise(setImmediate);
    }
    await build;
  });

  // The page has 20 bytes. The first range ends before it starts, the second starts beyond the end
  // and the third has an unknown unit; the answer is the whole page with 200, not a 416.
  it.each(["bytes=900-5", "bytes=99999-", "pages=x"])("ignores the range %s", async (range) => {
    const response = await server.request("/", { headers: { Range: range } });
    expect([response.status, await response.text()]).toEqual([200, "<title>Zelvo</title>"]);
  });

  it("forbids foreign scripts, framing and type sniffing", async () => {
    expect(Object.fromEntries((await server.request("/")).headers)).toMatchObject({
      "content-security-policy": expect.stringContaining("default-src 'self'"),
      "x-frame-options": "SAMEORIGIN",
      "x-content-type-options": "nosniff",
      "referrer-policy": expect.any(String),
    });
  });

  it("serves the compact graphics manifest only on request", async () => {
    writeFileSync(join(pageFolder, "assets/runtime-graphics.json"), "full");
    writeFileSync(join(pageFolder, "assets/runtime-graphics.compact.json"), "compact");
    expect(await (await server.request("/assets/runtime-graphics.json")).text()).toBe("full");
    expect(await (await server.request("/assets/runtime-graphics.json?compact")).text()).toBe("compact");
  });

  // Two of these would fail differently from a missing file if they reached the disk: Node rejects
  // a path with a null byte, and 300 characters exceed the 255 that common file systems allow for
  // a name. Three others aim at secret.txt with encoded dots, slashes or backslashes.
  it.each([
    "/missing.png",
    "/..%2fsecret.txt",
    "/%2e%2e/secret.txt",
    "/assets/..%5c..%5c..%5csecret.txt",
    "/%00",
    `/${"a".repeat(300)}`,
  ])("returns 404 for %s", async (path) => {
    expect((await server.request(path)).status).toBe(404);
  });
});
