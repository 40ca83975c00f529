import type { ArchivePresentation } from "../../data/memory-ui";
import { clamp } from "../../shared/numbers";

const clamp01 = (value: number) => clamp(value, 0, 1);

/** One moment of the grave-to-egg animation. All values run from 0 to 1. */
export interface RebirthTransition {
  progress: number;
  graveScale: number;
  graveWhiteAlpha: number;
  eggScale: number;
  eggWhiteAlpha: number;
  /** Above 0 the egg shows its colours. */
  revealProgress: number;
}

/** The grave turns white and shrinks while a white egg grows in its place and fades into colour. */
export function rebirthTransition(progress: number): RebirthTransition {
  const time = clamp01(progress);
  const revealProgress = clamp01(5 * time - 4);
  return {
    progress: time,
    graveScale: 1 - clamp01(5 * time - 3),
    graveWhiteAlpha: clamp01(2.5 * time),
    eggScale: clamp01(2.5 * time - 1),
    eggWhiteAlpha: time > 0.4 ? 1 - revealProgress : 0,
    revealProgress,
  };
}

export interface ArchiveTransition extends RebirthTransition {
  active: boolean;
  /** Progress of the card's flight to the status icon. */
  cardCaptureProgress: number;
  cardScale: number;
  cardAlpha: number;
  eggBirthProgress: number;
  /** Pixels downwards. */
  eggOffsetY: number;
  eggFlashAlpha: number;
  statusPulse: number;
  readyForRebirth: boolean;
}

const ARCHIVE_MS = 5000;

export function startRebirthArchiveTimeline(now: number): ArchivePresentation {
  return { startedAt: now, endsAt: now + ARCHIVE_MS };
}

/** The grave becomes an egg, the card is stored, then the egg hops. Without a presentation, returns the final state. */
export function rebirthArchiveTimeline(
  presentation: ArchivePresentation | null | undefined,
  now: number,
): ArchiveTransition {
  const progress = presentation ? clamp01((now - presentation.startedAt) / ARCHIVE_MS) : 1;
  const capture = clamp01((progress - 0.66) / 0.2);
  const cardCaptureProgress = easeInOutCubic(capture);
  const birth = clamp01((progress - 0.86) / 0.14);
  return {
    ...rebirthTransition(progress / 0.5),
    progress,
    active: progress < 1,
    cardCaptureProgress,
    cardScale: 1 - 0.65 * cardCaptureProgress,
    cardAlpha: 1 - clamp01((capture - 0.82) / 0.18),
    eggBirthProgress: birth,
    eggOffsetY: -Math.round(Math.sin(2 * Math.PI * birth) * (1 - birth) * 3),
    eggFlashAlpha: Math.sin(Math.PI * birth) * 0.72,
    statusPulse: Math.sin(Math.PI * clamp01((capture - 0.72) / 0.28)),
    readyForRebirth: presentation ? progress === 1 : false,
  };
}

function easeInOutCubic(value: number): number {
  return value < 0.5 ? 4 * value ** 3 : 1 - (2 - 2 * value) ** 3 / 2;
}
