/*
 * Reads and updates an account's tutorial progress, leaving the rules for merging a change to
 * `applyTutorialChange`.
 */
import {
  applyTutorialChange,
  buildTutorialProgress,
  type TutorialChange,
  type TutorialProgress,
} from "../../src/data/tutorial";
import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";

export interface Tutorials {
  /** Undefined for an account that has neither hatched an egg nor completed a step. */
  read(accountId: number): TutorialProgress | undefined;
  change(accountId: number, change: TutorialChange): TutorialProgress;
}

export function createTutorials(database: Database, now: () => number): Tutorials {
  const records = accountRecords<TutorialProgress>(database, "tutorial");
  return {
    read: records.read,
    change(accountId, change) {
      const time = new Date(now()).toISOString();
      // Without a record, progress is first built with the status of the change itself, so an
      // account's first change is not measured against some other starting status. The same change
      // is then applied to it, which brings in the rest, such as a completed step. Both steps
      // share one timestamp.
      const old = records.read(accountId) ?? buildTutorialProgress({ status: change.status }, time);
      const progress = applyTutorialChange(old, change, time);
      records.write(accountId, progress);
      return progress;
    },
  };
}
