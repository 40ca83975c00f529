import { hasBattleStart } from "../../battle/pending-starts";
import { isBusy } from "../../core/battles/server-starts";
import { isEvolutionDue } from "../../core/evolution/step";
import { pause } from "../../shared/pause";
import { type PageState, playedPet } from "../state";

const RETRY_MS = 250;
/** Some eggs take much longer than the usual few seconds, or wait for the player. */
const MAX_HATCH_WAIT_MS = 20_000;
/** An evolution can be due for long while the server cannot be reached. */
const MAX_EVOLUTION_WAIT_MS = 20_000;

export interface PromptsDeps {
  page: Pick<Document, "querySelector">;
  state: Readonly<PageState>;
  isGreeting(): boolean;
  /** No pet evolves during Offline Play. */
  isOfflinePlayActive(): boolean;
}

export type Prompts = ReturnType<typeof createPrompts>;

/** Keeps one prompt from opening over another. */
export function createPrompts({ page, state, isGreeting, isOfflinePlayActive }: PromptsDeps) {
  const isDialogOpen = () => page.querySelector("dialog[open]") !== null;
  function isPlaying(): boolean {
    const pet = playedPet(state);
    return pet !== null && !pet.isDead && (isBusy(pet) || hasBattleStart(pet));
  }
  function isAboutToEvolve(): boolean {
    const pet = playedPet(state);
    return pet !== null && !isOfflinePlayActive() && !state.offlineLeaseExpired && isEvolutionDue(pet);
  }

  return {
    /** Whether a dialog is open or a greeting is still to come. */
    isBusy: (): boolean => isGreeting() || isDialogOpen(),

    /** Resolves once a new egg has hatched, so that no prompt hides the moment. */
    async afterHatching(): Promise<void> {
      const isHatching = () => state.pet?.stage === 0 || state.pet?.isEvolving;
      for (let waited = 0; waited < MAX_HATCH_WAIT_MS && isHatching(); waited += RETRY_MS)
        await pause(RETRY_MS);
    },

    /**
     * Resolves once no dialog is open, and no battle, game or evolution is running or about to begin that a prompt
     * would cover. It also waits for a pet: signing out drops the pet, and no greeting may then use the ended session.
     */
    async whenFree(): Promise<void> {
      for (let waited = 0; ; await pause(RETRY_MS)) {
        if (!state.pet || isDialogOpen() || isPlaying()) continue;
        if (!isAboutToEvolve() || waited >= MAX_EVOLUTION_WAIT_MS) return;
        waited += RETRY_MS;
      }
    },
  };
}
