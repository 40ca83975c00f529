import { finiteOr } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import type { ServerResponse } from "./client-core";

/** The server's clock, in milliseconds since the epoch. Older servers do not send it. */
const SERVER_TIME = "X-Zelvo-Server-Time";

/** Measures how far the server's clock is ahead of this device's, however long responses take. */
export function createServerClock() {
  /** Each response narrows this range, since the server read its clock after the request and before the response. */
  let range: readonly [min: number, max: number] | null = null;

  return {
    /** Null until the server has sent its time. */
    aheadMs: () => (range ? range[1] : null),

    observe(headers: Headers, sentAt: number, receivedAt: number): void {
      const serverNow = finiteOr(headers.get(SERVER_TIME), null);
      if (serverNow === null) return;
      const [min, max] = [serverNow - receivedAt, serverNow - sentAt];
      const narrowed = range && ([Math.max(range[0], min), Math.min(range[1], max)] as const);
      // Ranges that do not meet mean that a clock has been changed.
      range = narrowed && narrowed[0] <= narrowed[1] ? narrowed : [min, max];
    },
  };
}

/**
 * Converts the time up to which each pet in a response has lived to this device's clock. The pets of an older server
 * have lived until now.
 */
export function convertPetTimes(response: ServerResponse, aheadMs: number | null, now: number): void {
  const { pet, activePet, pets } = response;
  for (const holder of [response, pet, activePet, ...(Array.isArray(pets) ? pets : [])]) {
    const state = isRecord(holder) && holder.state;
    if (!isRecord(state)) continue;
    const livedUntil = aheadMs === null ? now : finiteOr(state.lastPlayed, now) - aheadMs;
    state.lastPlayed = Math.min(now, livedUntil);
  }
}
