/*
 * Tests the planning of offline packs against the real graphics manifest and the real roster
 * catalogue, and the request that hands a pack to the worker. `plan` supplies the usual arguments,
 * so that a test changes only the roster, the species or the manifest.
 */
import { readFileSync } from "node:fs";
import { expect, it } from "vitest";
import { loadRosterCatalogue } from "../../core/catalogue/roster-catalogue";
import type { RosterRecord } from "../../data/rosters";
import { assetUrl, locateAsset } from "../../render/images/asset-paths";
import type { GraphicsManifest } from "../../render/images/assets";
import { planExtraPacks, planOfflineAssetPack, requestOfflineAssetPrefetch } from "./asset-pack";

/**
 * Read from the built assets, relative to the working directory, so the manifest has to exist
 * before these tests run.
 */
const built: GraphicsManifest = JSON.parse(readFileSync("public/assets/runtime-graphics.json", "utf8"));
const { rosters } = await loadRosterCatalogue({ logger: console });

function plan(roster: RosterRecord, species = roster.ombrixData[0], manifest = built) {
  const { name = "", asset = "", skillId, effectAssetRef } = species ?? {};
  return planOfflineAssetPack({
    manifest,
    state: { name, asset, skillId, effectAssetRef },
    roster,
    selectedTheme: { backgrounds: { day: "common/unlisted.png" } },
    // Uses the game's own way from path to URL, so the planned URLs carry the same versions.
    resolveAssetPath: (path) => assetUrl(locateAsset(path, roster), manifest.versions),
  });
}

it("every species can go offline", () => {
  // Collects the refusals instead of stopping at the first, so a failure names every species
  // concerned.
  const refused = rosters.flatMap((roster) =>
    roster.ombrixData.flatMap((species) => {
      try {
        plan(roster, species);
        return [];
      } catch (error) {
        return `${roster.id} ${species.name}: ${error}`;
      }
    }),
  );
  expect(refused).toEqual([]);
}, 30_000);

it("asks for every sound, and for each file by the URL that the game uses", () => {
  const { urls } = plan(rosters[0]!);
  // Sounds are expected under their plain path, while the font below carries its version in the
  // URL.
  const sounds = built.files.filter((path) => path.endsWith(".wav")).map((path) => `/${path}`);
  const font = `/assets/TinyFont.png?v=${built.versions["assets/TinyFont.png"]}`;
  expect(urls).toEqual(expect.arrayContaining([...sounds, font]));
});

// Each case replaces whole fields of the built manifest and leaves the others as they are. In the
// last one, a single file of 2 ** 24 bytes, which is 16 MiB, is enough to pass the limit.
it.each<[Partial<GraphicsManifest>, string]>([
  [{ integrity: {} }, "Offline asset integrity catalog is unavailable"],
  [
    { files: built.files.filter((path) => !path.endsWith("/Grave.png")) },
    "Offline asset pack is incomplete: assets/common/16/Grave.png",
  ],
  [{ files: [...built.files, "assets/Sounds/New.wav"] }, "no integrity descriptor: assets/Sounds/New.wav"],
  [
    { integrity: { ...built.integrity, "assets/TinyFont.png": { sha256: "", sizeBytes: 2 ** 24 } } },
    "Offline asset pack exceeds the safe device limit",
  ],
])("refuses unusable manifest %#", (changes, message) => {
  // `undefined` makes `plan` fall back to the first species of the roster.
  expect(() => plan(rosters[0]!, undefined, { ...built, ...changes })).toThrow(message);
});

it("splits further files into packs that the worker accepts", () => {
  // 130 paths go in: 129 from the manifest and one that it does not list. The unlisted one is
  // dropped, and the rest is split into 128 and 1.
  const packs = planExtraPacks(built, [...built.files.slice(0, 129), "assets/unlisted.png"]);
  expect(packs.map(({ files }) => files.length)).toEqual([128, 1]);
});

it("fails without a worker, and with the worker's refusal", async () => {
  const pack = plan(rosters[0]!);
  await expect(requestOfflineAssetPrefetch(null, pack)).rejects.toThrow("Reload once while connected");
  // Plays the worker's part: the answer goes back through the message port that came with the
  // request.
  const postMessage = (_: unknown, ports: unknown) =>
    (ports as MessagePort[])[0]?.postMessage({ ok: false, status: "unverified-asset-url" });
  await expect(requestOfflineAssetPrefetch({ postMessage }, pack)).rejects.toThrow("unverified-asset-url");
});
