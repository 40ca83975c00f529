import { isRecord } from "../shared/records";
import { listOf, trimmedText, uniqueStrings } from "../shared/stored-values";

/** "legacy" marks a player whose pet is older than the tutorial. */
export const TUTORIAL_STATUSES = ["pending", "active", "completed", "skipped", "legacy"] as const;
export type TutorialStatus = (typeof TUTORIAL_STATUSES)[number];

export type TutorialStep =
  | "check-status"
  | "feed-meat"
  | "complete-play"
  | "complete-training"
  | "clean-care"
  | "heal-care"
  | "answer-call"
  | "start-sleep"
  | "open-battle";

/** Timestamps are ISO date-times. */
export interface TutorialProgress {
  version: 1;
  status: TutorialStatus;
  completedStepIds: string[];
  startedAt: string | null;
  completedAt: string | null;
  skippedAt: string | null;
  updatedAt: string;
}

export interface TutorialChange {
  status: TutorialStatus;
  completedStepId?: string;
}

const MAX_STEPS = 100;

/** Builds a valid record from any value. */
export function buildTutorialProgress(value: unknown, now: string): TutorialProgress {
  const fields = isRecord(value) ? value : {};
  return {
    version: 1,
    status: TUTORIAL_STATUSES.find((status) => status === fields.status) ?? "pending",
    completedStepIds: uniqueStrings(listOf(fields.completedStepIds, trimmedText)),
    startedAt: isoTime(fields.startedAt),
    completedAt: isoTime(fields.completedAt),
    skippedAt: isoTime(fields.skippedAt),
    updatedAt: isoTime(fields.updatedAt) ?? now,
  };
}

/** The page and the server apply the same change, so both hold the same record. */
export function applyTutorialChange(
  old: TutorialProgress,
  { status: requested, completedStepId }: TutorialChange,
  now: string,
): TutorialProgress {
  const status = laterStatus(old.status, requested);
  return {
    version: 1,
    status,
    completedStepIds: uniqueStrings([...old.completedStepIds, completedStepId]).slice(0, MAX_STEPS),
    startedAt: old.startedAt ?? (completedStepId ? now : null),
    completedAt: old.completedAt ?? (status === "completed" ? now : null),
    skippedAt: old.skippedAt ?? (status === "skipped" ? now : null),
    updatedAt: now,
  };
}

/** A status only moves forward, even if a page with an outdated record asks otherwise. Nothing leads to "legacy". */
function laterStatus(old: TutorialStatus, requested: TutorialStatus): TutorialStatus {
  const isLater = TUTORIAL_STATUSES.indexOf(requested) > TUTORIAL_STATUSES.indexOf(old);
  return isLater && requested !== "legacy" ? requested : old;
}

function isoTime(value: unknown): string | null {
  const date = new Date(typeof value === "string" || typeof value === "number" ? value : Number.NaN);
  return Number.isNaN(date.getTime()) ? null : date.toISOString();
}
