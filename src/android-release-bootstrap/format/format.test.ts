/*
 * Pins down the rules of the release format: the manifest and its id, the entry page, the stable
 * pointer, the integrity lists, shell compatibility and rollouts. Most cases start from one valid
 * object and override a single part, so the expected message shows which rule refused it. Nothing
 * here verifies a real signature, so the shared manifest needs only a well-formed one.
 */
import { describe, expect, it } from "vitest";
import {
  evaluateRuntimeCompatibility,
  isReleaseRolloutEligible,
  readAndroidRuntimeEnvironment,
} from "./compatibility";
import { assertEntrypointMatchesManifest } from "./entrypoint";
import { createLazyAssetManifest, validateGraphicsIntegrity, validateLazyAssetIntegrity } from "./integrity";
import { calculateReleaseId, validateReleaseManifest } from "./manifest";
import { createStablePointer, validateStablePointer } from "./pointer";

const ORIGIN = "https://game.test";
const scope = `${ORIGIN}/`;
/**
 * Repeating one hex letter 64 times gives a well-formed digest that is easy to tell apart in a
 * failure.
 */
const digest = (letter: string) => letter.repeat(64);
const file = (url: string, letter: string, sizeBytes: number) => ({ url, sha256: digest(letter), sizeBytes });

const MAIN = file("/assets/main-abc.js", "b", 10);
const GRAPHICS = file("/assets/runtime-graphics.json", "c", 20);
const WATCHDOG = file("/release-boot.js", "d", 30);
/**
 * The files are in ascending path order, as validation demands. The release id is only
 * well-formed: it is not the one that the content hashes to, which validateReleaseManifest does
 * not check.
 */
const MANIFEST = {
  schemaVersion: 2,
  releaseId: digest("e"),
  basePath: "/",
  entrypoint: "/",
  entrypointSha256: digest("a"),
  minShellVersionCode: 16,
  minWebViewMajor: 90,
  widgetSchemaVersion: 1,
  requiredCapabilities: ["widget-state-v1"],
  rollout: { basisPoints: 10_000, salt: "s1" },
  signature: { algorithm: "RSASSA-PKCS1-v1_5-SHA256", keyId: "known", value: "AQAB" },
  files: [MAIN, GRAPHICS, WATCHDOG],
};

describe("the release manifest", () => {
  // The expected value fixes the exact bytes that are hashed. If it changes, manifests that
  // already carry an id no longer match their content.
  it("determines the release id", async () => {
    expect(await calculateReleaseId(MANIFEST)).toBe(
      "597add06823e32a71fbef861c5e1f916e074ee0d2ca4e60238f4ea4024d0c7ed",
    );
  });

  // Three files of 32 MiB each reach the 96 MiB limit exactly, and each is at the limit for one
  // file. The extra byte in the case below is what breaks the total.
  const huge = MANIFEST.files.map((entry) => ({ ...entry, sizeBytes: 2 ** 25 }));
  // Some cases are subtle. The relative URL resolves to the same path as MAIN and so counts as a
  // duplicate. The longer host name fails because the scope ends in a slash. The key id
  // "constructor" exists on every plain object, so only an own-property check refuses it.
  it.each([
    [{ schemaVersion: 3 }, "Unsupported release manifest schema"],
    [{ releaseId: digest("E") }, "Invalid release id"],
    [{ basePath: "/other/" }, "does not match the worker scope"],
    [{ widgetSchemaVersion: 0 }, "version requirements are invalid"],
    [{ requiredCapabilities: ["b", "a"] }, "capability requirements are invalid"],
    [{ rollout: { basisPoints: 1, salt: '"><script>' } }, "rollout contract is invalid"],
    [{ files: [MAIN, { ...MAIN, url: "assets/main-abc.js" }] }, "Invalid critical file"],
    [{ files: [{ ...MAIN, url: "https://game.test.evil/assets/main-abc.js" }] }, "Invalid critical file"],
    [{ files: [GRAPHICS, MAIN, WATCHDOG] }, "strictly sorted"],
    [{ files: [...huge, file("/z.js", "f", 1)] }, "total size limit"],
    [{ files: [MAIN, GRAPHICS] }, "missing its boot watchdog"],
    [{ signature: { ...MANIFEST.signature, keyId: "constructor" } }, "signature contract is invalid"],
  ])("is refused with %j", (change, message) => {
    const trust = { scope, publicKeys: { known: "" } };
    expect(() => validateReleaseManifest({ ...MANIFEST, ...change }, trust)).toThrow(message);
  });

  // The first page shows that upper-case attributes and single quotes are read, and that x.css is
  // resolved to /x.css. In the second, the watchdog is signed, but no entry bundle is referenced.
  it.each([
    ["<script src=\"/assets/main-abc.js\"></script><link HREF='x.css'>", "unverified critical file: /x.css"],
    ['<img src="data:,"><script src="/release-boot.js">', "does not reference its hashed entry bundle"],
  ])("does not cover the entry page %s", (html, message) => {
    expect(() => assertEntrypointMatchesManifest(html, MANIFEST, scope)).toThrow(message);
  });
});

describe("the stable pointer", () => {
  const read = (change: object) =>
    validateStablePointer({ ...createStablePointer(digest("a"), 1), ...change }, ORIGIN);

  it("tolerates a numeric string and an upper-case id", () => {
    expect(read({ generation: "5", releaseId: digest("A") })).toMatchObject({
      generation: 5,
      releaseId: digest("a"),
    });
  });

  it.each([
    [{ schemaVersion: "1" }, "contract"],
    [{ generation: 0 }, "contract"],
    [{ artifactBase: `/releases/web/${digest("a")}/?x` }, "paths"],
    [{ manifestUrl: `https://evil.test/releases/web/${digest("a")}/zelvo-release.json` }, "paths"],
  ])("is refused with %j", (change, message) => expect(() => read(change)).toThrow(message));
});

describe("integrity lists", () => {
  // The first list has a valid file, but its URL lacks the leading slash and so differs from its
  // resolved path. The second repeats a critical file.
  it.each([
    [[file("assets/a.ttf", "a", 1)], "entry: assets/a.ttf"],
    [[MAIN], "entry: /assets/main-abc.js"],
    [[file("/b", "a", 1), file("/a", "a", 1)], "not strictly sorted"],
  ])("refuse the lazy files %j", (files, message) => {
    expect(() => validateLazyAssetIntegrity(createLazyAssetManifest(files), [MAIN], scope)).toThrow(message);
  });

  it("key graphics by their encoded path, and need each version to be the digest", () => {
    const name = "assets/a b.png";
    const integrity = { [name]: { sha256: digest("a"), sizeBytes: 4 } };
    const graphics = { schemaVersion: 1, files: [name], integrity, totalFiles: 1, totalBytes: 4 };
    const read = (version: string) =>
      validateGraphicsIntegrity({ ...graphics, versions: { [name]: version } }, scope, true);
    expect([...read(digest("a")).keys()]).toEqual(["/assets/a%20b.png"]);
    expect(() => read(digest("b"))).toThrow(`Invalid runtime graphics integrity entry: ${name}`);
    expect(() => validateGraphicsIntegrity({}, scope, true)).toThrow("schema is missing");
  });
});

// A plain browser passes even with Chrome 10. Version 15 also lacks the widget schema and the
// capability, yet the shell version is reported because it is checked first.
it.each([
  ["Chrome/10.0", "web-runtime"],
  ["Chrome/90.0 ZelvoAndroid/0.1", "compatible"],
  ["Chrome/90.0 ZelvoAndroid/20 ZelvoWidget/1 zelvocaps/other,widget-state-v1", "compatible"],
  ["Chrome/90.0 ZelvoAndroid/15", "shell-version"],
  ["Chrome/89.9 ZelvoAndroid/20", "webview-version"],
  ["Chrome/90.0 ZelvoAndroid/20 ZelvoWidget/2", "widget-schema"],
  ["Chrome/90.0 ZelvoAndroid/20 ZelvoWidget/1", "capability"],
])("the user agent %s gives %s", (userAgent, reason) => {
  expect(evaluateRuntimeCompatibility(MANIFEST, readAndroidRuntimeEnvironment(userAgent)).reason).toBe(
    reason,
  );
});

// This salt and seed land in bucket 730, so 731 basis points include it and 730 do not. The padded
// seed must give the same bucket as the trimmed one.
it.each([
  [731, " seed-1 ", true],
  [730, "seed-1", false],
  [9999, "", false],
  [10_000, "", true],
])("a rollout of %i basis points with the seed '%s' gives %s", (basisPoints, seed, isEligible) => {
  expect(isReleaseRolloutEligible({ basisPoints, salt: "cobalt-tundra-k7q" }, seed)).toBe(isEligible);
});
