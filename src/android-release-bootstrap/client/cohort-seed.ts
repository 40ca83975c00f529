import { createUuid } from "../../shared/ids";
import { recordOrEmpty } from "../../shared/records";
import { parseJson, type StorageArea } from "../../shared/storage";
import { trimmedText } from "../../shared/stored-values";

/** The part of the Android shell's bridge that identifies an installation. */
export interface InstallationBridge {
  /** Returns JSON with a `cohortSeed`. */
  getRuntimeContract?(): string;
  /** `stored` is the id that the page has used so far. */
  getDeviceId?(stored?: string): string;
}

const COHORT_KEY = "zelvo_release_cohort_id";

/**
 * The seed that places this installation in a rollout. The start-up page and the game must use the same one.
 * Throws if a new seed cannot be stored.
 */
export function readCohortSeed(
  bridge: InstallationBridge | undefined,
  openStorage: () => StorageArea,
): string {
  const native =
    askBridge(() => recordOrEmpty(parseJson(bridge?.getRuntimeContract?.()))["cohortSeed"]) ||
    askBridge(() => bridge?.getDeviceId?.());
  if (native) return native;
  const storage = openStorage();
  const stored = trimmedText(storage.getItem(COHORT_KEY));
  if (stored) return stored;
  const seed = createUuid();
  storage.setItem(COHORT_KEY, seed);
  return seed;
}

function askBridge(ask: () => unknown): string {
  try {
    return trimmedText(ask());
  } catch {
    return "";
  }
}
