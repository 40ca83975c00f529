/*
 * Fills one event registry for a pet, first with the built-in content, then with the pet's roster
 * content, then with the calls that built-in events use. The order decides conflicts: a roster
 * scene or event whose id is already registered is passed over. Errors from built-in content
 * propagate to the caller, while those from roster registration are logged and skipped.
 */
import type { Pet } from "../data/pet";
import { errorMessage } from "../shared/errors";
import { type EventPetRules, registerBuiltInEventCalls } from "./built-in/built-in-calls";
import { BUILT_IN_CONTENT } from "./built-in/built-in-content";
import type { GameEventRegistry } from "./engine/contracts";
import { createGameEventRegistry } from "./engine/registry";

/** Builds the registry of all built-in and roster events for a pet. */
export function buildEventRegistry(pet: Pet, rules: EventPetRules): GameEventRegistry {
  const registry = createGameEventRegistry();
  for (const contentFor of BUILT_IN_CONTENT) {
    const { sceneFactories = {}, scenes = {}, events = [] } = contentFor(pet);
    for (const [id, factory] of Object.entries(sceneFactories)) registry.registerSceneFactory(id, factory);
    for (const [id, scene] of Object.entries(scenes)) registry.registerScene(id, scene);
    for (const event of events) registry.registerEvent(event);
  }
  registerRosterContent(registry, pet);
  registerBuiltInEventCalls(registry, pet, rules);
  return registry;
}

/** Rosters are published separately from the game, so invalid content must not stop the pet from loading. */
function registerRosterContent(registry: GameEventRegistry, pet: Pet): void {
  const { eventScenes, commonEvents, gameEvents } = pet.rosterSettings;
  // Wraps a single registration, so one bad entry costs only itself and the loops go on to the
  // next.
  const tryRegister = (register: () => void) => {
    try {
      register();
    } catch (error) {
      pet.environment.logger.warn("Skipping invalid roster event content:", errorMessage(error));
    }
  };
  for (const [id, scene] of Object.entries(eventScenes ?? {})) {
    if (!registry.getScene(id)) tryRegister(() => registry.registerScene(id, scene));
  }
  for (const [id, commands] of Object.entries(commonEvents ?? {}))
    tryRegister(() => registry.registerCommonEvent(id, commands));
  // A value that is not an array counts as no events, and `event?.id` lets a null entry reach the
  // guarded registration instead of throwing here.
  for (const event of Array.isArray(gameEvents) ? gameEvents : []) {
    if (!registry.getEvent(event?.id)) tryRegister(() => registry.registerEvent(event));
  }
}
