/*
 * Draws the three training games and their result, and turns taps into button presses. Each game
 * screen draws its scene first and then its labels; the result screen reuses the same scene
 * functions and adds the score. What is shown follows from the pet's action and training fields.
 * Positions come from trainingStage, and the power and reflex games share drawBagScene.
 */
import { SHOOT_PATTERNS, SHOT_IMPACT_SECONDS, TRAINING_ATTEMPTS } from "../../core/training/constants";
import type { VPet } from "../../core/vpet";
import { isCrossoverDevicePet } from "../../data/device-lines";
import type { PetFields } from "../../data/pet-fields";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen } from "../device-screen";
import {
  attackView,
  drawImpact,
  drawPunchbag,
  drawShield,
  drawShot,
  drawTrainee,
  impactFrame,
  type TrainingStage,
  trainingStage,
} from "../scene/training-stage";
import { drawScrimLabel } from "../widgets/scrim";
import {
  drawPowerGauge,
  drawReflexGauge,
  drawShootGauge,
  drawTrainingScore,
  hitsText,
} from "../widgets/training-gauges";

/** Taps charge an attack on the punchbag. */
export const powerTraining: DeviceScreen = {
  draw(renderer, pet) {
    drawPowerScene(renderer, pet);
    drawDeviceName(renderer, pet, "H.O.R.V.A.K.");
    drawFooter(renderer, pet, "TAP!");
  },
  speak: () => "Power: press Enter repeatedly",
  hit: (_, pet) => (isReady(pet) ? "B" : null),
};

/** Tapping the top or bottom half of the screen shoots into that lane. */
export const shootTraining: DeviceScreen = {
  draw(renderer, pet) {
    drawShootScene(renderer, pet);
    drawDeviceName(renderer, pet, "TELK-Q");
    drawFooter(renderer, pet, "TAP HIGH OR LOW");
  },
  speak: (pet) => `Shoot past the shield, up or down. ${hitsText(pet)} hits`,
  // The upper half gives A and the lower half B: with a height of 100, y 49 is A and y 50 is B.
  hit: ({ y, height }, pet) => (isReady(pet) ? (y < height / 2 ? "A" : "B") : null),
};

/** A tap stops the pointer. */
export const reflexTraining: DeviceScreen = {
  draw(renderer, pet) {
    drawReflexScene(renderer, pet);
    drawCaption(renderer, `TRIES ${pet.trainingAttempts}/${TRAINING_ATTEMPTS}`);
    drawFooter(renderer, pet, "TAP ON GREEN");
  },
  speak: (pet) => `Reflex: Enter stops the pointer. ${hitsText(pet)} hits`,
  hit: (_, pet) => (isReady(pet) ? "B" : null),
};

/**
 * Indexed by trainingMode, so the order must match the menu's actions: 0 power, 1 shoot, 2 reflex.
 */
const SCENES = [drawPowerScene, drawShootScene, drawReflexScene];

/** The finished game's scene, with the pet's reaction and the score. */
export const trainingResult: DeviceScreen = {
  draw(renderer, pet) {
    (SCENES[pet.trainingMode] ?? drawPowerScene)(renderer, pet);
    drawTrainingScore(renderer, pet);
  },
  speak: (pet) => `Training ${pet.currentAction === "HAPPY" ? "succeeded" : "failed"}`,
  // Does not use isReady, which would refuse the tap once the action is no longer TRAINING.
  hit: () => "B",
};

function isReady({ currentAction, trainingPaused }: PetFields): boolean {
  // Taps are refused during TRAINING_UP, TRAINING_DOWN and TRAINING_SYNC as well, since the action
  // must be exactly TRAINING.
  return currentAction === "TRAINING" && !trainingPaused;
}

/** Zero-based; stays on the last shot once all are fired. */
function currentShot({ offsetTraining }: PetFields): number {
  // With five attempts, an offset of 5 would still give 4, which keeps the pattern lookup within
  // those attempts.
  return Math.min(offsetTraining, TRAINING_ATTEMPTS - 1);
}

/** Leaves room for the bag, which is taller than the pet. */
function gaugeTop({ trainee }: TrainingStage): number {
  // A trainee at y 40 puts the gauge at 22; one at y 20 gets 10 rather than 2.
  return Math.max(10, trainee.y - 18);
}

function drawPowerScene(renderer: CanvasRenderer, pet: VPet): void {
  const stage = trainingStage(renderer, pet);
  const { trainingPower: power, currentAction } = pet;
  // The pet trembles while charging.
  const trembles = currentAction === "TRAINING" && power > 0 && Math.sin(0.4 * power) < 0;
  // At power 8 the sine of 3.2 is negative and lifts the trainee by one pixel; at 7 it is
  // positive. The shift goes into a copy, so the gauge, placed from the original stage, stays
  // still.
  drawBagScene(renderer, pet, {
    ...stage,
    trainee: { ...stage.trainee, y: stage.trainee.y - (trembles ? 1 : 0) },
  });
  drawPowerGauge(renderer, pet, gaugeTop(stage));
}

function drawReflexScene(renderer: CanvasRenderer, pet: VPet): void {
  const stage = trainingStage(renderer, pet);
  drawBagScene(renderer, pet, stage);
  drawReflexGauge(renderer, pet, gaugeTop(stage));
}

function drawBagScene(renderer: CanvasRenderer, pet: PetFields, stage: TrainingStage): void {
  const { trainee, target, scale } = stage;
  const { flight = null, impact = null } = attackView(pet) ?? {};
  const hitFrame = pet.trainingAttackSuccess ? impact : null;
  drawTrainee(renderer, pet, trainee);
  drawPunchbag(renderer, stage, hitFrame);
  const bagX = target.x + Math.floor(0.42 * target.w);
  if (flight !== null) {
    const from = trainee.x + trainee.w - 2;
    // A miss flies on past the bag and off the right edge.
    const to = pet.trainingAttackSuccess ? bagX : renderer.bufferCanvas.width + trainee.w;
    drawShot(renderer, pet, scale, from + (to - from) * flight, trainee.y + Math.floor(0.44 * trainee.h));
  }
  if (hitFrame !== null) drawImpact(renderer, scale, bagX, target.y + Math.floor(0.38 * target.h), hitFrame);
}

/** The y of the lower and upper lane, as fractions of the pet's height. */
const LANES = [0.68, 0.24] as const;

function drawShootScene(renderer: CanvasRenderer, pet: VPet): void {
  const stage = trainingStage(renderer, pet);
  const { trainee, target, scale } = stage;
  const openLane = SHOOT_PATTERNS[pet.currentTraining]?.[currentShot(pet)];
  // For a trainee 32 high, lane 0 is 21 pixels below its top and lane 1 is 7.
  const laneY = (lane: 0 | 1) => trainee.y + Math.floor(LANES[lane] * trainee.h);
  drawTrainee(renderer, pet, trainee);
  drawTrainee(renderer, pet, target, false);
  // The shield covers the lane that is not open. Lane 1 is the upper one, so an open lane of 1
  // puts the shield in the lower lane; an unknown pattern leaves it in the upper.
  drawShield(renderer, stage, openLane === 1 ? 0 : 1);
  if (pet.currentAction === "TRAINING_UP" || pet.currentAction === "TRAINING_DOWN") {
    const lane = pet.currentAction === "TRAINING_UP" ? 1 : 0;
    drawShot(renderer, pet, scale, pet.trainingProjectileX, laneY(lane));
  }
  if (pet.trainingImpactTimer > 0) {
    // The timer holds the time left, so the subtraction gives the time since the impact.
    const frame = impactFrame(SHOT_IMPACT_SECONDS - pet.trainingImpactTimer);
    drawImpact(renderer, scale, target.x + Math.floor(target.w / 4), laneY(pet.trainingImpactLane), frame);
  }
  drawShootGauge(renderer, pet, gaugeTop(stage));
}

/** Only the crossover device shows a name for its training machines. */
function drawDeviceName(renderer: CanvasRenderer, pet: VPet, name: string): void {
  if (isCrossoverDevicePet(pet)) drawCaption(renderer, name);
}

function drawCaption(renderer: CanvasRenderer, text: string): void {
  drawScrimLabel(renderer, text, renderer.bufferCanvas.height - 31);
}

/** Shows "SYNCING" while waiting for the server's verdict. */
function drawFooter(renderer: CanvasRenderer, pet: VPet, text: string): void {
  const shown = pet.currentAction === "TRAINING_SYNC" ? "SYNCING" : text;
  drawScrimLabel(renderer, shown, renderer.bufferCanvas.height - 19);
}
