/*
 * Chooses a scene and a colour ramp for each roster and adds the images its record refers to.
 * addHomes reads the file names from the record, pairs each with a function that draws it, and
 * runs that function when the file is still needed. homeOf supplies the choice, from the table or
 * from a generator seeded by the id, so no state has to be kept between calls. The files map is
 * the one thing changed here, and its existing entries win.
 */
import type { RosterRecord } from "../../../src/data/rosters";
import { randomFromKey } from "../../../src/shared/random";
import { encodePng, type Image } from "../../drawing/image";
import { RAMPS, type RampName } from "../../drawing/ramps";
import { addFile, type ContentFiles, type ContentPath } from "../../files";
import { drawDevice } from "../device";
import { encodePanorama } from "../frames/write";
import type { Period } from "./light";
import { drawScene, drawTrainingScene, SCENE_NAMES, type SceneName } from "./scene";

/** A roster's home scene, and the colour of its flags and device. */
type Home = readonly [SceneName, RampName];

/**
 * The keys are roster ids and must match them exactly. A mistyped key raises no error: the roster
 * just gets a random home instead. Several rosters may share a scene and differ in their ramp.
 */
const HOMES: Readonly<Record<string, Home>> = {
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
  "quaz-bvn": ["lakeside", "sky"],
  "quaz-kdt": ["underwater", "rose"],
  "quaz-gln": ["castle", "corn"],
  "quaz-fwn": ["flowerField", "leaf"],
  "quaz-vnt": ["factories", "ember"],
  "quaz-zlm": ["skyland", "violet"],
  zurgo: ["island", "pine"],
  wendal: ["town", "lagoon"],
  "gilov-xa": ["volcano", "amber"],
  "gilov-xb": ["snowfield", "sky"],
  "gilov-xc": ["forest", "ember"],
  "gilov-xd": ["ruins", "violet"],
  "gilov-xe": ["cave", "corn"],
  "gilov-xf": ["swamp", "lagoon"],
  "xckd-zov": ["volcano", "ember"],
  "xckd-kdw": ["underwater", "navy"],
  "xckd-bame-ex": ["harbour", "plum"],
  "xckd-bulu-ex": ["canyon", "sand"],
  "xckd-fote": ["bambooGrove", "lime"],
  "xckd-bani": ["lakeside", "mint"],
  "xckd-fanu": ["castle", "navy"],
  "xckd-fone": ["factories", "corn"],
  "xckd-busi": ["sweetland", "rose"],
  "xckd-fimi": ["farm", "leaf"],
  "xckd-bidu": ["swamp", "moss"],
  "xckd-fesu": ["glacier", "frost"],
  "xckd-foso": ["town", "amber"],
  "xckd-bumi": ["orchard", "bark"],
  "xckd-bamu": ["desert", "copper"],
  "xckd-fasa": ["grasslands", "sky"],
  "xckd-buno-ex": ["town", "wine"],
  "xckd-fonu-ex": ["mushroomWood", "violet"],
  "xckd-fito-ex": ["moor", "corn"],
  "xckd-fisi": ["canyon", "steel"],
  "xckd-bomu": ["farm", "amber"],
  "xckd-fodu": ["fairground", "plum"],
  "xckd-badi-ex": ["cave", "corn"],
  "xckd-boni-ex": ["starfield", "lilac"],
  "xckd-belu-ex": ["savanna", "corn"],
  "xckd-fudi-ex": ["town", "sky"],
  "xckd-basu-ex": ["factories", "ember"],
  "xckd-feni-ex": ["ruins", "moss"],
  "xckd-grv": ["cave", "bark"],
  "xckd-fvr": ["snowfield", "navy"],
  "xckd-bele": ["beach", "coral"],
  "xckd-foli": ["desert", "leaf"],
  "xckd-buno-gp": ["mountains", "snow"],
  "xckd-buto-gp": ["harbour", "sky"],
  "xckd-fito-gp": ["savanna", "amber"],
  "xckd-filu-gp": ["skyland", "ember"],
  "xczf-bumi": ["mushroomWood", "pine"],
  "xczf-25th": ["sweetland", "rose"],
  "xczf-fadu": ["orchard", "lilac"],
  "xczf-bamu": ["canyon", "copper"],
  "xczf-fasa": ["skyland", "frost"],
  "xczf-beto": ["beach", "lagoon"],
  "xczf-fita": ["glacier", "mint"],
  "xczf-fedi": ["factories", "lime"],
  "xczf-buta": ["moor", "coal"],
  "xczf-bosu": ["swamp", "lagoon"],
  "xczf-fodu": ["fairground", "plum"],
  "xczf-binu": ["flowerField", "corn"],
  "xczf-bome": ["cave", "amber"],
  "xczf-bitu": ["bambooGrove", "violet"],
  "xczf-firu": ["volcano", "wine"],
  vaddorin: ["grotto", "lagoon"],
  tarsel: ["ruins", "amber"],
  "alien-crossover": ["starfield", "coal"],
};

/** A roster that is not in HOMES gets a random home, seeded by its id. */
function homeOf(roster: string): Home {
  const known = HOMES[roster];
  if (known) return known;
  // A new generator for every call means drawHome and addHomes get the same home for an id,
  // however often they ask. The scene is picked before the ramp, and the length and order of both
  // lists affect the result, so adding a scene or a ramp can change the homes of unlisted rosters.
  const random = randomFromKey("home", roster);
  // With 20 items and a random value of 0.37, the index is 7. The fallback covers an index that
  // finds nothing, as in an empty list.
  const pick = <Item>(items: readonly Item[], fallback: Item) =>
    items[Math.floor(random() * items.length)] ?? fallback;
  return [pick(SCENE_NAMES, "grasslands"), pick(Object.keys(RAMPS) as RampName[], "ember")];
}

/**
 * The ramp plays no part here. The scene depends on the roster alone, so its day, dusk and night
 * images show the same kind of place.
 */
export function drawHome(roster: string, period: Period): Image {
  return drawScene(homeOf(roster)[0], period, roster);
}

/** Draws the backgrounds, device frames and backdrops that rosters reference, skipping files that already exist. */
export function addHomes(files: ContentFiles, rosters: readonly RosterRecord[]): void {
  for (const { id, assetsPath, banner, questsData, settings } of rosters) {
    // Settings, backgrounds and frame may each be absent; their file names then come out undefined
    // and the loop below passes over them.
    const { day, dusk, night, training } = settings?.backgrounds ?? {};
    const [scene, ramp] = homeOf(id);
    const { asset: device, background: backdrop = "" } = settings?.frame ?? {};
    // The order matters when two fields name the same file, because the first one drawn stays. A
    // banner that shares its name with the day background therefore gets the day drawing, not the
    // dusk one. Quest backgrounds use the day drawing too.
    const images: readonly (readonly [string | undefined, () => Buffer])[] = [
      [day, () => encodePng(drawHome(id, "day"))],
      [dusk, () => encodePng(drawHome(id, "dusk"))],
      [night, () => encodePng(drawHome(id, "night"))],
      [training, () => encodePng(drawTrainingScene(scene, id, ramp))],
      [banner, () => encodePng(drawHome(id, "dusk"))],
      ...(questsData ?? []).map(
        ({ background }) => [background, () => encodePng(drawHome(id, "day"))] as const,
      ),
      [
        device,
        () =>
          encodePng(
            drawDevice({ form: "disc", shell: RAMPS[ramp], plate: RAMPS.cream, buttons: RAMPS.rose }),
          ),
      ],
      [backdrop, () => encodePanorama(backdrop, scene, "day")],
    ];
    for (const [file, draw] of images) {
      // A name that starts with "rosters/" already contains a roster folder, so it is not a file
      // under this roster's assetsPath.
      const isBorrowed = file?.startsWith("rosters/");
      if (!file || isBorrowed) continue;
      const path: ContentPath = `public/${assetsPath}${file}`;
      // Drawing happens only after this check, so an existing file costs no work and keeps its
      // content.
      if (!files.has(path)) addFile(files, path, draw());
    }
  }
}
