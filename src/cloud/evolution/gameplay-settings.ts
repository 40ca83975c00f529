import type { EvolutionMode } from "../../data/pet-fields";
import type { Logger } from "../../shared/logger";
import type { CloudClient } from "../client/cloud-client";
import type { GameplaySettings } from "../client/responses";
import type { PetPage } from "../pet-page";

export interface GameplaySettingsDeps {
  cloudClient: Pick<
    CloudClient,
    "isAuthenticated" | "userId" | "getGameplaySettings" | "updateGameplaySettings"
  >;
  page: Pick<PetPage, "evolutionMode">;
  logger: Logger;
}

export type GameplaySettingsSync = ReturnType<typeof createGameplaySettingsSync>;

/** Syncs the evolution mode across the account's devices. */
export function createGameplaySettingsSync({ cloudClient, page, logger }: GameplaySettingsDeps) {
  const { evolutionMode: localMode } = page;
  /** The account whose settings have already been loaded. */
  let knownAccount: string | null = null;
  const account = () => cloudClient.userId ?? "authenticated";

  function apply({ evolutionMode = localMode.get() }: GameplaySettings): EvolutionMode {
    knownAccount = account();
    localMode.set(evolutionMode);
    return evolutionMode;
  }

  return {
    /** Returns the evolution mode. Fetched once per account; falls back to the local setting on failure. */
    async resolve({ force = false } = {}): Promise<EvolutionMode> {
      const local = localMode.get();
      if (!cloudClient.isAuthenticated()) {
        knownAccount = null;
        return local;
      }
      if (!force && knownAccount === account()) return local;
      try {
        const settings = await cloudClient.getGameplaySettings();
        if (settings.configured) return apply(settings);
        return apply(await cloudClient.updateGameplaySettings({ evolutionMode: local }));
      } catch (error) {
        logger.warn("Gameplay settings could not be synchronized:", error);
        return local;
      }
    },

    /** Saves a new mode. Rejects if the request fails. */
    async persist(evolutionMode: EvolutionMode): Promise<EvolutionMode> {
      return apply({ evolutionMode, ...(await cloudClient.updateGameplaySettings({ evolutionMode })) });
    },
  };
}
