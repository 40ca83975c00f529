import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** Placeholder until battles are built. */
export function battles({ dialog }: Game): Feature {
  function refuse(): boolean {
    void dialog.alert({ title: "No Battles Yet", message: "Battles are not available yet." });
    return false;
  }
  return {
    onPetCreated(pet) {
      pet.startBattle = refuse;
      pet.startDeviceEventBattle = refuse;
    },
  };
}
