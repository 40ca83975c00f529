import type { DeviceContent } from "../render/frame";
import { foodMenu } from "../render/screens/food-menu";
import { petScene } from "../render/screens/pet-scene";
import { sleepMenu } from "../render/screens/sleep-menu";

/** What the device can show; each screen is one file. */
export const deviceContent: DeviceContent = {
  screens: {
    GAME: petScene,
    FOOD_SELECT: foodMenu,
    SLEEP_MENU: sleepMenu,
  },
  popups: [],
};
