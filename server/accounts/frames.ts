import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";

/** The frame around the device screen and the page's backdrop. */
interface FrameChoice {
  selectedFrameId: string;
  selectedBackdropId: string;
  /** In percent. */
  backdropDarkness: number;
}

const DEFAULT_CHOICE: FrameChoice = {
  selectedFrameId: "common",
  selectedBackdropId: "common",
  backdropDarkness: 0,
};

export interface Frames {
  read(accountId: number): FrameChoice;
  choose(accountId: number, choice: Partial<FrameChoice>): FrameChoice;
  /** Returns true only for the first claim of a key, across all of the account's devices. */
  claimPresentation(accountId: number, key: string): boolean;
}

export function createFrames(database: Database): Frames {
  const records = accountRecords<FrameChoice>(database, "frames");
  const read = (accountId: number) => records.read(accountId) ?? DEFAULT_CHOICE;
  return {
    read,
    choose(accountId, choice) {
      const chosen = { ...read(accountId), ...choice };
      records.write(accountId, chosen);
      return chosen;
    },
    claimPresentation(accountId, key) {
      const { changes } = database.run(
        "INSERT INTO presentations (account_id, key) VALUES (?, ?) ON CONFLICT DO NOTHING",
        accountId,
        key,
      );
      return changes > 0;
    },
  };
}
