import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** Placeholder until online battles are built. */
export function online({ dialog }: Game): Feature {
  return {
    steps: {
      onlineBattles(pet) {
        if (pet.screen !== "ONLINE_INVITE_LIST" && pet.screen !== "ONLINE_RANKED_LIST") return;
        pet.pendingCanvasOnlineAction = null;
        pet.screen = "BATTLE_MODE_SELECT";
        void dialog.alert({ title: "No Battles Yet", message: "Online battles are not available yet." });
      },
    },
  };
}
