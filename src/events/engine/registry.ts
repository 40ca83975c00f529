/*
 * Holds events, scenes, scene factories, common events and calls in maps that belong to one
 * registry. Registration checks an entry, fills in defaults or compiles it where needed, and then
 * stores it under an id that must be new in its map. Lookups read those maps directly. The
 * reference and authority checks pass the registry itself to the walkers, so they see whatever is
 * registered at the time of the call; references can be validated once everything has been added.
 */
import type { EventCommand, GameEventDefinition } from "../../data/events";
import type { EventScene } from "../../data/scenes";
import { deepFreeze, isRecord } from "../../shared/records";
import { compileEventScene } from "../scenes/scene-compiler";
import type { EventCallRegistration, GameEventRegistry, SceneFactory } from "./contracts";
import { validateGameEvent } from "./definitions";
import { findBrokenReferences, serverCallsOf } from "./references";

export function createGameEventRegistry(): GameEventRegistry {
  const events = new Map<string, GameEventDefinition>();
  const scenes = new Map<string, EventScene>();
  const sceneFactories = new Map<string, SceneFactory>();
  const commonEvents = new Map<string, readonly EventCommand[]>();
  const calls = new Map<string, EventCallRegistration>();

  const registry: GameEventRegistry = {
    registerEvent(definition) {
      // Checked before freezing and storing, so a rejected definition leaves the registry as it
      // was.
      const problems = validateGameEvent(definition);
      if (problems.length > 0) {
        const list = problems.map(({ path, message }) => `${path}: ${message}`).join("; ");
        throw new Error(`Invalid event '${definition?.id ?? "<missing>"}': ${list}`);
      }
      return add(events, "game event id", definition.id, deepFreeze(definition));
    },
    registerScene(id, scene) {
      const key = requireId(id, "scene");
      if (!isRecord(scene)) throw new TypeError(`Scene '${key}' must be an object`);
      // The scene is stored under the trimmed key but keeps its own id if it has one, so the two
      // can differ.
      return add(scenes, "scene id", key, deepFreeze(compileEventScene({ ...scene, id: scene.id ?? key })));
    },
    registerSceneFactory(id, factory) {
      const key = requireId(id, "scene factory");
      // Scenes and factories have separate maps, so this clash needs its own check. Registering a
      // scene makes no such check, which lets a scene take over the id of a factory.
      if (scenes.has(key)) throw new Error(`Duplicate scene id: ${key}`);
      return add(sceneFactories, "scene id", key, factory);
    },
    registerCommonEvent(id, list) {
      const key = requireId(id, "common event");
      if (!Array.isArray(list)) throw new TypeError(`Common event '${key}' must contain a command array`);
      return add(commonEvents, "common event id", key, deepFreeze(list));
    },
    registerCall(name, handler, options) {
      // The defaults come before the spread, so an option that is given replaces them.
      const call: EventCallRegistration = {
        handler,
        authority: "client",
        replayPolicy: "skip",
        effectful: true,
        ...options,
      };
      return add(calls, "event call", requireId(name, "event call"), call);
    },

    getEvent: (id) => events.get(id),
    getScene: (id) => scenes.get(id),
    getCommonEvent: (id) => commonEvents.get(id),
    getCall: (name) => calls.get(name),

    hasScene: (id) => scenes.has(id) || sceneFactories.has(id),
    resolveScene(id, request) {
      const registered = scenes.get(id);
      if (registered) return registered;
      // The factory runs on each resolve and its result is compiled again, not stored, so it can
      // depend on the request. A factory that returns null gives undefined.
      const made = sceneFactories.get(id)?.(request);
      return made ? compileEventScene({ ...made, id: made.id ?? id }) : undefined;
    },
    listEventsForSignal: (signal) => [...events.values()].filter((event) => listensTo(event, signal)),
    validateReferences: () => [
      ...[...events].flatMap(([id, event]) =>
        findBrokenReferences(registry, event.commands, `event:${id}.commands`),
      ),
      ...[...commonEvents].flatMap(([id, list]) => findBrokenReferences(registry, list, `common:${id}`)),
    ],
    eventRequiresServerAuthority(event) {
      const definition = typeof event === "string" ? events.get(event) : event;
      return definition !== undefined && serverCallsOf(registry, definition.commands).length > 0;
    },
  };
  return registry;
}

function requireId(id: string, kind: string): string {
  // Ids are trimmed here but not in the lookups, which need the exact trimmed id.
  const key = String(id ?? "").trim();
  if (!key) throw new TypeError(`A ${kind} id is required`);
  return key;
}

function add<Entry>(entries: Map<string, Entry>, kind: string, id: string, entry: Entry): Entry {
  // Throws before the map is changed, so the first entry stays in place.
  if (entries.has(id)) throw new Error(`Duplicate ${kind}: ${id}`);
  entries.set(id, entry);
  return entry;
}

function listensTo({ activation }: GameEventDefinition, signal: string): boolean {
  const listen = activation?.listen ?? [];
  // A string needs its own comparison, because includes on it would match parts: "care.fed"
  // includes "care".
  if (typeof listen === "string") return listen === signal || listen === "*";
  return listen.includes(signal) || listen.includes("*");
}
