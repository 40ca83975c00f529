/*
 * Publishes tiny builds to temporary folders and checks the outcome through the routes, over HTTP
 * and on disk. The tests share one signing key, but each makes its own site, so their releases
 * never mix.
 */
import { readFileSync, rmSync, statSync } from "node:fs";
import { join } from "node:path";
import { expect, it, onTestFinished, vi } from "vitest";
import { sha256 } from "./build-contents";
import { useRelease } from "./publish";
import { readJson } from "./release-folder";
import { testKeyFile, testSite } from "./testing";

const keyFile = testKeyFile();

const POINTER = "/api/web-releases/stable";

it("offers a release only while it matches the build", async () => {
  // With `isOperatorFolder` at its default of true, the offer would skip the comparison with the
  // current build.
  const site = testSite(keyFile, { isOperatorFolder: false });
  async function offered() {
    const { status, headers } = await site.app.request(POINTER);
    return [status, headers.get("X-Zelvo-Release-Generation")];
  }
  expect(await offered()).toEqual([404, null]);
  await site.publish("one");
  expect(await offered()).toEqual([200, String(site.folder.readPointer()?.generation)]);
  // Builds without publishing. The replaced `index.html` changes the stamp of the cached offer, so
  // the pointer is read again and the two builds are compared.
  site.build("edited");
  expect(await offered()).toEqual([404, null]);
  expect(site.releases.offer().notice).toContain("another build");
});

it("raises the generation with every release, even if the clock is set back or the folder is new", async () => {
  // Only `Date` is faked, so real timers keep running for the asynchronous work.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.parse("2026-06-01") });
  onTestFinished(() => void vi.useRealTimers());
  const site = testSite(keyFile);
  const generations: (number | undefined)[] = [];
  async function publish(): Promise<void> {
    await site.publish("one");
    generations.push(site.folder.readPointer()?.generation);
  }
  await publish();
  // The clock now gives a lower number than the last generation, so the previous one plus 1 wins:
  // 1780272001.
  vi.setSystemTime(Date.parse("2026-05-01"));
  await publish();
  // This removes the pointer too. The generation then comes from the clock alone, and one day
  // after the first release that is 1780272000 + 86400 = 1780358400.
  rmSync(site.folder.root, { recursive: true });
  vi.setSystemTime(Date.parse("2026-06-02"));
  await publish();
  expect(generations).toEqual([1780272000, 1780272001, 1780358400]);
});

it("returns to an earlier release, unless its files are damaged", async () => {
  const site = testSite(keyFile);
  const [one, two] = [await site.publish("one"), await site.publish("two")];
  const { generation } = await useRelease(site.folder.root, one);
  // Release one is stable by now, so the refusals below must leave the pointer as it is.
  site.write(`releases/web/${two}/assets/font.ttf`, "damaged");
  await expect(useRelease(site.folder.root, two)).rejects.toThrow("font.ttf does not match");
  // Seen from `releases/web`, this path leads to the site's root, which exists. Only the check of
  // the id's form can refuse it.
  await expect(useRelease(site.folder.root, "../..")).rejects.toThrow("There is no release");
  expect(await (await site.app.request(POINTER)).json()).toMatchObject({ releaseId: one, generation });
});

it("serves a release's own files and nothing else, and keeps the key private", async () => {
  const site = testSite(keyFile);
  const base = `/releases/web/${await site.publish("one")}`;
  const image = await site.app.request(`${base}/assets/pet%20one.png`);
  expect([await image.text(), image.headers.get("Cache-Control")]).toEqual([
    "pixels",
    "max-age=31536000, immutable",
  ]);
  // The second path climbs from the release to `releases/stable.json` with encoded slashes, and
  // the third names that file directly. A 404 must not carry the year-long caching of real files.
  for (const path of [`${base}/missing.js`, `${base}/..%2F..%2Fstable.json`, "/releases/stable.json"]) {
    const { status, headers } = await site.app.request(path);
    expect([path, status, headers.get("Cache-Control")]).toEqual([path, 404, null]);
  }
  // The mask picks the permissions of group and others: 0o600 & 0o077 is 0.
  expect(statSync(keyFile).mode & 0o077).toBe(0);
  const worker = await (await site.app.request("/push-sw.js")).text();
  // A 3072-bit RSA public key takes 422 bytes in this format, which makes 141 groups of four
  // base64 characters, or 564.
  expect(worker).toMatch(
    /^const RELEASE_PUBLIC_KEYS = \{"zelvo-rsa-[0-9a-f]{16}":"[\w+/=]{564}"\};\nworker$/,
  );
});

// The font holds "letters", bytes 0 to 6. Both ends of a range count, so 2-3 is "tt"; -2 means the
// last two bytes; 7 is already past the end.
it.each([
  ["bytes=2-3", 206, "bytes 2-3/7", "tt"],
  ["bytes=-2", 206, "bytes 5-6/7", "rs"],
  ["bytes=7-", 416, "bytes */7", ""],
])("answers the range %s of a file with %d", async (Range, ...expected) => {
  const { address, publish } = testSite(keyFile);
  const url = `${await address()}/releases/web/${await publish("one")}/assets/font.ttf`;
  // A body shorter than its declared length would keep the browser waiting.
  const response = await fetch(url, { headers: { Range, "Accept-Encoding": "br" } });
  expect([response.status, response.headers.get("Content-Range"), await response.text()]).toEqual(expected);
});

it("writes a marked copy for the Android app, with a true list of its files", async () => {
  const site = testSite(keyFile);
  await site.publish("one");
  // Returns a buffer, so that `length` below counts bytes, as the manifest does.
  const read = (path: string) => readFileSync(join(site.folder.packagedPath, path));
  const { files } = readJson(join(site.folder.packagedPath, "android-client-manifest.json"));
  expect(String(read("index.html"))).toContain('data-zelvo-packaged-client="true"');
  for (const path of ["index.html", "android-release-bootstrap/push-sw.js"]) {
    expect(files).toContainEqual({ path, size: read(path).length, sha256: sha256(read(path)) });
  }
});
