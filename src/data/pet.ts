import type { Logger } from "../shared/logger";
import type { Random } from "../shared/random";
import type { BattleSnapshot, EventBattleRequest, QuestBattleRequest, StrategicBattleResult } from "./battle";
import type { FusionMaterial } from "./battle-forms";
import type { BattleAuthorization, DecidedBattle, ScriptedBattleOptions } from "./battle-scene";
import type { EventCallContext, EventPet, GameEventRuntime } from "./event-runtime";
import type { EventCommand, EventMode, GameEventInstance } from "./events";
import type { EvolutionMode, PetFields, SleepMode } from "./pet-fields";
import type { RosterRecord } from "./rosters";
import type { EventAudioCommand } from "./scenes";
import type { PetAction, PetScreen } from "./screens";
import type { GameSignal, SignalMeta, SignalPayload } from "./signals";
import type { TrainingChallenge, TrainingRequest, TrainingTranscript } from "./training";

/** The pet's injected dependencies, which tests replace. */
export interface PetEnvironment {
  /** Milliseconds since the epoch. */
  now(): number;
  random: Random;
  /** A new id for an entry of a server queue. */
  createId(): string;
  logger: Logger;
}

type MaybePromise<T> = T | Promise<T>;

/** Callbacks that features install on the pet. If one is missing, its feature is unavailable. */
export interface PetHooks extends Pick<EventPet, "countEventStorageSpecies"> {
  /** These resolve to null for a guest, whose battles are fought locally. */
  authorizeQuestBattle?: ((request: QuestBattleRequest) => Promise<BattleAuthorization | null>) | null;
  authorizeEventBattle?: ((request: EventBattleRequest) => Promise<BattleAuthorization | null>) | null;
  /** These keep a pending request in the device's storage, in case the page closes before the pet is saved. */
  persistQuestBattleStart?(request: QuestBattleRequest): void;
  persistEventBattleStart?(request: EventBattleRequest): void;
  clearQuestBattleStart?(): void;
  clearEventBattleStart?(): void;
  /** The catalogue and the living stored pets, from which multi-part fusion forms are made. */
  ombriQuorlRosters?: readonly RosterRecord[];
  ombriQuorlStorageMaterials?: readonly FusionMaterial[];
  onTutorialSignal?: ((name: GameSignal, payload: SignalPayload) => void) | null;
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
    | ((request: {
        command: EventCommand;
        instance: GameEventInstance;
      }) => Promise<StoryBattleResponse | null>)
    | null;
  shouldAuthorizeTraining?: (() => boolean) | null;
  requestTrainingAuthorization?: ((request: TrainingRequest) => Promise<TrainingChallenge>) | null;
  completeTrainingAuthorization?:
    | ((completion: { challenge: TrainingChallenge; transcript: TrainingTranscript }) => Promise<unknown>)
    | null;
}

/** The server's response with the result of a story encounter's battle. */
export interface StoryBattleResponse {
  result?: {
    battle?: {
      result?: StrategicBattleResult;
      attackerSnapshot?: BattleSnapshot;
      defenderSnapshot?: BattleSnapshot;
      background?: string;
    };
  };
}

export interface GameEventStart {
  mode?: EventMode;
  returnScreen?: PetScreen;
  locals?: Record<string, unknown>;
  signal?: string;
}

/** What a tick returns to the frame loop. */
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
 * The pet's interface for code below `core/`: its fields, its hooks, and methods to emit signals, play sounds
 * and change screens.
 */
export interface Pet extends PetFields, PetHooks {
  readonly environment: PetEnvironment;
  gameEventRuntime: GameEventRuntime | null;
  /** Battle power: the species' base power plus the bonus from care and training. */
  readonly power: number;

  emitGameEvent(name: GameSignal, payload?: SignalPayload, meta?: SignalMeta): GameEventInstance[];
  playAction(action: PetAction): void;
  checkState(): void;
  showMenuFeedback(text: string, durationMs?: number): void;
  queueSound(id: string): void;
  queueEventAudio(record: EventAudioCommand): void;
  startTransition(screen: PetScreen): void;
  updateCareScore(delta: number): void;
  recalculateDimensions(): void;
  prepareForUserAction(): boolean;
  /** Marks the current quest encounter as won and moves to the next. Returns true if the path advanced. */
  completeQuestEncounter(): boolean;
  /** Starts the battle of the current quest encounter. */
  startBattle(): boolean;
  /** Starts the battle against the opponent that was previewed. */
  startDeviceEventBattle(): boolean;
  /** Plays back a battle whose result is already known. */
  startScriptedBattle(battle: Partial<DecidedBattle>, options?: ScriptedBattleOptions): boolean;
  setSleepMode(mode: SleepMode): unknown;
  setEvolutionMode(mode: EvolutionMode): EvolutionMode;
}
