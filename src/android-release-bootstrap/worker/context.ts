import { chainByKey, type KeyedQueue } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import { type AndroidRuntimeEnvironment, readAndroidRuntimeEnvironment } from "../format/compatibility";
import type { IntegrityMap } from "../format/integrity";
import type { ReleaseManifest, ReleaseTrust } from "../format/manifest";
import type { WorkerMessage } from "../format/messages";

export interface GameWindow {
  readonly id: string;
  postMessage(message: WorkerMessage): void;
}

/** What the worker needs of the browser. */
export interface WorkerPlatform extends ReleaseTrust {
  userAgent: string;
  caches: CacheStorage;
  fetch(request: Request | string, init?: RequestInit): Promise<Response>;
  /** Every open window of the origin, including uncontrolled ones. */
  windows(): Promise<readonly GameWindow[]>;
  now(): number;
  logger: Logger;
}

/** The platform plus the worker's memory, which is lost whenever the browser stops the worker. */
export interface WorkerContext extends WorkerPlatform {
  origin: string;
  /** Null in a plain browser. */
  shell: AndroidRuntimeEnvironment | null;
  queue: KeyedQueue<"state">;
  /** Downloads in flight, by release id. */
  downloads: Map<string, Promise<void>>;
  runtimeCachePutsSincePrune: number;
  clientReleaseBindings: Map<string, string>;
  releaseManifestsById: Map<string, ReleaseManifest>;
  lazyAssetIntegrityByReleaseId: Map<string, IntegrityMap>;
  runtimeAssetIntegrityByReleaseId: Map<string, IntegrityMap>;
}

export function createWorkerContext(platform: WorkerPlatform): WorkerContext {
  return {
    ...platform,
    origin: new URL(platform.scope).origin,
    shell: readAndroidRuntimeEnvironment(platform.userAgent),
    queue: chainByKey(),
    downloads: new Map(),
    runtimeCachePutsSincePrune: 0,
    clientReleaseBindings: new Map(),
    releaseManifestsById: new Map(),
    lazyAssetIntegrityByReleaseId: new Map(),
    runtimeAssetIntegrityByReleaseId: new Map(),
  };
}

export function forgetVerifiedManifests(worker: WorkerContext, releaseId: string): void {
  worker.releaseManifestsById.delete(releaseId);
  worker.lazyAssetIntegrityByReleaseId.delete(releaseId);
  worker.runtimeAssetIntegrityByReleaseId.delete(releaseId);
}

export async function findWindow(worker: WorkerContext, clientId: string): Promise<GameWindow | undefined> {
  return (await worker.windows()).find(({ id }) => id === clientId.trim());
}

export async function broadcastClientMessage(
  worker: Pick<WorkerPlatform, "windows">,
  message: WorkerMessage,
): Promise<void> {
  for (const window of await worker.windows()) window.postMessage(message);
}

/** Fetches from the release server, bypassing the HTTP cache and refusing redirects. */
export function fetchFresh(worker: WorkerContext, url: string, init: RequestInit = {}): Promise<Response> {
  return worker.fetch(url, { ...init, cache: "no-store", credentials: "same-origin", redirect: "error" });
}
