import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** Placeholder until memory cards are built: a grave only offers the rebirth. */
export function memoryCards({ playSound }: Game): Feature {
  return {
    commands: {
      pressGrave(pet) {
        playSound("Decision");
        pet.startRebirth();
      },
    },
  };
}
