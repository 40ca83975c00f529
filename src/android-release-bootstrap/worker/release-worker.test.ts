import { rmSync } from "node:fs";
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { sha256 } from "../../../server/releases/build-contents";
import { replaceJson } from "../../../server/releases/release-folder";
import { IMAGE, testKeyFile, testSite } from "../../../server/releases/testing";
import type { ReleaseMessage, WorkerMessage } from "../format/messages";
import { createStablePointer } from "../format/pointer";
import { RELEASE_CACHE_MANIFEST_KEY, releaseCacheName, releaseRuntimeCacheName } from "./cache-names";
import { createReleaseWorker } from "./release-worker";

const ORIGIN = "https://game.test";
const SHELL = "Chrome/130.0 ZelvoAndroid/20 ZelvoWidget/1 ZelvoCaps/widget-state-v1";
const ON_PROBATION = 99.99;
const HOUR_SECONDS = 3600;

const keyFile = testKeyFile();

function memoryCaches() {
  const stores = new Map<string, Map<string, { body: ArrayBuffer; init: ResponseInit }>>();
  const faults = { quotaErrors: 0 };
  const caches = {
    keys: async () => [...stores.keys()],
    has: async (name: string) => stores.has(name),
    delete: async (name: string) => stores.delete(name),
    async match(url: string, { cacheName }: { cacheName: string }) {
      const entry = stores.get(cacheName)?.get(url);
      return entry && new Response(entry.body, entry.init);
    },
    async open(name: string) {
      const store = stores.get(name) ?? new Map();
      stores.set(name, store);
      return {
        keys: async () => [...store.keys()],
        delete: async (url: string) => store.delete(url),
        async put(url: string, response: Response) {
          if (faults.quotaErrors-- > 0) throw new Error("Quota exceeded");
          store.set(url, { body: await response.arrayBuffer(), init: { headers: response.headers } });
        },
      };
    },
  };
  return { caches: caches as unknown as CacheStorage, faults };
}

/** The real worker against the real publisher and routes. Windows are named by their ids. */
async function setup(userAgent = "Browser") {
  const site = testSite(keyFile);
  const first = await site.publish("one");
  const { caches, faults } = memoryCaches();
  const network = { requests: [] as string[], fails: (_url: string) => false };
  const windows = new Map<string, WorkerMessage[]>();
  let now = 1_000_000_000_000;
  const start = (publicKeys = site.folder.publicKeys()) =>
    createReleaseWorker({
      scope: `${ORIGIN}/`,
      publicKeys,
      userAgent,
      caches,
      async fetch(request) {
        const url = typeof request === "string" ? request : request.url;
        if (network.fails(url)) throw new TypeError("offline");
        network.requests.push(url);
        return site.app.request(url);
      },
      windows: async () =>
        [...windows].map(([id, inbox]) => ({ id, postMessage: (sent) => inbox.push(sent) })),
      now: () => now,
      logger: { warn() {}, error() {} },
    });
  let worker = start();
  const send = (message: ReleaseMessage, id = "") => worker.reply(message, id)!;

  async function open(id: string, path = "/", referrer = "") {
    const request = { url: ORIGIN + path, method: "GET", mode: "navigate", referrer } as Request;
    const response = await worker.respond({ request, clientId: "", resultingClientId: id })!;
    windows.set(id, []);
    const html = await response.text();
    const tag = (name: string) => new RegExp(`"zelvo-${name}" content="(\\w+)"`).exec(html)?.[1] ?? "";
    const [releaseId, attemptId] = [tag("release"), tag("release-attempt") || "0".repeat(32)];
    return {
      response,
      html,
      releaseId,
      role: tag("release-role"),
      commit: async () => (await send({ type: "ZELVO_RELEASE_COMMIT", releaseId, attemptId }, id)).status,
      reject: async () => (await send({ type: "ZELVO_RELEASE_REJECT", releaseId, attemptId }, id)).status,
      /** The body, or the reason why the window must reload. */
      async load(path: string) {
        const asset = await worker.respond({
          request: new Request(ORIGIN + path),
          clientId: id,
          resultingClientId: "",
        })!;
        const told = windows.get(id)?.at(-1);
        return asset.status === 409 && told && "reason" in told ? told.reason : asset.text();
      },
    };
  }

  const check = () => send({ type: "ZELVO_RELEASE_CHECK", cohortSeed: "seed-1" });
  return {
    site,
    first,
    caches,
    faults,
    network,
    windows,
    open,
    send,
    check,
    state: async () => (await send({ type: "ZELVO_RELEASE_STATUS" })).state,
    pass(seconds: number) {
      now += seconds * 1000;
    },
    restart(publicKeys?: Record<string, string>) {
      worker = start(publicKeys);
      return worker;
    },
    /** Installs the first release, then stages a second. */
    async withCandidate() {
      const old = await open("old");
      const second = await site.publish("two", ON_PROBATION);
      expect((await check()).status).toBe("staged");
      return { old, second };
    },
  };
}

describe("downloading", () => {
  it("resumes after a failure, shares one download and survives a full quota", async () => {
    const { first, network, faults, check, open } = await setup();
    network.fails = (url) => url.endsWith("release-boot.js");
    expect(await check()).toEqual({ ok: false, status: "release-operation-failed", reason: "offline" });
    Object.assign(network, { fails: () => false, requests: [] });
    faults.quotaErrors = 1;
    const [, window] = await Promise.all([check(), open("a")]);
    expect(window).toMatchObject({ releaseId: first, role: "active" });
    const files = network.requests.map((url) => url.split("/").at(-1));
    expect(files.filter((name) => name !== "stable" && name !== "zelvo-release.json")).toEqual([
      "release-boot.js",
      "entrypoint.bin",
    ]);
  });

  it("takes the next release although the server has a new release folder", async () => {
    const { site, open } = await setup();
    const second = await site.publish("two");
    expect((await open("a")).releaseId).toBe(second);
    rmSync(site.folder.root, { recursive: true });
    vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + HOUR_SECONDS * 1000 });
    onTestFinished(() => void vi.useRealTimers());
    const third = await site.publish("three");
    expect((await open("b")).releaseId).toBe(third);
  });

  it("takes nothing outside the rollout, from an older or false pointer, or for another shell", async () => {
    const { site, first, check, open, state } = await setup();
    const second = await site.publish("two");
    await open("a");
    await site.publish("three", 0);
    expect((await check()).status).toBe("rollout-excluded");
    expect((await open("b")).releaseId).toBe(second);
    replaceJson(site.folder.pointerFile, createStablePointer(first, 1));
    await check();
    expect((await open("c")).releaseId).toBe(second);
    expect(await state()).toMatchObject({ candidateReleaseId: "", activeReleaseId: second });
    const manifest = (releaseId: string) => `releases/web/${releaseId}/zelvo-release.json`;
    const fourth = await site.publish("four");
    site.write(manifest(fourth), site.read(manifest(second)));
    expect((await check()).reason).toBe("Stable release pointer did not match the signed manifest");
    const oldShell = await setup("Chrome/130.0 ZelvoAndroid/3");
    expect((await oldShell.check()).reason).toBe(
      "Release is incompatible with this Android shell: shell-version",
    );
  });
});

describe("probation", () => {
  it("runs in one window at a time, and only the current attempt decides", async () => {
    const { first, open, pass, withCandidate, state, restart } = await setup();
    const { second } = await withCandidate();
    const reloaded = await open("a");
    const overtaken = await open("a");
    expect(await open("b")).toMatchObject({ releaseId: first, role: "active" });
    expect(await reloaded.commit()).toBe("attempt-not-current");
    pass(121);
    const current = await open("c");
    restart();
    expect(await overtaken.reject()).toBe("client-not-bound-to-release");
    expect(await current.commit()).toBe("committed");
    expect(await state()).toMatchObject({ activeReleaseId: second, previousReleaseId: first });
  });

  it("waits for a connection, unless there is no other release", async () => {
    const { first, network, open, withCandidate } = await setup();
    const { second } = await withCandidate();
    network.fails = () => true;
    expect(await open("a")).toMatchObject({ releaseId: first, role: "active" });
    network.fails = () => false;
    expect(await open("b")).toMatchObject({ releaseId: second, role: "candidate" });

    const fresh = await setup();
    await fresh.check();
    fresh.network.fails = () => true;
    expect((await fresh.open("a")).role).toBe("candidate");
  });

  it("quarantines a rejected release for a day", async () => {
    const { open, pass, withCandidate, check } = await setup();
    await withCandidate();
    expect(await (await open("a")).reject()).toBe("rejected");
    pass(23 * HOUR_SECONDS);
    expect((await check()).status).toBe("rejected");
    pass(2 * HOUR_SECONDS);
    expect((await check()).status).toBe("staged");
  });

  it.each([
    [90, "rolled-back-active"],
    [121, "not-rollbackable"],
  ])("a rejection %i seconds after the commit is %s", async (seconds, status) => {
    const { open, pass, withCandidate } = await setup();
    await withCandidate();
    const window = await open("a");
    await window.commit();
    pass(seconds);
    expect(await window.reject()).toBe(status);
  });

  it.each([
    ["", "candidate"],
    ["https://evil.test/", "candidate"],
    [`${ORIGIN}/`, "active"],
  ])("a rollback link from '%s' starts the %s release", async (referrer, role) => {
    const { open, withCandidate } = await setup();
    const { second } = await withCandidate();
    expect((await open("a", `/?zelvoRollback=${second}`, referrer)).role).toBe(role);
  });
});

describe("the entry page", () => {
  it("carries a fresh nonce on every script, and a policy that names it", async () => {
    const { open } = await setup();
    const [a, b] = [await open("a"), await open("b", "/index.html?x")];
    const nonce = /'nonce-(\w{36})'/.exec(a.response.headers.get("Content-Security-Policy") ?? "")?.[1];
    expect(a.html.split(`<script nonce="${nonce}" `)).toHaveLength(3);
    expect([b.role, b.html.includes(`${nonce}`)]).toEqual(["active", false]);
  });

  it.each([
    ["Browser", 200],
    [SHELL, 409],
  ])("is not served once forged along with its unsigned digest (%s)", async (userAgent, status) => {
    const { first, caches, network, open } = await setup(userAgent);
    await open("a");
    const cacheName = releaseCacheName(first);
    const [entryUrl, manifestUrl] = [`${ORIGIN}/`, `${ORIGIN}/${RELEASE_CACHE_MANIFEST_KEY}`];
    const entry = (await caches.match(entryUrl, { cacheName }))!;
    const manifest = await (await caches.match(manifestUrl, { cacheName }))!.json();
    const forged = `${await entry.text()}<script>forged</script>`;
    const cache = await caches.open(cacheName);
    await cache.put(entryUrl, new Response(forged, { headers: entry.headers }));
    await cache.put(manifestUrl, Response.json({ ...manifest, cachedEntrypointBodySha256: sha256(forged) }));
    network.fails = (url) => url.includes("/api/");
    const { response, html } = await open("b");
    expect([response.status, html.includes("forged")]).toEqual([status, false]);
    network.fails = () => false;
    expect((await open("c")).releaseId).toBe(first);
  });

  it.each([
    ["Browser", ""],
    [SHELL, "active"],
  ])("after the server withdraws its release (%s)", async (userAgent, role) => {
    const { site, open } = await setup(userAgent);
    await open("a");
    rmSync(site.folder.pointerFile);
    expect((await open("b")).role).toBe(role);
  });
});

describe("files", () => {
  it("come from the window's own release, verified", async () => {
    const { site, first, caches, withCandidate, open, windows } = await setup();
    const { old } = await withCandidate();
    expect(await old.load("/assets/font.ttf")).toBe("letters");
    expect(await old.load("/assets/main-two.js")).toBe("unverified-release-asset");
    site.write("page/images/fair.png", "banner");
    expect(await old.load("/images/fair.png")).toBe("banner");
    const runtime = await caches.open(releaseRuntimeCacheName(first));
    await runtime.put(`${ORIGIN}/assets/font.ttf`, new Response("LETTERS"));
    expect(await old.load("/assets/font.ttf")).toBe("letters");
    site.write(`releases/web/${first}${IMAGE.path}`, "pixelz");
    expect(await old.load(IMAGE.path)).toBe("runtime-asset-integrity");

    for (const name of ["three", "four"]) {
      await site.publish(name);
      await open(name);
    }
    expect([await old.load("/assets/main-one.js"), await old.load(IMAGE.path)]).toEqual([
      "one",
      "runtime-asset-missing",
    ]);
    windows.delete("old");
    await site.publish("five");
    await open("five");
    expect(await caches.has(releaseCacheName(first))).toBe(false);
  });

  it("are taken over from the previous release only if they match the new one's digest", async () => {
    const { site, first, caches, network, open } = await setup();
    await (await open("a")).load(IMAGE.path);
    const runtime = await caches.open(releaseRuntimeCacheName(first));
    await runtime.put(`${ORIGIN}/assets/font.ttf`, new Response("LETTERS"));
    await site.publish("two");
    const updated = await open("b");
    expect(await updated.load("/assets/font.ttf")).toBe("letters");
    network.fails = () => true;
    expect(await updated.load(IMAGE.path)).toBe(IMAGE.text);
  });

  it("outside a release are fresh while there is a network, and cached when there is none", async () => {
    const { site, network, open } = await setup();
    rmSync(site.folder.pointerFile);
    const window = await open("a");
    await window.load("/assets/font.ttf");
    site.write("page/assets/font.ttf", "edited");
    expect(await window.load("/assets/font.ttf")).toBe("edited");
    network.fails = () => true;
    expect((await open("b")).html).toContain("main-one.js");
    await expect.poll(() => window.load("/assets/font.ttf")).toBe("edited");
  });

  it.each([
    [
      [IMAGE.path, `${IMAGE.path}?v=${sha256(IMAGE.text)}`],
      { status: "prefetched", files: 1, totalBytes: 6 },
    ],
    [[`${IMAGE.path}?v=1`], { status: "unverified-asset-url" }],
    [["/assets/unknown.png"], { status: "unverified-asset-url" }],
    [Array(129).fill(IMAGE.path), { status: "invalid-asset-pack" }],
  ])("can be prefetched (%#)", async (urls, reply) => {
    const { open, send } = await setup();
    await open("a");
    expect(await send({ type: "ZELVO_RELEASE_PREFETCH", urls }, "a")).toMatchObject(reply);
  });
});

it("a new worker refuses a damaged active release, but forgets one of a key that it lacks", async () => {
  const { first, caches, open, restart, state } = await setup();
  await open("a");
  await (await caches.open(releaseCacheName(first))).delete(`${ORIGIN}/release-boot.js`);
  await expect(restart().install()).rejects.toThrow("Stored active release is incomplete");
  await restart({}).install();
  expect((await state())?.activeReleaseId).toBe("");
});
