/*
 * Keeps the tutorial's progress in memory, saves its changes and decides through `dueGuide` which
 * guide a pet gets. Steps arrive from two sides, as game signals through `recordSignal` and as
 * presses through `notifyTarget`, and both end in `completeStep`. A replay keeps its own list of
 * steps and takes precedence over the stored progress, which it leaves untouched. `initialize` has
 * to run before steps outside a replay are recorded.
 */
import type { VPet } from "../../core/vpet";
import type { GameSignal } from "../../data/signals";
import {
  applyTutorialChange,
  buildTutorialProgress,
  type TutorialChange,
  type TutorialStep,
} from "../../data/tutorial";
import type { Logger } from "../../shared/logger";
import { dueGuide, type Guide, matchesTarget } from "./guides";

export interface TutorialDeps {
  persist(change: TutorialChange): Promise<unknown>;
  /** An ISO date-time. */
  now(): string;
  logger: Logger;
}

/**
 * Completing this step completes the tutorial, even if other steps are still open. Their care and
 * battle guides can appear afterwards, but the first-steps guides no longer do.
 */
const FINAL_STEP: TutorialStep = "complete-training";

/**
 * Steps without a signal here, such as "check-status", are completed by pressing their target.
 * Signals without an entry are ignored.
 */
const STEP_OF_SIGNAL: Partial<Record<GameSignal, TutorialStep>> = {
  "care.fed": "feed-meat",
  // The game is endless: "play.completed" comes only with a miss.
  "play.level": "complete-play",
  "play.completed": "complete-play",
  "training.completed": FINAL_STEP,
  "care.cleaned": "clean-care",
  "care.healed": "heal-care",
  "sleep.started": "start-sleep",
};

export type TutorialController = ReturnType<typeof createTutorialController>;

/** Tracks the player's progress. Until `initialize` it shows no guide and stores nothing. */
export function createTutorialController({ persist, now, logger }: TutorialDeps) {
  let progress = buildTutorialProgress({ status: "legacy" }, now());
  let isReady = false;
  let isPaused = false;
  /** The steps done in a replay, which are never stored; null outside a replay. */
  let replayed: TutorialStep[] | null = null;

  const isUnderway = () => progress.status === "pending" || progress.status === "active";

  // Changes the progress in memory before saving, so the guides move on at once. A failed save is
  // only logged, and the progress in memory stays. What is saved is the status after the change
  // was applied, not necessarily the requested one.
  function store(change: TutorialChange, failure: string): void {
    progress = applyTutorialChange(progress, change, now());
    persist({ ...change, status: progress.status }).catch((error) => logger.warn(failure, error));
  }

  function getGuide(pet: VPet): Guide | null {
    if (isPaused) return null;
    // Passes false so that the first steps are shown again, although the stored progress may be
    // completed.
    if (replayed) return dueGuide(pet, replayed, false);
    const { status, completedStepIds } = progress;
    if (status === "skipped" || status === "legacy") return null;
    return dueGuide(pet, completedStepIds, status === "completed");
  }

  function completeStep(stepId: TutorialStep): void {
    const isFinal = stepId === FINAL_STEP;
    // In a replay the final step ends it; any other is added once, because the set drops
    // duplicates.
    if (replayed) replayed = isFinal ? null : [...new Set([...replayed, stepId])];
    else if (isReady && !progress.completedStepIds.includes(stepId)) {
      const status = isFinal ? "completed" : "active";
      store({ completedStepId: stepId, status }, "Tutorial progress could not be saved:");
    }
  }

  return {
    getGuide,
    isReady: () => isReady,
    isReplay: () => replayed !== null,

    initialize(stored: unknown): void {
      progress = buildTutorialProgress(stored, now());
      isReady = true;
    },

    /** Returns whether the press was on the guide's target. */
    notifyTarget(key: string, guide: Guide): boolean {
      if (!matchesTarget(guide, key)) return false;
      const { completeOnTarget, stepId } = guide;
      // Pressing the heal icon, for example, completes its step at once in a replay, but otherwise
      // the step waits for "care.healed".
      if (completeOnTarget === "always" || (completeOnTarget && replayed)) completeStep(stepId);
      return true;
    },

    recordSignal(signal: GameSignal): void {
      const stepId = STEP_OF_SIGNAL[signal];
      if (stepId) completeStep(stepId);
    },

    /** Lasts until `resumeOrReplay` or the next visit. */
    pause(): void {
      isPaused = true;
    },

    /** In a replay, ends only the replay. */
    skip(): void {
      if (!replayed) store({ status: "skipped" }, "Tutorial skip could not be saved:");
      replayed = null;
      isPaused = false;
    },

    resumeOrReplay(): void {
      // Checked before the pause is cleared: a paused replay continues with its steps and doesn't
      // start over.
      if (!isPaused && !isUnderway()) replayed = [];
      isPaused = false;
    },

    settingLabel(): string {
      if (!isReady) return "START";
      if (replayed) return "ACTIVE";
      return isPaused || isUnderway() ? "RESUME" : "REPLAY";
    },
  };
}
