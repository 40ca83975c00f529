/*
 * Builds the single roster of the fusion device, together with its recipes, mode changes and
 * events. The raised line comes from the roster table, whereas battle forms, Friends and their
 * evolutions are looked up by name in the species book. Both kinds start as partial rows, which
 * buildFusionSpecies completes with shared defaults and provenance in the last step. Events,
 * recipes and eggs refer to one another by name or id, so a renamed entry has to be changed in
 * each list that mentions it.
 */
import { fusionEggOf } from "../../../src/core/eggs/fusion-eggs";
import type {
  BattleFormRecipe,
  EvolutionRequirement,
  FusionDeviceEvent,
  RosterRecord,
  SpeciesEntry,
  SpeciesRole,
} from "../../../src/data/rosters";
import { alphanumericKey, slug } from "../../../src/shared/names";
import type { BookSpecies, SpeciesBook } from "../../species/book";
import { buildLegacySettings, DEFAULT_BACKGROUND } from "../records";
import { type RosterTable, readRosterTable } from "../roster-table";

/** Provenance only; nothing fetches these. */
const GUIDE = "https://guide.invalid/ombrix/wendal/";
/**
 * Spread into every species entry, while the requirements carry just the source, the endpoint and
 * the device.
 */
const FUSION_SERIES_SOURCE = {
  source: "drennick-wendal-details-api",
  sourcePage: GUIDE,
  sourceList: `${GUIDE}list`,
  sourceManual: `${GUIDE}manual`,
  sourceApi: `${GUIDE}details.php`,
  device: 2002,
};

/**
 * Fills in keys that a row leaves out. Rows do not carry an attribute, for example, so the species
 * of this roster are all "Free".
 */
const FUSION_SPECIES_DEFAULTS = {
  attribute: "Free",
  type: "Unknown",
  skill: 1,
  basePower: 10,
  sleepTime: 21,
  minWeight: 20,
  stomachCapacity: 24,
  lifeExpectancy: 80,
  maxEnergy: 20,
};

/**
 * Serves as the evolution time of stage 5 and of the fighters, which are not raised.
 */
const NEVER = 99999;
/**
 * Indexed by stage, with the egg at 0. A stage beyond the list is labelled as a mode change.
 */
const STAGE_LABELS = ["Bovella", "Stage I", "Stage II", "Stage III", "Stage IV", "Stage V", "Stage VI"];
/** Of the raised line, from stage 1. */
const MINUTES_TO_EVOLVE = [10, 30, 720, 1080, NEVER];
/**
 * Starts at stage 1 like the minutes above, so both are read with stage - 1: stage 3 uses index 2,
 * giving 720 minutes and a capacity of 24.
 */
const STOMACH_CAPACITIES = [4, 16, 24, 24, 24];
/**
 * Matched by name and takes precedence over the minutes of its stage.
 */
const SLOW_GROWER = { name: "Torvane (2010)", minutes: 960 };

/**
 * The ids are also the egg routes that events and requirements refer to. The second egg opens with
 * the same album species that the Metal Torvane (2010) event rewards, and that event hands out the
 * "vantor" egg as well.
 */
const EGG_OPTIONS = [
  { id: "quorl-heart", name: "Quorl Heart", species: "Quorl Heart Bovella", unlockedByDefault: true },
  {
    id: "vantor",
    name: "Vantor",
    species: "Vantor Bovella",
    unlockedByDefault: false,
    unlockAlbumSpecies: ["Metal Torvane (2010)"],
  },
] satisfies RosterRecord["eggOptions"];

/**
 * Base groups shared by the recipes; the names must match the species names exactly.
 */
const CRESTELS = ["Crestel", "Crestel Regal"];
const TORVANE = ["Torvane (2010)"];
const RIVALS = ["Blazonel", "Vantorvane"];

/**
 * Collects the remaining arguments as components and sets the same energy cost of 1 for each
 * recipe.
 */
const recipe = (name: string, bases: string[], ...components: string[]): BattleFormRecipe => ({
  name,
  bases,
  components,
  energyCost: 1,
});

/**
 * Each name is also looked up in the species book to make a fighter entry, so a recipe needs a
 * species of the same name. A component can itself be a fused form, as Crestel DX is for Crestel
 * EX6.
 */
const FUSION_SERIES_RECIPES = [
  recipe("Crestel X2", CRESTELS, "Drumbler"),
  recipe("Crestel Lancer", CRESTELS, "Tacklet"),
  recipe("Crestel Digger", CRESTELS, "Plowhog"),
  recipe("Crestel X3", CRESTELS, "Drumbler", "Tacklet"),
  recipe("Crestel Warden", CRESTELS, "Pavisard", "Mendle"),
  recipe("Crestel Diver", CRESTELS, "Anchorm", "Mendle"),
  recipe("Crestel X4", CRESTELS, "Drumbler", "Tacklet", "Plowhog", "Pavisard"),
  recipe("Crestel Glider", CRESTELS, "Swiftle", "Lampkin"),
  recipe("Crestel X3GM", [...CRESTELS, ...TORVANE], "Drumbler", "Tacklet", "Torvane (2010)", "Rivetail"),
  recipe("Crestel X5", CRESTELS, "Drumbler", "Tacklet", "Plowhog", "Swiftle"),
  recipe("Crestel X5B", CRESTELS, "Drumbler", "Tacklet", "Plowhog", "Swiftle", "Gongarch"),
  recipe("Crestel DX", RIVALS, ...RIVALS),
  recipe("Crestel EX6", RIVALS, "Crestel DX", "Vantorvane", "Rivetail", "Mortusk", "Stormule"),
  recipe("Crestel X7", RIVALS, ...RIVALS, "Drumbler", "Tacklet", "Gongarch", "Gloamantle"),
  recipe("Metal Torvane (2010)", TORVANE, "Rivetail"),
  recipe("Siege Torvane", TORVANE, "Rivetail", "Mortusk"),
  recipe("Storm Torvane", TORVANE, "Rivetail", "Stormule", "Gloamantle"),
];

/**
 * The two Clarionel rules split on world F: one excludes it and the other requires it, so they do
 * not apply together.
 */
const FUSION_SERIES_MODE_CHANGES: BattleFormRecipe[] = [
  { name: "Crestel X7: Superior Mode", bases: ["Crestel X7"] },
  { name: "Clarionel: Superior Mode", bases: ["Clarionel"], excludedWorld: "F" },
  { name: "Clarionel: Final Superior Mode", bases: ["Clarionel"], onlyWorld: "F" },
  { name: "Heraldrake: Burst Mode", bases: ["Heraldrake"] },
].map((rule) => ({ ...rule, strengthRequired: 4 }));

/** By default the opponent fights with its base power, and joins as a Friend when it is beaten. */
const EVENT_ROWS: readonly (readonly [opponent: string, fields: FusionDeviceEvent])[] = [
  ["Drumbler", { stageMin: 3 }],
  ["Tacklet", { stageMin: 3, trainingMin: 5 }],
  ["Plowhog", { world: "1" }],
  ["Gongarch", { world: "2" }],
  ["Mendle", { world: "3" }],
  ["Pavisard", { world: "3" }],
  ["Anchorm", { world: "4" }],
  ["Swiftle", { world: "5", successChance: 0.8 }],
  ["Lampkin", { world: "7" }],
  ["Torvane (2010)", { world: "8", successChance: 0, rewards: {} }],
  ["Rivetail", { requiresEvent: "torvane-2010", successChance: 0, rewards: {} }],
  [
    "Metal Torvane (2010)",
    {
      requiresEvent: "rivetail",
      successChance: 0.8,
      rewards: { friends: ["Torvane (2010)", "Rivetail"], eggs: ["vantor"], album: ["Metal Torvane (2010)"] },
    },
  ],
  ["Mortusk", { eggRoute: "vantor", stageMin: 3, trainingMin: 10 }],
  ["Stormule", { eggRoute: "vantor", world: "16", successChance: 0.8 }],
  ["Gloamantle", { eggRoute: "vantor", requiresEvent: "stormule", successChance: 0.6 }],
  [
    "Heraldrake",
    {
      world: "F",
      allowedBases: [...RIVALS, "Clarionel"],
      power: 170,
      successChance: 0,
      rewards: {},
      repeatable: true,
      evolutionReward: true,
    },
  ],
];

/** No event leads to these; the shared fusion recipes do. */
const FRIEND_EVOLUTIONS = ["Timpanor", "Tackstar", "Mendelle", "Swiftgale", "Lamplord"];

/**
 * Completes a partial row. The row is spread in last, so its own values replace the defaults,
 * including the empty route list that fighters keep.
 */
function buildFusionSpecies(row: SpeciesEntry): SpeciesEntry {
  const { sourceApi: url, device } = FUSION_SERIES_SOURCE;
  const api = { source: "drennick-details-api", endpoint: "details.php", url, responseType: "html-fragment" };
  // Egg rows have no sourceCode, and their api block then has no code either.
  return {
    ...FUSION_SPECIES_DEFAULTS,
    ...FUSION_SERIES_SOURCE,
    api: { ...api, device, ...(row.sourceCode && { code: row.sourceCode }) },
    stageLabel: STAGE_LABELS[row.stage] ?? "Mode Change",
    asset: `${alphanumericKey(row.name)}.png`,
    nextEvolutions: [],
    ...row,
  };
}

/**
 * Adds the provenance after the given fields, so it replaces a source already present in them.
 */
function fusionRequirement(fields: EvolutionRequirement): EvolutionRequirement {
  const { source, sourceApi: endpoint, device } = FUSION_SERIES_SOURCE;
  return { ...fields, source, sourceApi: { endpoint, device } };
}

/**
 * Holds what raised species and fighters have in common. The source code is the book key with
 * underscores for hyphens, so a key "a-b" becomes "a_b".
 */
function rowOf({ key, name, stage, type, attack, power }: BookSpecies, role: SpeciesRole): SpeciesEntry {
  return {
    name,
    stage,
    role,
    type,
    sourceCode: key.replaceAll("-", "_"),
    skill: attack?.effect,
    basePower: power,
  };
}

/**
 * Returns the eggs followed by the raised species. Eggs are not in the table and are made from the
 * egg options; the other entries take weight, sleep and loss from the table.
 */
function buildRaisedLine({ species, routes }: RosterTable): SpeciesEntry[] {
  // Both eggs lead to the same stage 1 species, and the eggRoute requirement records which egg a
  // route belongs to. An egg that is not unlocked by default also gets an unlock entry with its
  // own id.
  const eggs = EGG_OPTIONS.map(({ id: eggRoute, name, species: egg, unlockedByDefault }): SpeciesEntry => {
    const requirements = fusionRequirement({ eggRoute, sourceText: `${name} egg` });
    return {
      name: egg,
      stage: 0,
      role: "bovella",
      wendalEggRoute: fusionEggOf(eggRoute),
      ...(!unlockedByDefault && { unlock: { wendalEgg: eggRoute } }),
      evolutionSeconds: 8,
      minWeight: 5,
      stomachCapacity: 4,
      nextEvolutions: species
        .filter(({ stage }) => stage === 1)
        .map((baby) => ({ name: baby.name, requirements })),
    };
  });
  // Hunger and strength run down at the same pace, as one loss figure fills both.
  const raised = species.map((entry): SpeciesEntry => {
    const { name, stage, weight, sleep, loss } = entry;
    return {
      ...rowOf(entry, "raiseable"),
      timeToEvolve: name === SLOW_GROWER.name ? SLOW_GROWER.minutes : MINUTES_TO_EVOLVE[stage - 1],
      minWeight: weight,
      stomachCapacity: STOMACH_CAPACITIES[stage - 1],
      sleepTime: sleep,
      hungerLossMinutes: loss,
      strengthLossMinutes: loss,
      nextEvolutions: routes
        .filter(({ from }) => from === name)
        .map(({ to, requirements }) => ({ name: to, requirements: fusionRequirement(requirements) })),
    };
  });
  return [...eggs, ...raised];
}

/** The fusion device: a short raised line that recruits Friends and fights in forms made with them. */
export function buildFusionRosters(book: SpeciesBook): RosterRecord[] {
  const table = readRosterTable("wendal", book);
  // The fields come last and replace whole values, not parts of them: "rewards: {}" removes the
  // default Friend, and Heraldrake fights with 170 instead of its book power. The id is the slug
  // of the opponent, and requiresEvent must equal it for a chain such as rivetail after
  // torvane-2010 to hold.
  const events = EVENT_ROWS.map(([opponent, fields]) => ({
    id: slug(opponent),
    opponent,
    power: book.find(opponent).power,
    successChance: 1,
    rewards: { friends: [opponent] },
    ...fields,
  }));
  const namesOf = (rows: readonly { name: string }[]) => rows.map(({ name }) => name);
  // Names that already get an entry from the raised line or the recipes. Metal Torvane (2010) is
  // both an opponent and a recipe, and without this check it would be listed twice.
  const others = [...namesOf(table.species), ...namesOf(FUSION_SERIES_RECIPES)];
  const friends = events.map(({ opponent }) => opponent).filter((name) => !others.includes(name));
  // Marks the entries as not raiseable and gives them the role of their group; they have no routes
  // of their own.
  const fighters = (names: readonly string[], role: SpeciesRole) =>
    names.map((name) => ({ ...rowOf(book.find(name), role), raiseable: false, timeToEvolve: NEVER }));
  const settings = buildLegacySettings("wendal");
  const { sourcePage, sourceList, sourceManual, sourceApi } = FUSION_SERIES_SOURCE;

  // The raised line has to come first in ombrixData if the eggs are to lead the list. The two
  // quest worlds take consecutive groups of three Friends: slice(0, 3) for world 1 and slice(3, 6)
  // for world 2.
  return [
    {
      id: "wendal",
      name: table.title,
      deviceName: "Ombrix Quorl Wars Loader",
      family: "wendal",
      deviceType: "wendal",
      official: true,
      banner: DEFAULT_BACKGROUND,
      description: table.description,
      assetsPath: "assets/rosters/wendal/",
      startOmbrix: "Quorl Heart Bovella",
      eggOptions: EGG_OPTIONS,
      defaultQuestFamily: "quorl-wars",
      defaultQuestAdventureId: "quorl-loader-map-1",
      settings: { ...settings, backgrounds: { ...settings.backgrounds, sourceFamily: "wendal-local" } },
      questsData: [1, 2].map((id) => ({
        id,
        name: `WORLD ${id}`,
        background: DEFAULT_BACKGROUND,
        enemies: friends.slice(3 * (id - 1), 3 * id),
      })),
      ombriquorl: FUSION_SERIES_RECIPES,
      modeChanges: FUSION_SERIES_MODE_CHANGES,
      events,
      sources: [sourcePage, sourceList, sourceManual, sourceApi],
      ombrixData: [
        ...buildRaisedLine(table),
        ...fighters(namesOf(FUSION_SERIES_RECIPES), "ombriquorl"),
        ...fighters(friends, "friend"),
        ...fighters(FRIEND_EVOLUTIONS, "friend-evolution"),
        ...fighters(namesOf(FUSION_SERIES_MODE_CHANGES), "mode-change"),
      ].map(buildFusionSpecies),
    },
  ];
}
