import type { PetScreen } from "../../data/screens";
import { isTrainingGame } from "../training/screens";

/** Input in these menus only navigates. The exception is feeding, which closes the food menu. */
const MENUS: ReadonlySet<PetScreen> = new Set<PetScreen>([
  "STATUS",
  "FOOD_SELECT",
  "TRAINING_SELECT",
  "ACTIVITY_SELECT",
  "BATTLE_MODE_SELECT",
  "ONLINE_BATTLE_SELECT",
  "ONLINE_INVITE_LIST",
  "ONLINE_DEFENDER_LIST",
  "ONLINE_RANKED_LIST",
  "BATTLE_SELECT",
  "QUEST_MAP_SELECT",
  "QUEST_STAGE_SELECT",
  "ENEMY_SELECT",
]);

/** Input on these screens triggers a save only when it leaves the screen. */
const INTERACTIVE_SCREENS: ReadonlySet<PetScreen> = new Set<PetScreen>([
  "PLAY",
  "QUEST_ENCOUNTER",
  "BATTLE_REWARDS",
]);

/** Whether to save after a button press, given the screens before and after it. */
export function shouldSaveAfterInput(press: {
  beforeScreen: PetScreen;
  afterScreen: PetScreen;
  handled: boolean;
}): boolean {
  const { beforeScreen, afterScreen, handled } = press;
  if (!handled || beforeScreen === "BATTLE" || beforeScreen === "TRAINING_RESULTS") return false;
  if (MENUS.has(beforeScreen)) return beforeScreen === "FOOD_SELECT" && afterScreen === "GAME";
  return (
    beforeScreen !== afterScreen || !(INTERACTIVE_SCREENS.has(beforeScreen) || isTrainingGame(beforeScreen))
  );
}
