import type { DayPhaseFiles } from "./backgrounds";
import type { EventScene } from "./scenes";
import type { SpriteFormat, SpriteProfile } from "./sprites";

/** One enemy of an area as it is stored. */
export interface QuestEnemyData {
  name: string;
  type?: string;
  id?: string;
  stage?: number;
  power?: number;
  basePower?: number;
  attribute?: string;
  skill?: number | string;
  asset?: string;
  rosterId?: string;
  rosterIds?: string[];
  sceneRosterId?: string;
  background?: string;
  sceneBackground?: string;
  origin?: string;
  routeOrder?: number;
  fandu20Round?: number;
  afterRound?: number;
  round?: number;
  sourceCode?: string;
  sourceUrl?: string;
  egg1?: string;
  specialRoster?: string;
  world?: string | number;
  experience?: number;
  unlockSpecies?: string | string[];
  eventRef?: string;
  scene?: EventScene;
  sceneId?: string;
  recordId?: string;
  nonBattle?: boolean;
  /** Its event leads to a battle, unless it is a replay. */
  hasStoryBattle?: boolean;
  /** Shown beside the encounter's kind, such as "3 STEPS". */
  steps?: number | string;
  /** The battle number, shown if there is no `steps` label. */
  battle?: number | string;
  replayStoryUnlock?: string;
  format?: SpriteFormat;
  narrativeRole?: string;
  backgroundUnlock?: unknown;
  backgroundUnlocks?: unknown[];
}

/** One area of a quest map as it is stored; older data keeps its enemies under `encounters`. */
export interface QuestAreaData {
  id?: number | string;
  name?: string;
  background?: string;
  sceneBackground?: string;
  /** Shown instead of the stage number. */
  episode?: number | string;
  episodeBanner?: string;
  rosterId?: string;
  levelBand?: string;
  backgroundUnlocks?: unknown[];
  /** Names what clearing the area unlocks on the device; no rule reads it. */
  unlock?: string | null;
  enemies?: (QuestEnemyData | string)[];
  encounters?: (QuestEnemyData | string)[];
}

/** One campaign map as it is stored. */
export interface QuestAdventureData {
  id: string;
  name?: string;
  label?: string;
  family?: string;
  deviceType?: string;
  format?: string;
  formatLabel?: string;
  campaignId?: string;
  questFamily?: string;
  sourceUrl?: string;
  sourceUrls?: string[];
  mapBackground?: string;
  banner?: string | string[];
  episodeBanner?: string;
  rosterId?: string;
  rosterIds?: string[];
  grandfatherProgress?: boolean;
  requiredSpecies?: string | string[];
  requiredStoryUnlocks?: string[];
  prerequisiteAdventureIds?: string[];
  backgroundUnlocks?: unknown[];
  areas: QuestAreaData[];
}

/** A combatant the pet fights beside. */
export interface AssistedBattle {
  lead: QuestEnemyData & { deviceType?: string };
  support?: QuestEnemyData;
}

/** One encounter of an area, filled in from the catalogue. */
export interface QuestEncounter extends QuestEnemyData {
  spriteProfile?: SpriteProfile;
  spriteVariantId?: string;
  displayName?: string;
  assistedBattle?: AssistedBattle;
  /** Loads the scene's module when it is first needed. */
  sceneLoader?: () => Promise<EventScene>;
}

export interface QuestArea extends Omit<QuestAreaData, "enemies" | "encounters"> {
  enemies?: (QuestEncounter | string)[];
  encounters?: (QuestEncounter | string)[];
}

/** A campaign map with complete encounters. */
export interface QuestAdventure extends Omit<QuestAdventureData, "areas"> {
  areas: QuestArea[];
}

/** One row of the quest list. */
export interface QuestFamily {
  id: string;
  label: string;
  banner?: string | string[];
  customBanner?: string | string[];
  sequentialMaps: boolean;
  adventures: QuestAdventure[];
  areaCount: number;
}

/** A background that an adventure unlocks, and where it is found. */
export interface BackgroundUnlock {
  /** Lower-case words joined by hyphens. */
  id: string;
  adventureId: string;
  sourceRosterId: string;
  areaName: string;
  areaIndex: number;
  encounterId: string;
  fallbackBackground: string;
  backgrounds?: DayPhaseFiles;
  period?: string;
  label?: string;
  description?: string;
}
