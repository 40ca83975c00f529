/*
 * Puts into one short text what the device shows at this moment. Fresh feedback comes first, then
 * the open screen, then the chosen care icon, and only when none of these applies the pet's name
 * and condition. The tables give the wording; feedback codes and screens without an entry are
 * spoken as their own code in lower case.
 */
import { activityOptionsForStage } from "../../core/activities/menu";
import { areaEncounters } from "../../core/quests/encounters";
import { currentQuestArea, currentQuestFamily } from "../../core/quests/quest-state";
import type { VPet } from "../../core/vpet";
import type { PetAction, PetScreen } from "../../data/screens";
import { spokenStatus } from "../../panels/status/status-window";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { MENU_ICON_NAMES, type MenuIconName } from "../../render/widgets/care-bar";

/**
 * The full record makes the compiler ask for a word as soon as an icon name is added; the partial
 * tables below have fallbacks instead.
 */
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

const SCREENS: Partial<Record<PetScreen, (pet: VPet, renderer: CanvasRenderer) => string>> = {
  STATUS: spokenStatus,
  FOOD_SELECT: ({ menuPage }) => `Feed: ${menuPage === 0 ? "meat" : "protein"}`,
  SLEEP_MENU: ({ isSleeping }) => (isSleeping ? "Sleep: wake up" : "Sleep: go to bed"),
  ACTIVITY_SELECT: ({ stage, activitySelection }) =>
    `Activity: ${activityOptionsForStage(stage)[activitySelection]?.label.toLowerCase()}`,
  PLAY: ({ playState }) =>
    playState?.phaseResult
      ? `Play: level ${playState.level} ${playState.phaseResult === "MISS" ? "missed" : "done"}. Enter goes on`
      : `Play: level ${playState?.level}. Enter pops a bubble`,
  TRAINING_SELECT: (pet) =>
    pet.trainingDifficultyMenuOpen
      ? `Training: ${["easy", "medium", "hard"][pet.trainingDifficulty]}`
      : `Training: ${["power", "shoot", "reflex"][pet.trainingMode]}`,
  TRAINING_EASY: () => "Power: press Enter again and again",
  TRAINING_MEDIUM: () => "Shoot: press arrow up or down, past the shield",
  TRAINING_HARD: () => "Reflex: press Enter when the pointer is in the middle",
  BATTLE_MODE_SELECT: ({ battleModeSelection = 0 }) =>
    `Battle: ${["online", "ranked", "quest path"][battleModeSelection]}`,
  BATTLE_SELECT: (pet) => `Quest: ${currentQuestFamily(pet)?.label}`,
  QUEST_STAGE_SELECT: (pet) => `Area ${pet.battleArea}: ${currentQuestArea(pet)?.name ?? ""}`,
  // The index counts from 0 and the spoken number from 1, so index 2 is read as encounter 3.
  ENEMY_SELECT: (pet) =>
    `Encounter ${pet.questEnemyIndex + 1}: ${areaEncounters(currentQuestArea(pet))[pet.questEnemyIndex]?.name}`,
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
export function spokenPet(pet: VPet, careMenuIndex: number, renderer: CanvasRenderer): string {
  const { menuFeedback, screen } = pet;
  if (menuFeedback && pet.menuFeedbackUntil > pet.environment.now()) {
    return FEEDBACK[menuFeedback] ?? menuFeedback.replaceAll("_", " ").toLowerCase();
  }
  if (screen !== "GAME") {
    // BATTLE_REWARDS has no entry, for example, and is read as "battle rewards".
    return SCREENS[screen]?.(pet, renderer) ?? screen.replaceAll("_", " ").toLowerCase();
  }
  // An index of -1, which stands for no chosen icon, finds no name here and so leads to the pet's
  // condition.
  const icon = MENU_ICON_NAMES[careMenuIndex];
  return icon ? ICONS[icon] : `${pet.name} ${conditionOf(pet)}`;
}

/**
 * The first state that holds wins, so a dead pet is never called hungry or sick. Only the needs at
 * the end can be joined: with hunger at 0 and one poop the text is "is hungry, needs a clean
 * place".
 */
function conditionOf(pet: VPet): string {
  if (pet.isRebirthing) return "returns to its egg";
  if (pet.isDead) return "has died. Enter brings back its egg";
  if (pet.isEvolving) return "evolves";
  if (pet.stage === 0) return "is about to hatch";
  const action = ACTIONS[pet.currentAction];
  if (action) return action;
  // Conditions that do not hold leave false in the list and are filtered out. If nothing remains,
  // the joined text is empty and the pet "is well".
  const needs = [
    pet.isSick && "is sick",
    pet.hunger <= 0 && "is hungry",
    pet.strength <= 0 && "wants to train",
    pet.poopCount > 0 && "needs a clean place",
    pet.isSleeping && (pet.lightsOn ? "sleeps with the lights on" : "sleeps"),
  ].filter(Boolean);
  return needs.join(", ") || "is well";
}
