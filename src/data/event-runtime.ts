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

/** The pet as event conditions see it. */
export interface EventPet extends PetFields {
  /** Counts the player's matching pets; installed by the storage feature. */
  countEventStorageSpecies?: ((query: Record<string, unknown> | string) => number) | null;
}

/** A named function that conditions can call. */
export type EventConditionCall = (args: Record<string, unknown>, context: EventConditionContext) => unknown;

/** The arguments of a scene factory. */
export interface SceneRequest {
  pet: EventPet;
  command: EventCommand;
  instance: GameEventInstance;
}

export type EventFactReader = (context: EventConditionContext) => unknown;

/** The data that conditions are evaluated against. */
export interface EventConditionContext {
  pet?: Partial<EventPet>;
  signal?: string;
  payload?: SignalPayload;
  /** True during offline catch-up. */
  offline?: boolean;
  nowMs?: number;
  /** An IANA zone name; defaults to the device's zone. */
  timezone?: string;
  /** The event being evaluated; `locals` holds its local variables. */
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
  /** Only events with the same subject receive the signal. */
  subject?: EventSubject;
}

/** Displays a command. Returns false if there is nothing to show, which fails the event. */
export type EventPresenter = (
  command: EventCommand,
  instance: GameEventInstance,
  /** Set when the display is being restored after a reload. */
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

/** The context passed to a call handler. */
export interface EventCallContext extends EventRuntimeContext {
  event: GameEventInstance;
  command: EventCommand;
  callName: string;
  /** Idempotency key for this call of this event instance; null if the command has no id. */
  effectKey: string | null;
}

/** The callbacks and state that the pet gives its running events. A command fails if one it needs is missing. */
export interface EventRuntimeContext extends EventConditionContext, EventPresenters {
  invokeServerCall?(args: Record<string, unknown>, context: EventCallContext): unknown;
  saveCheckpoint?(command: EventCommand, instance: GameEventInstance): unknown;
  onEventCompleted?(instance: GameEventInstance): void;
  onEventCancelled?(instance: GameEventInstance, reason: string): void;
  onWaitResolved?(wait: EventWait, value: unknown, instance: GameEventInstance): void;
  onWaitResumed?(wait: EventWait, instance: GameEventInstance): void;
  onVariableChanged?(scope: string, key: string, value: unknown, instance: GameEventInstance): void;
  onSwitchChanged?(scope: string, key: string, value: boolean, instance: GameEventInstance): void;
  /** Called for each effect that a replay skips. */
  onReplayEffect?(name: string, detail: unknown, instance: GameEventInstance): void;
  /** Resolves the `fromContext` name of a variable command. */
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

/** The event engine of one pet. */
export interface GameEventRuntime {
  /** Mutated in place, so the pet's field can share it. The running event is `activeInstance`. */
  readonly state: GameEventState;
  /** Assign the normalized progress whenever the server sends an update. */
  accountProgress: AccountEventProgress;

  readonly registry: {
    getEvent(id: string): GameEventDefinition | undefined;
    eventRequiresServerAuthority(event: GameEventDefinition | string): boolean;
    resolveScene(id: string, request: SceneRequest): EventScene | undefined;
  };

  /** Sends a signal to the listening events and returns the instances it queued. */
  emit(signal: string, context?: EventSignalContext): GameEventInstance[];
  /** Returns null if the event, or another of its exclusive group, is already queued or running. */
  enqueue(event: GameEventDefinition | string, options?: EventStartOptions): GameEventInstance | null;
  /**
   * Queues an instance created by the server. Returns false if it is invalid or its event is already queued or
   * running.
   */
  adopt(instance: unknown): boolean;
  /** Whether an event of the group is queued or running. */
  hasExclusiveGroup(group: string): boolean;
  /** Counts a player action, for cooldowns measured in actions. */
  recordAction(signal: string): void;

  update(seconds: number): EventRuntimeStatus;
  /** Resolves the running event's wait. Returns false if it has no wait of this type. */
  resolveWait(type: string, value: unknown): boolean;
  cancel(reason?: string): boolean;
  /** Fails the instance, unless it has already ended. */
  fail(instance: GameEventInstance, message: string): void;
  /** A copy of the state, for the save record. */
  snapshot(): GameEventState;
}
