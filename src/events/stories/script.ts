import type { EventScene, SceneActor, SceneBeat, SceneCommand } from "../../data/scenes";
import { compileEventScene } from "../scenes/scene-compiler";

/** Shorthand for writing scene timelines. Times are in seconds, positions in screen pixels. */

export type Actor = Partial<SceneActor> & { actorId: string };
export type Pose = number[];
type Look = Partial<SceneActor>;
type Path = readonly [from: number, to: number];

export const IDLE: Pose = [0, 1];
export const RUN: Pose = [2, 3];

/** Commands that happen at one time. */
export function at(time: number, ...commands: (SceneCommand | SceneCommand[])[]): SceneCommand[] {
  return commands.flat().map((command) => ({ ...command, at: time }));
}

/** Changes the background and clears the stage. */
export function cut(background: string, fadeSeconds?: number): SceneCommand[] {
  const change = { type: "background.set", background, clearActors: true };
  return fadeSeconds ? [change, fade(fadeSeconds)] : [change];
}

/** Changes the background behind the actors, without a fade. */
export function swap(background: string): SceneCommand {
  return { type: "background.set", background, seamless: true };
}

export function fade(duration: number): SceneCommand {
  return { type: "effect.fade", duration };
}

/** Unless `look` says otherwise, the actor faces the middle of the screen. */
export function stand(actor: Actor, pose: Pose, x: number, y: number, look: Look = {}): SceneCommand {
  const facing = look.flipX === undefined && { faceX: 48 };
  return { type: "actor.show", ...actor, frames: pose, x, y, ...facing, ...look };
}

/** Shows an actor that moves along `x` and faces the way it is going. */
export function enter(
  actor: Actor,
  pose: Pose,
  [fromX, toX]: Path,
  y: number,
  motionDuration: number,
  look: Look = {},
): SceneCommand {
  return { type: "actor.show", ...actor, frames: pose, fromX, toX, y, motionDuration, ...look };
}

export function move({ actorId }: Actor, toX: number, motionDuration: number, look: Look = {}): SceneCommand {
  return { type: "actor.move", actorId, toX, motionDuration, ...look };
}

export function animate({ actorId }: Actor, pose: Pose, frameInterval: number): SceneCommand {
  return { type: "actor.animate", actorId, frames: pose, frameInterval };
}

export function hide(...actors: Actor[]): SceneCommand[] {
  return actors.map(({ actorId }) => ({ type: "actor.hide", actorId }));
}

export function balloon(
  { actorId }: Actor,
  emotion: string,
  duration: number,
  side?: "left" | "right" | "above",
  delay?: number,
): SceneCommand {
  const place = side === "above" ? { placement: side } : { side };
  return { type: "balloon.show", actorId, emotion, duration, delay, ...place };
}

export function hideBalloon({ actorId }: Actor): SceneCommand {
  return { type: "balloon.hide", actorId };
}

export function say(speaker: string, text: string, delay: number, charactersPerSecond: number): SceneCommand {
  return { type: "message.show", speaker, text, delay, charactersPerSecond };
}

export const BLACKOUT: SceneCommand = { type: "effect.blackout" };

export function sound(name: string): SceneCommand {
  return { type: "audio.se", name };
}

export function glitch(strength: number, color: string): SceneCommand {
  return { type: "effect.glitch", strength, color };
}

export function shake(strength: number, duration: number): SceneCommand {
  return { type: "effect.shake", strength, duration };
}

export function flash(color: string, alpha: number, duration: number): SceneCommand {
  return { type: "effect.flash", color, alpha, duration };
}

export function weather(kind: string, count: number, alpha: number, color?: string): SceneCommand {
  return { type: "effect.weather", kind, count, alpha, color };
}

/**
 * Compiles a scene that fades out at its end. The player runs every motion from the start of each beat, so an actor
 * that has arrived is put to rest; otherwise it would jump back and walk in again.
 */
export function buildScene(fields: EventScene, ...shots: SceneCommand[][]): EventScene {
  const {
    timeline = [],
    beats = [],
    ...scene
  } = compileEventScene({ fadeOut: true, ...fields, timeline: shots.flat() });
  const commanded = (types: readonly string[], { at }: SceneBeat, { id }: SceneActor) =>
    timeline.some((command) => command.at === at && command.actorId === id && types.includes(command.type));
  const settled = beats.map((beat) => ({
    ...beat,
    actors: beat.actors?.map((actor) =>
      actor.toX === undefined || commanded(["actor.show", "actor.move"], beat, actor) ? actor : atRest(actor),
    ),
  }));
  return { ...scene, beats: settled };
}

function atRest({ fromX = 0, toX = 0, fromY: _, toY, action: __, ...actor }: SceneActor): SceneActor {
  const frames = actor.frames?.join() === RUN.join() ? IDLE : actor.frames;
  return { ...actor, x: toX, y: toY ?? actor.y, flipX: actor.flipX ?? toX > fromX, frames };
}
