/*
 * Puts the pet's state into one spoken phrase, taken from the first source that applies: feedback
 * that has not expired, the open screen, the selected care icon, or the pet's name with its
 * condition. Feedback labels without wording here, and screens that do not speak for themselves,
 * are read out by their own names in lower case.
 */
import type { VPet } from "../../core/vpet";
import type { PetAction } from "../../data/screens";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { DeviceScreens } from "../../render/device-screen";
import { MENU_ICON_NAMES, type MenuIconName } from "../../render/widgets/care-bar";

const ICONS: Record<MenuIconName, string> = {
  status: "Status",
  food: "Food",
  training: "Training",
  battle: "Battle",
  settings: "Settings",
  clean: "Clean up",
  sleep: "Sleep",
  heal: "Heal",
  storage: "Storage",
  call: "Answer the call",
};

/** Spoken forms of the short feedback labels. */
const FEEDBACK: Readonly<Record<string, string>> = {
  FOOD_FULL: "Not hungry",
  LOCKED_BATTLE: "Locked",
  NO_ENERGY: "Not enough energy",
  "ONLINE REQUIRED": "Connection required",
  "STAGE II": "Requires stage 2",
  "STAGE III": "Requires stage 3",
};

const ACTIONS: Partial<Record<PetAction, string>> = {
  EATING: "is eating",
  HAPPY: "is happy",
  ANGRY: "refuses",
  REFUSE: "refuses",
};

/** Describes the device's screen for screen readers. */
export function spokenPet(
  pet: VPet,
  careMenuIndex: number,
  screens: DeviceScreens,
  renderer: CanvasRenderer,
): string {
  const { menuFeedback, screen } = pet;
  // The label can outlast its time, so it counts only while its end is still ahead of the pet's
  // clock.
  if (menuFeedback && pet.menuFeedbackUntil > pet.environment.now()) {
    return FEEDBACK[menuFeedback] ?? menuFeedback.replaceAll("_", " ").toLowerCase();
  }
  if (screen !== "GAME") {
    return screens[screen]?.speak?.(pet, renderer) ?? screen.replaceAll("_", " ").toLowerCase();
  }
  // An index of -1 finds no icon, and the pet itself is described.
  const icon = MENU_ICON_NAMES[careMenuIndex];
  return icon ? ICONS[icon] : `${pet.name} ${conditionOf(pet)}`;
}

/**
 * The early states exclude the rest, so their order decides which is spoken. Needs are joined
 * instead: a sick pet with hunger 0 "is sick, is hungry".
 */
function conditionOf(pet: VPet): string {
  if (pet.isPaused) return "is paused";
  if (pet.isRebirthing) return "is returning to its egg";
  if (pet.isDead) return "has died. Press Enter to save its memory or start again from its egg";
  if (pet.isEvolving) return "is evolving";
  if (pet.stage === 0) return "is about to hatch";
  const action = ACTIONS[pet.currentAction];
  if (action) return action;
  const needs = [
    pet.isSick && "is sick",
    pet.hunger <= 0 && "is hungry",
    pet.strength <= 0 && "wants to train",
    pet.poopCount > 0 && "needs cleaning",
    pet.canRequestManualEvolution() && "is ready to evolve from the status screen",
    pet.isSleeping && (pet.lightsOn ? "is sleeping with the lights on" : "is sleeping"),
  ].filter(Boolean);
  return needs.join(", ") || "is well";
}
