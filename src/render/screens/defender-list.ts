/*
 * Configures the shared player list widget to browse published defenders, publish one's own pet
 * and start a fight. Row taps only move the selection. The right button is then labelled from the
 * selected row, and pressing it acts on the pet's selection.
 */
import {
  confirmDefenderSelection,
  queueOnlineAction,
  setOnlineSelection,
} from "../../core/battles/online-menus";
import { type DefenderRow, defenderListRows } from "../../core/battles/player-lists";
import { DONE, hitIndex } from "../menu-actions";
import { pixelFontName } from "../text/text-fitting";
import { playerList } from "../widgets/player-lists";

/** Pets that other players have published as defenders. */
export const defenderList = playerList<DefenderRow>({
  screen: "ONLINE_DEFENDER_LIST",
  title: "DEFENDER",
  rowsOf: defenderListRows,

  describe({ opponent: { name, player, power = 0 } }) {
    return {
      title: pixelFontName(name, "DEFENDER"),
      meta: `${pixelFontName(player?.name, "TAMER")} / POWER ${power}`,
    };
  },

  left: { label: "PUBLISH", hit: "ONLINE_PUBLISH_DEFENDER" },

  // Without a row, or with a row of another kind, there is nobody to fight, so the button
  // refreshes instead.
  right: (row) =>
    row?.kind === "opponent"
      ? { label: "FIGHT", hit: "ONLINE_CHALLENGE_DEFENDER", risk: "cost" }
      : { label: "REFRESH", hit: "ONLINE_REFRESH" },

  // FIGHT and REFRESH end in the same call, which is not told the hit. What happens therefore
  // depends on the pet's selection, and the label above has to agree with it. Unknown hits return
  // null.
  act(hit, pet) {
    if (hit.startsWith("ONLINE_ROW_")) setOnlineSelection(pet, hitIndex(hit));
    else if (hit === "ONLINE_PUBLISH_DEFENDER") queueOnlineAction(pet, { type: "publish-defender" });
    else if (hit === "ONLINE_CHALLENGE_DEFENDER" || hit === "ONLINE_REFRESH") confirmDefenderSelection(pet);
    else return null;
    return DONE;
  },
});
