import type { RosterRecord } from "../../data/rosters";
import { withoutLeadingSlashes } from "../../shared/urls";
import { defaultAssetsPath, folderInAssets, type RosterFolder } from "../catalogue/roster-assets";

/** The roster for a pet hatched from another roster's egg: its own settings with the egg roster's species. */
export function eggRouteRoster(roster: RosterRecord, eggRoster: RosterRecord = roster): RosterRecord {
  const isForeign = eggRoster.id !== roster.id;
  return {
    ...roster,
    startOmbrix: eggRoster.startOmbrix,
    eggRosterId: eggRoster.id,
    eggRouteId: eggRoster.id,
    ombrixData: eggRoster.ombrixData.map((species) => ({
      ...species,
      asset: isForeign ? eggAssetPath(eggRoster, species.asset) : species.asset,
      nextEvolutions: (species.nextEvolutions ?? []).map((route) => ({
        ...route,
        requirements: { ...route.requirements },
      })),
    })),
  };
}

/** The path of an egg's image relative to the asset folder, so that it resolves from any roster. */
function eggAssetPath({ id, assetsPath }: RosterFolder, asset = ""): string {
  const file = withoutLeadingSlashes(asset);
  if (!file || /^(assets|rosters|common)\//.test(file)) return file;
  return folderInAssets(assetsPath || defaultAssetsPath(id)) + file;
}
