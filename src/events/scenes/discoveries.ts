import type { Pet } from "../../data/pet";
import { trimmedText } from "../../shared/stored-values";

/** How the field guide marks a species that was met but never raised. */
export function encounteredMarker(name: string): string {
  return name && `__encountered__:${name}`;
}

/** Queues a species that the pet has met for the field guide. Returns false if it is already known or queued. */
export function queueFieldGuideDiscovery(
  pet: Pet,
  speciesName: string | null | undefined,
  ofRoster?: string | null,
): boolean {
  const name = trimmedText(speciesName);
  const marker = encounteredMarker(name);
  const rosterId = (ofRoster || pet.rosterId).trim();
  const isKnown =
    rosterId === pet.rosterId &&
    (pet._fieldGuideUnlocks.includes(name) || pet._fieldGuideUnlocks.includes(marker));
  const isQueued = pet._fieldGuideDiscoveryQueue.some(
    (queued) => queued.rosterId === rosterId && queued.marker === marker,
  );
  if (!name || isKnown || isQueued) return false;
  if (rosterId === pet.rosterId) pet._fieldGuideUnlocks.push(marker);
  pet._fieldGuideDiscoveryQueue.push({ rosterId, name, marker });
  return true;
}
