import type { RosterFrame, RosterRecord } from "../../data/rosters";

export interface OfferedFrame {
  roster: RosterRecord;
  frame: RosterFrame & { id: string };
}

/** The frames that rosters offer for use with any pet, except those whose key is still locked. */
export function selectableRosterFrames(
  rosters: readonly RosterRecord[],
  unlockedFrameIds: readonly string[],
): OfferedFrame[] {
  return rosters.flatMap((roster) => {
    const { frame: own, unlockableFrames = [] } = roster.settings ?? {};
    return [...unlockableFrames, ...(own?.selectable ? [own] : [])].flatMap((frame) => {
      const id = frame.id?.trim();
      if (!id || frame.exclusive || frame.required) return [];
      const isUnlocked =
        !frame.unlockKey || [id, frame.unlockKey].some((key) => unlockedFrameIds.includes(key));
      return isUnlocked ? { roster, frame: { ...frame, id } } : [];
    });
  });
}
