import type { PetSaveRecord } from "../data/save-record";

/** The path of a request; each value put in stays one part of it. */
export function path(texts: TemplateStringsArray, ...values: (number | string)[]): string {
  return String.raw({ raw: texts }, ...values.map(encodeURIComponent));
}

export interface SaveOptions {
  offlineLeaseToken?: string;
  offlineLeaseId?: string;
  /** The evolution that the record shows, where the server has allowed one. */
  evolutionAttemptId?: string;
  /** The record is of a new generation. */
  rebirth?: boolean;
}

/** The save of a creature, as the page and its worker both send it. */
export function saveRequest(petId: number | string, state: PetSaveRecord, options: SaveOptions) {
  const { offlineLeaseToken, offlineLeaseId, evolutionAttemptId, rebirth } = options;
  const headers: Record<string, string> = {};
  if (offlineLeaseToken) headers["X-Zelvo-Offline-Lease"] = offlineLeaseToken;
  if (offlineLeaseToken && offlineLeaseId) headers["X-Zelvo-Offline-Lease-Id"] = offlineLeaseId;
  return {
    route: path`/api/pets/${petId}/state`,
    headers,
    body: { state, ...(evolutionAttemptId && { evolutionAttemptId }), ...(rebirth && { rebirth }) },
  };
}
