import type { EventScene, SceneActor } from "./scenes";
import type { SpriteFormat, SpriteProfile } from "./sprites";

export type EventScope = "session" | "generation" | "pet" | "account" | "daily" | "unlimited";

export type ConditionOperator =
  | "eq"
  | "neq"
  | "gt"
  | "gte"
  | "lt"
  | "lte"
  | "between"
  | "in"
  | "notIn"
  | "contains"
  | "containsAll"
  | "containsAny"
  | "exists"
  | "changed"
  | "crossedUp"
  | "crossedDown";

export interface ConditionLeaf {
  fact?: string;
  call?: string;
  args?: Record<string, unknown>;
  op?: ConditionOperator;
  value?: unknown;
  /** A fact whose value is the expected one. */
  valueFact?: string;
}

export type EventCondition =
  | boolean
  | null
  | undefined
  | { all: EventCondition[] }
  | { any: EventCondition[] }
  | { not: EventCondition }
  | ConditionLeaf;

export type EventCommandType =
  | "event.complete"
  | "event.cancel"
  | "event.run"
  | "event.enqueue"
  | "event.checkpoint"
  | "event.reschedule"
  | "wait.seconds"
  | "flow.if"
  | "flow.loop"
  | "flow.break"
  | "flow.label"
  | "flow.jump"
  | "common.event"
  | "variable.set"
  | "variable.add"
  | "variable.subtract"
  | "variable.multiply"
  | "variable.divide"
  | "switch.set"
  | "scene.play"
  | "message.show"
  | "choice.show"
  | "input.number"
  | "pet.select"
  | "storage.select"
  | "battle.start"
  | "call";

/** One step of an event; which fields count is up to its type. */
export interface EventCommand {
  type: string;
  id?: string;
  /** Another event, or a common one. */
  eventId?: string;
  eventRef?: string;
  sceneRef?: string;
  /** A call or a variable. */
  name?: string;
  args?: Record<string, unknown>;
  label?: string;
  scope?: string;
  key?: string;
  value?: unknown;
  fromLocal?: string;
  fromContext?: string;
  mergePolicy?: VariablePolicy;
  locals?: Record<string, unknown>;
  seconds?: number;
  delaySeconds?: number;
  times?: number;
  maxIterations?: number;
  /** The local variable that takes the answer. */
  storeAs?: string;
  /** The name under which the answer is kept with the event. */
  choiceId?: string;
  reason?: string;
  /** What a displayed command shows. */
  scene?: EventScene;
  sceneBackground?: string | null;
  background?: string | null;
  actors?: SceneActor[];
  speaker?: string;
  text?: string;
  message?: string;
  prompt?: string;
  charactersPerSecond?: number;
  duration?: number;
  cancelable?: boolean;
  /** What a number input starts from and keeps to; a choice starts at an option. */
  inputId?: string;
  defaultValue?: number;
  defaultIndex?: number;
  min?: number;
  max?: number;
  step?: number;
  digits?: number;
  /** Whom a battle is fought against; without one the command itself describes the opponent. */
  opponent?: EventOpponent;
  condition?: EventCondition;
  then?: EventCommand[];
  else?: EventCommand[];
  commands?: EventCommand[];
  options?: EventChoiceOption[];
  [field: string]: unknown;
}

export interface EventOpponent {
  name?: string;
  asset?: string;
  rosterId?: string;
  spriteProfile?: Partial<SpriteProfile>;
  format?: SpriteFormat;
  skill?: number | string;
  skillId?: string;
  effectAssetRef?: string;
  power?: number;
  basePower?: number;
  attribute?: string;
  stage?: number;
}

export interface EventChoiceOption {
  id?: string;
  label?: string;
  value?: unknown;
  commands?: EventCommand[];
  [field: string]: unknown;
}

export type EventSubject = "activePet" | "storedPet" | "account";

export interface GameEventDefinition {
  id: string;
  schemaVersion?: number;
  version?: number;
  subject?: EventSubject;
  activation?: {
    listen: string | string[];
    edge?: "false-to-true" | "always";
    offline?: "enqueue" | "ignore" | "apply";
    when?: EventCondition;
  };
  occurrence?: {
    scope?: EventScope;
    maxRuns?: number;
    chance?: number;
    exclusiveGroup?: string;
    cooldownSeconds?: number;
    cooldownActions?: number;
  };
  presentation?: {
    priority?: number;
    safeScreens?: string[];
    deferWhileSleeping?: boolean;
    expiresAfterSeconds?: number;
  };
  replay?: { enabled?: boolean; archiveId?: string; useRecordedChoices?: boolean };
  commands: EventCommand[];
}

/** One block of a running event. */
export interface EventFrame {
  commands: EventCommand[];
  /** Place of the next command. */
  index: number;
  kind: string;
  /** Passes a loop has done, and may do. */
  iteration: number;
  maxIterations: number;
  condition: EventCondition;
  /** Set on the first block of an event. */
  eventId: string | null;
}

/** What an event waits for; further fields belong to the type. */
export interface EventWait {
  type: string;
  /** Seconds left of a "time" wait. */
  remaining?: number;
  commandId?: string | null;
  sceneRef?: string | null;
  storeAs?: string | null;
  choiceId?: string | null;
  effectKey?: string | null;
  command?: EventCommand;
  presentationState?: EventPresentationState;
  [field: string]: unknown;
}

/** How far a displayed scene had come; kept so that it resumes after a reload. */
export interface EventPresentationState {
  timer: number;
  beatIndex: number;
  animationTimer: number;
  dialogueChars: number;
  dialoguePage: number;
  choiceSelectedIndex: number | null;
  numberValue: number | null;
}

export type EventInstanceStatus = "pending" | "running" | "completed" | "cancelled" | "error";

/** A replay shows an event again and changes nothing. */
export type EventMode = "canonical" | "replay";

/** One queued or running occurrence of an event. */
export interface GameEventInstance {
  instanceId: string;
  eventId: string;
  eventVersion: number;
  subjectPetId: string | number | null;
  /** Times are milliseconds since the epoch. */
  createdAt: number;
  priority: number;
  status: EventInstanceStatus;
  mode: EventMode;
  occurrenceScope: EventScope;
  /** Commands done so far, those of inner blocks too. */
  commandIndex: number;
  stack: EventFrame[];
  locals: Record<string, unknown>;
  waitMode: EventWait | null;
  /** What the player chose, by choice id. */
  choices: Record<string, unknown>;
  /** Calls already done, which a reload must not repeat. */
  appliedEffects: string[];
  commandSnapshot: EventCommand[];
  exclusiveGroup: string | null;
  expiresAt: number | null;
  availableAt: number | null;
  returnScreen: string | null;
  error: string | null;
}

export interface EventCompletionRecord {
  runs: number;
  lastCompletedAt: number;
  generationId: string | null;
  dayKey: string | null;
}

export type CompletionMap = Record<string, EventCompletionRecord>;

/** The event engine's memory of one creature; schema 1. */
export interface GameEventState {
  schemaVersion: 1;
  generationId: string;
  generationStartedAt: number;
  generationAgeSeconds: number;
  lifetimeSeconds: number;
  sleepDurationSeconds: number;
  completions: Record<"session" | "generation" | "pet" | "daily", CompletionMap>;
  counters: Record<string, number>;
  cooldowns: Record<string, number>;
  actionCooldowns: Record<string, number>;
  switches: Record<"session" | "generation" | "pet", Record<string, boolean>>;
  variables: Record<"session" | "generation" | "pet", Record<string, unknown>>;
  activationStates: Record<string, boolean>;
  pendingInstances: GameEventInstance[];
  activeInstance: GameEventInstance | null;
  lastClockMinute: number | null;
}

export type VariablePolicy = "latest" | "max" | "min" | "union";

/** The event engine's memory of an account, carried by each of its creatures; schema 1. */
export interface AccountEventProgress {
  schemaVersion: 1;
  completions: CompletionMap;
  records: Record<string, StoryRecord>;
  counters: Record<string, number>;
  cooldowns: Record<string, number>;
  switches: Record<string, boolean>;
  variables: Record<string, unknown>;
  variablePolicies: Record<string, VariablePolicy>;
  variableUpdatedAt: Record<string, number>;
  pendingInstances: GameEventInstance[];
  appliedEffects: string[];
}

export interface StoryRecord {
  unlocked?: boolean;
  completed?: boolean;
  replayable?: boolean;
  completedAt?: number;
  [field: string]: unknown;
}
