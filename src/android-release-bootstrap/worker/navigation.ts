/*
 * Answers a navigation with the public site, a stored release or a refusal. Addresses other than
 * the game's root page go to the network. For the root page, a requested rollback comes first,
 * then the adoption of a stable release, then the choice between candidate and active release,
 * because each step can change the state that the next one reads. The chosen release is verified
 * in full before the window is bound to it and gets its page.
 */
import { isReleaseId } from "../format/constants";
import { resolveUrl } from "../format/files";
import type { ReleaseReply } from "../format/messages";
import {
  bindClient,
  bindClientsToPublic,
  clearClientReleaseBinding,
  PUBLIC_CLIENT_BINDING,
} from "./bindings";
import type { WorkerContext } from "./context";
import { type EntryTarget, injectReleaseContext } from "./entry-page";
import { prepareCandidateBootAttempt, rejectCandidate } from "./probation";
import { networkFirstNavigation } from "./public-site";
import {
  candidateProbationUnavailableResponse,
  noCachedReleaseResponse,
  noReleaseAfterRollbackResponse,
  releaseEntrypointUnavailable,
  releaseReloadRequired,
} from "./refusals";
import { getReleaseManifestForAssetRouting, matchInRelease, readCompleteRelease } from "./release-cache";
import { readReleaseState } from "./state";

export interface Navigation {
  request: Request;
  /** The window that the navigation creates. */
  clientId: string;
  /** That window and the one that started the navigation. */
  relatedIds: readonly string[];
}

/** Decides which release a window starts, and serves its entry page. */
export async function releaseAwareNavigation(
  worker: WorkerContext,
  { request, clientId, relatedIds }: Navigation,
  adoptStableRelease: () => Promise<ReleaseReply>,
): Promise<Response> {
  if (!isReleaseEntrypointNavigation(worker, request.url)) {
    const response = await networkFirstNavigation(worker, request);
    // A redirect can end at the entry page, so the final address decides about the binding. A
    // response without an address of its own counts under the requested one.
    if (response.ok && !isReleaseEntrypointNavigation(worker, response.url || request.url)) {
      await bindClientsToPublic(worker, relatedIds, clientId);
    }
    return response;
  }

  const isCachedOnly = new URL(request.url).searchParams.get("zelvoCachedActive") === "1";
  const rollbackId = requestedRollback(worker, request);
  // The rejection must finish before the target is chosen, or this window could start the release
  // that it asked to leave. A refused rejection does not stop the navigation.
  if (rollbackId) await rejectCandidate(worker, rollbackId);
  const adoption = rollbackId || isCachedOnly ? null : await adoptStableRelease();
  // A candidate needs the server for its images. Without it, a sound one would fail its probation.
  const prefersActive =
    adoption?.status === "pointer-unavailable" && (await readReleaseState(worker)).activeReleaseId !== "";

  // The candidate is skipped for a cached-only start, and also when the pointer is unavailable
  // while an active release exists. With no active release the candidate is still tried.
  const { target, probationRefusal } = await chooseTarget(worker, clientId, isCachedOnly || prefersActive);
  if (!target) {
    // Without a target, an earlier binding must not keep routing this window to a release.
    await clearClientReleaseBinding(worker, clientId);
    if (probationRefusal) return candidateProbationUnavailableResponse(probationRefusal);
    if (rollbackId) return noReleaseAfterRollbackResponse();
    return isCachedOnly ? noCachedReleaseResponse() : networkFirstNavigation(worker, request);
  }

  const { releaseId } = target;
  // The manifest may come from memory, but the page, the files and the stored manifest are read
  // and checked again here.
  const manifest = await getReleaseManifestForAssetRouting(worker, releaseId);
  const entry = manifest && (await readCompleteRelease(worker, manifest));
  if (entry) {
    await bindClient(worker, clientId, releaseId);
    return injectReleaseContext(entry, target, manifest);
  }
  // The release is damaged. The shell has a packaged copy to fall back on; a browser has only the network.
  if (!worker.shell && !isCachedOnly) {
    await bindClient(worker, clientId, PUBLIC_CLIENT_BINDING);
    return networkFirstNavigation(worker, request);
  }
  // Only the presence of the entry page is tested here. If it is missing, the binding is dropped
  // and the reply asks for the packaged copy; if it is present but the release failed
  // verification, the reply asks for a reload.
  if (!(await matchInRelease(worker, releaseId, worker.scope))) {
    await clearClientReleaseBinding(worker, clientId);
    return releaseEntrypointUnavailable(worker, clientId, releaseId);
  }
  const reason = manifest ? "release-cache-incomplete" : "release-cache-missing";
  return releaseReloadRequired(worker, clientId, releaseId, reason);
}

/** The candidate if this window gets its probation, otherwise the active release. */
async function chooseTarget(
  worker: WorkerContext,
  clientId: string,
  skipsCandidate: boolean,
): Promise<{ target: EntryTarget | null; probationRefusal?: string }> {
  const { candidateReleaseId: releaseId, candidateGeneration: generation } = await readReleaseState(worker);
  const probation =
    releaseId && !skipsCandidate ? await prepareCandidateBootAttempt(worker, releaseId, clientId) : undefined;
  if (probation?.ok) {
    return { target: { releaseId, generation, role: "candidate", attemptId: probation.attemptId } };
  }
  // The state is read a second time because it may have changed while the probation was being
  // prepared, for example through a commit in another window.
  const { activeReleaseId, activeGeneration } = await readReleaseState(worker);
  // The refusal matters only when there is nothing else to start; an active release hides it.
  if (!activeReleaseId) return { target: null, probationRefusal: probation?.status };
  return { target: { releaseId: activeReleaseId, generation: activeGeneration, role: "active" } };
}

/** A link from another site must not be able to roll a release back. */
function requestedRollback({ origin }: WorkerContext, { url, referrer }: Request): string | null {
  const releaseId = new URL(url).searchParams.get("zelvoRollback");
  // An empty referrer also fails, so a typed address cannot trigger a rollback.
  const isFromGame = referrer !== "" && resolveUrl(referrer, origin)?.origin === origin;
  return isFromGame && isReleaseId(releaseId) ? releaseId : null;
}

function isReleaseEntrypointNavigation({ scope }: WorkerContext, url: string): boolean {
  const root = new URL(scope).pathname;
  return [root, `${root}index.html`].includes(new URL(url).pathname);
}
