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

/** What the screen says in the fewest letters. */
const FEEDBACK: Readonly<Record<string, string>> = {
  FOOD_FULL: "It is full",
  LOCKED_BATTLE: "Locked",
  NO_ENERGY: "Not enough energy",
  "ONLINE REQUIRED": "This needs a connection",
  "STAGE II": "Only from stage 2 on",
  "STAGE III": "Only from stage 3 on",
};

const ACTIONS: Partial<Record<PetAction, string>> = {
  EATING: "eats",
  HAPPY: "is happy",
  ANGRY: "does not want that",
  REFUSE: "does not want that",
};

/** Tells what the device shows to players who do not see it. */
export function spokenPet(
  pet: VPet,
  careMenuIndex: number,
  screens: DeviceScreens,
  renderer: CanvasRenderer,
): string {
  const { menuFeedback, screen } = pet;
  if (menuFeedback && pet.menuFeedbackUntil > pet.environment.now()) {
    return FEEDBACK[menuFeedback] ?? menuFeedback.replaceAll("_", " ").toLowerCase();
  }
  if (screen !== "GAME") {
    return screens[screen]?.speak?.(pet, renderer) ?? screen.replaceAll("_", " ").toLowerCase();
  }
  const icon = MENU_ICON_NAMES[careMenuIndex];
  return icon ? ICONS[icon] : `${pet.name} ${conditionOf(pet)}`;
}

function conditionOf(pet: VPet): string {
  if (pet.isPaused) return "is paused";
  if (pet.isRebirthing) return "returns to its egg";
  if (pet.isDead) return "has died. Enter brings back its egg";
  if (pet.isEvolving) return "evolves";
  if (pet.stage === 0) return "is about to hatch";
  const action = ACTIONS[pet.currentAction];
  if (action) return action;
  const needs = [
    pet.isSick && "is sick",
    pet.hunger <= 0 && "is hungry",
    pet.strength <= 0 && "wants to train",
    pet.poopCount > 0 && "needs a clean place",
    pet.canRequestManualEvolution() && "can evolve: its status begins it",
    pet.isSleeping && (pet.lightsOn ? "sleeps with the lights on" : "sleeps"),
  ].filter(Boolean);
  return needs.join(", ") || "is well";
}
