/*
 * Lists the steps that the frame loop runs on each tick. The steps share one frame object: `life`
 * ticks the pet and writes `result` into it, and `discoveries` and `growth` read it later in the
 * same tick, so they have to stay behind `life`.
 */
import type { Discoveries } from "../../album/discoveries";
import type { GameServices } from "../../cloud/game-services";
import type { SoundPlayer } from "../../render/sounds/sounds";
import type { FrameStep, FrameSteps } from "./frame-loop";
import { createAutosave, createGrowth, createLife, createPetSounds, type LifeDeps } from "./life";

export interface FrameStepsDeps extends LifeDeps {
  services: Pick<GameServices, "saveGame" | "evolution" | "evolveTo" | "rebirthPartner">;
  sounds: SoundPlayer;
  discoveries: Discoveries;
  settlePlayRewards: FrameStep;
  watchEggs: FrameStep;
  onlineBattles: FrameStep;
}

/** What happens to the creature in every frame, in this order. */
export function createFrameSteps(deps: FrameStepsDeps): FrameSteps {
  const { services, sounds, discoveries, settlePlayRewards, watchEggs, onlineBattles } = deps;
  return {
    // Set to where the passed time began: the tick moves it on.
    clock: (pet, { seconds }) => pet.syncGameClock(Date.now() - seconds * 1000),
    autosave: createAutosave(services.saveGame),
    life: createLife(deps),
    // `void` hides the returned value from the loop, so ticking does not wait for it. `growth`
    // does return its promises, and the loop pauses ticking until they settle.
    evolution: () => void services.evolution.process(),
    sounds: createPetSounds(sounds),
    playRewards: settlePlayRewards,
    discoveries(pet, { result }) {
      discoveries.recordEncounters(pet);
      if (result && "needsSave" in result) discoveries.refreshThemes();
    },
    eggs: watchEggs,
    onlineBattles,
    growth: createGrowth({ ...deps, ...services }),
  };
}
