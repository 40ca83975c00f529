import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";

export const TUTORIAL_STATUSES = ["pending", "active", "completed", "skipped", "legacy"] as const;
type TutorialStatus = (typeof TUTORIAL_STATUSES)[number];

const MAX_STEPS = 100;

/** Timestamps are ISO date-times. */
interface TutorialProgress {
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

export interface Tutorials {
  /** Undefined until the account has saved progress; the client then uses its own. */
  read(accountId: number): TutorialProgress | undefined;
  change(accountId: number, change: TutorialChange): TutorialProgress;
}

export function createTutorials(database: Database, now: () => number): Tutorials {
  const records = accountRecords<TutorialProgress>(database, "tutorial");
  return {
    read: records.read,
    change(accountId, { status, completedStepId }) {
      const updatedAt = new Date(now()).toISOString();
      const old = records.read(accountId);
      const steps = old?.completedStepIds ?? [];
      const progress: TutorialProgress = {
        version: 1,
        status,
        completedStepIds: completedStepId
          ? [...new Set([...steps, completedStepId])].slice(0, MAX_STEPS)
          : steps,
        startedAt: old?.startedAt ?? (completedStepId ? updatedAt : null),
        completedAt: old?.completedAt ?? (status === "completed" ? updatedAt : null),
        skippedAt: old?.skippedAt ?? (status === "skipped" ? updatedAt : null),
        updatedAt,
      };
      records.write(accountId, progress);
      return progress;
    },
  };
}
