import type { PetFields } from "../../data/pet-fields";
import type { RosterRecord } from "../../data/rosters";
import { alphanumericKey } from "../../shared/names";

/** The eggs of the fusion device; the first is always unlocked. */
export const FIRST_FUSION_EGG = "quorl-heart";
export const SECOND_FUSION_EGG = "vantor";
export type FusionEgg = typeof FIRST_FUSION_EGG | typeof SECOND_FUSION_EGG;

/** Unknown routes fall back to the first egg. */
export function fusionEggOf(route: string | null | undefined): FusionEgg {
  return alphanumericKey(route) === SECOND_FUSION_EGG ? SECOND_FUSION_EGG : FIRST_FUSION_EGG;
}

export function isEggRouteUnlocked(
  { wendalUnlockedEggs = [] }: Pick<PetFields, "wendalUnlockedEggs">,
  route: string,
): boolean {
  const egg = fusionEggOf(route);
  return egg === FIRST_FUSION_EGG || wendalUnlockedEggs.some((unlocked) => fusionEggOf(unlocked) === egg);
}

export function startSpeciesOfRoute(
  { eggOptions = [], startOmbrix }: Partial<Pick<RosterRecord, "eggOptions" | "startOmbrix">>,
  route: string,
): string | undefined {
  return eggOptions.find(({ id }) => fusionEggOf(id) === fusionEggOf(route))?.species ?? startOmbrix;
}

/** The eggs that a pet can be reborn as: its roster's first, and on the fusion device those it has unlocked. */
export function rebirthSpeciesOf({ rosterSettings: roster, wendalUnlockedEggs = [] }: PetFields): string[] {
  const unlocked = wendalUnlockedEggs.map((route) => startSpeciesOfRoute(roster, route));
  return [roster.startOmbrix, ...unlocked].filter((name) => name !== undefined);
}
