import type { PetEnvironment } from "../data/pet";
import type { RosterRecord, SpeciesEntry } from "../data/rosters";
import type { Logger } from "../shared/logger";
import { mulberry32, type Random } from "../shared/random";
import { copyData } from "../shared/records";
import { VPet } from "./vpet";

/** A deterministic environment with a manual clock and a seeded random source. */
export interface TestEnvironment extends PetEnvironment {
  /** Moves the wall clock forward. */
  pass(seconds: number): void;
  setNow(date: Date | number): void;
  /** Queues the next random values; once they are used up, the seeded source resumes. */
  draw(...values: number[]): void;
  /** What was logged, oldest first. */
  readonly logged: unknown[][];
}

/** Noon on a Wednesday, local time. */
export const TEST_NOON = new Date(2026, 3, 15, 12).getTime();

export function testEnvironment({ now = TEST_NOON, seed = 1 } = {}): TestEnvironment {
  const seeded: Random = mulberry32(seed);
  const planned: number[] = [];
  const logged: unknown[][] = [];
  const log = (...parts: unknown[]) => void logged.push(parts);
  const logger: Logger = { info: log, warn: log, error: log };
  let clock = now;
  let ids = 0;
  return {
    now: () => clock,
    random: () => planned.shift() ?? seeded(),
    createId: () => {
      ids += 1;
      return `id-${ids}`;
    },
    logger,
    logged,
    pass: (seconds) => {
      clock += seconds * 1000;
    },
    setNow: (date) => {
      clock = Number(date);
    },
    draw: (...values) => void planned.push(...values),
  };
}

/**
 * One family that covers every kind of evolution route: Mossegg → Pimble → Tufflet → Brindle, and from there by
 * care (Gallowan), by chance (Fenwick), as the fallback (Slouch), with a partner (Duomane), and by a story, a
 * special event or a quest encounter (Oracan).
 */
export const TEST_SPECIES: SpeciesEntry[] = [
  { name: "Mossegg", stage: 0, evolutionSeconds: 5, nextEvolutions: [{ name: "Pimble", requirements: {} }] },
  {
    name: "Pimble",
    stage: 1,
    timeToEvolve: 10,
    minWeight: 5,
    sleepTime: 20,
    nextEvolutions: [{ name: "Tufflet", requirements: {} }],
  },
  {
    name: "Tufflet",
    stage: 2,
    minWeight: 10,
    sleepTime: 20,
    nextEvolutions: [{ name: "Brindle", requirements: { careMistakes: [0, 999] } }],
  },
  {
    name: "Brindle",
    stage: 3,
    attribute: "Data",
    basePower: 30,
    minWeight: 10,
    sleepTime: 20,
    nextEvolutions: [
      { name: "Gallowan", requirements: { careMistakes: [0, 3], trainingCount: [16, 999] } },
      { name: "Fenwick", requirements: { careMistakes: [4, 999], randomChance: 0.5 } },
      { name: "Slouch", requirements: { fallback: true } },
      { name: "Duomane", requirements: { kinvex: { with: "Fenwick" } } },
      { name: "Oracan", requirements: {}, routeType: "story" },
      { name: "Oracan", requirements: {}, routeType: "special_event" },
      { name: "Oracan", requirements: {}, routeType: "quest_encounter" },
    ],
  },
  { name: "Gallowan", stage: 4, attribute: "Vaccine", basePower: 55, minWeight: 20, sleepTime: 21 },
  { name: "Fenwick", stage: 4, attribute: "Virus", basePower: 50, minWeight: 20, sleepTime: 23 },
  { name: "Slouch", stage: 4, attribute: "Free", basePower: 45, minWeight: 30, sleepTime: null },
  { name: "Duomane", stage: 5, attribute: "Vaccine", basePower: 90, minWeight: 30, sleepTime: 22 },
  { name: "Oracan", stage: 5, attribute: "Data", basePower: 85, minWeight: 25, sleepTime: 22 },
];

export function testRoster(changes: Partial<RosterRecord> = {}): RosterRecord {
  return {
    id: "test-meadow",
    name: "Test Meadow",
    startOmbrix: "Mossegg",
    ombrixData: copyData(TEST_SPECIES),
    ...changes,
  };
}

export interface TestPetOptions {
  roster?: Partial<RosterRecord>;
  environment?: PetEnvironment;
  /** Overrides for the pet's initial fields. */
  state?: Partial<VPet>;
}

/** A pet of the test roster: `testPet("Brindle", { state: { hunger: 3 } })`. */
export function testPet(speciesName = "Brindle", options: TestPetOptions = {}): VPet {
  const { environment = testEnvironment(), state = {} } = options;
  const roster = testRoster(options.roster);
  const species = roster.ombrixData.find(({ name }) => name === speciesName);
  if (!species) throw new Error(`The test roster has no species "${speciesName}".`);
  const pet = new VPet(species, roster.ombrixData, roster.questsData, roster, environment);
  return Object.assign(pet, { id: 42 }, state);
}
