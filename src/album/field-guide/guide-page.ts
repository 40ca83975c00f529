/*
 * Runs the field guide page of the status window: it turns the pet and the album into a cached
 * grid, and input into cursor moves, roster changes and opened profiles. Pointer and confirm keys
 * yield hit ids, which act later carries out, while other keys move the cursor at once. Drawing,
 * hit testing and attributes read the same grid and scroll offset, so they agree on where a tile
 * is. The roster, cursor, chosen variants and open profile live in the closure, but the scroll
 * offset belongs to the renderer and is shared with the profile.
 */
import { type FieldGuideEntry, type GuideSource, petUnlocks } from "../../core/field-guide/entries";
import type { FieldGuideSlot } from "../../core/field-guide/slots";
import type { VPet } from "../../core/vpet";
import type { AttributeValues } from "../../panels/page-attributes";
import { statusWindowLayout } from "../../panels/status/layout";
import { type PageCover, type StatusPage, TOUCH_SCROLL_SCALE } from "../../panels/status/status-page";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { MenuHitId } from "../../render/hits";
import { CLICKED } from "../../render/menu-actions";
import { memoLatest } from "../../shared/memo";
import { clamp, wrapIndex } from "../../shared/numbers";
import { insideRectClosed, type LayoutRect } from "../../shared/rects";
import { drawFieldGuideGrid } from "./draw-grid";
import { type GridCursor, moveCursor, SIDE_STEPS, tileAt } from "./grid-cursor";
import {
  type GridLayout,
  gridLayout,
  gridPlacement,
  rosterBarLayout,
  tileFrame,
  variantDots,
} from "./grid-layout";
import { ALL_ROSTERS, type FieldGuideState, fieldGuideState, guideSlots, rosterOfPet } from "./guide-state";
import { openGuideProfile } from "./profile-screen";
import { createProfileCache, fetchSpeciesProfile } from "./species-profiles";

export interface GuidePageDeps {
  renderer: CanvasRenderer;
  /** The lists are compared by identity, so they must be replaced when they change, and only then. */
  source(): Omit<GuideSource, "currentVPet"> & { ownedRosterIds: readonly string[] };
  fetch(url: string): Promise<Response>;
}

export interface GuidePage extends StatusPage {
  /** For the game canvas. Pass the pet only while this page is showing. */
  attributes(pet: VPet | null): AttributeValues;
  /** Gives the arrow keys back to the window's tabs. */
  blur(): void;
}

/** Keeps the section header above the focused tile in view. */
const CURSOR_MARGIN = 16;

/** The status window's field guide: a grid of species, each of which opens a profile. */
export function createGuidePage(deps: GuidePageDeps): GuidePage {
  const { renderer, fetch } = deps;
  const requestProfile = createProfileCache((name) => fetchSpeciesProfile(name, fetch));
  // The caches build on each other: the source stays the same object until an input changes, and
  // that identity is a key for the slots and the grid. A source built anew on each call would
  // defeat both.
  const cachedSource = memoLatest<GuideSource>();
  const cachedAllSlots = memoLatest<FieldGuideSlot[]>();
  const cachedGrid = memoLatest<{ state: FieldGuideState; layout: GridLayout; content: LayoutRect }>();
  /** The roster whose variant the player chose, by slot key. An index would shift as variants are found. */
  const chosenRosters = new Map<string, string>();
  let selectedId = ALL_ROSTERS;
  let cursor: GridCursor = "tabs";
  let profile: { slot: FieldGuideSlot; screen: PageCover } | null = null;

  function sourceOf(pet: VPet): GuideSource {
    const { rosters, unlocksByRoster, viewerUserId } = deps.source();
    // The pet's unlocks go in as joined text, so a change inside the same pet object is noticed as
    // well.
    return cachedSource([rosters, unlocksByRoster, viewerUserId, pet, petUnlocks(pet).join()], () => ({
      // Without the server's list, the pet's own roster is all that is known.
      rosters: rosters.length > 0 ? rosters : [rosterOfPet(pet)],
      unlocksByRoster,
      viewerUserId,
      currentVPet: pet,
    }));
  }

  function grid(pet: VPet) {
    const source = sourceOf(pet);
    const { ownedRosterIds } = deps.source();
    const { width, height } = renderer.bufferCanvas;
    // The canvas size is a key because the layout depends on it. The scroll offset is not, since
    // the layout holds unscrolled positions.
    return cachedGrid([source, ownedRosterIds, selectedId, width, height], () => {
      const state = fieldGuideState(source, ownedRosterIds, selectedId);
      const content = statusWindowLayout({ width, height }).view;
      return { state, content, layout: gridLayout(state, content) };
    });
  }

  // While a profile is open, the renderer's offset belongs to it, and the grid's own is read from
  // the profile's screen. Rounding down keeps tiles on whole pixels.
  const scrollY = () => Math.floor(profile?.screen.pageScrollY ?? renderer.evolveScrollY);

  function visibleTiles(pet: VPet) {
    const { layout, content } = grid(pet);
    return gridPlacement(layout, content, scrollY()).tiles;
  }

  function selectedVariant({ key, variants }: FieldGuideSlot): FieldGuideEntry {
    // A choice whose roster is no longer among the variants is passed over. The fallback is the
    // first variant with an asset: if x has none and y has one, y is shown until a dot says
    // otherwise.
    const chosen = variants.find(({ rosterId }) => rosterId === chosenRosters.get(key));
    return chosen ?? variants.find(({ asset }) => asset) ?? variants[0];
  }

  function cycleGuideRoster(pet: VPet, step: number): void {
    const { rosterOptions, selected } = grid(pet).state;
    // With three options, a step of -1 from index 0 wraps to 2.
    const index = wrapIndex(rosterOptions.indexOf(selected) + step, rosterOptions.length);
    selectedId = rosterOptions[index]?.id ?? ALL_ROSTERS;
    renderer.evolveScrollY = 0;
    // A tile cursor holds a row and a column, which would mean another species in the new grid.
    // The selector keeps the cursor so that further presses go on changing the roster.
    if (cursor !== "rosters") cursor = "tabs";
  }

  /** The profile covers all rosters that have the species, whichever one the grid shows. */
  function openProfile(pet: VPet, shown: FieldGuideSlot): void {
    const source = sourceOf(pet);
    const { rosterId, name } = selectedVariant(shown);
    // The slot is looked up by roster and name among the ungrouped-by-device slots, because the
    // one in the grid may hold just the selected roster's variant. If there is no match, the shown
    // slot is used.
    const slot =
      cachedAllSlots([source], () => guideSlots(source)).find(({ variants }) =>
        variants.some((variant) => variant.rosterId === rosterId && variant.name === name),
      ) ?? shown;
    const onClosed = () => {
      profile = null;
    };
    profile = { slot, screen: openGuideProfile({ renderer, slot, rosterId, requestProfile, onClosed }) };
  }

  /** Scrolling the cursor out of view releases it, so that keys never act on something out of sight. */
  function visibleCursor(pet: VPet): GridCursor {
    const tile = tileAt(grid(pet).layout.rows, cursor);
    // One visible tile in the same row is enough, as a row enters and leaves the view as a whole.
    // A position that no longer exists in the grid gives no tile and falls through to the tabs.
    if (tile) return visibleTiles(pet).some(({ row }) => row === tile.row) ? cursor : "tabs";
    return cursor === "rosters" && scrollY() === 0 ? cursor : "tabs";
  }

  function focus(pet: VPet, target: GridCursor): void {
    const { layout, content } = grid(pet);
    const tile = tileAt(layout.rows, target);
    cursor = target;
    const top = tile ? tile.y - content.y : 0;
    // The lowest offset that shows the tile's bottom edge with 2 pixels to spare. For a view 55
    // high and a tile 17 high at 64, that is 64 + 17 + 2 - 55 = 28, and the margin caps the offset
    // at 48. Without a tile both limits are 0, so the grid returns to its top.
    const min = tile ? top + tile.h + 2 - content.h : 0;
    renderer.evolveScrollY = Math.max(
      0,
      clamp(renderer.evolveScrollY, min, Math.max(0, top - CURSOR_MARGIN)),
    );
  }

  return {
    touchScrollScale: TOUCH_SCROLL_SCALE,

    cover: () => profile?.screen ?? null,

    height: (_renderer, pet) => grid(pet).layout.totalHeight,

    draw(_renderer, pet) {
      // Stored and not just used for drawing, so a cursor lost by scrolling stays released when
      // its tile comes back into view.
      cursor = visibleCursor(pet);
      drawFieldGuideGrid(renderer, { ...grid(pet), scrollY: scrollY(), cursor, selectedVariant });
    },

    speak(pet) {
      const { state, layout } = grid(pet);
      const slot = tileAt(layout.rows, cursor)?.slot;
      // Owned is tested first, so a species that is both owned and unlocked is read as owned.
      if (slot) return `${slot.name}, ${slot.owned ? "owned" : slot.unlocked ? "found" : "missing"}`;
      const hint = cursor === "tabs" ? "Press down to browse" : "Left and right change the device";
      return `Field guide, ${state.selected.label}: ${state.found} of ${state.slots.length} found. ${hint}`;
    },

    hit({ x, y }, pet) {
      const holds = (rect: LayoutRect) => insideRectClosed(rect, x, y);
      const { prev, next } = rosterBarLayout(grid(pet).content, scrollY());
      if (holds(prev)) return "FIELD_GUIDE_PREV_ROSTER";
      if (holds(next)) return "FIELD_GUIDE_NEXT_ROSTER";
      const tile = visibleTiles(pet).find((one) => holds(tileFrame(one)));
      if (!tile) return null;
      const { key } = tile.slot;
      // Where two hit areas overlap, the first dot wins. Outside them the tile opens the profile.
      // A slot key must not contain a colon, because act splits the id at colons.
      const dot = variantDots(tile).findIndex(({ hit }) => holds(hit));
      return dot >= 0 ? `FIELD_GUIDE_VARIANT:${key}:${dot}` : `FIELD_GUIDE_PROFILE:${key}`;
    },

    act(hit, pet) {
      const [action, key, index] = hit.split(":");
      // The cursor's tile is searched along with those in view, and a key found in neither gives
      // no slot, so nothing happens. An id without an index gives NaN, which finds no variant.
      const tiles = [tileAt(grid(pet).layout.rows, cursor), ...visibleTiles(pet)];
      const slot = tiles.find((tile) => tile?.slot.key === key)?.slot;
      const variant = slot?.variants[Number(index)];
      if (action === "FIELD_GUIDE_PREV_ROSTER") cycleGuideRoster(pet, -1);
      else if (action === "FIELD_GUIDE_NEXT_ROSTER") cycleGuideRoster(pet, 1);
      else if (action === "FIELD_GUIDE_PROFILE" && slot) openProfile(pet, slot);
      else if (action === "FIELD_GUIDE_VARIANT" && slot && variant)
        chosenRosters.set(slot.key, variant.rosterId);
      else return null;
      return CLICKED;
    },

    pressKey(key, pet): MenuHitId | boolean {
      const { rows } = grid(pet).layout;
      // Must run before the key is read, so that a confirm key cannot open a species that has been
      // scrolled away.
      cursor = visibleCursor(pet);
      const slot = tileAt(rows, cursor)?.slot;
      const isConfirm = key === "Enter" || key === " ";
      if (slot && isConfirm) return `FIELD_GUIDE_PROFILE:${slot.key}`;
      if (cursor === "rosters" && (isConfirm || SIDE_STEPS[key])) {
        return key === "ArrowLeft" ? "FIELD_GUIDE_PREV_ROSTER" : "FIELD_GUIDE_NEXT_ROSTER";
      }
      // In a grid that was scrolled by hand, the first key starts from what is showing.
      const isScrolled = cursor === "tabs" && scrollY() > 0 && !SIDE_STEPS[key];
      // On the tabs, a side key makes moveCursor return null. The result is then false, which
      // leaves the key to the window for changing tabs.
      const target = moveCursor(rows, (isScrolled && visibleTiles(pet)[0]) || cursor, key);
      if (target) focus(pet, target);
      return target !== null;
    },

    blur() {
      cursor = "tabs";
    },

    attributes(pet) {
      // An open profile hides the grid, so the counts are blank and the tile list is empty, just
      // as without a pet.
      const shown = profile ? null : pet;
      const state = shown && grid(shown).state;
      const tiles = (shown ? visibleTiles(shown) : []).map((tile) => ({
        key: tile.slot.key,
        unlocked: tile.slot.unlocked,
        hit: tileFrame(tile),
      }));
      return {
        fieldGuideRoster: selectedId,
        fieldGuideProfile: profile?.slot.name ?? "",
        fieldGuideFound: state?.found ?? "",
        fieldGuideTotal: state?.slots.length ?? "",
        fieldGuideTiles: JSON.stringify(tiles),
      };
    },
  };
}
