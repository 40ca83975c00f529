/*
 * Checks the two style builders as plain data, without a DOM: which colours a roster gets from its
 * id or family, and how a covering image differs from tiles.
 */
import { expect, test } from "vitest";
import { rosterFrameConfig } from "../../render/device-frame";
import { currentBackdropStyle, rosterAccentTheme } from "./page-theme";

// In order: no roster, an id with its own colours, a family found through the device type, one
// found through the family text, and an id that matches nothing. The bazok-v2 row shows that the
// id decides the colours while the family name stays bazok.
test.each([
  [null, "neutral", "#7ce0bd", "#f1c96b"],
  [{ id: "bazok-v2", deviceType: "Bazok" }, "bazok", "#7ca0ff", "#f1c96b"],
  [{ id: "mine", deviceType: "QuaC" }, "quac", "#7ce0bd", "#7ca0ff"],
  [{ id: "mine", family: "Old Ombrix" }, "bazok", "#f1c96b", "#f68f72"],
  [{ id: "made-by-a-player" }, "neutral", "#7ce0bd", "#f1c96b"],
])("the colours of %j are %s", (roster, family, accent, accent2) => {
  const { variables, dataset } = rosterAccentTheme(roster);
  expect(dataset).toEqual({ activeRosterId: roster?.id ?? "", activeRosterFamily: family });
  expect(variables).toMatchObject({
    "--active-roster-accent": accent,
    "--active-roster-accent-2": accent2,
    "--accent-color": accent,
  });
});

test("an image covers the page, and tiles follow the camera", () => {
  expect(
    currentBackdropStyle({ backgroundFit: "cover", backgroundMotion: "drift" }, "/sky.jpg?v=1"),
  ).toMatchObject({
    variables: {
      "--body-bg-image": 'url("/sky.jpg?v=1")',
      "--body-bg-size": "cover",
      "--body-bg-repeat": "no-repeat",
      "--body-bg-position-x": "50%",
    },
    dataset: { frameBackgroundFit: "cover", frameBackgroundMotion: "drift" },
  });
  // The default frame config has to come out as tiles that move with the camera.
  const { variables, dataset } = currentBackdropStyle(rosterFrameConfig(), "/brick.png");
  expect(variables["--body-bg-repeat"]).toBe("repeat");
  expect(variables["--body-bg-position-y"]).toContain("--ombricase-camera-bg-pan-y");
  expect(dataset).toEqual({ frameBackgroundFit: "tile", frameBackgroundMotion: "camera" });
});
