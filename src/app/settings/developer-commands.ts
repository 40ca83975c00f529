import { type EvolutionController, isCommitted } from "../../cloud/evolution/evolution-controller";
import { queueServerEvolutionAttempt } from "../../core/evolution/attempts";
import type { Logger } from "../../shared/logger";
import { type PageState, playedPet } from "../state";

export interface DeveloperCommandsDeps {
  state: Readonly<PageState>;
  isDevMode(): boolean;
  evolution: Pick<EvolutionController, "process">;
  ensureSaved(): Promise<unknown>;
  logger: Logger;
}

/** Commands for the browser's console. Each returns whether it changed the pet. */
export function createDeveloperCommands(deps: DeveloperCommandsDeps) {
  const { state, isDevMode, evolution, ensureSaved, logger } = deps;

  function isAllowed(): boolean {
    if (!isDevMode()) logger.error("Developer Mode is disabled. Enable it in settings to use this command.");
    return isDevMode();
  }

  return {
    /** Asks the server for an evolution, which it judges like any other. */
    async transform(name: unknown): Promise<boolean> {
      if (!isAllowed() || typeof name !== "string" || !playedPet(state)) return false;
      try {
        await ensureSaved();
      } catch (error) {
        logger.error("The pet could not be saved before its evolution:", error);
        return false;
      }
      const pet = playedPet(state);
      if (!pet || !queueServerEvolutionAttempt(pet, name)) return false;
      const response = await evolution.process();
      // A request that could not be sent now must not run after "false" has been reported.
      pet._pendingServerEvolutionTarget = null;
      return response !== null && isCommitted(response);
    },

    kill(): boolean {
      const pet = playedPet(state);
      if (!isAllowed() || !pet || pet.isDead || pet.stage === 0) return false;
      // The player is at the console, which sends the page no input.
      pet.isUnattended = false;
      pet.die();
      return true;
    },
  };
}
