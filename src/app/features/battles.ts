import { createBattleScreen } from "../../render/battle/battle-screen";
import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** Placeholder until battles are built. */
export function battles({ commands, dialog }: Game): Feature {
  function refuse(): boolean {
    void dialog.alert({ title: "No Battles Yet", message: "Battles are not available yet." });
    return false;
  }
  return {
    screens: { BATTLE: createBattleScreen(commands.paintTamerAvatar) },
    onPetCreated(pet) {
      pet.startBattle = refuse;
      pet.startDeviceEventBattle = refuse;
    },
  };
}
