import type { EvolutionMode } from "../../data/pet-fields";
import type { Logger } from "../../shared/logger";
import type { GameplaySettings } from "../client/answers";
import type { CloudClient } from "../client/cloud-client";
import type { PetPage } from "../pet-page";

export interface GameplaySettingsDeps {
  client: Pick<CloudClient, "isAuthenticated" | "userId" | "getGameplaySettings" | "updateGameplaySettings">;
  page: Pick<PetPage, "evolutionMode">;
  logger: Logger;
}

export type GameplaySettingsSync = ReturnType<typeof createGameplaySettingsSync>;

/** Keeps the account's choice of how evolutions begin the same on all its devices. */
export function createGameplaySettingsSync({ client, page, logger }: GameplaySettingsDeps) {
  const { evolutionMode: localMode } = page;
  /** Whose choice this device has already. */
  let knownAccount: string | null = null;
  const account = () => client.userId ?? "authenticated";

  function take({ evolutionMode = localMode.get() }: GameplaySettings): EvolutionMode {
    knownAccount = account();
    localMode.set(evolutionMode);
    return evolutionMode;
  }

  return {
    /** The mode to play with. It is asked for once an account; without an answer the device's own counts. */
    async resolve({ force = false } = {}): Promise<EvolutionMode> {
      const local = localMode.get();
      if (!client.isAuthenticated()) {
        knownAccount = null;
        return local;
      }
      if (!force && knownAccount === account()) return local;
      try {
        const settings = await client.getGameplaySettings();
        if (settings.configured) return take(settings);
        return take(await client.updateGameplaySettings({ evolutionMode: local }));
      } catch (error) {
        logger.warn("Gameplay settings could not be synchronized:", error);
        return local;
      }
    },

    /** Stores the player's new choice; fails when the server does not take it. */
    async persist(evolutionMode: EvolutionMode): Promise<EvolutionMode> {
      return take({ evolutionMode, ...(await client.updateGameplaySettings({ evolutionMode })) });
    },
  };
}
