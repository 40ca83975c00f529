import type { VPet } from "../core/vpet";
import type { Confirmations } from "../render/page/dialog";

const ONLINE_LISTS = ["ONLINE_INVITE_LIST", "ONLINE_RANKED_LIST"];

/** Stands where features will: who asks for one hears that it isn't there yet, and presses nothing in vain. */
export function createMissingFeatures({ dialog }: { dialog: Confirmations }) {
  const tell = (title: string, message: string) => () => {
    void dialog.alert({ title, message });
    return false;
  };
  const refuseBattle = tell(
    "No Battles Yet",
    "Battles cannot be fought yet. Until then your partner can train, play and meet friends.",
  );

  return {
    openStorage: tell(
      "No Storage Yet",
      "One partner lives with you at a time. A box for more is still to come.",
    ),
    openCareShop: tell("No Shop Yet", "Care mistakes cannot be cleared yet. Good care keeps new ones away."),

    equip(pet: VPet): void {
      pet.startBattle = refuseBattle;
      pet.startDeviceEventBattle = refuseBattle;
    },

    /** The lists of other players have nothing to show either. */
    leaveOnlineLists(pet: VPet): void {
      // A list asks for its players before it has faded in.
      if (!ONLINE_LISTS.includes(pet.screen)) return;
      pet.pendingCanvasOnlineAction = null;
      pet.screen = "BATTLE_MODE_SELECT";
      refuseBattle();
    },
  };
}
