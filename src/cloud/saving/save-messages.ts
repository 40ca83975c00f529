import type { PetSaveRecord } from "../../data/save-record";
import { errorCode, errorMessage, errorStatus } from "../../shared/errors";
import type { SaveAnswer } from "../client/answers";
import { readAnswer } from "../client/client-core";
import { CloudRequestError } from "../client/request-error";
import { type SaveOptions, saveRequest } from "../client/save-request";

/** Where the save comes from, and what it shows. */
export interface SaveDevice extends SaveOptions {
  id: string;
  type: string;
}

/** A save as the page hands it to the worker. */
export interface SaveWorkerRequest {
  requestId: number;
  petId: number | string;
  state: PetSaveRecord;
  token: string;
  device: SaveDevice;
}

export type SaveWorkerReply =
  | { requestId: number; ok: true; payload: SaveAnswer }
  | {
      requestId: number;
      ok: false;
      error: string;
      /** Null when no answer came. */
      status: number | null;
      code: string | null;
      details?: unknown;
    };

/** Sends one save and tells how it went; never fails. */
export async function sendSave(
  { requestId, petId, state, token, device }: SaveWorkerRequest,
  fetch: typeof globalThis.fetch,
): Promise<SaveWorkerReply> {
  const { route, body } = saveRequest(petId, state, device);
  try {
    const answer = await fetch(route, {
      method: "PATCH",
      headers: {
        Accept: "application/json",
        "Content-Type": "application/json",
        ...(token && { Authorization: `Bearer ${token}` }),
        "X-Zelvo-Device-Id": device.id,
        "X-Zelvo-Device-Type": device.type,
      },
      body: JSON.stringify(body),
    });
    return { requestId, ok: true, payload: readAnswer(answer, await answer.text()) };
  } catch (error) {
    const details = error instanceof CloudRequestError ? error.details : undefined;
    return {
      requestId,
      ok: false,
      error: errorMessage(error),
      status: errorStatus(error),
      code: errorCode(error),
      details,
    };
  }
}
