/*
 * Runs partial pet states and small requirements through analyzeRequirements and compares the
 * returned checks: their labels, met flags, progress, blocking flags and chances. The local
 * evaluate function is the one way in, and its default random source throws, so a case that draws
 * must supply its own numbers. The two meadow states give the quest conditions a small map with
 * known progress. Tables cover the counters, the conditions and the win-ratio steps; separate
 * tests cover alternatives, the area F target and species locked behind a quest.
 */
import { describe, expect, it } from "vitest";
import type { RequirementCheck, RequirementState } from "../../data/evolution";
import type { QuestAdventure } from "../../data/quests";
import type { EvolutionRequirement, SpeciesEntry } from "../../data/rosters";
import type { Random } from "../../shared/random";
import { analyzeRequirements } from "./requirements";

/**
 * Stands in for the random source wherever a result must not depend on chance. If a rule starts to
 * draw without need, the test fails here instead of passing or failing by luck.
 */
const noDraw: Random = () => {
  throw new Error("Unexpected random draw.");
};

/**
 * Puts the arguments in a handier order than analyzeRequirements, so most cases can leave out the
 * random source and the target.
 */
function evaluate(
  state: RequirementState,
  requirement: EvolutionRequirement,
  random: Random = noDraw,
  target?: SpeciesEntry,
): RequirementCheck[] {
  return analyzeRequirements(state, requirement, target, random);
}

// A value below the range earns partial progress, while a value above it drops to 0. Effort 1 in
// the range 2 to 3 gives 1/2 = 0.5, but 4 mistakes in the range 0 to 3 give 0.
describe("a counter in a range", () => {
  // The rows with a maximum of 999 hold both sides of one rule: the label leaves the maximum out,
  // as in "3/0", yet 1000 battles still fail it. The empty state shows that a missing counter
  // reads as 0.
  it.each<{
    state: RequirementState;
    requirement: EvolutionRequirement;
    label: string;
    met: boolean;
    progress: number;
  }>([
    {
      state: { careMistakes: 3 },
      requirement: { careMistakes: [0, 999] },
      label: "CARE MISTAKES: 3/0",
      met: true,
      progress: 1,
    },
    {
      state: { careMistakes: 1 },
      requirement: { careMistakes: [0, 3] },
      label: "CARE MISTAKES: 1/0-3",
      met: true,
      progress: 1,
    },
    {
      state: { careMistakes: 4 },
      requirement: { careMistakes: [0, 3] },
      label: "CARE MISTAKES: 4/0-3",
      met: false,
      progress: 0,
    },
    {
      state: { effort: 1 },
      requirement: { effort: [2, 3] },
      label: "EFFORT: 1/2-3",
      met: false,
      progress: 0.5,
    },
    {
      state: { trainingCount: 12 },
      requirement: { trainingCount: 16 },
      label: "TRAINING: 12/16",
      met: false,
      progress: 0.75,
    },
    {
      state: { battles: 1000 },
      requirement: { battles: [0, 999] },
      label: "BATTLES: 1000/0",
      met: false,
      progress: 0,
    },
    {
      state: {},
      requirement: { stageBattles: { min: 4 } },
      label: "STAGE BATTLES: 0/4",
      met: false,
      progress: 0,
    },
    {
      state: { hunger: 3, strength: 2 },
      requirement: { conditionHearts: [2, 4] },
      label: "CONDITION: 2/2-4",
      met: true,
      progress: 1,
    },
    {
      state: { zurgoKelsitePoints: 112 },
      requirement: { zurgoKelsites: { max: 10 } },
      label: "KELSITES BLUE: 0-10",
      met: false,
      progress: 0,
    },
  ])("is labelled $label", ({ state, requirement, label, met, progress }) => {
    // The expected list has one entry, so a row also fails if a second rule reacts to the same
    // requirement. Other fields, such as currentValue, may be present without being listed.
    expect(evaluate(state, requirement)).toEqual([expect.objectContaining({ label, met, progress })]);
  });
});

/** Two areas: the first with a friend between two battles, the second with the boss of the world "Mire". */
const MEADOW: QuestAdventure = {
  id: "meadow",
  name: "Meadow",
  areas: [
    { id: 1, encounters: [{ name: "Brindle" }, { name: "Tufflet", type: "Friend" }, { name: "Slouch" }] },
    { id: 2, enemies: ["Pimble", { name: "Oracan", type: "boss", world: "mire" }] },
  ],
};
/**
 * The progress list holds one count per area. Area 1 has three encounters and a count of 3, so it
 * is cleared; area 2 has two and a count of 1, so its boss is still ahead.
 */
const MEADOW_STATE: RequirementState = {
  questAdventures: [MEADOW],
  questAdventureId: "meadow",
  questAdventureProgress: { meadow: [3, 1] },
};

/** A pet whose library slots depend on the meadow. */
const WAVE_STATE: RequirementState = {
  ...MEADOW_STATE,
  rosterSettings: { deviceType: "quaz", defaultQuestAdventureId: "meadow" },
};

// Each row pairs a state that meets the requirement with a second one that doesn't. That second
// state is often a near miss, such as 599 seconds for a wait of 10 minutes, or area 6 cleared
// without the adventure that the requirement names.
describe("a condition", () => {
  it.each<{
    requirement: EvolutionRequirement;
    label: string;
    state: RequirementState;
    otherwise: RequirementState;
  }>([
    {
      requirement: { alienHost: ["human", "Quadruped"] },
      label: "HOST: HUMAN/QUADRUPED",
      state: { alienLineage: { origin: "spore", host: "quadruped", royal: false, succession: null } },
      otherwise: { alienLineage: null },
    },
    {
      requirement: { storyUnlock: ["host:sevrath", "first-cycle"] },
      label: "RECORD: HOST:SEVRATH + FIRST-CYCLE",
      state: {
        rosterId: "alien",
        questStoryUnlocks: { alien: ["first-cycle"] },
        alienStoryUnlocks: ["Host:Sevrath"],
      },
      otherwise: { rosterId: "other", questStoryUnlocks: { alien: ["first-cycle", "host:sevrath"] } },
    },
    { requirement: { clearArea: 1 }, label: "CLEAR AREA 1", state: MEADOW_STATE, otherwise: {} },
    {
      requirement: { clearArea: "B" },
      label: "CLEAR AREA B",
      state: { maxPathUnlocked: 3 },
      otherwise: MEADOW_STATE,
    },
    {
      requirement: { clearArea: { area: "F", adventureId: "sky", label: "Sky F" } },
      label: "CLEAR SKY F",
      state: { clearedAreas: ["sky:6"] },
      otherwise: { clearedAreas: [6], maxPathUnlocked: 9 },
    },
    {
      requirement: { areaNotCleared: 2 },
      label: "AREA 2 NOT CLEARED",
      state: MEADOW_STATE,
      otherwise: { maxPathUnlocked: 3 },
    },
    {
      requirement: { clearAreaAs: { area: 1, species: "Brindle" } },
      label: "CLEAR AREA 1 AS BRINDLE",
      state: { ...MEADOW_STATE, gilovAreasClearedAs: { 1: "brindle" } },
      otherwise: { gilovAreasClearedAs: { 1: "brindle" } },
    },
    { requirement: { befriend: "tufflet" }, label: "BEFRIEND: TUFFLET", state: MEADOW_STATE, otherwise: {} },
    {
      requirement: { worldCleared: "mire" },
      label: "CLEAR AREA 2 OF MEADOW",
      state: { ...MEADOW_STATE, questAdventureProgress: { meadow: [0, 2] } },
      otherwise: MEADOW_STATE,
    },
    {
      requirement: { eggRoute: "vantor" },
      label: "EGG: VANTOR",
      state: { wendalEggRoute: "Vantor" },
      otherwise: {},
    },
    {
      requirement: { albumSpecies: ["Pimble", "Tufflet"] },
      label: "ALBUM: Pimble + Tufflet",
      state: { name: "Pimble", wendalFriends: ["tufflet"] },
      otherwise: {},
    },
    {
      requirement: { battleAgainst: "Slouch" },
      label: "BATTLE AGAINST: SLOUCH",
      state: { stageBattleOpponents: ["slouch"] },
      otherwise: {},
    },
    {
      requirement: { slotsLocked: [1, 2] },
      label: "AREAS 1/2 OF MEADOW NOT CLEARED",
      state: { ...WAVE_STATE, questAdventureProgress: {} },
      otherwise: WAVE_STATE,
    },
    {
      requirement: { zurgoFragmentActive: false },
      label: "NO KELSITE FRAGMENT",
      state: {},
      otherwise: { zurgoFragmentActive: true },
    },
    {
      requirement: { slotUnlocked: 2 },
      label: "SLOT: 2",
      state: { maxSlotUnlocked: 2 },
      otherwise: { unlockedSlots: [3] },
    },
    {
      requirement: { kinvex: { with: "Duo-Mane from Ver.2", stage: 5 } },
      label: "KINVEX: Duo-Mane from Ver.2 STAGE 5",
      state: { kinvexPartner: { name: "duomane", stage: 5 } },
      otherwise: { kinvexPartner: { name: "duomane", stage: 4 } },
    },
    {
      requirement: { kinvex: { attributes: ["Data", "Free"] } },
      label: "KINVEX: Data/Free",
      state: { backupOmbrix: { ombrixName: "Slouch", attribute: "Free" } },
      otherwise: {},
    },
    {
      requirement: { waitMinutes: 10 },
      label: "WAIT: 10/10 MIN",
      state: { evolvedTime: 600 },
      otherwise: { evolvedTime: 599 },
    },
  ])("$label blocks its route when unmet", ({ requirement, label, state, otherwise }) => {
    // The label is compared for the met state alone, since some labels change with the state:
    // after 599 seconds the wait reads 9/10 instead of 10/10.
    expect(evaluate(state, requirement)).toEqual([
      expect.objectContaining({ label, met: true, blocking: true }),
    ]);
    // Blocking has to stay true when the condition fails, because that is the case in which it
    // closes the route.
    expect(evaluate(otherwise, requirement)).toEqual([
      expect.objectContaining({ met: false, blocking: true }),
    ]);
  });
});

describe("the label of a quest condition", () => {
  // The given state is spread last, so a test can replace the meadow's quests or progress and keep
  // the rest. Only the first check is read, which is enough for requirements with a single key.
  const labelOf = (requirement: EvolutionRequirement, state: RequirementState) =>
    evaluate({ ...MEADOW_STATE, ...state }, requirement)[0]?.label;
  // Gives the enemies explicit powers, one within reach of a young pet (30) and one beyond it
  // (59). The id and name still come from the meadow.
  const questAdventures = [
    {
      ...MEADOW,
      areas: [{ enemies: [{ name: "Pimble", power: 30 }] }, { enemies: [{ name: "Slouch", power: 59 }] }],
    },
  ];

  it("tells a young pet that it has to grow before it can clear the area", () => {
    const label = (stage: number, area: number, cleared: number[] = []) =>
      labelOf(
        { clearArea: { adventureId: "meadow", area } },
        { stage, basePower: 30, questAdventures, questAdventureProgress: { meadow: cleared } },
      );
    // At stage 3 the enemy with power 59 is over the pet's limit, so the label points to the next
    // life.
    expect(label(3, 2)).toBe("CLEAR AREA 2 OF MEADOW WHEN GROWN, FOR THE NEXT LIFE");
    // Each of these removes one cause of the longer label: area 1 stops before the strong enemy, a
    // stage 4 pet has a higher limit, and an area that is already cleared needs no advice.
    expect([label(3, 1), label(4, 2), label(3, 2, [1, 1])]).toEqual([
      "CLEAR AREA 1 OF MEADOW",
      "CLEAR AREA 2 OF MEADOW",
      "CLEAR AREA 2 OF MEADOW",
    ]);
  });

  it("says where to find an enemy", () => {
    expect(labelOf({ battleAgainst: "Slouch" }, { questAdventures })).toBe(
      "BATTLE AGAINST: SLOUCH IN AREA 2 OF MEADOW",
    );
  });
});

// Covers each step of the default table. Ratios 39 and 80 sit just below the lowest step and on
// the highest, where the result is certain and nothing may be drawn. At 40 the draw equals the
// chance of 0.25 and still fails, because a draw has to be below the chance.
describe("the win-ratio chance", () => {
  it.each([
    { winRatio: 39, draws: [], chance: 0, met: false },
    { winRatio: 40, draws: [0.25], chance: 0.25, met: false },
    { winRatio: 65, draws: [0.4], chance: 0.5, met: true },
    { winRatio: 80, draws: [], chance: 1, met: true },
  ])("at $winRatio % draws $draws", ({ winRatio, draws, chance, met }) => {
    // Copied because shift empties the list, and the table's own row should stay intact.
    const left = [...draws];
    // One draw more than the row lists ends in noDraw and throws.
    const random = () => left.shift() ?? noDraw();
    expect(evaluate({ winRatio }, { winRatioChance: true }, random)).toEqual([
      expect.objectContaining({
        label: `WIN RATIO: ${winRatio}/80% · EVO CHANCE: ${chance * 100}%`,
        influence: chance,
        met,
      }),
    ]);
    // A leftover number means the rule drew less often than expected. With the throwing source
    // above, this pins the exact number of draws.
    expect(left).toEqual([]);
  });
});

describe("alternatives", () => {
  // Fails for an empty state, since 0 mistakes are fewer than 4.
  const mistakes = { careMistakes: [4, 999] } satisfies EvolutionRequirement;

  it("are unwrapped when there is only one", () => {
    expect(evaluate({}, { anyOf: [mistakes] })).toEqual(evaluate({}, mistakes));
  });

  it("form one check that passes if any of them does", () => {
    // All three counters accept exactly 0, so an empty state meets this alternative.
    const trained = { careMistakes: 0, trainingCount: 0, effort: 0 } satisfies EvolutionRequirement;
    const [check, ...others] = evaluate({}, { anyOf: [mistakes, trained] });
    expect(others).toEqual([]);
    // The second option's label names its first check and counts the other two, while its checks
    // list still holds all three.
    expect(check).toMatchObject({
      label: "ANY OF 2: CARE MISTAKES: 0/4 OR CARE MISTAKES: 0/0 + 2 MORE",
      met: true,
      options: [{ met: false }, { met: true, checks: { length: 3 } }],
    });
  });
});

describe("the last Qasseth stage", () => {
  const requirement: EvolutionRequirement = { quacAreaF: { target: "Oracan" } };

  it("is met right after winning there", () => {
    // An empty state has neither a win nor an album entry for the target, so the condition stays
    // closed.
    expect(evaluate({}, requirement)).toMatchObject([{ met: false, blocking: true }]);
    expect(evaluate({ _quacAreaFImmediateTarget: "Oracan" }, requirement)).toMatchObject([{ met: true }]);
  });

  it("requires care and battles instead once the target is in the album", () => {
    // A win ratio of 90 is over the top step of 80, so the chance is 1 and the throwing random
    // source is never called.
    const state = { _fieldGuideUnlocks: ["oracan"], stageBattles: 15, winRatio: 90 };
    // Counters don't block by themselves, so the blocking flags on the first two checks show that
    // the area F rule adds them. The absent mistakes count as 0.
    expect(evaluate(state, requirement)).toMatchObject([
      { label: "CARE MISTAKES: 0/0-1", met: true, blocking: true },
      { label: "STAGE BATTLES: 15/15", met: true, blocking: true },
      { met: true, blocking: true, influence: 1 },
    ]);
  });
});

it("treats an empty or provenance-only requirement as automatic", () => {
  const automatic = [{ label: "AUTOMATIC", met: true }];
  expect(evaluate({}, {})).toEqual(automatic);
  // The source text has no rule, and empty lists yield no check, so nothing is left to evaluate.
  expect(evaluate({}, { sourceText: "No requirements", clearAreas: [], anyOf: [] })).toEqual(automatic);
});

it("keeps a species locked until its quest area is cleared", () => {
  const target = { name: "Oracan", stage: 5, unlockQuestId: "2" };
  const state = { ...MEADOW_STATE, questsData: MEADOW.areas };
  const locked = { label: "QUEST 2", met: false, blocking: true };
  // Uses toContainEqual because the empty requirement also yields an AUTOMATIC check; the quest
  // lock is added after it.
  expect(evaluate(state, {}, noDraw, target)).toContainEqual(locked);
  // A count of 2 completes both encounters of area 2, the area that the target's quest id names.
  const cleared = { ...state, questAdventureProgress: { meadow: [0, 2] } };
  expect(evaluate(cleared, {}, noDraw, target)).toEqual([{ label: "AUTOMATIC", met: true }]);
});
