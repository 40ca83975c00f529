/*
 * Puts the pet's state into one line of text. A feedback message that has not expired comes first,
 * then the text for the open screen. On the main screen it is the selected care icon or, with none
 * selected, the pet's name and condition.
 */
import { activityOptionsForStage } from "../core/activities/menu";
import type { VPet } from "../core/vpet";
import type { PetScreen } from "../data/screens";
import { MENU_ICON_NAMES, type MenuIconName } from "../render/widgets/care-bar";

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

const SCREENS: Partial<Record<PetScreen, (pet: VPet) => string>> = {
  STATUS: ({ name, stage, hunger, strength, energy, maxEnergy }) =>
    `${name}, stage ${stage}. Hunger ${hunger} of 4, strength ${strength} of 4, energy ${energy} of ${maxEnergy}`,
  FOOD_SELECT: ({ menuPage }) => `Feed: ${menuPage === 0 ? "meat" : "protein"}`,
  SLEEP_MENU: ({ isSleeping }) => (isSleeping ? "Sleep: wake up" : "Sleep: go to bed"),
  ACTIVITY_SELECT: ({ stage, activitySelection }) =>
    `Activity: ${activityOptionsForStage(stage)[activitySelection]?.label.toLowerCase()}`,
  TRAINING_SELECT: (pet) =>
    pet.trainingDifficultyMenuOpen
      ? `Training: ${["easy", "medium", "hard"][pet.trainingDifficulty]}`
      : `Training: ${["power", "shoot", "reflex"][pet.trainingMode]}`,
};

/** Tells what the device shows to players who do not see it. */
export function spokenPet(pet: VPet, careMenuIndex: number): string {
  // The pet's own clock decides, and a message whose end time is exactly now has already expired.
  if (pet.menuFeedback && pet.menuFeedbackUntil > pet.environment.now()) {
    return pet.menuFeedback.replaceAll("_", " ");
  }
  if (pet.screen !== "GAME") {
    // A screen without an entry in the table is read out by its identifier in lower case, with
    // spaces for underscores, so it is not silent.
    return SCREENS[pet.screen]?.(pet) ?? pet.screen.replaceAll("_", " ").toLowerCase();
  }
  // An index of -1 finds no icon, which leads to the pet's condition.
  const icon = MENU_ICON_NAMES[careMenuIndex];
  return icon ? ICONS[icon] : `${pet.name} ${conditionOf(pet)}`;
}

function conditionOf(pet: VPet): string {
  // The order matters, because the first match ends the search: a dead pet is not also called
  // hungry.
  if (pet.isRebirthing) return "returns to its egg";
  if (pet.isDead) return "has died. Enter brings back its egg";
  if (pet.isEvolving) return "evolves";
  if (pet.stage === 0) return "is about to hatch";
  // Needs add up, unlike the states above. A sick pet with hunger 0 and nothing else gives "is
  // sick, is hungry"; if no need is left after the filter, the empty text becomes "is well".
  const needs = [
    pet.isSick && "is sick",
    pet.hunger <= 0 && "is hungry",
    pet.strength <= 0 && "wants to train",
    pet.poopCount > 0 && "needs a clean place",
    pet.isSleeping && (pet.lightsOn ? "sleeps with the lights on" : "sleeps"),
  ].filter(Boolean);
  return needs.join(", ") || "is well";
}
