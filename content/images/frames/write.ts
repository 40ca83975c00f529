/*
 * Turns the tables of device frames and page backdrops into encoded image files. A ramp may first
 * be darkened or lightened, then a look joins it to a shell line, an ornament and patterns, and
 * `drawFrame` paints the result. Backdrops go through `encodePanorama`, which lets the target path
 * choose between JPEG and PNG. `writeFrames` walks the tables one after another and hands each
 * buffer to `addFile` in the caller's collection.
 */
import { enlarge } from "../../drawing/arrange";
import { encodePng } from "../../drawing/image";
import { encodeJpeg } from "../../drawing/jpeg";
import { RAMPS, type Ramp } from "../../drawing/ramps";
import { mix } from "../../drawing/tint";
import { addFile, type ContentFiles } from "../../files";
import { PANORAMA } from "../scenes/brushes";
import type { Period } from "../scenes/light";
import { drawScene, type SceneName } from "../scenes/scene";
import { drawFrame, type FrameLook } from "./shells";

const { amber, bark, coal, copper, coral, corn, cream, ember, frost, lagoon, leaf, lilac, lime } = RAMPS;
const { mint, navy, pine, rose, sand, sky, snow, steel, violet, wine } = RAMPS;

/** The same material a shade darker. */
function deep({ outline, dark, mid, light, highlight }: Ramp): Ramp {
  // Each tone is blended with its darker neighbour. The outline has none and stays as it is, so a
  // deepened material keeps the same contour as the plain one.
  return {
    outline,
    dark: mix(outline, dark, 0.7),
    mid: mix(dark, mid, 0.4),
    light: mix(mid, light, 0.3),
    highlight: mix(light, highlight, 0.3),
  };
}

/** The same material a shade lighter. */
function pale({ outline, mid, light, highlight }: Ramp): Ramp {
  // The old `dark` is dropped and `mid` takes its place, which moves the whole scale up one step.
  // Outline and highlight stay, so the contrast at both ends survives.
  return { outline, dark: mid, mid: mix(mid, light, 0.8), light: mix(light, highlight, 0.7), highlight };
}

/**
 * Takes the line first and the materials second, so a table row names its line once and then lists
 * only what differs. Ornament and pattern names are typed from `FrameLook`, so a misspelt one
 * fails to compile.
 */
const lookOf =
  (line: FrameLook["line"]) =>
  (
    shell: Ramp,
    plate: Ramp,
    buttons: Ramp,
    ornament: FrameLook["ornament"],
    patterns: FrameLook["patterns"],
  ): FrameLook => ({ line, shell, plate, buttons, ornament, patterns });
const [bazok, quavel, xelcord] = [lookOf("bazok"), lookOf("quavel"), lookOf("xelcord")];

/** Collectible device frames: folder, backdrop scene and look. */
const FRAMES: readonly (readonly [string, SceneName, FrameLook])[] = [
  ["Version 1 - Red", "grasslands", bazok(ember, cream, corn, "horns", { flames: amber, embers: corn })],
  ["Version 1 - Grey", "grasslands", bazok(steel, pale(coal), ember, "aerials", { rivets: deep(steel) })],
  ["Version 2 - White", "desert", bazok(snow, sky, ember, "foxEars", { dunes: sand })],
  ["Version 2 - Black", "desert", bazok(deep(coal), steel, corn, "catEars", { stars: corn })],
  ["Version 3 - Purple", "forest", bazok(violet, corn, leaf, "toadstools", { spots: lilac })],
  ["Version 3 - Orange", "forest", bazok(amber, cream, bark, "roundEars", { tiger: deep(coal) })],
  ["Version 4 - Crimson", "mountains", bazok(deep(wine), steel, amber, "crystals", { cracks: amber })],
  ["Version 4 - White", "mountains", bazok(snow, lilac, rose, "ramHorns", { snowflakes: sky })],
  ["Version 5 - Green", "beach", bazok(leaf, sand, corn, "palms", { turtle: pine })],
  ["Version 5 - Glow", "beach", bazok(mint, lagoon, lime, "lures", { bubbles: snow })],
  ["Quavel - Bolvane - Blue", "lakeside", quavel(sky, cream, leaf, "frogEyes", { ripples: frost })],
  ["Quavel - Bolvane - Black", "lakeside", quavel(deep(coal), sky, frost, "wolfEars", { claws: frost })],
  ["Quavel - Kordeth - Blue Orange", "underwater", quavel(navy, snow, amber, "fins", { bands: amber })],
  [
    "Quavel - Kordeth - Blue White",
    "underwater",
    quavel(deep(sky), snow, coral, "corals", { scales: frost }),
  ],
  ["Quavel - Gorlun - Crimson", "castle", quavel(wine, steel, violet, "batWings", { masonry: deep(wine) })],
  ["Quavel - Gorlun - Blue", "castle", quavel(navy, corn, rose, "turrets", { harlequin: sky })],
  ["Quavel -  Faywen - Green", "flowerField", quavel(leaf, rose, corn, "flowers", { blossoms: snow })],
  [
    "Quavel -  Faywen - Bronze",
    "flowerField",
    quavel(copper, corn, leaf, "antlers", { grain: deep(copper) }),
  ],
  [
    "Quavel -  Vintor - Black",
    "factories",
    quavel(deep(coal), steel, ember, "chimneys", { circuit: lagoon }),
  ],
  ["Quavel -  Vintor - Yellow", "factories", quavel(corn, steel, ember, "gears", { hazard: deep(coal) })],
  ["Quavel -  Zalmor - Gold", "skyland", quavel(deep(corn), cream, sky, "wings", { clouds: cream })],
  ["Quavel -  Zalmor - Golden", "skyland", quavel(pale(corn), amber, ember, "crown", { rays: corn })],
  ["Quavel -  Zalmor - Silver", "skyland", quavel(pale(steel), sky, corn, "crescents", { sparkles: snow })],
  [
    "Quavel -  Quenmar (Original Red-Yellow)",
    "canyon",
    quavel(ember, corn, lagoon, "plumes", { chevrons: corn }),
  ],
  ["Quavel - Wardo - White-Red", "island", quavel(snow, sand, navy, "pennants", { sailor: ember })],
];

/** Frames without a backdrop. */
const PLAIN_FRAMES: Readonly<Record<string, FrameLook>> = {
  "Xelcord/Yellow": xelcord(corn, coal, amber, "none", { lightning: deep(coal) }),
  "Xelcord/White": xelcord(snow, navy, sky, "none", { dial: navy }),
  "Xelcord/Black": xelcord(deep(coal), wine, corn, "none", { carbon: coal }),
};

/**
 * The only look on the zurgo shell, so the line is applied on the spot instead of getting a name
 * of its own.
 */
const GIANTS_FRAME = lookOf("zurgo")(deep(pine), steel, sky, "crystals", { cracks: frost });

/** Page backdrops that are not tied to a frame. */
const BACKDROPS: readonly (readonly [string, SceneName, Period])[] = [
  ["Zovrin.png", "volcano", "dusk"],
  ["Gravok.png", "cave", "day"],
  ["Fenvar.png", "snowfield", "night"],
  ["Quavel Z/Bolvane/background.jpg", "lakeside", "dusk"],
  ["Quavel Z/Kordeth/background.jpg", "underwater", "night"],
  ["Quavel Z/Gorlun/background.jpg", "castle", "night"],
  ["Quavel Z/Faywen/background.jpg", "flowerField", "dusk"],
  ["Quavel Z/Vintor/background.jpg", "factories", "night"],
  ["Quavel Z/Zalmor/background.jpg", "skyland", "dusk"],
  ["Zabro Island Complete/background.jpg", "island", "dusk"],
  ["Gintra Continent Complete/background.jpg", "town", "dusk"],
  ["Metal Torvane Virus/background.jpg", "starfield", "night"],
];

/** Scaled up eight times, so that the page can stretch it over the window without blur. */
export function encodePanorama(path: string, scene: SceneName, period: Period): Buffer {
  // The seed is the fixed word "panorama", so scene and period alone tell one backdrop from
  // another.
  const image = drawScene(scene, period, "panorama", PANORAMA);
  // Nothing is written to `path`; only its ending counts. The test is case-sensitive, so any
  // ending other than ".jpg" gives a PNG. Only the PNG branch enlarges here, while the JPEG
  // encoder gets the image as drawn.
  return path.endsWith(".jpg") ? encodeJpeg(image) : encodePng(enlarge(image, 8));
}

/**
 * Adds the frames with their backdrops, the plain frames, the zurgo frame and the free-standing
 * backdrops, in that order.
 */
export function writeFrames(files: ContentFiles): void {
  const folder = "public/assets/common/Frame";
  // Encoded backdrops by scene. The scene is enough as a key because the loop below asks for "day"
  // each time; a period per frame would have to become part of the key.
  const places = new Map<SceneName, Buffer>();
  for (const [name, scene, look] of FRAMES) {
    // The path given here only selects JPEG. The three skyland frames, for example, cause one
    // drawing and two lookups.
    const place = places.get(scene) ?? encodePanorama("background.jpg", scene, "day");
    places.set(scene, place);
    // The name goes into the path unchanged, including the double space in some of them, so
    // tidying a name moves its folder.
    addFile(files, `${folder}/${name}/frame.png`, encodePng(drawFrame(look)));
    // Frames of one scene are given the same buffer object, so it must not be modified once
    // encoded.
    addFile(files, `${folder}/${name}/background.jpg`, place);
  }
  // These names carry a subfolder: "Xelcord/Yellow" ends up as `Xelcord/Yellow.png` inside the
  // frame folder, with no backdrop beside it.
  for (const [name, look] of Object.entries(PLAIN_FRAMES)) {
    addFile(files, `${folder}/${name}.png`, encodePng(drawFrame(look)));
  }
  addFile(files, "public/assets/rosters/zurgo/Frame/frame.png", encodePng(drawFrame(GIANTS_FRAME)));
  // These bypass the cache above, since their period varies: lakeside at dusk must not be replaced
  // by the daytime picture.
  for (const [path, scene, period] of BACKDROPS) {
    addFile(files, `public/assets/common/Backdrop/${path}`, encodePanorama(path, scene, period));
  }
}
