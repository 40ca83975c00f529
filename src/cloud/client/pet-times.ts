import { finiteOr } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import type { ServerResponse } from "./client-core";

/** The server's clock, in milliseconds since the epoch. */
const SERVER_TIME = "X-Zelvo-Server-Time";

/**
 * Converts the time up to which each pet in a response has lived to this device's clock, which may differ from the
 * server's. An older server does not send its time; its pets have lived until now.
 */
export function convertPetTimes(response: ServerResponse, headers: Headers, now: number): void {
  const serverNow = finiteOr(headers.get(SERVER_TIME), null);
  const { pet, activePet, pets } = response;
  for (const holder of [response, pet, activePet, ...(Array.isArray(pets) ? pets : [])]) {
    const state = isRecord(holder) && holder.state;
    if (!isRecord(state)) continue;
    const unlivedMs = serverNow === null ? 0 : serverNow - finiteOr(state.lastPlayed, serverNow);
    state.lastPlayed = now - Math.max(0, unlivedMs);
  }
}
