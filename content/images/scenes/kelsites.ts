import { padded } from "../../drawing/arrange";
import type { Image } from "../../drawing/image";
import { outlined } from "../../drawing/letters";
import type { RampName } from "../../drawing/ramps";
import type { ImageTable } from "../table";
import { plant, prop } from "./brushes";
import type { Period } from "./light";
import { drawScene, type SceneName } from "./scene";

const SHARD = `
  .h..
  hlm.
  hlmd
  llmd`;

const CLUSTER = `
  ...h....
  ..hlm...
  ..hlm..h
  h.hlmdhl
  hmhlmdlm
  lmllmdld
  lmllmdmd`;

const SPIRE = `
  .....h.....
  ....hlm....
  ....hlm....
  ...hhlmd...
  ...hllmd...
  ...hllmd..h
  h..hllmd.hl
  hl.hllmd.hm
  hlmhllmdhlm
  hlmlllmdlmd
  llmlllmdlmd
  llmllmmdlmd
  .lmllmmdmd.`;

/** Crystals as [shape, x, bottom], from the first to grow to the last. They leave the middle to the pet. */
const CRYSTALS: readonly (readonly [string, number, number])[] = [
  [CLUSTER, 9, 64],
  [SHARD, 84, 70],
  [SHARD, 20, 91],
  [CLUSTER, 88, 93],
  [SPIRE, 76, 62],
  [SHARD, 4, 78],
  [SPIRE, 7, 95],
  [CLUSTER, 27, 61],
  [SPIRE, 91, 65],
  [SHARD, 70, 94],
  [SPIRE, 17, 62],
  [CLUSTER, 63, 60],
];

/** From cell level 1: the land grows wilder, and its crystals take the colours of the meter. */
const LEVELS: readonly (readonly [scene: SceneName, crystals: number, colours: readonly RampName[]])[] = [
  ["beach", 4, ["sky"]],
  ["town", 7, ["corn"]],
  ["ruins", 10, ["ember"]],
  ["volcano", 12, ["ember", "corn", "sky"]],
];
const PERIODS: readonly Period[] = ["day", "dusk", "night"];

/** The crystals go on after the scene is lit, so they glow at night. */
function drawLevel([scene, count, colours]: (typeof LEVELS)[number], period: Period): Image {
  const image = drawScene(scene, period, "kelsites");
  for (const [index, [shape, x, bottom]] of CRYSTALS.slice(0, count).entries()) {
    const crystal = prop(shape, [colours[index % colours.length] ?? "sky"]);
    plant(image, outlined(padded(crystal)), x, bottom);
  }
  return image;
}

/** The homes of the giants' roster, one per cell level and time of day. */
export const KELSITE_IMAGES: ImageTable = Object.fromEntries(
  LEVELS.flatMap((level, index) =>
    PERIODS.map((period) => [
      `rosters/zurgo/kelsite-${index + 1}-${period}.png`,
      () => drawLevel(level, period),
    ]),
  ),
);
