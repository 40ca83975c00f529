import type { PetSaveRecord } from "../../data/save-record";

/** Template tag for request paths that URL-encodes every interpolated value. */
export function path(texts: TemplateStringsArray, ...values: (number | string)[]): string {
  return String.raw({ raw: texts }, ...values.map(encodeURIComponent));
}

/** A species change in the saved record, which the server must authorize. */
export interface SaveOptions {
  evolutionAttemptId?: string;
  /** The record is the egg of a new generation. */
  rebirth?: boolean;
}

/** Builds the save request; shared by the page and the save worker. */
export function saveRequest(petId: number | string, state: PetSaveRecord, options: SaveOptions) {
  const { evolutionAttemptId, rebirth } = options;
  return {
    route: path`/api/pets/${petId}/state`,
    body: { state, ...(evolutionAttemptId && { evolutionAttemptId }), ...(rebirth && { rebirth }) },
  };
}
