import { AWAY_AFTER_MS, isAway } from "../../core/care/time-away";
import type { VPet } from "../../core/vpet";
import type { PetUpdateResult } from "../../data/pet";
import { createFailureLog } from "../../shared/failure-log";
import type { Logger } from "../../shared/logger";
import { MINUTE_MS } from "../../shared/time";
import type { PageState } from "../state";
import { frameWaitMs } from "./frame-pacing";

/** A game that has been showing for this long without any input is unattended. */
const UNATTENDED_AFTER_MS = 60 * MINUTE_MS;

/** Data shared by the steps of one frame. */
export interface Frame {
  /** Time since the last tick; up to two minutes, after a short time in the background. */
  seconds: number;
  /** The document of the window that currently shows the game. */
  page: Pick<Document, "hidden" | "hasFocus">;
  /** The small window is there to be watched while another window has the focus. */
  isSmallWindow?: boolean;
  /** Nobody has used this page for an hour, so nobody would see the pet die. */
  isUnattended?: boolean;
  result: PetUpdateResult;
}

/** Runs on every tick. Returning a promise suspends ticking until it settles; drawing continues. */
export type FrameStep = (pet: VPet, frame: Frame) => unknown;

/** For a step that only watches for changes: runs it on the first tick, and then once per interval. */
export function everySeconds(interval: number, step: FrameStep): FrameStep {
  let waited = interval;
  return (pet, frame) => {
    waited += frame.seconds;
    if (waited < interval) return;
    waited = 0;
    return step(pet, frame);
  };
}

/** Run in insertion order. The key names the step in error logs. */
export type FrameSteps = Readonly<Record<string, FrameStep>>;

export interface FrameLoopDeps {
  state: Readonly<PageState>;
  frames: { scheduleFrame(): void; currentWindow(): { document: Frame["page"] } };
  steps: FrameSteps;
  /** The loop idles while this returns false, as it does for a moment whenever the pet is exchanged. */
  isShowing(): boolean;
  isDragging(): boolean;
  isSmallWindow?(): boolean;
  /** Runs in every frame, whether or not the pet is ticked. */
  onFrame(): void;
  draw(): void;
  /** Lives the time since the pet's last tick, which was too long ago for a tick. */
  liveTimeAway(): Promise<unknown>;
  /** The wall clock. The monotonic one may stand still while the computer sleeps. */
  now(): number;
  monotonicNow(): number;
  logger: Logger;
}

/** Ticks the pet and draws, frame by frame. Errors in a step or in drawing are logged and do not stop the loop. */
export function createFrameLoop(deps: FrameLoopDeps) {
  const { state, frames, steps, monotonicNow, logger } = deps;
  const { guard } = createFailureLog(logger);
  let lastFrameTime = Number.NEGATIVE_INFINITY;
  /** How long the game has been showing since the last input. */
  let idleMs = 0;
  let tickInProgress = false;
  let labelledSteps: (readonly [string, FrameStep])[] | undefined;

  function onFrame(): void {
    frames.scheduleFrame();
    if (!deps.isShowing()) return;
    const time = monotonicNow();
    const { pet } = state;
    if (time - lastFrameTime < frameWaitMs({ ...contentOf(pet), isDragging: deps.isDragging() })) return;
    idleMs += Math.min(time - lastFrameTime, AWAY_AFTER_MS);
    lastFrameTime = time;
    deps.onFrame();
    const isHeld = state.isReconnecting || state.isSwitchingPet || state.isPlayedElsewhere;
    if (pet && !tickInProgress && !isHeld) void advance(pet);
    guard("Drawing", deps.draw);
  }

  /** Hands the time since the last tick to the steps, or has it lived as time away. */
  async function advance(pet: VPet): Promise<void> {
    const time = deps.now();
    tickInProgress = true;
    if (isAway(pet, time)) await guard("Time away", deps.liveTimeAway);
    else {
      const seconds = Math.max(0, time - pet.lastPlayed) / 1000;
      pet.lastPlayed = time;
      await tick(seconds);
    }
    tickInProgress = false;
  }

  async function tick(seconds: number): Promise<void> {
    const page = frames.currentWindow().document;
    const isSmallWindow = deps.isSmallWindow?.() ?? false;
    const isUnattended = idleMs >= UNATTENDED_AFTER_MS;
    const frame: Frame = { seconds, page, isSmallWindow, isUnattended, result: null };
    // Not built earlier, because the features add their steps after the loop is created.
    labelledSteps ??= Object.entries(steps).map(([name, step]) => [`Frame step ${name}`, step] as const);
    for (const [label, step] of labelledSteps) {
      // An earlier step may have replaced the pet through evolution or rebirth.
      const current = state.pet;
      if (!current) break;
      const pending = guard(label, () => step(current, frame));
      if (pending instanceof Promise) await pending;
    }
  }

  return {
    onFrame,
    /** The player has pressed something, on whichever part of the page. */
    onInput(): void {
      idleMs = 0;
    },
  };
}

function contentOf(pet: VPet | null) {
  if (!pet) return {};
  const { screen, isEvolving, isRebirthing, currentAction } = pet;
  return { screen, isEvolving, isRebirthing, currentAction };
}
