/*
 * Defines one complete roster as data: its species, evolution routes, screen settings and quest
 * areas. `SPECIES` holds compact rows whose routes are made by `played` and `documented` from
 * small requirement helpers. When the module loads, the roster at the end turns each row into a
 * full record through `buildEncyclopediaSpecies`, which adds the values of its stage. Rows, routes
 * and quest enemies refer to each other by species name.
 */
import type { QuestAdventureData, QuestAreaData } from "../quests";
import type {
  EvolutionRequirement,
  EvolutionRoute,
  RosterRecord,
  RosterSettings,
  SpeciesEntry,
} from "../rosters";
import { CUSTOM_STAGE_DEFAULTS } from "./custom-rosters";

/**
 * Also the id of the frame and the adventure, the family, and the adventure named in Gubblet's
 * befriend requirement, so these stay in step.
 */
const ID = "vaddorin";
const NAME = "Vaddorin";
const PLACEHOLDER_IMAGE = "Pebbrin.png";

/** The fan encyclopedia that most species come from. Set a URL to link the records to it. */
const ENCYCLOPEDIA_API_URL = "";
/**
 * Marks both the `api` record of a species and the routes made by `documented`.
 */
const ENCYCLOPEDIA = "stavick-encyclopedia-api";

const ROUTE_NOTE =
  "Playable Vaddorin route; exact V-Pet thresholds can be tuned independently of the encyclopedia evolution graph.";

/**
 * The same number that `CUSTOM_STAGE_DEFAULTS` uses for its last stage.
 */
const NEVER = 99999;
/** Minutes to evolve, indexed by stage. */
const STAGE_MINUTES = [10, 10, 30, 1440, 2160, 2880, 4320, NEVER];

/** Defaults for stage 7, which `CUSTOM_STAGE_DEFAULTS` does not cover. */
const SUPER_ULTIMATE_DEFAULTS = {
  basePower: 135,
  skill: 11,
  minWeight: 60,
  stomachCapacity: 40,
  lifeExpectancy: 192,
  sleepTime: 23,
};

/**
 * Each entry holds the stage number, the label shown for it and the encyclopedia's name for it.
 * Keys are finer than stages: champion, armor and hybrid are all stage 4, so they share power
 * defaults and evolution time and differ only in their labels.
 */
const STAGE_LABELS = {
  egg: [0, "Bovella", "Bovella"],
  baby1: [1, "I (Baby I)", "Baby 1"],
  baby2: [2, "II (Baby II)", "Baby 2"],
  rookie: [3, "III (Child)", "Rookie"],
  champion: [4, "IV (Adult)", "Champion"],
  armor: [4, "IV (Armor)", "Armor"],
  hybrid: [4, "IV (Hybrid)", "Hybrid"],
  perfect: [5, "V (Perfect)", "Perfect"],
  perfectHybrid: [5, "V (Hybrid)", "Hybrid"],
  mega: [6, "VI (Mega)", "Mega"],
  superUltimate: [7, "VII (Super Ultimate)", "Super Ultimate"],
} as const;

interface EncyclopediaSpecies {
  /**
   * Becomes the `api` record; without it the species gets none.
   */
  apiId?: number;
  name: string;
  /**
   * Needed only where the encyclopedia uses another name, as for "Dreadfin Helm"; otherwise `name`
   * is used.
   */
  encyclopediaName?: string;
  encyclopediaStage: string;
  stage: number;
  stageLabel: string;
  type: string;
  attribute?: string;
  asset: string;
  canonStatus?: "official" | "unofficial";
  basePower?: number;
  nextEvolutions?: EvolutionRoute[];
  assetPlaceholder?: boolean;
}

/**
 * Merges a row with the defaults of its stage. Finnikar, at stage 3, gives no power and gets 30
 * with 1440 minutes to evolve; Tidemperor, at stage 6, keeps its own 118 instead of 115.
 */
function buildEncyclopediaSpecies(input: EncyclopediaSpecies): SpeciesEntry {
  // Taken out so that the spread below does not copy them: the id is written in another shape, and
  // the flag only when true.
  const { apiId, assetPlaceholder, ...fields } = input;
  // Picks just these six values. The table's own evolution times are left out because they stop at
  // stage 6, which here still evolves after 4320 minutes.
  const { basePower, skill, minWeight, stomachCapacity, lifeExpectancy, sleepTime } =
    CUSTOM_STAGE_DEFAULTS[input.stage] ?? SUPER_ULTIMATE_DEFAULTS;
  // Defaults come before `fields` so that a row can replace them. The entries after it must stay
  // there: they fill in optional fields, which `fields` may hold as undefined. Stages 0 and 1 have
  // no `sleepTime`, so the key is omitted.
  return {
    skill,
    minWeight,
    stomachCapacity,
    lifeExpectancy,
    ...(sleepTime !== undefined && { sleepTime }),
    ...fields,
    encyclopediaName: input.encyclopediaName ?? input.name,
    canonStatus: input.canonStatus ?? "unofficial",
    attribute: input.attribute ?? "Free",
    basePower: input.basePower ?? basePower,
    ...(assetPlaceholder && { assetPlaceholder }),
    timeToEvolve: STAGE_MINUTES[input.stage],
    nextEvolutions: input.nextEvolutions ?? [],
    ...(apiId !== undefined && {
      api: { source: ENCYCLOPEDIA, endpoint: "/api/ombrixs", url: ENCYCLOPEDIA_API_URL, id: apiId },
    }),
  };
}

/** Tags a route with its source: the encyclopedia or our own tuning. Routes without requirements get no tag. */
function buildVaddorinRoute(
  name: string,
  requirements: EvolutionRequirement = {},
  source = "vaddorin-playable",
): EvolutionRoute {
  // Returns a fresh empty object, so an unconditional route such as the egg's carries no source
  // that could be taken for a condition.
  if (Object.keys(requirements).length === 0) return { name, requirements: {} };
  // Our own routes also get the generated flag and the note; encyclopedia routes get only their
  // source.
  const isOurs = source === "vaddorin-playable";
  return {
    name,
    requirements: { ...requirements, source, ...(isOurs && { generated: true, note: ROUTE_NOTE }) },
  };
}

const played = (name: string, requirements?: EvolutionRequirement) => buildVaddorinRoute(name, requirements);
/**
 * Requirements are mandatory here, unlike in `played`, so each documented route carries its
 * source.
 */
const documented = (name: string, requirements: EvolutionRequirement) =>
  buildVaddorinRoute(name, requirements, ENCYCLOPEDIA);

/**
 * A range with 999 as the open end: `mistakes(2, 3)` gives [2, 3] and `mistakes(4)` gives [4,
 * 999]. Each helper sets its own key, so they can be spread into one object; using the same helper
 * twice would keep only the last range.
 */
const mistakes = (min: number, max = 999): EvolutionRequirement => ({ careMistakes: [min, max] });
const training = (min: number): EvolutionRequirement => ({ trainingCount: [min, 999] });
/**
 * `battles(8, 50)` asks for [8, 999] battles and a win ratio of [50, 100]. `battles(5)` leaves the
 * ratio out entirely, so no undefined range reaches the requirements.
 */
const battles = (min: number, winRatio?: number): EvolutionRequirement => ({
  currentStageBattles: [min, 999],
  ...(winRatio !== undefined && { winRatio: [winRatio, 100] }),
});
/**
 * At least 15 battles, with a flag in place of a fixed ratio range.
 */
const CHANCE: EvolutionRequirement = { ...battles(15), winRatioChance: true };

/**
 * Routes are the rest element, so a row can have none or several. `more` is required even where it
 * holds a single field, because the routes follow it.
 */
type Row = readonly [
  name: string,
  stage: keyof typeof STAGE_LABELS,
  type: string,
  attribute: string,
  more: Partial<EncyclopediaSpecies>,
  ...routes: EvolutionRoute[],
];

/**
 * Replaces the "unofficial" that a species gets by default.
 */
const official = { canonStatus: "official" } as const;
const placeholder = { asset: PLACEHOLDER_IMAGE, assetPlaceholder: true };

/**
 * A name is also the key for routes and quest enemies and, unless the row sets an asset, the
 * image's file name, so a rename must reach all of them. Gubblet shows how ranges divide the
 * outcomes: 0 or 1 mistakes fit Dolvane, 2 or 3 Finnikar, and 4 or more Ankrel, while Octarin
 * needs none and a befriended Octarin. A row without routes gets an empty list but still the
 * evolution time of its stage.
 */
const SPECIES: readonly Row[] = [
  [`${NAME} Egg`, "egg", "Bovella", "Free", { asset: "Bovella.png" }, played("Pebbrin")],
  ["Pebbrin", "baby1", "Jelly", "Free", official, played("Gubblet")],
  [
    "Gubblet",
    "baby2",
    "Fry",
    "Free",
    { apiId: 1 },
    documented("Octarin", { befriend: { adventureId: ID, area: "C", name: "Octarin" }, ...mistakes(0, 0) }),
    documented("Dolvane", mistakes(0, 1)),
    documented("Finnikar", mistakes(2, 3)),
    documented("Ankrel", mistakes(4)),
  ],
  [
    "Finnikar",
    "rookie",
    "Sea Horse",
    "Data",
    { apiId: 2 },
    documented("Hippocarn", { ...mistakes(0, 2), ...training(16) }),
    played("Manterel", battles(8, 50)),
    played("Lanternaw", mistakes(3)),
  ],
  [
    "Ankrel",
    "rookie",
    "Angler",
    "Virus",
    { apiId: 3 },
    documented("Dreadfin", { ...mistakes(0, 2), ...training(16) }),
    played("Urchast", battles(8, 50)),
    played("Lanternaw", mistakes(3)),
  ],
  [
    "Dolvane",
    "rookie",
    "Whale",
    "Vaccine",
    { apiId: 4 },
    documented("Narwhorn", battles(8, 50)),
    documented("Orkarn", { ...mistakes(0, 1), ...training(16) }),
    played("Manterel", { ...mistakes(2, 3), ...training(16) }),
    documented("Marlance", mistakes(4)),
  ],
  [
    "Octarin",
    "rookie",
    "Octopus",
    "Variable",
    { apiId: 5 },
    played("Krakelin", { ...mistakes(0, 1), ...training(32), ...battles(10, 60) }),
    played("Corsalisk", { ...mistakes(0, 2), ...training(16) }),
  ],
  [
    "Marlance",
    "champion",
    "Swordfish",
    "Data",
    { apiId: 6 },
    played("Narvalanx", CHANCE),
    documented("Submarrax (Mark I)", mistakes(0, 1)),
    documented("Submarrax (Mark II)", mistakes(2, 3)),
    documented("Maelfang", mistakes(4)),
  ],
  ["Orkarn", "champion", "Whale", "Vaccine", { apiId: 7 }, played("Cetarion")],
  [
    "Dreadfin",
    "armor",
    "Armored Angler",
    "Virus",
    { apiId: 8, encyclopediaName: "Dreadfin Helm" },
    played("Octavarch", { ...mistakes(0, 2), ...training(32) }),
    played("Hydrathane", battles(10, 60)),
  ],
  [
    "Hippocarn",
    "champion",
    "Sea Horse",
    "Data",
    { apiId: 9 },
    played("Submarrax (Mark I)", { ...mistakes(0, 1), ...training(32) }),
    played("Submarrax (Mark II)", { ...mistakes(2), ...training(16) }),
  ],
  [
    "Manterel",
    "champion",
    "Ray",
    "Data",
    { apiId: 10 },
    documented("Cetarion", { ...mistakes(0, 2), ...training(32) }),
    documented("Maelfang", { ...mistakes(3), ...battles(5) }),
  ],
  [
    "Narwhorn",
    "champion",
    "Narwhal",
    "Data",
    { apiId: 11 },
    played("Narvalanx", CHANCE),
    documented("Submarrax (Mark I)", { ...mistakes(0, 1), ...training(32) }),
    documented("Submarrax (Mark II)", { ...mistakes(2), ...training(16) }),
  ],
  [
    "Lanternaw",
    "champion",
    "Angler",
    "Virus",
    { apiId: 12 },
    played("Hydrathane", { ...mistakes(3), ...battles(5) }),
  ],
  [
    "Urchast",
    "champion",
    "Urchin",
    "Data",
    { apiId: 13 },
    played("Maelfang", { ...mistakes(3), ...battles(5) }),
  ],
  [
    "Corsalisk",
    "hybrid",
    "Octopus",
    "Free",
    official,
    played("Octavarch", { ...mistakes(0, 2), ...training(32) }),
    played("Hydrathane", battles(10, 60)),
  ],
  [
    "Krakelin",
    "hybrid",
    "Octopus",
    "Free",
    official,
    played("Hydrathane", battles(10, 60)),
    played("Octavarch", { ...mistakes(0, 2), ...training(32) }),
  ],
  [
    "Submarrax (Mark I)",
    "perfect",
    "Submarine",
    "Data",
    { apiId: 14 },
    documented("Submarrax (Mark III)", CHANCE),
    documented("Hadalgorr", training(16)),
  ],
  [
    "Submarrax (Mark II)",
    "perfect",
    "Submarine",
    "Data",
    { apiId: 15 },
    documented("Submarrax (Mark III)", CHANCE),
    documented("Hadalgorr", training(16)),
  ],
  ["Cetarion", "perfect", "Whale", "Vaccine", { apiId: 16, ...placeholder }, played("Tidemperor")],
  [
    "Hydrathane",
    "perfect",
    "Water Dragon",
    "Data",
    { apiId: 17, encyclopediaName: "Hydrathane of the Springs" },
    played("Thalassorn", battles(15, 70)),
    documented("Orkalibur", { ...mistakes(0, 1), ...training(32) }),
  ],
  [
    "Octavarch",
    "perfectHybrid",
    "Octopus",
    "Variable",
    { apiId: 18 },
    documented("Orkalibur", { ...mistakes(0, 1), ...battles(10, 60) }),
    played("Thalassorn", { ...mistakes(2), ...training(32) }),
  ],
  [
    "Maelfang",
    "perfect",
    "Angler",
    "Virus",
    { apiId: 19 },
    played("Tidemperor", { ...mistakes(0, 2), ...training(32) }),
  ],
  ["Narvalanx", "perfect", "Narwhal", "Data", placeholder, played("Aurorhorn")],
  [
    "Tidemperor",
    "mega",
    "Whale",
    "Vaccine",
    { apiId: 20, encyclopediaName: "Tidemperor the Elder", basePower: 118 },
    played("Vaddormaris", battles(20, 80)),
  ],
  [
    "Hadalgorr",
    "mega",
    "Angler",
    "Virus",
    { apiId: 21, basePower: 122 },
    played("Vaddormaris", battles(20, 80)),
  ],
  ["Vaddormaris", "superUltimate", "Leviathan", "Vaccine", { apiId: 22, basePower: 135 }],
  ["Thalassorn", "mega", "Sea Serpent", "Data", { ...official, basePower: 120 }],
  ["Orkalibur", "mega", "Holy Whale", "Vaccine", { apiId: 23, ...placeholder, basePower: 122 }],
  ["Aurorhorn", "mega", "Narwhal", "Data", { ...placeholder, basePower: 123 }],
  ["Submarrax (Mark III)", "mega", "Submarine", "Data", { apiId: 24, ...placeholder, basePower: 126 }],
];

/**
 * Canvas and `ui` have the same values as `CUSTOM_ROSTER_SETTINGS`, but image names here carry no
 * roster folder. This roster also brings its own frame.
 */
const SETTINGS: RosterSettings = {
  canvas: { width: 96, height: 96 },
  ui: { scale: 2, drawOffsetY: 32, floorY: 64, spriteSize: 16, poopStyle: "grid" },
  frame: {
    id: ID,
    asset: "Frame/frame.png",
    background: "Frame/background.jpg",
    backgroundFit: "cover",
    backgroundMotion: "drift",
    required: true,
    exclusive: true,
  },
  backgrounds: {
    day: "BG1.png",
    night: "BG1noite.png",
    training: "TrainningBG.png",
    sourceFamily: "vaddorin-original",
  },
};

/**
 * Plain strings are names from `SPECIES`. Octarin is an object because it appears as a friend, and
 * it is the one that Gubblet's first route asks for, so its name must match there.
 */
const AREAS: QuestAreaData[] = [
  { id: 1, name: "SHALLOWS", background: "BG1.png", enemies: ["Finnikar", "Ankrel", "Dolvane"] },
  { id: 2, name: "TIDAL RUINS", background: "BG1.png", enemies: ["Marlance", "Orkarn", "Dreadfin"] },
  {
    id: 3,
    name: "THE ABYSS",
    background: "BG1.png",
    enemies: [
      "Submarrax (Mark I)",
      "Hydrathane",
      "Maelfang",
      { name: "Octarin", type: "Friend", asset: "Octarin.png", rosterId: ID },
    ],
  },
];

/**
 * Wraps the same `AREAS` array that the roster also exposes as `questsData`, so a change to an
 * area shows in both.
 */
const ADVENTURE: QuestAdventureData = {
  id: ID,
  name: NAME,
  label: "VADDORIN",
  family: ID,
  format: "legacy",
  rosterId: ID,
  mapBackground: "BG1.png",
  areas: AREAS,
};

/** The sea roster, made by fans. */
export const VADDORIN_ROSTER: RosterRecord = {
  id: ID,
  name: NAME,
  deviceName: NAME,
  field: NAME,
  family: ID,
  deviceType: "original",
  official: false,
  canonStatus: "unofficial",
  rosterCategory: "original",
  visibility: "public",
  banner: "Zer1 Banner.png",
  icon: "device-icon.png",
  description: "Original Vaddorin roster featuring fan-made aquatic Ombrix.",
  assetsPath: "assets/rosters/original/vaddorin/",
  settings: SETTINGS,
  startOmbrix: `${NAME} Egg`,
  questsData: AREAS,
  questAdventures: [ADVENTURE],
  ombrixData: SPECIES.map(([name, stageName, type, attribute, more, ...nextEvolutions]) => {
    // Armor and hybrid rows get their special labels here, while the number decides their
    // defaults.
    const [stage, stageLabel, encyclopediaStage] = STAGE_LABELS[stageName];
    // `more` is spread last so that a row can replace the derived values: the egg uses
    // "Bovella.png" instead of "Vaddorin Egg.png".
    return buildEncyclopediaSpecies({
      name,
      stage,
      stageLabel,
      encyclopediaStage,
      type,
      attribute,
      asset: `${name}.png`,
      nextEvolutions,
      ...more,
    });
  }),
};
