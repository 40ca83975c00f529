/*
 * Builds the event registry for one pet in a fixed order: built-in content, then the content of
 * the pet's roster settings, then the built-in calls. Built-in content is registered unguarded, so
 * an error there reaches the caller, while a failing roster entry costs just that entry and a
 * warning. Because the built-in content is in place before the roster is read, its scenes and
 * events win when a roster uses the same id.
 */
import type { Pet } from "../data/pet";
import { errorMessage } from "../shared/errors";
import { type EventCreatureRules, registerBuiltInEventCalls } from "./built-in/built-in-calls";
import { BUILT_IN_CONTENT } from "./built-in/built-in-content";
import type { GameEventRegistry } from "./engine/contracts";
import { createGameEventRegistry } from "./engine/registry";

/** Puts together all events that can happen to a creature. */
export function buildEventRegistry(pet: Pet, rules: EventCreatureRules): GameEventRegistry {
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

/** A roster is published without the game; a part of it that is not sound must not keep the creature from loading. */
function registerRosterContent(registry: GameEventRegistry, pet: Pet): void {
  const { eventScenes, commonEvents, gameEvents } = pet.rosterSettings;
  const tryTo = (register: () => void) => {
    try {
      register();
    } catch (error) {
      pet.environment.logger.warn("An event of the roster is left out:", errorMessage(error));
    }
  };
  for (const [id, scene] of Object.entries(eventScenes ?? {})) {
    if (!registry.getScene(id)) tryTo(() => registry.registerScene(id, scene));
  }
  for (const [id, commands] of Object.entries(commonEvents ?? {}))
    tryTo(() => registry.registerCommonEvent(id, commands));
  // The lookup happens outside `tryTo`, so `event?.id` is what keeps a null entry from throwing
  // here.
  for (const event of Array.isArray(gameEvents) ? gameEvents : []) {
    if (!registry.getEvent(event?.id)) tryTo(() => registry.registerEvent(event));
  }
}
