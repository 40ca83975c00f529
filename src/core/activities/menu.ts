/*
 * Offers the activities that fit a pet's stage and starts the chosen one. `openActivities` shows
 * the menu, `moveActivitySelection` moves through it and `selectCurrentActivity` starts the entry.
 * All three look the list up by stage again, and share the index in `pet.activitySelection`.
 */
import type { Pet } from "../../data/pet";
import { clamp, wrapIndex } from "../../shared/numbers";
import { prepareForUserAction } from "../sleep/sleep-actions";
import { openTraining } from "../training/start";
import { startPlayActivity } from "./play";
import { startScoutActivity } from "./scout";

export interface ActivityOption {
  id: "play" | "train" | "scout";
  label: string;
}

const PLAY: ActivityOption = { id: "play", label: "PLAY" };
const TRAIN: ActivityOption = { id: "train", label: "TRAIN" };
const SCOUT: ActivityOption = { id: "scout", label: "SCOUT" };

const OPTIONS_BY_STAGE = new Map([
  [1, [PLAY, SCOUT]],
  [2, [PLAY, TRAIN, SCOUT]],
]);

const STARTS: Record<ActivityOption["id"], (pet: Pet) => boolean> = {
  play: startPlayActivity,
  train: openTraining,
  scout: startScoutActivity,
};

/** Empty for stages without an activity menu, which go straight to training. */
export function activityOptionsForStage(stage: number): readonly ActivityOption[] {
  return OPTIONS_BY_STAGE.get(stage) ?? [];
}

export function openActivities(pet: Pet): boolean {
  const options = activityOptionsForStage(pet.stage);
  if (options.length === 0) return openTraining(pet);
  if (pet.isDead) return false;
  prepareForUserAction(pet);
  // The index survives from the last visit and may exceed a shorter menu: 2 from the three entries
  // of stage 2 becomes 1 among the two of stage 1.
  pet.activitySelection = clamp(pet.activitySelection, 0, options.length - 1);
  pet.screen = "ACTIVITY_SELECT";
  return true;
}

export function moveActivitySelection(pet: Pet, step: number): void {
  pet.activitySelection = wrapIndex(pet.activitySelection + step, activityOptionsForStage(pet.stage).length);
}

export function selectCurrentActivity(pet: Pet): boolean {
  // Undefined for a stage without a menu, so nothing starts and the result is false.
  const option = activityOptionsForStage(pet.stage)[pet.activitySelection];
  return option !== undefined && STARTS[option.id](pet);
}
