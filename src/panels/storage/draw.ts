/*
 * Paints the storage screen from back to front: background, header, scrolling grid of chambers,
 * status line, then an open sheet and the shop on top. Rectangles come from the storage layout
 * that hit testing also uses, so what is drawn and what reacts stay aligned. Nothing here changes
 * the storage state; scrolling, hover and open sheets are read from it for each drawing.
 */
import type { ListedPet } from "../../cloud/client/responses";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { drawBox, fillPixelRoundedRect, strokePixelRoundedRect } from "../../render/pixel-shapes";
import { clipped, drawCenteredFittedText, drawFittedText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { drawCloseButton } from "../../render/widgets/close-button";
import { HEADER_HEIGHT } from "../../render/widgets/menu-layouts";
import { drawScrollbar } from "../../render/widgets/scrolling";
import type { LayoutRect } from "../../shared/rects";
import { drawConfirmation, drawSheet, slideOffset } from "../overlays/confirmation";
import { publicImage } from "../panel-images";
import { drawPanelButton } from "../panel-widgets";
import { QUESTIONS, sheetButtons, sheetSubject, storedPetEnergyLabel } from "./action-sheet";
import {
  type StorageLayout,
  storageContentHeight,
  storageGridLayout,
  storageItemRect,
  storageMaxScroll,
} from "./layout";
import { drawStorageShop } from "./slot-shop";
import { drawStorageSlotSprite } from "./slot-sprite";
import { type StorageSheet, type StorageState, sheetPet, storageSlotCount } from "./storage-state";

const WHITE = "#ffffff";
const GOLD = "#f5c45e";
const RED = "#ff8791";
const BAND = "rgba(2, 7, 10, 0.94)";

/** Fill, outline and label colours. */
type ButtonStyles = Record<"disabled" | "hovered" | "normal", readonly [string, string, string]>;
/**
 * PLUS_STYLES dress the small "+" in the header, EXPAND_STYLES the wide button below the last
 * slot. The same function draws both.
 */
const PLUS_STYLES: ButtonStyles = {
  disabled: ["#24333a", "#4a5961", "#7f8c93"],
  hovered: ["#d84655", GOLD, WHITE],
  normal: ["#b93045", GOLD, WHITE],
};
const EXPAND_STYLES: ButtonStyles = {
  disabled: ["#172329", "#2b3b43", "#60717a"],
  hovered: ["#173d4a", GOLD, WHITE],
  normal: ["#0b202b", "#5dd7c0", WHITE],
};

export interface StorageView {
  /**
   * Must come from the same clock as the `openedAt` of a sheet, since their difference drives the
   * slide.
   */
  monotonicNow: number;
  bits: number;
  /** Whether to outline the selected item, which only the keys need. */
  showsCursor: boolean;
}

export function drawStorageOverlay(renderer: CanvasRenderer, state: StorageState, view: StorageView): void {
  const { ctx } = renderer;
  const { width, height } = ctx.canvas;
  const layout = storageGridLayout(ctx.canvas);
  const background = publicImage(renderer, "assets/common/SystemBackground.png");
  // The plain fill covers the previous frame even when the background image is not available.
  ctx.fillStyle = "#071017";
  ctx.fillRect(0, 0, width, height);
  if (background) ctx.drawImage(background, 0, 0, width, height);
  drawStorageHeaderBar(renderer, state, layout);
  // With no list and no loading under way there are no slots worth showing, so just the header and
  // the error remain. While the list is still loading, the grid is drawn beneath the "LOADING"
  // line.
  if (!state.isListed && !state.loading) {
    drawStatusLine(renderer, state.error, 41, RED);
    drawStatusLine(renderer, "RETRYING", 51, WHITE);
    return;
  }
  // Rows scroll by single pixels, so the clip cuts those that are half under the header.
  clipped(ctx, layout.gridClip, () => drawGrid(renderer, state, layout, view));
  drawScrollbar(renderer, {
    x: width - 2,
    y: layout.startY,
    height: height - 16,
    scrollY: state.visualScrollY,
    maxScroll: storageMaxScroll(state, layout),
    viewportHeight: layout.gridClip.h,
    totalHeight: storageContentHeight(state, layout),
  });
  // Loading hides an older error. Once a list is there, the error moves up to y 16 and leaves most
  // of the grid in view.
  if (state.loading) drawStatusLine(renderer, "LOADING", 45, WHITE);
  else if (state.error) drawStatusLine(renderer, state.error, 16, RED);
  // The shop comes after the sheet and so covers it, matching hit testing, which asks the shop
  // first.
  if (state.confirm) drawOpenSheet(renderer, state, state.confirm, view);
  if (state.shop) drawStorageShop(renderer, state.shop, { bits: view.bits, hoverHit: state.hoverHit });
}

/** On a dark band, since the chambers behind it would make it unreadable. */
function drawStatusLine(renderer: CanvasRenderer, text: string, y: number, colour: string): void {
  const { ctx, font } = renderer;
  ctx.fillStyle = BAND;
  // The band starts 2 pixels above the text and ends 1 pixel below the font height.
  ctx.fillRect(0, y - 2, ctx.canvas.width, font.height + 3);
  drawCenteredFittedText(renderer, text, 2, y, ctx.canvas.width - 4, colour);
}

function drawStorageHeaderBar(renderer: CanvasRenderer, state: StorageState, layout: StorageLayout): void {
  const { ctx } = renderer;
  const { width, upgrade, close } = layout;
  const fill = (colour: string, x: number, y: number, w: number, h = 1) => {
    ctx.fillStyle = colour;
    ctx.fillRect(x, y, w, h);
  };
  fill(BAND, 0, 0, width, HEADER_HEIGHT);
  fill("#12323d", 0, 12, width);
  fill("#1b5668", 0, 13, width);
  drawFittedText(renderer, "STORAGE", 4, 4, upgrade.x - 6, WHITE);
  const capacity = upgrade.x - 8;
  // Share of slots in use. 5 pets in 10 slots give 0.5 and a yellow bar, 9 in 10 give 0.9 and a
  // red one.
  const ratio = state.pets.length / storageSlotCount(state);
  fill("#1b5668", 4, 12, capacity);
  // Rounded up, so a single pet in a large storage still shows at least one pixel.
  fill(ratio >= 0.84 ? "#e34d5a" : ratio >= 0.5 ? "#f4ca5f" : "#5dd7c0", 4, 12, Math.ceil(capacity * ratio));
  drawUnlockButton(renderer, state, upgrade, "+", PLUS_STYLES);
  drawCloseButton(renderer, close, state.hoverHit?.type === "back");
}

function drawUnlockButton(
  renderer: CanvasRenderer,
  { isListed, loading, hoverHit }: StorageState,
  box: LayoutRect,
  label: string,
  styles: ButtonStyles,
): void {
  // Loading or a missing list outranks the hover. The "+" and the EXPAND button share the hit type
  // "unlock", so hovering over one lights up both.
  const [fill, outline, text] =
    styles[loading || !isListed ? "disabled" : hoverHit?.type === "unlock" ? "hovered" : "normal"];
  drawBox(renderer.ctx, box, 1, fill, outline);
  drawCenteredFittedText(renderer, label, box.x, box.y + box.h / 2 - 3, box.w, text);
}

function drawGrid(renderer: CanvasRenderer, state: StorageState, layout: StorageLayout, view: StorageView) {
  const { pets, selectedIndex, hoverHit } = state;
  const { gridClip, startY } = layout;
  // Turns a rectangle in grid coordinates into one on the canvas. The eased scroll is fractional,
  // so it is rounded to keep the pixel art on whole pixels.
  const onScreen = (index: number): LayoutRect => {
    const item = storageItemRect(state, layout, index);
    return { ...item, y: startY + item.y - Math.round(state.visualScrollY) };
  };
  const slots = storageSlotCount(state);
  for (let index = 0; index < slots; index += 1) {
    const slot = onScreen(index);
    // Skips slots entirely above or below the clip, which spares their images and sprites.
    if (slot.y + slot.h <= gridClip.y || slot.y >= gridClip.y + gridClip.h) continue;
    const pet = pets[index];
    drawChamber(renderer, slot, pet);
    // Empty slots report "hatch" hits, so a slot with a pet does not count as hovered here. The
    // "NEW" sign also lights up for the selected slot, whether or not the cursor is shown.
    const isHovered = hoverHit?.type === "hatch" && hoverHit.index === index;
    // Before the list has arrived an empty entry may still turn out to hold a pet, so "NEW" waits
    // for `isListed`.
    if (pet) drawStorageSlotSprite(renderer, pet, slot, view.monotonicNow);
    else if (state.isListed) drawStorageNewSlot(renderer, slot, isHovered || index === selectedIndex);
  }
  // The index after the last slot stands for the EXPAND button, which therefore scrolls with the
  // grid.
  drawUnlockButton(renderer, state, onScreen(slots), "EXPAND", EXPAND_STYLES);
  if (!view.showsCursor) return;
  const { x, y, w, h } = onScreen(selectedIndex);
  // On a 96 pixel canvas the first column starts at x -1. The outline then begins at 0 and is 31
  // instead of 32 wide, so its left side stays visible and its right side does not move.
  const left = Math.max(0, x);
  strokePixelRoundedRect(renderer.ctx, left, y, w + x - left, h, 1, GOLD);
}

function drawChamber(renderer: CanvasRenderer, { x, y, w, h }: LayoutRect, pet: ListedPet | undefined): void {
  const link = pet?.mobileSession;
  // The picture tells three cases apart: a linked pet whose mobile is online, one whose mobile is
  // offline, and everything else, empty slots included.
  const name = link ? `mobile-${link.mobileOnline ? "on" : "off"}` : "chamber";
  const image = publicImage(renderer, `assets/common/${name}.png`);
  if (image) renderer.ctx.drawImage(image, x, y, w, h);
  else fillPixelRoundedRect(renderer.ctx, x + 2, y + 2, w - 4, h - 4, 2, "#5cabbc");
}

function drawStorageNewSlot(renderer: CanvasRenderer, { x, y, w }: LayoutRect, isLit: boolean): void {
  const { ctx } = renderer;
  // The plus is built around this centre: a 14 pixel box with two bars of 8 by 2 that cross in its
  // middle.
  const [cx, cy] = [x + Math.floor(w / 2), y + 18];
  const [light, dark] = ["#dff7ff", "#12323d"];
  drawBox(
    ctx,
    { x: cx - 7, y: cy - 7, w: 14, h: 14 },
    1,
    isLit ? light : dark,
    isLit ? "#72d9d0" : "#5cabbc",
  );
  ctx.fillStyle = isLit ? dark : light;
  ctx.fillRect(cx - 4, cy - 1, 8, 2);
  ctx.fillRect(cx - 1, cy - 4, 2, 8);
  fillPixelRoundedRect(ctx, cx - 10, y + 29, 20, 8, 1, dark);
  drawCenteredFittedText(renderer, "NEW", x, y + 30, w, isLit ? WHITE : light);
}

function drawOpenSheet(
  renderer: CanvasRenderer,
  state: StorageState,
  sheet: StorageSheet,
  view: StorageView,
) {
  const layout = storageGridLayout(renderer.ctx.canvas);
  const { actionPanel, actionClose } = layout;
  // Depends on the time since opening and not on a count of frames, so the slide lasts equally
  // long at any frame rate.
  const offset = slideOffset(view.monotonicNow - sheet.openedAt);
  const hovered = state.hoverHit?.type;
  const pet = sheetPet(state);
  const subject = sheetSubject(state);
  const energy = storedPetEnergyLabel(pet);
  if (sheet.type === "actions") {
    const { x, y, w } = actionPanel;
    // Keeps the centred name clear of the close box. The box starts 19 pixels from the right edge,
    // so 20 pixels are left free on both sides.
    const margin = layout.width - actionClose.x + 1;
    drawSheet(renderer, actionPanel, { offset }, () => {
      drawCenteredFittedText(renderer, "STORAGE", x, y + 6, w, THEME.textDim);
      drawCenteredFittedText(renderer, subject, margin, y + 15, layout.width - 2 * margin);
      drawCenteredFittedText(renderer, energy, x + 2, y + 24, w - 4, THEME.textDim);
      // The hover is matched by the same `action-` name that hit testing returns. A null action is
      // drawn as disabled.
      for (const { action, label, place } of sheetButtons(state)) {
        drawPanelButton(renderer, layout[place], label, {
          hovered: hovered === `action-${action}`,
          disabled: !action,
        });
      }
    });
  } else {
    // Sheet types other than "actions" are questions, so their type finds the title and risk.
    const { title, risk } = QUESTIONS[sheet.type];
    const question = {
      title,
      titleColour: THEME.danger,
      subject,
      detail: sheet.type === "release" ? energy : "",
      outline: risk === "loss" ? THEME.danger : THEME.accent,
      risk,
    };
    drawConfirmation(renderer, layout.confirmation, question, { hovered, offset });
  }
  // Drawn outside the callback of the sheet, hence the slide offset is added by hand. Coming last,
  // it also stays on top of the panel.
  drawCloseButton(renderer, { ...actionClose, y: actionClose.y + offset }, hovered === "action-close");
}
