/*
 * Turns presses of the device buttons into actions that depend on the screen the pet is on. A
 * press picks a set of handlers from the current screen, the training state and any running quest
 * scene, then runs the one for that button. A handler that returns exactly false reports the press
 * as unhandled; other results, including undefined, count as handled. C differs from the other
 * buttons in that it fades to the game when the set has no handler for it, so screens that must
 * not be left this way give it one that returns false.
 */
import { isCrossoverDevicePet } from "../data/device-lines";
import type { Pet } from "../data/pet";
import type { PetScreen } from "../data/screens";
import { EVOLUTION_PAGE, STATUS_PAGES } from "../data/status-pages";
import { advanceQuestEncounterScene, cancelQuestEncounterScene } from "../events/scenes/encounter-scene";
import {
  adjustEventNumber,
  cancelEventChoice,
  cancelEventNumber,
  moveEventChoice,
  selectEventChoice,
  selectEventNumber,
} from "../events/scenes/prompts";
import { wrapIndex } from "../shared/numbers";
import { moveActivitySelection, selectCurrentActivity } from "./activities/menu";
import { cancelPlayActivity, catchPlayTarget } from "./activities/play";
import { acceptDeviceEncounter, closeBattleRewards, openSelectedBattleMode } from "./battles/battle-menus";
import { finishBattleScene } from "./battles/finish";
import { closeFormSelect, cycleBattleForm, startBattleInSelectedForm } from "./battles/form-select";
import {
  confirmDefenderSelection,
  confirmInviteSelection,
  cycleOnlineSelection,
  leaveInviteList,
  leaveRankedList,
  openInviteList,
  resumePendingOnlineAction,
  runRankedPrimaryAction,
} from "./battles/online-menus";
import { feedMeat, feedProtein, hasRoomForCare } from "./care/player-care";
import { dismissCrossoverEncounter, prepareCrossoverEncounter } from "./device-lines/crossover-device";
import { dismissDailyRollPresentation, showRollPresentation } from "./device-lines/daily-roll";
import { clearPendingEncounter, prepareRandomEncounterOpponent } from "./device-lines/roll-encounters";
import { confirmEvolutionSelection, moveEvolutionSelection } from "./evolution/selection";
import { requestManualEvolution } from "./evolution/step";
import { declineFusionEvent, prepareFusionEventBattle } from "./fusion/device-events";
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
import { confirmStoredHostOption, moveAlienHostSelection, selectAlienHostOption } from "./stories/hosts";
import { TRAINING_RESULT_SECONDS } from "./training/constants";
import { recordTrainingInput } from "./training/play";
import { isTrainingStarting } from "./training/screens";
import { startSelectedTraining } from "./training/start";

/** Returns false when the press was not handled. */
type Press = (pet: Pet) => unknown;

/** The three device buttons, plus the on-screen "previous row" button of some menus. */
interface ScreenButtons {
  a?: Press;
  b?: Press;
  c?: Press;
  back?: Press;
}

const FOOD_PAGE_COUNT = 2;
const BATTLE_MODE_OPTION_COUNT = 3;
const TRAINING_OPTION_COUNT = 3;

/** Row navigation: A selects the next row, C and the back button the previous one. */
const rows = (move: (pet: Pet, step: number) => unknown): ScreenButtons => ({
  // The void discards the result of the move, so a move that returns false still counts as a
  // handled press.
  a: (pet) => void move(pet, 1),
  c: (pet) => void move(pet, -1),
  back: (pet) => void move(pet, -1),
});

/** Button handlers by screen. Without a handler, C fades to the game and the other buttons do nothing. */
const SCREEN_BUTTONS: Partial<Record<PetScreen, ScreenButtons>> = {
  // Only handled for daily-roll pets.
  GAME: { c: (pet) => showRollPresentation(pet, "daily") },
  STATUS: { ...rows((pet, step) => turnPage(pet, step, STATUS_PAGES.length)), b: leaveStatus },
  FOOD_SELECT: {
    // Written out instead of using rows, because this menu has no back button: a Back press finds
    // no handler and returns false.
    a: (pet) => turnPage(pet, 1, FOOD_PAGE_COUNT),
    b: serveSelectedFood,
    c: (pet) => turnPage(pet, -1, FOOD_PAGE_COUNT),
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
  SLEEP_MENU: { b: toggleSleepFromMenu },
  TRAINING_SELECT: {
    a: (pet) => selectTraining(pet, 1),
    b: confirmTraining,
    // Inside the difficulty submenu C goes up one level. Only in the mode list does it move the
    // cursor.
    c: (pet) => (pet.trainingDifficultyMenuOpen ? closeDifficulties(pet) : selectTraining(pet, -1)),
  },
  TRAINING_EASY: { b: (pet) => recordTrainingInput(pet, "tap"), c: leaveTraining },
  TRAINING_MEDIUM: {
    a: (pet) => recordTrainingInput(pet, "choice", "up"),
    b: (pet) => recordTrainingInput(pet, "choice", "down"),
    c: leaveTraining,
  },
  TRAINING_HARD: { b: (pet) => recordTrainingInput(pet, "press"), c: () => false },
  TRAINING_RESULTS: { b: leaveResults, c: () => false },
  BATTLE: { b: (pet) => pet.battleSubState === "RESULT" && finishBattleScene(pet), c: () => false },
  BATTLE_REWARDS: { b: closeBattleRewards, c: closeBattleRewards },
  BATTLE_SELECT: { ...rows(cycleQuestFamily), b: enterSelectedCampaign },
  QUEST_MAP_SELECT: { ...rows(cycleQuestMap), b: enterSelectedMap },
  QUEST_STAGE_SELECT: { ...rows(moveAreaSelection), b: enterSelectedArea },
  ENEMY_SELECT: { ...rows(moveEncounterSelection), b: enterSelectedEncounter, c: stepBackFromEncounter },
  ONLINE_BATTLE_SELECT: { b: openInviteList, c: backToBattleModes },
  ONLINE_DEFENDER_LIST: { ...rows(cycleOnlineSelection), b: confirmDefenderSelection, c: backToBattleModes },
  ONLINE_INVITE_LIST: { ...rows(cycleOnlineSelection), b: confirmInviteSelection, c: leaveInviteList },
  ONLINE_RANKED_LIST: { ...rows(cycleOnlineSelection), b: runRankedPrimaryAction, c: leaveRankedList },
  EVOLUTION_SELECT: { ...rows(moveEvolutionSelection), b: (pet) => confirmEvolutionSelection(pet) },
  ALIEN_HOST_SELECT: {
    ...rows(moveAlienHostSelection),
    b: (pet) => selectAlienHostOption(pet),
    c: confirmStoredHostOption,
  },
  GILOV_WUBO: {
    a: dismissDailyRollPresentation,
    b: dismissDailyRollPresentation,
    c: dismissDailyRollPresentation,
    back: dismissDailyRollPresentation,
  },
  WENDAL_FORM_SELECT: {
    ...rows(cycleBattleForm),
    // An online action that was waiting for the form choice comes first; a battle starts here only
    // if there was none to resume.
    b: (pet) => resumePendingOnlineAction(pet) || startBattleInSelectedForm(pet),
    c: closeFormSelect,
  },
  WENDAL_EVENT: {
    b: (pet) => acceptDeviceEncounter(pet, prepareFusionEventBattle),
    c: declineFusionEvent,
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

/**
 * C needs an explicit handler here. An empty set would let handleButtonC fade to the game.
 */
const NO_BUTTONS: ScreenButtons = { c: () => false };

/** While a scene prompts for a number or a choice, the prompt's handlers replace these. */
const SCENE_BUTTONS: ScreenButtons = { b: advanceQuestEncounterScene, c: cancelQuestEncounterScene };
const CHOICE_BUTTONS: ScreenButtons = {
  // Choices and numbers step back with the back button instead of C, since C cancels the prompt.
  a: (pet) => moveEventChoice(pet, 1),
  b: (pet) => selectEventChoice(pet),
  c: cancelEventChoice,
  back: (pet) => moveEventChoice(pet, -1),
};
const NUMBER_BUTTONS: ScreenButtons = {
  a: (pet) => adjustEventNumber(pet, 1),
  b: selectEventNumber,
  c: cancelEventNumber,
  back: (pet) => adjustEventNumber(pet, -1),
};

export function handleButtonA(pet: Pet): boolean {
  return press(pet, "a");
}

export function handleButtonB(pet: Pet): boolean {
  return press(pet, "b");
}

export function handleButtonC(pet: Pet): boolean {
  // Only a missing handler leads to the fade. A handler that returns false has used up the press,
  // and the pet stays on its screen.
  if (buttonsOf(pet)?.c) return press(pet, "c");
  startTransition(pet, "GAME");
  return true;
}

export function handleButtonBack(pet: Pet): boolean {
  return press(pet, "back");
}

function press(pet: Pet, button: keyof ScreenButtons): boolean {
  const action = buttonsOf(pet)?.[button];
  // Compares with false itself, since many handlers return nothing and would otherwise look
  // unhandled.
  return action !== undefined && action(pet) !== false;
}

function backToBattleModes(pet: Pet): void {
  // Switches at once, without the fade that the default C action uses.
  pet.screen = "BATTLE_MODE_SELECT";
}

function buttonsOf(pet: Pet): ScreenButtons | undefined {
  const { screen, questEncounterScene: scene } = pet;
  // Checked before the screen, so that a training's own buttons do not react until its start is
  // over.
  if (isTrainingStarting(pet)) return NO_BUTTONS;
  // Can be undefined for a screen without an entry. A, B and Back then do nothing, and C takes the
  // default fade.
  if (screen !== "QUEST_ENCOUNTER") return SCREEN_BUTTONS[screen];
  // A number prompt takes precedence if the scene also holds a choice. Without either prompt, B
  // advances the scene and C cancels it.
  if (scene?.eventNumberInput) return NUMBER_BUTTONS;
  return scene?.eventChoice ? CHOICE_BUTTONS : SCENE_BUTTONS;
}

function goHome(pet: Pet): void {
  pet.screen = "GAME";
}

function turnPage(pet: Pet, step: number, pages: number): void {
  // Wraps at both ends: with the two food pages, stepping back from page 0 gives -1, which becomes
  // page 1.
  pet.menuPage = wrapIndex(pet.menuPage + step, pages);
}

/** On the evolution page B requests an evolution, and the window stays open if that succeeds. */
function leaveStatus(pet: Pet): void {
  // The page is tested first, so B on the other pages closes the window without requesting an
  // evolution.
  const evolves = pet.menuPage === EVOLUTION_PAGE && requestManualEvolution(pet);
  if (!evolves) pet.screen = "GAME";
}

function selectBattleMode(pet: Pet, step: number): void {
  // A selection that is not set yet counts as option 0, so the first step back from it lands on
  // option 2.
  pet.battleModeSelection = wrapIndex((pet.battleModeSelection ?? 0) + step, BATTLE_MODE_OPTION_COUNT);
}

function serveSelectedFood(pet: Pet): void {
  // Page 0 is meat, and the other page is protein. A refused food leaves the menu open, where its
  // feedback can be read.
  const isFed = pet.menuPage === 0 ? feedMeat(pet) : feedProtein(pet);
  if (isFed) pet.screen = "GAME";
}

/** Moves the difficulty cursor while that submenu is open, otherwise the mode cursor. */
function selectTraining(pet: Pet, step: number): void {
  // Both cursors run over three options, so one wrap serves either field.
  const field = pet.trainingDifficultyMenuOpen ? "trainingDifficulty" : "trainingMode";
  pet[field] = wrapIndex(pet[field] + step, TRAINING_OPTION_COUNT);
}

/** The first press opens the difficulty submenu; the second starts the training. */
function confirmTraining(pet: Pet): void {
  // The flag is flipped before it is tested: closing the submenu is what starts the training,
  // which therefore begins with the submenu already shut.
  pet.trainingDifficultyMenuOpen = !pet.trainingDifficultyMenuOpen;
  if (!pet.trainingDifficultyMenuOpen) startSelectedTraining(pet);
}

function closeDifficulties(pet: Pet): void {
  pet.trainingDifficultyMenuOpen = false;
}

/** Only crossover-device pets can abandon a running training, and never a server-issued one. */
function leaveTraining(pet: Pet): boolean {
  // Returning false keeps the pet in the training and reports the press as unhandled.
  if (!isCrossoverDevicePet(pet) || pet.currentAction !== "TRAINING") return false;
  // The training goes on, but the press counts as handled because the player gets a message.
  if (pet._trainingChallenge) {
    showMenuFeedback(pet, "TRAINING ACTIVE");
    return true;
  }
  pet.zurgoTrainingPhase = 0;
  startTransition(pet, "GAME");
  return true;
}

/** A player who is still tapping when the game ends must not skip its result. */
const MIN_RESULT_SECONDS = 1;

function leaveResults(pet: Pet): boolean {
  // The timer counts down from TRAINING_RESULT_SECONDS, so the difference is the time the result
  // has been visible. If 0.4 seconds have run off the timer, B is still ignored; from 1 second on
  // it works.
  const shownSeconds = TRAINING_RESULT_SECONDS - pet.trainingResultTimer;
  // A fade that is already running must not be started again by another press.
  if (pet.transitionDirection !== 0 || shownSeconds < MIN_RESULT_SECONDS) return false;
  // Ends the result and the pet's celebration together, so that neither carries on after the
  // player has left.
  pet.trainingResultTimer = 0;
  pet.happyEmojiTimer = 0;
  pet.happyBounceTimer = 0;
  startTransition(pet, "GAME");
  return true;
}

/** Wakes a pet that is asleep or falling asleep; otherwise puts it to bed. */
function toggleSleepFromMenu(pet: Pet): void {
  // A true result from prepareForUserAction means that the pet was woken, and it must not be sent
  // back to bed by the same press. Nothing is returned, so B counts as handled even if the pet
  // refuses to sleep.
  if (hasRoomForCare(pet) && !prepareForUserAction(pet)) scheduleSleep(pet);
}
