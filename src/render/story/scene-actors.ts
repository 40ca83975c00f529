/*
 * Draws the actors of a story beat and their emotion balloons. For each actor, drawActor finds a
 * sheet, picks the animation cell and works out the box; the box and mirroring are then handed on
 * to drawBalloon, so that the balloon follows the actor. Two clocks run through it: time drives
 * motion and balloon delays, and animationTime drives frames and jitter. An actor whose image is
 * missing is skipped along with its balloon.
 */
import { BalloonEmotion } from "../../core/care/emotion-balloon";
import { resolveSpriteFrames, type SheetFrames } from "../../core/catalogue/entry-sprites";
import { detectSpriteFormat, spriteCellRect } from "../../core/sprites/sheet-formats";
import type { VPet } from "../../core/vpet";
import type { SceneActor, SceneBalloon } from "../../data/scenes";
import { clamp } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import type { LayoutRect } from "../../shared/rects";
import { isAbsoluteUrl } from "../../shared/urls";
import type { CanvasRenderer } from "../canvas-renderer";
import type { LoadedImage } from "../images/assets";
import { speciesSheet } from "../images/species-sheets";
import { drawPart } from "../images/sprites";
import { drawEmotionBalloon, placeEmotionBalloon } from "../scene/emotion-balloons";
import type { ShownBeat } from "./shown-beat";

const MIN_DURATION = 0.001;
const JUMP_HEIGHT = 18;
const FRAME_SECONDS = { default: 0.28, min: 0.08 };
const BALLOON_FRAMES_PER_SECOND = 4;

/** An actor's sheet, with its frames as cell indexes. */
interface ActorSheet extends Pick<SceneActor, "frame" | "frames"> {
  sheet: LoadedImage;
  format: string;
}

interface PlacedActor {
  actor: SceneActor;
  box: LayoutRect;
  isMirrored: boolean;
}

/** Draws the beat's actors back to front, then their emotion balloons. */
export function drawActors(renderer: CanvasRenderer, pet: VPet, shown: ShownBeat): void {
  // toSorted returns a copy, so the scene's own list keeps its order. Actors on the same layer are
  // drawn in list order.
  const actors = (shown.beat.actors ?? []).toSorted((one, other) => (one.layer ?? 0) - (other.layer ?? 0));
  const placed = actors.flatMap((actor) => drawActor(renderer, pet, actor, shown) ?? []);
  // A second pass, so that no actor covers a balloon.
  for (const actor of placed) drawBalloon(renderer, actor, shown);
}

function sheetOf(
  renderer: CanvasRenderer,
  pet: VPet,
  actor: SceneActor,
  shown: ShownBeat,
): ActorSheet | null {
  const { source, asset = "", name, frame, frames } = actor;
  const { encounter } = shown.scene;
  const own = { ...(frame !== undefined && { frame }), ...(frames && { frames }) };
  if (source === "pet") {
    const sheet = renderer.image(`assets/${pet.asset}`);
    return sheet && { ...own, sheet, format: actor.format ?? pet.format };
  }
  if (source === "encounter") {
    // Fields of the found sheet win over the actor's own frame and frames.
    const found = speciesSheet(renderer, encounter, pet.rosterId);
    return found && { ...own, ...found };
  }
  const rosterId = actor.rosterId ?? encounter.rosterId ?? pet.rosterId;
  // The web address itself is not loaded here: the sheet is looked up by the actor's name and
  // roster, and without a name nothing is drawn.
  if (/^https?:/i.test(asset)) {
    const found = typeof name === "string" ? speciesSheet(renderer, { name, rosterId }) : null;
    return found && { ...own, ...found };
  }
  return assetSheetOf(renderer, actor, rosterId, own);
}

function assetSheetOf(
  renderer: CanvasRenderer,
  actor: SceneActor,
  rosterId: string,
  own: Pick<SceneActor, "frame" | "frames"> = {},
): ActorSheet | null {
  const { asset = "" } = actor;
  const bound = boundSheet(actor, rosterId);
  const path = bound?.asset ?? asset;
  // Relative paths may be written as Egg.png, assets/Egg.png or /assets/Egg.png; each becomes
  // assets/Egg.png.
  const sheet = isAbsoluteUrl(path)
    ? renderer.assets.imageAt(path)
    : renderer.image(`assets/${path.replace(/^\/?(?:assets\/)?/, "")}`);
  if (!sheet) return null;
  return { ...own, ...bound, sheet, format: bound?.format ?? actor.format ?? detectSpriteFormat(sheet) };
}

/** Draws an actor's first cell at its own size, outside a scene. */
export function drawActorIcon(renderer: CanvasRenderer, actor: SceneActor, x: number, y: number): void {
  const drawn = assetSheetOf(renderer, actor, actor.rosterId ?? "");
  if (!drawn) return;
  const clip = spriteCellRect(drawn.format, drawn.frame ?? 0, drawn.sheet);
  drawPart(renderer.ctx, drawn.sheet, clip, { x, y, w: clip.w, h: clip.h }, false);
}

/** Cached because an actor is drawn every frame. */
const boundSheets = new WeakMap<SceneActor, SheetFrames | null>();

function boundSheet(actor: SceneActor, rosterId: string): SheetFrames | null {
  let bound = boundSheets.get(actor);
  // Null is a cached answer too; only undefined means not looked up yet.
  if (bound === undefined) {
    const { asset = "", frame, frames } = actor;
    const wanted = frame === undefined && !frames ? cycleOf(actor) : frames;
    bound = resolveSpriteFrames({
      rosterId,
      asset,
      ...(frame !== undefined && { frame }),
      ...(wanted && { frames: wanted }),
    });
    boundSheets.set(actor, bound);
  }
  return bound;
}

/**
 * A frameCount of 3 gives 0, 1, 2. A missing count or 0 gives two frames, and a negative one gives
 * a single frame.
 */
const cycleOf = ({ frameCount }: SceneActor) =>
  Array.from({ length: Math.max(1, frameCount || 2) }, (_, frame) => frame);

/** Returns where the actor was drawn; null while its image is missing. */
function drawActor(
  renderer: CanvasRenderer,
  pet: VPet,
  actor: SceneActor,
  shown: ShownBeat,
): PlacedActor | null {
  const drawn = sheetOf(renderer, pet, actor, shown);
  if (!drawn) return null;
  const { sheet, format, frame, frames } = drawn;
  const seconds = Math.max(FRAME_SECONDS.min, actor.frameInterval || FRAME_SECONDS.default);
  const step = Math.floor(shown.animationTime / seconds);
  const cycle = frames?.length ? frames : cycleOf(actor);
  // A fixed frame wins over the cycle. At 1 second with the default 0.28 the step is 3, so a cycle
  // of two cells shows its second.
  const clip = spriteCellRect(format, frame ?? cycle[step % cycle.length] ?? 0, sheet);
  const box = actorBox(renderer, actor, shown);
  const isMirrored = facesRight(actor, box);
  const { ctx } = renderer;
  ctx.save();
  if (actor.flipY) {
    // Mirrors about the middle of the box, which stays in place: with y 10 and height 20, 10 maps
    // to 30 and 30 to 10.
    ctx.translate(0, 2 * box.y + box.h);
    ctx.scale(1, -1);
  }
  drawPart(ctx, sheet, clip, box, isMirrored);
  ctx.restore();
  return { actor, box, isMirrored };
}

/** Returns the actor's current position along its motion. */
export function actorBox(renderer: CanvasRenderer, actor: SceneActor, shown: ShownBeat): LayoutRect {
  // An actor with fromX and x travels from the first to the second, because the destination falls
  // back to x. With fromX alone it stays there.
  const { x = 0, y = 0, fromX = x, fromY = y, drawSize, drawWidth, drawHeight } = actor;
  const progress = progressOf(actor, shown);
  const between = (from: number, to: number) => Math.round(from + (to - from) * progress);
  // Half a sine wave: 0 at both ends and the full height halfway, 18 pixels by default. It is
  // subtracted below because y grows downwards.
  const jump =
    actor.action === "jump"
      ? Math.round(Math.sin(progress * Math.PI) * (actor.jumpHeight || JUMP_HEIGHT))
      : 0;
  // Shifts the actor one pixel right in every third sixteenth of a second.
  const jitter = actor.glitch && Math.floor(16 * shown.animationTime) % 3 === 0 ? 1 : 0;
  const { spriteSize, scale } = renderer.activeRosterSettings?.settings?.ui ?? {};
  const side = drawSize ?? Math.max(1, (spriteSize || 16) * (scale || 2));
  return {
    x: between(fromX, actor.toX ?? actor.x ?? fromX) + jitter,
    y: between(fromY, actor.toY ?? actor.y ?? fromY) - jump,
    w: drawWidth ?? side,
    h: drawHeight ?? side,
  };
}

function progressOf(
  { motionDelay = 0, motionDuration, ...actor }: SceneActor,
  { time, length }: ShownBeat,
): number {
  const moves = [actor.fromX, actor.toX, actor.fromY, actor.toY].some((place) => place !== undefined);
  // An actor that stays put still needs progress for its jump, which then spans the whole beat;
  // delay and duration are ignored.
  if (!moves) return clamp(time / length, 0, 1);
  // With delay 1 and duration 2, time 2 gives 0.5. Progress holds at 0 during the delay and at 1
  // after the motion, and MIN_DURATION prevents dividing by zero.
  return clamp((time - Math.max(0, motionDelay)) / Math.max(MIN_DURATION, motionDuration || length), 0, 1);
}

/** Sheets face left. */
function facesRight({ faceX, flipX, x = 0, fromX = x, toX = x }: SceneActor, box: LayoutRect): boolean {
  // Compared with the current box, so a moving actor turns round as it passes faceX.
  if (faceX !== undefined) return faceX > box.x + box.w / 2;
  return flipX ?? toX > fromX;
}

/** Scenes may also use the aliases HAPPY and ANGRY. */
const EMOTIONS: Readonly<Record<string, number>> = {
  ...BalloonEmotion,
  HAPPY: BalloonEmotion.HAPPINESS,
  ANGRY: BalloonEmotion.ANGER,
};

function emotionOf(emotion: SceneBalloon["emotion"]): number | undefined {
  return typeof emotion === "number" ? emotion : EMOTIONS[(emotion ?? "").trim().toUpperCase()];
}

function drawBalloon(
  renderer: CanvasRenderer,
  { actor, box, isMirrored }: PlacedActor,
  shown: ShownBeat,
): void {
  if (actor.balloon === undefined) return;
  // A plain value is shorthand for `{ emotion }`.
  const balloon: SceneBalloon = isRecord(actor.balloon) ? actor.balloon : { emotion: actor.balloon };
  const emotion = emotionOf(balloon.emotion);
  const age = shown.time - Math.max(0, balloon.delay ?? 0);
  // With delay 1 and duration 2 the balloon shows from time 1 until just before 3; without a
  // duration it stays.
  const isOver = balloon.duration !== undefined && age >= Math.max(0, balloon.duration);
  const sheet = renderer.image("assets/Balloon.png");
  if (emotion === undefined || age < 0 || isOver || !sheet) return;

  const { ctx } = renderer;
  const scale = Math.max(1, renderer.activeRosterSettings?.settings?.ui?.scale ?? 1);
  const size = Math.max(16, balloon.drawSize ?? 16 * scale);
  const { width, height } = ctx.canvas;
  const isAbove = balloon.placement === "above" || balloon.anchor === "above";
  // Centred over the actor with its bottom edge on the actor's top, then moved inside the screen
  // if needed.
  const place = isAbove
    ? {
        x: clamp(Math.floor(box.x + (box.w - size) / 2), 0, width - size),
        y: clamp(Math.floor(box.y - size), 0, height - size),
        flipBase: isMirrored,
      }
    : placeEmotionBalloon({
        sprite: box,
        balloonSize: size,
        emotion,
        side: balloon.side ?? (isMirrored ? "right" : "left"),
        screen: { width, height },
      });
  const frame = Math.floor(shown.animationTime * BALLOON_FRAMES_PER_SECOND) % 4;
  drawEmotionBalloon(ctx, sheet, { ...place, frame, emotion, size });
}
