/*
 * Builds the starting values of the device line fields for a new pet. Most are fixed empty values;
 * the species and the roster decide only the lineage, the version and the egg route. The arrays
 * and objects are created on each call, so pets never share them.
 */
import type {
  CrossoverDeviceFields,
  CrossoverRosterFields,
  DailyRollFields,
  FusionDeviceFields,
} from "../../data/device-line-fields";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { ALIEN_CROSSOVER_ROSTER, newAlienLineage } from "./alien-lineage";

/**
 * Joining the field groups makes the compiler report a field that is added to one of them but gets
 * no starting value below.
 */
type DeviceLineFields = CrossoverRosterFields & DailyRollFields & CrossoverDeviceFields & FusionDeviceFields;

/** Every pet has the fields of all device lines, but only uses those of its own. */
export function newDeviceLineFields(species: SpeciesEntry, roster: Partial<RosterRecord>): DeviceLineFields {
  // The species' own `gilovVersion` wins over the roster's, and null means that neither has one. A
  // lineage is created only on the alien crossover roster.
  return {
    alienLineage: roster.id === ALIEN_CROSSOVER_ROSTER ? newAlienLineage(species.name) : null,
    alienHostOptions: [],
    alienHostSelection: 0,
    alienStoredPyrrelCount: 0,

    gilovVersion: species.gilovVersion || roster.gilovVersion || null,
    gilovDailyKey: null,
    gilovDailyWubo: 0,
    gilovDailyWuboSeenKey: null,
    gilovQuestDailyKey: null,
    gilovQuestWubo: 0,
    gilovLevel: 1,
    gilovExperience: 0,
    gilovUnlockedSpecies: [],
    gilovTraitedEgg: false,
    gilovTraitActive: false,
    gilovPendingEventId: null,
    gilovCompletedEvents: [],
    gilovActivityCount: 0,
    gilovQuestStageSixDefeats: 0,
    gilovAreasClearedAs: {},
    gilovAreaSpCleared: false,
    gilovSpecialEncounterCleared: false,
    gilovWuboPresentation: null,
    gilovBattleContext: null,

    zurgoKelsitePoints: 0,
    zurgoEggTrait: null,
    zurgoTraitActive: false,
    zurgoFragmentActive: false,
    zurgoSleepSeconds: 0,
    zurgoEncounterIndex: 0,
    zurgoLastEncounterKey: null,
    zurgoPendingEncounter: null,
    zurgoEvolutionWindowExpired: false,
    zurgoHungerEmptySeconds: 0,
    zurgoStrengthEmptySeconds: 0,
    zurgoHealDoseProgress: 0,
    _zurgoExtraMeatCount: 0,
    zurgoBattleContext: null,

    wendalEggRoute: species.wendalEggRoute ?? null,
  };
}
