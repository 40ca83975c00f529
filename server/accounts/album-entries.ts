import { eggOptionsForDevice } from "../../src/core/eggs/egg-options";
import { areaEncounters } from "../../src/core/quests/encounters";
import { DEFAULT_BACKGROUND_UNLOCK_KEY } from "../../src/data/backgrounds";
import type { RosterRecord } from "../../src/data/rosters";
import { encounteredMarker } from "../../src/events/scenes/discoveries";

export interface AlbumEntries {
  rosterIds: ReadonlySet<string>;
  /** Species names and markers, which are alike for all rosters. */
  entries: ReadonlySet<string>;
}

/** Everything that an album can hold. The page names its entries freely, so that others could fill the server. */
export function listAlbumEntries(rosters: readonly RosterRecord[]): AlbumEntries {
  const adventures = new Set(rosters.flatMap(({ questAdventures = [] }) => questAdventures));
  // Some quest opponents are of no roster, but the field guide counts them too.
  const opponents = [...adventures].flatMap(({ areas }) => areas.flatMap(areaEncounters));
  const species = [...rosters.flatMap(({ ombrixData }) => ombrixData), ...opponents];
  const names = new Set(species.map(({ name = "" }) => name.trim()));
  const eggs = rosters.flatMap((roster) => eggOptionsForDevice(roster));
  return {
    rosterIds: new Set(rosters.map(({ id }) => id)),
    entries: new Set([
      DEFAULT_BACKGROUND_UNLOCK_KEY,
      ...names,
      ...[...names].map(encounteredMarker),
      ...eggs.map(({ unlockMarker }) => unlockMarker),
    ]),
  };
}
