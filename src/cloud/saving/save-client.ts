import type { PetSaveRecord } from "../../data/save-record";
import { chainByKey } from "../../shared/flight";
import { nonNegative } from "../../shared/stored-values";
import { CloudRequestError, isStaleStateError } from "../client/request-error";
import type { PetId, SaveResponse } from "../client/responses";
import type { Scheduler } from "../scheduler";
import type { SaveDevice, SaveWorkerReply, SaveWorkerRequest } from "./save-messages";

/** A worker that takes longer than this is considered dead. */
const SAVE_TIMEOUT_MS = 20_000;

export type SaveWorker = Pick<Worker, "addEventListener" | "postMessage" | "terminate">;

export function startSaveWorker(): SaveWorker | null {
  if (typeof Worker === "undefined") return null;
  return new Worker(new URL("./save.worker.ts", import.meta.url), { type: "module" });
}

export interface CloudSaveClientDeps {
  /** Returns null if the browser has no workers. */
  startWorker(): SaveWorker | null;
  /** Fallback that sends a save from the main thread. */
  sendDirectly(petId: PetId, state: PetSaveRecord, device: SaveDevice): Promise<SaveResponse>;
  scheduler: Pick<Scheduler, "after">;
}

export interface CloudSaveClient {
  save(petId: PetId, state: PetSaveRecord, token: string, device: SaveDevice): Promise<SaveResponse>;
}

interface PendingSave {
  resolve(response: SaveResponse): void;
  reject(error: Error): void;
  cancelTimeout(): void;
}

/** Sends saves through a worker. Each pet's saves are sent in order, with the latest known revision. */
export function createCloudSaveClient(deps: CloudSaveClientDeps): CloudSaveClient {
  const { startWorker, sendDirectly, scheduler } = deps;
  const runInOrder = chainByKey();
  /** What each pet's last accepted save has become on the server. */
  const accepted = new Map<string, { revision: number; lastPlayed: number }>();
  const pending = new Map<number, PendingSave>();
  let worker: SaveWorker | null = null;
  let hasReplied = false;
  let isUsable = true;
  let lastRequestId = 0;

  function openWorker(): SaveWorker | null {
    const started = startWorker();
    started?.addEventListener("message", ({ data }: MessageEvent<SaveWorkerReply>) => settle(data));
    started?.addEventListener("error", (event) => {
      if (started !== worker) return;
      // An error before the first reply means that workers cannot run here at all.
      isUsable = hasReplied;
      abandonWorker(new Error(event.message || "Cloud save failed"));
    });
    return started;
  }

  function settle(reply: SaveWorkerReply): void {
    hasReplied = true;
    const save = pending.get(reply.requestId);
    pending.delete(reply.requestId);
    save?.cancelTimeout();
    if (reply.ok) save?.resolve(reply.payload);
    else save?.reject(new CloudRequestError(reply.error, { ...reply, status: reply.status ?? undefined }));
  }

  /** Rejects the pending saves. The next save starts a new worker. */
  function abandonWorker(reason: Error): void {
    worker?.terminate();
    worker = null;
    const lost = [...pending.values()];
    pending.clear();
    for (const save of lost) {
      save.cancelTimeout();
      save.reject(reason);
    }
  }

  function send(request: Omit<SaveWorkerRequest, "requestId">): Promise<SaveResponse> {
    if (isUsable) worker ??= openWorker();
    const current = worker;
    if (!current) return sendDirectly(request.petId, request.state, request.device);
    lastRequestId += 1;
    const requestId = lastRequestId;
    return new Promise((resolve, reject) => {
      current.postMessage({ requestId, ...request } satisfies SaveWorkerRequest);
      const cancelTimeout = scheduler.after(SAVE_TIMEOUT_MS, () =>
        abandonWorker(new CloudRequestError("Cloud save timed out", { code: "REQUEST_TIMEOUT", status: 0 })),
      );
      pending.set(requestId, { resolve, reject, cancelTimeout });
    });
  }

  return {
    save: (petId, state, token, device) =>
      runInOrder(String(petId), async () => {
        const key = String(petId);
        const own = { revision: nonNegative(state._serverStateRevision), lastPlayed: state.lastPlayed ?? 0 };
        const last = accepted.get(key) ?? own;
        // A record from before the last save comes from an older copy of the pet, and must not replace what was saved.
        const isNewer = own.lastPlayed >= last.lastPlayed;
        const revision = isNewer ? Math.max(own.revision, last.revision) : own.revision;
        const record = { ...state, _serverStateRevision: revision };
        const response = await send({ petId, state: record, token, device }).catch((error) => {
          // The server's revision may even be lower, if it was restored from a backup.
          if (isStaleStateError(error)) accepted.delete(key);
          throw error;
        });
        // The server skips a save that is older than the last one, and still answers with its revision.
        const lastPlayed = Math.max(own.lastPlayed, last.lastPlayed);
        accepted.set(key, { revision: Math.max(revision, revisionOf(response)), lastPlayed });
        return response;
      }),
  };
}

function revisionOf({ stateRevision, state }: SaveResponse): number {
  return nonNegative(stateRevision ?? state?._serverStateRevision);
}
