import { readReleaseTag } from "../client/release-tags";
import type { ReleaseMessage, ReleaseReply } from "../format/messages";

export interface WatchdogDeps {
  window: Pick<Window, "addEventListener">;
  document: Document;
  send(message: ReleaseMessage): Promise<ReleaseReply>;
  isServerAnswering(): Promise<boolean>;
  reload(): void;
}

/** Counted only while the release itself is at work: the page is visible and awaits neither player nor server. */
const BOOT_LIMIT_SECONDS = 60;
/** An active release has no boot attempt, but the worker wants a well-formed id. */
const NO_ATTEMPT_ID = "0".repeat(32);

/** Judges whether the release starts. Returns the globals that the game reads, or null outside a release. */
export function startWatchdog({ window, document, send, isServerAnswering, reload }: WatchdogDeps) {
  const releaseId = readReleaseTag(document, "release");
  if (!releaseId) return null;
  const attemptId = readReleaseTag(document, "release-attempt") || NO_ATTEMPT_ID;
  const context = { role: readReleaseTag(document, "release-role"), blocked: false };
  const isCandidate = context.role === "candidate";
  let isDecided = false;
  let seconds = 0;
  const pendingRequests = new Set<Promise<unknown>>();

  const isWaiting = () =>
    document.hidden || pendingRequests.size > 0 || document.querySelector("dialog[open]") !== null;
  const timer = setInterval(() => {
    if (!isWaiting()) seconds += 1;
    if (seconds >= BOOT_LIMIT_SECONDS) void rejectUnlessOutage();
  }, 1000);

  /** Returns true only the first time. */
  function decide(): boolean {
    if (isDecided) return false;
    isDecided = true;
    clearInterval(timer);
    return true;
  }

  async function reject(): Promise<void> {
    if (!decide()) return;
    context.blocked = isCandidate;
    const { ok } = await send({ type: "ZELVO_RELEASE_REJECT", releaseId, attemptId });
    // Without a rollback, a reload would only start the same active release again.
    if (ok || isCandidate) reload();
  }

  /** An outage proves nothing about the release, which stays on probation until it gets ready. */
  async function rejectUnlessOutage(): Promise<void> {
    clearInterval(timer);
    if (!isDecided && (await isServerAnswering())) await reject();
  }

  /** A script that did not load, or one of the page's own that threw. */
  function isScriptFailure({ target, filename }: ErrorEvent): boolean {
    const scripts = [...document.querySelectorAll("script")];
    return scripts.some((script) => script === target || (filename && script.src === filename));
  }

  window.addEventListener("error", (event) => isScriptFailure(event) && reject(), { capture: true });
  // The bundler reports a failed import() with this event.
  window.addEventListener("vite:preloadError", reject);

  return {
    __zelvoReleaseContext: context,
    __zelvoReleaseReady(): void {
      if (decide() && isCandidate) void send({ type: "ZELVO_RELEASE_COMMIT", releaseId, attemptId });
    },
    /** Rejects at once, since the error screen's retry would restart the time limit. */
    __zelvoReleaseFailed(): void {
      if (isCandidate) void rejectUnlessOutage();
    },
    /** The time limit stands still until the server has answered this request. */
    __zelvoReleaseRequest(response: Promise<unknown>): void {
      const end = () => pendingRequests.delete(response);
      pendingRequests.add(response);
      response.then(end, end);
    },
  };
}
