/*
 * Collects story scenes from several modules into one flat array. Most are imported ready-made;
 * the birth scenes are built on each call, one for each next evolution of Nilvask that has a
 * species entry and for which the builder returns a scene.
 */
import { CROSSOVER_SPECIES } from "../../data/built-in/crossover/species";
import type { EventScene } from "../../data/scenes";
import { ADVENTURE_SKARRIB_AFTER_SCENE, ADVENTURE_SKARRIB_OPENING_SCENE } from "./episode-scenes";
import { FARM_DECK_EVENT_SCENES } from "./farm-deck-scenes";
import { FIRST_CONTACT_RECORD_SCENE } from "./first-contact-scenes";
import { buildHostBirthScene, HOST_PREPARATION_SCENES } from "./host-scenes";
import { CROSSOVER_STORY_SCENES } from "./quest-scenes";

/** Every authored scene; the record stands for the three scenes of the first contact. */
export function listAllScenes(): EventScene[] {
  const larvae = CROSSOVER_SPECIES.find(({ name }) => name === "Nilvask")?.nextEvolutions ?? [];
  // A route without requirements destructures an empty object instead of throwing.
  const births = larvae.flatMap(({ name, requirements: { alienHost, alienRoyal } = {} }) => {
    const newborn = CROSSOVER_SPECIES.find((species) => species.name === name);
    // A set alienRoyal takes precedence, so alienHost is then ignored.
    const scene = newborn && buildHostBirthScene(alienRoyal ? "human-royal" : String(alienHost), newborn);
    // flatMap removes the empty arrays, so the result holds no undefined scenes.
    return scene ? [scene] : [];
  });
  return [
    FIRST_CONTACT_RECORD_SCENE,
    ...Object.values(FARM_DECK_EVENT_SCENES),
    ...CROSSOVER_STORY_SCENES,
    ...Object.values(HOST_PREPARATION_SCENES),
    ...births,
    ADVENTURE_SKARRIB_OPENING_SCENE,
    ADVENTURE_SKARRIB_AFTER_SCENE,
  ];
}
