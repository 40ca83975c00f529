import type { Pet } from "../../data/pet";
import { abandonEncounterScene } from "../../events/scenes/encounter-scene";
import { exitBattleScreen } from "../battles/scene";
import { rollEggTrait } from "../evolution/generations";
import { emitGameEvent } from "../game-events/game-events";
import { playAction } from "../presentation/actions";
import { queueSound } from "../presentation/sounds";
import { resetSleepState } from "../sleep/sleep";

/**
 * Kills the pet and aborts whatever it was doing. Only a rebirth or a revival can follow. An unattended pet lives on
 * until its player is back.
 */
export function die(pet: Pet): void {
  if (pet.isUnattended) return;
  if (pet.screen === "BATTLE") exitBattleScreen(pet);
  rollEggTrait(pet);
  pet.isDead = true;
  resetSleepState(pet);
  pet.isSick = false;
  pet.isCalling = false;
  pet.poopCount = 0;
  pet.poopPositions = [];
  pet.poopAnimationTimer = 0;
  pet.isCleaning = false;
  pet.waveX = pet.canvasWidth;
  abandonEncounterScene(pet);
  pet.screen = "GAME";
  pet.menuPage = 0;
  pet.transitionTarget = null;
  pet.transitionDirection = 0;
  pet.transitionAlpha = 0;
  pet.currentTraining = 0;
  pet.battleArea = 1;
  playAction(pet, "DEAD");
  queueSound(pet, "Death_Music");
  pet._needsSave = true;
  emitGameEvent(pet, "pet.died", { species: pet.name });
}
