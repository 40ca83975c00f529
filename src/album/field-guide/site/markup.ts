/*
 * Builds the markup of the standalone field guide pages: the list of all species and the page of
 * one species. Both use the same link list, and every link is made by `fieldGuideProfileUrl` with
 * the query handed in. Sprites are written as blank canvases that carry their address, to be
 * painted after the markup is in the page.
 */
import { fieldGuideProfileUrl } from "../../../core/field-guide/address";
import type { SpeciesLink, SpeciesPageVariant } from "../../../data/field-guide";
import { html, type Markup } from "../../../shared/markup";

function renderSprite(url: string, size: number): Markup {
  return html`<span class="sprite"><canvas width="${size}" height="${size}" data-sprite-url="${url}"
    aria-hidden="true"></canvas></span>`;
}

/**
 * The roster id goes into each link so that following evolutions keeps to the same roster. The
 * full list passes an empty id, as it belongs to none.
 */
function renderLinks(links: readonly SpeciesLink[], rosterId: string, query: string): Markup {
  if (links.length === 0) return html`<p>None</p>`;
  const items = links.map(
    ({ name, sprite }) =>
      html`<li><a href="${fieldGuideProfileUrl(name, rosterId, query)}">${renderSprite(sprite, 48)}${name}</a></li>`,
  );
  return html`<ul class="species-links">${items}</ul>`;
}

/** `query` is passed on in every link, so that a framed page stays framed. */
export function renderSpeciesList(species: readonly SpeciesLink[], query: string): Markup {
  return html`<h1>Field Guide</h1>${renderLinks(species, "", query)}`;
}

export function renderSpecies(
  shown: SpeciesPageVariant,
  variants: readonly SpeciesPageVariant[],
  query: string,
): Markup {
  const { name, sprite, facts, description, rosterId, from, to } = shown;
  // `shown` must be one of the objects in `variants`, not a copy: the current roster is marked by
  // identity, and the page later looks for that mark to set the focus.
  const rosters = variants.map(
    (variant) =>
      html`<a href="${fieldGuideProfileUrl(name, variant.rosterId, query)}"
        aria-current="${String(variant === shown)}">${variant.rosterName}</a>`,
  );
  return html`
    <h1>${name}</h1>
    <section class="facts">
      ${renderSprite(sprite, 96)}
      <dl>${facts.map(([label, value]) => html`<dt>${label}</dt><dd>${value}</dd>`)}</dl>
    </section>
    ${description ? html`<p>${description}</p>` : null}
    <nav aria-label="Rosters">${rosters}</nav>
    <h2>Evolves from</h2>${renderLinks(from, rosterId, query)}
    <h2>Evolves to</h2>${renderLinks(to, rosterId, query)}
    <footer><a href="${fieldGuideProfileUrl("", "", query)}">All species</a></footer>`;
}
