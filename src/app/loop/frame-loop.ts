import type { VPet } from "../../core/vpet";
import type { PetUpdateResult } from "../../data/pet";
import { errorMessage } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import type { PageState } from "../state";
import { frameWaitMs } from "./frame-pacing";

/** What the steps of one frame tell each other. */
export interface Frame {
  /** Since the last one that the creature lived through; long after a pause. */
  seconds: number;
  /** The page that shows the game now. */
  page: Pick<Document, "hidden" | "hasFocus">;
  result: PetUpdateResult;
}

/** One thing that happens in every frame; a promise holds the creature's time, but not the picture. */
export type FrameStep = (pet: VPet, frame: Frame) => unknown;

/** In their order, by the names under which their failures are logged. */
export type FrameSteps = Readonly<Record<string, FrameStep>>;

export interface FrameLoopDeps {
  state: Readonly<PageState>;
  frames: { schedule(): void; currentWindow(): { document: Frame["page"] } };
  steps: FrameSteps;
  /** Whether the page shows anything at all; the loop ends when it doesn't. */
  isShowing(): boolean;
  isDragging(): boolean;
  draw(): void;
  /** Monotonic, in milliseconds. */
  now(): number;
  logger: Logger;
}

/** Lets the creature live and shows it, frame by frame. No failure ends this. */
export function createFrameLoop(deps: FrameLoopDeps) {
  const { state, frames, steps, now, logger } = deps;
  const failures = new Map<string, string>();
  let shownAt = Number.NEGATIVE_INFINITY;
  let livedUntil = now();
  let isLiving = false;

  function onFrame(): void {
    if (!deps.isShowing()) return;
    frames.schedule();
    const time = now();
    const { pet } = state;
    if (time - shownAt < frameWaitMs({ ...contentOf(pet), isDragging: deps.isDragging() })) return;
    shownAt = time;
    const mayLive = pet !== null && !isLiving && !state.isReconnecting;
    if (mayLive && !state.isPlayedElsewhere) void live(time);
    else if (mayLive) livedUntil = time;
    guarded("drawing", deps.draw);
  }

  async function live(time: number): Promise<void> {
    const seconds = Math.max(0, time - livedUntil) / 1000;
    livedUntil = time;
    isLiving = true;
    const frame: Frame = { seconds, page: frames.currentWindow().document, result: null };
    for (const [name, step] of Object.entries(steps)) {
      // An evolution or a rebirth has put another creature here.
      const current = state.pet;
      if (!current) break;
      const ending = guarded(name, () => step(current, frame));
      if (ending instanceof Promise) await ending.catch((error) => report(name, error));
    }
    isLiving = false;
  }

  function guarded(name: string, step: () => unknown): unknown {
    try {
      return step();
    } catch (error) {
      return report(name, error);
    }
  }

  /** What fails in every frame is told once. */
  function report(name: string, error: unknown): void {
    const message = errorMessage(error);
    if (failures.get(name) === message) return;
    failures.set(name, message);
    logger.error(`A step of the frame failed (${name}):`, error);
  }

  return {
    onFrame,
    /** The time until now has been lived through elsewhere, or was spent loading. */
    skipTime(): void {
      livedUntil = now();
    },
  };
}

function contentOf(pet: VPet | null) {
  if (!pet) return {};
  const { screen, isEvolving, isRebirthing, currentAction } = pet;
  return { screen, isEvolving, isRebirthing, currentAction };
}
