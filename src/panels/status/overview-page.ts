/*
 * Shows a portrait as tall as the viewport, then a block of memory cards, then a grid of friends.
 * Without cards or friends the content is exactly one viewport high and does not scroll.
 * Measuring, drawing and hit testing share the helpers for the space and position of the cards, so
 * the parts stay aligned. Taps and digit keys both yield a slot id, which the action turns into
 * opened details.
 */
import { memoryInventory } from "../../battle/memory-records";
import { stageLabelOf } from "../../core/field-guide/entries";
import type { VPet } from "../../core/vpet";
import { STAGE_NAMES } from "../../data/built-in/stage-names";
import type { Stage } from "../../data/rosters";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { drawPose, frameFacing, petPose } from "../../render/images/pet-sprites";
import { spriteDrawBox } from "../../render/images/sprite-sizing";
import { drawCenteredFittedText, drawPingPongText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import type { LayoutRect } from "../../shared/rects";
import { recruitedFriends } from "./friends";
import {
  drawOmbriMemoryStatus,
  MEMORY_SECTION_MARGIN,
  memoryCardsHeight,
  memoryStatusHitTest,
  openMemoryDetails,
} from "./memory-section";
import { drawSpeciesGrid, speciesGridHeight } from "./species-grid";
import type { PageView, StatusPage } from "./status-page";

const FRIENDS_MARGIN = 5;
const STEP_MS = 500;

/** The pet's portrait, with the memory cards and its friends below. */
export const overviewPage: StatusPage = {
  height(_renderer, pet, { w, h }) {
    // The width of w - 4 must match the one used for drawing, because the tile size, and so the
    // grid's height, depends on it.
    const friends = speciesGridHeight(recruitedFriends(pet).length, w - 4);
    return h + memorySpace(pet) + (friends > 0 ? FRIENDS_MARGIN + friends : 0);
  },

  draw(renderer, pet, view) {
    const { x, w, h, top } = view;
    drawPortrait(renderer, pet, { x, y: top, w, h });
    drawOmbriMemoryStatus(renderer, pet, memoryPlace(view));
    const friends = recruitedFriends(pet);
    if (friends.length === 0) return;
    const place = { x: x + 2, y: top + h + memorySpace(pet) + FRIENDS_MARGIN, w: w - 4 };
    drawSpeciesGrid(renderer, "FRIENDS", friends, place, view);
  },

  hit: (point, pet, _renderer, view) => memoryStatusHitTest(point, pet, memoryPlace(view)),

  act: (hit, pet) => (hit.startsWith("OMBRIMEMORY_SLOT_") ? openMemoryDetails(hit, pet) : null),

  /** A digit opens the memory in that slot. */
  pressKey: (key, pet) =>
    memoryInventory(pet).memories[Number(key) - 1] ? `OMBRIMEMORY_SLOT_${Number(key) - 1}` : false,

  speak: (pet) => `${pet.name}: ${kindOf(pet).toLowerCase().replaceAll(" - ", ", ")}`,
};

function memorySpace(pet: VPet): number {
  const height = memoryCardsHeight(pet);
  // Adds the margin only when there are cards; a height of 0 is returned as it is, leaving no
  // empty strip.
  return height && MEMORY_SECTION_MARGIN + height;
}

function memoryPlace({ x, w, h, top }: PageView) {
  return { x: x + 2, y: top + h + MEMORY_SECTION_MARGIN, w: w - 4 };
}

function drawPortrait(renderer: CanvasRenderer, pet: VPet, { x, y, w, h }: LayoutRect): void {
  const line = renderer.font.height;
  // Leaves room for two text lines, with 2 pixels between them and 2 below.
  const textTop = y + h - 2 * line - 4;
  const pose = walkingPose(renderer, pet);
  const sheet = renderer.image(`assets/${pet.asset}`);
  if (sheet) {
    const room = { x, y: y + 1, width: w, height: textTop - y - 3 };
    const { drawSize, dx, dy } = spriteDrawBox(renderer, pose.clip, { ...room, allowDownscale: true });
    drawPose(renderer, sheet, pose, { x: dx, y: dy, w: drawSize, h: drawSize });
  }
  drawCenteredFittedText(renderer, pet.name.toUpperCase(), x + 3, textTop, w - 6);
  const kind = kindOf(pet);
  // Centres text that fits; wider text gets 0 and starts at the left margin.
  const room = Math.max(0, Math.floor((w - 6 - renderer.font.getTextWidth(kind)) / 2));
  drawPingPongText(renderer, kind, x + 3 + room, textTop + line + 2, w - 6, THEME.textDim);
}

/** The portrait always walks in place, whatever the pet is doing. */
function walkingPose(renderer: CanvasRenderer, pet: VPet) {
  const frames = pet.animations.walking?.frames.slice(0, 2) ?? [];
  // Switches between two frames every 500 ms: at 1200 ms, floor(2.4) = 2, and 2 % 2 picks frame 0.
  // The divisor is at least 1, so an empty list gives no frame and the pet's usual pose is used.
  const frame = frames[Math.floor(renderer.now() / STEP_MS) % Math.max(1, frames.length)];
  return frame ? frameFacing(frame, false) : petPose(pet, false);
}

/** "CHILD - VACCINE - DRAKE" */
function kindOf({ name, stage, attribute, type, ombrixData, rosterSettings }: VPet): string {
  // The first non-empty label wins: the species' own, the roster's, the built-in name, then
  // UNKNOWN. An empty attribute or type is dropped, so no separator is left dangling.
  const species = ombrixData.find((entry) => entry.name === name);
  const stageLabel =
    (species?.stageLabel && stageLabelOf(species)) ||
    rosterSettings.story?.stageLabels?.[stage] ||
    STAGE_NAMES[stage as Stage] ||
    "UNKNOWN";
  return [stageLabel, attribute, type].filter(Boolean).join(" - ").toUpperCase();
}
