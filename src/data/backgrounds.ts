/** The album entry that marks a roster as played, which unlocks its backgrounds. */
export const DEFAULT_BACKGROUND_UNLOCK_KEY = "__background_default_unlocked__";

/** Files of one scene by the time of day. */
export interface DayPhaseFiles {
  day?: string;
  dusk?: string;
  night?: string;
}

export interface RosterBackgrounds extends DayPhaseFiles {
  training?: string;
  sourceFamily?: string;
  byStoryUnlock?: Record<string, string | DayPhaseFiles>;
  bySpecies?: Record<string, string | DayPhaseFiles>;
  kelsiteLevels?: DayPhaseFiles[];
}
