/*
 * Renders the small pieces that the hub's rows and cards are assembled from: chips, sprites,
 * player badges, title lines, buttons and list wrappers. The functions return markup and touch no
 * DOM; larger pieces take smaller ones as arguments, as `renderCardBody` takes a sprite and its
 * copy. Sprites and avatars are only described here, through data attributes on canvases that are
 * painted later. Buttons carry an action name and a value, which the view reads when one is
 * clicked.
 */
import { findRoster } from "../../core/catalogue/current-catalogue";
import { deviceIconForRosterId } from "../../core/catalogue/device-groups";
import { shortRosterName } from "../../core/catalogue/roster-labels";
import { spriteCandidatesFor } from "../../core/catalogue/sprite-candidates";
import type { PlayerProfile } from "../../data/online-battles";
import { errorMessage } from "../../shared/errors";
import { html, type Markup } from "../../shared/markup";
import { rootUrl } from "../../shared/urls";
import { daySceneUrl } from "../dock/roster-views";

/** The pieces that the hub's cards are made of. Canvases are painted after the markup is inserted. */

type Tone = "active" | "kinvex" | "win" | "loss";
/** A falsy chip is left out. */
type Chip = string | readonly [text: string, tone: Tone | ""] | false | null | undefined;

/**
 * The fields are optional and nullable so that server snapshots and the player's own pet both fit.
 * Without a name it counts as no pet.
 */
export interface ShownPet {
  name?: string | null;
  rosterId?: string | null;
  asset?: string | null;
}

export function renderChips(...chips: Chip[]): Markup {
  const items = chips.map((chip) => {
    // Lets callers write `isMe && ["You", "active"]` in the argument list without filtering first.
    if (!chip) return null;
    const [text, tone] = typeof chip === "string" ? [chip, ""] : chip;
    return html`<em class="cloud-chip ${tone}">${text}</em>`;
  });
  return html`<span class="cloud-meta">${items}</span>`;
}

/** The pet's sprite, or a placeholder with the given label if there is no pet. */
export function renderSpriteSlot(pet: ShownPet | null | undefined, placeholder = "Ombrix"): Markup {
  if (!pet?.name) {
    return html`<span class="cloud-visual cloud-ombrix-placeholder" role="img" aria-label="${placeholder}"><span aria-hidden="true"></span></span>`;
  }
  const { name, rosterId, asset } = pet;
  // The first candidate is tried as the main image and the rest travel along: candidates a, b and
  // c give the URL a and the fallbacks "b|c".
  const [url, ...fallbacks] = spriteCandidatesFor({ name, asset, rosterId: rosterId ?? "" }).map(rootUrl);
  const canvas = html`<canvas class="cloud-thumb-canvas" width="58" height="58" role="img" aria-label="${name}"
    data-sprite-url="${url}" data-sprite-fallbacks="${fallbacks.join("|")}"></canvas>`;
  // Without any candidate `url` is undefined, and the slot stays as an empty frame that keeps its
  // place in the card.
  return html`<span class="cloud-visual">${url && canvas}</span>`;
}

/**
 * Takes the first letter of up to two words made of Latin letters or digits: "red fox 7" gives
 * "RF" and "Pyrrel" gives "P". A name without such characters gives its first two characters, and
 * a blank one gives "?".
 */
export function playerInitials(name: string): string {
  const words = name.match(/[a-z0-9]+/gi) ?? [];
  const initials = words.slice(0, 2).map((word) => word.charAt(0));
  return (initials.join("") || name.trim().slice(0, 2) || "?").toUpperCase();
}

export function renderPlayerBadge(player: PlayerProfile | null | undefined): Markup | null {
  // `username` steps in only when `name` is null or undefined. If the chosen one is blank after
  // trimming, there is no badge at all.
  const name = (player?.name ?? player?.username ?? "").trim();
  if (!name) return null;
  const appearance = player?.avatarAppearance;
  // The appearance travels as JSON in an attribute for the later painting. The label sits on the
  // outer span and the canvas is hidden from screen readers, so the name is announced once.
  const avatar = appearance
    ? html`<span class="player-avatar has-tamer-avatar" role="img" aria-label="${name}"><canvas width="32" height="32"
        aria-hidden="true" data-tamer-avatar="${JSON.stringify(appearance)}" data-tamer-avatar-size="32"></canvas></span>`
    : html`<span class="player-avatar" role="img" aria-label="${name}">${playerInitials(name)}</span>`;
  return html`<span class="player-profile-badge">${avatar}<em>${name}</em></span>`;
}

export function rosterDeviceIconUrl(rosterId: string | null | undefined): string {
  const path = deviceIconForRosterId(rosterId ?? "");
  // An empty path stays empty instead of turning into a URL of the root, and `renderTitleLine`
  // then draws no icon.
  return path && rootUrl(`assets/${path}`);
}

/** The roster's name for players; empty without a roster. */
export const rosterTitle = (rosterId: string | null | undefined): string =>
  shortRosterName(findRoster(rosterId)?.name || rosterId || "");

export function renderTitleLine(title: string, iconUrl = ""): Markup {
  const icon = iconUrl && html`<img class="cloud-device-icon" alt="" src="${iconUrl}">`;
  return html`<span class="cloud-card-titleline"><strong>${title}</strong>${icon}</span>`;
}

export function renderCardBody(sprite: Markup, copy: readonly (Markup | null)[], className = ""): Markup {
  return html`<div class="cloud-card-main ${className}">${sprite}<div class="cloud-card-copy">${copy}</div></div>`;
}

/** The roster's day scene, as a decoration behind a card. */
export function renderScene(rosterId: string | null | undefined, className: string): Markup | null {
  // An unknown or missing roster gives no scene, and the card is drawn without a backdrop.
  const roster = findRoster(rosterId);
  return (
    roster &&
    html`<span class="${className}" aria-hidden="true"><img alt="" src="${daySceneUrl(roster)}"></span>`
  );
}

export interface ButtonOptions {
  /** The id of what the button acts on. */
  value?: string | number | null | undefined;
  /**
   * A button is enabled unless this is false; leaving it out or passing undefined enables it.
   */
  isEnabled?: boolean | undefined;
  className?: string;
}

export function renderButton(action: string, label: string, options: ButtonOptions = {}): Markup {
  const { value, isEnabled = true, className } = options;
  // The view hands `value` to the action as a string, even when the id was a number, so handlers
  // must not compare it with `===` to a numeric id.
  return html`<button type="button" class="button ${className}" data-action="${action}" value="${value}"
    ${isEnabled ? "" : "disabled"}>${label}</button>`;
}

export const renderActions = (...buttons: Markup[]) => html`<div class="cloud-actions">${buttons}</div>`;

export const renderCard = (className: string, ...content: (Markup | null)[]) =>
  html`<div class="cloud-row cloud-card ${className}">${content}</div>`;

export const renderEmptyState = (text: string) =>
  html`<div class="cloud-row cloud-empty-state"><span></span><strong>${text}</strong></div>`;

/**
 * An empty list still shows one row, so the player can tell a finished load without results from
 * one that is still running.
 */
export const renderList = (rows: readonly Markup[], emptyText: string) =>
  rows.length > 0 ? html`${rows}` : renderEmptyState(emptyText);

export const renderErrorRow = (error: unknown) =>
  html`<div class="cloud-row error" role="alert">${errorMessage(error)}</div>`;
