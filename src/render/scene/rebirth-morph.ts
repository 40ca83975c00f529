import { findSpeciesInRoster } from "../../core/device-lines/device-encounters";
import { REBIRTH_SECONDS } from "../../core/evolution/timing";
import type { VPet } from "../../core/vpet";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { LoadedImage } from "../images/assets";
import { drawPose, drawPoseTint, type SpritePose, standingBox } from "../images/pet-sprites";
import { spriteDisplaySize } from "../images/sprite-sizing";
import { firstCell } from "../images/sprites";
import { rebirthTransition } from "./rebirth-timeline";

const GRAVE: SpritePose = { clip: { x: 0, y: 0, w: 16, h: 16 }, isMirrored: false };

export function drawGrave(renderer: CanvasRenderer, box: LayoutRect, whiteness = 0): void {
  const grave = renderer.image("assets/Grave.png");
  if (grave) drawWhitening(renderer, grave, GRAVE, box, whiteness);
}

/** Morphs the grave into the next generation's egg. */
export function drawRebirth(renderer: CanvasRenderer, pet: VPet, box: LayoutRect): void {
  const change = rebirthTransition(pet.rebirthTimer / REBIRTH_SECONDS);
  const { graveScale, eggScale } = change;
  if (graveScale > 0) {
    drawGrave(renderer, standingBox(box, box.w * graveScale, box.h * graveScale), change.graveWhiteAlpha);
  }
  const species = findSpeciesInRoster(pet, pet.rosterSettings.startOmbrix ?? "");
  const egg = species?.asset && eggScale > 0 ? renderer.image(`assets/${species.asset}`) : null;
  if (!egg) return;
  const clip = firstCell(egg, species?.format);
  const { canvasWidth: width, canvasHeight: height, scale } = pet;
  const ui = pet.rosterSettings.settings?.ui;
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
  drawPoseTint(renderer, image, pose, box, "#ffffff", whiteness);
}
