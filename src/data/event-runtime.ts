import type {
  AccountEventProgress,
  EventCommand,
  EventInstanceStatus,
  EventMode,
  EventSubject,
  EventWait,
  GameEventDefinition,
  GameEventInstance,
  GameEventState,
} from "./events";
import type { PetFields } from "./pet-fields";
import type { EventScene } from "./scenes";
import type { SignalPayload } from "./signals";

/** The creature as its events ask about it. */
export interface EventPet extends PetFields {
  /** How many such creatures the player has; whoever knows the storage installs it. */
  countEventStorageSpecies?: ((query: Record<string, unknown> | string) => number) | null;
}

/** A question that conditions put to the creature. */
export type EventConditionCall = (args: Record<string, unknown>, context: EventConditionContext) => unknown;

/** What an event shows a scene for. */
export interface SceneRequest {
  pet: EventPet;
  command: EventCommand;
  instance: GameEventInstance;
}

export type EventFactReader = (context: EventConditionContext) => unknown;

/** What conditions look at. */
export interface EventConditionContext {
  pet?: Partial<EventPet>;
  signal?: string;
  payload?: SignalPayload;
  /** True for what happened while nobody watched. */
  offline?: boolean;
  nowMs?: number;
  /** A zone's name; absent for the device's own clock. */
  timezone?: string;
  /** The event that asks, and its local variables. */
  event?: GameEventInstance;
  locals?: Record<string, unknown>;
  eventState?: GameEventState;
  accountEventProgress?: AccountEventProgress;
  account?: { energy?: number; bits?: number; records?: Record<string, unknown> };
  conditionCalls?: Record<string, EventConditionCall>;
  factReaders?: Record<string, EventFactReader>;
  previousFacts?: Record<string, unknown>;
  previousContext?: EventConditionContext;
}

export interface EventSignalContext extends EventConditionContext {
  /** Whom the signal is about; only events for the same subject hear it. */
  subject?: EventSubject;
}

/** Puts a command on the screen; false when there is nothing to show, which fails the event. */
export type EventPresenter = (
  command: EventCommand,
  instance: GameEventInstance,
  /** Given when the command was already showing before a reload. */
  resumed?: { resumed: true; wait: EventWait },
) => boolean;

export interface EventPresenters {
  startScene?: EventPresenter;
  showMessage?: EventPresenter;
  showChoice?: EventPresenter;
  showNumberInput?: EventPresenter;
  showPetSelection?: EventPresenter;
  showStorageSelection?: EventPresenter;
  startBattle?: EventPresenter;
}

/** What a call knows of the event that makes it. */
export interface EventCallContext extends EventRuntimeContext {
  event: GameEventInstance;
  command: EventCommand;
  callName: string;
  /** The same for every repetition of one call of one event; null when the command has no id. */
  effectKey: string | null;
}

/** What the creature lends to its running events; a command that needs a missing member fails. */
export interface EventRuntimeContext extends EventConditionContext, EventPresenters {
  invokeServerCall?(args: Record<string, unknown>, context: EventCallContext): unknown;
  saveCheckpoint?(command: EventCommand, instance: GameEventInstance): unknown;
  onEventCompleted?(instance: GameEventInstance): void;
  onEventCancelled?(instance: GameEventInstance, reason: string): void;
  onWaitResolved?(wait: EventWait, value: unknown, instance: GameEventInstance): void;
  onWaitResumed?(wait: EventWait, instance: GameEventInstance): void;
  onVariableChanged?(scope: string, key: string, value: unknown, instance: GameEventInstance): void;
  onSwitchChanged?(scope: string, key: string, value: boolean, instance: GameEventInstance): void;
  /** Hears what a replay leaves out. */
  onReplayEffect?(name: string, detail: unknown, instance: GameEventInstance): void;
  /** Finds what a variable command names in `fromContext`. */
  resolveValue?(name: string, instance: GameEventInstance): unknown;
  /** Any of these keeps queued events from starting. */
  locked?: boolean;
  transactionPending?: boolean;
  onlineBattleActive?: boolean;
}

export interface EventStartOptions {
  mode?: EventMode;
  returnScreen?: string | null;
  subjectPetId?: string | number | null;
  locals?: Record<string, unknown>;
  nowMs?: number;
}

export type EventRuntimeStatus = EventInstanceStatus | "idle" | "waiting";

/** The event engine of one creature. */
export interface PetEventRuntime {
  /** Changed in place, so the creature's field can point at it; the running event is `activeInstance`. */
  readonly state: GameEventState;
  /** Give it the normalised progress whenever the server has sent some. */
  accountProgress: AccountEventProgress;

  readonly registry: {
    getEvent(id: string): GameEventDefinition | undefined;
    eventRequiresServerAuthority(event: GameEventDefinition | string): boolean;
    resolveScene(id: string, request: SceneRequest): EventScene | undefined;
  };

  /** Hands a signal to the events that listen; answers with those it queued. */
  emit(signal: string, context?: EventSignalContext): GameEventInstance[];
  /** Queues an event by name; null when it or its exclusive group is busy. */
  enqueue(event: GameEventDefinition | string, options?: EventStartOptions): GameEventInstance | null;
  /** Queues an event that the server has made; false when it is none, or one that is busy already. */
  adopt(instance: unknown): boolean;
  /** Whether an event of the group waits or runs. */
  hasExclusiveGroup(group: string): boolean;
  /** Counts what the player did, for cooldowns that are measured in actions. */
  recordAction(signal: string): void;

  update(seconds: number): EventRuntimeStatus;
  /** Ends what the running event waits for; false when it does not wait for that. */
  resolveWait(type: string, value: unknown): boolean;
  cancel(reason?: string): boolean;
  /** Ends an event that came to nothing; does nothing when it has ended meanwhile. */
  fail(instance: GameEventInstance, message: string): void;
  /** A copy of the state, for the save record. */
  snapshot(): GameEventState;
}
