/*
 * Defines two events that play a birth scene for a Nilvask of the alien crossover roster and then
 * queue its evolution. Both listen for `pet.evolution.ready`, and the record of the first contact
 * decides between them: one needs it to be missing and completes it, the other needs it to be
 * present. `crossoverBirths` offers them to pets of that roster only, with a factory that builds
 * the host scene from the pet's lineage.
 */
import {
  ALIEN_CROSSOVER_ROSTER,
  FIRST_CONTACT_COMPLETION,
  FIRST_CONTACT_RECORD,
} from "../../data/built-in/crossover/names";
import type { EventCommand, EventCondition, EventScope, GameEventDefinition } from "../../data/events";
import type { Pet } from "../../data/pet";
import type { EventContent } from "../engine/contracts";

export const CROSSOVER_SCENE_IDS = {
  secondHeart: "alien:scene:second-heart",
  hostBirth: "alien:scene:host-birth",
} as const;

/** The group of the events that play a birth scene and then queue the evolution themselves. */
export const BIRTH_EVENT_GROUP = "alien-ruptrel-birth";

interface BirthEvent {
  id: string;
  scope: EventScope;
  conditions: EventCondition[];
  archiveId?: string;
  sceneRef: string;
  calls: EventCommand[];
}

/**
 * The scene is the first command and cannot be cancelled, so the calls that follow, including the
 * one that queues the evolution, come after it.
 */
function birthEvent({ id, scope, conditions, archiveId, sceneRef, calls }: BirthEvent): GameEventDefinition {
  const isNilvask: EventCondition[] = [
    { fact: "pet.rosterId", op: "eq", value: ALIEN_CROSSOVER_ROSTER },
    { fact: "pet.species", op: "eq", value: "Nilvask" },
  ];
  return {
    schemaVersion: 1,
    id,
    version: 1,
    activation: {
      listen: ["pet.evolution.ready"],
      edge: "always",
      when: { all: [...isNilvask, ...conditions] },
    },
    occurrence: { scope, maxRuns: 1, exclusiveGroup: BIRTH_EVENT_GROUP },
    presentation: { priority: 100, safeScreens: ["GAME"], deferWhileSleeping: false },
    replay: { enabled: true, ...(archiveId && { archiveId }), useRecordedChoices: true },
    commands: [
      { id: "scene", type: "scene.play", sceneRef, cancelable: false },
      ...calls,
      { id: "finish", type: "event.complete" },
    ],
  };
}

/**
 * The two events ask for opposite values, so their conditions cannot both hold at once.
 */
function hadFirstContact(value: boolean): EventCondition {
  return { call: "quest.recordCompleted", args: { id: FIRST_CONTACT_RECORD }, op: "eq", value };
}

/**
 * The first cycle is limited to one run per pet and leads only to Ruptrel. The host cycle is
 * limited to one run per generation and takes its target from the event's locals.
 */
const CROSSOVER_BIRTH_EVENTS = [
  birthEvent({
    id: "alien:birth:first-cycle",
    scope: "pet",
    conditions: [{ fact: "runtime.evolutionTarget", op: "eq", value: "Ruptrel" }, hadFirstContact(false)],
    archiveId: FIRST_CONTACT_RECORD,
    sceneRef: CROSSOVER_SCENE_IDS.secondHeart,
    calls: [
      { id: "unlock", type: "call", name: "event.unlockDiscovery", args: { id: "first-cycle-complete" } },
      { id: "record", type: "call", name: "event.completeRecord", args: FIRST_CONTACT_COMPLETION },
      { id: "evolve", type: "call", name: "pet.queueEvolution", args: { name: "Ruptrel" } },
    ],
  }),
  birthEvent({
    id: "alien:birth:host-cycle",
    scope: "generation",
    conditions: [{ fact: "pet.lineageHost", op: "exists" }, hadFirstContact(true)],
    sceneRef: CROSSOVER_SCENE_IDS.hostBirth,
    calls: [
      { id: "evolve", type: "call", name: "pet.queueEvolution", args: { fromLocal: "evolutionTarget" } },
    ],
  }),
];

export function crossoverBirths(pet: Pet): EventContent {
  if (pet.rosterId !== ALIEN_CROSSOVER_ROSTER) return {};
  return {
    events: CROSSOVER_BIRTH_EVENTS,
    sceneFactories: {
      [CROSSOVER_SCENE_IDS.hostBirth]: ({ instance }) => {
        const newborn = pet.ombrixData.find(({ name }) => name === instance?.locals.evolutionTarget);
        const { host, royal } = pet.alienLineage ?? {};
        // `royal` counts only for a human host: a royal human gives "human-royal", any other host
        // gives its own name, and a pet without a lineage gives "human".
        const hostId = host === "human" && royal ? "human-royal" : (host ?? "human");
        // The result is null if the newborn, the roster's story or its scene builder is missing.
        return (newborn && pet.rosterSettings.story?.buildHostBirthScene?.(hostId, newborn)) ?? null;
      },
    },
  };
}
