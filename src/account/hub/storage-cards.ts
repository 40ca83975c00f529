/*
 * Turns a stored pet or a roster into a card for the storage dialog. Neither function keeps state
 * or handles clicks: the buttons carry an action name and an id, which the dialog's handlers
 * receive.
 */
import type { ListedPet } from "../../cloud/client/responses";
import { shortRosterName } from "../../core/catalogue/roster-labels";
import type { RosterRecord } from "../../data/rosters";
import { html, type Markup } from "../../shared/markup";
import { deviceIcon, rosterKind } from "../dock/roster-views";
import {
  renderActions,
  renderButton,
  renderCard,
  renderCardBody,
  renderChips,
  renderSpriteSlot,
  renderTitleLine,
  rosterDeviceIconUrl,
  rosterTitle,
} from "./cloud-markup";

/**
 * `kinvexTarget` names what a fusion would produce. Null leaves out the chip and disables the
 * Kinvex button.
 */
export function renderPetCard(pet: ListedPet, kinvexTarget: string | null): Markup {
  // The pet's own fields are spread last and win over its summary. A stage of 3 found only in the
  // summary is used, and a stage missing from both becomes 0.
  const { id: value, isActive, name = "Ombrix", stage = 0, rosterId, asset } = { ...pet.summary, ...pet };
  return renderCard(
    isActive ? "active" : "",
    renderCardBody(renderSpriteSlot({ name, rosterId, asset }), [
      renderTitleLine(name, rosterDeviceIconUrl(rosterId)),
      renderChips(
        rosterTitle(rosterId),
        `Stage ${stage}`,
        isActive && ["Active", "active"],
        kinvexTarget && [`Kinvex -> ${kinvexTarget}`, "kinvex"],
      ),
    ]),
    renderActions(
      renderButton("activate", "Activate", { value, isEnabled: !isActive }),
      renderButton("store", "Store", { value, isEnabled: isActive }),
      renderButton("kinvex", "Kinvex", { value, isEnabled: kinvexTarget !== null }),
      renderButton("delete", "Delete", { value, className: "danger-action" }),
    ),
  );
}

/**
 * Falls back to the id for a roster without a name. The title attribute holds the full name
 * because the visible one is shortened.
 */
export function renderRosterPreviewCard(roster: RosterRecord, { selected = false }): Markup {
  const name = roster.name || roster.id;
  return renderCard(
    `cloud-roster-card ${selected ? "active" : ""}`,
    renderCardBody(
      html`<span class="cloud-roster-visual cloud-roster-icon-visual">${deviceIcon(roster)}</span>`,
      [
        html`<strong title="${name}">${shortRosterName(name)}</strong>`,
        renderChips(rosterKind(roster).toUpperCase()),
      ],
    ),
    renderActions(renderButton("preview-roster", selected ? "Selected" : "Preview", { value: roster.id })),
  );
}
