/*
 * Compiles small timelines and checks the beats, duration and errors that come out. The helpers
 * take commands as arguments and return the scene, its beats or just the beat times. The cases
 * follow the compiler's rules: when a command happens, what the cast looks like at that time, and
 * which effects gather on one beat.
 */
import { describe, expect, it } from "vitest";
import type { SceneCommand } from "../../data/scenes";
import { compileEventScene } from "./scene-compiler";

const compile = (...timeline: SceneCommand[]) => compileEventScene({ timeline });
const beatsOf = (...timeline: SceneCommand[]) => compile(...timeline).beats ?? [];
const times = (...timeline: SceneCommand[]) => beatsOf(...timeline).map((beat) => beat.at);

const hero: SceneCommand = { type: "actor.show", actorId: "hero", x: 10, y: 40 };

describe("a compiled scene", () => {
  it("has the full stage state in each beat", () => {
    const scene = compileEventScene({
      background: "bg.png",
      timeline: [
        { type: "background.set", background: "a.png" },
        { type: "actor.show", actorId: "x", x: 10 },
        { type: "wait.seconds", seconds: 2 },
        { type: "actor.move", actorId: "x", x: 40 },
        { type: "message.show", at: 3, text: "Hello" },
      ],
    });
    // The last beat is at 3 and the default tail adds 0.5, which is later than the wait's end at
    // 2.
    expect(scene.duration).toBe(3.5);
    // The message does not touch the cast, so the beat at 3 repeats the actor as the move left it.
    expect(scene.beats).toMatchObject([
      { at: 0, background: "a.png", actors: [{ id: "x", x: 10 }] },
      { at: 2, background: "a.png", actors: [{ id: "x", fromX: 10, toX: 40 }] },
      {
        at: 3,
        background: "a.png",
        actors: [{ fromX: 10, toX: 40 }],
        dialogue: { speaker: "SYSTEM", text: "Hello" },
      },
    ]);
  });

  it("recompiles to the same beats and shares no objects with its source", () => {
    const timeline = [{ ...hero, frames: [0, 1] }];
    const scene = compileEventScene({ timeline });
    // The result still has its timeline, so this compiles it again. The first duration then acts
    // as a lower limit and must not grow.
    expect(compileEventScene(scene)).toEqual(scene);
    // Changes a nested array and the timeline of the result. Both would show up in the source if
    // the copy were shallow.
    scene.beats?.[0]?.actors?.[0]?.frames?.push(2);
    scene.timeline?.pop();
    expect(timeline).toEqual([{ ...hero, frames: [0, 1] }]);
  });

  it("copies a scene that was written as beats", () => {
    const scene = { id: "still", beats: [{ at: 0, sound: "Happy" }] };
    // Without a timeline the scene comes back as written, with no duration added.
    expect(compileEventScene(scene)).toEqual(scene);
    expect(compileEventScene(scene).beats?.[0]).not.toBe(scene.beats[0]);
  });

  it("without commands has no beats and still lasts a moment", () => {
    // With no beat to measure from, the tail of 0.5 counts from 0.
    expect(compile()).toMatchObject({ beats: [], duration: 0.5 });
  });
});

describe("the time of a command", () => {
  it.each([
    [[1, 1.0000001], [1]],
    [
      [1, 1.000001],
      [1, 1.000001],
    ],
    [
      [2, -1],
      [0, 2],
    ],
  ])("at %o gives beats at %o", (given, expected) => {
    // Times are compared to six decimals: 1.0000001 joins the beat at 1, while 1.000001 gets its
    // own. A negative time becomes 0, and beats are sorted even if the commands were not.
    // `wait.input` is used because it makes a beat, unlike the timed waits.
    expect(times(...given.map((at) => ({ type: "wait.input", at })))).toEqual(expected);
  });

  it("follows the wait before it", () => {
    // The audio wait has no time of its own, so it runs from 3 to 5 and the last command lands at
    // 5.
    expect(
      times({ type: "wait.input", at: 3 }, { type: "wait.audio", duration: 2 }, { type: "wait.input" }),
    ).toEqual([3, 5]);
  });
});

describe("the cast", () => {
  it("continues from where the last move ended, resetting the facing", () => {
    const beats = beatsOf(
      { ...hero, flipX: true },
      { type: "actor.move", actorId: "hero", at: 1, toX: 30, faceX: 96 },
      { type: "actor.jump", id: "hero", at: 2, toY: 20 },
    );
    // The jump starts at 30, where the move ended, while `x` stays 10 because neither command sets
    // it. `toEqual` ignores undefined fields, so the absent `flipX` and `faceX` show that the old
    // facing was reset.
    expect(beats[2]?.actors?.[0]).toEqual({
      id: "hero",
      action: "jump",
      x: 10,
      y: 40,
      fromX: 30,
      toX: 30,
      fromY: 40,
      toY: 20,
    });
  });

  it("fully replaces an actor that is shown again, keeping its order", () => {
    const beats = beatsOf(
      hero,
      { ...hero, actorId: "friend" },
      { type: "balloon.show", actorId: "hero", emotion: "HEART" },
      { ...hero, at: 1, x: 5 },
    );
    // The balloon is on the first beat only; showing the actor again drops it, as nothing of the
    // old entry is merged.
    expect(beats[0]?.actors?.[0]?.balloon).toEqual({ emotion: "HEART" });
    expect(beats[1]?.actors).toEqual([
      { id: "hero", x: 5, y: 40 },
      { id: "friend", x: 10, y: 40 },
    ]);
  });

  it("is cleared by a background with clearActors", () => {
    const beats = beatsOf(
      hero,
      { type: "background.set", at: 1, asset: "sea.png" },
      { type: "background.set", at: 2, asset: "sky.png", clearActors: true },
    );
    // The background at 1 keeps the actor, and the one at 2 removes it from that same beat.
    expect(beats.map((beat) => beat.actors?.length)).toEqual([1, 1, 0]);
  });

  it("changes between still frames and cycles", () => {
    const beats = beatsOf(
      hero,
      { type: "actor.frame", actorId: "hero", frame: 4 },
      { type: "actor.animate", actorId: "hero", at: 1, frames: [0, 2] },
    );
    // The first two commands share time 0 and so one beat. Starting a cycle must unset the still
    // frame, and the reverse.
    expect(beats.map((beat) => beat.actors?.[0])).toMatchObject([
      { frame: 4 },
      { frame: undefined, frames: [0, 2] },
    ]);
  });
});

it("collects effects and sounds on the beat of their time", () => {
  const [beat] = beatsOf(
    { type: "effect.fade" },
    { type: "effect.shake", strength: 2 },
    { type: "effect.blackout" },
    { type: "audio.bgm", asset: "theme", loop: true },
    { type: "audio.stop" },
  );
  // The five commands have no time, so they meet on one beat at 0. Sounds add up in list order,
  // while each effect fills its own field.
  expect(beat).toMatchObject({
    fadeSeconds: 0.45,
    cut: true,
    shake: { strength: 2 },
    blackout: true,
    audio: [
      { kind: "bgm", name: "theme", loop: true },
      { kind: "stop", name: null, loop: false },
    ],
  });
});

// `constructor` is a name that plain objects inherit, so it would pass as known if the commands
// were looked up in an object instead of a Map.
it.each<[SceneCommand, string]>([
  [{ type: "actor.fly" }, "Unknown event scene command 'actor.fly' at timeline[0]"],
  [{ type: "constructor" }, "Unknown event scene command 'constructor' at timeline[0]"],
  [{ type: "actor.hide" }, "actor.hide requires actorId"],
  [{ type: "balloon.show", actorId: "ghost" }, "balloon.show references unknown actor 'ghost'"],
])("rejects %o", (command, message) => {
  expect(() => compile(command)).toThrow(message);
});
