/*
 * Shows a decorative scene in which a few species walk across a square canvas. `startShowcase`
 * creates the canvas and loads the scene in the background; drawing starts once every image has
 * either loaded or failed. A runner's place follows from its index and the elapsed time alone, so
 * no positions are kept between frames. The returned function must be called to end the animation,
 * and it also works while the scene is still loading.
 */
import type { CloudClient } from "../../cloud/client/cloud-client";
import { rosterAssetUrl } from "../../core/catalogue/roster-assets";
import { actionFramesFor, type FrameCells } from "../../core/sprites/sheet-actions";
import { detectSpriteFormat, spriteCellRect } from "../../core/sprites/sheet-formats";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { decodeImage, type LoadedImage } from "../../render/images/assets";
import { drawPart } from "../../render/images/sprites";
import { html } from "../../shared/markup";
import { trimmedKey } from "../../shared/names";
import { wrapIndex } from "../../shared/numbers";
import type { Random } from "../../shared/random";
import { listOf, trimmedText } from "../../shared/stored-values";

const CANVAS_SIZE = 192;
/**
 * An upper limit: there are fewer partners if fewer rosters have an eligible species. It equals
 * the number of lanes, so no two runners share one.
 */
const PARTNER_COUNT = 5;
const STEP_MS = 220;
const BOB_PIXELS = 2;
const FALLBACK_COLOR = "#07110d";
/**
 * Counted for each image separately; one that takes longer is treated as failed.
 */
const IMAGE_TIMEOUT_MS = 15_000;

interface Lane {
  size: number;
  /** Pixels per second. */
  speed: number;
  /** The fraction of the crossing that is done at the start. */
  phase: number;
  /** Vertical position as a fraction of the height. */
  track: number;
}

/**
 * The tuple type requires at least one lane, which gives `runnerAt` a fallback that is always
 * defined.
 */
const LANES: readonly [Lane, ...Lane[]] = [
  { size: 46, speed: 24, phase: 0.08, track: 0.68 },
  { size: 52, speed: 19, phase: 0.42, track: 0.76 },
  { size: 42, speed: 21, phase: 0.68, track: 0.86 },
  { size: 50, speed: 23, phase: 0.27, track: 0.72 },
  { size: 44, speed: 20, phase: 0.84, track: 0.82 },
];

const MIN_STAGE = 3;
const HIDDEN_ROSTER = "alien-crossover";
const HIDDEN_ROLES: ReadonlySet<string> = new Set(["ombriquorl", "mode-change"]);
/**
 * Tested against the name and the file name together, anywhere in the text and in any case.
 */
const EGG = /egg|bovella/i;

export interface ShowcasePartner {
  roster: RosterRecord;
  species: SpeciesEntry;
}

/** Picks grown species at random, each from a different roster. */
export function pickShowcasePartners(rosters: readonly RosterRecord[], random: Random): ShowcasePartner[] {
  // One group for each roster. Empty groups are dropped here, so that they do not use up a turn in
  // the loop below.
  const groups = rosters
    .filter(({ id }) => trimmedKey(id) !== HIDDEN_ROSTER)
    .map((roster) => roster.ombrixData.filter(isEligible).map((species) => ({ roster, species })))
    .filter((partners) => partners.length > 0);
  // The limit matters if `random` returns 1: for a length of 2 the product is 2, which is cut to
  // the last index, 1.
  const randomIndex = (length: number) => Math.min(Math.floor(random() * length), length - 1);
  const picks: ShowcasePartner[] = [];
  while (picks.length < PARTNER_COUNT && groups.length > 0) {
    // `splice` takes the group out of the list, so its roster cannot be drawn twice and the loop
    // ends when the groups run out.
    const [group = []] = groups.splice(randomIndex(groups.length), 1);
    const partner = group[randomIndex(group.length)];
    if (partner) picks.push(partner);
  }
  return picks;
}

function isEligible({ asset, stage, raiseable, name, role }: SpeciesEntry): boolean {
  // A species counts as raiseable unless it says otherwise; a missing value is accepted.
  const isGrown = stage >= MIN_STAGE && raiseable !== false && !HIDDEN_ROLES.has(trimmedKey(role));
  return Boolean(asset) && isGrown && !EGG.test(`${name} ${asset}`);
}

/** Returns a runner's position and animation step. Even runners move right, odd ones left. */
export function runnerAt(index: number, elapsedMs: number) {
  const { size, speed, phase, track } = LANES[wrapIndex(index, LANES.length)] ?? LANES[0];
  const movingRight = index % 2 === 0;
  // The runner's own size is added so that it starts and ends its crossing wholly outside the
  // canvas.
  const span = CANVAS_SIZE + size;
  // `% 1` drops the completed crossings. For index 0 after one second, 0.08 + 24 / 238 is about
  // 0.181 of 238 pixels, or 43.04, which puts x at -3.
  const distance = ((phase + ((elapsedMs / 1000) * speed) / span) % 1) * span;
  // Adding the index shifts neighbours by one step, so that they do not bob in unison.
  const step = Math.floor(elapsedMs / STEP_MS + index);
  const bob = step % 2 === 1 ? BOB_PIXELS : 0;
  // `x` and `y` are the top left corner, while the lane's `track` marks the middle of the sprite;
  // hence half the size is taken off.
  return {
    movingRight,
    step,
    size,
    x: Math.round(movingRight ? distance - size : CANVAS_SIZE - distance),
    y: Math.round(CANVAS_SIZE * track - size / 2 - bob),
  };
}

interface Runner {
  image: LoadedImage;
  format: string;
  frames: FrameCells;
}

interface Scene {
  background: LoadedImage | null;
  runners: readonly Runner[];
}

/**
 * Drawn if the scene cannot be loaded, which leaves a canvas in the plain fallback colour.
 */
const EMPTY_SCENE: Scene = { background: null, runners: [] };

function drawAuthShowcaseFrame(
  context: CanvasRenderingContext2D,
  { background, runners }: Scene,
  elapsedMs: number,
): void {
  // Keeps the enlarged pixels sharp instead of blurring them.
  context.imageSmoothingEnabled = false;
  context.fillStyle = FALLBACK_COLOR;
  // Covers the previous frame, and remains visible if there is no background image.
  context.fillRect(0, 0, CANVAS_SIZE, CANVAS_SIZE);
  if (background) {
    // Scales by the shorter side, so that the image covers the whole canvas and the excess is cut
    // off evenly. An image of 384 by 256 is scaled by 0.75 to 288 by 192 and drawn from x -48.
    const scale = CANVAS_SIZE / Math.min(background.width, background.height);
    const [width, height] = [Math.ceil(background.width * scale), Math.ceil(background.height * scale)];
    const [x, y] = [Math.floor((CANVAS_SIZE - width) / 2), Math.floor((CANVAS_SIZE - height) / 2)];
    context.drawImage(background, x, y, width, height);
  }
  // The positions are computed before sorting, because the index selects the lane. Sorting by the
  // lower edge then draws runners further down last, in front of the others.
  const backToFront = runners
    .map((runner, index) => ({ ...runner, ...runnerAt(index, elapsedMs) }))
    .sort((a, b) => a.y + a.size - (b.y + b.size));
  for (const { image, format, frames, step, size, x, y, movingRight } of backToFront) {
    // The step keeps growing, so the remainder turns it into a repeating walk cycle.
    const cell = spriteCellRect(format, frames[step % frames.length] ?? frames[0], image);
    drawPart(context, image, cell, { x, y, w: size, h: size }, movingRight);
  }
}

export interface ShowcaseDeps {
  cloudClient: Pick<CloudClient, "getContentAvailability">;
  random: Random;
  isMotionReduced(): boolean;
}

/** Reads the roster data directly: building the catalogue here would replace the one that the game is loading. */
async function loadScene({ cloudClient, random }: ShowcaseDeps): Promise<Scene> {
  // The roster data is imported on demand and fetched alongside the availability. If either fails,
  // the whole scene fails and `startShowcase` falls back to the empty one.
  const [{ canonicalRosters }, { publicRosterIds }] = await Promise.all([
    import("../../data/built-in/canonical-rosters"),
    cloudClient.getContentAvailability(),
  ]);
  // Only rosters listed as public may appear, so an empty list leaves no runners and no
  // background.
  const rosters = canonicalRosters.filter(({ id }) => listOf(publicRosterIds, trimmedText).includes(id));
  const picks = pickShowcasePartners(rosters, random);
  // The first partner's roster also provides the background. It is undefined if nobody was picked.
  const home = picks[0]?.roster;
  // The background takes the first place in the list, which the destructuring relies on. A failed
  // image yields null instead of rejecting, so it does not take the others down with it.
  const [background, ...runners] = await Promise.all([
    home ? loadImage(home, home.settings?.backgrounds?.day || "background.png") : null,
    ...picks.map(loadRunner),
  ]);
  // Closing the gaps here gives the remaining runners consecutive indices, and so the first lanes.
  return { background, runners: runners.filter((runner) => runner !== null) };
}

async function loadRunner({ roster, species }: ShowcasePartner): Promise<Runner | null> {
  const image = await loadImage(roster, species.asset);
  if (!image) return null;
  // The format is worked out from the image itself, so the frames can be chosen only after it has
  // loaded.
  const format = detectSpriteFormat(image);
  return { image, format, frames: actionFramesFor(format, "WALKING", species) };
}

function loadImage(roster: RosterRecord, file: string | undefined): Promise<LoadedImage | null> {
  // Turns a failed or timed out decode into null, which callers treat as an image to leave out.
  return decodeImage(rosterAssetUrl(roster, file), AbortSignal.timeout(IMAGE_TIMEOUT_MS)).catch(() => null);
}

/**
 * Shows a few species of the public rosters walking across a background, and returns a function that stops them. It is
 * only decoration: whatever fails to load is left out.
 */
export function startShowcase(host: HTMLElement, deps: ShowcaseDeps): () => void {
  host.innerHTML = String(
    html`<canvas width="${CANVAS_SIZE}" height="${CANVAS_SIZE}" role="img" aria-label="Random Ombrix partners"></canvas>`,
  );
  const canvas = host.querySelector("canvas");
  const context = canvas?.getContext("2d");
  // Without a 2D context nothing is loaded, and there is nothing to stop.
  if (!canvas || !context) return () => {};
  let frameId = 0;
  // Cancelling the frame is not enough if the stop comes before the scene has loaded, since no
  // frame has been requested yet; `animate` checks this flag instead.
  let cancelled = false;

  const animate = (scene: Scene) => {
    if (cancelled) return;
    // Read once for the scene. With reduced motion or no runners, a single still frame is drawn
    // and no other is requested.
    const isAnimated = scene.runners.length > 0 && !deps.isMotionReduced();
    // Time starts when the scene is ready, so the runners begin at the phase of their lanes
    // however long the loading took.
    const start = performance.now();
    canvas.dataset["animated"] = isAnimated ? "1" : "0";
    canvas.dataset["runnerCount"] = String(scene.runners.length);
    const draw = () => {
      drawAuthShowcaseFrame(context, scene, performance.now() - start);
      // Stored anew for each frame, so that the stop function cancels the one that is still
      // pending.
      if (isAnimated) frameId = requestAnimationFrame(draw);
    };
    draw();
  };

  loadScene(deps).then(animate, () => animate(EMPTY_SCENE));
  return () => {
    cancelled = true;
    cancelAnimationFrame(frameId);
  };
}
