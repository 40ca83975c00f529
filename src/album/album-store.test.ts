/*
 * Exercises the album store against an in-memory server that keeps one list of entries per roster.
 * Each test builds a fresh store through setUp, drives it with load, unlock or
 * refreshAccountSnapshot, then compares three places: what the store projects, what the server
 * kept, and what is still waiting in storage. Failures are injected by setting server.failure or
 * by replacing a method on the cloud client, which works after the store exists because the store
 * looks the method up at call time.
 */
import { expect, it, vi } from "vitest";
import { fakeServer, memoryStorage, type SentRequest, testClient, tokenFor } from "../cloud/testing";
import { createAlbumStore } from "./album-store";

/** An album store, and a server that keeps the signed-in player's album. */
function setUp({ entries = {} as Record<string, string>, userId = 9 as number | null } = {}) {
  // A null userId spreads nothing, so storage has no token and the store starts as a guest.
  const storage = memoryStorage({ ...entries, ...(userId && { quenor_token: tokenFor(userId) }) });
  const kept: Record<string, string[]> = {};
  const server = { failure: null as Error | Response | null };
  const reply = ({ method, path, body }: SentRequest) => {
    if (server.failure) return server.failure;
    if (path.includes("?all=1")) return { albums: kept };
    // "/api/album/meadow" splits into "", "api", "album", "meadow", so index 3 is the roster id.
    const rosterId = path.split("/")[3] ?? "";
    // A plain fetch also creates the empty list, so a roster that was only loaded still appears in
    // kept.
    kept[rosterId] ??= [];
    const list = kept[rosterId];
    // Duplicates are not filtered here, so an entry uploaded twice would show up twice in kept.
    if (method === "POST") list.push(String(body["speciesName"]));
    return { unlocks: list };
  };
  const { fetch, sent } = fakeServer(reply);
  const onChange = vi.fn();
  const logger = { warn: vi.fn(), error: vi.fn() };
  const cloudClient = testClient({ storage, fetch });
  const album = createAlbumStore({ cloudClient, storage, onChange, logger });
  const posted = () => sent.filter(({ method }) => method === "POST").map(({ body }) => body["speciesName"]);
  const waiting = () => [...storage.entries.keys()].filter((key) => key.startsWith("kebbro_album"));
  return { waiting, album, cloudClient, storage, server, kept, sent, posted, onChange };
}

it("stores a guest's entries locally and uploads them after sign-in", async () => {
  const { album, cloudClient, storage, kept, waiting } = setUp({ userId: null });
  await album.load("meadow");
  expect([
    await album.unlock("Brindle"),
    await album.unlock("Fenwick"),
    await album.unlock("Brindle"),
  ]).toEqual([true, true, false]);
  expect(storage.getJson("kebbro_album_meadow")).toEqual(["Brindle", "Fenwick"]);

  cloudClient.signIn(tokenFor(9));
  // The account switch alone moves nothing. Guest entries are adopted per roster, and only when
  // load is called for that roster.
  expect(album.getProjectedUnlocksByRoster(["meadow"])).toEqual({});
  expect(await album.load("meadow")).toEqual(["Brindle", "Fenwick"]);
  expect(kept).toEqual({ meadow: ["Brindle", "Fenwick"] });
  expect(waiting()).toEqual([]);
});

it("shows an unlock immediately and retries it until the server accepts it", async () => {
  const { album, server, storage, kept, onChange, waiting } = setUp();
  await album.load("meadow");
  server.failure = new TypeError("lost");
  // Not awaited yet: the store queues and publishes the entry before its first await, so onChange
  // must already have run on the next line.
  const unlocked = album.unlock("Brindle");
  expect(onChange).toHaveBeenLastCalledWith(["Brindle"]);
  // The result stays true when the upload fails, because only a completed upload can replace the
  // initial value.
  expect(await unlocked).toBe(true);
  expect(storage.getJson("kebbro_album_user_9_meadow")).toEqual({ version: 2, pendingUnlocks: ["Brindle"] });
  expect(storage.getJson("kebbro_album_user_9_pending_rosters")).toEqual(["meadow"]);

  server.failure = null;
  // The upload goes through the stored list of pending rosters, then the albums are fetched again.
  expect(await album.refreshAccountSnapshot()).toBe(true);
  expect(kept).toEqual({ meadow: ["Brindle"] });
  expect(album.getProjectedUnlocksByRoster([])).toEqual({ meadow: ["Brindle"] });
  expect(waiting()).toEqual([]);
});

it("sends only missing entries, and a rejected entry does not block the others", async () => {
  // A bare array under the account's key is read as pending entries too, although the store writes
  // an object with a version.
  const entries = { kebbro_album_user_9_meadow: '["Nobody","Fenwick","Brindle"]' };
  const { album, cloudClient, posted, kept, storage } = setUp({ entries });
  kept["meadow"] = ["Fenwick"];
  const send = cloudClient.unlockAlbumSpecies;
  const rejection = Object.assign(new Error("No such species"), { status: 400 });
  cloudClient.unlockAlbumSpecies = async (rosterId, name) => {
    if (name === "Nobody") throw rejection;
    return send(rosterId, name);
  };
  // Confirmed entries come first, then unsent ones. Nobody is tried first and rejected, Fenwick is
  // dropped from the queue without a request, and Brindle is posted, which leaves Nobody at the
  // end.
  expect(await album.load("meadow")).toEqual(["Fenwick", "Brindle", "Nobody"]);
  expect(posted()).toEqual(["Brindle"]);
  expect(storage.getJson("kebbro_album_user_9_meadow")).toMatchObject({ pendingUnlocks: ["Nobody"] });
});

it("uploads the other rosters and fetches the albums when one roster's upload fails", async () => {
  const entries = {
    kebbro_album_user_9_meadow: '["Brindle"]',
    kebbro_album_user_9_shore: '["Fenwick"]',
    kebbro_album_user_9_pending_rosters: '["meadow","shore"]',
  };
  const { album, cloudClient, kept, storage } = setUp({ entries });
  kept["ridge"] = ["Slouch"];
  const send = cloudClient.unlockAlbumSpecies;
  cloudClient.unlockAlbumSpecies = async (rosterId, name) => {
    if (rosterId === "meadow") throw new TypeError("lost");
    return send(rosterId, name);
  };
  // Still true, since a roster's upload error is caught and logged before the albums are fetched.
  expect(await album.refreshAccountSnapshot()).toBe(true);
  expect(kept).toEqual({ ridge: ["Slouch"], shore: ["Fenwick"] });
  // The meadow id has to be passed in: its entry exists only in the stored backup, and the
  // projection otherwise lists just the rosters held in memory.
  expect(album.getProjectedUnlocksByRoster(["meadow"])).toEqual({ ...kept, meadow: ["Brindle"] });
  expect(storage.getJson("kebbro_album_user_9_pending_rosters")).toEqual(["meadow"]);
});

it("falls back to one roster's album if fetching all of them fails", async () => {
  const { album, cloudClient, kept, server } = setUp();
  kept["meadow"] = ["Brindle"];
  cloudClient.getAlbums = () => Promise.reject(new TypeError("lost"));
  expect(await album.refreshAccountSnapshot({ rosterId: "meadow" })).toBe(true);
  // Now the single-roster fallback fails as well, so the refresh reports false but the entries
  // confirmed earlier stay.
  server.failure = new TypeError("lost");
  expect(await album.refreshAccountSnapshot({ rosterId: "meadow" })).toBe(false);
  expect(album.getProjectedUnlocksByRoster([])).toEqual({ meadow: ["Brindle"] });
});

it("ignores responses that arrive after an account change", async () => {
  const { album, cloudClient, waiting } = setUp();
  const loading = album.load("meadow");
  cloudClient.signIn(tokenFor(10));
  await loading;
  // This getter does not look for an account change itself. The reset happened when the finished
  // load tried to publish for its old owner.
  expect(album.activeRosterId).toBeNull();
  expect(album.getProjectedUnlocksByRoster(["meadow"])).toEqual({});
  expect(album.ensureAccountContext()).toBe("user:10");
  expect(waiting()).toEqual([]);
});

it("skips the request for a roster that is no longer active", async () => {
  const { album, sent } = setUp();
  // The three calls run back to back. The first request starts while meadow is still active, but
  // by the time harbour's turn comes ridge has replaced it, so harbour returns before fetching.
  await Promise.all(["meadow", "harbour", "ridge"].map(album.load));
  expect(sent.map(({ path }) => path)).toEqual(["/api/album/meadow", "/api/album/ridge"]);
});
