/*
 * Fills a dialog with cards for the species that pass the filters, grouped into grids. A refresh
 * compares the source and the filter values with those of the last drawing and redraws on a
 * difference. Drawing puts up the list's frame, then adds the cards one group at a time, and a
 * newer drawing ends one that is still in progress. Sprites are painted as they come into view,
 * and a variant's panel is built when its dot is first tapped, if it is not there yet.
 */
import "./guide-modal.css";
import { entryMatchesFilters, fieldGuideEntries, type GuideSource } from "../../core/field-guide/entries";
import { type FieldGuideSlot, type GuideSort, groupFieldGuideSlots } from "../../core/field-guide/slots";
import { createModal } from "../../render/page/modal";
import { paintSpriteCanvases } from "../../render/page/sprite-canvas";
import type { Markup } from "../../shared/markup";
import { memoLatest } from "../../shared/memo";
import { pause } from "../../shared/pause";
import {
  fieldGuideCards,
  renderFieldGuide,
  renderFieldGuideFilters,
  renderFieldGuideVariant,
} from "./modal-markup";
import { paintSpritesWhenVisible } from "./visible-sprites";

export interface FieldGuideModalDeps {
  host: HTMLElement;
  /** The lists are compared by identity, so they must be replaced when they change. */
  source(): GuideSource;
  /** Brings the album up to date with the server. */
  loadServerAlbums(): Promise<unknown>;
  playSound(sound: "Decision"): void;
}

export type FieldGuideModal = ReturnType<typeof createFieldGuideModal>;

/**
 * Limits painting to the panel on show. A variant that was hidden is painted when it is activated.
 */
const ACTIVE_SPRITE = ".field-guide-variant.active .field-guide-sprite";

/** Lists all species as cards, with filters. Used when the device cannot show its own field guide. */
export function createFieldGuideModal({ host, source, loadServerAlbums, playSound }: FieldGuideModalDeps) {
  const modal = createModal({
    host,
    id: "field-guide",
    title: "Field Guide",
    markup: `
      <div class="field-guide-scroller" role="region" aria-label="Species" tabindex="0" autofocus>
        <div class="field-guide-filters">${renderFieldGuideFilters(source())}</div>
        <div id="field-guide-body"></div>
      </div>`,
    onDismiss: close,
  });
  const scroller = modal.find(".field-guide-scroller");
  const body = modal.find("#field-guide-body");
  // Collected once, which holds because a redraw replaces only the body and leaves the filters
  // alone. A select's name is the key under which its value reaches the filters and the sort.
  const selects = [...scroller.querySelectorAll("select")];
  const whenChanged = memoLatest<void>();
  let slots: readonly FieldGuideSlot[] = [];
  /** Each stops painting one group of the latest list. */
  let painters: (() => void)[] = [];

  /** Redraws only if something changed, which keeps the focus and the chosen variants. */
  function refresh(): void {
    // Leaving before the comparison keeps changes made while the dialog is closed from being
    // recorded as drawn, so the next show still picks them up.
    if (!modal.element.open) return;
    const current = source();
    whenChanged([...Object.values(current), ...selects.map(({ value }) => value)], () => draw(current));
  }

  function draw(current: GuideSource): void {
    const choices = Object.fromEntries(selects.map(({ name, value }) => [name, value]));
    const sort = choices["sort"] as GuideSort;
    const entries = fieldGuideEntries(current).filter((entry) => entryMatchesFilters(entry, choices));
    slots = groupFieldGuideSlots(entries, sort);
    body.innerHTML = String(renderFieldGuide(slots, sort));
    void addCards(fieldGuideCards(slots, sort));
  }

  /** Lets the page respond between two groups, as a cheap phone needs most of a second for all of them. */
  async function addCards(cards: Iterable<Markup>): Promise<void> {
    // The previous list's elements are already gone, so its painters are stopped before this run
    // puts its own array in place. The identity of that array then marks the run as the latest.
    for (const stop of painters) stop();
    const current: typeof painters = [];
    painters = current;
    const grids = [...body.querySelectorAll(".field-guide-grid")];
    body.ariaBusy = "true";
    for (const markup of cards) {
      const grid = grids.shift();
      if (!grid) break;
      grid.innerHTML = String(markup);
      current.push(paintSpritesWhenVisible(grid.children, ACTIVE_SPRITE, scroller));
      await pause(0);
      // Another drawing took over during the pause and has already stopped this run's painters.
      // Leaving ariaBusy alone keeps it true for the newer run, which clears it at its own end.
      if (painters !== current) return;
    }
    body.ariaBusy = "false";
  }

  function showVariant(card: HTMLElement, index: number): void {
    const entry = slots.find(({ key }) => key === card.dataset["speciesKey"])?.variants[index];
    // A panel that was built earlier stays in the card, so tapping its dot again only switches to
    // it.
    if (entry && !card.querySelector(`[data-field-guide-panel="${index}"]`)) {
      const dots = card.querySelector(".field-guide-variant-dots");
      dots?.insertAdjacentHTML("beforebegin", String(renderFieldGuideVariant(entry, index)));
    }
    activateFieldGuideVariant(card, index);
  }

  function close(): void {
    modal.close();
    playSound("Decision");
  }

  scroller.addEventListener("change", refresh);
  // Listening on the body outlives the cards, which are replaced with each redraw.
  body.addEventListener("click", ({ target }) => {
    const dot = (target as Element).closest<HTMLElement>("[data-field-guide-variant]");
    const card = dot?.closest<HTMLElement>(".field-guide-card");
    if (dot && card) showVariant(card, Number(dot.dataset["fieldGuideVariant"]));
  });

  return {
    refresh,
    async show(): Promise<void> {
      // Opening comes first because refresh ignores a closed dialog. The first refresh shows what
      // is known already, and the second redraws only if loading changed something. If loading
      // fails, the second is skipped and the caller gets the rejection.
      modal.open();
      refresh();
      playSound("Decision");
      await loadServerAlbums();
      refresh();
    },
  };
}

function activateFieldGuideVariant(card: Element, active: number): void {
  // Panels are matched by their stored index because they stand in the order they were added:
  // tapping dot 2 before dot 1 puts panel 2 ahead of panel 1. Dots are matched by position, so
  // they must be in variant order.
  for (const panel of card.querySelectorAll<HTMLElement>("[data-field-guide-panel]")) {
    panel.classList.toggle("active", panel.dataset["fieldGuidePanel"] === String(active));
  }
  card.querySelectorAll("[data-field-guide-variant]").forEach((dot, index) => {
    dot.classList.toggle("active", index === active);
    dot.setAttribute("aria-pressed", String(index === active));
  });
  void paintSpriteCanvases(card, { selector: ACTIVE_SPRITE, isWholeScale: true });
}
