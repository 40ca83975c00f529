import type { Pet } from "../data/pet";
import type { PetScreen } from "../data/screens";
import { isCrossoverDevicePet } from "../shared/device-lines";
import { wrapIndex } from "../shared/numbers";
import { feedMeat, feedProtein, hasRoomForCare } from "./care/player-care";
import { dismissCrossoverEncounter } from "./device-lines/crossover-device";
import { dismissDailyRollPresentation, showRollPresentation } from "./device-lines/daily-roll";
import { clearPendingEncounter } from "./device-lines/roll-encounters";
import { confirmEvolutionSelection, moveEvolutionSelection } from "./evolution/selection";
import { EVOLUTION_PAGE, requestManualEvolution } from "./evolution/step";
import { showMenuFeedback, startTransition } from "./presentation";
import { prepareForUserAction, scheduleSleep } from "./sleep/sleep-actions";
import { enterTrainingInput } from "./training/play";
import { startSelectedTraining } from "./training/start";

/** Answers false when the press did nothing. */
type Press = (pet: Pet) => unknown;

/** The device's three buttons, and a fourth that some menus draw: one row back. */
interface ScreenButtons {
  a?: Press;
  b?: Press;
  c?: Press;
  back?: Press;
}

const STATUS_PAGES = 4;
const FOOD_PAGES = 2;
const BATTLE_MODES = 3;
const TRAINING_OPTIONS = 3;

/** What each button does, by screen. Without a word here A, B and the fourth do nothing, and C fades to the game. */
const SCREEN_BUTTONS: Partial<Record<PetScreen, ScreenButtons>> = {
  // Only the daily-roll line has something to show.
  GAME: { c: (pet) => showRollPresentation(pet, "daily") },
  STATUS: {
    a: (pet) => turnPage(pet, 1, STATUS_PAGES),
    b: leaveStatus,
    c: (pet) => turnPage(pet, -1, STATUS_PAGES),
    back: (pet) => turnPage(pet, -1, STATUS_PAGES),
  },
  FOOD_SELECT: {
    a: (pet) => turnPage(pet, 1, FOOD_PAGES),
    b: serveSelectedFood,
    c: (pet) => turnPage(pet, -1, FOOD_PAGES),
  },
  BATTLE_MODE_SELECT: {
    a: (pet) => selectBattleMode(pet, 1),
    c: (pet) => selectBattleMode(pet, -1),
  },
  SLEEP_MENU: { b: switchSleep },
  TRAINING_SELECT: {
    a: (pet) => selectTraining(pet, 1),
    b: confirmTraining,
    c: (pet) => (pet.trainingDifficultyMenuOpen ? closeDifficulties(pet) : selectTraining(pet, -1)),
  },
  TRAINING_EASY: { b: (pet) => enterTrainingInput(pet, "tap"), c: leaveTraining },
  TRAINING_MEDIUM: {
    a: (pet) => enterTrainingInput(pet, "choice", "up"),
    b: (pet) => enterTrainingInput(pet, "choice", "down"),
    c: leaveTraining,
  },
  TRAINING_HARD: { b: (pet) => enterTrainingInput(pet, "press"), c: () => false },
  TRAINING_RESULTS: { b: leaveResults, c: () => false },
  BATTLE: { c: () => false },
  EVOLUTION_SELECT: {
    a: (pet) => moveEvolutionSelection(pet, 1),
    b: (pet) => confirmEvolutionSelection(pet),
    c: (pet) => moveEvolutionSelection(pet, -1),
    back: (pet) => moveEvolutionSelection(pet, -1),
  },
  GILOV_WUBO: {
    a: dismissDailyRollPresentation,
    b: dismissDailyRollPresentation,
    c: dismissDailyRollPresentation,
    back: dismissDailyRollPresentation,
  },
  GILOV_EVENT: { c: clearPendingEncounter },
  ZURGO_EVENT: { c: dismissCrossoverEncounter },
};

export function handleButtonA(pet: Pet): boolean {
  return press(pet, "a");
}

export function handleButtonB(pet: Pet): boolean {
  return press(pet, "b");
}

export function handleButtonC(pet: Pet): boolean {
  if (SCREEN_BUTTONS[pet.screen]?.c) return press(pet, "c");
  startTransition(pet, "GAME");
  return true;
}

export function handleButtonBack(pet: Pet): boolean {
  return press(pet, "back");
}

function press(pet: Pet, button: keyof ScreenButtons): boolean {
  const action = SCREEN_BUTTONS[pet.screen]?.[button];
  return action !== undefined && action(pet) !== false;
}

function turnPage(pet: Pet, step: number, pages: number): void {
  pet.menuPage = wrapIndex(pet.menuPage + step, pages);
}

/** The evolution page stays open while it has started something. */
function leaveStatus(pet: Pet): void {
  const evolves = pet.menuPage === EVOLUTION_PAGE && requestManualEvolution(pet);
  if (!evolves) pet.screen = "GAME";
}

function selectBattleMode(pet: Pet, step: number): void {
  pet.battleModeSelection = wrapIndex((pet.battleModeSelection ?? 0) + step, BATTLE_MODES);
}

function serveSelectedFood(pet: Pet): void {
  const isFed = pet.menuPage === 0 ? feedMeat(pet) : feedProtein(pet);
  if (isFed) pet.screen = "GAME";
}

/** Moves among the difficulties while they are shown, else among the trainings. */
function selectTraining(pet: Pet, step: number): void {
  const field = pet.trainingDifficultyMenuOpen ? "trainingDifficulty" : "trainingMode";
  pet[field] = wrapIndex(pet[field] + step, TRAINING_OPTIONS);
}

/** First the training is chosen, then how hard it shall be. */
function confirmTraining(pet: Pet): void {
  pet.trainingDifficultyMenuOpen = !pet.trainingDifficultyMenuOpen;
  if (!pet.trainingDifficultyMenuOpen) startSelectedTraining(pet);
}

function closeDifficulties(pet: Pet): void {
  pet.trainingDifficultyMenuOpen = false;
}

/** Only the crossover device lets go of a training that has begun, and only of one that the server did not issue. */
function leaveTraining(pet: Pet): boolean {
  if (!isCrossoverDevicePet(pet) || pet.currentAction !== "TRAINING") return false;
  if (pet._trainingChallenge) {
    showMenuFeedback(pet, "TRAINING ACTIVE");
    return true;
  }
  pet.zurgoTrainingPhase = 0;
  startTransition(pet, "GAME");
  return true;
}

function leaveResults(pet: Pet): boolean {
  if (pet.transitionDirection !== 0) return false;
  pet.trainingResultTimer = 0;
  pet.happyEmojiTimer = 0;
  pet.happyBounceTimer = 0;
  startTransition(pet, "GAME");
  return true;
}

/** One button for both: whoever sleeps or is about to gets up, everyone else goes to bed. */
function switchSleep(pet: Pet): void {
  if (hasRoomForCare(pet) && !prepareForUserAction(pet)) scheduleSleep(pet);
}
