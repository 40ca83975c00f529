import { ALIEN_CROSSOVER_ROSTER } from "../../data/built-in/crossover/names";
import type { RosterRecord } from "../../data/rosters";
import type { EventScene } from "../../data/scenes";
import { lazy } from "../../shared/lazy";

const loadCrossoverScenes = lazy(() => import("../../events/stories/crossover-scenes"));

export const loadAdventureQuestScenes = lazy(() => import("../../events/stories/episode-scenes"));

/** Loads the scene of a crossover story encounter. */
export async function loadStoryScene(id: string): Promise<EventScene> {
  const scene = (await loadCrossoverScenes()).findStoryScene(id);
  if (!scene) throw new Error(`Unknown story scene: ${id}`);
  return scene;
}

/** Adds the scenes that a roster's pets can need at any tick, and so cannot wait for. */
export async function withStoryScenes(roster: Partial<RosterRecord>): Promise<Partial<RosterRecord>> {
  return roster.id === ALIEN_CROSSOVER_ROSTER
    ? (await loadCrossoverScenes()).addCrossoverScenes(roster)
    : roster;
}
