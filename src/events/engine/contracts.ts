import type { EventCallContext, EventRuntimeContext, SceneRequest } from "../../data/event-runtime";
import type { EventCommand, GameEventDefinition, GameEventInstance } from "../../data/events";
import type { EventScene } from "../../data/scenes";
import type { DefinitionProblem } from "./conditions";

/** What the parts of the event engine know of each other. */

/** Draws up a scene for the event that asks for it. */
export type SceneFactory = (request: SceneRequest) => EventScene | null | undefined;

/** Events with the scenes that they show. */
export interface EventContent {
  sceneFactories?: Record<string, SceneFactory>;
  scenes?: Record<string, EventScene>;
  events?: readonly GameEventDefinition[];
}

export type EventCallHandler = (args: Record<string, unknown>, context: EventCallContext) => unknown;

/** Does a command of a type that the interpreter does not know. */
export type EventCommandHandler = (run: CommandRun) => unknown;

/** Something that events can have done by its name. */
export interface EventCall {
  handler: EventCallHandler;
  /** "server": only the server does it. */
  authority: "client" | "server";
  /** What a replay does instead: nothing, or only tell of it. */
  replayPolicy: "skip" | "simulate";
  validateArgs?: (args: Record<string, unknown>) => boolean;
  /** True: done twice, it changes things twice. */
  effectful: boolean;
}

/** The events of one creature and everything that they name. */
export interface GameEventRegistry {
  registerEvent(definition: GameEventDefinition): GameEventDefinition;
  registerScene(id: string, scene: EventScene): EventScene;
  registerSceneFactory(id: string, factory: SceneFactory): SceneFactory;
  registerCommonEvent(id: string, commands: EventCommand[]): readonly EventCommand[];
  registerCall(name: string, handler: EventCallHandler, options?: Partial<EventCall>): EventCall;
  registerCommand(type: string, handler: EventCommandHandler): EventCommandHandler;

  getEvent(id: string): GameEventDefinition | undefined;
  getScene(id: string): EventScene | undefined;
  getCommonEvent(id: string): readonly EventCommand[] | undefined;
  getCall(name: string): EventCall | undefined;
  getCommand(type: string): EventCommandHandler | undefined;

  /** Whether `resolveScene` can answer. */
  hasScene(id: string): boolean;
  /** A registered scene, or the one that a factory makes for this request. */
  resolveScene(id: string, request: SceneRequest): EventScene | undefined;
  listEventsForSignal(signal: string): GameEventDefinition[];
  /** Lists what events and common events name although nobody registered it. */
  validateReferences(): DefinitionProblem[];
  /** Whether the event can come to a call that only the server does. */
  eventRequiresServerAuthority(event: GameEventDefinition | string): boolean;
}

/** What an event reaches beyond itself: the creature, and the engine that runs it. */
export interface InterpreterContext extends EventRuntimeContext {
  enqueueEvent?(eventId: string, command: EventCommand, instance: GameEventInstance): void;
  rescheduleEvent?(command: EventCommand, instance: GameEventInstance): void;
  getVariableContainer?(scope: string): Record<string, unknown>;
  getSwitchContainer?(scope: string): Record<string, boolean>;
}

/** One event on its way through its commands. */
export interface EventRun {
  registry: GameEventRegistry;
  instance: GameEventInstance;
  context: InterpreterContext;
}

export interface CommandRun extends EventRun {
  command: EventCommand;
}
