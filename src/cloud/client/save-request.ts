import type { PetSaveRecord } from "../../data/save-record";

/** The path of a request; each value put in stays one part of it. */
export function path(texts: TemplateStringsArray, ...values: (number | string)[]): string {
  return String.raw({ raw: texts }, ...values.map(encodeURIComponent));
}

/** What a record shows that the server has to allow. */
export interface SaveOptions {
  /** The evolution's attempt. */
  evolutionAttemptId?: string;
  /** A new generation has begun. */
  rebirth?: boolean;
}

/** The save of a creature, as the page and its worker both send it. */
export function saveRequest(petId: number | string, state: PetSaveRecord, options: SaveOptions) {
  const { evolutionAttemptId, rebirth } = options;
  return {
    route: path`/api/pets/${petId}/state`,
    body: { state, ...(evolutionAttemptId && { evolutionAttemptId }), ...(rebirth && { rebirth }) },
  };
}
