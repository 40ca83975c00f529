/*
 * Renders the hub's rows and hero cards for players: ranking entries, search results, invitations
 * and the ranked header. The functions build strings of markup from server data, with fallbacks
 * for missing names, pets and numbers. `renderPlayerBody` is the shared middle part of the ranking
 * and search rows, and `renderHeroPart` that of the ranked header. The buttons carry action names
 * and ids that the tabs handle, so a name changed here must change there too.
 */
import type { BattleInvitationResponse, PetId } from "../../cloud/client/responses";
import { isPending, isRankedBattle } from "../../core/battles/player-lists";
import type { VPet } from "../../core/vpet";
import type { BattleTarget, RankedEntry, RankedState } from "../../data/online-battles";
import { isSameId } from "../../shared/ids";
import { html, type Markup } from "../../shared/markup";
import {
  renderActions,
  renderButton,
  renderCard,
  renderCardBody,
  renderChips,
  renderPlayerBadge,
  renderScene,
  renderSpriteSlot,
  renderTitleLine,
} from "./cloud-markup";

/**
 * A phase without an entry is shown under its own name, so "expired" appears as it is.
 */
const PHASE_LABELS: Readonly<Record<string, string>> = {
  waiting_ready: "Waiting for challenger",
  completed: "Battle ready",
};

/**
 * Missing counts read as zero, so a new player gets "0W" and "0L".
 */
const scoreChips = ({ wins = 0, losses = 0 }: BattleTarget) => [`${wins}W`, `${losses}L`];
/**
 * A target without a named pet is shown as "Offline"; a named one without a power value gets
 * "Power 0".
 */
const powerChip = ({ activeOmbrix: pet }: BattleTarget) =>
  pet?.name ? `Power ${pet.power ?? 0}` : "Offline";

/** `labels` replace the sprite and the title of a player without a pet. */
function renderPlayerBody(
  { player, activeOmbrix }: BattleTarget,
  className: string,
  [placeholder, title = placeholder]: readonly [string, string?],
  chips: Markup,
): Markup {
  // With one label, as in ["No defender"], it serves both as the sprite's label and as the title.
  // Ranking rows give two, "No partner" for the sprite and "No active partner" for the title.
  const copy = [renderPlayerBadge(player), renderTitleLine(activeOmbrix?.name || title), chips];
  return renderCardBody(renderSpriteSlot(activeOmbrix, placeholder), copy, className);
}

const renderRank = ({ rank = 0 }: RankedEntry, className = "") =>
  html`<div class="battle-ranking-rank ${className}">#${rank}</div>`;

/**
 * `isMe` and `isNext` each add a chip and a class. An entry that is neither starts directly with
 * its online state.
 */
export function renderRankingRow(entry: RankedEntry, { isMe = false, isNext = false }): Markup {
  const chips = renderChips(
    isMe && ["You", "active"],
    isNext && ["Next up", "kinvex"],
    entry.online ? ["Online", "active"] : "Offline",
    ...scoreChips(entry),
  );
  return renderCard(
    `battle-ranking-card ranked-ladder-card compact ${isMe ? "active" : ""} ${isNext ? "ranked-next" : ""}`,
    renderRank(entry, isMe ? "me" : ""),
    renderPlayerBody(entry, "battle-ranking-main", ["No partner", "No active partner"], chips),
  );
}

export function renderDefenderRankingRow(entry: RankedEntry): Markup {
  const { battleable, defenderId, winRatio = 0 } = entry;
  const chips = renderChips(...scoreChips(entry), `${winRatio}%`, powerChip(entry));
  // Both are needed: the flag says that a fight is possible, and the id is what the button sends.
  // Without either, the button is shown disabled.
  const isEnabled = Boolean(battleable && defenderId);
  return renderCard(
    "battle-ranking-card compact",
    renderRank(entry),
    renderPlayerBody(entry, "battle-ranking-main", ["No defender"], chips),
    renderActions(renderButton("challenge-ranking", "Battle", { value: defenderId, isEnabled })),
  );
}

export function renderPlayerSearchRow(target: BattleTarget, { isInvited = false }): Markup {
  // A tamer can be invited when the server calls it battleable, it has a named pet and no
  // invitation to it is pending. The last case also changes the label to "Pending".
  const isEnabled = Boolean(target.battleable && target.activeOmbrix?.name) && !isInvited;
  const chips = renderChips(...scoreChips(target), powerChip(target));
  // Prefers the target's own user id and takes the player's id only when that is null or
  // undefined.
  const value = target.userId ?? target.player?.id;
  return renderCard(
    "profile-search-card compact",
    renderPlayerBody(target, "profile-search-main", ["No partner"], chips),
    renderActions(renderButton("invite-user", isInvited ? "Pending" : "Invite", { value, isEnabled })),
  );
}

export function renderInvitationRow(invitation: BattleInvitationResponse, currentUserId?: PetId): Markup {
  // Without a phase the status stands in for it, so a fresh invitation shows the chip "pending". A
  // missing status counts as pending as well.
  const { id: value, status = "pending", phase = status, attackerSnapshot: pet } = invitation;
  // Decides the side for the whole row: the first chip, the choice of buttons and whose badge is
  // shown.
  const isIncoming = isSameId(invitation.recipientUserId, currentUserId);
  const chips = renderChips(
    isRankedBattle(invitation) && ["Ranked", "kinvex"],
    isIncoming ? ["Incoming", "active"] : "Sent",
    invitation.autoAccepted && ["Auto accepted", "active"],
    [PHASE_LABELS[phase] ?? phase, phase === "completed" ? "active" : ""],
    pet?.power ? `Power ${pet.power}` : null,
  );
  const buttons: Markup[] = [];
  // Checked first, because a completed battle usually still has the status "accepted", which would
  // otherwise give its sender a "Cancel" button. Completed without a challenge offers nothing.
  if (phase === "completed") {
    if (invitation.challenge) buttons.push(renderButton("play-invite-result", "Play", { value }));
  } else if (isIncoming && isPending(invitation)) {
    buttons.push(renderButton("accept-invite", "Accept", { value, className: "button-main" }));
    buttons.push(renderButton("decline-invite", "Decline", { value }));
  } else if (!isIncoming && (status === "pending" || status === "accepted")) {
    buttons.push(renderButton("cancel-invite", "Cancel", { value }));
  }
  // Shows the other party: the requester on an incoming invitation, the recipient on a sent one.
  const badge = renderPlayerBadge(isIncoming ? invitation.requester : invitation.recipient);
  return renderCard(
    "compact battle-invitation-card",
    renderCardBody(renderSpriteSlot(pet, "Invitation"), [
      badge,
      renderTitleLine(pet?.name || "Invitation"),
      chips,
    ]),
    renderActions(...buttons),
  );
}

function renderHeroPart(className: string, sprite: Markup, kicker: string, title: string, chips: Markup) {
  return html`<div class="${className}">${sprite}<div class="cloud-card-copy">
    <span class="ranked-kicker">${kicker}</span><strong>${title}</strong>${chips}</div></div>`;
}

/**
 * No next opponent is read as holding the top rank, so the card then shows "Crown held" and "You
 * are #1". The online state of an opponent tells whether the challenge is a live invitation or an
 * automatic one.
 */
function renderNextTarget(next: RankedState["nextOpponent"]): Markup {
  const chips = next
    ? renderChips(
        `#${next.rank ?? 0}`,
        next.player?.name || "Tamer",
        next.online ? ["Online invite", "active"] : "Offline auto",
      )
    : renderChips(["Crown held", "active"]);
  const sprite = renderSpriteSlot(next?.activeOmbrix, "Top rank");
  const title = next?.activeOmbrix?.name || "You are #1";
  return renderHeroPart("ranked-next-target", sprite, next ? "Next Challenge" : "Top Rank", title, chips);
}

export function renderRankedHero({ participating, me, nextOpponent }: RankedState, activePet: VPet | null) {
  const scene = renderScene(activePet?.rosterId, "battle-active-scene");
  // The pet of the ranked entry goes first and the local partner fills in when that entry has no
  // named pet. The scene behind the card follows the local partner in either case.
  const pet = me?.activeOmbrix?.name ? me.activeOmbrix : activePet;
  const name = pet?.name || "No active partner";
  const sprite = renderSpriteSlot(pet, "Partner");
  // Without participation there is no rank to show, so the title invites the player to join and
  // the partner's name moves into the chips. The next target is left out.
  if (!participating) {
    const chips = renderChips(name, "Opt-in anytime", "Challenge upward");
    return html`${scene}${renderHeroPart("ranked-hero-main", sprite, "Ranked Ladder", "Join the ladder", chips)}`;
  }
  const chips = renderChips(...scoreChips(me ?? {}), `${me?.winRatio ?? 0}%`);
  // A rank of 3 gives "#3 Pyrrel". A missing rank, or zero, gives the name alone.
  const title = me?.rank ? `#${me.rank} ${name}` : name;
  return html`${scene}${renderHeroPart("ranked-hero-main", sprite, "Your Rank", title, chips)}${renderNextTarget(nextOpponent)}`;
}
