/*
 * Exercises the client against a fake `fetch` and storage held in memory, so no test needs a
 * network. The fake server records requests in `sent` in the order they were made, and many
 * assertions pick them by position. Replies come from a callback, which lets a test vary them by
 * path, by header or from call to call. Creating a second client on the same storage stands for a
 * page reload.
 */
import { describe, expect, it } from "vitest";
import { GAMEPLAY_CAPABILITIES } from "../../data/gameplay-contract";
import { fakeServer, memoryStorage, PHONE, testClient, tokenFor } from "../testing";

/**
 * Turns a rejection into a plain value where a test cares about what was sent or reported, not
 * about the outcome.
 */
const ok = () => ({});

describe("session and device", () => {
  // The first id contains multi-byte characters, so it comes out wrong if the payload's bytes are
  // not decoded as UTF-8.
  it.each([
    ["the user id from a token", tokenFor("ünï>?~"), "ünï>?~"],
    ["no user id from a token without one", tokenFor(undefined), null],
    ["no user id from a malformed token", "a.%%%.c", null],
  ])("reads %s", (_, token, userId) => {
    const cloudClient = testClient({ storage: memoryStorage({ quenor_token: token }) });
    // Even the malformed token counts as signed in, because `isAuthenticated` asks only whether a
    // token is stored.
    expect([cloudClient.userId, cloudClient.isAuthenticated()]).toEqual([userId, true]);
  });

  it("keeps a stable device id even if storage is unavailable", () => {
    const storage = memoryStorage();
    // Every write now fails, so the id can stay the same only if the client remembers it.
    storage.set = () => false;
    const cloudClient = testClient({ storage });
    // A UUID with its hyphens has 36 characters.
    expect(cloudClient.deviceId).toMatch(/^zelvo-.{36}$/);
    expect(cloudClient.deviceId).toBe(cloudClient.deviceId);
  });

  it("prefers the shell's device id to the stored one, unless the shell throws", () => {
    const storage = memoryStorage({ quenor_device_id: "old" });
    const failing = () => {
      throw new Error("no bridge");
    };
    // The failing shell has to come first, while storage still holds "old". The next client
    // replaces that with "shell-old", which the last assertion finds in storage.
    expect(testClient({ storage, getNativeDeviceId: failing }).deviceId).toBe("old");
    expect(testClient({ storage, getNativeDeviceId: (known) => `shell-${known}` }).deviceId).toBe(
      "shell-old",
    );
    expect(storage.get("quenor_device_id")).toBe("shell-old");
  });

  it("ignores older active-pet selections until sign-out", () => {
    const cloudClient = testClient();
    cloudClient.rememberActivePetSelection({ activePetId: 7, activePetRevision: 5 });
    cloudClient.rememberActivePetSelection({ activePetId: 3, activePetRevision: 4 });
    // The second selection came with 4 and left the 5 in place. After `logout` counting starts
    // from 0, so a revision of 1 is accepted again.
    expect(cloudClient.activePetRevision).toBe(5);
    cloudClient.logout();
    cloudClient.rememberActivePetSelection({ activePetId: 1, activePetRevision: 1 });
    expect(cloudClient.activePetRevision).toBe(1);
  });
});

describe("a request", () => {
  it("sends token and device headers, except to public endpoints", async () => {
    const { fetch, sent } = fakeServer();
    const cloudClient = testClient({ fetch, userAgent: PHONE });
    // The lease stays set for both requests below. That `login` still goes out shows that its path
    // is not closed under a lease.
    cloudClient.setOfflineLeaseCredentials({ id: "lease", token: "secret" });
    await cloudClient.spendEnergy(2);
    await cloudClient.login("me", "password");
    // `Headers` gives its names in lower case when iterated, hence the spelling here.
    expect(Object.fromEntries(sent[0]?.headers ?? [])).toEqual({
      accept: "application/json",
      "content-type": "application/json",
      authorization: `Bearer ${cloudClient.token}`,
      "x-zelvo-device-id": cloudClient.deviceId,
      "x-zelvo-device-type": "mobile",
      "x-zelvo-offline-lease-id": "lease",
      "x-zelvo-offline-lease": "secret",
    });
    // A public request drops the token, device and lease headers together, although the client
    // still holds all of them.
    expect([...(sent[1]?.headers.keys() ?? [])]).toEqual(["accept", "content-type"]);
  });

  // The rows pin down how paths are matched: the method counts, a query string does not hide the
  // path, and `/api/economyclass` is not mistaken for `/api/economy`.
  it.each([
    ["POST", "/api/economy/purchase", false],
    ["GET", "/api/economy", true],
    ["PATCH", "/api/pets/7/state", true],
    ["POST", "/api/pets/7/evolution-attempts?again=1", false],
    ["POST", "/api/pets/7", true],
    ["DELETE", "/api/pets/7", false],
    ["POST", "/api/economyclass", true],
  ] as const)("on an offline phone: %s %s", async (method, path, isSent) => {
    const { fetch, sent } = fakeServer();
    const offline = { fetch, isOnline: () => false };
    // The undefined status shows that the client refused by itself, with no response involved. A
    // refusal because of a lease would carry 409.
    const rejection = expect.objectContaining({ code: "ONLINE_REQUIRED", status: undefined });
    const response = await testClient({ ...offline, userAgent: PHONE })
      .request(path, { method })
      .catch((error) => error);
    expect(response).toEqual(isSent ? {} : rejection);
    // The same request from a browser client goes out even when offline. A permitted row therefore
    // ends with two requests and a refused one with one.
    await testClient(offline).request(path, { method });
    expect(sent).toHaveLength(isSent ? 2 : 1);
  });

  const page = "<h1>Oops</h1>";
  // The rows cover a JSON error with its own text, two errors that fall back to a message chosen
  // by status, and successful statuses without a JSON object. `[1]` is valid JSON but still
  // rejected, because an answer must be an object. The `TypeError` of a failed connection arrives
  // unchanged.
  it.each([
    {
      response: Response.json({ error: "NO", code: "X", activePetId: 3 }, { status: 409 }),
      failure: { message: "NO", code: "X", status: 409, activePetId: 3, activePetRevision: null },
    },
    {
      response: Response.json({ code: "X" }, { status: 503 }),
      failure: { message: "The game server is updating. Try again in a moment.", code: "X", status: 503 },
    },
    {
      response: new Response(page, { status: 500 }),
      failure: { message: "Request failed: 500", code: null, status: 500, details: {} },
    },
    { response: new Response(""), failure: { code: "INVALID_JSON_RESPONSE", status: 200 } },
    {
      response: new Response(null, { status: 204 }),
      failure: { code: "INVALID_JSON_RESPONSE", status: 204 },
    },
    { response: Response.json([1]), failure: { code: "INVALID_JSON_RESPONSE" } },
    { response: new TypeError("Failed to fetch"), failure: { message: "Failed to fetch" } },
  ])("rejects with the error details: $failure", async ({ response, failure }) => {
    const { fetch } = fakeServer(() => response);
    await expect(testClient({ fetch }).request("/api/economy")).rejects.toMatchObject(failure);
  });

  it("times out if the response body stalls", async () => {
    // Answers at once, but with a body that never ends. A real `fetch` breaks off the body when
    // its signal aborts; this fake has to do so itself.
    const fetch: typeof globalThis.fetch = async (_, init) => {
      const body = new ReadableStream({
        start(controller) {
          init?.signal?.addEventListener("abort", () => controller.error(init.signal?.reason));
        },
      });
      return new Response(body);
    };
    // `fetch` has already resolved here, so the rejection proves that the timeout also covers
    // reading the body.
    await expect(testClient({ fetch }).getContentSnapshot({ timeoutMs: 5 })).rejects.toMatchObject({
      message: "Request timed out after 5 ms",
      code: "REQUEST_TIMEOUT",
      status: 0,
      path: "/api/content/snapshot",
    });
  });

  it("reports a valid release generation even from an error response", async () => {
    const generations = ["0", "-3", "1.5", "new", "12"];
    const seen: number[] = [];
    const { fetch } = fakeServer(() =>
      Response.json(
        {},
        { status: 500, headers: { "X-Zelvo-Release-Generation": generations.shift() ?? "" } },
      ),
    );
    const cloudClient = testClient({
      fetch,
      onReleaseGenerationObserved: (generation) => seen.push(generation),
    });
    // Six calls for five values: the last one gets an empty header, which `Number` reads as 0. Of
    // them all only 12 is a positive integer. Each response is a 500, so the callback must run
    // before the error is thrown.
    for (let count = 0; count < 6; count++) await cloudClient.heartbeat().catch(ok);
    expect(seen).toEqual([12]);
  });
});

describe("the gameplay contract", () => {
  // `others` is what a server would announce that lacks exactly one capability, the first.
  const [missing, ...others] = GAMEPLAY_CAPABILITIES;
  // Versions "2" and "1" both pass the version check, so the second row fails only for its
  // capability. The last row lacks both and reports the version, which shows that the version is
  // judged first.
  it.each([
    { version: "2", abilities: GAMEPLAY_CAPABILITIES, reason: null },
    { version: "1", abilities: others, reason: "gameplay-capabilities", missingCapabilities: [missing] },
    { version: "0", abilities: GAMEPLAY_CAPABILITIES, reason: "gameplay-api-version" },
    { version: "", abilities: [], reason: "gameplay-api-version" },
  ])("requires a compatible server: $reason", async ({ version, abilities, ...verdict }) => {
    // The list is joined with spaces around the commas, so names that were not trimmed would fail
    // to match.
    const headers = {
      "X-Zelvo-Gameplay-Api-Version": version,
      "X-Zelvo-Gameplay-Capabilities": abilities.join(" , "),
    };
    const { fetch } = fakeServer(() => Response.json({}, { status: verdict.reason ? 500 : 200, headers }));
    const snapshot = testClient({ fetch }).getContentSnapshot();
    if (!verdict.reason) return expect(await snapshot).toEqual({});
    // The error carries 503 although the fake server answered 500: the contract verdict replaces
    // the status of the response.
    const failure = { code: "SERVER_RUNTIME_INCOMPATIBLE", status: 503, details: verdict };
    await expect(snapshot).rejects.toMatchObject(failure);
  });

  // A plain 500 without the headers is put down to the game server itself. The gateway statuses go
  // through ordinary error handling, where an HTML body leaves `code` null.
  it.each([
    [500, "SERVER_RUNTIME_INCOMPATIBLE"],
    [502, null],
    [503, null],
    [504, null],
    [522, null],
  ])("takes a %d without the headers for code %s, because a proxy may have sent it", async (status, code) => {
    const { fetch } = fakeServer(() => new Response("<h1>Bad gateway</h1>", { status }));
    await expect(testClient({ fetch }).getContentSnapshot()).rejects.toMatchObject({ code });
  });
});

describe("endpoints", () => {
  it("use the expected method, path and body", async () => {
    const { fetch, sent } = fakeServer();
    const cloudClient = testClient({ fetch });
    await cloudClient.getActivePet({ observe: true, catchUp: true });
    await cloudClient.getActivePet();
    await cloudClient.getTamerProfile("  Ann Lee/x ");
    await cloudClient.useItem("battery", undefined, { stateRevision: 3 });
    await cloudClient.startQuestBattle({ petId: 1, adventureId: "a", areaIndex: 1, encounterIndex: 0 });
    await cloudClient.recordGameAccess("s_1");
    await cloudClient.savePetState(7, { hunger: 1 }, { evolutionAttemptId: "a1" });
    // Shows what happens to the arguments: `catchUp` comes before `observe` whatever order they
    // were given in, the tamer name is trimmed and then encoded, and the undefined second argument
    // of `useItem` leaves no key in the body. A request without a body is recorded as an empty
    // object.
    expect(sent.map(({ method, path, body }) => [method, path, body])).toEqual([
      ["GET", "/api/pets/active?catchUp=1&observe=1", {}],
      ["GET", "/api/pets/active", {}],
      ["GET", "/api/tamers/Ann%20Lee%2Fx", {}],
      ["POST", "/api/economy/items/use", { sku: "battery", stateRevision: 3 }],
      ["POST", "/api/quest/battles", { petId: 1, adventureId: "a", areaIndex: 1, encounterIndex: 0 }],
      ["POST", "/api/game-access", { sessionId: "s_1" }],
      ["PATCH", "/api/pets/7/state", { state: { hunger: 1 }, evolutionAttemptId: "a1" }],
    ]);
    // The fifth request is the quest battle, called without a key. The header is then sent empty;
    // a missing header would read as null.
    expect(sent[4]?.headers.get("Idempotency-Key")).toBe("");
  });

  it("keep the active pet id in sync with the account", async () => {
    const { fetch } = fakeServer(({ path }) =>
      path.endsWith("/activate")
        ? { id: 12, activePetId: 12, activePetRevision: 2 }
        : { deleted: { isActive: false } },
    );
    const cloudClient = testClient({ fetch });
    await cloudClient.activatePet(12);
    expect([cloudClient.activePetId, cloudClient.activePetRevision]).toEqual(["12", 2]);
    // Pet 12 is active, so storing pet 7 must leave the stored id alone. Only deleting 12 itself
    // clears it below.
    await cloudClient.storePet(7);
    expect(cloudClient.activePetId).toBe("12");
    // The caller gets the content of `deleted`, not the whole answer.
    expect(await cloudClient.deletePet(12)).toEqual({ isActive: false });
    expect(cloudClient.activePetId).toBeNull();
  });

  it("store the token on sign-in and clear the session on sign-out", async () => {
    const { fetch } = fakeServer(() => ({ token: "t" }));
    // Storage starts empty, so the token found below can only come from `register`.
    const cloudClient = testClient({ storage: memoryStorage(), fetch });
    await cloudClient.register("me", "me@example.org", "password");
    cloudClient.setActivePetId(4);
    expect([cloudClient.token, cloudClient.activePetId]).toEqual(["t", "4"]);
    cloudClient.logout();
    expect([cloudClient.token, cloudClient.activePetId]).toEqual([null, null]);
  });
});

describe("a battle's idempotency key", () => {
  const battles = (cloudClient: ReturnType<typeof testClient>) =>
    cloudClient.createChallenge(5, "form").catch(ok);

  it("is reused until the request settles, so a retry starts no second battle", async () => {
    // A lost connection leaves open whether the battle was started, so its key is kept for the
    // retry. A success or a conflict settles the matter and the next call gets a new key. The four
    // requests thus carry A, A, B and C, three different keys.
    const replies = [
      new TypeError("lost"),
      {},
      Response.json({ code: "IDEMPOTENCY_CONFLICT" }, { status: 409 }),
      {},
    ];
    const { fetch, sent } = fakeServer(() => replies.shift() ?? {});
    const storage = memoryStorage({ quenor_token: tokenFor(9) });
    // Each round uses a new client on the same storage, so a key can be reused only if it was
    // stored.
    for (let reload = 0; reload < 4; reload++) await battles(testClient({ fetch, storage }));
    const [lost, again, rejected, fresh] = sent.map(({ headers }) => headers.get("Idempotency-Key"));
    expect(lost).toMatch(/^battle:challenge:5:/);
    expect(again).toBe(lost);
    expect(new Set([lost, rejected, fresh]).size).toBe(3);
  });

  it("is stored per user, operation, target and form; an invalid key is replaced and another tab's is kept", async () => {
    // The parts are user, operation, target and form. There is no token in this storage, so the
    // user reads "anonymous", and without a form the last part is "base".
    const name = "zelvo_battle_request:anonymous:invite:9:base";
    const storage = memoryStorage({ [name]: "abc" });
    const { fetch, sent } = fakeServer(() => {
      // This runs while the request is under way: the invalid "abc" has already been replaced by
      // then. The next line puts another page's key in its place, which the finished request must
      // not remove, as it is not its own.
      expect(storage.get(name)).toMatch(/^battle:invite:9:/);
      storage.set(name, "battle:of another page");
      return {};
    });
    await testClient({ storage, fetch }).createBattleInvitation(9);
    expect(sent[0]?.headers.get("X-Battle-Protocol")).toBe("2");
    expect(storage.get(name)).toBe("battle:of another page");
  });
});

describe("the invitation feed", () => {
  it("requests changes since the cursor and ETag", async () => {
    const { fetch, sent } = fakeServer(({ headers }) =>
      headers.has("If-None-Match")
        ? new Response(null, { status: 304 })
        : Response.json({ nextCursor: "8" }, { headers: { ETag: '"a"' } }),
    );
    const cloudClient = testClient({ fetch });
    expect(await cloudClient.listBattleInvitationChanges({ limit: 500 })).toEqual({
      nextCursor: "8",
      etag: '"a"',
    });
    const unchanged = await cloudClient.listBattleInvitationChanges({ cursor: "8", etag: '"a"', limit: 0 });
    // A 304 has no body and is not an `ok` status, so it needs an answer of its own instead of
    // ending as an error. The fake reply has no ETag; the one here is the one that was sent.
    expect(unchanged).toEqual({ status: 304, notModified: true, etag: '"a"' });
    // A limit of 500 is lowered to 50, and 0 becomes 25.
    expect(sent.map(({ path }) => path)).toEqual([
      "/api/battle/invitations/changes?limit=50",
      "/api/battle/invitations/changes?cursor=8&limit=25",
    ]);
  });

  // The header holds either seconds or an HTTP date. "1.2" gives 1200 ms; the date lies five
  // seconds after the epoch and gives 5000, as the test clock stands at 0. Text that is neither,
  // or none at all, leaves the delay undefined, so it cannot be taken for "retry at once".
  it.each([
    ["1.2", 1200],
    ["Thu, 01 Jan 1970 00:00:05 GMT", 5000],
    ["soon", undefined],
    ["", undefined],
  ])("parses Retry-After: %s", async (header, retryAfterMs) => {
    const busy = Response.json({ code: "BUSY" }, { status: 429, headers: { "Retry-After": header } });
    const cloudClient = testClient({ fetch: fakeServer(() => busy).fetch });
    await expect(cloudClient.listBattleInvitationChanges()).rejects.toMatchObject({
      code: "BUSY",
      retryAfterMs,
    });
  });
});
