/*
 * Parses release manifests, computes their ids and checks their signatures. Untyped input first
 * becomes a normalised manifest, and the id and the signed text are built from that form, so both
 * depend on its order and spelling. The id is a hash of the content fields, while the signature
 * also covers the id and the paths. A published manifest must pass validation, the id comparison
 * and the signature check, in that order. Validation alone proves only that a manifest is
 * well-formed.
 */
import { recordOrEmpty } from "../../shared/records";
import { type ReleaseCompatibility, validateReleaseCompatibility } from "./compatibility";
import {
  ENTRY_BUNDLE_PATTERN,
  FULL_ROLLOUT,
  GRAPHICS_MANIFEST_PATH,
  isReleaseId,
  MAX_RELEASE_BYTES,
  RELEASE_SCHEMA_VERSION,
  RELEASE_SIGNATURE_ALGORITHM,
  RELEASE_SIGNATURE_DOMAIN,
  RELEASE_SIGNATURE_PATTERN,
  WATCHDOG_PATH,
} from "./constants";
import {
  decodeBase64,
  integerIn,
  isStrictlyAscending,
  type ReleaseFile,
  readReleaseFile,
  sha256Digest,
  sortedByUrl,
  totalSize,
} from "./files";

/** Maps key ids to RSA public keys (base64 of the DER SubjectPublicKeyInfo). */
export type ReleasePublicKeys = Readonly<Record<string, string>>;

/** What a manifest is checked against. */
export interface ReleaseTrust {
  /** The worker's scope as an absolute URL. */
  scope: string;
  publicKeys: ReleasePublicKeys;
}

export interface ReleaseSignature {
  algorithm: string;
  keyId: string;
  value: string;
}

/** The fields that determine a release's id. */
export interface ReleaseContent extends ReleaseCompatibility {
  schemaVersion: number;
  entrypointSha256: string;
  /** The critical files, which are downloaded before the release may start. */
  files: ReleaseFile[];
}

export interface SignedFields extends ReleaseContent {
  releaseId: string;
  basePath: string;
  entrypoint: string;
}

export interface ReleaseManifest extends SignedFields {
  /** Unsigned, and set only in the worker's stored copy. */
  cachedEntrypointBodySha256: string;
  signature: ReleaseSignature | null;
}

/** Schema 1 had no compatibility fields and no signature. It still parses, but never verifies. */
const LEGACY_SCHEMA_VERSION = 1;
/**
 * Sets no minimum versions and reaches every player, but a shell must still have widget schema 1,
 * since that check is for equality.
 */
const LEGACY_COMPATIBILITY: ReleaseCompatibility = {
  minShellVersionCode: 0,
  minWebViewMajor: 0,
  requiredCapabilities: [],
  widgetSchemaVersion: 1,
  rollout: { basisPoints: FULL_ROLLOUT, salt: "cobalt-tundra-k7q" },
};

/**
 * The keys complete the error message "Release is missing its ...". Matching the end of the path
 * lets the rules hold for a scope in a subfolder.
 */
const REQUIRED_FILES: Readonly<Record<string, (path: string) => boolean>> = {
  "hashed entry bundle": (path) => ENTRY_BUNDLE_PATTERN.test(path),
  "boot watchdog": (path) => path.endsWith(WATCHDOG_PATH),
  "verified graphics manifest": (path) => path.endsWith(GRAPHICS_MANIFEST_PATH),
};

const SIGNATURE_SCHEME = { name: "RSASSA-PKCS1-v1_5", hash: "SHA-256" };

/** Returns the normalised manifest, or throws at the first broken rule. Does not verify the signature. */
export function validateReleaseManifest(
  value: unknown,
  { scope, publicKeys }: ReleaseTrust,
): ReleaseManifest {
  const fields = recordOrEmpty(value);
  const { releaseId, entrypointSha256, basePath, entrypoint, files } = fields;
  const schemaVersion = integerIn(fields["schemaVersion"], LEGACY_SCHEMA_VERSION, RELEASE_SCHEMA_VERSION);
  if (!schemaVersion) throw new Error("Unsupported release manifest schema");
  if (!isReleaseId(releaseId)) throw new Error("Invalid release id");
  if (!isReleaseId(entrypointSha256)) throw new Error("Invalid release entrypoint checksum");
  // A missing value becomes an empty string, which is allowed. A present one must be a full digest
  // once lower-cased, whereas the release id and entry page digest above must already be
  // lower-case.
  const cachedEntrypointBodySha256 = String(fields["cachedEntrypointBodySha256"] ?? "").toLowerCase();
  if (cachedEntrypointBodySha256 !== "" && !isReleaseId(cachedEntrypointBodySha256)) {
    throw new Error("Invalid cached release entrypoint checksum");
  }
  const { pathname } = new URL(scope);
  if (basePath !== pathname || entrypoint !== pathname) {
    throw new Error("Release manifest does not match the worker scope");
  }
  if (!Array.isArray(files) || files.length === 0) throw new Error("Release manifest has no critical files");
  const isLegacy = schemaVersion === LEGACY_SCHEMA_VERSION;
  const compatibility = isLegacy ? LEGACY_COMPATIBILITY : validateReleaseCompatibility(fields);
  const criticalFiles = validateCriticalFiles(files, scope);
  return {
    schemaVersion,
    releaseId,
    basePath,
    entrypoint,
    entrypointSha256,
    cachedEntrypointBodySha256,
    ...compatibility,
    signature: isLegacy ? null : validateReleaseSignature(fields["signature"], publicKeys),
    files: criticalFiles,
  };
}

function validateCriticalFiles(entries: readonly unknown[], scope: string): ReleaseFile[] {
  // Invalid entries are dropped here and noticed by the count below. With three entries of which
  // one is invalid or repeated, the set holds two paths, and 2 !== 3 throws.
  const files = entries.flatMap((entry) => readReleaseFile(recordOrEmpty(entry)["url"], entry, scope) ?? []);
  const paths = files.map((file) => file.url);
  if (new Set(paths).size !== entries.length) throw new Error("Invalid critical file in release manifest");
  // The signed text lists files in manifest order, so a fixed order gives one file set one signed
  // text.
  if (!isStrictlyAscending(paths)) throw new Error("Release critical files must be strictly sorted");
  if (totalSize(files) > MAX_RELEASE_BYTES) throw new Error("Release exceeded its total size limit");
  for (const [name, matches] of Object.entries(REQUIRED_FILES)) {
    if (!paths.some(matches)) throw new Error(`Release is missing its ${name}`);
  }
  return files;
}

function validateReleaseSignature(signature: unknown, publicKeys: ReleasePublicKeys): ReleaseSignature {
  const { algorithm, keyId, value } = recordOrEmpty(signature);
  // Only own properties count, so an inherited name such as "constructor" is not taken for a key.
  const isKnownKey = typeof keyId === "string" && Object.hasOwn(publicKeys, keyId);
  const isBase64 = typeof value === "string" && RELEASE_SIGNATURE_PATTERN.test(value);
  if (algorithm !== RELEASE_SIGNATURE_ALGORITHM || !isKnownKey || !isBase64) {
    throw new Error("Release signature contract is invalid");
  }
  return { algorithm, keyId, value };
}

/**
 * The NUL separator keeps neighbouring values apart: 1 and 23 do not read the same as 12 and 3.
 */
const line = (...values: (string | number)[]) => values.join("\0");

/**
 * Hashes one line for compatibility, one for the entry page and one for each file. The files are
 * sorted first, so their order in the argument does not affect the id. The base path, entrypoint
 * path and signature are not part of it.
 */
export function calculateReleaseId(content: ReleaseContent): Promise<string> {
  const compatibility = line(
    "compatibility",
    content.minShellVersionCode,
    content.minWebViewMajor,
    content.widgetSchemaVersion,
    content.requiredCapabilities.join(","),
    content.rollout.basisPoints,
    content.rollout.salt,
  );
  const lines = [
    ...(content.schemaVersion === LEGACY_SCHEMA_VERSION ? [] : [compatibility]),
    line("entrypoint", content.entrypointSha256),
    ...sortedByUrl(content.files).map((file) => line(file.url, file.sha256, file.sizeBytes)),
  ];
  return sha256Digest(new TextEncoder().encode(lines.join("\n")));
}

/**
 * Builds the exact text that is signed. Signer and verifier must agree on every byte, including
 * the final line break.
 */
export function releaseManifestSigningPayload(manifest: SignedFields): string {
  // The property order here is the line order of the signed text, so moving or renaming a property
  // invalidates existing signatures. Joining with commas is unambiguous because the capability
  // pattern allows none.
  const fields = {
    schemaVersion: manifest.schemaVersion,
    releaseId: manifest.releaseId,
    basePath: manifest.basePath,
    entrypoint: manifest.entrypoint,
    entrypointSha256: manifest.entrypointSha256,
    minShellVersionCode: manifest.minShellVersionCode,
    minWebViewMajor: manifest.minWebViewMajor,
    requiredCapabilities: manifest.requiredCapabilities.join(","),
    widgetSchemaVersion: manifest.widgetSchemaVersion,
    rolloutBasisPoints: manifest.rollout.basisPoints,
    rolloutSalt: manifest.rollout.salt,
  };
  const lines = [
    RELEASE_SIGNATURE_DOMAIN,
    ...Object.entries(fields).map((field) => line(...field)),
    ...manifest.files.map((file) => line("file", file.url, file.sha256, file.sizeBytes)),
  ];
  return `${lines.join("\n")}\n`;
}

/** Never throws. */
export async function verifyReleaseManifestSignature(
  manifest: ReleaseManifest,
  publicKeys: ReleasePublicKeys,
): Promise<boolean> {
  const { schemaVersion, signature } = manifest;
  // A legacy manifest has a null signature and therefore no key, so it ends as false below.
  const publicKey = signature && publicKeys[signature.keyId];
  if (schemaVersion !== RELEASE_SCHEMA_VERSION || !publicKey) return false;
  try {
    const { subtle } = crypto;
    const key = await subtle.importKey("spki", decodeBase64(publicKey), SIGNATURE_SCHEME, false, ["verify"]);
    const payload = new TextEncoder().encode(releaseManifestSigningPayload(manifest));
    // The await keeps a rejection inside the try block. Without it, the caller would get the
    // rejection instead of false.
    return await subtle.verify(SIGNATURE_SCHEME, key, decodeBase64(signature.value), payload);
  } catch {
    return false;
  }
}

/** Runs every check on a manifest as the server publishes it. */
export async function verifyPublishedManifest(value: unknown, trust: ReleaseTrust): Promise<ReleaseManifest> {
  // This is stricter than validateReleaseManifest, which also accepts schema 1 and the numeric
  // string "2".
  if (recordOrEmpty(value)["schemaVersion"] !== RELEASE_SCHEMA_VERSION) {
    throw new Error("Network release manifest must use the current schema");
  }
  const manifest = validateReleaseManifest(value, trust);
  // Validation checked only the form of the id, so it is recomputed here to tie it to the listed
  // files and requirements.
  if ((await calculateReleaseId(manifest)) !== manifest.releaseId) {
    throw new Error("Release id did not match the declared file set");
  }
  if (!(await verifyReleaseManifestSignature(manifest, trust.publicKeys))) {
    throw new Error("Release manifest signature is invalid");
  }
  return manifest;
}

/** Compares the signed fields and the signature. */
export function sameReleaseManifest(left: ReleaseManifest, right: ReleaseManifest): boolean {
  // The digest of the cached entry page is left out, so a stored copy still equals the published
  // manifest. The signature is compared as JSON, which relies on validation building it with a
  // fixed property order.
  const describe = (manifest: ReleaseManifest) =>
    releaseManifestSigningPayload(manifest) + JSON.stringify(manifest.signature);
  return describe(left) === describe(right);
}
