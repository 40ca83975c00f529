/*
 * Draws the change from a grave to the next egg, with or without a memory card. Both variants turn
 * a moment in time into a set of scales and alphas and pass it to the same grave and egg drawing.
 * The card variant then adds the card's flight and a pulsing frame around the status icon, on top
 * of the egg. Nothing is stored here, so each call draws one frame from the pet's state and the
 * time.
 */
import { findSpeciesInRoster } from "../../core/device-lines/device-encounters";
import { REBIRTH_SECONDS } from "../../core/evolution/timing";
import type { VPet } from "../../core/vpet";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { LoadedImage } from "../images/assets";
import { drawPose, drawPoseTint, type SpritePose, standingBox } from "../images/pet-sprites";
import { spriteDisplaySize } from "../images/sprite-sizing";
import { firstCell } from "../images/sprites";
import { strokePixelRoundedRect } from "../pixel-shapes";
import { THEME } from "../theme";
import { iconSlotRect, MENU_ICON_NAMES } from "../widgets/care-bar";
import {
  type ArchiveTransition,
  type RebirthTransition,
  rebirthArchiveTimeline,
  rebirthTransition,
} from "./rebirth-timeline";

export const MEMORY_CARD_IMAGE = "assets/common/ombrimemory.png";
/** Where the card appears, relative to the egg. */
const CARD = { dx: -8, dy: 2, size: 32 };
/**
 * Extra height in pixels at the middle of the flight.
 */
const CARD_FLIGHT_ARC = 12;

const GRAVE: SpritePose = { clip: { x: 0, y: 0, w: 16, h: 16 }, isMirrored: false };

export function drawGrave(renderer: CanvasRenderer, box: LayoutRect, whiteness = 0): void {
  const grave = renderer.image("assets/Grave.png");
  if (grave) drawWhitening(renderer, grave, GRAVE, box, whiteness);
}

/** Morphs the grave into the next generation's egg. */
export function drawRebirth(renderer: CanvasRenderer, pet: VPet, box: LayoutRect): void {
  drawGraveToEgg(renderer, pet, box, rebirthTransition(pet.rebirthTimer / REBIRTH_SECONDS));
}

/** The same morph with a memory card, which then flies to the status icon. After a reload only the egg is left. */
export function drawRecordedOmbriMemoryDeath(renderer: CanvasRenderer, pet: VPet, box: LayoutRect): void {
  // Runs on the clock of performance.now(), while drawRebirth follows the pet's own timer.
  const change = rebirthArchiveTimeline(pet.ombriMemoryArchivePresentation, performance.now());
  const { eggOffsetY, eggWhiteAlpha, eggFlashAlpha, statusPulse } = change;
  const whiteness = Math.max(eggWhiteAlpha, eggFlashAlpha);
  // Only the grave and the egg get the offset and the flash. The card below is drawn with the
  // unchanged box and values.
  drawGraveToEgg(renderer, pet, { ...box, y: box.y + eggOffsetY }, { ...change, eggWhiteAlpha: whiteness });
  const { ctx, bufferCanvas, iconLayoutSize } = renderer;
  const icon = iconSlotRect(MENU_ICON_NAMES.indexOf("status"), bufferCanvas, iconLayoutSize);
  drawFlyingCard(renderer, change, box, icon);
  // The frame spreads outwards as it fades: a pulse of 1 lies on the icon's edge, 0.5 is one pixel
  // out at half opacity.
  const grown = Math.floor((1 - statusPulse) * 3);
  ctx.globalAlpha = statusPulse;
  strokePixelRoundedRect(
    ctx,
    icon.x - grown,
    icon.y - grown,
    icon.w + 2 * grown,
    icon.h + 2 * grown,
    2,
    THEME.success,
  );
  // The alpha stays set on the shared context, so later drawing would be faded without this reset.
  ctx.globalAlpha = 1;
}

function drawFlyingCard(
  renderer: CanvasRenderer,
  change: ArchiveTransition,
  egg: LayoutRect,
  icon: LayoutRect,
): void {
  const { eggScale, eggWhiteAlpha, cardScale, cardAlpha, cardCaptureProgress: flown } = change;
  const card = renderer.image(MEMORY_CARD_IMAGE);
  // The card's size depends on the egg's scale, so there is nothing to draw before the egg
  // appears.
  if (!card || eggScale <= 0 || cardAlpha <= 0) return;
  const start = standingBox(
    { ...egg, x: egg.x + CARD.dx, y: egg.y + CARD.dy },
    CARD.size * eggScale,
    CARD.size * eggScale,
  );
  // Stays at least one pixel wide, however far the card shrinks.
  const size = Math.max(1, Math.round(start.w * cardScale));
  // Interpolates between two centres and returns the card's left or top edge. Halfway from 40 to
  // 80 with size 16 gives 60 - 8 = 52.
  const between = (from: number, to: number) => from + (to - from) * flown - size / 2;
  const x = Math.round(between(start.x + start.w / 2, icon.x + icon.w / 2));
  // The sine is 0 at both ends of the flight and 1 in the middle, so the card rises in an arc but
  // still starts at the egg and lands on the icon.
  const y = Math.round(
    between(start.y + start.h / 2, icon.y + icon.h / 2) - Math.sin(flown * Math.PI) * CARD_FLIGHT_ARC,
  );
  const pose = { clip: { x: 0, y: 0, w: card.width, h: card.height }, isMirrored: false };
  renderer.ctx.globalAlpha = cardAlpha;
  drawWhitening(renderer, card, pose, { x, y, w: size, h: size }, eggWhiteAlpha);
  renderer.ctx.globalAlpha = 1;
}

function drawGraveToEgg(
  renderer: CanvasRenderer,
  pet: VPet,
  box: LayoutRect,
  change: RebirthTransition,
): void {
  const { graveScale, eggScale } = change;
  if (graveScale > 0) {
    drawGrave(renderer, standingBox(box, box.w * graveScale, box.h * graveScale), change.graveWhiteAlpha);
  }
  const species = findSpeciesInRoster(pet, pet.rosterSettings.startOmbrix ?? "");
  const egg = species?.asset && eggScale > 0 ? renderer.image(`assets/${species.asset}`) : null;
  // Also ends here while the egg's scale is 0 or if the roster has no known start species; the
  // grave is already drawn by then.
  if (!egg) return;
  const clip = firstCell(egg, species?.format);
  const { canvasWidth: width, canvasHeight: height, scale } = pet;
  const ui = pet.rosterSettings.settings?.ui;
  // The egg is sized from its own clip and the pet's canvas, not from the box, which only says
  // where it stands.
  const side = eggScale * spriteDisplaySize({ clip, ui, width, height, scale });
  drawWhitening(
    renderer,
    egg,
    { clip, isMirrored: false },
    standingBox(box, side, side),
    change.eggWhiteAlpha,
  );
}

function drawWhitening(
  renderer: CanvasRenderer,
  image: LoadedImage,
  pose: SpritePose,
  box: LayoutRect,
  whiteness: number,
): void {
  drawPose(renderer, image, pose, box);
  // The white tint must come after the sprite, because it covers the same pose. A whiteness of 0
  // is the default for a plain grave.
  drawPoseTint(renderer, image, pose, box, "#ffffff", whiteness);
}
