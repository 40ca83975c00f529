import type { EconomyState } from "../../account/economy/economy-state";
import { formatPlayerName } from "../../account/player-profile";
import type { CloudClient } from "../../cloud/client/cloud-client";
import type { AccountUser } from "../../cloud/client/responses";
import { isRecord } from "../../shared/records";
import type { KeyValueStore } from "../../shared/storage";
import { trimmedText } from "../../shared/stored-values";
import type { PageState } from "../state";

export interface AccountCopyDeps {
  client: Pick<CloudClient, "userId">;
  state: Pick<PageState, "player">;
  economy: Pick<EconomyState, "economy" | "applyEconomy">;
  storage: KeyValueStore;
}

/** The player's name, avatar, Bits and items, kept for a start without a connection. */
export function createAccountCopy({ client, state, economy, storage }: AccountCopyDeps) {
  const key = () => `zelvo_offline_account:${client.userId}`;
  return {
    save(): void {
      const { id, username, avatarAppearance } = state.player.user ?? {};
      storage.setJson(key(), { user: { id, username, avatarAppearance }, economy: economy.economy() });
    },
    restore(): void {
      const copy = storage.getJson(key());
      if (!isRecord(copy)) return;
      economy.applyEconomy({ economy: copy.economy });
      const { user } = copy;
      if (!state.player.user && isUser(user)) {
        state.player = { name: formatPlayerName(user.username), userId: user.id, user };
      }
    },
    remove: () => void storage.remove(key()),
  };
}

function isUser(stored: unknown): stored is AccountUser {
  return isRecord(stored) && trimmedText(stored.username) !== "";
}
