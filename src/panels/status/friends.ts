import type { PetFields } from "../../data/pet-fields";
import { deviceOf } from "../../shared/device-lines";
import { trimmedKey } from "../../shared/names";
import type { GridTile } from "./species-grid";

const FUSION_DEVICE = "wendal";

/** The friends that creatures of the fusion device can make, each once, and those that this one has made. */
export function recruitedFriends(pet: PetFields): GridTile[] {
  const { rosterId, rosterSettings, ombrixData, wendalFriends = [] } = pet;
  if (trimmedKey(rosterId || rosterSettings.id || deviceOf(pet)) !== FUSION_DEVICE) return [];
  const names = (rosterSettings.events ?? []).flatMap(({ rewards }) => rewards?.friends ?? []);
  const made = new Set(wendalFriends.map(trimmedKey));
  return [...new Set(names.map(trimmedKey))].filter(Boolean).map((name) => ({
    species: ombrixData.find((entry) => trimmedKey(entry.name) === name),
    isKnown: made.has(name),
    isOwned: made.has(name),
  }));
}
