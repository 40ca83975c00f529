import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** Placeholder until the storage is built. */
export function storage({ dialog }: Game): Feature {
  const openStorage = () =>
    dialog.alert({ title: "No Storage Yet", message: "For now you can keep one partner at a time." });
  return { commands: { openStorage } };
}
