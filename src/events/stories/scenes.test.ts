/*
 * Checks the finished story as data, without playing it. Fixed counts notice a lost or extra beat,
 * every story encounter must lead to a scene with the right background, and no actor may stay out
 * of sight. The last test runs `buildScene` on a tiny timeline to pin down how an actor rests
 * after a walk.
 */
import { expect, it } from "vitest";
import { CROSSOVER_ROSTER } from "../../data/built-in/crossover/roster";
import type { EventScene } from "../../data/scenes";
import { findStoryScene } from "./crossover-scenes";
import { ADVENTURE_SKARRIB_AFTER_SCENE, ADVENTURE_SKARRIB_OPENING_SCENE } from "./episode-scenes";
import { FIRST_CONTACT_RECORD_SCENE } from "./first-contact-scenes";
import { CROSSOVER_STORY_SCENES } from "./quest-scenes";
import { at, buildScene, enter, IDLE, move, RUN, sound } from "./script";
import { listAllScenes } from "./testing";

const SCREEN = 96;
const MIN_VISIBLE = 8;

/**
 * Enemies given as plain strings are dropped, so the 50 expected below counts only those written
 * out as objects.
 */
const encounters = (CROSSOVER_ROSTER.questAdventures ?? [])
  .flatMap(({ areas }) => areas.flatMap(({ enemies = [] }) => enemies))
  .filter((enemy) => typeof enemy !== "string");

function measure(...scenes: EventScene[]) {
  const beats = scenes.flatMap((scene) => scene.beats ?? []);
  return { beats: beats.length, messages: beats.filter(({ dialogue }) => dialogue?.text).length };
}

it("has the whole story", () => {
  const { ombrixData, eggOptions, questAdventures } = CROSSOVER_ROSTER;
  expect(
    [ombrixData, eggOptions, questAdventures, encounters, CROSSOVER_STORY_SCENES].map((list) => list?.length),
  ).toEqual([22, 3, 10, 50, 23]);
  // Equal numbers mean that each shot of the adventures carries one line of text.
  expect(measure(...CROSSOVER_STORY_SCENES)).toEqual({ beats: 58, messages: 58 });
  expect(measure(FIRST_CONTACT_RECORD_SCENE)).toEqual({ beats: 29, messages: 13 });
  expect(FIRST_CONTACT_RECORD_SCENE.beats?.at(-1)?.at).toBe(95);
  expect(measure(ADVENTURE_SKARRIB_OPENING_SCENE)).toEqual({ beats: 49, messages: 46 });
  expect(ADVENTURE_SKARRIB_OPENING_SCENE.duration).toBe(159);
  expect(measure(ADVENTURE_SKARRIB_AFTER_SCENE)).toEqual({ beats: 6, messages: 5 });
});

it("has a scene for every story encounter, on the background that the quest menu shows", () => {
  const told = encounters.filter(({ type }) => type === "Story");
  // A missing scene yields undefined here, which does not match a named background.
  expect(told.map(({ sceneId }) => findStoryScene(sceneId)?.background)).toEqual(
    told.map(({ sceneBackground }) => sceneBackground),
  );
});

it("brings every actor onto the screen", () => {
  const unseen = listAllScenes().flatMap(({ id, beats = [] }) => {
    const actors = beats.flatMap((beat) => beat.actors ?? []);
    // An actor counts as seen if its path overlaps the screen by 8 pixels. A walk from 108 to 64
    // passes, as 64 is at most 88; standing at -34 fails, as -34 + 32 is below 8.
    const seen = actors.filter(
      ({ x = 0, fromX = x, toX = x, drawSize = 32 }) =>
        Math.min(fromX, toX) <= SCREEN - MIN_VISIBLE && Math.max(fromX, toX) + drawSize >= MIN_VISIBLE,
    );
    // One visible beat is enough, so actors may wait or leave outside the screen.
    return actors
      .filter((actor) => !seen.some((other) => other.id === actor.id))
      .map((actor) => `${id}: ${actor.id}`);
  });
  expect(unseen).toEqual([]);
});

it("leaves an actor where its walk ended, until it moves again", () => {
  const actor = { actorId: "walker" };
  const { beats = [] } = buildScene(
    {},
    at(0, enter(actor, RUN, [-30, 20], 47, 1)),
    at(2, sound("Event")),
    at(4, move(actor, 60, 1)),
  );
  // The sound at 2 seconds does not touch the walker, so that beat shows it resting.
  const [, resting, moving] = beats.map(({ actors }) => actors?.[0]);
  expect(resting).toMatchObject({ x: 20, y: 47, flipX: true, frames: IDLE });
  expect(resting).not.toHaveProperty("toX");
  expect(moving).toMatchObject({ fromX: 20, toX: 60 });
});
