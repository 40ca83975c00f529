import { openActivities } from "../../core/activities/menu";
import type { VPet } from "../../core/vpet";
import type { PetScreen } from "../../data/screens";
import { MENU_ICON_NAMES, type MenuIconName } from "../../render/widgets/care-bar";
import { wrapIndex } from "../../shared/numbers";

export interface CareMenuDeps {
  openStorage(): unknown;
  openSettings(): unknown;
  saveGame(): unknown;
}

/** Returns whether the icon stays selected, so that the next press reopens its menu. */
type IconAction = (pet: VPet, deps: CareMenuDeps) => boolean;

const opens =
  (screen: PetScreen): IconAction =>
  (pet) => {
    pet.screen = screen;
    pet.menuPage = 0;
    return true;
  };

const does =
  (action: (pet: VPet, deps: CareMenuDeps) => unknown): IconAction =>
  (pet, deps) => {
    action(pet, deps);
    return false;
  };

const ICON_ACTIONS: Record<MenuIconName, IconAction> = {
  status: opens("STATUS"),
  food: opens("FOOD_SELECT"),
  training: does(openActivities),
  battle: does((pet) => pet.openBattleMenu()),
  settings: does((_, { openSettings }) => openSettings()),
  clean: does((pet) => pet.clean()),
  sleep: opens("SLEEP_MENU"),
  heal: does((pet) => pet.heal()),
  storage: does((_, { openStorage }) => openStorage()),
  call: answerCall,
};

/** Runs the action of a care bar icon. Returns whether the icon stays selected. */
export function pressCareMenuIcon(pet: VPet, index: number, deps: CareMenuDeps): boolean {
  const name = MENU_ICON_NAMES[index];
  return name !== undefined && ICON_ACTIONS[name](pet, deps);
}

export function nextMenuIndex(index: number): number {
  return wrapIndex(index + 1, MENU_ICON_NAMES.length);
}

/** Opens the menu for the pet's most urgent need, or ends the call if it has none. */
function answerCall(pet: VPet, deps: CareMenuDeps): boolean {
  if (!pet.isCalling) {
    pet.playAction("ANGRY");
    return false;
  }
  if (pet.hunger <= 0) return ICON_ACTIONS.food(pet, deps);
  // Stage 1 pets cannot train yet, so they get the activity menu.
  if (pet.strength <= 0) return does(pet.stage === 1 ? openActivities : () => pet.train())(pet, deps);
  if (pet.isSleeping && pet.lightsOn) return ICON_ACTIONS.sleep(pet, deps);
  Object.assign(pet, {
    isCalling: false,
    _callTimer: 0,
    _callReasons: {},
    _callTimers: {},
    _callCooldowns: {},
  });
  pet._needsSave = true;
  deps.saveGame();
  return false;
}
