/*
 * Runs the profile that covers the grid, holding the roster variant on show in a closure. Each
 * draw, hit test, spoken text and scroll goes through `view()`, which fetches the current profile
 * entry, lays out the rows and limits the scroll offset. `hit` and `pressKey` only name an action,
 * and `act` carries it out. The offset itself lives on the renderer, so it is saved on opening and
 * put back on closing.
 */
import { stageLabelOf } from "../../core/field-guide/entries";
import type { FieldGuideSlot } from "../../core/field-guide/slots";
import type { PageCover } from "../../panels/status/status-page";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { CLICKED } from "../../render/menu-actions";
import { hitsCloseBox } from "../../render/widgets/close-button";
import { distinctBy } from "../../shared/lists";
import { memoLatest } from "../../shared/memo";
import { clamp, wrapIndex } from "../../shared/numbers";
import { insideRectClosed } from "../../shared/rects";
import { drawFieldGuideProfile, type ProfileView } from "./draw-profile";
import { SIDE_STEPS } from "./grid-cursor";
import { bandRect, profileLayout, profileRosterArrowsLayout } from "./profile-layout";
import { profileRows } from "./profile-rows";
import type { SpeciesProfileEntry } from "./species-profiles";

export interface ProfileScreenDeps {
  renderer: CanvasRenderer;
  slot: FieldGuideSlot;
  /** The roster that is shown first. */
  rosterId: string;
  /**
   * Called on every `view()`, so it should answer at once from a cache. An unchanged entry should
   * be the same object, or the rows are laid out again each time.
   */
  requestProfile(name: string): SpeciesProfileEntry;
  onClosed(): void;
}

const CLOSING_KEYS = ["Escape", "Enter", " "];

/** Opens a species' profile over the grid. It takes over the window's scroll offset until it closes. */
export function openGuideProfile(deps: ProfileScreenDeps): PageCover {
  const { renderer, slot, requestProfile, onClosed } = deps;
  // The arrows step between rosters, so a roster with several variants in the slot is kept once.
  const variants = distinctBy(slot.variants, ({ rosterId }) => rosterId);
  const hasOtherRosters = variants.length > 1;
  const cachedRows = memoLatest<ReturnType<typeof profileRows>>();
  // Must be read before the offset is reset below, or the grid's position would be lost.
  const pageScrollY = renderer.evolveScrollY;
  let variant = variants.find(({ rosterId }) => rosterId === deps.rosterId) ?? slot.variants[0];
  renderer.evolveScrollY = 0;

  /** Also clamps the scroll offset, as the rows change when the lookup settles. */
  function view(): ProfileView {
    const { font } = renderer;
    const { viewport } = profileLayout(renderer.bufferCanvas);
    const profile = requestProfile(slot.name);
    // The font's loaded state is part of the key because text widths, and so the line breaks, can
    // change once it has loaded.
    const { rows, height } = cachedRows([variant, profile, viewport.w, font.loaded], () =>
      profileRows(variant, profile, viewport.w - 2, (text) => font.getTextWidth(text)),
    );
    // Content shorter than the viewport gives 0, so it cannot scroll.
    const maxScroll = Math.max(0, height - viewport.h);
    renderer.evolveScrollY = clamp(renderer.evolveScrollY, 0, maxScroll);
    const scrollY = Math.floor(renderer.evolveScrollY);
    return { name: slot.name, variant, hasOtherRosters, rows, height, scrollY, maxScroll };
  }

  return {
    pageScrollY,

    draw: () => drawFieldGuideProfile(renderer, view()),

    speak() {
      const facts = [stageLabelOf(variant), variant.attribute, variant.type, variant.rosterName];
      // Section rows are kept with the relatives, so that "FROM" and "TO" are heard before the
      // names they introduce.
      const family = view().rows.filter(({ kind }) => kind === "section" || kind === "relative");
      return `Profile of ${slot.name}: ${[...facts, ...family.map(({ text }) => text)].filter(Boolean).join(", ")}`;
    },

    hit(point) {
      const { close, viewport } = profileLayout(point);
      if (hitsCloseBox(close, point)) return "FIELD_GUIDE_PROFILE_BACK";
      const { rows, scrollY } = view();
      const row = rows.find(({ kind }) => kind === "roster");
      // The arrows scroll with their row, so a point outside the viewport is refused even where a
      // hidden arrow would lie.
      if (!row || !hasOtherRosters || !insideRectClosed(viewport, point.x, point.y)) return null;
      const { prev, next } = profileRosterArrowsLayout(bandRect(viewport, scrollY, row.y, row.height));
      if (insideRectClosed(prev, point.x, point.y)) return "FIELD_GUIDE_PROFILE_PREV_ROSTER";
      return insideRectClosed(next, point.x, point.y) ? "FIELD_GUIDE_PROFILE_NEXT_ROSTER" : null;
    },

    act(hit) {
      if (hit === "FIELD_GUIDE_PROFILE_BACK") {
        // The offset is restored before `onClosed` runs, so the callback already finds the grid's
        // own position.
        renderer.evolveScrollY = pageScrollY;
        onClosed();
        return CLICKED;
      }
      const isPrevious = hit === "FIELD_GUIDE_PROFILE_PREV_ROSTER";
      if (!isPrevious && hit !== "FIELD_GUIDE_PROFILE_NEXT_ROSTER") return null;
      // Steps wrap round: with 3 rosters, going back from the first shows the third. The scroll
      // offset is left alone, and the next `view()` limits it to the new rows.
      variant =
        variants[wrapIndex(variants.indexOf(variant) + (isPrevious ? -1 : 1), variants.length)] ?? variant;
      return CLICKED;
    },

    pressKey(key) {
      if (CLOSING_KEYS.includes(key)) return "FIELD_GUIDE_PROFILE_BACK";
      const step = SIDE_STEPS[key];
      if (!step) return false;
      // With a single roster a side key still returns true, which sets it apart from keys the
      // profile does not know.
      if (!hasOtherRosters) return true;
      return step < 0 ? "FIELD_GUIDE_PROFILE_PREV_ROSTER" : "FIELD_GUIDE_PROFILE_NEXT_ROSTER";
    },

    scroll(pixels) {
      // Read before `view()`, which may change the offset itself. With a limit of 40, scrolling by
      // 10 from 35 stops at 40 and returns true, and a second time returns false.
      const before = renderer.evolveScrollY;
      renderer.evolveScrollY = clamp(before + pixels, 0, view().maxScroll);
      return renderer.evolveScrollY !== before;
    },
  };
}
