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

/** True for the training games and their result screen. */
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

/** The ladder appears without sliding. */
export function menuSlidesFromBottom(screen: PetScreen): boolean {
  return screen !== "ONLINE_RANKED_LIST";
}

/** A closed menu stays active while it slides out. One that does not slide is dropped at once. */
export function keepsActiveMenuScreen(screen: PetScreen, activeMenu: PetScreen | null): boolean {
  return activeMenu !== null && (MENU_SCREENS.has(screen) || menuSlidesFromBottom(activeMenu));
}
