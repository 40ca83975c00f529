import type { Pet } from "../../data/pet";

const STEP_SECONDS = 0.5;

/** Droppings block up to two cells of this width, in sprite pixels, at the right edge. */
const DROPPING_CELL = 9;

/** Walks the idle pet. `seconds` may be less than the elapsed time, so that it does not jump after a pause. */
export function updateMovement(pet: Pet, seconds: number): void {
  const walks =
    pet.currentAction === "WALKING" && pet.stage >= 1 && !pet.isSleeping && pet._poopPauseTimer <= 0;
  if (!walks) {
    pet._movementStepTimer = 0;
    return;
  }
  pet._movementStepTimer += Math.max(0, seconds);
  while (pet._movementStepTimer >= STEP_SECONDS) {
    pet._movementStepTimer -= STEP_SECONDS;
    advanceRandomWalkStep(pet);
  }
}

function advanceRandomWalkStep(pet: Pet): void {
  if (pet.environment.random() < 0.5) pet.flip = !pet.flip;
  pet.x += pet.flip ? -pet.movementStep : pet.movementStep;
  const droppingCells = Math.min(2, Math.max(0, pet.poopCount - 2));
  const limit = pet.canvasWidth - pet.drawSize - droppingCells * DROPPING_CELL * pet.scale;
  if (pet.x < 0) {
    pet.x = 0;
    pet.flip = false;
  } else if (pet.x > limit) {
    pet.x = limit;
    pet.flip = true;
  }
}
