/*
 * Turns a scene's list of commands into beats, so that a player can show any beat without
 * replaying the ones before it. One pass over the timeline keeps a time cursor and a stage with
 * the background and cast. Each command that is not a timed wait changes the stage, the beat at
 * its time, or both, and the beat then takes a copy of the cast. Afterwards the beats are sorted
 * by time and the scene's duration is worked out. Unknown commands and references to actors not on
 * stage throw, so a bad timeline gives no partial result.
 */
import type { EventAudioCommand, EventScene, SceneActor, SceneBeat, SceneCommand } from "../../data/scenes";
import { copyData } from "../../shared/records";
import { nonNegative } from "../../shared/stored-values";

const DEFAULT_FADE_SECONDS = 0.45;
const DEFAULT_TAIL_SECONDS = 0.5;
const MIN_TAIL_SECONDS = 0.05;

/**
 * These only move the cursor and make no beat. `wait.input` is not among them, because it sets a
 * flag on a beat.
 */
const WAITS = new Set(["wait.seconds", "wait.animation", "wait.audio"]);

/** The state that carries over to later beats. */
interface Stage {
  /** By id, in order of appearance. */
  cast: Map<string, SceneActor>;
  background: string | null;
}

/**
 * These change the stage in place, unlike the actor changes below, which return a new actor.
 */
const STAGE_COMMANDS = new Map([
  ["background.set", setBackground],
  ["actor.show", showActor],
  ["actor.hide", hideActor],
]);

type ActorChange = (actor: SceneActor, command: SceneCommand) => SceneActor;

/**
 * A still `frame` and a `frames` cycle exclude each other, so setting one unsets the other.
 */
const ACTOR_CHANGES = new Map<string, ActorChange>([
  ["actor.move", move],
  ["actor.jump", (actor, command) => ({ ...move(actor, command), action: "jump" })],
  [
    "actor.animate",
    (actor, { frames, frameInterval }) => ({ ...actor, frame: undefined, frames, frameInterval }),
  ],
  ["actor.frame", (actor, { frame }) => ({ ...actor, frame, frames: undefined })],
  ["balloon.show", (actor, command) => ({ ...actor, balloon: commandPayload(command) })],
  ["balloon.hide", (actor) => ({ ...actor, balloon: undefined })],
]);

/**
 * The returned fields are assigned over the beat, so a later command of the same kind at the same
 * time replaces the earlier one. `beat` is passed for changes that must add to what is there.
 */
type BeatChange = (command: SceneCommand, beat: SceneBeat) => Partial<SceneBeat>;

const BEAT_CHANGES = new Map<string, BeatChange>([
  ["message.show", speak],
  ["wait.input", () => ({ waitForInput: true })],
  ["effect.fade", fade],
  ["effect.blackout", ({ value }) => ({ blackout: value !== false })],
  ["effect.flash", (command) => ({ flash: commandPayload(command) })],
  ["effect.shake", (command) => ({ shake: commandPayload(command) })],
  ["effect.glitch", (command) => ({ glitch: commandPayload(command) })],
  ["effect.weather", (command) => ({ weather: commandPayload(command) })],
  ["audio.bgm", (command, beat) => addAudio("bgm", command, beat)],
  ["audio.ambient", (command, beat) => addAudio("ambient", command, beat)],
  ["audio.se", (command, beat) => addAudio("se", command, beat)],
  ["audio.stop", (command, beat) => addAudio("stop", command, beat)],
]);

/**
 * Compiles a timeline into beats that each hold the full stage state. Commands apply in list order, not time
 * order: a command with an earlier time still sees the cast as the commands before it in the list left it.
 */
export function compileEventScene(scene: EventScene): EventScene {
  const copy = copyData(scene);
  // A scene written directly as beats has nothing to compile and keeps its own duration, if any.
  if (!Array.isArray(copy.timeline)) return copy;

  const beats = new Map<string, SceneBeat>();
  const stage: Stage = { cast: new Map(), background: copy.background ?? null };
  let cursor = 0;
  for (const [index, command] of copy.timeline.entries()) {
    if (!isSceneCommand(command?.type)) {
      throw new Error(`Unknown event scene command '${command?.type ?? ""}' at timeline[${index}]`);
    }
    const at = nonNegative(command.at ?? cursor);
    // The cursor never moves back. After commands at 3 and then 1, a command without a time runs
    // at 3.
    cursor = Math.max(cursor, at);
    if (WAITS.has(command.type)) {
      cursor += nonNegative(command.seconds ?? command.duration);
      continue;
    }
    const beat = beatAt(beats, at);
    applySceneCommand(command, stage, beat);
    // Only fills a gap: a background that the beat already has stays.
    beat.background ??= stage.background;
    // Replaced after each command, so the beat ends up with the cast as its last command left it.
    // The copy keeps later commands from changing earlier beats.
    beat.actors = copyData([...stage.cast.values()]);
  }

  const ordered = [...beats.values()].sort((a, b) => a.at - b.at);
  // A missing or zero tail gives 0.5, and a tiny one such as 0.01 is raised to 0.05.
  const tail = Math.max(MIN_TAIL_SECONDS, nonNegative(copy.tailSeconds) || DEFAULT_TAIL_SECONDS);
  // The cursor counts so that a wait at the end is kept: one beat at 0 followed by a wait of 4
  // lasts 4, not 0.5. An authored duration can lengthen the scene but not shorten it.
  return {
    ...copy,
    beats: ordered,
    duration: Math.max(nonNegative(copy.duration), cursor, (ordered.at(-1)?.at ?? 0) + tail),
  };
}

function isSceneCommand(type: string): boolean {
  return WAITS.has(type) || STAGE_COMMANDS.has(type) || ACTOR_CHANGES.has(type) || BEAT_CHANGES.has(type);
}

function applySceneCommand(command: SceneCommand, stage: Stage, beat: SceneBeat): void {
  STAGE_COMMANDS.get(command.type)?.(command, stage, beat);
  // For a type without a beat change this assigns undefined, which does nothing.
  Object.assign(beat, BEAT_CHANGES.get(command.type)?.(command, beat));

  const change = ACTOR_CHANGES.get(command.type);
  if (!change) return;
  const id = command.actorId ?? command.id ?? "";
  const actor = stage.cast.get(id);
  // The actor must be shown earlier in the list; an earlier time alone is not enough.
  if (!actor) throw new Error(`${command.type} references unknown actor '${id}'`);
  // Setting an existing key keeps its place in the Map, so actors do not change order when they
  // move.
  stage.cast.set(id, change(actor, command));
}

/** Commands share a beat when their times agree to the microsecond. */
function beatAt(beats: Map<string, SceneBeat>, at: number): SceneBeat {
  // The key is rounded but `at` is not: the beat keeps the exact time of its first command.
  const key = at.toFixed(6);
  const beat = beats.get(key) ?? { at, actors: [] };
  beats.set(key, beat);
  return beat;
}

function setBackground(command: SceneCommand, stage: Stage, beat: SceneBeat): void {
  if (command.clearActors === true) stage.cast.clear();
  // A command that names no background clears the current one.
  stage.background = command.background ?? command.asset ?? null;
  beat.background = stage.background;
  beat.seamless = command.seamless === true;
}

function showActor(command: SceneCommand, { cast }: Stage): void {
  const id = requireActorId(command);
  // `id` comes after the payload, so `actorId` wins if the command has both. The old entry is
  // replaced, not merged.
  cast.set(id, { ...commandPayload(command), id });
}

function hideActor(command: SceneCommand, { cast }: Stage): void {
  // Hiding an actor that is not on stage does nothing, but a missing id throws.
  cast.delete(requireActorId(command));
}

function requireActorId(command: SceneCommand): string {
  const id = command.actorId ?? command.id;
  if (!id) throw new Error(`${command.type} requires actorId`);
  return id;
}

/** Starts where the last move ended and faces the direction of travel, unless the command overrides either. */
function move(actor: SceneActor, command: SceneCommand): SceneActor {
  // An actor shown at x 10 and moved to 40 next starts from 40. The facing fields are listed even
  // when undefined, so that they override the ones spread from the old actor.
  return {
    ...actor,
    ...commandPayload(command),
    id: actor.id,
    fromX: command.fromX ?? actor.toX ?? actor.x,
    fromY: command.fromY ?? actor.toY ?? actor.y,
    toX: command.toX ?? command.x ?? actor.toX ?? actor.x,
    toY: command.toY ?? command.y ?? actor.toY ?? actor.y,
    faceX: command.faceX,
    flipX: command.flipX,
  };
}

function speak(command: SceneCommand): Partial<SceneBeat> {
  const { speaker, name, text = "", fallbackText, delay, charactersPerSecond, waitForInput } = command;
  const dialogue = { speaker: speaker ?? name ?? "SYSTEM", text, fallbackText, delay, charactersPerSecond };
  // The field is left out when not given; as undefined it would overwrite the flag of a
  // `wait.input` on the same beat.
  return waitForInput === undefined ? { dialogue } : { dialogue, waitForInput: Boolean(waitForInput) };
}

function fade({ duration, seconds }: SceneCommand): Partial<SceneBeat> {
  return { fadeSeconds: nonNegative(duration ?? seconds ?? DEFAULT_FADE_SECONDS), cut: true };
}

function addAudio(
  kind: EventAudioCommand["kind"],
  command: SceneCommand,
  beat: SceneBeat,
): Partial<SceneBeat> {
  const { name, asset, volume, loop } = command;
  // Builds on the beat's existing list, since the result replaces the whole `audio` field.
  return {
    audio: [...(beat.audio ?? []), { kind, name: name ?? asset ?? null, volume, loop: loop === true }],
  };
}

/** The command without its type, actor and timing fields. */
function commandPayload(command: SceneCommand): Record<string, unknown> {
  // `id` and `duration` stay in the payload, so a balloon keeps its duration.
  const { type: _type, actorId: _actorId, at: _at, seconds: _seconds, ...rest } = command;
  return rest;
}
