/*
 * Configures the shared player list widget for battle invitations. The widget gets its rows from
 * the core builder, asks for the text of each target and for the two bottom buttons, and passes
 * hits back to be turned into calls on the pet. Tapping a row only selects it; the right button
 * then acts on that selection.
 */
import {
  cancelOutgoingInvites,
  confirmInviteSelection,
  leaveInviteList,
  setOnlineSelection,
} from "../../core/battles/online-menus";
import { buildInviteTargetRows, type TargetRow } from "../../core/battles/player-lists";
import { closeMenu, DONE, hitIndex } from "../menu-actions";
import { pixelFontName } from "../text/text-fitting";
import { playerList } from "../widgets/player-lists";

/** The players that can be invited to a battle. */
export const onlineInvites = playerList<TargetRow>({
  screen: "ONLINE_INVITE_LIST",
  title: "ONLINE TAMERS",
  rowsOf: buildInviteTargetRows,

  // A target without a win count shows 0W, so a partner called Fenwick reads "FENWICK / 0W" until
  // an invitation is pending.
  describe({ target: { player, activeOmbrix, wins = 0 }, pendingInvitation }) {
    return {
      partner: activeOmbrix,
      title: pixelFontName(player?.name, "TAMER"),
      meta: pendingInvitation
        ? "INVITE PENDING"
        : `${pixelFontName(activeOmbrix?.name, "PARTNER")} / ${wins}W`,
      isHighlighted: pendingInvitation !== null,
    };
  },

  left: { label: "BACK", hit: "BACK" },

  right(row) {
    // With no target selected, as in an empty list, the button offers a refresh instead of an
    // invitation.
    if (row?.kind !== "target") return { label: "REFRESH", hit: "ONLINE_REFRESH" };
    const isPending = row.pendingInvitation !== null;
    return {
      label: isPending ? "PENDING" : "INVITE",
      hit: "ONLINE_SEND_INVITE",
      disabled: isPending,
      risk: "cost",
    };
  },

  act(hit, pet) {
    // The row index is the number at the end of the hit id, so ONLINE_ROW_4 selects index 4.
    if (hit.startsWith("ONLINE_ROW_")) setOnlineSelection(pet, hitIndex(hit));
    else if (hit === "ONLINE_SEND_INVITE" || hit === "ONLINE_REFRESH") confirmInviteSelection(pet);
    else if (hit === "BACK") leaveInviteList(pet);
    else if (hit === "CLOSE") {
      // A player who leaves the list is no longer available to fight.
      cancelOutgoingInvites(pet);
      return closeMenu(pet);
    } else return null;
    return DONE;
  },
});
