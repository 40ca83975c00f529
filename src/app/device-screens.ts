import type { DeviceContent } from "../render/frame";

/** What the device can show; each screen is one file. */
export const deviceContent: DeviceContent = {
  screens: {},
  popups: [],
};
