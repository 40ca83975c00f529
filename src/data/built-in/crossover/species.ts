/*
 * Builds the species table of the crossover roster and the evolution routes between its entries.
 * Each species lays its own values over defaults looked up by stage, and its routes name their
 * targets, so a renamed species must be renamed in each route that leads to it. Route conditions
 * carry a text that states their thresholds, and numbers and text must change together. Lunnoch,
 * Zodiv Adi and Hollix are the stage 0 entries from which the lines start.
 */
import type { EvolutionRequirement, EvolutionRoute, SpeciesEntry } from "../../rosters";

/**
 * A finite number of minutes, about 69 days, used for a stage that has no timer: Newborn at stage
 * 7.
 */
const NEVER = 99999;
/**
 * Closes a range that has no real upper limit, so "8 or more" is written [8, 999].
 */
const NO_MAX = 999;
const DEFAULT_EGG_SECONDS = 60;
/**
 * Used in both the range and its text, so the two cannot drift apart.
 */
const ROUGH_OVERFEEDS = 3;

/**
 * The index is the stage. The roster exports this list too, so its order matters outside this
 * module.
 */
export const STAGE_LABELS = ["Incubation", "Vector", "Larva", "Juvenile", "Mature", "Apex", "Sovereign"];
const LAST_STAGE_LABEL = "Stage VII";

/** Minutes by stage. */
const CROSSOVER_STAGE_TIMERS = [0, 1, 30, 1440, 2160, 2880, 4320];

/**
 * One row for each stage, in the order of the destructured names below. The first two rows have no
 * sixth value, so their entries get no `sleepTime` key; a value of 0 would be dropped in the same
 * way.
 */
const CROSSOVER_STAGE_DEFAULTS: readonly Partial<SpeciesEntry>[] = [
  [0, 1, 5, 4, 1],
  [4, 1, 5, 4, 24],
  [12, 2, 10, 16, 48, 19],
  [34, 3, 20, 24, 80, 20],
  [62, 5, 30, 28, 112, 21],
  [96, 7, 40, 32, 144, 22],
  [124, 9, 50, 36, 168, 23],
].map(([basePower, skill, minWeight, stomachCapacity, lifeExpectancy, sleepTime]) => ({
  basePower,
  skill,
  minWeight,
  stomachCapacity,
  lifeExpectancy,
  ...(sleepTime && { sleepTime }),
}));

/**
 * Routes follow the overrides, so a species with routes but no values of its own must pass an
 * empty object first, as Jessal Child does.
 */
function buildCrossoverSpecies(
  name: string,
  stage: number,
  type: string,
  asset: string,
  overrides: Partial<SpeciesEntry> = {},
  ...nextEvolutions: EvolutionRoute[]
): SpeciesEntry {
  const stageLabel = STAGE_LABELS[stage] ?? LAST_STAGE_LABEL;
  // Read out here because the egg's time in minutes is derived from it: Lunnoch's 5 seconds become
  // 5 / 60, about 0.083, while Zodiv Adi takes the default 60 and gets 1.
  const { evolutionSeconds = DEFAULT_EGG_SECONDS } = overrides;
  // Later spreads win, so the overrides must follow the defaults and computed values: Nembral's
  // `timeToEvolve` of 15 replaces the 30 of stage 2, and Hollix Cat's "Free" replaces "Virus".
  // Stage 7 has no row of defaults, and spreading undefined adds nothing, so Newborn states its
  // own power and skill.
  return {
    ...CROSSOVER_STAGE_DEFAULTS[stage],
    name,
    stage,
    stageLabel,
    encyclopediaStage: stageLabel,
    canonStatus: "unofficial",
    type,
    attribute: stage === 0 ? "Free" : "Virus",
    asset,
    ...(stage === 0
      ? { evolutionSeconds, timeToEvolve: evolutionSeconds / 60 }
      : { timeToEvolve: CROSSOVER_STAGE_TIMERS[stage] ?? NEVER }),
    ...overrides,
    nextEvolutions,
  };
}

/**
 * Without requirements the route carries an empty object, as from Lunnoch to Nilvask.
 */
function routeTo(name: string, requirements: EvolutionRequirement = {}): EvolutionRoute {
  return { name, requirements };
}

function adaptedRequirement(requirement: EvolutionRequirement, sourceText: string): EvolutionRequirement {
  // The source fields come last and would replace fields of the same name in the requirement.
  return {
    ...requirement,
    source: "eidolon-field-notes-adapted",
    sourceFiles: ["/field-guide/nilvask"],
    sourceText,
    note: "FANDU20-style care, training and battle thresholds adapted to the Alien Crossover lineage.",
  };
}

/** Good care needs one number of trainings; rough care needs another, and overfeeding. */
function careTrainingRequirement(kind: string, good: number, rough: number): EvolutionRequirement {
  // With good 16 and rough 8, 1 care mistake and 16 trainings meet the first case; 3 mistakes, 8
  // trainings and 3 overfeeds meet the second. With 3 mistakes, 20 trainings and 2 overfeeds
  // neither is met. The care ranges do not overlap, so both cases cannot hold at once.
  return adaptedRequirement(
    {
      anyOf: [
        { careMistakes: [0, 2], trainingCount: [good, NO_MAX] },
        {
          careMistakes: [3, NO_MAX],
          trainingCount: [rough, NO_MAX],
          overfeedCount: [ROUGH_OVERFEEDS, NO_MAX],
        },
      ],
    },
    `Adapted ${kind} growth: 0-2 Care Mistakes and ${good}+ Training, or 3+ Care Mistakes, ${rough}+ Training and ${ROUGH_OVERFEEDS}+ Overfeed.`,
  );
}

/** Minutes per lost hunger heart and strength heart. */
const loss = (hungerLossMinutes: number, strengthLossMinutes: number) => ({
  hungerLossMinutes,
  strengthLossMinutes,
});

/**
 * On Nilvask the royal route stands before the plain human one, because a royal human host meets
 * the conditions of both. Images are passed explicitly since they do not follow from the species
 * name: Royal Ruptrel uses Egg_queen.png. Pallith's route joins an origin to the care
 * alternatives, so the origin applies to either of them.
 */
export const CROSSOVER_SPECIES: SpeciesEntry[] = [
  buildCrossoverSpecies("Lunnoch", 0, "Egg", "Egg.png", { evolutionSeconds: 5 }, routeTo("Nilvask")),
  buildCrossoverSpecies(
    "Nilvask",
    1,
    "Parasite",
    "Nilvask.png",
    { ...loss(5, 10), sleepTime: 23 },
    routeTo("Royal Ruptrel", { alienHost: "human", alienRoyal: true }),
    routeTo("Ruptrel", { alienHost: "human" }),
    routeTo("Runner Ruptrel", { alienHost: "quadruped" }),
    routeTo("Yorvath Ruptrel", { alienHost: "engineer" }),
    routeTo("Eroded Ruptrel", { alienHost: "pyrrel" }),
    routeTo("Rokhast Ruptrel", {
      alienHost: "sevrath",
      alienHostUnlockCount: 3,
      storyUnlock: "host:sevrath",
    }),
  ),
  buildCrossoverSpecies(
    "Ruptrel",
    2,
    "Larval Sarquel",
    "Ruptel.png",
    loss(25, 35),
    routeTo(
      "Jessal Child",
      adaptedRequirement({ trainingCount: [8, NO_MAX] }, "Adapted larval growth: 8+ Training."),
    ),
  ),
  buildCrossoverSpecies(
    "Runner Ruptrel",
    2,
    "Quadruped Larva",
    "Runner_ruptrel.png",
    { ...loss(20, 28), movementStep: 3 },
    routeTo("Runner", careTrainingRequirement("quadruped", 16, 8)),
  ),
  buildCrossoverSpecies(
    "Yorvath Ruptrel",
    2,
    "Engineer Larva",
    "Yorvath_ruptrel.png",
    { ...loss(32, 38), movementStep: 1 },
    routeTo("Yorvath", careTrainingRequirement("engineer", 8, 16)),
  ),
  buildCrossoverSpecies(
    "Eroded Ruptrel",
    2,
    "Digital Larva",
    "Eroded_ruptrel.png",
    loss(24, 30),
    routeTo("Eroded Pyrrel", careTrainingRequirement("digital", 16, 5)),
  ),
  buildCrossoverSpecies(
    "Rokhast Ruptrel",
    2,
    "Hunter Larva",
    "Rokhast_ruptrel.png",
    loss(18, 25),
    routeTo("Rokhast", careTrainingRequirement("hunter", 24, 32)),
  ),
  buildCrossoverSpecies(
    "Jessal Child",
    3,
    "Sarquel",
    "Jessal_child.png",
    {},
    routeTo("Jessal Drone", careTrainingRequirement("juvenile", 16, 16)),
  ),
  buildCrossoverSpecies("Jessal Drone", 4, "Sarquel", "Jessal_drone.png"),
  buildCrossoverSpecies("Runner", 4, "Quadruped Sarquel", "Runner.png", {
    basePower: 66,
    ...loss(18, 24),
    stomachCapacity: 20,
    movementStep: 3,
  }),
  buildCrossoverSpecies("Yorvath", 4, "Engineer Hostform", "Yorvath.png", {
    basePower: 72,
    ...loss(50, 55),
    movementStep: 1,
  }),
  buildCrossoverSpecies("Eroded Pyrrel", 4, "Digital Hostform", "eroded_pyrrel.png", { basePower: 70 }),
  buildCrossoverSpecies("Rokhast", 5, "Hunter Hostform", "Rokhast.png", { basePower: 104, ...loss(22, 28) }),
  buildCrossoverSpecies(
    "Royal Ruptrel",
    2,
    "Royal Larva",
    "Egg_queen.png",
    {},
    routeTo(
      "Queen",
      adaptedRequirement(
        { alienRoyal: true, storyUnlock: "royal-chamber", careMistakes: [0, 2], trainingCount: [16, NO_MAX] },
        "Adapted royal growth: 0-2 Care Mistakes and 16+ Training.",
      ),
    ),
  ),
  buildCrossoverSpecies(
    "Queen",
    6,
    "Sarquel Queen",
    "queen.png",
    { basePower: 132, ...loss(55, 60), stomachCapacity: 48, lifeExpectancy: 240, movementStep: 1 },
    routeTo(
      "Newborn",
      adaptedRequirement(
        { storyUnlock: "genetic-nursery", currentStageBattles: [15, NO_MAX], currentStageWins: [12, NO_MAX] },
        "Adapted sovereign growth: 15+ Battles and 12+ Victories.",
      ),
    ),
  ),
  buildCrossoverSpecies("Newborn", 7, "Experimental Hostform", "Newborn.png", {
    basePower: 136,
    skill: 1,
    ...loss(20, 30),
    stomachCapacity: 36,
    lifeExpectancy: 180,
  }),
  buildCrossoverSpecies(
    "Zodiv Adi",
    0,
    "Spore",
    "Spore_sac.png",
    {},
    routeTo("Nembral", { alienOrigin: "spore" }),
  ),
  buildCrossoverSpecies(
    "Nembral",
    2,
    "Spore Larva",
    "Nembral.png",
    { timeToEvolve: 15, ...loss(15, 22), movementStep: 3 },
    routeTo("Pallith", { alienOrigin: "spore", ...careTrainingRequirement("spore", 16, 16) }),
  ),
  buildCrossoverSpecies("Pallith", 4, "Spore Hostform", "Pallith.png", {
    basePower: 76,
    ...loss(12, 20),
    stomachCapacity: 20,
    lifeExpectancy: 90,
    movementStep: 3,
  }),
  buildCrossoverSpecies(
    "Hollix",
    0,
    "Ocular Parasite",
    "Hollix.png",
    {},
    routeTo("Hollix Cat", { alienHost: "cat", alienOrigin: "hollix" }),
    routeTo("Hollix Sheep", { alienHost: "sheep", alienOrigin: "hollix" }),
  ),
  buildCrossoverSpecies("Hollix Cat", 3, "Ocular Hostform", "Hollix_cat.png", {
    attribute: "Free",
    basePower: 38,
  }),
  buildCrossoverSpecies("Hollix Sheep", 3, "Ocular Hostform", "Hollix_sheep.png", {
    attribute: "Free",
    basePower: 40,
  }),
];
