import type { PetSaveRecord } from "../../data/save-record";
import { chainByKey } from "../../shared/flight";
import { nonNegative } from "../../shared/stored-values";
import type { PetId, SaveAnswer } from "../client/answers";
import { CloudRequestError } from "../client/request-error";
import type { Scheduler } from "../scheduler";
import type { SaveDevice, SaveWorkerReply, SaveWorkerRequest } from "./save-messages";

/** After this long without an answer the worker counts as dead. */
const LONGEST_SAVE_MS = 20_000;

export type SaveWorker = Pick<Worker, "addEventListener" | "postMessage" | "terminate">;

export function startSaveWorker(): SaveWorker | null {
  if (typeof Worker === "undefined") return null;
  return new Worker(new URL("./save.worker.ts", import.meta.url), { type: "module" });
}

export interface CloudSaveClientDeps {
  /** Null where the browser has no workers. */
  startWorker(): SaveWorker | null;
  /** Sends a save from the page itself. */
  sendDirectly(petId: PetId, state: PetSaveRecord, device: SaveDevice): Promise<SaveAnswer>;
  scheduler: Pick<Scheduler, "after">;
}

export interface CloudSaveClient {
  save(petId: PetId, state: PetSaveRecord, token: string, device: SaveDevice): Promise<SaveAnswer>;
  terminate(): void;
}

interface PendingSave {
  resolve(answer: SaveAnswer): void;
  reject(error: Error): void;
  callOff(): void;
}

/** Sends saves through a worker. The saves of one creature reach the server one after another, none as an older copy. */
export function createCloudSaveClient(deps: CloudSaveClientDeps): CloudSaveClient {
  const { startWorker, sendDirectly, scheduler } = deps;
  const inTurn = chainByKey();
  const revisions = new Map<string, number>();
  const pending = new Map<number, PendingSave>();
  let worker: SaveWorker | null = null;
  let hasAnswered = false;
  let isUsable = true;
  let lastRequestId = 0;

  function openWorker(): SaveWorker | null {
    const started = startWorker();
    started?.addEventListener("message", ({ data }: MessageEvent<SaveWorkerReply>) => settle(data));
    started?.addEventListener("error", (event) => {
      if (started !== worker) return;
      // One that fails before its first answer cannot run here; another would not either.
      isUsable = hasAnswered;
      abandonWorker(new Error(event.message || "Cloud save failed"));
    });
    return started;
  }

  function settle(reply: SaveWorkerReply): void {
    hasAnswered = true;
    const save = pending.get(reply.requestId);
    pending.delete(reply.requestId);
    save?.callOff();
    if (reply.ok) save?.resolve(reply.payload);
    else save?.reject(new CloudRequestError(reply.error, { ...reply, status: reply.status ?? undefined }));
  }

  /** Fails what the worker still had to do; the next save starts another. */
  function abandonWorker(reason: Error): void {
    worker?.terminate();
    worker = null;
    const lost = [...pending.values()];
    pending.clear();
    for (const save of lost) {
      save.callOff();
      save.reject(reason);
    }
  }

  function send(request: Omit<SaveWorkerRequest, "requestId">): Promise<SaveAnswer> {
    if (isUsable) worker ??= openWorker();
    const current = worker;
    if (!current) return sendDirectly(request.petId, request.state, request.device);
    lastRequestId += 1;
    const requestId = lastRequestId;
    return new Promise((resolve, reject) => {
      current.postMessage({ requestId, ...request } satisfies SaveWorkerRequest);
      const callOff = scheduler.after(LONGEST_SAVE_MS, () =>
        abandonWorker(
          new CloudRequestError("The save took too long", { code: "REQUEST_TIMEOUT", status: 0 }),
        ),
      );
      pending.set(requestId, { resolve, reject, callOff });
    });
  }

  return {
    save: (petId, state, token, device) =>
      inTurn(String(petId), async () => {
        const key = String(petId);
        const revision = Math.max(nonNegative(state._serverStateRevision), revisions.get(key) ?? 0);
        const record = { ...state, _serverStateRevision: revision };
        const answer = await send({ petId, state: record, token, device });
        revisions.set(key, Math.max(revision, revisionOf(answer)));
        return answer;
      }),
    terminate: () => abandonWorker(new Error("Cloud save worker terminated")),
  };
}

function revisionOf({ stateRevision, state }: SaveAnswer): number {
  return nonNegative(stateRevision ?? state?._serverStateRevision);
}
