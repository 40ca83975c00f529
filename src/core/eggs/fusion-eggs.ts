import type { PetFields } from "../../data/pet-fields";
import type { RosterRecord } from "../../data/rosters";
import { alphanumericKey } from "../../shared/names";

/** The eggs of the fusion device; the first is open to everyone. */
export type FusionEgg = "quorl-heart" | "vantor";

/** Whatever is not the second egg is the first. */
export function fusionEggOf(route: string | null | undefined): FusionEgg {
  return alphanumericKey(route) === "vantor" ? "vantor" : "quorl-heart";
}

export function isEggRouteUnlocked(
  { wendalUnlockedEggs = [] }: Pick<PetFields, "wendalUnlockedEggs">,
  route: string,
): boolean {
  const egg = fusionEggOf(route);
  return egg === "quorl-heart" || wendalUnlockedEggs.some((unlocked) => fusionEggOf(unlocked) === egg);
}

/** The species that a route starts with. */
export function startSpeciesOfRoute(
  { eggOptions = [], startOmbrix }: Partial<Pick<RosterRecord, "eggOptions" | "startOmbrix">>,
  route: string,
): string | undefined {
  return eggOptions.find(({ id }) => fusionEggOf(id) === fusionEggOf(route))?.species ?? startOmbrix;
}
