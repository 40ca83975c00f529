import { SHOOT_PATTERNS, SHOT_IMPACT_SECONDS, TRAINING_ATTEMPTS } from "../../core/training/constants";
import type { VPet } from "../../core/vpet";
import type { PetFields } from "../../data/pet-fields";
import { isCrossoverDevicePet } from "../../shared/device-lines";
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
import { drawGlassLabel } from "../widgets/glass";
import {
  drawPowerGauge,
  drawReflexGauge,
  drawShootGauge,
  drawTrainingScore,
  hitsText,
} from "../widgets/training-gauges";

/** Taps charge the blow against the bag. */
export const powerTraining: DeviceScreen = {
  draw(renderer, pet) {
    drawPowerScene(renderer, pet);
    drawDeviceName(renderer, pet, "H.O.R.V.A.K.");
    drawFooter(renderer, pet, `${Math.ceil(pet.trainingTimer)}S`);
  },
  speak: () => "Power: press Enter again and again",
  hit: (_, pet) => (isReady(pet) ? "B" : null),
};

/** The shot goes to the upper or the lower lane, as the screen is tapped. */
export const shootTraining: DeviceScreen = {
  draw(renderer, pet) {
    drawShootScene(renderer, pet);
    drawDeviceName(renderer, pet, "TELK-Q");
    drawFooter(renderer, pet, `SHOT ${presentShot(pet) + 1}/${TRAINING_ATTEMPTS}`);
  },
  speak: (pet) => `Shoot past the shield, up or down. ${hitsText(pet)} hits`,
  hit: ({ y, height }, pet) => (isReady(pet) ? (y < height / 2 ? "A" : "B") : null),
};

/** A tap stops the pointer. */
export const reflexTraining: DeviceScreen = {
  draw(renderer, pet) {
    drawReflexScene(renderer, pet);
    drawFooter(renderer, pet, `TRIES ${pet.trainingAttempts}/${TRAINING_ATTEMPTS}`);
  },
  speak: (pet) => `Reflex: Enter stops the pointer. ${hitsText(pet)} hits`,
  hit: (_, pet) => (isReady(pet) ? "B" : null),
};

const SCENES = [drawPowerScene, drawShootScene, drawReflexScene];

/** The scene of the game that is over, the creature's joy or anger, and how the game ended. */
export const trainingResult: DeviceScreen = {
  draw(renderer, pet) {
    (SCENES[pet.trainingMode] ?? drawPowerScene)(renderer, pet);
    drawTrainingScore(renderer, pet);
  },
  speak: (pet) => `Training ${pet.currentAction === "HAPPY" ? "succeeded" : "failed"}`,
  hit: () => "B",
};

function isReady({ currentAction, trainingPaused }: PetFields): boolean {
  return currentAction === "TRAINING" && !trainingPaused;
}

/** Counted from 0; the last one stays when all are done. */
function presentShot({ offsetTraining }: PetFields): number {
  return Math.min(offsetTraining, TRAINING_ATTEMPTS - 1);
}

/** Clear of the bag, which is taller than the creature. */
function gaugeTop({ creature }: TrainingStage): number {
  return Math.max(10, creature.y - 18);
}

function drawPowerScene(renderer: CanvasRenderer, pet: VPet): void {
  const stage = trainingStage(renderer, pet);
  const { trainingPower: power, currentAction } = pet;
  // It trembles while it gathers its strength.
  const trembles = currentAction === "TRAINING" && power > 0 && Math.sin(0.4 * power) < 0;
  drawBagScene(renderer, pet, {
    ...stage,
    creature: { ...stage.creature, y: stage.creature.y - (trembles ? 1 : 0) },
  });
  drawPowerGauge(renderer, pet, gaugeTop(stage));
}

function drawReflexScene(renderer: CanvasRenderer, pet: VPet): void {
  const stage = trainingStage(renderer, pet);
  drawBagScene(renderer, pet, stage);
  drawReflexGauge(renderer, pet, gaugeTop(stage));
}

/** The creature, the bag, and what flies between them. */
function drawBagScene(renderer: CanvasRenderer, pet: PetFields, stage: TrainingStage): void {
  const { creature, target, scale } = stage;
  const { flight = null, impact = null } = attackView(pet) ?? {};
  const hitFrame = pet.trainingAttackSuccess ? impact : null;
  drawTrainee(renderer, pet, creature);
  drawPunchbag(renderer, stage, hitFrame);
  const bagX = target.x + Math.floor(0.42 * target.w);
  if (flight !== null) {
    const from = creature.x + creature.w - 2;
    const to = pet.trainingAttackSuccess ? bagX : renderer.bufferCanvas.width + creature.w;
    drawShot(renderer, pet, scale, from + (to - from) * flight, creature.y + Math.floor(0.44 * creature.h));
  }
  if (hitFrame !== null) drawImpact(renderer, scale, bagX, target.y + Math.floor(0.38 * target.h), hitFrame);
}

/** How high the two lanes lie on the creature. */
const LANES = [0.68, 0.24] as const;

function drawShootScene(renderer: CanvasRenderer, pet: VPet): void {
  const stage = trainingStage(renderer, pet);
  const { creature, target, scale } = stage;
  const openLane = SHOOT_PATTERNS[pet.currentTraining]?.[presentShot(pet)];
  const laneY = (lane: 0 | 1) => creature.y + Math.floor(LANES[lane] * creature.h);
  drawTrainee(renderer, pet, creature);
  drawTrainee(renderer, pet, target, false);
  drawShield(renderer, stage, openLane === 1 ? 0 : 1);
  if (pet.currentAction === "TRAINING_UP" || pet.currentAction === "TRAINING_DOWN") {
    const lane = pet.currentAction === "TRAINING_UP" ? 1 : 0;
    drawShot(renderer, pet, scale, pet.trainingProjectileX, laneY(lane));
  }
  if (pet.trainingImpactTimer > 0) {
    const frame = impactFrame(SHOT_IMPACT_SECONDS - pet.trainingImpactTimer);
    drawImpact(renderer, scale, target.x + Math.floor(target.w / 4), laneY(pet.trainingImpactLane), frame);
  }
  drawShootGauge(renderer, pet, gaugeTop(stage));
}

/** The crossover device names its two machines. */
function drawDeviceName(renderer: CanvasRenderer, pet: VPet, name: string): void {
  if (isCrossoverDevicePet(pet)) drawGlassLabel(renderer, name, renderer.bufferCanvas.height - 31);
}

/** A game that the server judges waits for its word. */
function drawFooter(renderer: CanvasRenderer, pet: VPet, text: string): void {
  const shown = pet.currentAction === "TRAINING_SYNC" ? "SYNCING" : text;
  drawGlassLabel(renderer, shown, renderer.bufferCanvas.height - 19);
}
