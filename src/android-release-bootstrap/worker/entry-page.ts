/*
 * Turns a stored entry page into the response that a window starts from. The release's identity
 * and limits go into meta tags after the opening head tag, and one nonce is written into both the
 * script tags and the policy header, so the two must come from the same call.
 */
import { CHECKOUT_ORIGIN } from "../../shared/checkout-origin";
import type { ReleaseManifest } from "../format/manifest";
import { randomHex } from "./probation";

/** The release that a window is about to start. */
export interface EntryTarget {
  releaseId: string;
  role: "active" | "candidate";
  /** 0 if unknown. */
  generation: number;
  attemptId?: string;
}

/**
 * 18 bytes give a nonce of 36 hex characters.
 */
const NONCE_BYTES = 18;
const HEAD_TAG = /<head(?:\s[^>]*)?>/i;
/**
 * The match ends after the tag name, so attributes survive: `<script src="a.js">` becomes `<script
 * nonce="…" src="a.js">`. A tag that already has a nonce is skipped.
 */
const SCRIPT_WITHOUT_NONCE = /<script\b(?![^>]*\bnonce=)/gi;

/** Builds the entry response: the verified page with the release's meta tags, under a fresh script nonce. */
export function injectReleaseContext(
  entry: { html: string; headers: Headers },
  { releaseId, role, generation, attemptId }: EntryTarget,
  manifest: ReleaseManifest,
): Response {
  // Validation limits these values to characters that need no escaping.
  const tags = Object.entries({
    "zelvo-release": releaseId,
    "zelvo-release-role": role,
    "zelvo-release-generation": generation || undefined,
    "zelvo-release-attempt": attemptId,
    "zelvo-min-shell-version-code": manifest.minShellVersionCode,
    "zelvo-min-webview-major": manifest.minWebViewMajor,
    "zelvo-required-capabilities": manifest.requiredCapabilities.join(","),
    "zelvo-widget-schema-version": manifest.widgetSchemaVersion,
    "zelvo-rollout-basis-points": manifest.rollout.basisPoints,
    "zelvo-rollout-salt": manifest.rollout.salt,
  }).map(([name, content]) => (content === undefined ? "" : `<meta name="${name}" content="${content}">`));
  const nonce = randomHex(NONCE_BYTES);
  // The function form inserts the tags literally; a replacement string would give `$` sequences a
  // special meaning.
  const html = entry.html
    .replace(HEAD_TAG, (head) => head + tags.join(""))
    .replace(SCRIPT_WITHOUT_NONCE, `<script nonce="${nonce}"`);
  // A copy, so the caller's headers stay unchanged.
  const headers = new Headers(entry.headers);
  // A stored page would repeat its nonce, which must be fresh for each response.
  headers.set("Cache-Control", "no-store");
  headers.set("Content-Type", "text/html; charset=utf-8");
  headers.set("Content-Security-Policy", releaseNavigationCsp(nonce));
  return new Response(html, { headers });
}

function releaseNavigationCsp(nonce: string): string {
  return [
    "default-src 'self'",
    "base-uri 'self'",
    "frame-ancestors 'none'",
    "object-src 'none'",
    `script-src 'self' 'nonce-${nonce}'`,
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob: https:",
    "font-src 'self' data:",
    "media-src 'self' blob:",
    "connect-src 'self' https:",
    "worker-src 'self' blob:",
    "frame-src 'self' https:",
    `form-action 'self' ${CHECKOUT_ORIGIN}`,
  ].join("; ");
}
