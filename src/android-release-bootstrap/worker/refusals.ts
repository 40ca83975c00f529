/*
 * Builds the plain-text error responses for navigations that cannot start a release. Custom
 * headers tell the receiver what to do next: retry, reload or open the packaged copy. The two
 * responses that concern a damaged release also send a message to the window before they are
 * returned.
 */
import { findWindow, type WorkerContext } from "./context";

/** Asks the Android shell to open its packaged copy of the game. */
const PACKAGED_FALLBACK = { "X-Zelvo-Release-Rollback": "packaged-fallback-required" };

function refusal(status: number, text: string, headers: Record<string, string> = {}, statusText = "") {
  const plain = { "Cache-Control": "no-store", "Content-Type": "text/plain; charset=utf-8" };
  // The caller's headers are spread last and override the plain ones.
  return new Response(text, { status, statusText, headers: { ...plain, ...headers } });
}

export function candidateProbationUnavailableResponse(status: string): Response {
  // The header carries the reason for the refusal, such as `occupied`, and the caller is asked to
  // wait two seconds.
  const headers = { "Retry-After": "2", "X-Zelvo-Release-Probation": status };
  return refusal(409, "A verified release candidate cannot start another boot probation.", headers);
}

export function noCachedReleaseResponse(): Response {
  return refusal(504, "No verified cached release is available.");
}

/**
 * Unlike the cached-only refusal, this one asks for the packaged copy, because the rollback has
 * left no release to start.
 */
export function noReleaseAfterRollbackResponse(): Response {
  return refusal(504, "No verified cached release is available after rollback.", PACKAGED_FALLBACK);
}

export async function releaseReloadRequired(
  worker: WorkerContext,
  clientId: string,
  releaseId: string,
  reason: string,
): Promise<Response> {
  await askToReload(worker, clientId, releaseId, reason);
  const headers = { "X-Zelvo-Release-Reload": "required" };
  return refusal(409, "Zelvo release reload required", headers, "Release Reload Required");
}

export async function releaseEntrypointUnavailable(
  worker: WorkerContext,
  clientId: string,
  releaseId: string,
) {
  await askToReload(worker, clientId, releaseId, "release-entrypoint-missing");
  return refusal(504, "Verified release entrypoint is unavailable.", PACKAGED_FALLBACK);
}

async function askToReload(worker: WorkerContext, clientId: string, releaseId: string, reason: string) {
  // The window may not be found, since its page is still being requested. The message is then
  // skipped and the response alone carries the news.
  const window = await findWindow(worker, clientId);
  window?.postMessage({ type: "ZELVO_RELEASE_RELOAD_REQUIRED", releaseId, reason });
}
