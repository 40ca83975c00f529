import type { RosterBackgrounds } from "./backgrounds";
import type { EventCommand, GameEventDefinition } from "./events";
import type { QuestAdventure, QuestAdventureData, QuestAreaData } from "./quests";
import type { EventScene } from "./scenes";
import type { SpriteFormat, SpriteMeta, SpriteProfile } from "./sprites";

/** Growth stages: 0 is the egg, 1 and 2 the baby stages. */
export type Stage = 0 | 1 | 2 | 3 | 4 | 5 | 6 | 7 | 8;

/** [min, max]; the catalogue uses 999 for no upper limit. */
export type CounterRange = number | [number, number] | { min?: number; max?: number };

/** The counters a route can require, each a range. */
export type CounterRequirementKey =
  | "careScore"
  | "careMistakes"
  | "trainingCount"
  | "effort"
  | "level"
  | "overfeedCount"
  | "overfeeds"
  | "sleepDisturbances"
  | "battles"
  | "currentStageBattles"
  | "stageBattles"
  | "currentStageWins"
  | "stageWins"
  | "gilovQuestStageSixDefeats"
  | "winRatio"
  | "conditionHearts";

/** Where a requirement came from; no rule reads it. */
export type ProvenanceKey =
  "source" | "sourceFiles" | "sourceText" | "sourceApi" | "vitalSourceStats" | "generated" | "note";

/** A quest area by number or letter, optionally limited to one adventure. */
export type AreaReference =
  number | string | { area?: number | string; id?: number | string; adventureId?: string; label?: string };

export interface FriendReference {
  name?: string;
  adventureId?: string;
  area?: number | string;
  areaId?: number | string;
}

export type KelsiteColor = "blue" | "yellow" | "red";

/** Win ratios in percent and the evolution chances at the lower two. */
export interface WinRatioSteps {
  high: number;
  mid: number;
  low: number;
  midChance: number;
  lowChance: number;
}

/** The partner that a pair fusion requires: by name ("Brindle from Ver.2"), else by attribute. */
export interface KinvexRequirement {
  with?: string;
  attributes?: string[];
  stage?: number;
}

/** The conditions of a route; an empty record always passes. */
export interface EvolutionRequirement
  extends Partial<Record<CounterRequirementKey, CounterRange | null>>,
    Partial<Record<ProvenanceKey, unknown>> {
  alienHost?: string | string[];
  alienOrigin?: string | string[];
  alienRoyal?: boolean;
  alienHostUnlockCount?: number;
  storyUnlock?: string | string[];
  quacAreaF?: { area?: string; target?: string };
  zurgoKelsites?: { color?: KelsiteColor; min?: number; max?: number } | false;
  zurgoFragmentActive?: boolean;
  clearArea?: AreaReference;
  areaNotCleared?: AreaReference;
  clearAreas?: AreaReference[];
  areasNotCleared?: AreaReference[];
  clearAreaAs?: { area?: number | string; id?: number | string; species?: string; name?: string };
  gilovAreaSpCleared?: boolean;
  gilovSpecialEncounterCleared?: boolean;
  tagBattles?: { with?: string; partner?: string; count?: number };
  waitMinutes?: number;
  randomChance?: number;
  eggRoute?: string | string[];
  albumSpecies?: string[];
  albumSpeciesMissing?: string[];
  worldCleared?: string;
  eventWonAs?: string;
  battleAgainst?: string | string[];
  winRatioChance?: boolean | Partial<WinRatioSteps>;
  slotUnlocked?: number;
  slotLocked?: number;
  slotsUnlocked?: number[];
  slotsLocked?: number[];
  befriend?: string | FriendReference;
  kinvex?: KinvexRequirement | false;
  anyOf?: EvolutionRequirement[];
  modeChange?: boolean;
  fallback?: boolean;
}

/** Routes taken only on an external trigger. */
export type ExternalRouteType = "story" | "special_event" | "quest_encounter";

export interface EvolutionRoute {
  name: string;
  requirements?: EvolutionRequirement;
  routeType?: ExternalRouteType;
  serverNaturalRequirements?: EvolutionRequirement;
  [key: string]: unknown;
}

export interface SpeciesMove {
  name: string;
  skillId: string;
  effectAssetRef: string;
  legacyAssetId: number;
  primary: boolean;
}

type CanonStatus = "official" | "unofficial" | "crossover";

export type SpeciesRole =
  "bovella" | "raiseable" | "friend" | "friend-evolution" | "ombriquorl" | "mode-change";

/** One species of a roster. Unknown fields in stored data are preserved. */
export interface SpeciesEntry {
  name: string;
  stage: number;
  entryId?: string;
  speciesId?: string;
  _speciesIdDerived?: boolean;
  canonicalSpeciesId?: string;
  canonicalRosterId?: string;
  aliases?: string[];
  localizedName?: string;
  dubName?: string;
  profile?: string;
  sourceCode?: string;
  stageLabel?: string;
  encyclopediaStage?: string;
  encyclopediaName?: string;
  attribute?: string;
  type?: string;
  canonStatus?: CanonStatus;
  fieldGuideCategory?: string;
  role?: SpeciesRole;
  raiseable?: boolean;
  basePower?: number;
  /** The bracelet's own power stat; provenance only. */
  nativePower?: number;
  skill?: number | string;
  skillId?: string;
  effectAssetRef?: string;
  moves?: SpeciesMove[];
  minWeight?: number;
  stomachCapacity?: number;
  /** Hour at which natural sleep begins; null: never, absent: 20. */
  sleepTime?: number | null;
  hungerLossMinutes?: number;
  strengthLossMinutes?: number;
  lifeExpectancy?: number;
  movementStep?: number;
  healDoses?: number;
  maxEnergy?: number;
  /** Minutes; 99999 marks a last form. */
  timeToEvolve?: number;
  /** Hatching time of an egg in seconds. */
  evolutionSeconds?: number;
  nextEvolutions?: EvolutionRoute[];
  asset?: string;
  format?: SpriteFormat;
  spriteProfile?: SpriteProfile;
  spriteVariantId?: string;
  spriteCandidates?: string[];
  spriteMeta?: SpriteMeta;
  spriteImage?: SpriteMeta;
  fallbackAsset?: string;
  fallbackAssetRef?: string;
  fallbackAssets?: string[];
  assetFallbacks?: string[];
  assetPlaceholder?: boolean;
  genericSprite?: boolean;
  wendalEggRoute?: "quorl-heart" | "vantor";
  gilovVersion?: string;
  encounterTimeGroup?: number;
  encounterOpponentGroup?: number;
  unlockQuestId?: string;
  gilovEventUnlock?: string;
  api?: { source?: string; endpoint?: string; url?: string; [key: string]: unknown };
}

export interface RosterEggOption {
  id: string;
  name: string;
  label?: string;
  species: string;
  unlockedByDefault?: boolean;
  storyUnlock?: string;
  unlockText?: string;
  unlockAlbumSpecies?: string[];
}

export interface EggUnlockRule {
  unlockedByDefault?: boolean;
  unlockAlbumSpecies?: string[];
  albumSpecies?: string[];
  albumSpeciesCount?: number;
  battleWins?: number;
  deviceId?: string;
  questDefeat?: { adventureId: string; enemy: string };
  questAdventureComplete?: string;
  questAdventureLabel?: string;
  unlockText?: string;
  requirementLabel?: string;
}

export interface RosterFrame {
  id?: string;
  asset?: string;
  background?: string;
  backgroundFit?: string;
  backgroundMotion?: string;
  required?: boolean;
  exclusive?: boolean;
  selectable?: boolean;
  unlockKey?: string;
  label?: string;
}

export interface RosterSettings {
  canvas?: { width?: number; height?: number };
  ui?: {
    scale?: number;
    spriteSize?: number;
    drawOffsetY?: number;
    floorY?: number;
    poopStyle?: "grid" | "free";
    commonAssetSize?: number;
  };
  backgrounds?: RosterBackgrounds;
  frame?: RosterFrame;
  unlockableFrames?: RosterFrame[];
}

/** A fusion-device event battle. */
export interface FusionDeviceEvent {
  id?: string;
  opponent?: string;
  power?: number;
  repeatable?: boolean;
  stageMin?: number;
  trainingMin?: number;
  world?: string;
  requiresEvent?: string;
  eggRoute?: string;
  allowedBases?: string[];
  successChance?: number;
  /** A win always counts, and lets the winning species evolve. */
  evolutionReward?: boolean;
  rewards?: { friends?: string[]; eggs?: string[]; album?: string[] };
  [key: string]: unknown;
}

/** A special encounter of the daily-roll line. */
export interface RandomEncounter {
  id: string;
  opponent: string;
  power?: number;
  experience?: number;
  unlockSpecies?: string;
  /** The daily rolls for which it may appear; absent: any. */
  wubo?: number[];
}

/** A fusion recipe or mode change of the fusion-device line. */
export interface BattleFormRecipe {
  name: string;
  bases?: string[];
  components?: string[];
  strengthRequired?: number;
  onlyWorld?: string;
  excludedWorld?: string;
  [key: string]: unknown;
}

export type RosterCategory = "official" | "original" | "custom";

/** One roster: a catalogue of species with its screen settings, eggs, quests and events. */
export interface RosterRecord {
  id: string;
  startOmbrix: string;
  ombrixData: SpeciesEntry[];
  canonicalRosterId?: string;
  name?: string;
  deviceName?: string;
  family?: string;
  deviceType?: string;
  deviceGroup?: string;
  type?: string;
  field?: string;
  official?: boolean;
  isOriginal?: boolean;
  isCustom?: boolean;
  /** "crossover" counts as "official". */
  rosterCategory?: RosterCategory | "crossover";
  canonStatus?: CanonStatus;
  visibility?: string;
  accessPolicy?: string;
  description?: string;
  banner?: string;
  icon?: string;
  eggLabel?: string;
  artists?: string[];
  credits?: Record<string, unknown>;
  gilovVersion?: string;
  quazWave?: number;
  assetsPath?: string;
  settings?: RosterSettings;
  eggOptions?: RosterEggOption[];
  eggUnlock?: EggUnlockRule;
  eggRosterId?: string;
  eggRouteId?: string;
  questsData?: QuestAreaData[];
  questAdventures?: (QuestAdventure | QuestAdventureData)[];
  questAdventureMode?: "exclusive";
  defaultQuestAdventureId?: string;
  defaultQuestFamily?: string;
  gameEvents?: GameEventDefinition[];
  eventScenes?: Record<string, EventScene>;
  commonEvents?: Record<string, EventCommand[]>;
  story?: {
    firstContactRecordId?: string;
    playerRole?: string;
    scenes?: Record<string, EventScene>;
    /** The scenes in which a larva takes a host, by host id. Like the builder below, they are added on load. */
    hostScenes?: Record<string, EventScene>;
    buildHostBirthScene?(hostId: string, newborn: SpeciesEntry): EventScene | null;
    stageLabels?: Record<string, string>;
  };
  events?: FusionDeviceEvent[];
  randomEncounters?: RandomEncounter[];
  randomEncounterTimes?: string[];
  /** By group number. */
  randomEncounterTimeGroups?: Record<string, string[]>;
  randomEncounterOpponents?: (string | null)[];
  /** By group number; null is a turn without an opponent. */
  randomEncounterOpponentGroups?: Record<string, (string | null)[]>;
  fragmentDonors?: string[];
  ombriquorl?: BattleFormRecipe[];
  modeChanges?: BattleFormRecipe[];
  assetCoverage?: RosterCoverageEntry | null;
  isDeviceGroup?: boolean;
  deviceId?: string;
  deviceIcon?: string;
  shortName?: string;
  memberRosters?: RosterRecord[];
  searchText?: string;
  /** Provenance; no rule reads it. */
  sources?: unknown;
  source?: string;
  sourcePage?: string;
  sourceList?: string;
  powerSource?: { source: string; endpoint: string; nativeStat: string; conversion: string };
}

/** How many of a roster's species have their own sprite. */
export interface RosterCoverageEntry {
  total: number;
  mapped: number;
  fallback: number;
  missing: number;
  hasFallbacks?: boolean;
  [key: string]: unknown;
}
