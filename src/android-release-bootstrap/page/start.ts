/*
 * Takes the page from registering the worker to opening the game. One attempt, startOnce, goes
 * through fixed stages: registration, control of the page, staging, and a last look at the
 * worker's state. Control must come before staging because messages go to the controller. Errors
 * travel up to withRetries, which may repeat the whole attempt, and the final one becomes a plain
 * result in failSafely.
 */
import { createKeyValueStore, type StorageArea } from "../../shared/storage";
import { type InstallationBridge, readCohortSeed } from "../client/cohort-seed";
import { DEEP_LINK_PARAMETERS, withCarriedParameters } from "../client/game-address";
import { exchangeWithWorker } from "../client/release-channel";
import { isReleaseId, WORKER_NAME } from "../format/constants";
import type { ReleaseMessage, ReleaseReply } from "../format/messages";
import {
  failureReason,
  INVALID_REPLY,
  isStorageBlockedError,
  isTimeout,
  isTransientStartError,
  NO_CHANNEL,
  TIMED_OUT,
  withRetries,
  withTimeout,
} from "./failures";
import type { BootstrapScreen } from "./screen";

export interface BootstrapDeps {
  /** The shell's own copy of the page: its worker covers the whole site, and the shell handles retries. */
  isPinned: boolean;
  /** Throws if site data is blocked. */
  serviceWorker(): ServiceWorkerContainer | undefined;
  isServerAnswering(): Promise<boolean>;
  /**
   * The storages come as functions because merely reading the browser's property can throw when
   * site data is blocked.
   */
  localStorage(): StorageArea;
  sessionStorage(): StorageArea;
  bridge: (InstallationBridge & { reportIncompatibleRelease?(text: string): void }) | undefined;
  location: Pick<Location, "href" | "replace" | "reload">;
  screen: BootstrapScreen;
}

/**
 * With `reloading` the page is about to be replaced by itself, so there is neither a status nor a
 * failure to show.
 */
export type Completion =
  { ok: true; status: string } | { ok: true; reloading: true } | { ok: false; reason: string };

const REGISTRATION_TIMEOUT_MS = 15_000;
/**
 * Up to six attempts, with 30 seconds of pauses in all.
 */
const REGISTRATION_RETRY_DELAYS_MS = [1000, 2000, 4000, 8000, 15_000];
const CONTROLLER_TIMEOUT_MS = 15_000;
/** The reply to a check waits for the download of a whole release. */
const OPERATION_TIMEOUT_MS = 180_000;
/**
 * These pauses lie between whole starts, so a page that is not pinned gets up to three.
 */
const START_RETRY_DELAYS_MS = [3000, 8000];

/** The status of a start without a release check. */
const CACHED = "cached-active";
/**
 * Set just before the reload and removed once the worker has control, so a later loss of control
 * can reload again.
 */
const RECLAIM_CONTROL_KEY = "zelvo_bootstrap_reclaim_pending";
const CARRIED_PARAMETERS = ["client", ...DEEP_LINK_PARAMETERS, "zelvoCachedActive"];

/** Installs the worker, has it verify a release, and moves on to the game. Never rejects. */
export function startVerifiedRelease(deps: BootstrapDeps): Promise<Completion> {
  const { isPinned, bridge, location, screen } = deps;
  const workerUrl = new URL(WORKER_NAME, location.href).href;
  // From /folder/bootstrap.html, "../" gives the site root and "./" gives /folder/. A scope above
  // the script's own folder needs the server's Service-Worker-Allowed header, or registration
  // fails.
  const scope = new URL(isPinned ? "../" : "./", location.href).href;
  const session = createKeyValueStore(deps.sessionStorage);

  async function startOnce(): Promise<Completion> {
    const container = deps.serviceWorker();
    if (!container) throw new Error("Service Worker não é suportado neste navegador");
    screen.setStatus("registering");
    // Started before the registration and awaited after it, so the two waits overlap.
    const answer = deps.isServerAnswering();
    const registration = await registerWorkerWithRetry(container);
    if (!registration?.update) throw new Error("Atualização obrigatória do worker indisponível");
    const isOnline = await answer;
    // Skipped when offline: a failed fetch of the script would reject and end a start that an
    // installed release could still complete.
    if (isOnline) await registration.update();
    // `ready` has no time limit of its own and does not reject.
    await withTimeout(container.ready, CONTROLLER_TIMEOUT_MS, "Ativação do atualizador");
    try {
      await waitForController(container, registration);
    } catch (error) {
      // A forced reload bypasses the worker; an ordinary one restores its control.
      if (!registration.active || container.controller || !reclaimControlOnce()) throw error;
      // Returning, not throwing, keeps the failure screen away while the page reloads.
      return { ok: true, reloading: true };
    }
    session.remove(RECLAIM_CONTROL_KEY);

    screen.setStatus("staging");
    const isCachedOnly = new URL(location.href).searchParams.get("zelvoCachedActive") === "1";
    const status = isCachedOnly ? CACHED : await stageUnlessOffline(container, isOnline);
    // Asked again after staging, and for the first time on the cached-only path. Either a
    // candidate or an active release will do.
    if (!(await hasRelease(container))) throw new Error("Nenhum release verificado está pronto para iniciar");
    screen.setStatus("starting");
    // Replacing the history entry keeps the Back button from returning to this page.
    location.replace(withCarriedParameters(scope, location.href, CARRIED_PARAMETERS));
    return { ok: true, status };
  }

  // Quick failures are tried again here. A timeout has already used 15 seconds and is left to the
  // outer retries, and blocked storage needs the player to act.
  function registerWorkerWithRetry(container: ServiceWorkerContainer) {
    const register = () => container.register(workerUrl, { scope, updateViaCache: "none" });
    return withRetries(
      () => withTimeout(register(), REGISTRATION_TIMEOUT_MS, "Registro do atualizador"),
      REGISTRATION_RETRY_DELAYS_MS,
      (error) => !isTimeout(error) && !isStorageBlockedError(error),
    );
  }

  // Looks once straight away, then after each event, because control may already be there. Adding
  // the same listener to a worker twice has no effect, so `check` can subscribe again on each run.
  function waitForController(container: ServiceWorkerContainer, registration: ServiceWorkerRegistration) {
    const controlled = new Promise<void>((resolve) => {
      function check(): void {
        const { installing, waiting, active } = registration;
        // A worker still installing or waiting is about to take over, so control counts only after
        // it has moved on.
        const isSettled = !installing && !waiting && registration.scope === scope;
        if (isSettled && [active, container.controller].every(isExpectedWorker)) resolve();
        // The controller changes while its worker is still activating, so watch the workers' states too.
        for (const worker of [installing, waiting, active]) worker?.addEventListener("statechange", check);
      }
      container.addEventListener("controllerchange", check);
      check();
    });
    return withTimeout(controlled, CONTROLLER_TIMEOUT_MS, "Controle do atualizador");
  }

  function isExpectedWorker(worker: ServiceWorker | null): boolean {
    return worker?.scriptURL === workerUrl && worker.state === "activated";
  }

  /** Reloads at most once per tab. Returns whether it did. */
  function reclaimControlOnce(): boolean {
    // If the mark cannot be stored there is no reload, since the next start could not tell that
    // one had happened and would reload again.
    if (session.get(RECLAIM_CONTROL_KEY) === "1" || !session.set(RECLAIM_CONTROL_KEY, "1")) return false;
    location.reload();
    return true;
  }

  /** Without an answer from the server, an installed release will do. The worker verifies it before serving it. */
  async function stageUnlessOffline(container: ServiceWorkerContainer, isOnline: boolean): Promise<string> {
    // Read before staging, because the answer decides whether a later failure may fall back to the
    // installed release.
    const isInstalled = await hasRelease(container);
    if (isInstalled && !isOnline) return CACHED;
    try {
      // The `await` matters: without it a rejection would leave the function without reaching the
      // catch.
      return await stageRelease(container);
    } catch (error) {
      // The connection may have failed during the download.
      if (isInstalled && !(await deps.isServerAnswering())) return CACHED;
      throw error;
    }
  }

  // A refusal with status "lost" and no reason reads "Release stable recusado: lost". It is not a
  // transient error, so the start is not repeated.
  async function stageRelease(container: ServiceWorkerContainer): Promise<string> {
    const check = { type: "ZELVO_RELEASE_CHECK", channel: "stable", cohortSeed: cohortSeed() } as const;
    const { ok, status, reason } = await postReleaseMessage(container, check);
    if (ok) return status ?? "ready";
    throw new Error(`Release stable recusado: ${status ?? "sem resposta"}${reason ? ` — ${reason}` : ""}`);
  }

  function cohortSeed(): string {
    try {
      return readCohortSeed(bridge, deps.localStorage);
    } catch (error) {
      // The original text stays inside the new message, where isStorageBlockedError can still
      // match its wording.
      throw new Error(`Não foi possível criar o identificador de rollout: ${failureReason(error)}`);
    }
  }

  // Runs only while a retry remains, so it can also set the screen back for the next attempt.
  function shouldStartAgain(error: unknown): boolean {
    screen.setStatus("registering");
    return isTransientStartError(error);
  }

  function failSafely(error: unknown): Completion {
    const reason = failureReason(error);
    screen.showFailure(reason, isStorageBlockedError(error));
    try {
      bridge?.reportIncompatibleRelease?.(`bootstrap-${reason}`);
    } catch {
      // The screen already shows the failure.
    }
    return { ok: false, reason };
  }

  // An empty list means a single attempt.
  return withRetries(startOnce, isPinned ? [] : START_RETRY_DELAYS_MS, shouldStartAgain).catch(failSafely);
}

/**
 * An unusable reply throws instead of giving false, so an unknown state is not taken for a device
 * without a release.
 */
async function hasRelease(container: ServiceWorkerContainer): Promise<boolean> {
  const { ok, state } = await postReleaseMessage(container, {
    type: "ZELVO_RELEASE_STATUS",
    channel: "stable",
  });
  if (!ok || !state) throw new Error("Estado verificado do release indisponível");
  return [state.candidateReleaseId, state.activeReleaseId].some(isReleaseId);
}

async function postReleaseMessage(
  { controller }: ServiceWorkerContainer,
  message: ReleaseMessage,
): Promise<ReleaseReply> {
  // The controller is read anew for each message, and losing it counts as transient.
  if (!controller) throw new Error(NO_CHANNEL);
  const exchange = await exchangeWithWorker(controller, message, OPERATION_TIMEOUT_MS);
  // An empty reply becomes a refusal without a status, which stageRelease reports as "sem
  // resposta".
  if (exchange.outcome === "reply") return exchange.reply ?? { ok: false };
  if (exchange.outcome === "failed") throw exchange.error;
  throw new Error(exchange.outcome === "timeout" ? `Resposta do atualizador ${TIMED_OUT}` : INVALID_REPLY);
}
