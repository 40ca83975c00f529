// The entry point of /field-guide/<slug>. It must stay small: it loads none of the game.
import { FIELD_GUIDE_PATH } from "../../../data/site";
import "../../../render/page/look.css";
import "./species-page.css";
import { EMBED_QUERY, EVOLUTION_GUIDE_CLOSE_MESSAGE } from "../../../core/field-guide/address";
import type { SpeciesPage } from "../../../data/field-guide";
import { paintSpritesWhenVisible } from "../visible-sprites";
import { renderSpecies, renderSpeciesList } from "./markup";

const main = document.querySelector("main")!;
/**
 * Only the exact value "profile" counts as embedded.
 */
const isEmbedded = new URLSearchParams(location.search).get("embed") === "profile";
const query = isEmbedded ? EMBED_QUERY : "";

async function loadPage(): Promise<SpeciesPage> {
  // Takes the path segment after the base path and ignores what follows the next slash. The
  // browser keeps `pathname` percent-encoded, so the slug can go into the request as it is. An
  // empty slug asks for the list of all species.
  const [slug] = location.pathname.slice(FIELD_GUIDE_PATH.length).split("/");
  const response = await fetch(slug ? `/api/field-guide/${slug}` : "/api/field-guide");
  // `fetch` does not reject on an HTTP error status, so it is turned into a failure here to reach
  // the error message below.
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return response.json();
}

function show(page: SpeciesPage): void {
  if ("species" in page) main.innerHTML = String(renderSpeciesList(page.species, query));
  else {
    const { variants } = page;
    // The id is encoded before comparing, since the hash holds it in encoded form: an id "a b"
    // matches "#a%20b". Without a match the first variant is shown.
    const shown = variants.find(({ rosterId }) => `#${encodeURIComponent(rosterId)}` === location.hash);
    const variant = shown ?? variants[0]!;
    document.title = `${variant.name} — Field Guide`;
    main.innerHTML = String(renderSpecies(variant, variants, query));
  }
  // Has to follow the change of `innerHTML`, which replaces all canvases with blank ones.
  paintSpritesWhenVisible(main.querySelectorAll(".sprite"), "canvas");
}

if (isEmbedded) {
  addEventListener("keydown", ({ key }) => {
    if (key === "Escape") parent.postMessage({ type: EVOLUTION_GUIDE_CLOSE_MESSAGE }, location.origin);
  });
  // A frame shares the game's history, which browsing here must not fill.
  main.addEventListener("click", (event) => {
    const link = event.target instanceof Element && event.target.closest("a");
    // Clicks with a modifier key keep the browser's own behaviour, such as opening a new tab.
    if (!link || event.ctrlKey || event.metaKey || event.shiftKey) return;
    event.preventDefault();
    location.replace(link.href);
  });
}

loadPage().then(
  (page) => {
    show(page);
    // Switching rosters changes only the hash, so the loaded page is rendered again without a
    // request. That removes the link that had the focus, which is why the current one is focused
    // afterwards.
    addEventListener("hashchange", () => {
      show(page);
      main.querySelector<HTMLElement>('[aria-current="true"]')?.focus();
    });
  },
  () => {
    main.innerHTML = '<p role="alert">The field guide could not be loaded. Check your connection.</p>';
  },
);
