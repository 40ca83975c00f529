import type { OnlineAction, OnlineBattleState, RankedState } from "../../data/online-battles";
import type { Pet } from "../../data/pet";
import { clamp, wrapIndex } from "../../shared/numbers";
import { showMenuFeedback, startTransition } from "../presentation/screens";
import { formKey } from "./battle-forms";
import { closeFormSelect, hasEnergyForForm, openFormSelect, selectedBattleForm } from "./form-select";
import {
  buildInviteTargetRows,
  buildRankedRows,
  defenderListRows,
  describeRankedPrimaryAction,
  pendingSentInvitations,
} from "./player-lists";

/**
 * The online battle menus. They never call the server: they queue an action on the pet, and the input handler sends
 * the request.
 */

const MAX_SEARCH_LENGTH = 18;
/** Rows of a ladder entry's detail card: in total, and visible at once. */
export const RANKED_DETAIL_ROWS = 6;
export const RANKED_DETAIL_VISIBLE_ROWS = 2;

export function newOnlineBattleState(): OnlineBattleState {
  return {
    mode: "select",
    selection: 0,
    loading: false,
    error: "",
    status: "",
    searchQuery: "",
    searchFocused: false,
    currentUserId: null,
    invitations: [],
    targets: [],
    opponents: [],
    rankedState: null,
    rankedDetailIndex: null,
    rankedDetailScroll: 0,
  };
}

export function ensureOnlineBattleState(pet: Pet): OnlineBattleState {
  pet.onlineBattle ??= newOnlineBattleState();
  return pet.onlineBattle;
}

/** Replaces any action that is still queued. */
export function queueOnlineAction(pet: Pet, action: OnlineAction): void {
  Object.assign(ensureOnlineBattleState(pet), { loading: true, error: "", status: "" });
  pet.pendingCanvasOnlineAction = action;
}

/** For an action that leads to a battle: a pet with special forms first chooses one. */
export function requestOnlineActionWithForm(pet: Pet, action: OnlineAction): void {
  if (!openFormSelect(pet, action)) queueOnlineAction(pet, action);
}

/** Queues the action that was waiting for a form, with the selected one. Returns false if there is none. */
export function resumePendingOnlineAction(pet: Pet): boolean {
  const { wendalPendingOnlineAction: action } = pet;
  if (!action) return false;
  if (hasEnergyForForm(pet)) {
    const battleForm = formKey(selectedBattleForm(pet));
    closeFormSelect(pet);
    queueOnlineAction(pet, { ...action, ...(battleForm && { battleForm }) });
  } else showMenuFeedback(pet, "NO_ENERGY");
  return true;
}

/** Ends the loading state with an action's result or error. */
export function showOnlineResult(pet: Pet, result: Partial<OnlineBattleState>): void {
  const state = Object.assign(
    ensureOnlineBattleState(pet),
    { loading: false, error: "", status: "" },
    result,
  );
  state.selection = clamp(state.selection, 0, Math.max(0, rowsOf(pet).length - 1));
}

/** Shows the ladder with the player's own place selected. */
export function showRankedState(pet: Pet, rankedState: RankedState, status: string): void {
  showOnlineResult(pet, { mode: "ranked", rankedState, status });
  closeRankedDetail(pet);
  const state = ensureOnlineBattleState(pet);
  const own = buildRankedRows(state).findIndex((row) => row.kind === "ranked" && row.isMe);
  if (own >= 0) state.selection = own;
}

export function openInviteList(pet: Pet): void {
  openList(pet, "invite");
  pet.screen = "ONLINE_INVITE_LIST";
  queueOnlineAction(pet, { type: "refresh-invite" });
}

export function openRankedList(pet: Pet): void {
  openList(pet, "ranked");
  if (pet.screen !== "ONLINE_RANKED_LIST") startTransition(pet, "ONLINE_RANKED_LIST");
  queueOnlineAction(pet, { type: "refresh-ranked" });
}

function openList(pet: Pet, mode: OnlineBattleState["mode"]): void {
  Object.assign(ensureOnlineBattleState(pet), { mode, selection: 0, error: "", searchFocused: false });
  closeRankedDetail(pet);
}

function rowsOf(pet: Pet) {
  const state = ensureOnlineBattleState(pet);
  if (pet.screen === "ONLINE_RANKED_LIST") return buildRankedRows(state);
  return pet.screen === "ONLINE_DEFENDER_LIST" ? defenderListRows(state) : buildInviteTargetRows(state);
}

function selectedRow(pet: Pet) {
  const rows = rowsOf(pet);
  return rows[clamp(ensureOnlineBattleState(pet).selection, 0, rows.length - 1)];
}

/** Selects a row; on the ladder this also opens its detail card. */
export function setOnlineSelection(pet: Pet, index: number): void {
  const state = ensureOnlineBattleState(pet);
  state.selection = Math.max(0, index);
  state.rankedDetailIndex = rowsOf(pet)[index]?.kind === "ranked" ? index : null;
  state.rankedDetailScroll = 0;
}

/** For buttons: wraps around at the ends of the list. */
export function cycleOnlineSelection(pet: Pet, step: number): void {
  const state = ensureOnlineBattleState(pet);
  state.selection = wrapIndex(state.selection + step, rowsOf(pet).length);
}

/** For scrolling: stops at the ends of the list. Returns false if nothing moved. */
export function moveOnlineSelection(pet: Pet, step: number): boolean {
  const state = ensureOnlineBattleState(pet);
  if (state.rankedDetailIndex !== null) return scrollRankedDetail(pet, Math.sign(step));
  const last = rowsOf(pet).length - 1;
  const previous = clamp(state.selection, 0, last);
  state.selection = clamp(previous + step, 0, last);
  return state.selection !== previous;
}

export function setOnlineSearchQuery(pet: Pet, query: string): void {
  const searchQuery = query.slice(0, MAX_SEARCH_LENGTH);
  Object.assign(ensureOnlineBattleState(pet), { searchQuery, selection: 0, error: "" });
}

/** Invites the selected player, or refreshes the list if no player is selected. */
export function confirmInviteSelection(pet: Pet): void {
  const row = selectedRow(pet);
  if (row?.kind !== "target") queueOnlineAction(pet, { type: "refresh-invite" });
  else if (row.pendingInvitation) ensureOnlineBattleState(pet).status = "INVITE PENDING";
  else if (!row.target.activeOmbrix?.name) ensureOnlineBattleState(pet).status = "NO PARTNER";
  else requestOnlineActionWithForm(pet, { type: "send-invite", targetUserId: row.id });
}

export function cancelOutgoingInvites(pet: Pet): void {
  const invitationIds = pendingSentInvitations(ensureOnlineBattleState(pet)).map(({ id }) => id);
  queueOnlineAction(pet, { type: "cancel-outgoing-invites", invitationIds });
}

/** Cancels outgoing invitations, since the player can no longer start those battles. */
export function leaveInviteList(pet: Pet): void {
  cancelOutgoingInvites(pet);
  pet.screen = "BATTLE_MODE_SELECT";
}

export function confirmDefenderSelection(pet: Pet): void {
  const row = selectedRow(pet);
  if (row?.kind === "opponent")
    requestOnlineActionWithForm(pet, { type: "challenge-defender", defenderId: row.id });
  else queueOnlineAction(pet, { type: "refresh-defender" });
}

/** Joins the ladder or challenges the next player on it. Returns false if neither is possible. */
export function runRankedPrimaryAction(pet: Pet): boolean {
  const { action } = describeRankedPrimaryAction(ensureOnlineBattleState(pet));
  if (action === "join") queueOnlineAction(pet, { type: "toggle-ranked", participating: true });
  if (action === "challenge") requestOnlineActionWithForm(pet, { type: "challenge-ranked" });
  return action !== null;
}

export function closeRankedDetail(pet: Pet): boolean {
  const state = ensureOnlineBattleState(pet);
  const wasOpen = state.rankedDetailIndex !== null;
  Object.assign(state, { rankedDetailIndex: null, rankedDetailScroll: 0 });
  return wasOpen;
}

export function scrollRankedDetail(pet: Pet, step: number): boolean {
  const state = ensureOnlineBattleState(pet);
  if (state.rankedDetailIndex === null) return false;
  const previous = state.rankedDetailScroll;
  const last = RANKED_DETAIL_ROWS - RANKED_DETAIL_VISIBLE_ROWS;
  state.rankedDetailScroll = clamp(previous + step * RANKED_DETAIL_VISIBLE_ROWS, 0, last);
  return state.rankedDetailScroll !== previous;
}

/** Closes the detail card if it is open, otherwise the ladder. */
export function leaveRankedList(pet: Pet): void {
  if (closeRankedDetail(pet)) return;
  pet.pendingCanvasOnlineAction = null;
  startTransition(pet, "BATTLE_MODE_SELECT");
}
