/*
 * Starts a quest encounter's scene at once if it is present or has no loader. Otherwise the loader
 * is awaited behind a feedback text, and the scene starts afterwards if the pet is still in the
 * same place. The promise stored on the pet marks a load in progress.
 */
import type { Pet } from "../../data/pet";
import type { EventScene } from "../../data/scenes";
import { type EncounterSceneOptions, startEncounterScene } from "../../events/scenes/encounter-scene";
import { showMenuFeedback } from "../presentation/screens";

const LOADING_MS = 5000;
const FAILURE_MS = 1800;

/** Opens the scene of a quest encounter. Long stories are loaded on first use. */
export function startQuestEncounterScene(pet: Pet, options: EncounterSceneOptions): boolean {
  const { scene, sceneLoader: load } = options.encounter;
  if (scene || !load) return startEncounterScene(pet, options);
  // `??=` skips its right side while a promise is stored, so a second press calls no second
  // loader.
  pet._questEncounterSceneLoadPromise ??= openWhenLoaded(pet, options, load);
  return true;
}

/** The scene does not open if the player has navigated elsewhere while it loaded. */
async function openWhenLoaded(
  pet: Pet,
  options: EncounterSceneOptions,
  load: () => Promise<EventScene>,
): Promise<void> {
  const place = navigationKey(pet);
  showMenuFeedback(pet, "LOADING STORY", LOADING_MS);
  try {
    const scene = await load();
    pet.menuFeedback = null;
    if (navigationKey(pet) === place)
      startEncounterScene(pet, { ...options, encounter: { ...options.encounter, scene } });
  } catch (error) {
    pet.environment.logger.error("Failed to load Quest story scene:", error);
    showMenuFeedback(pet, "STORY LOAD FAILED", FAILURE_MS);
  } finally {
    pet._questEncounterSceneLoadPromise = null;
  }
}

/**
 * Null and undefined both join as empty text, so a change between them does not count as
 * navigation.
 */
function navigationKey({ screen, questAdventureId, battleArea, questEnemyIndex }: Pet): string {
  return [screen, questAdventureId, battleArea, questEnemyIndex].join();
}
