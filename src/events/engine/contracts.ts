import type { EventCallContext, EventRuntimeContext, SceneRequest } from "../../data/event-runtime";
import type { EventCommand, GameEventDefinition, GameEventInstance } from "../../data/events";
import type { EventScene } from "../../data/scenes";
import type { DefinitionProblem } from "./conditions";

/** Types shared by the modules of the event engine. */

/** Builds a scene for the requesting event. */
export type SceneFactory = (request: SceneRequest) => EventScene | null | undefined;

/** Events with the scenes that they show. */
export interface EventContent {
  sceneFactories?: Record<string, SceneFactory>;
  scenes?: Record<string, EventScene>;
  events?: readonly GameEventDefinition[];
}

export type EventCallHandler = (args: Record<string, unknown>, context: EventCallContext) => unknown;

/** A named operation that events can call. */
export interface EventCallRegistration {
  handler: EventCallHandler;
  /** "server" calls run only on the server. */
  authority: "client" | "server";
  /** In a replay, "skip" does nothing and "simulate" only notifies `onReplayEffect`. */
  replayPolicy: "skip" | "simulate";
  validateArgs?: (args: Record<string, unknown>) => boolean;
  /** True if the call is not idempotent. */
  effectful: boolean;
}

/** A pet's events and everything that they refer to. */
export interface GameEventRegistry {
  registerEvent(definition: GameEventDefinition): GameEventDefinition;
  registerScene(id: string, scene: EventScene): EventScene;
  registerSceneFactory(id: string, factory: SceneFactory): SceneFactory;
  registerCommonEvent(id: string, commands: EventCommand[]): readonly EventCommand[];
  registerCall(
    name: string,
    handler: EventCallHandler,
    options?: Partial<EventCallRegistration>,
  ): EventCallRegistration;

  getEvent(id: string): GameEventDefinition | undefined;
  getScene(id: string): EventScene | undefined;
  getCommonEvent(id: string): readonly EventCommand[] | undefined;
  getCall(name: string): EventCallRegistration | undefined;

  /** Whether a scene or scene factory has this id. */
  hasScene(id: string): boolean;
  /** A registered scene, or the one that a factory makes for this request. */
  resolveScene(id: string, request: SceneRequest): EventScene | undefined;
  listEventsForSignal(signal: string): GameEventDefinition[];
  /** Reports references to unregistered scenes, events, calls and commands. */
  validateReferences(): DefinitionProblem[];
  /** Whether the event can reach a server-only call. */
  eventRequiresServerAuthority(event: GameEventDefinition | string): boolean;
}

/** The pet's context plus the runtime's own operations. */
export interface InterpreterContext extends EventRuntimeContext {
  enqueueEvent?(eventId: string, command: EventCommand, instance: GameEventInstance): void;
  rescheduleEvent?(command: EventCommand, instance: GameEventInstance): void;
  getVariableContainer?(scope: string): Record<string, unknown>;
  getSwitchContainer?(scope: string): Record<string, boolean>;
}

/** A running event with what it needs to execute commands. */
export interface EventRun {
  registry: GameEventRegistry;
  instance: GameEventInstance;
  context: InterpreterContext;
}

export interface CommandRun extends EventRun {
  command: EventCommand;
}
