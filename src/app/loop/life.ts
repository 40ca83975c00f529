import { startFirstContact } from "../../core/device-lines/first-contact";
import type { VPet } from "../../core/vpet";
import type { SoundPlayer } from "../../render/sounds/sounds";
import type { PageState } from "../state";
import type { FrameStep } from "./frame-loop";
import { movementSeconds } from "./frame-pacing";

const AUTOSAVE_SECONDS = 60;

/** Saves once in a minute that the creature has lived through. */
export function createAutosave(save: () => unknown): FrameStep {
  let unsaved = 0;
  return (_, { seconds }) => {
    unsaved += seconds;
    if (unsaved < AUTOSAVE_SECONDS) return;
    unsaved = 0;
    save();
  };
}

export interface LifeDeps {
  state: Readonly<PageState>;
  /** The server has lent the creature to this device, which may not change what it is. */
  isPlayedOffline(): boolean;
}

/** Lets the creature's time pass. */
export function createLife({ state, isPlayedOffline }: LifeDeps): FrameStep {
  return (pet, frame) => {
    const { seconds, page } = frame;
    const isVisible = !page.hidden;
    const mayChange = !isPlayedOffline() && !state.isLeaseOver;
    frame.result = pet.update(seconds, {
      movementDeltaSeconds: movementSeconds(seconds, isVisible && page.hasFocus()),
      allowEvolutionPresentation: mayChange && isVisible,
      allowIdentityTransition: mayChange,
    });
  };
}

export function createPetSounds(sounds: Pick<SoundPlayer, "playSound" | "playEventAudio">): FrameStep {
  return (pet) => {
    for (const sound of pet.drainSoundQueue()) sounds.playSound(sound);
    for (const command of pet.drainEventAudioQueue()) sounds.playEventAudio(command);
  };
}

export interface GrowthDeps {
  state: Readonly<PageState>;
  saveGame(force: boolean): unknown;
  /** Answers false when the creature stayed what it is. */
  evolveTo(target: string): Promise<unknown>;
  rebirthPartner(): Promise<unknown>;
}

/** Does what the creature's time has brought: it is saved, becomes another species or an egg again. */
export function createGrowth({ state, saveGame, evolveTo, rebirthPartner }: GrowthDeps): FrameStep {
  /** A story that cannot be followed is let go, or it would be tried in every frame. */
  async function followStory(pet: VPet, target: string): Promise<void> {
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
    if (story) return followStory(pet, story);
    if (result && "evolve" in result) {
      return evolve(pet, result.evolutionTarget ?? pet.checkEvolutionRequirements());
    }
    return result && "rebirth" in result ? rebirthPartner() : undefined;
  };
}
