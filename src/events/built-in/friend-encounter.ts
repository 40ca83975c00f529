/*
 * Supplies two events for meeting a friend and the scene that both of them use. Each event plays
 * the scene, completes the quest encounter and then ends. They listen only for "manual", so other
 * code has to start them. `sceneOf` derives the scene's id from the event's id for both the
 * command and the factory, which keeps the two in step.
 */
import type { GameEventDefinition } from "../../data/events";
import type { EventScene, SceneCommand } from "../../data/scenes";
import type { EventContent } from "../engine/contracts";

/** The default event for meeting a friend on a quest; one friend has its own reunion event. */
export const FRIEND_ENCOUNTER_EVENT = "common:friend-encounter";
/**
 * The reunion is archived under this same id, so changing it changes the archive entry too.
 */
export const REUNION_EVENT = "fodekc:friends:pyrrel-reunion";

/**
 * The final walk starts at 8.2 and takes 2.4 seconds, so it ends at 10.6, just before the scene
 * does. Both actors cover 80 units in it, from 18 to 98 and from 56 to 136, and so stay 38 apart.
 * A longer timeline needs a longer duration.
 */
const DURATION_SECONDS = 10.8;

/** The friend stands on the right and looks left; the partner comes from the left. */
const FRIEND = { actorId: "friend", source: "encounter", frames: [0, 1], flipX: false };
/**
 * `flipX: true` makes an actor face right, which is why the friend gets it too in the last beat.
 */
const PARTNER = { actorId: "partner", source: "pet", frames: [0, 1], flipX: true };
const IDLE = { frameInterval: 0.65 };
/**
 * The shorter interval alternates the frames faster, for beats in which an actor walks.
 */
const LIVELY = { frameInterval: 0.55 };

/**
 * The two meet, react, step together and walk off side by side. Each beat shows its actors again to reset the
 * balloons and movement of the previous one.
 */
const TIMELINE: readonly SceneCommand[] = [
  { at: 0, type: "actor.show", ...FRIEND, ...IDLE, x: 58, y: 45 },
  { at: 0, type: "actor.show", ...PARTNER, ...LIVELY, fromX: -34, toX: 16, y: 45, motionDuration: 2.4 },

  { at: 2.6, type: "actor.show", ...PARTNER, ...IDLE, x: 16, y: 45 },
  { at: 2.6, type: "actor.show", ...FRIEND, ...IDLE, x: 58, y: 45 },
  { at: 2.6, type: "balloon.show", actorId: "friend", emotion: "QUESTION", delay: 0.25, duration: 1 },

  { at: 3.9, type: "actor.show", ...PARTNER, ...IDLE, x: 16, y: 45 },
  { at: 3.9, type: "actor.show", ...FRIEND, ...IDLE, x: 58, y: 45 },
  { at: 3.9, type: "balloon.show", actorId: "partner", emotion: "EXCLAMATION", delay: 0.2, duration: 1 },

  { at: 5.2, type: "actor.show", ...PARTNER, ...LIVELY, x: 16, y: 45 },
  { at: 5.2, type: "actor.show", ...FRIEND, ...LIVELY, x: 58, y: 45 },
  { at: 5.2, type: "actor.move", actorId: "partner", toX: 18, toY: 44, motionDuration: 0.8, flipX: true },
  { at: 5.2, type: "actor.move", actorId: "friend", toX: 56, toY: 44, motionDuration: 0.8, flipX: false },

  { at: 6.2, type: "actor.show", ...PARTNER, ...IDLE, x: 18, y: 44 },
  { at: 6.2, type: "actor.show", ...FRIEND, ...IDLE, x: 56, y: 44 },
  { at: 6.2, type: "balloon.show", actorId: "partner", emotion: "HEART", delay: 0.25, duration: 1.6 },
  { at: 6.2, type: "balloon.show", actorId: "friend", emotion: "HEART", delay: 0.25, duration: 1.6 },
  { at: 6.2, type: "audio.se", name: "Happy" },

  { at: 8.2, type: "actor.show", ...PARTNER, ...LIVELY, x: 18, y: 44 },
  { at: 8.2, type: "actor.show", ...FRIEND, ...LIVELY, x: 56, y: 44, flipX: true },
  { at: 8.2, type: "actor.move", actorId: "partner", toX: 98, toY: 45, motionDuration: 2.4, flipX: true },
  { at: 8.2, type: "actor.move", actorId: "friend", toX: 136, toY: 45, motionDuration: 2.4, flipX: true },
];

/**
 * Each scene gets its own array, so adding or removing commands in one does not affect the next.
 * The command objects themselves are shared and must not be changed.
 */
export function buildFriendEncounterScene(id: string): EventScene {
  return { id, duration: DURATION_SECONDS, cancelable: true, timeline: [...TIMELINE] };
}

/**
 * This is built while the module loads and calls `sceneOf` and `friendEvent` from further down.
 * That works because function declarations are hoisted; as constants they could not be used yet.
 */
export const FRIEND_ENCOUNTERS: EventContent = {
  sceneFactories: {
    [sceneOf(FRIEND_ENCOUNTER_EVENT)]: () => buildFriendEncounterScene(sceneOf(FRIEND_ENCOUNTER_EVENT)),
    [sceneOf(REUNION_EVENT)]: () => buildFriendEncounterScene(sceneOf(REUNION_EVENT)),
  },
  events: [
    friendEvent(FRIEND_ENCOUNTER_EVENT, { priority: 10 }),
    friendEvent(REUNION_EVENT, { priority: 30, archiveId: REUNION_EVENT }),
  ],
};

function sceneOf(eventId: string): string {
  return `${eventId}-scene`;
}

function friendEvent(
  id: string,
  { priority, archiveId }: { priority: number; archiveId?: string },
): GameEventDefinition {
  // Without an `archiveId` the spread adds nothing, so `replay` lacks the key instead of holding
  // an undefined value.
  return {
    schemaVersion: 1,
    id,
    version: 1,
    activation: { listen: ["manual"], edge: "always" },
    occurrence: { scope: "unlimited" },
    presentation: { priority, safeScreens: ["ENEMY_SELECT", "GAME"], deferWhileSleeping: false },
    replay: { enabled: true, ...(archiveId && { archiveId }), useRecordedChoices: false },
    commands: [
      { id: "scene", type: "scene.play", sceneRef: sceneOf(id) },
      { id: "complete-encounter", type: "call", name: "quest.completeEncounter", args: {} },
      { id: "finish", type: "event.complete" },
    ],
  };
}
