/*
 * Writes the account's server data to storage under a key for the signed-in user, and reads it
 * back into the page's state and stores. `save` gathers one record from all of them, and `restore`
 * hands each part back to its owner. Profile and rosters are filled in only where the page has
 * none yet; economy, album and frames are passed to their owners whenever a copy exists.
 */
import type { EconomyState } from "../../account/economy/economy-state";
import { formatPlayerName } from "../../account/player-profile";
import type { AlbumStore } from "../../album/album-store";
import type { CloudClient } from "../../cloud/client/cloud-client";
import type { AccountUser } from "../../cloud/client/responses";
import { readContentAvailability } from "../../cloud/content/content-availability";
import { withCurrentNames } from "../../core/saving/current-names";
import type { Frames } from "../../panels/frames/frames";
import { isRecord } from "../../shared/records";
import type { KeyValueStore } from "../../shared/storage";
import { trimmedText } from "../../shared/stored-values";
import type { PageState } from "../state";
import { accountCopyKey } from "./account-key";

export interface AccountCopyDeps {
  cloudClient: Pick<CloudClient, "userId">;
  state: Pick<PageState, "player" | "content">;
  economy: Pick<EconomyState, "economy" | "applyEconomy">;
  frames: Pick<Frames, "account" | "selectedFrame" | "restore">;
  album: Pick<AlbumStore, "getAuthoritativeUnlocksByRoster" | "restoreAuthoritativeUnlocks">;
  storage: KeyValueStore;
}

/** What the server knows of the account (profile, economy, rosters, album and frames), kept for a start without a connection. */
export function createAccountCopy({ cloudClient, state, economy, frames, album, storage }: AccountCopyDeps) {
  // Worked out on each call, so that after a change of account the copy of the new user is
  // addressed.
  const key = () => accountCopyKey(cloudClient.userId);
  return {
    save(): void {
      const { id, username, avatarAppearance } = state.player.user ?? {};
      // The profile has not loaded, or another account has signed in since.
      if (String(id) !== cloudClient.userId) return;
      // The album part holds only what the server has confirmed; unsent unlocks are not in this
      // record.
      storage.setJson(key(), {
        user: { id, username, avatarAppearance },
        economy: economy.economy(),
        content: state.content,
        album: album.getAuthoritativeUnlocksByRoster(),
        frames: { ...frames.account, selectedFrameId: frames.selectedFrame().id },
      });
    },
    async restore(): Promise<void> {
      const copy = storage.getJson(key());
      if (!isRecord(copy)) return;
      economy.applyEconomy({ economy: copy.economy });
      const { user } = copy;
      // A profile that is already loaded is newer than the copy and stays. Otherwise name, id and
      // user are replaced together, so they belong to the same account.
      if (!state.player.user && isUser(user)) {
        state.player = { name: formatPlayerName(user.username), userId: user.id, user };
      }
      // An empty list counts as not loaded yet. With even one roster id present, the copy's
      // content is ignored.
      if (state.content.publicRosterIds.length === 0 && isRecord(copy.content)) {
        state.content = readContentAvailability(copy.content);
      }
      album.restoreAuthoritativeUnlocks(withCurrentNames(copy.album));
      if (isRecord(copy.frames)) await frames.restore(copy.frames);
    },
    remove: () => void storage.remove(key()),
  };
}

/**
 * A stored user whose username trims to nothing is not taken over, and the player stays as it was.
 */
function isUser(stored: unknown): stored is AccountUser {
  return isRecord(stored) && trimmedText(stored.username) !== "";
}
