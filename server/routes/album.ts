/*
 * Lets a player read the album unlocks of one roster, or of all rosters at once, and record a new
 * unlock. Both routes check the roster id from the path with `rosterOf` and add the earned entries
 * with `earnedBy`, so their replies share a shape.
 */
import { Hono } from "hono";
import * as v from "valibot";
import type { RosterRecord } from "../../src/data/rosters";
import type { Albums } from "../accounts/album";
import { listAlbumEntries } from "../accounts/album-entries";
import type { EggLocks } from "../pets/egg-locks";
import { type PlayerHandlers, type PlayerRequest, validate } from "../requests";
import { Name } from "../schemas";

export interface AlbumDeps extends PlayerHandlers {
  albums: Albums;
  eggLocks: EggLocks;
  rosters: readonly RosterRecord[];
}

const Unlock = v.object({ speciesName: Name });

export function albumRoutes({ albums, eggLocks, rosters, query, command }: AlbumDeps): Hono {
  // Worked out once when the routes are built; requests then only look ids and names up in it.
  const { rosterIds, entries } = listAlbumEntries(rosters);
  const earnedBy = ({ accountId }: PlayerRequest) => ({ earned: albums.allEarned(accountId) });
  const rosterOf = ({ path }: PlayerRequest) => validate(Name, path.param("rosterId"));
  return new Hono()
    .get(
      "/:rosterId",
      query((request) => {
        const rosterId = rosterOf(request);
        // Only the exact text `1` asks for every album; `?all=true` gets the short reply.
        if (request.path.query("all") !== "1") {
          return { rosterId, unlocks: albums.unlocks(request.accountId, rosterId), ...earnedBy(request) };
        }
        const all = albums.all(request.accountId);
        // A roster without an entry in the full set yields an empty list, not a missing field.
        return { rosterId, unlocks: all[rosterId] ?? [], albums: all, ...earnedBy(request) };
      }),
    )
    .post(
      "/:rosterId/unlocks",
      command(Unlock, (request) => {
        const rosterId = rosterOf(request);
        const { speciesName } = request.body;
        // An unknown entry is ignored, since the page would send a refused one with every start.
        const isKnown = rosterIds.has(rosterId) && entries.has(speciesName);
        // The return value is not used, so this check can stop an unlock only by throwing, and it
        // has to run before the unlock is stored.
        if (isKnown) eggLocks.checkAlbumEntry(request.accountId, rosterId, speciesName);
        // For an unknown entry the `&&` stops before `unlock`, so nothing is written and `changed`
        // is false, while the reply still carries the current unlocks.
        const changed = isKnown && albums.unlock(request.accountId, rosterId, speciesName);
        return { changed, unlocks: albums.unlocks(request.accountId, rosterId), ...earnedBy(request) };
      }),
    );
}
