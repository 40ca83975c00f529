import { startFirstContact } from "../../core/stories/first-contact";
import type { VPet } from "../../core/vpet";
import type { SoundPlayer } from "../../render/sounds/sounds";
import type { PageState } from "../state";
import type { FrameStep } from "./frame-loop";
import { clampFrameDelta } from "./frame-pacing";

const AUTOSAVE_SECONDS = 60;

/** Counts ticked time, not wall-clock time. Also saves on pausing and resuming, which decide about time away. */
export function createAutosave(save: () => unknown): FrameStep {
  let unsaved = 0;
  let wasPaused = false;
  return ({ isPaused }, { seconds }) => {
    unsaved += seconds;
    if (unsaved < AUTOSAVE_SECONDS && isPaused === wasPaused) return;
    wasPaused = isPaused;
    unsaved = 0;
    save();
  };
}

export interface LifeDeps {
  state: Readonly<PageState>;
  /** Evolution and rebirth are blocked during Offline Play. */
  isOfflinePlayActive(): boolean;
  /** Whether a shop, a panel, the roster selection or a dialog hides the pet. */
  isCovered(pet: VPet): boolean;
}

/** Ticks the pet and stores the result in the frame for later steps. */
export function createLife({ state, isOfflinePlayActive, isCovered }: LifeDeps): FrameStep {
  return (pet, frame) => {
    const { seconds, page, isSmallWindow, isUnattended = false } = frame;
    const isVisible = !page.hidden;
    const canChangeSpecies = !isOfflinePlayActive() && !state.offlineLeaseExpired;
    // An evolution waits until it can be seen. One that has begun goes on, because saves wait for its end.
    pet.isCovered = isCovered(pet);
    const isHeld = !pet.isEvolving && !pet._authorizedHatchTarget && pet.isCovered;
    pet.isUnattended = isUnattended;
    frame.result = pet.update(seconds, {
      movementDeltaSeconds: clampFrameDelta(seconds, isVisible && (isSmallWindow || page.hasFocus())),
      allowEvolutionPresentation: canChangeSpecies && isVisible && !isHeld,
      allowIdentityTransition: canChangeSpecies,
    });
  };
}

export function createPetSounds(sounds: Pick<SoundPlayer, "playSound" | "playEventAudio">): FrameStep {
  return (pet) => {
    for (const sound of pet.drainSoundQueue()) sounds.playSound(sound);
    for (const command of pet.drainEventAudioQueue()) sounds.playEventAudio(command);
  };
}

export interface GrowthDeps extends Omit<LifeDeps, "isCovered"> {
  saveGame(force: boolean): unknown;
  /** Resolves to false if the evolution did not happen. */
  evolveTo(target: string): Promise<unknown>;
  rebirthPartner(): Promise<unknown>;
}

/** Acts on the tick's result: saves, evolves or rebirths the pet. */
export function createGrowth(deps: GrowthDeps): FrameStep {
  const { state, saveGame, evolveTo, rebirthPartner } = deps;

  /** Clears the pending story evolution even on failure, or it would be retried on every frame. */
  async function evolveForStory(pet: VPet, target: string): Promise<void> {
    try {
      await evolveTo(target);
    } finally {
      if (state.pet === pet) pet._pendingStoryEvolution = null;
    }
  }

  function evolve(pet: VPet, target: string | null): unknown {
    if (!target) return pet.waitForEvolution("requirements");
    return startFirstContact(pet, target) || evolveTo(target);
  }

  return (pet, { result }) => {
    if (result && "needsSave" in result) saveGame(result.forceSave);
    const story = pet._pendingStoryEvolution;
    if (story) return deps.isOfflinePlayActive() ? undefined : evolveForStory(pet, story);
    if (result && "evolve" in result) {
      return evolve(pet, result.evolutionTarget ?? pet.checkEvolutionRequirements());
    }
    return result && "rebirth" in result ? rebirthPartner() : undefined;
  };
}
