import { memoryRecordsCurrentDeath } from "../../battle/memory-records";
import { balloonFrameAt, isBalloonVisible } from "../../core/care/emotion-balloon";
import { ALIEN_CROSSOVER_ROSTER } from "../../core/device-lines/alien-lineage";
import type { VPet } from "../../core/vpet";
import type { PetFields } from "../../data/pet-fields";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen } from "../device-screen";
import { drawPose, drawPoseTint, facesRight, petPose, standingBox } from "../pictures/creature-sprites";
import { drawEmotionBalloon, placeEmotionBalloon } from "../scene/emotion-balloons";
import { drawEvolutionBlackout, drawEvolutionMorph } from "../scene/evolution-morph";
import { getEvolutionBackgroundFade } from "../scene/evolution-timeline";
import { drawGrave, drawRebirth } from "../scene/rebirth-morph";
import { drawFittedText } from "../text/text-fitting";
import { THEME } from "../theme";
import { petSpriteBox, reviveBackupBar } from "../touch/creature-taps";
import { drawGlassLabel } from "../widgets/glass";
import { menuFeedbackText } from "../widgets/menu-controls";
import { drawActionButton, drawListButton } from "../widgets/popup-widgets";

/** The creature's home. Its icons are the care bar's, so it has no controls of its own. */
export const petScene: DeviceScreen = { draw: drawPetScene };

function drawPetScene(renderer: CanvasRenderer, pet: VPet): void {
  const box = petSpriteBox(pet);
  if (pet.isRebirthing) {
    drawRebirth(renderer, pet, box);
  } else if (pet.isDead) {
    if (!memoryRecordsCurrentDeath(pet)) drawGrave(renderer, box);
    drawReviveBackupBar(renderer, pet);
  } else if (pet.isEvolving) {
    // The change happens in a place of its own.
    if (getEvolutionBackgroundFade(pet.evolutionTimer).background === "normal") {
      drawDroppings(renderer, pet, box);
    }
    drawEvolutionBlackout(renderer, pet);
    drawEvolutionMorph(renderer, pet, box);
  } else {
    drawDroppings(renderer, pet, box);
    drawCreature(renderer, pet, box);
    drawFood(renderer, pet, box);
    drawWave(renderer, pet, box);
    if (pet.currentAction !== "EATING" && !drawMoodBalloon(renderer, pet, box)) drawFace(renderer, pet, box);
    const refusal = pet.screen === "GAME" && menuFeedbackText(renderer, pet);
    if (refusal) drawGlassLabel(renderer, refusal, box.y + box.h + 2);
  }
}

const DROPPING_SIZE = 8;
const MOST_DROPPINGS_SHOWN = 6;

/** Two columns at the right edge fill from below; in some rosters they lie where the creature left them. */
function drawDroppings(renderer: CanvasRenderer, pet: PetFields, box: LayoutRect): void {
  const picture = pet.poopCount > 0 ? renderer.picture("assets/Poop.png") : null;
  if (!picture) return;
  const side = DROPPING_SIZE * pet.scale;
  const frame = DROPPING_SIZE * pet._popupIndex;
  for (const { x, y } of droppingPlaces(pet, side, box.y + box.h)) {
    const left = pet.isCleaning ? Math.min(x, pet.waveX) : x;
    renderer.ctx.drawImage(picture, frame, 0, DROPPING_SIZE, DROPPING_SIZE, Math.floor(left), y, side, side);
  }
}

function droppingPlaces(pet: PetFields, side: number, floorY: number): { x: number; y: number }[] {
  const { poopCount, poopPositions, canvasWidth, canvasHeight, scale } = pet;
  const shown = Array.from({ length: Math.min(poopCount, MOST_DROPPINGS_SHOWN) }, (_, index) => index);
  if (pet.rosterSettings.settings?.ui?.poopStyle === "free") {
    const positions =
      poopPositions.length > 0 ? poopPositions : shown.map((index) => ({ x: 10 + index * (side + 2) }));
    return positions.map(({ x }) => ({ x, y: floorY - side }));
  }
  const step = side + scale;
  return shown.map((index) => ({
    x: canvasWidth - side - (index % 2) * step,
    y: canvasHeight - 2 * side - 3 - Math.floor(index / 2) * step,
  }));
}

/** It presses itself flat, and blushes, while it leaves a dropping. */
function drawCreature(renderer: CanvasRenderer, pet: PetFields, box: LayoutRect): void {
  const sheet = renderer.picture(`assets/${pet.asset}`);
  if (!sheet) return;
  const pose = petPose(pet);
  const strain = clamp(Math.min(pet.poopAnimationTimer, 1 - pet.poopAnimationTimer) / 0.4, 0, 1);
  const glitch = crossoverGlitch(pet);
  const squashed = standingBox(box, box.w * (1 + 0.3 * strain), box.h * (1 - 0.3 * strain));
  const place = { ...squashed, x: squashed.x + glitch.offsetX };
  renderer.ctx.globalAlpha = glitch.alpha;
  drawPose(renderer, sheet, pose, place);
  renderer.ctx.globalAlpha = 1;
  drawPoseTint(renderer, sheet, pose, place, "#ff69b4", 0.6 * strain);
  if (glitch.flash) drawPoseTint(renderer, sheet, pose, place, "#7dffe0", 0.4);
}

const GLITCHING_SPECIES = "eroded pyrrel";
const GLITCH_STEPS_PER_SECOND = 8;
const GLITCHES = [
  { offsetX: 1, alpha: 1, flash: false },
  { offsetX: -1, alpha: 1, flash: false },
  { offsetX: 0, alpha: 0.72, flash: false },
  { offsetX: 0, alpha: 1, flash: true },
] as const;
const NO_GLITCH = { offsetX: 0, alpha: 1, flash: false };

/** One species of the crossover roster flickers every few seconds, as if it were not quite there. */
export function crossoverGlitch({
  rosterId,
  name,
  evolvedTime,
}: PetFields): (typeof GLITCHES)[number] | typeof NO_GLITCH {
  if (rosterId !== ALIEN_CROSSOVER_ROSTER || name.toLowerCase() !== GLITCHING_SPECIES) return NO_GLITCH;
  return GLITCHES[Math.floor(evolvedTime * GLITCH_STEPS_PER_SECOND) % 29] ?? NO_GLITCH;
}

const FOOD = { MEAT: { name: "Meat", bites: 4 }, PROTEIN: { name: "Protein", bites: 3 } };

/** Every second frame of the meal takes a bite. */
function drawFood(renderer: CanvasRenderer, pet: PetFields, box: LayoutRect): void {
  if (!pet.foodType || pet.currentAction !== "EATING") return;
  const { name, bites } = FOOD[pet.foodType];
  const bite = Math.min(bites, 1 + Math.floor((pet.currentAnimation?.currentFrameIndex ?? 0) / 2));
  const food = renderer.picture(`assets/${name}${bite}.png`);
  if (!food) return;
  const side = 8 * pet.scale;
  const gap = 2 * pet.scale - 2;
  const x = pet.flip ? box.x - side - gap : box.x + box.w + gap;
  renderer.ctx.drawImage(food, x, box.y + box.h - side, side, side);
}

function drawWave(renderer: CanvasRenderer, pet: PetFields, box: LayoutRect): void {
  const wave = pet.isCleaning ? renderer.picture("assets/Wave.png") : null;
  if (!wave) return;
  const top = Math.floor(pet.canvasHeight / 2) - box.h;
  renderer.ctx.drawImage(wave, 0, 0, 8, 32, Math.floor(pet.waveX), top, 8 * pet.scale, 2 * box.h);
}

/** Returns whether the balloon has the room above the creature, also while it blinks. */
function drawMoodBalloon(renderer: CanvasRenderer, pet: PetFields, sprite: LayoutRect): boolean {
  const sheet = renderer.picture("assets/Balloon.png");
  const { mood } = pet;
  if (!sheet || !mood.visible) return false;
  const now = renderer.now();
  if (!isBalloonVisible(mood, now)) return true;
  const { emotion } = mood;
  const size = 16 * pet.scale;
  const side = facesRight(pet) ? "right" : "left";
  const screen = { width: pet.canvasWidth, height: pet.canvasHeight };
  const place = placeEmotionBalloon({ sprite, balloonSize: size, emotion, side, screen });
  drawEmotionBalloon(renderer.ctx, sheet, { ...place, frame: balloonFrameAt(now), emotion, size });
  return true;
}

interface Face {
  path: string;
  clip: LayoutRect;
  bob: number;
}

/** So far above the creature's head a face begins. */
const FACE_LIFT = 9.6;
const EMOJI = { x: 0, y: 0, w: 12, h: 12 };

function faceOf(pet: PetFields, now: number): Face | null {
  const skull = pet.popups.skull[pet._popupIndex]?.clip;
  if (pet.happyEmojiTimer > 0) {
    return { path: "assets/Emojis/Happy.png", clip: EMOJI, bob: 2 * Math.sin(6 * pet.happyBounceTimer) };
  }
  if (pet.isSick && skull) return { path: "assets/popups.png", clip: skull, bob: 2 * Math.sin(now / 150) };
  if (pet.careScore < 15) return { path: "assets/Emojis/Mad.png", clip: EMOJI, bob: 3 * Math.sin(now / 200) };
  return null;
}

/** Without a balloon the feelings that matter most bob over the head. */
function drawFace(renderer: CanvasRenderer, pet: PetFields, box: LayoutRect): void {
  const face = faceOf(pet, renderer.now());
  const picture = face && renderer.picture(face.path);
  if (!picture) return;
  const { clip, bob } = face;
  const side = clip.w * pet.scale;
  const x = Math.floor(box.x + 0.75 * box.w);
  const y = Math.floor(box.y + (bob - FACE_LIFT) * pet.scale);
  renderer.ctx.drawImage(picture, clip.x, clip.y, clip.w, clip.h, x, y, side, side);
}

/** Offers the backups from which a dead creature can come back. */
function drawReviveBackupBar(renderer: CanvasRenderer, pet: PetFields): void {
  const bar = reviveBackupBar(pet);
  if (!bar) return;
  const disabled = pet.reviveBackupLoading;
  const hovered = !disabled && renderer.hoverMenuHint === "REVIVE_BACKUP";
  drawListButton(renderer, bar, { hovered, disabled });
  const icon = renderer.picture("assets/common/Items/Backup.png");
  if (icon) renderer.ctx.drawImage(icon, bar.x + 3, bar.y + 4);
  const button = { x: bar.x + bar.w - 31, y: bar.y + 5, w: 28, h: 14 };
  const left = bar.x + 22;
  drawFittedText(renderer, "BACKUP", left, bar.y + 3, bar.x + bar.w - 3 - left);
  drawFittedText(renderer, `X${pet.reviveBackupCount}`, left, bar.y + 13, button.x - 2 - left, THEME.success);
  drawActionButton(renderer, button, disabled ? "..." : "USE", { hovered, disabled });
}
