import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";

/** The picture round the device screen and the one behind the page. */
interface FrameChoice {
  selectedFrameId: string;
  selectedBackdropId: string;
  /** In percent. */
  backdropDarkness: number;
}

/** What everybody begins with. */
const FIRST_CHOICE: FrameChoice = {
  selectedFrameId: "common",
  selectedBackdropId: "common",
  backdropDarkness: 0,
};

export interface Frames {
  read(accountId: number): FrameChoice;
  choose(accountId: number, choice: Partial<FrameChoice>): FrameChoice;
  /** True once for each account and key, whichever of its devices asks first. */
  claimPresentation(accountId: number, key: string): boolean;
}

export function createFrames(database: Database): Frames {
  const records = accountRecords<FrameChoice>(database, "frames");
  const read = (accountId: number) => records.read(accountId) ?? FIRST_CHOICE;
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
