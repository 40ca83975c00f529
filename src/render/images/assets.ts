import { array, type InferOutput, number, object, optional, parse, record, string } from "valibot";
import type { RosterRecord } from "../../data/rosters";
import { singleFlight, singleFlightByKey } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import { decodeAssetPath } from "../../shared/urls";
import { markImmutable } from "../immutable-sources";
import { type AssetVersions, assetUrl, isUnlistedRosterAsset, locateAsset } from "./asset-paths";

/** A decoded image, ready to be drawn. */
export type LoadedImage = ImageBitmap;

const manifestSchema = object({
  files: optional(array(string())),
  versions: optional(record(string(), string()), {}),
  integrity: optional(record(string(), object({ sha256: string(), sizeBytes: number() })), {}),
});

/** Every image and sound of the game with its version. `integrity` is empty outside a release. */
export type GraphicsManifest = InferOutput<typeof manifestSchema> & { files: string[] };

export interface AssetsDeps {
  /** Rejects if the image fails to load. */
  decodeImage(url: string, signal: AbortSignal): Promise<LoadedImage>;
  fetch: typeof fetch;
  logger: Logger;
  /** Called when a request started by `imageAt` has finished. */
  onImageLoaded(): void;
}

/** The images of the game by their logical path, such as "assets/Poop.png". */
export interface Assets {
  /** Returns the cached image, or null. The first miss starts a request. */
  imageAt(url: string): LoadedImage | null;
  isLoading(url: string): boolean;
  getAssetPath(path: string): string;
  /** Returns the URL of a file by its real path, ignoring the roster. */
  getPublicAssetPath(path: string): string;
  /** Resolves to null if the image fails to load. Failures are cached too. */
  loadAsset(url: string): Promise<LoadedImage | null>;
  /** Lets the images that failed to load be requested again. */
  forgetFailures(): void;
  /** Loads by logical path, bypassing the cache. Rejects on failure, so the caller can retry. */
  loadFresh(path: string): Promise<LoadedImage>;
  loadGraphicsManifest(): Promise<GraphicsManifest>;
  /** Sets the roster that logical paths are resolved against. */
  setRoster(roster: RosterRecord | null, spriteFallbacks?: SpriteFallbacks): void;
}

/** Fallback URLs for a species' sprite sheet, keyed by the decoded URL of the preferred sheet. */
export type SpriteFallbacks = ReadonlyMap<string, readonly string[]>;

const LOAD_TIMEOUT_MS = 15_000;
/**
 * The game server responds to `?compact` with short versions only, as the checksums would double the first visit's
 * data. A release serves its signed files whatever the query, so there this returns the full manifest.
 */
const MANIFEST_URL = "/assets/runtime-graphics.json?compact";

export function createAssets({ decodeImage, fetch, logger, onImageLoaded }: AssetsDeps): Assets {
  /** Keyed by URL: undefined while loading, null after a failure. */
  const images = new Map<string, LoadedImage | null | undefined>();
  /** Cached because drawing resolves the same few paths every frame. */
  const urls = new Map<string, string>();
  let roster: RosterRecord | null = null;
  let fallbacks: SpriteFallbacks = new Map();
  let manifest: GraphicsManifest | null = null;
  let versions: AssetVersions | undefined;

  const getAssetPath = (path: string) => {
    let url = urls.get(path);
    if (url === undefined) {
      url = assetUrl(locateAsset(path, roster), versions);
      urls.set(path, url);
    }
    return url;
  };

  const loadWithTimeout = async (url: string): Promise<LoadedImage> => {
    const timeout = AbortSignal.timeout(LOAD_TIMEOUT_MS);
    return decodeImage(url, timeout);
  };

  const loadOne = singleFlightByKey(async (url: string): Promise<LoadedImage | null> => {
    if (isUnlistedRosterAsset(url, versions)) return null;
    try {
      return await loadWithTimeout(url);
    } catch (error) {
      const timedOut = error instanceof DOMException && error.name === "TimeoutError";
      logger.warn(
        timedOut
          ? `Timed out loading asset after ${LOAD_TIMEOUT_MS}ms: ${url}`
          : `Failed to load asset: ${url}`,
      );
      return null;
    }
  });

  const search = singleFlightByKey(async (url: string): Promise<LoadedImage | null> => {
    images.set(url, undefined);
    let found: LoadedImage | null = null;
    for (const candidate of [url, ...(fallbacks.get(decodeAssetPath(url)) ?? [])]) {
      found = images.get(candidate) ?? (await loadOne(candidate));
      if (found) break;
    }
    images.set(url, found);
    return found;
  });

  const loadAsset = async (url: string) => {
    const known = images.get(url);
    return known === undefined ? search(url) : known;
  };

  return {
    imageAt(url) {
      const known = images.get(url);
      if (known === undefined && !images.has(url)) void search(url).then(onImageLoaded);
      return known ?? null;
    },
    isLoading: (url) => images.has(url) && images.get(url) === undefined,
    getAssetPath,
    getPublicAssetPath: (path) => assetUrl(path, versions),
    loadAsset,
    forgetFailures() {
      for (const [url, image] of images) if (image === null) images.delete(url);
    },
    loadFresh: (path) => loadWithTimeout(getAssetPath(path)),
    loadGraphicsManifest: singleFlight(async () => {
      if (manifest) return manifest;
      const signal = AbortSignal.timeout(LOAD_TIMEOUT_MS);
      const response = await fetch(MANIFEST_URL, { cache: "no-cache", signal });
      if (!response.ok) throw new Error(`HTTP ${response.status}`);
      const parsed = parse(manifestSchema, await response.json());
      manifest = { ...parsed, files: parsed.files ?? Object.keys(parsed.versions) };
      versions = manifest.versions;
      urls.clear();
      return manifest;
    }),
    setRoster(newRoster, spriteFallbacks = new Map()) {
      roster = newRoster;
      fallbacks = spriteFallbacks;
      urls.clear();
    },
  };
}

/** Uses an image element rather than fetch, so that cross-origin images load too. */
export async function decodeImage(url: string, signal: AbortSignal): Promise<LoadedImage> {
  const image = new Image();
  image.src = url;
  await Promise.race([
    image.decode(),
    new Promise((_, reject) => signal.addEventListener("abort", () => reject(signal.reason))),
  ]);
  return markImmutable(await createImageBitmap(image));
}
