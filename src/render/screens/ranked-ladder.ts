/*
 * Draws the player ranking and turns taps into selecting a player, running the main action or
 * handling an opened detail card. Drawing and hit testing start from the same view, which pairs
 * the ranked rows with their boxes and shifts them by the scroll offset. That offset is derived
 * from the selection, so changing the selection can move the list. While a detail card is open, it
 * takes over the taps, apart from those on the close box of the screen.
 */
import {
  closeRankedDetail,
  ensureOnlineBattleState,
  runRankedPrimaryAction,
  scrollRankedDetail,
  setOnlineSelection,
} from "../../core/battles/online-menus";
import {
  buildRankedRows,
  describeRankedPrimaryAction,
  type RankedRow,
} from "../../core/battles/player-lists";
import { podiumAnimationKey, podiumBobOffset } from "../../core/sprites/idle-animation";
import type { VPet } from "../../core/vpet";
import { insideRect, insideRectClosed, type LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen, ScreenPoint } from "../device-screen";
import type { MenuHitId } from "../hits";
import { drawPartner, PARTNER_SIZE } from "../images/species-sheets";
import { DONE, hitIndex } from "../menu-actions";
import { clipped, drawFittedText, pixelFontName } from "../text/text-fitting";
import { THEME } from "../theme";
import { closeBoxOf, drawCloseButton, hitsCloseBox } from "../widgets/close-button";
import { rankedLadderContent, rankedLadderLayout, rankedScrollForSelection } from "../widgets/ladder-layout";
import { drawPodium, drawRankedBackground, drawRankedFrame, drawYouMarker } from "../widgets/ladder-scenery";
import { drawPrimaryButton } from "../widgets/menu-controls";
import { drawOwnHighlight } from "../widgets/own-markers";
import { drawPlayerRow, scrollRows, spokenRow } from "../widgets/player-lists";
import { drawRankedDetail } from "../widgets/ranked-card";
import { drawListScrollbar } from "../widgets/scrolling";

/** The player ranking: the top three on a podium, the rest in a list below. */
export const rankedLadder: DeviceScreen = {
  draw: drawLadder,
  hit: hitLadder,

  speak(pet) {
    const state = ensureOnlineBattleState(pet);
    const row = buildRankedRows(state)[state.selection];
    return `Ranked: ${spokenRow(row?.kind === "ranked" ? textsOf(row) : row)}. ${describeRankedPrimaryAction(state).label}`;
  },

  act(hit, pet) {
    if (hit.startsWith("ONLINE_ROW_")) setOnlineSelection(pet, hitIndex(hit));
    else if (hit === "ONLINE_RANKED_PRIMARY") runRankedPrimaryAction(pet);
    else if (hit === "ONLINE_RANKED_DETAIL_CLOSE") closeRankedDetail(pet);
    else if (hit === "ONLINE_RANKED_DETAIL_SCROLL_UP") scrollRankedDetail(pet, -1);
    else if (hit === "ONLINE_RANKED_DETAIL_SCROLL_DOWN") scrollRankedDetail(pet, 1);
    else if (hit === "CLOSE") {
      pet.startTransition("GAME");
      return { ...DONE, menuIndex: -1 };
    } else return null;
    return DONE;
  },

  scroll: (pixels, pet) => scrollRows(pet, pixels),
  // Compared with null because 0 stands for the first row.
  section: (pet) => ensureOnlineBattleState(pet).rankedDetailIndex !== null,

  // JOIN turns into FIGHT, which spends energy.
  question: (pet) =>
    describeRankedPrimaryAction(ensureOnlineBattleState(pet)).action === "challenge" &&
    "ONLINE_RANKED_PRIMARY",
  // The id alone decides here, whatever the current action is, while the question above depends on
  // that action.
  risk: (hit) => (hit === "ONLINE_RANKED_PRIMARY" || hit === "B" ? "cost" : null),
};

/** Returns the visible entries at their scrolled positions. */
function viewOf(pet: VPet, size: { width: number; height: number }) {
  const state = ensureOnlineBattleState(pet);
  const layout = rankedLadderLayout(size);
  const rows = buildRankedRows(state);
  const scrollY = rankedScrollForSelection(layout, rows.length, state.selection);
  const { listRows, contentHeight } = rankedLadderContent(layout, rows.length);
  // Podium boxes come first, so box and row share one index and the podium takes the top rows.
  // Boxes without a ranked row, such as the third place when there are two players, drop out.
  const places = [...layout.podium, ...listRows].flatMap((box, index) => {
    const row = rows[index];
    const y = box.y - scrollY;
    // A box that just touches the edge is left out: if the scroll area starts at 20, a 10-pixel
    // box at 10 ends at 20 and is dropped, while one at 11 is kept.
    const isVisible = y + box.h > layout.scroll.y && y < layout.scroll.y + layout.scroll.h;
    return row?.kind === "ranked" && isVisible ? [{ index, row, box: { ...box, y } }] : [];
  });
  return { state, layout, rows, scrollY, contentHeight, places };
}

function hitLadder(point: ScreenPoint, pet: VPet): MenuHitId | null {
  const { state, layout, places } = viewOf(pet, point);
  const isOn = (box: LayoutRect) => insideRectClosed(box, point.x, point.y);
  if (hitsCloseBox(closeBoxOf(layout.panel), point)) return "CLOSE";
  if (state.rankedDetailIndex !== null) {
    if (isOn(layout.detailClose)) return "ONLINE_RANKED_DETAIL_CLOSE";
    if (isOn(layout.detailInfoScrollUp)) return "ONLINE_RANKED_DETAIL_SCROLL_UP";
    // Returning here keeps taps from reaching the rows and the main button behind the card.
    return isOn(layout.detailInfoScrollDown) ? "ONLINE_RANKED_DETAIL_SCROLL_DOWN" : null;
  }
  // A partly scrolled box reaches beyond the list, so the point must lie in the scroll area as
  // well.
  const place = insideRect(layout.scroll, point.x, point.y) && places.find(({ box }) => isOn(box));
  if (place) return `ONLINE_ROW_${place.index}`;
  return isOn(layout.action) && describeRankedPrimaryAction(state).action ? "ONLINE_RANKED_PRIMARY" : null;
}

function drawLadder(renderer: CanvasRenderer, pet: VPet): void {
  const { ctx, hoverMenuHint } = renderer;
  const view = viewOf(pet, renderer.bufferCanvas);
  const { state, layout, rows } = view;
  const { panel, scroll } = layout;
  const [first] = rows;
  ctx.fillStyle = "#000000";
  ctx.fillRect(panel.x, panel.y, panel.w, panel.h);
  clipped(ctx, scroll, () => {
    drawRankedBackground(renderer, layout, view.scrollY);
    // The first row tells whether there is a ranking. If it is of another kind or missing, a
    // single status line takes the place of the podium and list.
    if (first?.kind === "ranked") drawPlaces(renderer, view);
    else drawPlayerRow(renderer, layout.statusRow, first ?? { title: "NO DATA", meta: "NO PLAYERS YET" }, {});
  });
  // With 150 pixels of content and 60 visible, 90 are hidden, so a scroll offset of 45 gives
  // position 0.5 and a visible fraction of 0.4. The check below also prevents a division by zero.
  const hidden = view.contentHeight - scroll.h;
  if (hidden > 0) {
    const edge = { x: scroll.x + scroll.w - 2, y: scroll.y + 2, h: scroll.h - 4 };
    const part = { visibleFraction: scroll.h / view.contentHeight, position: view.scrollY / hidden };
    drawListScrollbar(renderer, edge, part, "rgba(255, 255, 255, 0.3)");
  }

  // Drawn after the list, so that the frame and the title stay on top of it.
  drawRankedFrame(renderer, layout);
  renderer.font.drawText(ctx, "RANKED", panel.x + 4, panel.y + 3, THEME.text);
  drawCloseButton(renderer, closeBoxOf(panel), hoverMenuHint === "CLOSE");
  const { label, action } = describeRankedPrimaryAction(state);
  const hovered = hoverMenuHint === "ONLINE_RANKED_PRIMARY";
  // An open card blocks the button, which matches the hit test.
  const disabled = action === null || state.rankedDetailIndex !== null;
  drawPrimaryButton(renderer, layout.action, label, { hovered, disabled });

  const opened = rows[state.rankedDetailIndex ?? -1];
  if (opened?.kind === "ranked") drawRankedDetail(renderer, layout, opened, state.rankedDetailScroll);
}

type View = ReturnType<typeof viewOf>;

function drawPlaces(renderer: CanvasRenderer, { state, layout, rows, scrollY, places }: View): void {
  const { podium, podiumImage, marquee } = layout;
  // The boxes in places are already scrolled, but positions taken from the layout are not, so the
  // image and the marquee subtract the offset themselves.
  drawPodium(renderer, { ...podiumImage, y: podiumImage.y - scrollY });
  // Built from the rows and not from the visible places, so the text stays the same when part of
  // the podium has scrolled away.
  const summary = rows
    .slice(0, podium.length)
    .flatMap((row) => (row.kind === "ranked" ? summaryOf(row) : []))
    .join(" - ");
  drawFittedText(renderer, summary, marquee.x + 2, marquee.y - scrollY, marquee.w - 4, "#ffffff");
  for (const { row, index, box } of places) {
    // The podium place comes from the position in the list, since the rank in the entry may be
    // missing, which the texts show as a question mark.
    if (index < podium.length) drawOnPodium(renderer, row, box, index + 1);
    else {
      const selected = index === state.selection;
      const hovered = renderer.hoverMenuHint === `ONLINE_ROW_${index}`;
      drawPlayerRow(renderer, box, textsOf(row), { selected, hovered, isMine: row.isMe });
    }
  }
}

function namesOf({ entry: { rank, activeOmbrix, player } }: RankedRow) {
  const title = `#${rank ?? "?"} ${pixelFontName(activeOmbrix?.name, "NO PARTNER")}`;
  return { title, tamer: pixelFontName(player?.name, "TAMER") };
}

function summaryOf(row: RankedRow): string {
  const { title, tamer } = namesOf(row);
  return `${title} (${tamer})`;
}

/** Two lines, since one would always scroll and hide the rank. */
function textsOf(row: RankedRow) {
  const { title, tamer } = namesOf(row);
  // YOU wins over NEXT for a row that is both, though its highlight still follows isNext.
  const tag = row.isMe ? " / YOU" : row.isNext ? " / NEXT" : "";
  return { partner: row.entry.activeOmbrix, title, meta: `${tamer}${tag}`, isHighlighted: row.isNext };
}

function drawOnPodium(
  renderer: CanvasRenderer,
  { entry, isMe }: RankedRow,
  box: LayoutRect,
  rank: number,
): void {
  drawPartner(renderer, entry.activeOmbrix, box, { rank, animationKey: podiumAnimationKey(rank, entry) });
  if (!isMe) return;
  drawOwnHighlight(renderer, box.x, box.y, PARTNER_SIZE);
  // The bob offset depends on the current time, so the marker has to be placed anew in each frame.
  drawYouMarker(renderer, box.x, box.y - 13 + podiumBobOffset(rank, renderer.now()));
}
