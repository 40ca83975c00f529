/*
 * Collects the friend names from the roster's event rewards, reduces them to unique keys and pairs
 * each with its species entry and whether the pet already has it. Other devices get an empty list.
 */
import { deviceOf } from "../../data/device-lines";
import type { PetFields } from "../../data/pet-fields";
import { trimmedKey } from "../../shared/names";
import type { GridTile } from "./species-grid";

const FUSION_DEVICE = "wendal";

/** Returns one tile per friend that a fusion-device pet can recruit, marking the recruited ones. */
export function recruitedFriends(pet: PetFields): GridTile[] {
  const { rosterId, rosterSettings, ombrixData, wendalFriends = [] } = pet;
  if (trimmedKey(rosterId || rosterSettings.id || deviceOf(pet)) !== FUSION_DEVICE) return [];
  const names = (rosterSettings.events ?? []).flatMap(({ rewards }) => rewards?.friends ?? []);
  const made = new Set(wendalFriends.map(trimmedKey));
  // Names are compared as keys, so "Fenwick" and " fenwick " give one tile; blank names drop out.
  return [...new Set(names.map(trimmedKey))].filter(Boolean).map((name) => ({
    species: ombrixData.find((entry) => trimmedKey(entry.name) === name),
    isKnown: made.has(name),
    isOwned: made.has(name),
  }));
}
