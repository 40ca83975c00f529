import { placed } from "../../drawing/arrange";
import { drawLetters, outlined } from "../../drawing/letters";
import { fillRect, type Picture, pixelAt } from "../../drawing/picture";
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

function homePictures(folder: string, draw: Readonly<Record<string, () => Picture>>): PictureTable {
  return Object.fromEntries(
    Object.entries(draw).map(([file, picture]) => [`rosters/${folder}/${file}`, picture]),
  );
}

const EGG = `
  .......lll.......
  ......lhhlm......
  .....lhhllmm.....
  ....lhhllllmm....
  ....lhll33lmm....
  ...llll3333mmm...
  ...lll333332mm...
  ..llll333322mmm..
  ..lllll3322mmmd..
  ..33llllmmmm22d..
  ..333llmmmm222d..
  ..332lmm33m222d..
  ..322mm3332mmdd..
  ..mmmmm3322mmdd..
  ...mmmmm22mmdd...
  ....mmmmmmddd....
  .....mmmdddd.....`;

/** Stands for a roster that has no picture of its own: an egg in the grass. */
function drawDefaultBanner(): Picture {
  const scene = drawScene("grasslands", "day", "banner");
  const egg = outlined(placed(drawLetters(EGG, "cream", "cream", "lagoon"), 19, 19, 1, 1));
  for (let y = 0; y < egg.height; y++) {
    for (let x = 0; x < egg.width; x++) {
      const value = pixelAt(egg, x, y);
      if (value !== 0) fillRect(scene, 29 + x * 2, 30 + y * 2, 2, 2, value);
    }
  }
  return scene;
}

export const ROSTER_SCENES: PictureTable = Object.assign(
  { "DefaultBanner.png": drawDefaultBanner },
  ...Object.entries(HOMES).map(([roster, [scene, flags]]) =>
    homePictures(roster, {
      "background.png": () => drawScene(scene, "day", roster),
      "background-dusk.png": () => drawScene(scene, "dusk", roster),
      "background-night.png": () => drawScene(scene, "night", roster),
      "TrainningBG.png": () => drawTrainingScene(scene, roster, flags),
    }),
  ),
  homePictures("original/vaddorin", {
    "BG1.png": () => drawScene("grotto", "day", "vaddorin"),
    "BG1noite.png": () => drawScene("grotto", "night", "vaddorin"),
    "TrainningBG.png": () => drawTrainingScene("grotto", "vaddorin", "leaf"),
  }),
);
