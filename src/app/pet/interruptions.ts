import type { VPet } from "../../core/vpet";
import type { PetScreen } from "../../data/screens";
import { MENU_SCREENS } from "../../render/screen-sets";

/** These slide in like menus, but the pet is waiting for the player's decision. */
const PROMPT_SCREENS: ReadonlySet<PetScreen> = new Set<PetScreen>([
  "ALIEN_HOST_SELECT",
  "WENDAL_EVENT",
  "GILOV_EVENT",
  "ZURGO_EVENT",
  "GILOV_WUBO",
]);

/** Whether the page may switch the pet's screen without abandoning a scene, a game, a battle or an animation. */
export function canLeaveScreen({ screen, isEvolving, isRebirthing }: VPet): boolean {
  if (isEvolving || isRebirthing) return false;
  return screen === "GAME" || (MENU_SCREENS.has(screen) && !PROMPT_SCREENS.has(screen));
}
