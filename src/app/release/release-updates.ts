import { readCohortSeed } from "../../android-release-bootstrap/client/cohort-seed";
import {
  DEEP_LINK_PARAMETERS,
  withCarriedParameters,
} from "../../android-release-bootstrap/client/game-address";
import { sendReleaseMessage } from "../../android-release-bootstrap/client/release-channel";
import { readReleaseTag } from "../../android-release-bootstrap/client/release-tags";
import { WORKER_NAME } from "../../android-release-bootstrap/format/constants";
import { integerIn } from "../../android-release-bootstrap/format/files";
import type { ReleaseReply } from "../../android-release-bootstrap/format/messages";
import { lazy } from "../../shared/lazy";
import { finiteOr } from "../../shared/numbers";
import { createKeyValueStore, type StorageArea } from "../../shared/storage";
import { MINUTE_MS } from "../../shared/time";
import type { AndroidShell } from "../widget/android-shell";

export interface ReleaseUpdatesDeps {
  /** Absent where the browser has none, such as on plain HTTP. */
  container: ServiceWorkerContainer | undefined;
  bridge: AndroidShell["AndroidWidget"];
  openStorage(): StorageArea;
  document: Pick<Document, "documentElement" | "querySelector">;
  location: Pick<Location, "href" | "replace" | "reload">;
  now(): number;
}

export type ReleaseUpdates = ReturnType<typeof createReleaseUpdates>;

const RELOAD_KEY = "zelvo_release_reload_requested_at";
const RELOAD_GUARD_MS = MINUTE_MS;
/** The check found a release that the worker can serve. */
const SERVABLE_STATUSES = ["active", "candidate", "staged"];
const SHORT_ID_LENGTH = 12;
const UNRELEASED_BUILD_LABEL = "v042bc78c";

/** Keeps the page on the newest release that the worker has verified. */
export function createReleaseUpdates({
  container,
  bridge,
  openStorage,
  document,
  location,
  now,
}: ReleaseUpdatesDeps) {
  const storage = createKeyValueStore(openStorage);
  const pageGeneration = integerIn(readReleaseTag(document, "release-generation"), 1) ?? 0;
  let newestGeneration = pageGeneration;

  /** The Android shell pins its own copy of the worker, which the page must not replace. */
  const registration = lazy(async () => {
    if (!container) throw new Error("APK-pinned release worker is unavailable");
    if (!bridge) await container.register(`/${WORKER_NAME}`, { scope: "/", updateViaCache: "none" });
    return container.ready;
  });

  function cohortSeed(): string {
    try {
      return readCohortSeed(bridge, openStorage);
    } catch {
      return "";
    }
  }

  /** At most once a minute across all tabs. If the time cannot be stored, a reload could loop, so there is none. */
  function reloadGuarded(): void {
    const elapsedMs = now() - finiteOr(storage.get(RELOAD_KEY), Number.NEGATIVE_INFINITY);
    if (Math.abs(elapsedMs) >= RELOAD_GUARD_MS && storage.set(RELOAD_KEY, String(now()))) location.reload();
  }

  async function adoptStableRelease(): Promise<void> {
    const worker = (await container?.ready)?.active;
    const reply = worker && (await sendReleaseMessage(worker, { type: "ZELVO_RELEASE_ADOPT" }));
    if (!reply || reply.status === "adopted") reloadGuarded();
  }

  return {
    registration,
    reloadGuarded,
    buildVersionLabel: pageGeneration ? `Version ${pageGeneration}` : UNRELEASED_BUILD_LABEL,

    /** Asks the worker to stage the stable release. */
    async check(): Promise<ReleaseReply> {
      const { active } = await registration();
      if (!active) return { ok: false, status: "worker-not-ready" };
      return sendReleaseMessage(active, { type: "ZELVO_RELEASE_CHECK", cohortSeed: cohortSeed() });
    },

    /** Leaves the Android app's packaged copy of the game for a verified release. Returns whether it did. */
    handOverPackagedClient({ ok, status = "", releaseId = "" }: ReleaseReply): boolean {
      const isPackaged = document.documentElement.dataset["zelvoPackagedClient"] === "true";
      if (!isPackaged || !ok || !SERVABLE_STATUSES.includes(status)) return false;
      const url = withCarriedParameters("/", location.href, DEEP_LINK_PARAMETERS);
      url.searchParams.set("client", `android-release-${releaseId.slice(0, SHORT_ID_LENGTH)}`);
      location.replace(url);
      return true;
    },

    observeServerReleaseGeneration(generation: number): void {
      if (!Number.isSafeInteger(generation) || generation <= newestGeneration) return;
      newestGeneration = generation;
      void adoptStableRelease();
    },
  };
}
