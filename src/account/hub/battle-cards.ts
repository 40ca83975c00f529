/*
 * Builds the markup for online battles: opponent cards, the preview before a challenge, result
 * lines, the spotlight on one battle and the header with its counters. The functions hold no state
 * and work from the data passed in, filling gaps with fallback texts and zeros. Result lines and
 * the spotlight share one helper that reads a challenge from the attacker's side. The spotlight
 * then turns that outcome round if the viewer was the defender.
 */
import type { BattleChallenge } from "../../cloud/client/responses";
import type { VPet } from "../../core/vpet";
import type { BattleDefender, PartnerPet, PlayerProfile } from "../../data/online-battles";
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
  rosterDeviceIconUrl,
  rosterTitle,
  type ShownPet,
} from "./cloud-markup";

const NO_PARTNER = "No active partner";

export function renderOpponentCard(opponent: BattleDefender, { selected = false }): Markup {
  // These defaults fill in undefined fields only; a null would be kept and shown.
  const { id, name = "Opponent", rosterId, stage = 0, attribute = "Free", power = 0, player } = opponent;
  return renderCard(
    `battle-opponent-card ${selected ? "active" : ""}`,
    renderScene(rosterId, "cloud-card-scene cloud-opponent-scene"),
    renderCardBody(renderSpriteSlot(opponent), [
      renderPlayerBadge(player),
      renderTitleLine(name, rosterDeviceIconUrl(rosterId)),
      renderChips(
        ["Battleable", "active"],
        rosterTitle(rosterId),
        `Stage ${stage}`,
        attribute,
        `Power ${power}`,
      ),
    ]),
    renderActions(renderButton("challenge", selected ? "Selected" : "Preview", { value: id })),
  );
}

type PreviewedPet = ShownPet & Pick<PartnerPet, "stage" | "power">;

/**
 * The label is shown as text and, in lower case, is also the CSS class: "Attacker" gives the class
 * "attacker".
 */
function renderBattlePreviewSide(label: string, name: string, pet: PreviewedPet, attribute?: string): Markup {
  const { rosterId, stage = 0, power = 0 } = pet;
  return html`
    <div class="battle-preview-side ${label.toLowerCase()}">
      ${renderScene(rosterId, "battle-preview-scene")}
      <span class="battle-preview-label">${label}</span>
      ${renderSpriteSlot(pet)}
      <strong>${name}</strong>
      ${renderChips(rosterTitle(rosterId) || "offline", `Stage ${stage}`, `Power ${power}`, attribute)}
    </div>`;
}

export function renderBattlePreview(activePet: VPet | null, opponent: BattleDefender | undefined): Markup {
  // Covers both no selection yet and a selected opponent that is no longer found, so no confirm
  // button appears without a target.
  if (!opponent) {
    return html`<div class="battle-preview-empty"><strong>Select an opponent</strong>
      Publish your defender, choose a snapshot and confirm the challenge.</div>`;
  }
  // An empty name gets the fallback too, unlike with a destructuring default.
  const [attacker, defender] = [activePet?.name || NO_PARTNER, opponent.name || "Opponent"];
  const confirm = { value: opponent.id, className: "button-main primary-btn battle-confirm-btn" };
  // Without an active pet the attacker's side is drawn from an empty object, which gives
  // "offline", Stage 0 and Power 0. The attribute is passed for the defender only.
  return html`
    <div class="battle-preview-versus">
      ${renderBattlePreviewSide("Attacker", attacker, activePet ?? {})}
      <span class="battle-preview-vs">VS</span>
      ${renderBattlePreviewSide("Defender", defender, opponent, opponent.attribute || "Free")}
    </div>
    <div class="battle-preview-meta">
      ${renderChips("Snapshot battle", `${attacker} updates only`, `${defender} stays safe`)}
    </div>
    ${renderButton("confirm-challenge", "Confirm Challenge", confirm)}`;
}

/** As seen by the attacker. */
function outcomeOf({ attackerSnapshot, defenderSnapshot, result }: BattleChallenge) {
  // Compared with true, so a challenge without a result counts as lost by the attacker, with a
  // score of 0-0.
  const won = result?.attackerWon === true;
  const tone = won ? "win" : "loss";
  // The snapshots are copied with a name filled in, which leaves the challenge itself unchanged.
  // The score puts the attacker's hits first: 3 hits against 1 give "3-1".
  return {
    won,
    tone,
    attacker: { ...attackerSnapshot, name: attackerSnapshot?.name || "Attacker" },
    defender: { ...defenderSnapshot, name: defenderSnapshot?.name || "Defender" },
    score: `${result?.attackerHits ?? 0}-${result?.defenderHits ?? 0}`,
    winnerChip: [won ? "Attacker won" : "Defender won", tone],
  } as const;
}

export function renderBattleResultLine(challenge: BattleChallenge): Markup {
  const { won, tone, attacker, defender, score, winnerChip } = outcomeOf(challenge);
  // The roster title comes from the snapshot, so it tells what the pet was in that battle,
  // whatever it is now.
  const side = (pet: ShownPet, className: string) =>
    html`<div class="battle-result-side ${className}">${renderSpriteSlot(pet)}<strong>${pet.name}</strong><em>${rosterTitle(pet.rosterId)}</em></div>`;
  // The "winner" class goes to exactly one side, while the tone and the Win or Loss text follow
  // the attacker.
  const line = html`
    <div class="battle-result-line">
      ${side(attacker, won ? "winner" : "")}
      <div class="battle-score ${tone}"><strong>${score}</strong>${won ? "Win" : "Loss"}</div>
      ${side(defender, won ? "defender" : "defender winner")}
    </div>`;
  return renderCard("compact", line, renderChips(winnerChip, score));
}

/** "Victory" and "Defeat" are the viewer's. */
export function renderBattleSpotlight(played: { challenge: BattleChallenge; isDefender: boolean } | null) {
  // Null means there is no battle to show and is passed on for the caller to handle.
  if (!played) return null;
  const { won, attacker, defender, score, winnerChip } = outcomeOf(played.challenge);
  // Attacker won and viewer attacked: true differs from false, a victory. Attacker won and viewer
  // defended: true equals true, a defeat. Attacker lost and viewer defended: false differs from
  // true, a victory.
  const isVictory = won !== played.isDefender;
  // The heading and the score's colour follow the viewer, but the name of the winner and the last
  // chip follow the battle itself.
  return html`
    <span class="battle-spotlight-kicker">${isVictory ? "Victory" : "Defeat"}</span>
    <div class="battle-spotlight-main">
      ${renderSpriteSlot(attacker)}
      <div class="battle-spotlight-score ${isVictory ? "win" : "loss"}">
        <strong>${score}</strong>${(won ? attacker : defender).name} won
      </div>
      ${renderSpriteSlot(defender)}
    </div>
    ${renderChips(attacker.name, defender.name, winnerChip)}`;
}

export function renderBattleHubHeader(
  activePet: VPet | null,
  currentUser: PlayerProfile | null,
  counts: Record<"Opponents" | "Ranked" | "Results", number>,
): Markup {
  // A missing pet becomes an empty object, so each field takes its default and the header still
  // renders.
  const { name = NO_PARTNER, rosterId, stage = 0, wins = 0, battles = 0, winRatio = 0 } = activePet ?? {};
  // With 7 wins in 12 battles, 700 / 12 is 58.33 and shows as 58%. Without battles the division is
  // avoided and the pet's own ratio is shown unrounded.
  const winRate = battles > 0 ? Math.round((100 * wins) / battles) : winRatio;
  // The counters appear in the order in which the caller wrote the keys, and each key is also the
  // visible label.
  const counters = Object.entries(counts).map(
    ([label, count]) => html`<span><strong>${count}</strong><em>${label}</em></span>`,
  );
  return html`
    ${renderScene(rosterId, "battle-active-scene")}
    <div class="battle-active-main">
      ${renderSpriteSlot(activePet, "Partner")}
      <div class="cloud-card-copy">
        ${renderPlayerBadge(currentUser)}
        <strong>${name}</strong>
        ${renderChips(rosterTitle(rosterId) || "offline", `Stage ${stage}`, `${wins}/${battles} wins`, `${winRate}%`)}
      </div>
    </div>
    <div class="battle-hub-counters">${counters}</div>`;
}
