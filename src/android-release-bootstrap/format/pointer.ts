/*
 * Builds the pointer that names the current stable release, and checks one that was received. Both
 * directions derive the file paths from the release id through releaseUrls, so a pointer passes
 * only if its paths equal those that createStablePointer would write for the same id. The stored
 * paths carry no origin; validation returns absolute URLs for the origin it is given.
 */
import { recordOrEmpty } from "../../shared/records";
import {
  isReleaseId,
  RELEASE_ENTRYPOINT_NAME,
  RELEASE_MANIFEST_NAME,
  RELEASE_STABLE_POINTER_SCHEMA_VERSION,
  releaseBasePath,
} from "./constants";
import { integerIn, pathInScope } from "./files";

/** Where the stable release is downloaded from. The URLs are absolute. */
export interface ReleaseSource {
  releaseId: string;
  /** Increases with every change of the pointer, even when it returns to an older release. */
  generation: number;
  artifactBase: string;
  manifestUrl: string;
  entrypointUrl: string;
}

export function createStablePointer(releaseId: string, generation: number, previousReleaseId = "") {
  return {
    schemaVersion: RELEASE_STABLE_POINTER_SCHEMA_VERSION,
    channel: "stable",
    generation,
    releaseId,
    previousReleaseId,
    ...releaseUrls(releaseBasePath(releaseId)),
  };
}

/**
 * Ids are lowercased before the check, and a missing previous id counts as none. A falsy
 * generation is refused.
 */
export function validateStablePointer(value: unknown, origin: string): ReleaseSource {
  const pointer = recordOrEmpty(value);
  const generation = integerIn(pointer["generation"], 1);
  const releaseId = String(pointer["releaseId"]).toLowerCase();
  const previousReleaseId = String(pointer["previousReleaseId"] ?? "").toLowerCase();
  if (
    pointer["schemaVersion"] !== RELEASE_STABLE_POINTER_SCHEMA_VERSION ||
    pointer["channel"] !== "stable" ||
    !generation ||
    !isReleaseId(releaseId) ||
    (previousReleaseId !== "" && !isReleaseId(previousReleaseId))
  ) {
    throw new Error("Stable release pointer contract is invalid");
  }
  const base = releaseBasePath(releaseId);
  // The pointer's own paths are only compared. The result is built again from the id.
  for (const [field, path] of Object.entries(releaseUrls(base))) {
    if (pathInScope(pointer[field], `${origin}/`) !== path) {
      throw new Error("Stable release pointer paths are invalid");
    }
  }
  return { releaseId, generation, ...releaseUrls(origin + base) };
}

/**
 * Plain concatenation: no separator is added between base and name.
 */
function releaseUrls(artifactBase: string) {
  return {
    artifactBase,
    manifestUrl: artifactBase + RELEASE_MANIFEST_NAME,
    entrypointUrl: artifactBase + RELEASE_ENTRYPOINT_NAME,
  };
}
