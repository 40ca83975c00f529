import type { Pet } from "../../data/pet";
import { finiteOr } from "../../shared/numbers";
import { copyData, isRecord } from "../../shared/records";
import { nonNegative } from "../../shared/stored-values";
import { assignStoredFields } from "./stored-fields";

/**
 * Copies the server's values of some fields onto the pet, but not their revision, since other fields may have changed
 * too. Returns false if they are of an older revision.
 */
export function applyProjection(pet: Pet, projection: unknown): boolean {
  if (!isRecord(projection)) return false;
  const { _serverStateRevision: revision, ...fields } = projection;
  if (finiteOr(revision, Number.POSITIVE_INFINITY) < nonNegative(pet._serverStateRevision)) return false;
  assignStoredFields(pet, copyData(fields));
  return true;
}
