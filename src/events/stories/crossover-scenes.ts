/*
 * Connects the crossover stories to the rest of the program in two ways: looking up a single scene
 * by its id, and laying the story scenes over a roster record. The roster is copied, not changed,
 * and its own scenes take precedence over the ones added here.
 */
import type { RosterRecord } from "../../data/rosters";
import type { EventScene } from "../../data/scenes";
import { CROSSOVER_SCENE_IDS } from "../built-in/crossover-births";
import { FARM_DECK_EVENT_SCENES } from "./farm-deck-scenes";
import {
  FIRST_CONTACT_LEAP_SCENE,
  FIRST_CONTACT_RECORD_SCENE,
  FIRST_HUMAN_IMPLANTATION_SCENE,
  SECOND_HEART_SCENE,
} from "./first-contact-scenes";
import { buildHostBirthScene, HOST_PREPARATION_SCENES } from "./host-scenes";
import { CROSSOVER_STORY_SCENES } from "./quest-scenes";

/** Everything that the crossover roster plays. The page imports this module on demand. */

export function findStoryScene(id: string | undefined): EventScene | undefined {
  // The record scene stands first, so it would win over a quest scene with the same id. An id that
  // matches nothing gives undefined.
  return [FIRST_CONTACT_RECORD_SCENE, ...CROSSOVER_STORY_SCENES].find((scene) => scene.id === id);
}

/**
 * The order of the spreads decides who wins: scenes that the roster already has replace the
 * defaults, while hostScenes and buildHostBirthScene come after roster.story and so replace
 * whatever it held. A roster without story or eventScenes works too, because spreading undefined
 * adds nothing.
 */
export function addCrossoverScenes(roster: Partial<RosterRecord>): Partial<RosterRecord> {
  // These entries keep their outcomes. Only the copy of the second heart scene that goes into
  // eventScenes has its list emptied.
  const scenes = {
    firstContactLeap: FIRST_CONTACT_LEAP_SCENE,
    firstHumanImplantation: FIRST_HUMAN_IMPLANTATION_SCENE,
    secondHeart: SECOND_HEART_SCENE,
  };
  // The birth event applies this scene's outcomes itself.
  const secondHeart = { ...SECOND_HEART_SCENE, outcomes: [] };
  return {
    ...roster,
    story: {
      ...roster.story,
      scenes: { ...scenes, ...roster.story?.scenes },
      hostScenes: HOST_PREPARATION_SCENES,
      buildHostBirthScene,
    },
    eventScenes: {
      ...FARM_DECK_EVENT_SCENES,
      [CROSSOVER_SCENE_IDS.secondHeart]: secondHeart,
      ...roster.eventScenes,
    },
  };
}
