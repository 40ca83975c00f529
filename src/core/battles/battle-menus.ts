/*
 * Leads the player from the battle button through the mode menu to the quest list, and handles
 * device encounters and the reward screen. Navigation is state on the pet: functions set its
 * screen and selection fields. Entering the quest list first gives pending events a chance to take
 * over the screen.
 */
import { isFusionDevicePet } from "../../data/device-lines";
import type { Pet } from "../../data/pet";
import { FIRST_BATTLE_STAGE } from "../../data/pet-fields";
import { trimmedKey } from "../../shared/names";
import { hasActivityEnergy } from "../care/activity-energy";
import { ALIEN_CROSSOVER_ROSTER } from "../device-lines/alien-lineage";
import { emitEncounterReady, presentQuestRoll } from "../device-lines/daily-roll";
import { announceFusionEvent } from "../fusion/device-events";
import { updateGameEventRuntime } from "../game-events/event-engine";
import { emitGameEvent } from "../game-events/game-events";
import { playAction } from "../presentation/actions";
import { showMenuFeedback } from "../presentation/screens";
import { prepareForUserAction } from "../sleep/sleep-actions";
import { openInviteList, openRankedList } from "./online-menus";
import { refreshBattlePreview } from "./opponent-preview";

/** In menu order. */
const BATTLE_MODES: readonly ((pet: Pet) => unknown)[] = [
  openInviteList,
  openRankedList,
  openQuestBattleMenu,
];

/** Pets of the crossover roster can battle at any stage. */
function canOpenBattleMenus(pet: Pet): boolean {
  return pet.stage >= FIRST_BATTLE_STAGE || trimmedKey(pet.rosterId) === ALIEN_CROSSOVER_ROSTER;
}

export function openBattleMenu(pet: Pet): boolean {
  // The order matters: isOldEnough shows its refusal itself, and a dead pet should get none.
  if (pet.isDead || !isOldEnough(pet)) return false;
  prepareForUserAction(pet);
  pet.screen = "BATTLE_MODE_SELECT";
  pet.menuPage = 0;
  pet.battleModeSelection = 0;
  return true;
}

export function openSelectedBattleMode(pet: Pet): void {
  // An unset selection counts as the first mode, and one outside the list does nothing.
  BATTLE_MODES[pet.battleModeSelection ?? 0]?.(pet);
}

/** Opens the quest list, unless a pending device encounter or the day's quest roll must be shown first. */
function openQuestBattleMenu(pet: Pet): boolean {
  if (!isOldEnough(pet)) return false;
  // Remembered so that the loop can tell whether an event has opened a screen of its own.
  const { screen } = pet;
  // The signals go out one at a time, and the event engine runs after each. The first one that
  // changes the screen ends the loop; otherwise a later signal or the quest list would cover what
  // it shows.
  for (const signal of [emitEncounterReady, signalMenuOpened, announceFusionEvent]) {
    signal(pet);
    updateGameEventRuntime(pet);
    if (pet.screen !== screen) return true;
  }
  // Comes after the events, so a roll waits for another visit when an event has taken the screen.
  if (presentQuestRoll(pet)) return true;
  prepareForUserAction(pet);
  pet.screen = "BATTLE_SELECT";
  pet.menuPage = 0;
  refreshBattlePreview(pet);
  return true;
}

function signalMenuOpened(pet: Pet): void {
  // Pets of other devices send nothing, but the loop still runs the event engine for them.
  if (isFusionDevicePet(pet)) emitGameEvent(pet, "device.menu.opened", { device: "wendal" });
}

/** Accepts the encounter that a device prompt offers; `prepare` sets up its opponent. */
export function acceptDeviceEncounter(pet: Pet, prepare: (pet: Pet) => boolean): void {
  // An encounter that is already paid for skips the energy check. If the preparation fails, no
  // battle starts.
  if (!pet._paidEventBattleSeed && !hasActivityEnergy(pet)) showMenuFeedback(pet, "NO_ENERGY");
  else if (prepare(pet)) pet.startDeviceEventBattle();
}

export function closeBattleRewards(pet: Pet): void {
  // Read before the next line clears the reward screen that holds it.
  pet.screen = pet.battleRewardScreen?.returnScreen ?? "ENEMY_SELECT";
  pet.battleRewardScreen = null;
  pet._needsSave = true;
  refreshBattlePreview(pet);
}

/**
 * More than a test: a refusal shows a message and plays an angry animation, so call it only in
 * answer to the player.
 */
function isOldEnough(pet: Pet): boolean {
  if (canOpenBattleMenus(pet)) return true;
  showMenuFeedback(pet, "STAGE III");
  playAction(pet, "ANGRY");
  return false;
}
