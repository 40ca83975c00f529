/*
 * Builds the one roster of the giants. Species values are laid in layers: shared defaults, then
 * fixed values for the egg and babies or book values for the grown stages, then the care
 * overrides. Routes come from the roster table, with a hatching route added for the egg, which is
 * fetched from the book separately. Areas and encounter groups come from the battle data, and the
 * quest adventures are derived last, from the finished roster.
 */
import { rosterAdventures } from "../../../src/core/catalogue/roster-adventures";
import type {
  EvolutionRequirement,
  EvolutionRoute,
  RosterRecord,
  SpeciesEntry,
} from "../../../src/data/rosters";
import { alphanumericKey } from "../../../src/shared/names";
import type { BookSpecies, SpeciesBook } from "../../species/book";
import {
  BAZOK_TIMERS,
  buildLegacySettings,
  DEFAULT_BACKGROUND,
  type StageTimers,
  stageTimer,
} from "../records";
import { readRosterTable, type TableRoute } from "../roster-table";
import { buildKaijuAreas, KAIJU_ENCOUNTER_OPPONENTS, KAIJU_ENCOUNTER_TIMES } from "./giant-battles";

/**
 * Also serves as the table key, the family, the device type and the assets folder, so these change
 * together.
 */
const ID = "zurgo";
const EGG = "Tholgrath Egg Bovella";
/**
 * Used for the egg's evolutionSeconds and for the wording of its route, which keeps the two in
 * step.
 */
const HATCH_SECONDS = 8;
const KELSITE_LEVELS = [1, 2, 3, 4];

/** Provenance only; nothing fetches it. */
const GUIDE_URL = "https://guide.invalid/ombrix/zurgo/";
const KAIJU_SOURCE = {
  source: "drennick-zurgo-archive",
  sourcePage: GUIDE_URL,
  sourceManual: `${GUIDE_URL}manual`,
  sourceList: `${GUIDE_URL}list`,
  sourceQuest: `${GUIDE_URL}quest`,
  device: 2001,
};
const DETAILS_API = {
  source: "drennick-details-api",
  endpoint: "details.php",
  responseType: "html-fragment",
};

/**
 * The egg's timer is 0 because its wait is given in seconds by its own evolutionSeconds.
 */
const KAIJU_STAGE_TIMERS: StageTimers = { ...BAZOK_TIMERS, egg: 0, stage6: 2880 };
/**
 * Indexed by stage from 0, so stage 7 is labelled "Stage VI+".
 */
const STAGE_LABELS = [
  "Bovella",
  ...["I", "II", "III", "IV", "V", "VI", "VI+"].map((label) => `Stage ${label}`),
];

/**
 * Sets hunger and strength to the same interval, for the defaults as well as the overrides.
 */
const loss = (minutes: number) => ({ hungerLossMinutes: minutes, strengthLossMinutes: minutes });

/**
 * The lowest layer, replaced wherever a later spread in buildKaijuSpecies has the same key.
 */
const KAIJU_SPECIES_DEFAULTS = {
  attribute: "Free",
  type: "Monster",
  skill: 1,
  basePower: 0,
  sleepTime: 21,
  minWeight: 20,
  stomachCapacity: 24,
  lifeExpectancy: 160,
  maxEnergy: 20,
  ...loss(45),
};

/** The egg and the two babies, by stage. */
const YOUNG: readonly Partial<SpeciesEntry>[] = [
  { role: "bovella", evolutionSeconds: HATCH_SECONDS, minWeight: 5, stomachCapacity: 4, sleepTime: null },
  { minWeight: 5, stomachCapacity: 4, ...loss(3) },
  { minWeight: 10, stomachCapacity: 16, sleepTime: 20, healDoses: 1, ...loss(10) },
];

/**
 * Stages 6 and 7 are left out on purpose of the lookup: a missing stage falls through to the full
 * energy of 50.
 */
const MAX_ENERGY_BY_STAGE: Readonly<Record<number, number>> = { 3: 20, 4: 30, 5: 40 };
const FULL_ENERGY = 50;
/** They outgrow their stage. The first two are only reached with a fragment, and are listed last. */
const FRAGMENT_FORMS = ["Kelsarch", "Hollowthol"];
/**
 * These get 50 whatever their stage, where a stage 5 species would otherwise get 40.
 */
const FULL_ENERGY_FORMS = [...FRAGMENT_FORMS, "Tholmaur"];

/**
 * The two group numbers are the keys of the encounter times and opponents, so they must stay
 * within 0 to 7.
 */
type CareOverride = readonly [
  healDoses: number,
  lossMinutes: number,
  timeGroup: number,
  opponentGroup: number,
];

/** These also take their weight and bedtime from the species book; the others keep the defaults. */
const KAIJU_CARE_OVERRIDES: Readonly<Record<string, CareOverride>> = {
  Tholkin: [2, 28, 0, 0],
  Pyrrel: [2, 38, 0, 0],
  Buoyle: [1, 38, 1, 0],
  Tholgar: [2, 38, 2, 2],
  Dredgemaw: [2, 28, 1, 2],
  Sludgeon: [3, 28, 1, 1],
  Torvane: [2, 48, 2, 2],
  Calderam: [2, 38, 3, 2],
  Gustodon: [1, 48, 1, 1],
  Tugrunt: [1, 48, 2, 1],
  Pylonk: [1, 38, 3, 1],
  Stiltide: [2, 38, 2, 1],
  Kelsarch: [1, 66, 5, 5],
  Hollowthol: [3, 66, 5, 5],
  Tholmaur: [2, 48, 5, 5],
  Gulfgullet: [2, 28, 4, 4],
  Smogalor: [3, 38, 3, 3],
  Riftwyrm: [2, 48, 4, 5],
  Craterback: [1, 59, 4, 4],
  Thundersail: [2, 48, 3, 3],
  Pharolith: [1, 59, 5, 4],
  Derrickon: [1, 48, 4, 3],
  Tholgrath: [1, 59, 7, 7],
  Maelstrox: [2, 48, 6, 5],
  Ashmonarch: [1, 66, 7, 6],
  Breakwarden: [1, 66, 6, 6],
  "Tholgrath Zenith": [1, 66, 7, 7],
};

/** The guests from other rosters are weaker here than in the species book. */
const GUEST_POWERS: Readonly<Record<string, number>> = { Pyrrel: 25, Torvane: 50 };

const KAIJU_FRAGMENT_DONORS = [
  "Tholmaur",
  "Gulfgullet",
  "Riftwyrm",
  "Craterback",
  "Tholgrath",
  "Maelstrox",
  "Ashmonarch",
];

/**
 * Returns an empty object for a species without an override, so that spreading it leaves the
 * defaults in place. Tholkin's [2, 28, 0, 0] becomes two heal doses, 28 minutes for both losses
 * and group 0 for times and opponents.
 */
function careOf({ name, weight, sleep }: BookSpecies): Partial<SpeciesEntry> {
  const override = KAIJU_CARE_OVERRIDES[name];
  if (!override) return {};
  const [healDoses, minutes, encounterTimeGroup, encounterOpponentGroup] = override;
  const encounters = { encounterTimeGroup, encounterOpponentGroup };
  return { minWeight: weight, sleepTime: sleep, healDoses, ...loss(minutes), ...encounters };
}

/**
 * Used from stage 3 on. The energy comes from the form's name first, then from its stage, and
 * otherwise is full; the power comes from the guest table before the book, so Pyrrel has 25 here.
 */
function grownValues(entry: BookSpecies): Partial<SpeciesEntry> {
  const { name, stage, attribute, power } = entry;
  const stageEnergy = FULL_ENERGY_FORMS.includes(name) ? undefined : MAX_ENERGY_BY_STAGE[stage];
  const basePower = GUEST_POWERS[name] ?? power;
  return { attribute, basePower, maxEnergy: stageEnergy ?? FULL_ENERGY, ...careOf(entry) };
}

/**
 * Writes the provenance after the fields, so it replaces a source that the table's requirements
 * may hold.
 */
function kaijuRequirement(fields: EvolutionRequirement): EvolutionRequirement {
  const { source, sourcePage, sourceManual } = KAIJU_SOURCE;
  return { ...fields, source, sourceFiles: [sourcePage, sourceManual] };
}

/**
 * Builds an entry whose later spreads win over earlier ones, so their order matters. The egg and
 * babies take a fixed row in place of the grown values, and so keep the default attribute and
 * power 0 whatever the book says.
 */
function buildKaijuSpecies(entry: BookSpecies, routes: readonly TableRoute[]): SpeciesEntry {
  const { name, stage, attack } = entry;
  const code = alphanumericKey(name);
  // The default skill of 1 gives way only when the book has an attack. Stage 0 gets neither a
  // source code nor an api block.
  return {
    ...KAIJU_SPECIES_DEFAULTS,
    ...KAIJU_SOURCE,
    fieldGuideCategory: "crossover",
    name,
    stage,
    ...(YOUNG[stage] ?? grownValues(entry)),
    ...(attack && { skill: attack.effect }),
    ...(stage > 0 && { sourceCode: code, api: { ...DETAILS_API, device: KAIJU_SOURCE.device, code } }),
    stageLabel: STAGE_LABELS[stage],
    asset: `${code}.png`,
    timeToEvolve: stageTimer(KAIJU_STAGE_TIMERS, stage),
    nextEvolutions: routes
      .filter(({ from }) => from === name)
      .map(
        ({ to, requirements }): EvolutionRoute => ({
          name: to,
          requirements: kaijuRequirement(requirements),
        }),
      ),
  };
}

/** The giants: routes depend on Kelsites, the roster's own quest and a fragment inherited from the last pet. */
export function buildKaijuRoster(book: SpeciesBook): RosterRecord[] {
  const { title, description, species, routes } = readRosterTable(ID, book);
  const sourceText = `Hatches after ${HATCH_SECONDS} seconds`;
  // The added route relies on the first species of the table being the one that hatches; it has
  // wording but no condition.
  const hatching = { from: EGG, to: species[0]?.name ?? "", requirements: { sourceText } };
  const isFragmentForm = ({ name }: BookSpecies) => Number(FRAGMENT_FORMS.includes(name));
  // Sorts the fragment forms, which count as 1, behind the others, which count as 0. The sort is
  // stable, so table order survives within both groups, and it works on a copy.
  const listed = species.toSorted((one, other) => isFragmentForm(one) - isFragmentForm(other));
  // Separates the backgrounds from the other settings, so the Kelsite levels can be added to them
  // without losing the ones already there.
  const { backgrounds, ...screen } = buildLegacySettings(ID);
  const kelsiteLevels = KELSITE_LEVELS.map((level) => ({
    day: `kelsite-${level}-day.png`,
    dusk: `kelsite-${level}-dusk.png`,
    night: `kelsite-${level}-night.png`,
  }));
  const { sourcePage, sourceManual, sourceList, sourceQuest } = KAIJU_SOURCE;
  // Group 0 is also given as the plain encounter times and opponents, next to the complete set of
  // groups. The egg goes first in ombrixData, ahead of the sorted species.
  const roster: RosterRecord = {
    id: ID,
    name: title,
    deviceName: `Ombrix ${title}`,
    family: ID,
    deviceType: ID,
    deviceGroup: "crossovers",
    rosterCategory: "crossover",
    canonStatus: "crossover",
    official: true,
    banner: DEFAULT_BACKGROUND,
    description,
    assetsPath: `assets/rosters/${ID}/`,
    startOmbrix: EGG,
    defaultQuestAdventureId: "zurgo-tholgrath-70th",
    defaultQuestFamily: ID,
    settings: {
      ...screen,
      frame: {
        id: ID,
        asset: "Frame/frame.png",
        background: "Frame/background.jpg",
        backgroundFit: "cover",
        backgroundMotion: "drift",
        required: true,
        exclusive: true,
      },
      backgrounds: { ...backgrounds, kelsiteLevels },
    },
    questsData: buildKaijuAreas(book),
    randomEncounterTimeGroups: KAIJU_ENCOUNTER_TIMES,
    randomEncounterOpponentGroups: KAIJU_ENCOUNTER_OPPONENTS,
    randomEncounterTimes: KAIJU_ENCOUNTER_TIMES[0],
    randomEncounterOpponents: KAIJU_ENCOUNTER_OPPONENTS[0],
    fragmentDonors: KAIJU_FRAGMENT_DONORS,
    sources: [sourcePage, sourceManual, sourceList, sourceQuest],
    ombrixData: [book.find(EGG), ...listed].map((entry) => buildKaijuSpecies(entry, [hatching, ...routes])),
  };
  // The adventures are computed from the roster itself, so it has to be complete before this copy
  // is made.
  return [{ ...roster, questAdventures: [...rosterAdventures(roster)] }];
}
