/*
 * Assigns each roster its scenery and lists the backgrounds to draw for it. Every entry of `HOMES`
 * yields four paths: day, dusk, night and the practice ground. The grotto's pictures are added one
 * by one, since their file names follow another pattern. Nothing is drawn until an entry's
 * function is called.
 */
import type { RampName } from "../../drawing/ramps";
import type { PictureTable } from "../table";
import { drawScene, drawTrainingScene, type SceneName } from "./scene";

/** Where the creatures of a roster live, and the colour of the flags on their practice ground. */
const HOMES: Readonly<Record<string, readonly [SceneName, RampName]>> = {
  "bazok-v1": ["grasslands", "ember"],
  "bazok-v2": ["desert", "sky"],
  "bazok-v3": ["forest", "corn"],
  "bazok-v4": ["mountains", "violet"],
  "bazok-v5": ["beach", "rose"],
  "quac-bvn": ["lakeside", "leaf"],
  "quac-kdt": ["underwater", "amber"],
  "quac-gln": ["castle", "violet"],
  "quac-fwn": ["flowerField", "rose"],
  "quac-vnt": ["factories", "corn"],
  "quac-zlm": ["skyland", "sky"],
  "quac-qmr": ["canyon", "lagoon"],
  "quac-wrd": ["island", "ember"],
};

/**
 * Keys are used as file paths just as they are spelt, so tidying "TrainningBG" or the space in a
 * name would rename the file. An entry written out below would replace a generated one with the
 * same path.
 */
export const ROSTER_SCENES: PictureTable = {
  ...Object.fromEntries(
    Object.entries(HOMES).flatMap(([roster, [scene, flags]]) => [
      [`rosters/${roster}/background.png`, () => drawScene(scene, "day", roster)],
      [`rosters/${roster}/background-dusk.png`, () => drawScene(scene, "dusk", roster)],
      [`rosters/${roster}/background-night.png`, () => drawScene(scene, "night", roster)],
      [`rosters/${roster}/TrainningBG.png`, () => drawTrainingScene(scene, roster, flags)],
    ]),
  ),
  "rosters/original/vaddorin/BG1.png": () => drawScene("grotto", "day", "vaddorin"),
  "rosters/original/vaddorin/BG1noite.png": () => drawScene("grotto", "night", "vaddorin"),
  "rosters/original/vaddorin/TrainningBG.png": () => drawTrainingScene("grotto", "vaddorin", "leaf"),
  "rosters/original/vaddorin/Zer1 Banner.png": () => drawScene("grotto", "dusk", "vaddorin"),
};
