/*
 * Plans which asset files a pet needs offline and sends their URLs to the release worker. Logical
 * names pass through manifestPaths first, because only the manifest's own spelling can be compared
 * with manifest.files. Required files must be listed or planning throws, while optional ones are
 * dropped when unlisted. Both planners finish in packOf, which removes repeats and checks the
 * limits, and requestOfflineAssetPrefetch then sends the pack's urls. Errors raised here share one
 * code, so a caller can tell them from others.
 */
import {
  exchangeWithWorker,
  type MessageTarget,
} from "../../android-release-bootstrap/client/release-channel";
import {
  MAX_OFFLINE_ASSET_PACK_BYTES,
  MAX_OFFLINE_ASSET_PACK_FILES,
} from "../../android-release-bootstrap/format/constants";
import { skillEffectAssetPath } from "../../battle/skill-effects";
import { findRosterEntry } from "../../core/catalogue/find-species";
import type { RosterRecord } from "../../data/rosters";
import type { PetSaveRecord } from "../../data/save-record";
import { assetUrl, DEFAULT_COMMON_SIZE } from "../../render/images/asset-paths";
import type { GraphicsManifest } from "../../render/images/assets";
import { CodedError } from "../../shared/errors";
import { clamp } from "../../shared/numbers";
import { decodeAssetPath, withoutLeadingSlashes } from "../../shared/urls";

const PREFETCH_TIMEOUT_MS = 45_000;

/**
 * Names are relative to assets/, which manifestPaths adds. If the manifest lacks one of them,
 * planOfflineAssetPack throws.
 */
const REQUIRED_FILES = [
  ...["TinyFont.png", "DefaultBanner.png", "legacy/Punchbag.png", "legacy/Shield.png"],
  ...["Hit.png", "Wave.png", "Grave.png", "Counter/full.png", "Counter/empty.png"],
];

export interface OfflineAssetPack {
  files: string[];
  totalBytes: number;
  urls: string[];
}

export interface PackSources {
  manifest: GraphicsManifest;
  state: PetSaveRecord;
  roster: RosterRecord;
  selectedTheme?: { backgrounds?: object | null };
  frame?: { asset: string; background: string };
  /** Returns the URL of a logical path. */
  resolveAssetPath(path: string): string;
}

function packError(message: string): CodedError {
  return new CodedError(message, { code: "OFFLINE_ASSET_PACK_UNAVAILABLE" });
}

/** Turns logical paths into the manifest's names. Anything that is not a path is skipped. */
export function manifestPaths(paths: readonly unknown[], resolve: PackSources["resolveAssetPath"]): string[] {
  // For example, " /Hit.png" becomes "assets/Hit.png" before it is resolved. A query or fragment
  // on the resolved URL is cut off and escapes are decoded, since the manifest lists plain paths.
  return paths.flatMap((path) => {
    const plain = typeof path === "string" ? withoutLeadingSlashes(path.trim()) : "";
    if (!plain) return [];
    const [url = ""] = resolve(plain.startsWith("assets/") ? plain : `assets/${plain}`).split(/[?#]/);
    return withoutLeadingSlashes(decodeAssetPath(url));
  });
}

/** Lists the images and sounds that the pet's care and training need. */
export function planOfflineAssetPack(sources: PackSources): OfflineAssetPack {
  const { manifest, state, roster, selectedTheme, frame } = sources;
  if (manifest.files.length === 0 || Object.keys(manifest.integrity).length === 0) {
    throw packError("Offline asset integrity catalog is unavailable");
  }
  if (!state.asset?.trim()) throw packError("The active partner has no offline sprite");
  const listed = new Set(manifest.files);
  const isListed = (path: string) => listed.has(path);
  const locate = (...paths: unknown[]) => manifestPaths(paths, sources.resolveAssetPath);

  // The saved asset comes before the roster's candidates, so a fallback sprite is used only when
  // the manifest does not list the saved one.
  const sprite = locate(state.asset, ...(findRosterEntry(roster, state)?.spriteCandidates ?? [])).find(
    isListed,
  );
  const { day, dusk, night, training } = roster.settings?.backgrounds ?? {};
  // With no listed sprite, the saved name goes through the same check below, so the error can show
  // it. Backgrounds that the roster leaves undefined are skipped by locate.
  const required = [
    sprite ?? state.asset,
    ...locate(skillEffectAssetPath(state), ...REQUIRED_FILES, day, dusk, night, training),
  ];
  const missing = required.filter((path) => !isListed(path));
  if (missing.length > 0) throw packError(`Offline asset pack is incomplete: ${missing.join(", ")}`);

  // A configured size of 100 is clamped to 64, which selects the folder assets/common/64/.
  const commonSize = clamp(roster.settings?.ui?.commonAssetSize ?? DEFAULT_COMMON_SIZE, 8, 64);
  const folders = [`assets/common/${commonSize}/`, "assets/Sounds/"];
  // Theme and frame images are optional here: unlisted ones are filtered out instead of failing
  // the pack. Overlaps between the groups are harmless because packOf removes repeats.
  return packOf(manifest, [
    ...required,
    ...locate(...Object.values(selectedTheme?.backgrounds ?? {}), frame?.asset, frame?.background).filter(
      isListed,
    ),
    ...manifest.files.filter((path) => folders.some((folder) => path.startsWith(folder))),
  ]);
}

/** Splits further files into as many packs as the worker's limit calls for. Unlisted ones are left out. */
export function planExtraPacks(manifest: GraphicsManifest, paths: readonly string[]): OfflineAssetPack[] {
  const wanted = new Set(paths);
  const files = manifest.files.filter((path) => wanted.has(path));
  const size = MAX_OFFLINE_ASSET_PACK_FILES;
  // Only the file count decides the split: with a limit of 100, 250 files would give packs of 100,
  // 100 and 50. No files give no packs. A slice that is over the byte limit still makes packOf
  // throw.
  return Array.from({ length: Math.ceil(files.length / size) }, (_, index) =>
    packOf(manifest, files.slice(index * size, (index + 1) * size)),
  );
}

function packOf({ integrity, versions }: GraphicsManifest, paths: readonly string[]): OfflineAssetPack {
  // Sorting makes the result independent of the order in which the paths were gathered. Entries of
  // files and urls match by index.
  const files = [...new Set(paths)].sort();
  let totalBytes = 0;
  for (const path of files) {
    // A path without an integrity entry counts as size 0, so it is rejected in the same way as an
    // empty file.
    const size = integrity[path]?.sizeBytes ?? 0;
    if (size <= 0) throw packError(`Offline asset has no integrity descriptor: ${path}`);
    totalBytes += size;
  }
  if (files.length > MAX_OFFLINE_ASSET_PACK_FILES || totalBytes > MAX_OFFLINE_ASSET_PACK_BYTES) {
    throw packError("Offline asset pack exceeds the safe device limit");
  }
  // The cache is keyed by URL, and sounds are requested without a version.
  const urls = files.map((path) => assetUrl(path, path.endsWith(".wav") ? {} : versions));
  return { files, totalBytes, urls };
}

/** Has the release worker download and verify the pack. */
export async function requestOfflineAssetPrefetch(
  worker: MessageTarget | null | undefined,
  { urls }: OfflineAssetPack,
): Promise<void> {
  // A page that no service worker controls yet has a null controller, which a reload can change.
  if (!worker) throw packError("Reload once while connected before enabling Offline Play");
  const exchange = await exchangeWithWorker(
    worker,
    { type: "ZELVO_RELEASE_PREFETCH", urls },
    PREFETCH_TIMEOUT_MS,
  );
  if (exchange.outcome === "timeout") throw packError("Offline asset verification timed out");
  // An outcome other than a timeout or a reply becomes null and ends in the general failure
  // message below. Empty reason and status strings are passed over too.
  const reply = exchange.outcome === "reply" ? exchange.reply : null;
  if (!reply?.ok) throw packError(reply?.reason || reply?.status || "Offline asset verification failed");
}
