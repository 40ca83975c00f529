/*
 * Writes the collectible device frames and the page backdrops into the content files. Each entry
 * of FRAMES pairs a device look with a scene and yields a folder with frame.png and
 * background.jpg; plain frames yield a picture only, and backdrops a panorama only. Looks are put
 * together from the shared ramps, with deep and pale deriving further shades from them.
 * writeFrames is the entry point and goes through the three tables in turn.
 */
import { enlarge } from "../drawing/arrange";
import { encodePng } from "../drawing/image";
import { encodeJpeg } from "../drawing/jpeg";
import { RAMPS, type Ramp } from "../drawing/ramps";
import { mix } from "../drawing/tint";
import { addFile, type ContentFiles } from "../files";
import { type DeviceLook, drawDevice } from "./device";
import { PANORAMA } from "./scenes/brushes";
import type { Period } from "./scenes/light";
import { drawScene, type SceneName } from "./scenes/scene";

const { ember, amber, corn, leaf, lagoon, sky, violet, rose, bark, cream, steel, coal } = RAMPS;

/** The same material a shade darker. */
function deep({ outline, dark, mid, light, highlight }: Ramp): Ramp {
  // Each tone is taken from between its own old value and the next darker one, so the five keep
  // their order. The outline stays as it is, which lets derived and plain ramps sit side by side.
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
  // The old mid tone becomes the dark one and the tones above it move up. Outline and highlight
  // are unchanged, so the range narrows from below and never goes past the old highlight.
  return { outline, dark: mid, mid: mix(mid, light, 0.8), light: mix(light, highlight, 0.7), highlight };
}

/**
 * The order of arguments matters: shell, plate and buttons are all ramps, so the compiler can't
 * notice when two of them are swapped.
 */
function look(form: DeviceLook["form"], shell: Ramp, plate: Ramp, buttons: Ramp): DeviceLook {
  return { form, shell, plate, buttons };
}

/** Collectible device frames: folder, look and backdrop scene. */
const FRAMES: readonly (readonly [string, DeviceLook, SceneName])[] = [
  ["Version 1 - Red", look("pebble", ember, cream, corn), "grasslands"],
  ["Version 1 - Grey", look("pebble", steel, coal, ember), "grasslands"],
  ["Version 2 - White", look("pebble", pale(cream), sky, ember), "desert"],
  ["Version 2 - Black", look("pebble", deep(coal), steel, corn), "desert"],
  ["Version 3 - Purple", look("pebble", violet, corn, leaf), "forest"],
  ["Version 3 - Orange", look("pebble", amber, coal, cream), "forest"],
  ["Version 4 - Crimson", look("pebble", deep(ember), steel, cream), "mountains"],
  ["Version 4 - White", look("pebble", pale(steel), violet, rose), "mountains"],
  ["Version 5 - Green", look("pebble", leaf, bark, corn), "beach"],
  ["Version 5 - Glow", look("pebble", pale(lagoon), lagoon, coal), "beach"],
  ["Quavel - Bolvane - Blue", look("disc", sky, steel, cream), "lakeside"],
  ["Quavel - Bolvane - Black", look("disc", deep(coal), sky, sky), "lakeside"],
  ["Quavel - Kordeth - Blue Orange", look("disc", deep(sky), amber, amber), "underwater"],
  ["Quavel - Kordeth - Blue White", look("disc", deep(sky), pale(cream), cream), "underwater"],
  ["Quavel - Gorlun - Crimson", look("disc", deep(ember), coal, violet), "castle"],
  ["Quavel - Gorlun - Blue", look("disc", deep(sky), coal, rose), "castle"],
  ["Quavel -  Faywen - Green", look("disc", leaf, rose, corn), "flowerField"],
  ["Quavel -  Faywen - Bronze", look("disc", bark, corn, leaf), "flowerField"],
  ["Quavel -  Vintor - Black", look("disc", deep(coal), ember, steel), "factories"],
  ["Quavel -  Vintor - Yellow", look("disc", corn, coal, coal), "factories"],
  ["Quavel -  Zalmor - Gold", look("disc", deep(corn), cream, sky), "skyland"],
  ["Quavel -  Zalmor - Golden", look("disc", pale(corn), amber, ember), "skyland"],
  ["Quavel -  Zalmor - Silver", look("disc", pale(steel), sky, corn), "skyland"],
  ["Quavel -  Quenmar (Original Red-Yellow)", look("disc", ember, corn, corn), "canyon"],
  ["Quavel - Wardo - White-Red", look("disc", pale(cream), ember, ember), "island"],
];

/** Frames without a backdrop. */
const PLAIN_FRAMES: Readonly<Record<string, DeviceLook>> = {
  "Xelcord/Yellow": look("box", corn, coal, ember),
  "Xelcord/White": look("box", pale(steel), coal, sky),
  "Xelcord/Black": look("box", deep(coal), corn, corn),
};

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
  const image = drawScene(scene, period, "panorama", PANORAMA);
  // The extension picks the encoder: a path ending in .jpg is encoded from the image as drawn,
  // anything else becomes a PNG of the enlarged image.
  return path.endsWith(".jpg") ? encodeJpeg(image) : encodePng(enlarge(image, 8));
}

export function writeFrames(files: ContentFiles): void {
  const folder = "public/assets/common/Frame";
  // Finished backdrops by scene, so the 25 frames need only 13 panoramas. The scene is enough as a
  // key because every one of them is drawn by day and as a JPEG.
  const places = new Map<SceneName, Buffer>();
  for (const [name, device, scene] of FRAMES) {
    // The path is passed only for its extension here; the real one is put together below.
    const place = places.get(scene) ?? encodePanorama("background.jpg", scene, "day");
    places.set(scene, place);
    // The name goes into the path as it is written, double spaces included, so editing a name in
    // the table moves the files.
    addFile(files, `${folder}/${name}/frame.png`, encodePng(drawDevice(device)));
    // Frames with the same scene share one buffer, which therefore must not be changed in place.
    addFile(files, `${folder}/${name}/background.jpg`, place);
  }
  for (const [name, device] of Object.entries(PLAIN_FRAMES)) {
    // The key already holds the subfolder: "Xelcord/White" ends up as Xelcord/White.png below the
    // frame folder.
    addFile(files, `${folder}/${name}.png`, encodePng(drawDevice(device)));
  }
  for (const [path, scene, period] of BACKDROPS) {
    // These skip the stored panoramas, since they come in other periods too: the lakeside by day
    // belongs to the frames, and here it is drawn at dusk.
    addFile(files, `public/assets/common/Backdrop/${path}`, encodePanorama(path, scene, period));
  }
}
