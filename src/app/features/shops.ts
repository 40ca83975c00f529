import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** Placeholder until the shops are built. */
export function shops({ state, dialog }: Game): Feature {
  const refuse = () => dialog.alert({ title: "No Shop Yet", message: "Items are not available yet." });
  return {
    commands: {
      openCareShop: refuse,
      reviveFromBackup: refuse,
      openLowEnergyPopup: () => state.pet?.showMenuFeedback("NO_ENERGY"),
    },
  };
}
