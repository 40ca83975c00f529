/*
 * Puts the state of a pet and the rules that act on it behind one object. The constructor fills
 * the fields, brings dependent state into line and restores the event runtime. After that, the
 * methods pass the pet itself to free functions, which work on the shared fields, so the order of
 * calls matters more than the arguments. Time enters through `update`, while `toState` and
 * `fromState` carry the state out and back in.
 */
import { calculatePower, type PowerResult } from "../battle/power";
import type { DecidedBattle, ScriptedBattleOptions } from "../data/battle-scene";
import type { GameEventRuntime } from "../data/event-runtime";
import type { GameEventInstance } from "../data/events";
import type { EvolutionBranch } from "../data/evolution";
import type { Pet, PetEnvironment, PetHooks, PetUpdateOptions, PetUpdateResult } from "../data/pet";
import type { EmotionBalloon, EvolutionMode, PetFields, SleepMode } from "../data/pet-fields";
import type { QuestAreaData } from "../data/quests";
import type { RosterRecord, SpeciesEntry } from "../data/rosters";
import type { PetSaveRecord } from "../data/save-record";
import type { EventAudioCommand } from "../data/scenes";
import type { PetAction, PetScreen } from "../data/screens";
import type { GameSignal, SignalMeta, SignalPayload } from "../data/signals";
import type { TrainingChallenge } from "../data/training";
import { openBattleMenu } from "./battles/battle-menus";
import { startScriptedBattleScene } from "./battles/local-starts";
import {
  beginDeviceEventBattle,
  beginQuestBattle,
  resumePendingBattleStart,
  signalBattleStart,
} from "./battles/server-starts";
import { endBattleBanner } from "./battles/update";
import { handleButtonA, handleButtonB, handleButtonBack, handleButtonC } from "./buttons";
import { addCareScore } from "./care/care-score";
import { die } from "./care/death";
import { refreshMood } from "./care/emotion-balloon";
import { clean, heal } from "./care/player-care";
import { setGameClockMode, setGameClockTime } from "./clock/clock-settings";
import { gameTime, syncGameClock } from "./clock/game-clock";
import { normalizeCrossoverState } from "./device-lines/crossover-device";
import { normalizeDailyRollState } from "./device-lines/daily-roll";
import { platformEnvironment } from "./environment";
import {
  drainServerEvolutionAttempt,
  type EvolutionAttemptResult,
  resolveServerEvolutionAttempt,
  setEvolutionMode,
  usesManualEvolutionControl,
} from "./evolution/attempts";
import { chooseNaturalEvolution } from "./evolution/choice";
import {
  evolutionBranchesOf,
  getEvolutionFormattedTime,
  getEvolutionTimerLabel,
  getRequirementState,
  speciesEntryOfPet,
  type TranslateEvolution,
} from "./evolution/clock";
import { beginEvolutionTarget, startRebirth } from "./evolution/start";
import { canEvolveFurther, canRequestManualEvolution, requestManualEvolution } from "./evolution/step";
import { type EvolutionWaitReason, waitForEvolution } from "./evolution/waits";
import { normalizeFusionDeviceState } from "./fusion/device-state";
import { restoreGameEventRuntime } from "./game-events/event-engine";
import { emitGameEvent } from "./game-events/game-events";
import { initialFields, type PetSeed } from "./new-pet";
import { centerPet, checkState, playAction, recalculateDimensions } from "./presentation/actions";
import { showMenuFeedback, startTransition } from "./presentation/screens";
import { drainEventAudioQueue, drainSoundQueue, queueEventAudio, queueSound } from "./presentation/sounds";
import { ensureQuestState } from "./quests/quest-state";
import { completeQuestEncounter } from "./quests/quest-wins";
import { applySaveRecord, type StoredRecord, toSaveRecord } from "./saving/save-record";
import { prepareForUserAction, setSleepMode } from "./sleep/sleep-actions";
import { setupAnimations } from "./sprites/pet-animations";
import { update } from "./tick";
import { presentAuthoritativeTrainingResult } from "./training/results";
import { openTraining, startAuthorizedTraining } from "./training/start";

/** `initialFields` sets the fields; services install the hooks. */
export interface VPet extends PetFields, PetHooks {}

/** Holds the pet's fields. Its methods only forward to the rules, which are free functions. */
// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: the constructor assigns every field at once.
export class VPet implements Pet {
  /**
   * As a private name it is not an ordinary property: spreading the pet does not copy it, and
   * `Object.assign` cannot reach it.
   */
  readonly #environment: PetEnvironment;
  /**
   * Initialisers run before the constructor body, so this is null while the fields are being
   * filled; restoring the runtime is the constructor's last step.
   */
  gameEventRuntime: GameEventRuntime | null = null;

  /**
   * Only the species is required. Passing an environment replaces the platform's clock and random
   * source, which makes a pet's behaviour repeatable.
   */
  constructor(
    species: PetSeed,
    ombrixData: SpeciesEntry[] = [],
    questsData: QuestAreaData[] = [],
    rosterSettings: Partial<RosterRecord> = {},
    environment: PetEnvironment = platformEnvironment,
  ) {
    // Has to come before the helpers below: they receive the pet, and its `environment` getter
    // would still return undefined.
    this.#environment = environment;
    // The compiler cannot check this assignment against the merged interface. A field declared in
    // `PetFields` but left out by `initialFields` would be undefined at run time without any
    // error.
    Object.assign(
      this,
      initialFields({ species, ombrixData, questsData, roster: rosterSettings, environment }),
    );
    // The steps from here on take the half-built pet, so they must follow the assignment above.
    // Dimensions come before centering, and animations before the first action that shows one.
    recalculateDimensions(this);
    centerPet(this);
    this.waveX = this.canvasWidth;
    setupAnimations(this);
    // Stage 0 is the egg; every later stage starts out walking.
    playAction(this, this.stage === 0 ? "HATCHING" : "WALKING");
    syncGameClock(this);
    // The remaining calls bring device, quest and event state into line with the fields just
    // assigned, so a new pet needs no separate set-up call.
    normalizeFusionDeviceState(this);
    normalizeDailyRollState(this);
    normalizeCrossoverState(this);
    ensureQuestState(this);
    restoreGameEventRuntime(this);
  }

  /** Read-only, so that loading a save record cannot overwrite it. */
  get environment(): PetEnvironment {
    return this.#environment;
  }

  // Presentation

  playAction(action: PetAction): void {
    // A bare name in a class body means the imported function, not the method, so this does not
    // recurse. The other methods that share a name with their rule rely on the same thing.
    playAction(this, action);
  }
  checkState(): void {
    checkState(this);
  }
  showMenuFeedback(text: string, durationMs?: number): void {
    // An omitted duration is passed on as undefined, so a default parameter in the free function
    // still applies. The other optional arguments in this class work the same way.
    showMenuFeedback(this, text, durationMs);
  }
  startTransition(screen: PetScreen): void {
    startTransition(this, screen);
  }
  recalculateDimensions(): void {
    recalculateDimensions(this);
  }

  // Sound

  queueSound(id: string): void {
    queueSound(this, id);
  }
  drainSoundQueue(): string[] {
    return drainSoundQueue(this);
  }
  queueEventAudio(record: EventAudioCommand): void {
    queueEventAudio(this, record);
  }
  drainEventAudioQueue(): EventAudioCommand[] {
    return drainEventAudioQueue(this);
  }

  // Time and vitals

  update(dt: number, options?: PetUpdateOptions): PetUpdateResult {
    // `dt` is in seconds, not milliseconds: a caller running at 50 frames per second passes 0.02.
    return update(this, dt, options);
  }
  syncGameClock(moment?: number): boolean {
    return syncGameClock(this, moment);
  }
  setGameClockMode(mode: string, now?: number): boolean {
    return setGameClockMode(this, mode, now);
  }
  setGameClockTime(hour: number, minute?: number): void {
    setGameClockTime(this, hour, minute);
  }
  getGameTime(): string {
    return gameTime(this);
  }
  updateCareScore(delta: number): void {
    addCareScore(this, delta);
  }
  refreshMood(now?: number): EmotionBalloon {
    return refreshMood(this, now);
  }
  die(): void {
    die(this);
  }

  // Care and sleep

  heal(): boolean {
    return heal(this);
  }
  clean(): boolean {
    return clean(this);
  }
  prepareForUserAction(): boolean {
    return prepareForUserAction(this);
  }
  setSleepMode(mode: SleepMode): SleepMode {
    return setSleepMode(this, mode);
  }

  // Device buttons

  handleButtonA(): boolean {
    // The buttons hold no logic here, so calling `handleButtonA(pet)` directly has the same effect
    // as calling the method.
    return handleButtonA(this);
  }
  handleButtonB(): boolean {
    return handleButtonB(this);
  }
  handleButtonC(): boolean {
    return handleButtonC(this);
  }
  handleButtonBack(): boolean {
    return handleButtonBack(this);
  }

  // Evolution and rebirth

  checkEvolutionRequirements(): string | null {
    // Returns only the name of the chosen target, or null; `beginEvolutionTarget` is the separate
    // call that starts an evolution. Randomness comes from the environment, so a fixed source
    // gives a repeatable choice.
    return chooseNaturalEvolution(
      getRequirementState(this),
      speciesEntryOfPet(this),
      this.#environment.random,
    );
  }
  getEvolutionStatus(): { branches: EvolutionBranch[] } {
    return { branches: evolutionBranchesOf(this) };
  }
  getEvolutionFormattedTime(): string {
    // A pet that cannot evolve further has no countdown, so callers get an empty string and should
    // be ready to show nothing. The label below follows the same rule, which keeps the two in
    // step.
    return canEvolveFurther(this) ? getEvolutionFormattedTime(this, this.#environment.now()) : "";
  }
  getEvolutionTimerLabel(translate?: TranslateEvolution): string {
    return canEvolveFurther(this) ? getEvolutionTimerLabel(this, this.#environment.now(), translate) : "";
  }
  setEvolutionMode(mode: EvolutionMode): EvolutionMode {
    return setEvolutionMode(this, mode);
  }
  usesManualEvolutionControl(): boolean {
    return usesManualEvolutionControl(this);
  }
  canRequestManualEvolution(nowMs?: number): boolean {
    return canRequestManualEvolution(this, nowMs);
  }
  requestManualEvolution(): boolean {
    return requestManualEvolution(this);
  }
  drainServerEvolutionAttempt(): string | null {
    return drainServerEvolutionAttempt(this);
  }
  resolveServerEvolutionAttempt(response: EvolutionAttemptResult): boolean {
    return resolveServerEvolutionAttempt(this, response);
  }
  waitForEvolution(reason?: EvolutionWaitReason): void {
    waitForEvolution(this, reason);
  }
  beginEvolutionTarget(name: string, options?: { serverAuthorized?: boolean }): boolean {
    return beginEvolutionTarget(this, name, options);
  }
  startRebirth(options?: { presentationComplete?: boolean }): void {
    startRebirth(this, options);
  }

  // Power

  get power(): number {
    // Nothing is cached: each read calculates the power afresh from the current fields. Code that
    // needs several figures should read `powerBreakdown` once and keep the result.
    return this.powerBreakdown.power;
  }
  get powerBreakdown(): PowerResult {
    return calculatePower(this);
  }

  // Training and activities

  train(): boolean {
    // True does not always mean that a training is running. Usually it means that the menu has
    // opened; on the crossover device it can also mean that a request to the server is still
    // pending.
    return openTraining(this);
  }
  startAuthorizedTraining(challenge: unknown): boolean {
    // Returns false if the pet is covered, too young or busy, but throws if the challenge does not
    // fit the pet's device, so callers have to handle both. A covered pet keeps the challenge and
    // starts it on a later tick.
    return startAuthorizedTraining(this, challenge);
  }
  presentAuthoritativeTrainingResult(receipt: unknown, challenge?: TrainingChallenge): boolean {
    return presentAuthoritativeTrainingResult(this, receipt, challenge);
  }

  // Game events

  emitGameEvent(name: GameSignal, payload?: SignalPayload, meta?: SignalMeta): GameEventInstance[] {
    return emitGameEvent(this, name, payload, meta);
  }
  restoreGameEventRuntime(): GameEventRuntime {
    return restoreGameEventRuntime(this);
  }

  // Battles

  openBattleMenu(): boolean {
    return openBattleMenu(this);
  }
  startBattle(): boolean {
    // The signal is sent only if the battle has begun, because `&&` stops at a false result. If it
    // has, the outcome of the signal becomes the return value. The two methods below are built the
    // same way.
    return beginQuestBattle(this) && signalBattleStart(this, "quest");
  }
  startDeviceEventBattle(): boolean {
    return beginDeviceEventBattle(this) && signalBattleStart(this, "event");
  }
  startScriptedBattle(battle: Partial<DecidedBattle>, options?: ScriptedBattleOptions): boolean {
    // The fallback only names the battle in the signal; the scene receives the options exactly as
    // they were passed.
    const battleType = options?.battleType ?? "scripted";
    return startScriptedBattleScene(this, battle, options) && signalBattleStart(this, battleType);
  }
  releaseBattleBanner(): boolean {
    return endBattleBanner(this);
  }

  // Quests

  completeQuestEncounter(): boolean {
    return completeQuestEncounter(this);
  }

  // Save record

  toState(): PetSaveRecord {
    return toSaveRecord(this);
  }
  fromState(record: StoredRecord): void {
    // The record goes in first, because the steps after it work on the loaded fields. Quest state
    // and event runtime are then rebuilt as in the constructor, so that they do not keep
    // describing the state before loading.
    applySaveRecord(this, record);
    ensureQuestState(this);
    // The constructor makes this call without the option; `emitLoaded` marks the case in which a
    // saved pet has been loaded.
    restoreGameEventRuntime(this, { emitLoaded: true });
    // Comes last, so that a battle start still pending in the record resumes on a pet whose quests
    // and events are already restored.
    resumePendingBattleStart(this);
  }
}
