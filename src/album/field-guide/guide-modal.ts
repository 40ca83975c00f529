import "./guide-modal.css";
import { entryMatchesFilters, fieldGuideEntries, type GuideSource } from "../../core/field-guide/entries";
import { type GuideSort, groupFieldGuideSlots } from "../../core/field-guide/slots";
import { createModal } from "../../render/page/modal";
import { paintSpriteCanvases } from "../../render/page/sprite-canvas";
import { memoLatest } from "../../shared/memo";
import { renderFieldGuide, renderFieldGuideFilters } from "./modal-markup";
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
  const selects = [...scroller.querySelectorAll("select")];
  const whenChanged = memoLatest<void>();
  let stopPainting = () => {};

  /** Redraws only if something changed, which keeps the focus and the chosen variants. */
  function refresh(): void {
    if (!modal.element.open) return;
    const current = source();
    whenChanged([...Object.values(current), ...selects.map(({ value }) => value)], () => draw(current));
  }

  function draw(current: GuideSource): void {
    const choices = Object.fromEntries(selects.map(({ name, value }) => [name, value]));
    const sort = choices["sort"] as GuideSort;
    const entries = fieldGuideEntries(current).filter((entry) => entryMatchesFilters(entry, choices));
    stopPainting();
    body.innerHTML = String(renderFieldGuide(groupFieldGuideSlots(entries, sort), sort));
    stopPainting = paintSpritesWhenVisible(
      body.querySelectorAll(".field-guide-card"),
      ACTIVE_SPRITE,
      scroller,
    );
  }

  function close(): void {
    modal.close();
    playSound("Decision");
  }

  scroller.addEventListener("change", refresh);
  body.addEventListener("click", ({ target }) => {
    const dot = (target as Element).closest<HTMLElement>("[data-field-guide-variant]");
    const card = dot?.closest(".field-guide-card");
    if (dot && card) activateFieldGuideVariant(card, Number(dot.dataset["fieldGuideVariant"]));
  });

  return {
    refresh,
    async show(): Promise<void> {
      modal.open();
      refresh();
      playSound("Decision");
      await loadServerAlbums();
      refresh();
    },
  };
}

function activateFieldGuideVariant(card: Element, active: number): void {
  card.querySelectorAll("[data-field-guide-panel]").forEach((panel, index) => {
    panel.classList.toggle("active", index === active);
  });
  card.querySelectorAll("[data-field-guide-variant]").forEach((dot, index) => {
    dot.classList.toggle("active", index === active);
    dot.setAttribute("aria-pressed", String(index === active));
  });
  void paintSpriteCanvases(card, { selector: ACTIVE_SPRITE, isWholeScale: true });
}
