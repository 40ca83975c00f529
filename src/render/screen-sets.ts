import { isTrainingGame } from "../core/training/screens";
import type { PetScreen } from "../data/screens";

/** Menus slide in over the pet scene. */
export const MENU_SCREENS: ReadonlySet<PetScreen> = new Set<PetScreen>([
  "STATUS",
  "FOOD_SELECT",
  "ACTIVITY_SELECT",
  "TRAINING_SELECT",
  "SLEEP_MENU",
  "BATTLE_MODE_SELECT",
  "ONLINE_BATTLE_SELECT",
  "ONLINE_INVITE_LIST",
  "ONLINE_DEFENDER_LIST",
  "ONLINE_RANKED_LIST",
  "BATTLE_SELECT",
  "QUEST_MAP_SELECT",
  "QUEST_STAGE_SELECT",
  "ENEMY_SELECT",
  "ALIEN_HOST_SELECT",
  "WENDAL_FORM_SELECT",
  "WENDAL_EVENT",
  "GILOV_EVENT",
  "ZURGO_EVENT",
  "GILOV_WUBO",
]);

/** A training game, and how it ended. */
export function isTrainingScene(screen: PetScreen): boolean {
  return isTrainingGame(screen) || screen === "TRAINING_RESULTS";
}

const ICON_BAR_HIDDEN_SCREENS: ReadonlySet<PetScreen> = new Set<PetScreen>([
  "PLAY",
  "BATTLE",
  "BATTLE_INTRO",
  "BATTLE_REWARDS",
  "QUEST_ENCOUNTER",
  "EVOLUTION_SELECT",
  "ALIEN_HOST_SELECT",
  "GILOV_WUBO",
]);

export function screenShowsIconBar(screen: PetScreen): boolean {
  return !isTrainingScene(screen) && !ICON_BAR_HIDDEN_SCREENS.has(screen);
}

/** The ladder appears in its place. */
export function menuSlidesFromBottom(screen: PetScreen): boolean {
  return screen !== "ONLINE_RANKED_LIST";
}

/** A menu that was left slides out over the next screen; one that never moved is gone at once. */
export function keepsActiveMenuScreen(screen: PetScreen, activeMenu: PetScreen | null): boolean {
  return activeMenu !== null && (MENU_SCREENS.has(screen) || menuSlidesFromBottom(activeMenu));
}
