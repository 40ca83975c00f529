/**
 * Shows story scenes as strips with one frame per beat: ?story=farm-deck,episode or ?story=all
 * A scene is shown if its id contains one of the words. Lines that need a second page are logged.
 */

import { petScreens } from "../src/app/pet/device-screens";
import type { VPet } from "../src/core/vpet";
import type { RosterRecord } from "../src/data/rosters";
import type { EventScene } from "../src/data/scenes";
import { applyBeatBackground, startEncounterScene } from "../src/events/scenes/encounter-scene";
import { beatHold } from "../src/events/scenes/scene-timing";
import { listAllScenes } from "../src/events/stories/testing";
import { CanvasRenderer } from "../src/render/canvas-renderer";
import { drawOmbrix } from "../src/render/draw-device";
import { pause } from "../src/shared/pause";

const SIZE = 96;
/**
 * Seconds before the end of a beat at which its frame is taken if its dialogue passes on without
 * input.
 */
const FADE_SECONDS = 0.5;
const LOAD_MS = 40;
const LOAD_ROUNDS = 4;
/** Where in a beat without dialogue its frame is taken. */
const MID_BEAT = 0.6;

/**
 * Scenes are shown one after another on a single renderer, so images loaded for one are there for
 * the next.
 */
export async function showStories(
  option: (name: string, fallback: string) => string,
  roster: RosterRecord | null,
  makePet: () => VPet,
): Promise<void> {
  const words = option("story", "all").replace(/^all$/, "").split(",");
  const scale = Number(option("scale", "2"));
  const renderer = new CanvasRenderer(document.createElement("canvas"), document.createElement("canvas"));
  renderer.setRosterSettings(roster);

  // Places the scene on each beat by hand instead of ticking the pet, so no beat depends on the
  // time spent in those before it.
  async function showScene(scene: EventScene): Promise<void> {
    const pet = makePet();
    startEncounterScene(pet, { encounter: { type: "Story", scene } });
    const { questEncounterScene: state } = pet;
    if (!state) return;
    const beats = scene.beats ?? [];
    const figure = document.body.appendChild(document.createElement("figure"));
    for (const [beatIndex, { at, dialogue, waitForInput }] of beats.entries()) {
      const end = beatHold(scene, beatIndex);
      // A beat without dialogue from 2 to 4 seconds is taken at 3.2. Dialogue that waits for input
      // is taken at the end, 4, and dialogue that does not at 3.5.
      Object.assign(state, {
        beatIndex,
        timer: dialogue ? end - (waitForInput === false ? FADE_SECONDS : 0) : at + (end - at) * MID_BEAT,
      });
      // Needed because the timer jumps: without a tick, the background would stay that of an
      // earlier beat. It must follow the assignment, which sets the beat.
      applyBeatBackground(pet, state);
      // Drawing requests images that arrive later, so each beat is drawn four times, 40
      // milliseconds apart, and the last drawing is kept.
      for (let round = 0; round < LOAD_ROUNDS; round++) {
        // Shows the whole line at once instead of letter by letter.
        state.dialogueChars = Number.MAX_SAFE_INTEGER;
        drawOmbrix(renderer, pet, { screens: petScreens, popups: [] }, { menuIndex: -1 });
        await pause(LOAD_MS);
      }
      if (dialogue && (state.dialoguePages?.length ?? 0) > 1)
        console.log(`More than one page: ${dialogue.text}`);
      // Each beat gets its own canvas, as the next one overwrites the buffer.
      const frame = Object.assign(document.createElement("canvas"), { width: SIZE, height: SIZE });
      frame.getContext("2d")?.drawImage(renderer.bufferCanvas, 0, 0);
      frame.style.cssText = `position: static; width: ${SIZE * scale}px; image-rendering: pixelated`;
      figure.append(frame);
    }
    figure.append(document.createElement("br"), scene.id ?? "");
  }

  for (const scene of listAllScenes())
    if (words.some((word) => scene.id?.includes(word))) await showScene(scene);
}
