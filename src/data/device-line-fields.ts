import type { ActiveBattleForm } from "./battle";
import type { BattleForm, FormIdentity } from "./battle-forms";
import type { OnlineAction } from "./online-battles";
import type { PetScreen } from "./screens";

export interface AlienLineage {
  origin: string;
  host: string | null;
  royal: boolean;
  succession: string | null;
}

export interface HostOption {
  id: string;
  label: string;
  /** A host is unlocked by the story, or is a pet in the storage. */
  source: "record" | "storage";
}

/** Fields of the crossover roster. */
export interface CrossoverRosterFields {
  alienLineage: AlienLineage | null;
  alienHostOptions: HostOption[];
  alienHostSelection: number;
  alienStoredPyrrelCount: number;
  _pendingAlienHostAction?: string | null;
}

/** Fields of the daily-roll line. */
export interface DailyRollFields {
  gilovVersion: string | null;
  /** Dates ("YYYY-MM-DD") in the `…Key` fields: the daily roll, the last roll seen, and the quest roll. */
  gilovDailyKey: string | null;
  gilovDailyWubo: number;
  gilovDailyWuboSeenKey: string | null;
  gilovQuestDailyKey: string | null;
  gilovQuestWubo: number;
  gilovLevel: number;
  gilovExperience: number;
  gilovUnlockedSpecies: string[];
  /** Whether the next generation hatches from a traited egg; `gilovTraitActive` is whether this one did. */
  gilovTraitedEgg: boolean;
  gilovTraitActive: boolean;
  gilovPendingEventId: string | null;
  gilovCompletedEvents: string[];
  /** Trainings and quest battles since the last special encounter. */
  gilovActivityCount: number;
  gilovQuestStageSixDefeats: number;
  /** The species that cleared each area, by area number. */
  gilovAreasClearedAs: Record<string, string>;
  gilovAreaSpCleared: boolean;
  gilovSpecialEncounterCleared: boolean;
  gilovWuboPresentation: RollPresentation | null;
  gilovBattleContext: DeviceBattleContext | null;
}

/** The roll that "GILOV_WUBO" shows. */
export interface RollPresentation {
  kind: "daily" | "quest";
  value: number;
  elapsed: number;
  returnScreen: PetScreen;
}

/** The encounter of a device line that a battle is fought for. */
export interface DeviceBattleContext {
  kind: string;
  eventId: string;
}

export type EggTrait = "traited" | "fragment";

/** A pending opponent on the crossover device line. */
export interface PendingEncounter {
  id: string;
  opponent: string;
  power: number;
}

/** Fields of the crossover device line. */
export interface CrossoverDeviceFields {
  zurgoKelsitePoints: number;
  /** The trait that the pet passes on to its egg. */
  zurgoEggTrait: EggTrait | null;
  /** Whether this generation's egg had a trait; `zurgoFragmentActive` is whether it had a fragment. */
  zurgoTraitActive: boolean;
  zurgoFragmentActive: boolean;
  zurgoSleepSeconds: number;
  /** The index of the next opponent in the pet's group. */
  zurgoEncounterIndex: number;
  zurgoLastEncounterKey: string | null;
  zurgoPendingEncounter: PendingEncounter | null;
  zurgoEvolutionWindowExpired: boolean;
  zurgoHungerEmptySeconds: number;
  zurgoStrengthEmptySeconds: number;
  zurgoHealDoseProgress: number;
  _zurgoExtraMeatCount: number;
  zurgoBattleContext: DeviceBattleContext | null;
}

/** Fields of the fusion-device line. */
export interface FusionDeviceFields {
  wendalEggRoute: string | null;
  wendalUnlockedEggs?: string[];
  wendalFriends?: string[];
  wendalAlbumUnlocks?: string[];
  wendalUsedForms?: string[];
  wendalCompletedEvents?: string[];
  wendalEventEvolutionWins?: string[];
  wendalClearedWorlds?: string[];
  wendalEventCooldownActions?: number;
  wendalPendingEventId?: string | null;
  wendalSleepSeconds?: number;
  wendalActiveBattleForm?: ActiveBattleForm | null;
  battleForm?: ActiveBattleForm | null;
  _wendalBaseForm?: FormIdentity | null;
  /** Species waiting to be added to the account's album. */
  wendalPendingAlbumUnlocks?: string[] | null;
  /** The forms that the form screen was opened with. */
  wendalBattleForms?: readonly BattleForm[];
  wendalBattleFormSelection?: number;
  /** The online action that waits for the choice of a form. */
  wendalPendingOnlineAction?: OnlineAction | null;
  wendalBattleReturnScreen?: PetScreen | null;
  wendalBattleContext?: { kind?: string; [field: string]: unknown } | null;
}
