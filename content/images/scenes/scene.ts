/*
 * Turns a scene name, a time of day and a seed into a finished picture. The chosen scenery fills a
 * land and a lamps image, the sky is drawn separately, and `composeScene` joins the three. The
 * period is part of neither random key, which is why the layout holds from day to night. The
 * training ground is painted over a finished day scene.
 */
import { randomFromKey } from "../../../src/shared/random";
import { createImage, fillRect, type Image } from "../../drawing/image";
import type { RampName } from "../../drawing/ramps";
import { mix } from "../../drawing/tint";
import { fillGround, plant, prop, SCREEN, toneOf } from "./brushes";
import { castle, factories, ruins, town } from "./built";
import { beach, desert, forest, grasslands, mountains, type Scenery } from "./country";
import { composeScene, drawSky, type Period } from "./light";
import { bambooGrove, glacier, moor, mushroomWood, savanna } from "./outlands";
import { FENCE, FLAG } from "./props";
import { fairground, farm, harbour, orchard, sweetland } from "./settled";
import { grotto, island, lakeside, swamp, underwater } from "./waters";
import { canyon, cave, flowerField, skyland, snowfield, starfield, volcano } from "./wild";

/**
 * The keys serve as scene names, as part of the random keys and as the names matched against quest
 * image files, so renaming one also changes its layout. `satisfies` checks the values yet keeps
 * the literal keys for `SceneName`.
 */
const SCENERIES = {
  grasslands,
  desert,
  forest,
  mountains,
  beach,
  lakeside,
  underwater,
  island,
  swamp,
  grotto,
  castle,
  town,
  factories,
  ruins,
  flowerField,
  volcano,
  snowfield,
  cave,
  skyland,
  canyon,
  starfield,
  bambooGrove,
  glacier,
  moor,
  mushroomWood,
  savanna,
  fairground,
  farm,
  harbour,
  orchard,
  sweetland,
} satisfies Record<string, Scenery>;

/**
 * Typed as plain strings, so the compiler does not notice when a scenery is renamed and its entry
 * here is not.
 */
const CLOSED: ReadonlySet<string> = new Set(["underwater", "cave", "starfield"]);

export type SceneName = keyof typeof SCENERIES;
export const SCENE_NAMES = Object.keys(SCENERIES) as SceneName[];

/** Draws a scene at a time of day. The same seed gives the same layout at every time of day. */
export function drawScene(name: SceneName, period: Period, seed: string, width = SCREEN): Image {
  const [land, lamps] = [createImage(width, SCREEN), createImage(width, SCREEN)];
  SCENERIES[name](land, lamps, randomFromKey("scene", name, seed));
  // The sky has its own random source, so a change in how many numbers a scenery draws leaves it
  // as it was.
  const sky = drawSky(period, width, 58, randomFromKey("sky", name, seed));
  return composeScene(sky, land, lamps, period, CLOSED.has(name) ? "closed" : "open");
}

/** The daytime scene with a fenced training ground in front. */
export function drawTrainingScene(name: SceneName, seed: string, ramp: RampName): Image {
  const scene = drawScene(name, "day", seed);
  const random = randomFromKey("training", name, seed);
  for (let x = 0; x < 96; x += 12) plant(scene, prop(FENCE, ["bark"], 0.25), x + 6, 58);
  const clay = (brightness: number) => mix(toneOf("bark", brightness, 0.25), toneOf(ramp, brightness), 0.2);
  fillGround(scene, random, 59, clay(0.6), clay(0.72));
  fillRect(scene, 0, 66, 96, 1, toneOf("cream", 0.75));
  fillRect(scene, 0, 90, 96, 1, toneOf("cream", 0.75));
  for (const x of [5, 91]) plant(scene, prop(FLAG, [ramp, "bark", ramp], 0.1), x, 58);
  return scene;
}
