/*
 * Builds the HTML of the player card: a fixed shell with device canvas, nameplate and actions, and
 * the list of stored partners that goes into it. The shell's texts start empty and are filled in
 * by id, so an id must change here and in the code that looks it up together. Names go through
 * html as values, which keeps them text.
 */
import { spriteCandidatesFor } from "../../core/catalogue/sprite-candidates";
import type { TamerProfilePartner } from "../../data/tamer-profile";
import { html, type Markup } from "../../shared/markup";
import { decodeAssetPath, rootUrl } from "../../shared/urls";
import { CARD_SIZE } from "./card-scene";

/** A whole multiple of every sprite size. */
const SPRITE_SIZE = 96;

/**
 * The canvas takes its size from CARD_SIZE because the scene is painted in those coordinates. A
 * different size would crop it or leave a margin.
 */
export const PROFILE_MARKUP = html`
  <div id="tamer-profile-dialog">
    <div class="tamer-profile-share-surface">
      <button id="tamer-profile-avatar-action" type="button">
        <canvas id="tamer-profile-scene" width="${CARD_SIZE}" height="${CARD_SIZE}" role="img"
          aria-label="Tamer and active Ombrix inside the selected device"></canvas>
      </button>
      <dl class="tamer-profile-nameplate">
        <dt>TAMER</dt>
        <dd><strong id="tamer-profile-username"></strong><span id="tamer-profile-handle"></span></dd>
        <dt>ACTIVE OMBRIX</dt>
        <dd><strong id="tamer-profile-active-name"></strong><span id="tamer-profile-active-meta"></span></dd>
      </dl>
    </div>
    <div class="tamer-profile-side">
      <div class="tamer-profile-actions">
        <p id="tamer-profile-owner-mark" hidden><mark>YOUR CARD</mark> Select the device to change your look.</p>
        <button id="tamer-profile-share" class="button button-main" type="button" aria-live="polite">SHARE CARD</button>
      </div>
      <header>
        <p>PARTNER ARCHIVE</p>
        <h3>STORAGE OMBRIX <span id="tamer-profile-storage-count" role="img"></span></h3>
      </header>
      <div id="tamer-profile-partner-list"></div>
    </div>
  </div>`;

/**
 * Stage 0 is an egg, and an empty attribute counts as missing. Stage 0 without an attribute gives
 * "OMBRI-EGG // FREE", and stage 3 with "Vaccine" gives "STAGE 3 // VACCINE".
 */
export function partnerLine({ stage, attribute }: TamerProfilePartner): string {
  return `${stage > 0 ? `STAGE ${stage}` : "OMBRI-EGG"} // ${(attribute || "Free").toUpperCase()}`;
}

function partnerCard(partner: TamerProfilePartner): Markup {
  // The first candidate becomes the main image. The others keep their order as fallbacks, joined
  // by "|" in a single attribute.
  const [url, ...fallbacks] = spriteCandidatesFor(partner).map((path) => rootUrl(decodeAssetPath(path)));
  return html`
    <li class="tamer-profile-partner-sprite">
      <canvas width="${SPRITE_SIZE}" height="${SPRITE_SIZE}" role="img" aria-label="${partner.name || "Ombrix partner"}"
        data-sprite-url="${url}" data-sprite-fallbacks="${fallbacks.join("|")}"></canvas>
      <strong>${partner.name.toUpperCase() || "UNKNOWN"}</strong>
      <span>${partnerLine(partner)}</span>
    </li>`;
}

export function partnerList(partners: readonly TamerProfilePartner[]): Markup {
  return partners.length > 0
    ? html`<ul>${partners.map(partnerCard)}</ul>`
    : html`<p>No Ombrix are resting in Storage.</p>`;
}
