import { Hono } from "hono";
import * as v from "valibot";
import type { Albums } from "../accounts/album";
import type { EggLocks } from "../pets/egg-locks";
import { type PlayerHandlers, type PlayerRequest, validate } from "../requests";
import { Name } from "../schemas";

export interface AlbumDeps extends PlayerHandlers {
  albums: Albums;
  eggLocks: EggLocks;
}

/** An account can have thousands of entries, and each name or marker is short. */
const EntryName = v.pipe(Name, v.maxLength(100));
const Unlock = v.object({ speciesName: EntryName });

export function albumRoutes({ albums, eggLocks, query, command }: AlbumDeps): Hono {
  const rosterOf = ({ path }: PlayerRequest) => validate(EntryName, path.param("rosterId"));
  return new Hono()
    .get(
      "/:rosterId",
      query((request) => {
        const rosterId = rosterOf(request);
        const unlocks = albums.unlocks(request.accountId, rosterId);
        const isAll = request.path.query("all") === "1";
        return { rosterId, unlocks, ...(isAll && { albums: albums.all(request.accountId) }) };
      }),
    )
    .post(
      "/:rosterId/unlocks",
      command(Unlock, (request) => {
        const rosterId = rosterOf(request);
        eggLocks.checkAlbumEntry(request.accountId, rosterId, request.body.speciesName);
        const changed = albums.unlock(request.accountId, rosterId, request.body.speciesName);
        return { changed, unlocks: albums.unlocks(request.accountId, rosterId) };
      }),
    );
}
