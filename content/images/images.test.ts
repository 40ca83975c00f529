/*
 * Draws the image tables and checks the results pixel by pixel: sizes, alpha, filled balloon rows
 * and the hole for the device's screen. The size and alpha tests share one map from path to image,
 * while the balloon and device tests draw their own copies.
 */
import { describe, expect, it } from "vitest";
import { type Image, pixelAt } from "../drawing/image";
import { drawBalloons } from "./balloons";
import { DEVICE_IMAGES } from "./device";
import { TABLES } from "./write";

/**
 * Runs each draw function while the module loads, so one that throws stops the file before its
 * first test.
 */
const images = new Map<string, Image>(
  TABLES.flatMap((table) => Object.entries(table).map(([path, draw]) => [path, draw()])),
);

describe("the generated images", () => {
  it.each([
    ["common/16/Balloon.png", 64, 336],
    ["common/16/Poop.png", 16, 8],
    ["common/16/Emojis/Happy.png", 12, 12],
    ["common/16/Wave.png", 8, 32],
    ["common/16/Grave.png", 16, 16],
    ["common/16/Hit.png", 48, 16],
    ["Punchbag.png", 40, 20],
    ["common/16/icon_status_dark.png", 16, 16],
    ["common/Podium.png", 88, 30],
    ["common/RankedBg1.png", 96, 79],
    ["common/RankedBg2.png", 96, 32],
    ["common/RankedFrame.png", 96, 96],
    ["common/RankedYou.png", 16, 12],
    ["common/tab_vitals.png", 16, 16],
    ["common/general/Lock_icon.png", 16, 16],
    ["common/12/PlayResultStar.png", 12, 12],
    ["common/Items/Care Mistake Reseter.png", 16, 16],
    ["common/GILOV/WUBO/Wubo-marker.png", 18, 18],
    ["tamer/skins/Suit/Yestle.png", 32, 64],
    ["Skills/117.png", 8, 8],
    ["Skills/xelcord/atk_s_38.png", 8, 8],
  ])("draws %s at the size that the renderer expects", (path, width, height) => {
    // A missing path yields two undefined values and fails as a wrong size.
    expect([images.get(path)?.width, images.get(path)?.height]).toEqual([width, height]);
  });

  it("has no half-transparent pixel", () => {
    // The remainder by 256 is the alpha byte: 0x33669980 leaves 128 and is reported.
    const translucent = [...images].filter(([, { pixels }]) =>
      pixels.some((value) => value % 256 !== 0 && value % 256 !== 255),
    );
    expect(translucent.map(([path]) => path)).toEqual([]);
  });

  it("draws every emotion that is in use", () => {
    const sheet = drawBalloons();
    const unused = [17, 19];
    for (let emotion = 0; emotion < 21; emotion++) {
      // Each emotion owns 16 full rows, so emotion 3 covers rows 48 to 63.
      const ink = sheet.pixels.subarray(emotion * 16 * sheet.width, (emotion + 1) * 16 * sheet.width);
      expect(
        ink.some((value) => value !== 0),
        `emotion ${emotion}`,
      ).toBe(!unused.includes(emotion));
    }
  });
});

describe("the device", () => {
  it("is transparent exactly where the screen is", () => {
    const device = DEVICE_IMAGES["common/Frame/frame.png"]?.();
    if (!device) throw new Error("The device image is missing");
    // Looks 8 pixels past the screen on each side, so a hole that is too large fails as well.
    for (let y = 24; y < 136; y++) {
      for (let x = 24; x < 136; x++) {
        const isScreen = x >= 32 && x < 128 && y >= 32 && y < 128;
        if ((pixelAt(device, x, y) === 0) !== isScreen) throw new Error(`Pixel ${x}, ${y} is wrong`);
      }
    }
  });
});
