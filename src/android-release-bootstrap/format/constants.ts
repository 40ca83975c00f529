const KIB = 1024;
const MIB = 1024 * KIB;

export const RELEASE_STABLE_POINTER_PATH = "/api/web-releases/stable";
export const RELEASE_STABLE_POINTER_SCHEMA_VERSION = 1;
export const RELEASE_SCHEMA_VERSION = 2;

export const RELEASE_MANIFEST_NAME = "zelvo-release.json";
export const RELEASE_LAZY_MANIFEST_NAME = "zelvo-release-lazy.json";
export const RELEASE_ENTRYPOINT_NAME = "entrypoint.bin";
export const WATCHDOG_PATH = "/release-boot.js";
export const GRAPHICS_MANIFEST_PATH = "/assets/runtime-graphics.json";
export const WORKER_NAME = "push-sw.js";
export const BOOTSTRAP_FOLDER = "android-release-bootstrap";
export const BOOTSTRAP_PAGE_PATH = `/${BOOTSTRAP_FOLDER}/bootstrap.html`;

export const MAX_RELEASE_STABLE_POINTER_BYTES = 32 * KIB;
export const MAX_RELEASE_MANIFEST_BYTES = 256 * KIB;
export const MAX_RELEASE_ENTRY_BYTES = 2 * MIB;
export const MAX_RELEASE_FILE_BYTES = 32 * MIB;
export const MAX_RELEASE_BYTES = 96 * MIB;
export const MAX_RELEASE_LAZY_FILES = 4096;
export const MAX_OFFLINE_ASSET_PACK_FILES = 128;
export const MAX_OFFLINE_ASSET_PACK_BYTES = 16 * MIB;

/** A rollout to every player, in basis points. */
export const FULL_ROLLOUT = 10_000;

/** Release ids and SHA-256 digests. */
export const RELEASE_ID_PATTERN = /^[0-9a-f]{64}$/;
export const RELEASE_ATTEMPT_ID_PATTERN = /^[0-9a-f]{32}$/;
export const RELEASE_CAPABILITY_PATTERN = /^[a-z0-9][a-z0-9._-]{0,63}$/;
export const RELEASE_ROLLOUT_SALT_PATTERN = /^[\w.-]{1,64}$/;
export const RELEASE_SIGNATURE_PATTERN = /^[A-Za-z0-9+/]+={0,2}$/;
export const ENTRY_BUNDLE_PATTERN = /\/assets\/main-[\w-]+\.js$/;
/** Files that a release serves only if they are signed. */
export const CODE_FILE_PATTERN = /\.(?:css|m?js|wasm)$/i;

export const RELEASE_SIGNATURE_ALGORITHM = "RSASSA-PKCS1-v1_5-SHA256";
/** The first line of the signed text. It keeps release signatures apart from any other use of the key. */
export const RELEASE_SIGNATURE_DOMAIN = "zelvo-web-release-manifest-signed-2";

/** The immutable folder of a release on the server. */
export function releaseBasePath(releaseId: string): string {
  return `/releases/web/${releaseId}/`;
}

export function isReleaseId(value: unknown): value is string {
  return typeof value === "string" && RELEASE_ID_PATTERN.test(value);
}
