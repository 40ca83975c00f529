/*
 * Builds the list of frames to choose from by joining the default, the catalogue and the rosters'
 * own frames into one option shape, then removing repeated ids.
 */
import { selectableRosterFrames } from "../../core/catalogue/roster-frames";
import { COMMON_STYLE_ID, FRAME_CATALOG } from "../../data/built-in/frames";
import type { RosterRecord } from "../../data/rosters";
import { FRAME_IMAGE_PATH, rosterFrameConfig } from "../../render/device-frame";

export interface FrameOption {
  id: string;
  label: string;
  asset: string;
}

export const DEFAULT_FRAME: FrameOption = { id: COMMON_STYLE_ID, label: "DEFAULT", asset: FRAME_IMAGE_PATH };

/** The frames that the player may use: the default, those they own, then those that rosters offer. */
export function buildFrameOptions(
  rosters: readonly RosterRecord[],
  { unlockedFrameIds = [] }: { unlockedFrameIds?: readonly string[] } = {},
): FrameOption[] {
  const owned = FRAME_CATALOG.filter(
    ({ id, defaultUnlocked }) => defaultUnlocked || unlockedFrameIds.includes(id),
  );
  const offered = selectableRosterFrames(rosters, unlockedFrameIds).map(({ roster, frame }) => ({
    id: frame.id,
    label: (frame.label?.trim() || roster.name || frame.id).toUpperCase(),
    asset: rosterFrameConfig({ ...roster, settings: { frame } }).asset,
  }));
  const options = [DEFAULT_FRAME, ...owned, ...offered];
  // Keeps the first option of each id, so the default wins over a catalogue frame with the same
  // id, and an owned frame over an offered one.
  return options.filter(({ id }, index) => options.findIndex((other) => other.id === id) === index);
}
