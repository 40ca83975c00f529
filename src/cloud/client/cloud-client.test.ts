import { describe, expect, it } from "vitest";
import { GAMEPLAY_CAPABILITIES } from "../../data/gameplay-contract";
import { fakeServer, memoryStorage, PHONE, testClient, tokenFor } from "../testing";

const ok = () => ({});

describe("who plays on which device", () => {
  it.each([
    ["the account of the token", tokenFor("ünï>?~"), "ünï>?~"],
    ["none in a token without one", tokenFor(undefined), null],
    ["none in a damaged token", "a.%%%.c", null],
  ])("reads %s", (_, token, userId) => {
    const client = testClient({ storage: memoryStorage({ quenor_token: token }) });
    expect([client.userId, client.isAuthenticated()]).toEqual([userId, true]);
  });

  it("keeps one device id for the page, also while the storage refuses it", () => {
    const storage = memoryStorage();
    storage.set = () => false;
    const client = testClient({ storage });
    expect(client.deviceId).toMatch(/^zelvo-.{36}$/);
    expect(client.deviceId).toBe(client.deviceId);
  });

  it("takes the shell's device id over the stored one, unless the shell fails", () => {
    const storage = memoryStorage({ quenor_device_id: "old" });
    const failing = () => {
      throw new Error("no bridge");
    };
    expect(testClient({ storage, getNativeDeviceId: failing }).deviceId).toBe("old");
    expect(testClient({ storage, getNativeDeviceId: (known) => `shell-${known}` }).deviceId).toBe(
      "shell-old",
    );
    expect(storage.get("quenor_device_id")).toBe("shell-old");
  });

  it("never goes back to an older choice of the account, until it signs out", () => {
    const client = testClient();
    client.rememberActivePetSelection({ activePetId: 7, activePetRevision: 5 });
    client.rememberActivePetSelection({ activePetId: 3, activePetRevision: 4 });
    expect([client.accountActivePetId, client.activePetRevision]).toEqual([7, 5]);
    client.logout();
    client.rememberActivePetSelection({ activePetId: 1, activePetRevision: 1 });
    expect([client.accountActivePetId, client.activePetRevision]).toEqual([1, 1]);
  });
});

describe("a request", () => {
  it("names player and device, but not where it is open to all", async () => {
    const { fetch, sent } = fakeServer();
    const client = testClient({ fetch, userAgent: PHONE });
    client.setOfflineLeaseCredentials({ id: "lease", token: "secret" });
    await client.spendEnergy(2);
    await client.login("me", "password");
    expect(Object.fromEntries(sent[0]?.headers ?? [])).toEqual({
      accept: "application/json",
      "content-type": "application/json",
      authorization: `Bearer ${client.token}`,
      "x-zelvo-device-id": client.deviceId,
      "x-zelvo-device-type": "mobile",
      "x-zelvo-offline-lease-id": "lease",
      "x-zelvo-offline-lease": "secret",
    });
    expect([...(sent[1]?.headers.keys() ?? [])]).toEqual(["accept", "content-type"]);
  });

  it.each([
    ["POST", "/api/economy/purchase", false],
    ["GET", "/api/economy", true],
    ["PATCH", "/api/pets/7/state", true],
    ["POST", "/api/pets/7/evolution-attempts?again=1", false],
    ["POST", "/api/pets/7", true],
    ["DELETE", "/api/pets/7", false],
    ["POST", "/api/economyclass", true],
  ] as const)("on a phone without connection: %s %s", async (method, path, isSent) => {
    const { fetch, sent } = fakeServer();
    const offline = { fetch, isOnline: () => false };
    const refusal = expect.objectContaining({ code: "ONLINE_REQUIRED", status: undefined });
    const answer = await testClient({ ...offline, userAgent: PHONE })
      .request(path, { method })
      .catch((error) => error);
    expect(answer).toEqual(isSent ? {} : refusal);
    await testClient(offline).request(path, { method });
    expect(sent).toHaveLength(isSent ? 2 : 1);
  });

  const page = "<h1>Oops</h1>";
  it.each([
    {
      answer: Response.json({ error: "NO", code: "X", activePetId: 3 }, { status: 409 }),
      failure: { message: "NO", code: "X", status: 409, activePetId: 3, activePetRevision: null },
    },
    {
      answer: Response.json({ code: "X" }, { status: 503 }),
      failure: { message: "The game server is updating. Try again in a moment.", code: "X", status: 503 },
    },
    {
      answer: new Response(page, { status: 500 }),
      failure: { message: "Request failed: 500", code: null, status: 500, details: {} },
    },
    { answer: new Response(""), failure: { code: "INVALID_JSON_RESPONSE", status: 200 } },
    { answer: new Response(null, { status: 204 }), failure: { code: "INVALID_JSON_RESPONSE", status: 204 } },
    { answer: Response.json([1]), failure: { code: "INVALID_JSON_RESPONSE" } },
    { answer: new TypeError("Failed to fetch"), failure: { message: "Failed to fetch" } },
  ])("fails with what the caller needs: $failure", async ({ answer, failure }) => {
    const { fetch } = fakeServer(() => answer);
    await expect(testClient({ fetch }).request("/api/economy")).rejects.toMatchObject(failure);
  });

  it("is given up when the answer or the rest of it does not come in time", async () => {
    const fetch: typeof globalThis.fetch = async (_, init) => {
      const body = new ReadableStream({
        start(controller) {
          init?.signal?.addEventListener("abort", () => controller.error(init.signal?.reason));
        },
      });
      return new Response(body);
    };
    await expect(testClient({ fetch }).getContentSnapshot({ timeoutMs: 5 })).rejects.toMatchObject({
      message: "Request timed out after 5 ms",
      code: "REQUEST_TIMEOUT",
      status: 0,
      path: "/api/content/snapshot",
    });
  });

  it("tells of a newer release, whatever else the answer says", async () => {
    const generations = ["0", "-3", "1.5", "new", "12"];
    const seen: number[] = [];
    const { fetch } = fakeServer(() =>
      Response.json(
        {},
        { status: 500, headers: { "X-Zelvo-Release-Generation": generations.shift() ?? "" } },
      ),
    );
    const client = testClient({ fetch, onReleaseGeneration: (generation) => seen.push(generation) });
    for (let count = 0; count < 6; count++) await client.heartbeat().catch(ok);
    expect(seen).toEqual([12]);
  });
});

describe("the start", () => {
  const [missing, ...others] = GAMEPLAY_CAPABILITIES;
  it.each([
    { version: "2", abilities: GAMEPLAY_CAPABILITIES, reason: null },
    { version: "1", abilities: others, reason: "gameplay-capabilities", missingCapabilities: [missing] },
    { version: "0", abilities: GAMEPLAY_CAPABILITIES, reason: "gameplay-api-version" },
    { version: "", abilities: [], reason: "gameplay-api-version" },
  ])("needs a server that can do what the page does: $reason", async ({ version, abilities, ...verdict }) => {
    const headers = {
      "X-Zelvo-Gameplay-Api-Version": version,
      "X-Zelvo-Gameplay-Capabilities": abilities.join(" , "),
    };
    const { fetch } = fakeServer(() => Response.json({}, { status: verdict.reason ? 500 : 200, headers }));
    const snapshot = testClient({ fetch }).getContentSnapshot();
    if (!verdict.reason) return expect(await snapshot).toEqual({});
    const failure = { code: "SERVER_RUNTIME_INCOMPATIBLE", status: 503, details: verdict };
    await expect(snapshot).rejects.toMatchObject(failure);
  });
});

describe("the requests", () => {
  it("go where the server expects them", async () => {
    const { fetch, sent } = fakeServer();
    const client = testClient({ fetch });
    await client.getActivePet({ observe: true, catchUp: true });
    await client.getActivePet();
    await client.getTamerProfile("  Ann Lee/x ");
    await client.useItem("battery", undefined, { stateRevision: 3 });
    await client.startQuestBattle({ petId: 1, adventureId: "a", areaIndex: 1, encounterIndex: 0 });
    await client.recordGameAccess("s_1");
    await client.savePetState(7, { hunger: 1 }, { evolutionAttemptId: "a1" });
    expect(sent.map(({ method, path, body }) => [method, path, body])).toEqual([
      ["GET", "/api/pets/active?catchUp=1&observe=1", {}],
      ["GET", "/api/pets/active", {}],
      ["GET", "/api/tamers/Ann%20Lee%2Fx", {}],
      ["POST", "/api/economy/items/use", { sku: "battery", stateRevision: 3 }],
      ["POST", "/api/quest/battles", { petId: 1, adventureId: "a", areaIndex: 1, encounterIndex: 0 }],
      ["POST", "/api/game-access", { sessionId: "s_1" }],
      ["PATCH", "/api/pets/7/state", { state: { hunger: 1 }, evolutionAttemptId: "a1" }],
    ]);
    expect(sent[4]?.headers.get("Idempotency-Key")).toBe("");
  });

  it("keep the active creature in step with the account", async () => {
    const { fetch } = fakeServer(({ path }) =>
      path.endsWith("/activate")
        ? { id: 12, activePetId: 12, activePetRevision: 2 }
        : { deleted: { isActive: false } },
    );
    const client = testClient({ fetch });
    await client.activatePet(12);
    expect([client.activePetId, client.accountActivePetId]).toEqual(["12", 12]);
    await client.storePet(7);
    expect(client.activePetId).toBe("12");
    expect(await client.deletePet(12)).toEqual({ isActive: false });
    expect(client.activePetId).toBeNull();
  });

  it("keep the token that a sign-in brings, and nothing of the account after signing out", async () => {
    const { fetch } = fakeServer(() => ({ token: "t" }));
    const client = testClient({ storage: memoryStorage(), fetch });
    await client.register("me", "me@example.org", "password");
    client.setActivePetId(4);
    expect([client.token, client.activePetId]).toEqual(["t", "4"]);
    client.logout();
    expect([client.token, client.activePetId]).toEqual([null, null]);
  });
});

describe("the key of a battle that is asked for", () => {
  const battles = (client: ReturnType<typeof testClient>) => client.createChallenge(5, "form").catch(ok);

  it("stays until the battle is settled, so that a second try starts no second battle", async () => {
    const replies = [
      new TypeError("lost"),
      {},
      Response.json({ code: "IDEMPOTENCY_CONFLICT" }, { status: 409 }),
      {},
    ];
    const { fetch, sent } = fakeServer(() => replies.shift() ?? {});
    const storage = memoryStorage({ quenor_token: tokenFor(9) });
    for (let reload = 0; reload < 4; reload++) await battles(testClient({ fetch, storage }));
    const [lost, again, refused, fresh] = sent.map(({ headers }) => headers.get("Idempotency-Key"));
    expect(lost).toMatch(/^battle:challenge:5:/);
    expect(again).toBe(lost);
    expect(new Set([lost, refused, fresh]).size).toBe(3);
  });

  it("is stored by player, kind, aim and form; a damaged one is replaced and another page's is left", async () => {
    const name = "zelvo_battle_request:anonymous:invite:9:base";
    const storage = memoryStorage({ [name]: "abc" });
    const { fetch, sent } = fakeServer(() => {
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
  it("asks for what has changed since", async () => {
    const { fetch, sent } = fakeServer(({ headers }) =>
      headers.has("If-None-Match")
        ? new Response(null, { status: 304 })
        : Response.json({ nextCursor: "8" }, { headers: { ETag: '"a"' } }),
    );
    const client = testClient({ fetch });
    expect(await client.listBattleInvitationChanges({ limit: 500 })).toEqual({
      nextCursor: "8",
      etag: '"a"',
    });
    const unchanged = await client.listBattleInvitationChanges({ cursor: "8", etag: '"a"', limit: 0 });
    expect(unchanged).toEqual({ status: 304, notModified: true, etag: '"a"' });
    expect(sent.map(({ path }) => path)).toEqual([
      "/api/battle/invitations/changes?limit=50",
      "/api/battle/invitations/changes?cursor=8&limit=25",
    ]);
  });

  it.each([
    ["1.2", 1200],
    ["Thu, 01 Jan 1970 00:00:05 GMT", 5000],
    ["soon", undefined],
    ["", undefined],
  ])("hears how long to wait: %s", async (header, retryAfterMs) => {
    const busy = Response.json({ code: "BUSY" }, { status: 429, headers: { "Retry-After": header } });
    const client = testClient({ fetch: fakeServer(() => busy).fetch });
    await expect(client.listBattleInvitationChanges()).rejects.toMatchObject({ code: "BUSY", retryAfterMs });
  });
});
