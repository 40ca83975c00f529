import type { PetScreen } from "../../data/screens";
import { isTrainingGame } from "../training/screens";

/** Menus in which a press only moves about; a meal given closes the food menu and counts. */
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

/** Screens in which a press is part of the play until it leaves them. */
const PLAYED: ReadonlySet<PetScreen> = new Set<PetScreen>(["PLAY", "QUEST_ENCOUNTER", "BATTLE_REWARDS"]);

/** Whether the creature is saved after a press, by the screens before and after it. */
export function shouldSaveAfterInput(press: {
  beforeScreen: PetScreen;
  afterScreen: PetScreen;
  handled: boolean;
}): boolean {
  const { beforeScreen, afterScreen, handled } = press;
  if (!handled || beforeScreen === "BATTLE" || beforeScreen === "TRAINING_RESULTS") return false;
  if (MENUS.has(beforeScreen)) return beforeScreen === "FOOD_SELECT" && afterScreen === "GAME";
  return beforeScreen !== afterScreen || !(PLAYED.has(beforeScreen) || isTrainingGame(beforeScreen));
}
