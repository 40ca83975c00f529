import type { PetSaveRecord } from "../../data/save-record";

/** Template tag for request paths that URL-encodes every interpolated value. */
export function path(texts: TemplateStringsArray, ...values: (number | string)[]): string {
  return String.raw({ raw: texts }, ...values.map(encodeURIComponent));
}

/** The page that a save comes from. */
export interface SaveOrigin {
  /** Unique per page load, so that the server can tell two tabs of one device apart. */
  pageId?: string;
  /** The game is paused, so the pet stands still until the next save. */
  paused?: boolean;
}

/** Includes a species change in the saved record, which the server must authorize. */
export interface SaveOptions extends SaveOrigin {
  evolutionAttemptId?: string;
  /** The record is the egg of a new generation. */
  rebirth?: boolean;
}

/** Builds the save request; shared by the page and the save worker. */
export function saveRequest(petId: number | string, state: PetSaveRecord, options: SaveOptions) {
  const { evolutionAttemptId, rebirth, pageId, paused } = options;
  return {
    route: path`/api/pets/${petId}/state`,
    body: {
      state,
      pageId,
      paused,
      ...(evolutionAttemptId && { evolutionAttemptId }),
      ...(rebirth && { rebirth }),
    },
  };
}
