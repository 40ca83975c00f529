import type {
  AccountEventProgress,
  EventCommand,
  EventInstanceStatus,
  EventMode,
  EventScene,
  EventWait,
  GameEventDefinition,
  GameEventInstance,
  GameEventState,
} from "./events";
import type { Pet } from "./pet";
import type { SignalPayload } from "./signals";

/** A question that conditions put to the creature. */
export type EventConditionCall = (args: Record<string, unknown>, context: EventConditionContext) => unknown;

export type EventFactReader = (context: EventConditionContext) => unknown;

/** What conditions look at. */
export interface EventConditionContext {
  pet?: Partial<Pet>;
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

/** Puts a command on the screen; false when there is nothing to show, which fails the event. */
export type EventPresenter = (
  command: EventCommand,
  instance: GameEventInstance,
  /** Given when the command was already showing before a reload. */
  resumed?: { resumed: true; wait: EventWait },
) => boolean;

/** What a call knows of the event that makes it. */
export interface EventCallContext extends EventRuntimeContext {
  event: GameEventInstance;
  command: EventCommand;
  callName: string;
  /** The same for every repetition of one call of one event; null when the command has no id. */
  effectKey: string | null;
}

/** What the creature lends to its running events; a command that needs a missing member fails. */
export interface EventRuntimeContext extends EventConditionContext {
  startScene?: EventPresenter;
  showMessage?: EventPresenter;
  showChoice?: EventPresenter;
  showNumberInput?: EventPresenter;
  showPetSelection?: EventPresenter;
  showStorageSelection?: EventPresenter;
  startBattle?: EventPresenter;
  invokeServerCall?(args: Record<string, unknown>, context: EventCallContext): unknown;
  saveCheckpoint?(command: EventCommand, instance: GameEventInstance): unknown;
  onEventCompleted?(instance: GameEventInstance): void;
  onEventCancelled?(instance: GameEventInstance, reason: string): void;
  /** Any of these keeps queued events from starting. */
  locked?: boolean;
  transactionPending?: boolean;
  onlineBattleActive?: boolean;
}

export interface EventQueueOptions {
  mode?: EventMode;
  returnScreen?: string | null;
  subjectPetId?: string | number | null;
  locals?: Record<string, unknown>;
  nowMs?: number;
}

export type EventRuntimeStatus = EventInstanceStatus | "idle" | "waiting";

/** The event engine of one creature. */
export interface PetEventRuntime {
  /** The records themselves, changed in place; the creature's fields point at them. */
  readonly state: GameEventState;
  readonly accountProgress: AccountEventProgress;
  readonly lastStatus: EventRuntimeStatus;

  readonly registry: {
    getEvent(id: string): GameEventDefinition | undefined;
    eventRequiresServerAuthority(event: GameEventDefinition | string): boolean;
    resolveScene(
      id: string,
      request: { pet: Pet; command: EventCommand; instance: GameEventInstance },
    ): EventScene | undefined;
  };

  readonly scheduler: {
    /** Set it to the normalised progress that the server sent. */
    accountProgress: AccountEventProgress;
    /** Counts an action of the player for cooldowns. */
    recordAction(name: string): void;
    /** Whether the event waits or runs. */
    hasQueuedDefinition(eventId: string): boolean;
    /** Whether an event of the group waits or runs. */
    hasExclusiveGroup(group: string): boolean;
    /** Brings `state.pendingInstances` in order after something was added. */
    sortPending(): void;
  };

  readonly interpreter: {
    /** The event that runs or ran last. */
    readonly instance: GameEventInstance | null;
    fail(message: string): void;
  };

  /** Hands a signal to the definitions that listen; answers with the events it queued. */
  emit(signal: string, context?: EventConditionContext): GameEventInstance[];
  /** Null when the event or its exclusive group is already busy. */
  enqueue(event: GameEventDefinition | string, options?: EventQueueOptions): GameEventInstance | null;
  update(seconds: number, context: EventRuntimeContext): EventRuntimeStatus;
  /** Ends what the running event waits for; false when it does not wait for that. */
  resolveWait(type: string, value: unknown, context?: EventRuntimeContext): boolean;
  cancel(context: EventRuntimeContext, reason?: string): boolean;
  /** A copy of the state for the save record. */
  snapshot(): GameEventState;
}
