import { hasBattleStart } from "../../battle/pending-starts";
import { isBusy } from "../../core/battles/server-starts";
import { isEvolutionDue } from "../../core/evolution/step";
import { pause } from "../../shared/pause";
import { type PageState, playedPet } from "../state";

const RETRY_MS = 250;
/** Some eggs take much longer than the usual few seconds, or wait for the player. */
const MAX_HATCH_SECONDS = 20;
const FIRST_LOOK_MS = 4000;
/** An evolution can be due for long while the server cannot be reached. */
const MAX_EVOLUTION_WAIT_MS = 20_000;

export interface PromptsDeps {
  page: Pick<Document, "querySelector">;
  state: Readonly<PageState>;
  isGreeting(): boolean;
  /** No pet evolves during Offline Play. */
  isOfflinePlayActive(): boolean;
  now(): number;
}

export type Prompts = ReturnType<typeof createPrompts>;

/** Keeps one prompt from opening over another. */
export function createPrompts({ page, state, isGreeting, isOfflinePlayActive, now }: PromptsDeps) {
  const isDialogOpen = () => page.querySelector("dialog[open]") !== null;
  function isPlaying(): boolean {
    const pet = playedPet(state);
    return pet !== null && !pet.isDead && (isBusy(pet) || hasBattleStart(pet));
  }
  function isAboutToEvolve(): boolean {
    const pet = playedPet(state);
    return pet !== null && !isOfflinePlayActive() && !state.offlineLeaseExpired && isEvolutionDue(pet);
  }

  /** Whether the player is watching an egg hatch, or has only just met the pet in its new form. */
  function isFirstLook(): boolean {
    const pet = playedPet(state);
    if (pet?.stage === 0 && !pet.isPaused) return pet.evolvedTime < MAX_HATCH_SECONDS;
    // Either way, since the clock may have been set back meanwhile.
    return Math.abs(now() - state.evolvedAt) < FIRST_LOOK_MS;
  }

  return {
    isFirstLook,

    /** Whether a dialog is open or a greeting is still to come. */
    isBusy: (): boolean => isGreeting() || isDialogOpen(),

    /**
     * Resolves once no dialog is open, and there is no battle, game, evolution or new form of the pet that a prompt
     * would cover. It also waits for a pet: signing out drops the pet, and no greeting may then use the ended session.
     */
    async whenFree(): Promise<void> {
      for (let waited = 0; ; await pause(RETRY_MS)) {
        if (!state.pet || isDialogOpen() || isPlaying() || isFirstLook()) continue;
        if (!isAboutToEvolve() || waited >= MAX_EVOLUTION_WAIT_MS) return;
        waited += RETRY_MS;
      }
    },
  };
}
