/*
 * Checks scene playback by its results: actor boxes, recorded draw calls, fade amounts, dialogue
 * pages and what taps leave on the pet. Most cases open a scene with `watch` and use its `at` to
 * jump to a moment by setting the timers, instead of letting time run. The recording renderer
 * takes the place of a browser canvas, and the tap cases assume a 96 × 96 screen.
 */
import { describe, expect, it } from "vitest";
import { testPet } from "../../core/testing";
import type { SceneActor, SceneBeat } from "../../data/scenes";
import { advanceQuestEncounterScene, startEncounterScene } from "../../events/scenes/encounter-scene";
import { testRenderer, testTapper } from "../testing";
import { paginateDialogue } from "./dialogue-box";
import { actorBox } from "./scene-actors";
import { sceneFadeAmount } from "./scene-effects";
import { shownBeat } from "./shown-beat";
import { storyScene } from "./story-scene";

/** A pet in a scene made of these beats, each one second long. */
function watch(...beats: Partial<SceneBeat>[]) {
  const pet = testPet("Brindle");
  // A beat starts at its index in seconds, unless it brings its own `at`, which the spread lets
  // win.
  const scene = {
    duration: beats.length,
    beats: beats.map((beat, at) => ({ at, ...beat })),
  };
  startEncounterScene(pet, { encounter: { name: "Tufflet", scene } });
  if (!pet.questEncounterScene) throw new Error("no scene");
  const { renderer, drawn } = testRenderer();
  // Changes the pet's open scene in place, so a later `storyScene.draw` sees the same moment. The
  // beat does not follow from the timer: `at(1, 0)` is the end of the first beat and `at(1, 1)`
  // the start of the second.
  const at = (timer: number, beatIndex = 0) => {
    const { questEncounterScene: open } = pet;
    const shown = open && shownBeat(Object.assign(open, { timer, animationTimer: timer, beatIndex }));
    if (!shown) throw new Error("no beat");
    return shown;
  };
  return { pet, scene: pet.questEncounterScene, renderer, drawn, at };
}

describe("an actor", () => {
  // Each box lists only the fields that matter to its case. The beat lasts one second, so 0.5 is
  // halfway: the motion from 0 to 20 has reached 10, and the jump has risen 18 pixels from y = 50.
  it.each<[string, Partial<SceneActor>, number, object]>([
    ["stands still", { x: 10, y: 45 }, 0.5, { x: 10, y: 45, w: 32, h: 32 }],
    ["is halfway along its motion", { fromX: 0, toX: 20, y: 4 }, 0.5, { x: 10, y: 4 }],
    [
      "waits for its motion delay",
      { fromX: 0, toX: 20, motionDelay: 0.4, motionDuration: 0.2 },
      0.4,
      { x: 0 },
    ],
    ["peaks in the middle of a jump", { y: 50, action: "jump" }, 0.5, { y: 32 }],
  ])("%s", (_, actor, time, box) => {
    const { renderer, at } = watch({ actors: [{ id: "a", ...actor }] });
    expect(actorBox(renderer, { id: "a", ...actor }, at(time))).toMatchObject(box);
  });

  it("shows its balloon for the given delay and duration", () => {
    const balloon = { emotion: "angry", delay: 0.25, duration: 0.5 };
    const { pet, renderer, drawn, at } = watch({ actors: [{ id: "a", source: "pet", balloon }] });
    // The balloon shows from 0.25 up to, but not including, 0.25 + 0.5 = 0.75. The times lie on
    // both sides of each limit.
    const shows = [0.2, 0.25, 0.74, 0.75].map((time) => {
      // Empties the array in place, because the renderer's canvases keep pushing to this same one.
      drawn.length = 0;
      at(time);
      storyScene.draw(renderer, pet);
      return drawn.includes("Balloon.png");
    });
    expect(shows).toEqual([false, true, true, false]);
  });
});

it("fades when the background changes, but not while dialogue is unread", () => {
  const { at } = watch({ background: "a.png" }, { background: "b.png" }, { background: "b.png" });
  // Timer and beat index. The first beat fades in from black, and is clear at 0.5 because a fade
  // takes 0.45 seconds. At 1 the screen is black on both sides of the change. At 2 the second beat
  // ends without a fade, as the third has the same background.
  const moments = [[0], [0.5], [1, 0], [1, 1], [2, 1]] as const;
  const amounts = moments.map(([timer, beatIndex]) => sceneFadeAmount(at(timer, beatIndex)));
  expect(amounts).toEqual([1, 0, 1, 1, 0]);
  // The background changes here too, but the dialogue keeps the first beat from fading out.
  const talk = watch({ dialogue: { text: "Hello" } }, { background: "b.png" });
  expect(sceneFadeAmount(talk.at(1))).toBe(0);
});

it("wraps long text into pages of three lines and splits overlong words", () => {
  // Width is counted in characters, so a line holds five. "sixseven" splits after "sixse", which
  // fills the second page's third line and leaves "ven" for a new page.
  const pages = paginateDialogue("one two three four five sixseven", 5, (text) => text.length);
  expect(pages).toEqual(["one\ntwo\nthree", "four\nfive\nsixse", "ven"]);
  // Empty text still makes one page, so there is a page to show.
  expect(paginateDialogue("", 5, (text) => text.length)).toEqual([""]);
});

it("pages through the dialogue before advancing the beat", () => {
  const { pet, scene, renderer, at } = watch({ dialogue: { text: "word ".repeat(60) } }, {});
  // A fixed 4 pixels per character makes the page breaks independent of the font's image.
  renderer.font.getTextWidth = (text) => 4 * text.length;
  at(0.9);
  storyScene.draw(renderer, pet);
  const pageCount = scene.dialoguePages?.length ?? 0;
  expect(pageCount).toBeGreaterThan(1);
  // Each page takes two presses: one to finish typing, one to advance.
  for (let press = 0; press < 2 * pageCount; press += 1) {
    expect(scene.beatIndex).toBe(0);
    advanceQuestEncounterScene(pet);
    storyScene.draw(renderer, pet);
  }
  expect(scene.beatIndex).toBe(1);
});

describe("a tap", () => {
  it("confirms a choice at once", () => {
    const { pet, scene, renderer } = watch({});
    scene.eventChoice = { options: [{ id: "stay" }, { id: "leave" }], selectedIndex: 0 };
    // Two options put the rows at y = 70 and y = 81, each 11 high, so y = 85 is in the second row,
    // index 1.
    expect(testTapper({ QUEST_ENCOUNTER: storyScene }, renderer).tap(pet, 48, 85).hit).toBe("EVENT_CHOICE_1");
    expect(pet._questEncounterSceneResult).toMatchObject({ type: "choice", value: "leave" });
  });

  it("increments a number and submits it", () => {
    const { pet, scene, renderer } = watch({});
    scene.eventNumberInput = { min: 0, max: 50, step: 1, value: 7 };
    const finger = testTapper({ QUEST_ENCOUNTER: storyScene }, renderer);
    expect(storyScene.speak?.(pet, renderer)).toBe("Number: 07");
    // The increment button spans x = 68 to 82 and the confirm button x = 30 to 66, both from y =
    // 78 to 88. The first tap turns 7 into 8 and the second submits it.
    finger.tap(pet, 75, 82);
    finger.tap(pet, 48, 82);
    expect(pet._questEncounterSceneResult).toMatchObject({ type: "number", value: 8 });
  });
});
