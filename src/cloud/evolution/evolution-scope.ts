/*
 * Defines which form of which pet an evolution belongs to, so that late answers and stored
 * authorizations are not applied to another one. `scopeOf` builds the scope from the live pet,
 * `isSameScope` compares two of them, and `pendingTargetOf` uses that comparison to check a stored
 * authorization.
 */
import type { PetFields } from "../../data/pet-fields";
import { trimmedKey } from "../../shared/names";
import { finiteOr } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { trimmedText } from "../../shared/stored-values";

/** Identifies the form that an evolution starts from. */
export interface EvolutionScope {
  petId: number;
  sourceName: string;
  /** ISO date-time. */
  identityChangedAt: string;
}

/** Returns null if the pet has no server id or server identity. */
export function scopeOf(
  { name, _serverCompetitiveIdentity: identity }: Pick<PetFields, "name" | "_serverCompetitiveIdentity">,
  petId: number | null,
): EvolutionScope | null {
  // The server's species name is preferred; the local name only fills in when that is blank.
  const sourceName = trimmedText(identity?.speciesName) || trimmedText(name);
  const identityChangedAt = trimmedText(identity?.changedAt);
  if (!petId || !sourceName || Number.isNaN(Date.parse(identityChangedAt))) return null;
  return { petId, sourceName, identityChangedAt };
}

/**
 * Two nulls do not match. Dates are compared as instants, so 10:00Z equals 12:00+02:00, and an
 * unreadable date matches nothing.
 */
export function isSameScope(one: EvolutionScope | null, other: EvolutionScope | null): boolean {
  return (
    one !== null &&
    other !== null &&
    one.petId === other.petId &&
    trimmedKey(one.sourceName) === trimmedKey(other.sourceName) &&
    Date.parse(one.identityChangedAt) === Date.parse(other.identityChangedAt)
  );
}

/** Returns the target of a stored authorization if it is unused and still applies to this pet. */
export function pendingTargetOf(
  stored: unknown,
  scope: EvolutionScope,
  { revision, targets }: { revision: number; targets: readonly string[] },
): string | null {
  if (!isRecord(stored) || stored.outcome !== "authorized" || stored.consumedAt || !trimmedText(stored.id)) {
    return null;
  }
  const target = trimmedText(stored.targetName);
  // The fallback of -1 fails the range check below, so an authorization without a revision is
  // rejected.
  const allowedAt = finiteOr(stored.stateRevision, -1);
  const isSamePet = isSameScope(scope, {
    petId: finiteOr(stored.petId, 0),
    sourceName: trimmedText(stored.sourceName),
    identityChangedAt: trimmedText(stored.generationChangedAt) || trimmedText(stored.identityChangedAt),
  });
  const isOpen = targets.some((name) => trimmedKey(name) === trimmedKey(target));
  // The authorization may be older than the pet's state but not newer: at pet revision 6, one from
  // revision 4 passes and one from 7 does not.
  return isSamePet && isOpen && allowedAt >= 0 && allowedAt <= revision ? target : null;
}
