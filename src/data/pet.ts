import type { Logger } from "../shared/logger";
import type { Random } from "../shared/random";
import type { BattleSnapshot, StrategicBattleResult } from "./battle";
import type { EventCallContext, EventPet, PetEventRuntime } from "./event-runtime";
import type { EventCommand, EventMode, GameEventInstance } from "./events";
import type { EvolutionMode, PetFields, SleepMode } from "./pet-fields";
import type { EventAudioCommand } from "./scenes";
import type { PetAction, PetScreen } from "./screens";
import type { GameSignalName, SignalMeta, SignalPayload } from "./signals";
import type { TrainingChallenge, TrainingRequest, TrainingTranscript } from "./training";

/** What a creature takes from the world around it; tests give their own. */
export interface PetEnvironment {
  /** Milliseconds since the epoch. */
  now(): number;
  random: Random;
  /** A new id for an entry of a server queue. */
  createId(): string;
  logger: Logger;
}

type MaybePromise<T> = T | Promise<T>;

/** Server work that others install on the creature; a missing one makes its feature unavailable. */
export interface PetHooks extends Pick<EventPet, "countEventStorageSpecies"> {
  /** Starts the battle of the quest encounter at which the creature stands. */
  startBattle?(): boolean;
  /** Starts the battle against the opponent that was previewed. */
  startDeviceEventBattle?(): boolean;
  /** Plays a battle that was fought elsewhere. */
  startScriptedBattle?(battle: { result: StrategicBattleResult }, options: ScriptedBattleOptions): boolean;
  onTutorialSignal?: ((name: GameSignalName, payload: SignalPayload) => void) | null;
  authorizeGameEvent?:
    | ((
        eventId: string,
        options: GameEventStart,
      ) => MaybePromise<{ instance?: GameEventInstance; eventProgress?: unknown }>)
    | null;
  completeGameEventAuthorization?:
    | ((
        instance: GameEventInstance,
        status: "completed" | "cancelled",
      ) => MaybePromise<{ eventProgress?: unknown }>)
    | null;
  invokeGameEventServerCall?: ((args: Record<string, unknown>, context: EventCallContext) => unknown) | null;
  checkpointGameEvent?: ((command: EventCommand, instance: GameEventInstance) => unknown) | null;
  getEventSelectionOptions?:
    | ((kind: "pet" | "storage", command: EventCommand) => { id: string; value: unknown; label: string }[])
    | null;
  authorizeQuestStoryBattle?:
    | ((request: { command: EventCommand; instance: GameEventInstance }) => Promise<StoryBattleAnswer | null>)
    | null;
  shouldAuthorizeTraining?: (() => boolean) | null;
  requestTrainingAuthorization?: ((request: TrainingRequest) => Promise<TrainingChallenge>) | null;
  completeTrainingAuthorization?:
    | ((completion: { challenge: TrainingChallenge; transcript: TrainingTranscript }) => Promise<unknown>)
    | null;
}

/** The battle of a story encounter, as the server has fought it. */
export interface StoryBattleAnswer {
  result?: {
    battle?: { result?: StrategicBattleResult; defenderSnapshot?: BattleSnapshot; background?: string };
  };
}

export interface ScriptedBattleOptions {
  opponentSnapshot: BattleSnapshot;
  battleBackground?: string;
  battleType: string;
}

export interface GameEventStart {
  mode?: EventMode;
  returnScreen?: PetScreen;
  locals?: Record<string, unknown>;
  signal?: string;
}

/** What a tick tells the frame loop. */
export type PetUpdateResult =
  | null
  | { needsSave: true; forceSave: boolean }
  | { evolve: true; evolutionTarget?: string }
  | { rebirth: true };

export interface PetUpdateOptions {
  movementDeltaSeconds?: number;
  allowEvolutionPresentation?: boolean;
  allowIdentityTransition?: boolean;
}

/**
 * The creature as rules below `core/` see it: its fields, its hooks, and the members through which they
 * report, sound and move it between screens.
 */
export interface Pet extends PetFields, PetHooks {
  readonly environment: PetEnvironment;
  gameEventRuntime: PetEventRuntime | null;
  /** Battle power: what the species brings and what care and training added. */
  readonly power: number;

  emitGameEvent(name: GameSignalName, payload?: SignalPayload, meta?: SignalMeta): GameEventInstance[];
  playAction(action: PetAction): void;
  checkState(): void;
  triggerHappyState(sound?: string | null, options?: { allowLightsOff?: boolean }): boolean;
  showMenuFeedback(text: string, durationMs?: number): void;
  queueSound(id: string): void;
  queueEventAudio(record: EventAudioCommand): void;
  startTransition(screen: PetScreen): void;
  updateCareScore(delta: number): void;
  recalculateDimensions(): void;
  prepareForUserAction(): boolean;
  /** Books the quest encounter that the creature stands at as won, and moves on; true when the path went on. */
  completeQuestEncounter(): boolean;
  setSleepMode(mode: SleepMode): unknown;
  setEvolutionMode(mode: EvolutionMode): EvolutionMode;
}
