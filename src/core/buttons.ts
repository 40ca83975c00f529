import type { Pet } from "../data/pet";
import type { PetScreen } from "../data/screens";
import { advanceEncounterScene, cancelEncounterScene } from "../events/scenes/encounter-scene";
import {
  confirmEventChoice,
  dismissEventChoice,
  dismissEventNumber,
  stepEventChoiceSelection,
  stepEventNumberValue,
  submitEventNumber,
} from "../events/scenes/prompts";
import { isCrossoverDevicePet } from "../shared/device-lines";
import { wrapIndex } from "../shared/numbers";
import { moveActivitySelection, selectCurrentActivity } from "./activities/menu";
import { cancelPlayActivity, catchPlayTarget } from "./activities/play";
import { acceptDeviceEncounter, closeBattleRewards, openSelectedBattleMode } from "./battles/battle-menus";
import {
  confirmInviteSelection,
  cycleOnlineSelection,
  leaveInviteList,
  leaveRankedList,
  runRankedAction,
} from "./battles/online-menus";
import { feedMeat, feedProtein, hasRoomForCare } from "./care/player-care";
import { dismissCrossoverEncounter, prepareCrossoverEncounter } from "./device-lines/crossover-device";
import { dismissDailyRollPresentation, showRollPresentation } from "./device-lines/daily-roll";
import { clearPendingEncounter, prepareRandomEncounterOpponent } from "./device-lines/roll-encounters";
import { confirmEvolutionSelection, moveEvolutionSelection } from "./evolution/selection";
import { EVOLUTION_PAGE, requestManualEvolution } from "./evolution/step";
import { showMenuFeedback, startTransition } from "./presentation/screens";
import { cycleQuestFamily, cycleQuestMap } from "./quests/navigation";
import {
  enterSelectedArea,
  enterSelectedCampaign,
  enterSelectedEncounter,
  enterSelectedMap,
  moveAreaSelection,
  moveEncounterSelection,
  stepBackFromEncounter,
} from "./quests/quest-menus";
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

/** A menu whose back button and C both go one row back. */
const rows = (move: (pet: Pet, step: number) => unknown): ScreenButtons => ({
  a: (pet) => void move(pet, 1),
  c: (pet) => void move(pet, -1),
  back: (pet) => void move(pet, -1),
});

/** What each button does, by screen. Without a word here A, B and the fourth do nothing, and C fades to the game. */
const SCREEN_BUTTONS: Partial<Record<PetScreen, ScreenButtons>> = {
  // Only the daily-roll line has something to show.
  GAME: { c: (pet) => showRollPresentation(pet, "daily") },
  STATUS: { ...rows((pet, step) => turnPage(pet, step, STATUS_PAGES)), b: leaveStatus },
  FOOD_SELECT: {
    a: (pet) => turnPage(pet, 1, FOOD_PAGES),
    b: serveSelectedFood,
    c: (pet) => turnPage(pet, -1, FOOD_PAGES),
  },
  ACTIVITY_SELECT: {
    ...rows(moveActivitySelection),
    b: selectCurrentActivity,
    c: goHome,
  },
  PLAY: { b: (pet) => catchPlayTarget(pet), c: cancelPlayActivity },
  BATTLE_MODE_SELECT: {
    a: (pet) => selectBattleMode(pet, 1),
    b: openSelectedBattleMode,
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
  BATTLE_REWARDS: { b: closeBattleRewards, c: closeBattleRewards },
  BATTLE_SELECT: { ...rows(cycleQuestFamily), b: enterSelectedCampaign },
  QUEST_MAP_SELECT: { ...rows(cycleQuestMap), b: enterSelectedMap },
  QUEST_STAGE_SELECT: { ...rows(moveAreaSelection), b: enterSelectedArea },
  ENEMY_SELECT: { ...rows(moveEncounterSelection), b: enterSelectedEncounter, c: stepBackFromEncounter },
  ONLINE_INVITE_LIST: { ...rows(cycleOnlineSelection), b: confirmInviteSelection, c: leaveInviteList },
  ONLINE_RANKED_LIST: { ...rows(cycleOnlineSelection), b: runRankedAction, c: leaveRankedList },
  EVOLUTION_SELECT: { ...rows(moveEvolutionSelection), b: (pet) => confirmEvolutionSelection(pet) },
  GILOV_WUBO: {
    a: dismissDailyRollPresentation,
    b: dismissDailyRollPresentation,
    c: dismissDailyRollPresentation,
    back: dismissDailyRollPresentation,
  },
  GILOV_EVENT: {
    b: (pet) => acceptDeviceEncounter(pet, prepareRandomEncounterOpponent),
    c: clearPendingEncounter,
  },
  ZURGO_EVENT: {
    b: (pet) => acceptDeviceEncounter(pet, prepareCrossoverEncounter),
    c: dismissCrossoverEncounter,
  },
};

/** A scene may ask for a number or a choice; then the buttons answer that. */
const SCENE_BUTTONS: ScreenButtons = { b: advanceEncounterScene, c: cancelEncounterScene };
const CHOICE_BUTTONS: ScreenButtons = {
  a: (pet) => stepEventChoiceSelection(pet, 1),
  b: (pet) => confirmEventChoice(pet),
  c: dismissEventChoice,
  back: (pet) => stepEventChoiceSelection(pet, -1),
};
const NUMBER_BUTTONS: ScreenButtons = {
  a: (pet) => stepEventNumberValue(pet, 1),
  b: submitEventNumber,
  c: dismissEventNumber,
  back: (pet) => stepEventNumberValue(pet, -1),
};

export function handleButtonA(pet: Pet): boolean {
  return press(pet, "a");
}

export function handleButtonB(pet: Pet): boolean {
  return press(pet, "b");
}

export function handleButtonC(pet: Pet): boolean {
  if (buttonsOf(pet)?.c) return press(pet, "c");
  startTransition(pet, "GAME");
  return true;
}

export function handleButtonBack(pet: Pet): boolean {
  return press(pet, "back");
}

function press(pet: Pet, button: keyof ScreenButtons): boolean {
  const action = buttonsOf(pet)?.[button];
  return action !== undefined && action(pet) !== false;
}

function buttonsOf({ screen, questEncounterScene: scene }: Pet): ScreenButtons | undefined {
  if (screen !== "QUEST_ENCOUNTER") return SCREEN_BUTTONS[screen];
  if (scene?.eventNumberInput) return NUMBER_BUTTONS;
  return scene?.eventChoice ? CHOICE_BUTTONS : SCENE_BUTTONS;
}

function goHome(pet: Pet): void {
  pet.screen = "GAME";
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
