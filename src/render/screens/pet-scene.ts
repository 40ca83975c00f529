/*
 * Draws the pet at home in exactly one of four states: rebirth, death, evolution or ordinary life.
 * One sprite box, computed once per draw, anchors the pet and the things around it, such as food,
 * emoji and messages. Later calls paint over earlier ones, so their order decides what covers
 * what. Images that are not available are skipped, and the rest of the scene is still drawn.
 */
import { memoryRecordsCurrentDeath } from "../../battle/memory-records";
import { balloonFrameAt, isBalloonVisible } from "../../core/care/emotion-balloon";
import { ALIEN_CROSSOVER_ROSTER } from "../../core/device-lines/alien-lineage";
import type { VPet } from "../../core/vpet";
import type { PetFields } from "../../data/pet-fields";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen } from "../device-screen";
import { drawPose, drawPoseTint, facesRight, petPose, standingBox } from "../images/pet-sprites";
import { drawEmotionBalloon, placeEmotionBalloon } from "../scene/emotion-balloons";
import { drawEvolutionBlackout, drawEvolutionMorph } from "../scene/evolution-morph";
import { getEvolutionBackgroundFade } from "../scene/evolution-timeline";
import { drawGrave, drawRebirth, drawRecordedOmbriMemoryDeath } from "../scene/rebirth-morph";
import { drawFittedText } from "../text/text-fitting";
import { THEME } from "../theme";
import { petSpriteBox, reviveBackupBar } from "../touch/pet-taps";
import { menuFeedbackText } from "../widgets/menu-controls";
import { drawActionButton, drawListButton } from "../widgets/popup-widgets";
import { drawScrimLabel } from "../widgets/scrim";

/** The home screen. It has no controls of its own: the icons belong to the care bar. */
export const petScene: DeviceScreen = {
  draw: drawPetScene,
  // The question exists only while the backup bar does, so there is nothing to confirm on a living
  // pet without one.
  question: (pet) => reviveBackupBar(pet) && "REVIVE_BACKUP",
  risk: () => "cost",
};

/**
 * The order of the tests matters where several flags are set: rebirth wins over death, and death
 * wins over evolution.
 */
function drawPetScene(renderer: CanvasRenderer, pet: VPet): void {
  const box = petSpriteBox(pet);
  if (pet.isRebirthing) {
    drawRebirth(renderer, pet, box);
  } else if (pet.isDead) {
    if (memoryRecordsCurrentDeath(pet)) drawRecordedOmbriMemoryDeath(renderer, pet, box);
    else drawGrave(renderer, box);
    drawReviveBackupBar(renderer, pet);
    // The backup bar takes the space below the grave.
    drawRefusal(renderer, pet, box.y - renderer.font.height - 5);
  } else if (pet.isEvolving) {
    // Hide the poop while the evolution background shows.
    if (getEvolutionBackgroundFade(pet.evolutionTimer).background === "normal") {
      drawPoops(renderer, pet, box);
    }
    // The blackout comes first so that the changing pet is painted on top of it.
    drawEvolutionBlackout(renderer, pet);
    drawEvolutionMorph(renderer, pet, box);
  } else {
    drawPoops(renderer, pet, box);
    drawPet(renderer, pet, box);
    drawFood(renderer, pet, box);
    drawWave(renderer, pet, box);
    // The balloon call both draws and reports whether a balloon is active, and an active one
    // suppresses the emoji. While the pet eats, neither is attempted.
    if (pet.currentAction !== "EATING" && !drawMoodBalloon(renderer, pet, box)) drawFace(renderer, pet, box);
    drawRefusal(renderer, pet, box.y + box.h + 2);
  }
}

function drawRefusal(renderer: CanvasRenderer, pet: VPet, y: number): void {
  // Other screens drawn over the pet get no message from here, as it is limited to the GAME
  // screen.
  const refusal = pet.screen === "GAME" && menuFeedbackText(renderer, pet);
  if (refusal) drawScrimLabel(renderer, refusal, y);
}

const POOP_SIZE = 8;
const MAX_POOPS_SHOWN = 6;

/** Poop stacks upwards in two columns at the right edge. With the "free" style it stays where it was dropped. */
function drawPoops(renderer: CanvasRenderer, pet: PetFields, box: LayoutRect): void {
  const image = pet.poopCount > 0 ? renderer.image("assets/Poop.png") : null;
  if (!image) return;
  const side = POOP_SIZE * pet.scale;
  // The sheet holds 8-pixel frames side by side, and the popup index picks the one to copy.
  const frame = POOP_SIZE * pet._popupIndex;
  for (const { x, y } of poopSlots(pet, side, box.y + box.h)) {
    // While the pet is being cleaned, poop never stays to the right of the wave's left edge. With
    // the wave at 60, poop from x 80 is drawn at 60 and so is swept along.
    const left = pet.isCleaning ? Math.min(x, pet.waveX) : x;
    renderer.ctx.drawImage(image, frame, 0, POOP_SIZE, POOP_SIZE, Math.floor(left), y, side, side);
  }
}

function poopSlots(pet: PetFields, side: number, floorY: number): { x: number; y: number }[] {
  const { poopCount, poopPositions, canvasWidth, canvasHeight, scale } = pet;
  const shown = Array.from({ length: Math.min(poopCount, MAX_POOPS_SHOWN) }, (_, index) => index);
  if (pet.rosterSettings.settings?.ui?.poopStyle === "free") {
    // Without stored positions the free style lines poop up from the left: at scale 2 a side is
    // 16, which gives x 10, 28, 46 and so on. The limit of six applies to this row, not to stored
    // positions.
    const positions =
      poopPositions.length > 0 ? poopPositions : shown.map((index) => ({ x: 10 + index * (side + 2) }));
    return positions.map(({ x }) => ({ x, y: floorY - side }));
  }
  const step = side + scale;
  // On a 96 × 96 canvas at scale 1 the step is 9. Indexes 0 and 1 sit at x 88 and 79 with y 77,
  // and index 2 starts the next level at x 88, y 68.
  return shown.map((index) => ({
    x: canvasWidth - side - (index % 2) * step,
    y: canvasHeight - 2 * side - 3 - Math.floor(index / 2) * step,
  }));
}

/** The pet squashes and blushes while it poops. */
function drawPet(renderer: CanvasRenderer, pet: PetFields, box: LayoutRect): void {
  const sheet = renderer.image(`assets/${pet.asset}`);
  if (!sheet) return;
  const pose = petPose(pet);
  // Strain rises from 0 to 1 over the first 0.4 of the timer, holds until 0.6 and falls back to 0
  // at 1. At 0.2 it is 0.5, which makes the pet 15% wider and 15% lower with a tint of 0.3.
  const strain = clamp(Math.min(pet.poopAnimationTimer, 1 - pet.poopAnimationTimer) / 0.4, 0, 1);
  const glitch = crossoverGlitch(pet);
  const squashed = standingBox(box, box.w * (1 + 0.3 * strain), box.h * (1 - 0.3 * strain));
  const place = { ...squashed, x: squashed.x + glitch.offsetX };
  renderer.ctx.globalAlpha = glitch.alpha;
  drawPose(renderer, sheet, pose, place);
  // The fade must end here, or it would weaken the tints and everything drawn later in the frame.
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

/** One species of the crossover roster glitches every few seconds. */
function crossoverGlitch({
  rosterId,
  name,
  evolvedTime,
}: PetFields): (typeof GLITCHES)[number] | typeof NO_GLITCH {
  if (rosterId !== ALIEN_CROSSOVER_ROSTER || name.toLowerCase() !== GLITCHING_SPECIES) return NO_GLITCH;
  // Only steps 0 to 3 of each 29 have an entry, so the lookup gives undefined for the rest and the
  // pet looks normal. An evolvedTime of 3.75 is step 30, which wraps to 1 and shifts the pet one
  // pixel left.
  return GLITCHES[Math.floor(evolvedTime * GLITCH_STEPS_PER_SECOND) % 29] ?? NO_GLITCH;
}

const FOOD = { MEAT: { name: "Meat", bites: 4 }, PROTEIN: { name: "Protein", bites: 3 } };

/** One bite every second animation frame. */
function drawFood(renderer: CanvasRenderer, pet: PetFields, box: LayoutRect): void {
  if (!pet.foodType || pet.currentAction !== "EATING") return;
  const { name, bites } = FOOD[pet.foodType];
  // Frames 0 and 1 show the first image and frames 2 and 3 the second. Frame 8 would ask for a
  // fifth, so meat stays at its last image, 4.
  const bite = Math.min(bites, 1 + Math.floor((pet.currentAnimation?.currentFrameIndex ?? 0) / 2));
  const food = renderer.image(`assets/${name}${bite}.png`);
  if (!food) return;
  const side = 8 * pet.scale;
  // The gap grows with the pet: none at scale 1, 2 pixels at scale 2.
  const gap = 2 * pet.scale - 2;
  const x = pet.flip ? box.x - side - gap : box.x + box.w + gap;
  renderer.ctx.drawImage(food, x, box.y + box.h - side, side, side);
}

function drawWave(renderer: CanvasRenderer, pet: PetFields, box: LayoutRect): void {
  const wave = pet.isCleaning ? renderer.image("assets/Wave.png") : null;
  if (!wave) return;
  // The wave is twice the pet's height and starts one pet height above the middle, so it is
  // centred vertically. A 32-pixel pet on a 96-pixel canvas gives y 16 to 80.
  const top = Math.floor(pet.canvasHeight / 2) - box.h;
  renderer.ctx.drawImage(wave, 0, 0, 8, 32, Math.floor(pet.waveX), top, 8 * pet.scale, 2 * box.h);
}

/** Returns whether a balloon is active, even while it blinks off. */
function drawMoodBalloon(renderer: CanvasRenderer, pet: PetFields, sprite: LayoutRect): boolean {
  const sheet = renderer.image("assets/Balloon.png");
  const { mood } = pet;
  // Returning false when the sheet is not available lets the emoji appear in the balloon's place.
  if (!sheet || !mood.visible) return false;
  const now = renderer.now();
  // Reporting true during the blink keeps the emoji from flashing up between two balloon frames.
  if (!isBalloonVisible(mood, now)) return true;
  const { emotion } = mood;
  const size = 16 * pet.scale;
  const side = facesRight(pet) ? "right" : "left";
  const screen = { width: pet.canvasWidth, height: pet.canvasHeight };
  const place = placeEmotionBalloon({ sprite, balloonSize: size, emotion, side, screen });
  drawEmotionBalloon(renderer.ctx, sheet, { ...place, frame: balloonFrameAt(now), emotion, size });
  return true;
}

/**
 * The clip is the part of the image to copy. The bob is an offset in unscaled pixels, positive
 * downwards.
 */
interface Face {
  path: string;
  clip: LayoutRect;
  bob: number;
}

/** How far above the pet's head an emoji starts. */
const FACE_LIFT = 9.6;
const EMOJI = { x: 0, y: 0, w: 12, h: 12 };

/**
 * Happiness comes before sickness, and sickness before anger. A sick pet without a skull frame for
 * the current popup index falls through to the anger test, which needs a care score below 15.
 */
function faceOf(pet: PetFields, now: number): Face | null {
  const skull = pet.popups.skull[pet._popupIndex]?.clip;
  if (pet.happyEmojiTimer > 0) {
    return { path: "assets/Emojis/Happy.png", clip: EMOJI, bob: 2 * Math.sin(6 * pet.happyBounceTimer) };
  }
  if (pet.isSick && skull) return { path: "assets/popups.png", clip: skull, bob: 2 * Math.sin(now / 150) };
  if (pet.careScore < 15) return { path: "assets/Emojis/Mad.png", clip: EMOJI, bob: 3 * Math.sin(now / 200) };
  return null;
}

/** Draws a bobbing happy, sick or angry emoji when no balloon is showing. */
function drawFace(renderer: CanvasRenderer, pet: PetFields, box: LayoutRect): void {
  const face = faceOf(pet, renderer.now());
  const image = face && renderer.image(face.path);
  if (!image) return;
  const { clip, bob } = face;
  const side = clip.w * pet.scale;
  const x = Math.floor(box.x + 0.75 * box.w);
  // The bob is scaled together with the lift, so at scale 2 a happy emoji swings between 15.2 and
  // 23.2 pixels above the top of the box, before rounding down.
  const y = Math.floor(box.y + (bob - FACE_LIFT) * pet.scale);
  renderer.ctx.drawImage(image, clip.x, clip.y, clip.w, clip.h, x, y, side, side);
}

function drawReviveBackupBar(renderer: CanvasRenderer, pet: PetFields): void {
  const bar = reviveBackupBar(pet);
  if (!bar) return;
  const disabled = pet.reviveBackupLoading;
  // A bar that is still loading ignores the pointer, so it does not look clickable.
  const hovered = !disabled && renderer.hoverMenuHint === "REVIVE_BACKUP";
  drawListButton(renderer, bar, { hovered, disabled });
  const icon = renderer.image("assets/common/Items/Backup.png");
  if (icon) renderer.ctx.drawImage(icon, bar.x + 3, bar.y + 4);
  const button = { x: bar.x + bar.w - 31, y: bar.y + 5, w: 28, h: 14 };
  const left = bar.x + 22;
  drawFittedText(renderer, "BACKUP", left, bar.y + 3, bar.x + bar.w - 3 - left);
  // The count stops 2 pixels short of the button, while the label above may run to the bar's right
  // margin.
  drawFittedText(renderer, `X${pet.reviveBackupCount}`, left, bar.y + 13, button.x - 2 - left, THEME.success);
  drawActionButton(renderer, button, disabled ? "..." : "USE", { hovered, disabled });
}
