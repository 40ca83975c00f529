/*
 * Decides whether an Android shell can run a release and whether an installation falls inside its
 * rollout. Validation turns untyped manifest fields into normalised requirements, while the user
 * agent is parsed separately into what the shell offers. The evaluation compares the two and names
 * the first requirement that is not met. The rollout test is independent of that and needs just
 * the share, the salt and a seed.
 */
import { fnv1a } from "../../shared/random";
import { recordOrEmpty } from "../../shared/records";
import { FULL_ROLLOUT, RELEASE_CAPABILITY_PATTERN, RELEASE_ROLLOUT_SALT_PATTERN } from "./constants";
import { integerIn, isStrictlyAscending } from "./files";

export interface Rollout {
  basisPoints: number;
  salt: string;
}

/** What a release needs of the Android shell, and which players get it. */
export interface ReleaseCompatibility {
  minShellVersionCode: number;
  minWebViewMajor: number;
  requiredCapabilities: string[];
  widgetSchemaVersion: number;
  rollout: Rollout;
}

export interface AndroidRuntimeEnvironment {
  shellVersionCode: number;
  webViewMajor: number;
  capabilities: ReadonlySet<string>;
  widgetSchemaVersion: number;
}

const MAX_SHELL_VERSION = 1_000_000;
const MAX_VERSION = 10_000;
const MAX_CAPABILITIES = 32;

/** The first shell sent only this token; its abilities are implied. */
const LEGACY_SHELL = { token: "ZelvoAndroid/0.1", version: 16, capabilities: "widget-state-v1", widget: 1 };

export function validateReleaseCompatibility(value: Record<string, unknown>): ReleaseCompatibility {
  const minShellVersionCode = integerIn(value["minShellVersionCode"], 0, MAX_SHELL_VERSION);
  const minWebViewMajor = integerIn(value["minWebViewMajor"], 0, MAX_VERSION);
  const widgetSchemaVersion = integerIn(value["widgetSchemaVersion"], 1, MAX_VERSION);
  if (minShellVersionCode === null || minWebViewMajor === null || widgetSchemaVersion === null) {
    throw new Error("Release compatibility version requirements are invalid");
  }
  const listed = value["requiredCapabilities"];
  // A value that is not an array becomes null, which fails the check below. An empty array passes,
  // because a release may need no capabilities.
  const requiredCapabilities = Array.isArray(listed) ? listed.map(String) : null;
  if (
    !requiredCapabilities?.every((name) => RELEASE_CAPABILITY_PATTERN.test(name)) ||
    requiredCapabilities.length > MAX_CAPABILITIES ||
    !isStrictlyAscending(requiredCapabilities)
  ) {
    throw new Error("Release capability requirements are invalid");
  }
  const { basisPoints: points, salt } = recordOrEmpty(value["rollout"]);
  const basisPoints = integerIn(points, 0, FULL_ROLLOUT);
  if (basisPoints === null || typeof salt !== "string" || !RELEASE_ROLLOUT_SALT_PATTERN.test(salt)) {
    throw new Error("Release rollout contract is invalid");
  }
  const rollout = { basisPoints, salt };
  return { minShellVersionCode, minWebViewMajor, requiredCapabilities, widgetSchemaVersion, rollout };
}

/** Returns null in a plain browser. */
export function readAndroidRuntimeEnvironment(userAgent: string): AndroidRuntimeEnvironment | null {
  const tokens = userAgent.split(/\s+/);
  // Gives the first capture in token order. Tokens that do not match yield undefined and are
  // skipped.
  const find = (pattern: RegExp) => tokens.map((token) => pattern.exec(token)?.[1]).find(Boolean);
  const version = find(/^ZelvoAndroid\/(\d+)$/);
  // The legacy token has a dot in its version, so the digits-only pattern above misses it and it
  // needs this exact comparison.
  const legacy = !version && tokens.includes(LEGACY_SHELL.token) ? LEGACY_SHELL : undefined;
  if (!version && !legacy) return null;
  const capabilities = find(/^ZelvoCaps\/([\w.,-]+)$/i) ?? legacy?.capabilities ?? "";
  return {
    shellVersionCode: Number(version ?? legacy?.version),
    webViewMajor: Number(find(/^Chrome\/(\d+)/i) ?? 0),
    capabilities: new Set(capabilities.split(",").filter((name) => RELEASE_CAPABILITY_PATTERN.test(name))),
    widgetSchemaVersion: Number(find(/^ZelvoWidget\/(\d+)$/) ?? legacy?.widget ?? 0),
  };
}

export function evaluateRuntimeCompatibility(
  needs: ReleaseCompatibility,
  shell: AndroidRuntimeEnvironment | null,
): { ok: boolean; reason: string } {
  if (!shell) return { ok: true, reason: "web-runtime" };
  // The order matters, because the first failure becomes the reason. Both versions are minimums,
  // but the widget schema must be equal, so a newer one fails too.
  const checks = {
    "shell-version": shell.shellVersionCode >= needs.minShellVersionCode,
    "webview-version": shell.webViewMajor >= needs.minWebViewMajor,
    "widget-schema": shell.widgetSchemaVersion === needs.widgetSchemaVersion,
    capability: needs.requiredCapabilities.every((name) => shell.capabilities.has(name)),
  };
  const failed = Object.entries(checks).find(([, isMet]) => !isMet)?.[0];
  return { ok: !failed, reason: failed ?? "compatible" };
}

export function isReleaseRolloutEligible({ basisPoints, salt }: Rollout, cohortSeed: string): boolean {
  if (basisPoints >= FULL_ROLLOUT) return true;
  const seed = cohortSeed.trim();
  // The hash gives an installation a stable bucket below 10,000. With 731 basis points, bucket 730
  // is in and bucket 731 is out. Raising the share under the same salt keeps those already in,
  // while a new salt reshuffles them. A blank seed stays out of a partial rollout.
  return seed !== "" && fnv1a(`${salt}:${seed}`) % FULL_ROLLOUT < basisPoints;
}
