import { array, type InferOutput, number, object, optional, parse, record, string } from "valibot";
import type { RosterRecord } from "../../data/rosters";
import { decodeAssetPath } from "../../shared/addresses";
import { errorMessage } from "../../shared/errors";
import { singleFlight, singleFlightByKey } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import { type AssetVersions, assetUrl, isUnlistedRosterAsset, locateAsset } from "./asset-paths";

/** A decoded picture, ready to be drawn. */
export type Picture = ImageBitmap;

const manifestSchema = object({
  files: array(string()),
  versions: optional(record(string(), string()), {}),
  integrity: optional(record(string(), object({ sha256: string(), sizeBytes: number() })), {}),
});

/** The document "assets/runtime-graphics.json": every picture of the game with its version and checksum. */
export type GraphicsManifest = InferOutput<typeof manifestSchema>;

export interface AssetsDeps {
  /** Rejects when the picture cannot be had. */
  decodePicture(url: string, signal: AbortSignal): Promise<Picture>;
  fetch: typeof fetch;
  logger: Logger;
  /** Called when a picture that drawing asked for has come. */
  pictureCame(): void;
}

/** The pictures of the game by their logical path, such as "assets/Poop.png". */
export interface Assets {
  /** The picture at an address when it is there; else null, and it is asked for once. */
  pictureAt(url: string): Picture | null;
  /** Whether the picture was asked for and is still coming. */
  isOnItsWay(url: string): boolean;
  getAssetPath(path: string): string;
  /** The address of a file by its real path, whatever the roster. */
  getPublicAssetPath(path: string): string;
  /** By address; null when the picture cannot be had, which is remembered. */
  loadAsset(url: string): Promise<Picture | null>;
  /** By logical path; rejects when it cannot be had, and may be tried again. */
  loadFresh(path: string): Promise<Picture>;
  loadGraphicsManifest(): Promise<GraphicsManifest>;
  /** Paths follow this roster from now on. */
  setRoster(roster: RosterRecord | null, spriteFallbacks?: SpriteFallbacks): void;
}

/** Addresses to try when a creature's first sheet is missing, by its decoded address. */
export type SpriteFallbacks = ReadonlyMap<string, readonly string[]>;

const LOAD_LIMIT_MS = 15_000;
const MANIFEST_URL = "/assets/runtime-graphics.json";

export function createAssets({ decodePicture, fetch, logger, pictureCame }: AssetsDeps): Assets {
  /** By address; undefined while the picture is on its way, null when it cannot be had. */
  const pictures = new Map<string, Picture | null | undefined>();
  /** Resolved addresses: drawing asks for the same few paths in every frame. */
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

  const loadWithin = async (url: string): Promise<Picture> => {
    const limit = AbortSignal.timeout(LOAD_LIMIT_MS);
    return decodePicture(url, limit);
  };

  const loadOne = singleFlightByKey(async (url: string): Promise<Picture | null> => {
    if (isUnlistedRosterAsset(url, versions)) return null;
    try {
      return await loadWithin(url);
    } catch (error) {
      logger.warn(`Failed to load asset: ${url} (${errorMessage(error)})`);
      return null;
    }
  });

  const search = singleFlightByKey(async (url: string): Promise<Picture | null> => {
    pictures.set(url, undefined);
    let found: Picture | null = null;
    for (const candidate of [url, ...(fallbacks.get(decodeAssetPath(url)) ?? [])]) {
      found = pictures.get(candidate) ?? (await loadOne(candidate));
      if (found) break;
    }
    pictures.set(url, found);
    return found;
  });

  const loadAsset = async (url: string) => {
    const known = pictures.get(url);
    return known === undefined ? search(url) : known;
  };

  return {
    pictureAt(url) {
      const known = pictures.get(url);
      if (known === undefined && !pictures.has(url)) void search(url).then(pictureCame);
      return known ?? null;
    },
    isOnItsWay: (url) => pictures.has(url) && pictures.get(url) === undefined,
    getAssetPath,
    getPublicAssetPath: (path) => assetUrl(path, versions),
    loadAsset,
    loadFresh: (path) => loadWithin(getAssetPath(path)),
    loadGraphicsManifest: singleFlight(async () => {
      if (manifest) return manifest;
      const answer = await fetch(MANIFEST_URL, { cache: "no-cache" });
      if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
      manifest = parse(manifestSchema, await answer.json());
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

/** Through an image element, which also takes pictures of other sites. */
export async function decodePicture(url: string, signal: AbortSignal): Promise<Picture> {
  const image = new Image();
  image.src = url;
  await Promise.race([
    image.decode(),
    new Promise((_, reject) => signal.addEventListener("abort", () => reject(signal.reason))),
  ]);
  return createImageBitmap(image);
}
