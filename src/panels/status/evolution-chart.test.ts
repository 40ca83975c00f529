/*
 * Tests the evolution chart without a canvas: the wording of requirements, the order of branches,
 * the flattened requirement list and the vertical positions. Branches and checks are built by
 * small factories, and a stand-alone text measure replaces the font, so the expected pixels can be
 * worked out by hand.
 */
import { describe, expect, test } from "vitest";
import type { EvolutionBranch, RequirementCheck } from "../../data/evolution";
import { wrapTextByWidth } from "../../render/text/text-wrapping";
import { chartLayout, chartRequirementItems, sortChartBranches } from "./evolution-chart";
import { requirementLabel } from "./requirement-text";

/**
 * Each character is 6 pixels wide, so 36 pixels hold exactly six of them.
 */
const sixPixels = (text: string) => text.length * 6;

function branch(
  name: string,
  reqs: RequirementCheck[],
  changes: Partial<EvolutionBranch> = {},
): EvolutionBranch {
  return {
    name,
    asset: null,
    met: false,
    locked: false,
    fallback: false,
    routeKind: "natural",
    sourceRouteIndex: 0,
    reqs,
    range: [0, 0],
    ...changes,
  };
}
const check = (label: string, met: boolean, more: Partial<RequirementCheck> = {}) => ({
  label,
  met,
  ...more,
});

// The columns are the raw label, the target value, the target maximum and the expected text. The
// cases with a maximum of 999 read as open ranges such as "4+", while "CARE MISTAKES" with 0 to 3
// keeps both ends.
test.each([
  ["CLEAR AREA 8 OF BOLVANE", undefined, undefined, "Clear area 8 of BOLVANE"],
  [
    "CLEAR AREA 2 OF XA QUEST WHEN GROWN, FOR THE NEXT LIFE",
    undefined,
    undefined,
    "Clear area 2 of XA QUEST when grown, for the next life",
  ],
  [
    "BATTLE AGAINST: SOLSTICOR IN AREA 6 OF THE NET",
    undefined,
    undefined,
    "Battle against SOLSTICOR in area 6 of THE NET",
  ],
  ["AREAS 7/8 OF BOLVANE NOT CLEARED", undefined, undefined, "Areas 7/8 of BOLVANE not cleared"],
  ["NO KELSITE FRAGMENT", undefined, undefined, "Without fragment"],
  ["QUEST STAGE VI: 2/5", 5, 999, "Stage VI quest wins: 5+"],
  ["CARE MISTAKES: 5/4", 4, 999, "Care mistakes: 4+"],
  ["CARE MISTAKES: 5/0-3", 0, 3, "Care mistakes: 0-3"],
  ["CARE MISTAKES: 5/2-4", 2, 4, "Care mistakes: 2-4"],
  ["CONDITION: 1/2-4", 2, 4, "Condition: 2+"],
  ["EFFORT: 1/2-4", 2, 4, "Effort: 2+"],
  ["WIN %: 20/50-100", 50, 100, "Win rate: 50-100%"],
  ["WIN RATIO: 20/80% · EVO CHANCE: 0%", 80, undefined, "Win ratio: 20/80% · EVO CHANCE: 0%"],
  ["KELSITES BLUE: 4-10", 4, undefined, "Kelsites blue: 4-10"],
  ["KINVEX: Brindle STAGE 4", undefined, undefined, "Kinvex: Brindle Stage 4"],
  ["ROUTE PRIORITY", undefined, undefined, "Lower priority"],
  ["AUTOMATIC", undefined, undefined, "Automatic"],
])("%j from %s to %s reads %j", (label, targetValue, targetMax, text) => {
  expect(requirementLabel({ label, met: false, targetValue, targetMax })).toBe(text);
});

describe("sorting branches by readiness", () => {
  const half = [check("A", true), check("B", false)];
  const names = (branches: EvolutionBranch[]) => sortChartBranches(branches).map(({ name }) => name);

  test("puts the closest first and locked ones last", () => {
    // Its only check is met, so it would lead at 100 percent if locked branches were not sorted
    // last.
    const locked = branch("locked", [check("A", true)], { locked: true });
    // A progress of 0.9 gives 90 percent, ahead of the 50 percent of `half`.
    const near = branch("near", [check("A", false, { progress: 0.9 })]);
    expect(names([locked, branch("half", half), near])).toEqual(["near", "half", "locked"]);
    expect(sortChartBranches([locked])[0]?.isReady).toBe(false);
  });

  test("never counts a chance as met, whatever was rolled", () => {
    // The check says it is met, but its `influence` of 0.3 takes precedence and gives 30 percent.
    const [lucky] = sortChartBranches([branch("lucky", [check("30% CHANCE", true, { influence: 0.3 })])]);
    expect(lucky).toMatchObject({ isReady: false, readiness: { percent: 30, readyCount: 0 } });
  });
});

test("lists the completed option first, followed by its checks", () => {
  // The second option is complete at 100 percent and moves ahead of the first at 50. Letters are
  // given after sorting, so it becomes option A.
  const options = [
    { label: "", met: false, checks: [check("A", true), check("B", false)] },
    { label: "", met: true, checks: [check("C", true)] },
  ];
  const items = chartRequirementItems(branch("x", [check("ANY OF 2", true, { options })]));
  expect(items.map(({ text, summary }) => [text, summary].filter(Boolean).join(": "))).toEqual([
    "Choose 1 of 2",
    "Option A: Ready",
    "C",
    "Option B: 1 of 2",
    "A",
    "B",
  ]);
});

describe("the chart", () => {
  const one = [check("A", true)];
  const tops = (branches: EvolutionBranch[]) => {
    const { items, height } = chartLayout(branches, 77, sixPixels);
    return [...items.map(({ kind, y }) => `${kind} ${y}`), height];
  };

  test("has a timer and cards, with headings only if there are two route kinds", () => {
    const natural = [branch("a", one), branch("b", one)];
    // The clock takes 10 pixels and a gap of 2, so the first card starts at 12. It is 44 high, and
    // after another gap the second starts at 58 and ends at 102.
    expect(tops(natural)).toEqual(["clock 0", "card 12", "card 58", 102]);
    // The first section ends at 114. A section gap of 4 puts the next heading at 118, and its card
    // follows at 130 without a clock.
    expect(tops([...natural, branch("c", one, { routeKind: "kinvex" })])).toEqual([
      "section 0",
      "clock 12",
      "card 24",
      "card 70",
      "section 118",
      "card 130",
      174,
    ]);
    // Story routes are not charted, which leaves the height of an empty chart.
    expect(tops([branch("secret", one, { routeKind: "story" })])).toEqual([16]);
  });

  test("a card grows with its lines", () => {
    const [, card] = chartLayout([branch("a", [...one, ...one, ...one])], 77, sixPixels).items;
    // Three lines of 8 pixels below the head of 34, plus 2 at the bottom, make 60. A single line
    // gives the minimum of 44.
    expect(card?.h).toBe(60);
  });
});

test("splits a word wider than the line and continues on the next", () => {
  // "ful day" would need 42 pixels, so "day" moves to its own line. The double space leaves no
  // empty entry.
  expect(wrapTextByWidth("a  wonderful day", 36, sixPixels)).toEqual(["a", "wonder", "ful", "day"]);
});
