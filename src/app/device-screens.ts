import type { DeviceContent } from "../render/frame";
import { petScene } from "../render/screens/pet-scene";

/** What the device can show; each screen is one file. */
export const deviceContent: DeviceContent = {
  screens: {
    GAME: petScene,
  },
  popups: [],
};
