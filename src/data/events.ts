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

/** One step of an event; `type` determines which fields apply. */
export interface EventCommand {
  type: string;
  id?: string;
  /** Another event, or a common one. */
  eventId?: string;
  eventRef?: string;
  sceneRef?: string;
  /** The name of a call or variable. */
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
  /** The local variable that receives the result. */
  storeAs?: string;
  /** The key of the result in the instance's `choices`. */
  choiceId?: string;
  reason?: string;
  /** Content for commands that display something. */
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
  /** Initial value and limits of a number input; `defaultIndex` is the initial option of a choice. */
  inputId?: string;
  defaultValue?: number;
  defaultIndex?: number;
  min?: number;
  max?: number;
  step?: number;
  digits?: number;
  /** If absent, the command's own fields describe the opponent. */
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
  /** Index of the next command. */
  index: number;
  kind: string;
  /** Completed loop iterations, limited by `maxIterations`. */
  iteration: number;
  maxIterations: number;
  condition: EventCondition;
  /** Set on the first block of an event. */
  eventId: string | null;
}

/** What an event is waiting for; other fields depend on `type`. */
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

/** The progress of a displayed scene, saved so that it resumes after a reload. */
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
  /** Number of commands run so far, including those in nested blocks. */
  commandIndex: number;
  stack: EventFrame[];
  locals: Record<string, unknown>;
  waitMode: EventWait | null;
  /** What the player chose, by choice id. */
  choices: Record<string, unknown>;
  /** Keys of completed calls, which must not run again after a reload. */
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

/** The event engine's saved state for one pet. */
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

/** The event engine's saved state for an account; each of its pets carries a copy. */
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
