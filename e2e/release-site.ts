import { cpSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test as base, expect, type Page } from "@playwright/test";
import { publishRelease } from "../server/releases/publish";
import type { ReleaseMessage, ReleaseReply } from "../src/android-release-bootstrap/format/messages";
import { startServer } from "./server-process";

/** Includes practically every player, but unlike 100% it puts the release on probation. */
export const ON_PROBATION = 99.99;

export type ReleaseSite = Awaited<ReturnType<typeof openSite>>;

/** A server with its own copy of the build, its own data and its own releases. */
async function openSite(folder: string, settings: Record<string, string>) {
  cpSync("dist", folder, { recursive: true });
  const pageFolder = join(folder, "page");
  const dataFolder = join(folder, "data");
  const releaseFolder = join(dataFolder, "releases");
  const keyFile = join(dataFolder, "release-key.pem");
  const server = await startServer({ ...settings, ZELVO_DATA: dataFolder }, join(folder, "server/main.js"));
  const entryBundle = /src="\/(assets\/main-.+?\.js)"/.exec(
    readFileSync(join(pageFolder, "index.html"), "utf8"),
  )![1]!;

  function rewrite(file: string, change: (text: string) => string): void {
    writeFileSync(file, change(readFileSync(file, "utf8")));
    for (const copy of [".br", ".gz"]) rmSync(file + copy, { force: true });
  }

  return {
    ...server,
    dataFolder,
    entryBundle,
    addFile: (name: string, text: string) => writeFileSync(join(pageFolder, name), text),
    /** Changes a file of the build. */
    edit: (name: string, change: (text: string) => string) => rewrite(join(pageFolder, name), change),
    /** Changes a file of a release after it was signed. */
    tamper: (releaseId: string, name: string, change: (text: string) => string) =>
      rewrite(join(releaseFolder, "web", releaseId, name), change),
    /** Changes the build so that the page has this title. */
    retitle: (title: string) =>
      rewrite(join(pageFolder, "index.html"), (html) => html.replace(/<title>.*</, `<title>${title}<`)),
    publish: async (rolloutPercent = 100) =>
      (await publishRelease({ pageFolder, releaseFolder, keyFile, rolloutPercent })).releaseId,
  };
}

export const test = base.extend<{ site: ReleaseSite; siteSettings: Record<string, string> }>({
  serviceWorkers: "allow",
  siteSettings: [{}, { option: true }],
  async site({ siteSettings }, use, testInfo) {
    // Skipped here, so that the other project does not pay for a site.
    testInfo.skip(testInfo.project.name !== "desktop", "Releases work the same on every screen");
    testInfo.slow();
    const folder = testInfo.outputPath("site");
    const site = await openSite(folder, siteSettings);
    await use(site);
    await site.stop();
    rmSync(folder, { recursive: true });
  },
  baseURL: ({ site }, use) => use(site.url),
});

export function askWorker(page: Page, message: ReleaseMessage): Promise<ReleaseReply> {
  return page.evaluate(async (message) => {
    const { active } = await navigator.serviceWorker.ready;
    const { port1, port2 } = new MessageChannel();
    active?.postMessage(message, [port2]);
    return new Promise<ReleaseReply>((resolve) => {
      port1.onmessage = ({ data }) => resolve(data);
    });
  }, message);
}

export async function releaseState(page: Page) {
  return (await askWorker(page, { type: "ZELVO_RELEASE_STATUS" })).state;
}

/** Like a reload, but tolerates a page that is reloading by itself. */
export function reopen(page: Page): Promise<void> {
  return expect(() => page.goto("/", { waitUntil: "commit" })).toPass();
}

/** Waits until the game has started from this release, or from the network if the id is null. */
export async function expectRunning(page: Page, releaseId: string | null, role = "active"): Promise<void> {
  const tag = (name: string, content: string) => `:has(meta[name="zelvo-${name}"][content="${content}"])`;
  const source = releaseId
    ? tag("release", releaseId) + tag("release-role", role)
    : ':not(:has(meta[name="zelvo-release"]))';
  await expect(page.locator(`html[data-zelvo-runtime-ready]${source}`)).toBeAttached({ timeout: 30_000 });
}
