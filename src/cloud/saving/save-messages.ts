/*
 * Carries a save between the page and its worker as plain messages, and performs the request on
 * the worker's side. A request's fields become one PATCH, and its outcome becomes a reply with the
 * same `requestId`, by which the client finds the pending save. Failures are flattened into text,
 * status, code and details, from which the client builds a new `CloudRequestError`.
 */
import type { PetSaveRecord } from "../../data/save-record";
import { errorCode, errorMessage, errorStatus } from "../../shared/errors";
import { parseResponse } from "../client/client-core";
import { CloudRequestError } from "../client/request-error";
import type { SaveResponse } from "../client/responses";
import { type SaveOptions, saveRequest } from "../client/save-request";

/** The sending device, plus the save's options. */
export interface SaveDevice extends SaveOptions {
  id: string;
  type: string;
}

export interface SaveWorkerRequest {
  requestId: number;
  petId: number | string;
  state: PetSaveRecord;
  token: string;
  device: SaveDevice;
}

export type SaveWorkerReply =
  | { requestId: number; ok: true; payload: SaveResponse }
  | {
      requestId: number;
      ok: false;
      error: string;
      /** Null if there was no response. */
      status: number | null;
      code: string | null;
      details?: unknown;
    };

/** Sends one save. Never rejects: errors are returned in the reply. */
export async function sendSave(
  { requestId, petId, state, token, device }: SaveWorkerRequest,
  fetch: typeof globalThis.fetch,
): Promise<SaveWorkerReply> {
  const { route, body } = saveRequest(petId, state, device);
  try {
    const response = await fetch(route, {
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
    // Reading and parsing the body stay inside the `try`, so a response that breaks off or that
    // `parseResponse` throws on becomes a failed reply too.
    return { requestId, ok: true, payload: parseResponse(response, await response.text()) };
  } catch (error) {
    // Other errors, such as the `TypeError` of a lost connection, are sent without details.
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
