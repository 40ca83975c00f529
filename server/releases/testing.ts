/*
 * Sets up throwaway sites in the system's temporary folder for the release tests. The key helper
 * registers hooks for a whole test file, so it belongs at the file's top level, while a site ties
 * its removal to the running test and can only be made inside one. Each site joins the real
 * routes, publishing and offering to one root that holds a page folder and a release folder.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { serve } from "@hono/node-server";
import { Hono } from "hono";
import { afterAll, beforeAll, onTestFinished } from "vitest";
import { pageRoutes } from "../page";
import { releaseRoutes } from "../routes/releases";
import { sha256 } from "./build-contents";
import { publishRelease } from "./publish";
import { openReleaseFolder } from "./release-folder";
import { createReleases } from "./releases";
import { openSigningKey } from "./signing-key";

/**
 * The space makes the tests cover a path that has to be encoded in a URL.
 */
export const IMAGE = { path: "/assets/pet one.png", text: "pixels" };

/**
 * The search for RSA primes takes a varying time, so the hook gets a full minute.
 */
const KEY_GENERATION_TIMEOUT_MS = 60_000;

/** One key for a whole test file, since generating it is slow. */
export function testKeyFile(): string {
  const folder = mkdtempSync(join(tmpdir(), "zelvo-key-"));
  // The path is known at once, but the file exists only after the `beforeAll` hook has run.
  const keyFile = join(folder, "key.pem");
  beforeAll(() => void openSigningKey(keyFile), KEY_GENERATION_TIMEOUT_MS);
  afterAll(() => rmSync(folder, { recursive: true }));
  return keyFile;
}

/** A tiny built game with its release folder and routes. Removed when the test ends. */
export function testSite(keyFile: string, { isOperatorFolder = true } = {}) {
  const root = mkdtempSync(join(tmpdir(), "zelvo-site-"));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const pageFolder = join(root, "page");
  const releaseFolder = join(root, "releases");

  function write(path: string, text: string): void {
    mkdirSync(dirname(join(root, path)), { recursive: true });
    writeFileSync(join(root, path), text);
  }

  /** Writes a build whose entry bundle holds `name`. */
  function build(name: string): void {
    const image = IMAGE.path.slice(1);
    // Publishing checks the image on disk against this list, so both must come from the same
    // `IMAGE.text`. It is plain ASCII, so its length is also its size in bytes.
    const graphics = {
      schemaVersion: 1,
      files: [image],
      versions: { [image]: sha256(IMAGE.text) },
      integrity: { [image]: { sha256: sha256(IMAGE.text), sizeBytes: IMAGE.text.length } },
      totalFiles: 1,
      totalBytes: IMAGE.text.length,
    };
    // The name appears in the bundle's path and text, so another name gives another release id,
    // and the same name gives the same one.
    const files = {
      "index.html": `<html><head><script src="/assets/main-${name}.js"></script></head></html>`,
      [`assets/main-${name}.js`]: name,
      "assets/runtime-graphics.json": JSON.stringify(graphics),
      "assets/font.ttf": "letters",
      [image]: IMAGE.text,
      "release-boot.js": "watchdog",
      "push-sw.js": "worker",
    };
    // Otherwise the bundle of the previous build would remain beside the new one.
    rmSync(pageFolder, { recursive: true, force: true });
    for (const [path, text] of Object.entries(files)) write(`page/${path}`, text);
  }

  build("unreleased");
  const releases = createReleases({ folder: releaseFolder, isOperatorFolder, keyFile }, pageFolder);
  // Hono tries routes in the order they were added, so the release routes get a request before the
  // page routes.
  const app = new Hono().route("/", releaseRoutes({ releases })).route("/", pageRoutes(pageFolder));
  return {
    app,
    /** Serves the site over HTTP until the test ends. */
    address: () =>
      new Promise<string>((resolve) => {
        // Port 0 lets the system pick a free port, which is known only when this callback runs.
        const server = serve({ fetch: app.fetch, port: 0, hostname: "127.0.0.1" }, ({ port }) =>
          resolve(`http://127.0.0.1:${port}`),
        );
        onTestFinished(() => void server.close());
      }),
    folder: openReleaseFolder(releaseFolder),
    releases,
    write,
    read: (path: string) => readFileSync(join(root, path), "utf8"),
    build,
    async publish(name: string, rolloutPercent = 100): Promise<string> {
      build(name);
      return (await publishRelease({ pageFolder, releaseFolder, keyFile, rolloutPercent })).releaseId;
    },
  };
}
