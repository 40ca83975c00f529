/*
 * Turns evolution branches into a vertical list of headings, a clock and cards, without drawing
 * anything. Each branch is rated by its requirements, then grouped by route kind and sorted, and
 * its requirements are flattened to items and wrapped to lines. `chartLayout` runs these steps and
 * assigns positions. Text width comes from a function of the caller, so the result depends only on
 * the arguments.
 */
import type { EvolutionBranch, RequirementCheck, RequirementOption } from "../../data/evolution";
import { type MeasureText, wrapTextByWidth } from "../../render/text/text-wrapping";
import { clamp } from "../../shared/numbers";
import { requirementLabel } from "./requirement-text";

/**
 * `readyCount` counts only checks that are fully met, while `percent` also includes partial
 * progress, so 0 of 1 can go with 90 percent.
 */
export interface Readiness {
  readyCount: number;
  requirementCount: number;
  /** 0 to 100. */
  percent: number;
}

/** A branch and the pet's progress towards it. */
export interface ChartBranch extends EvolutionBranch {
  readiness: Readiness;
  isReady: boolean;
}

export interface ChartSection {
  routeKind: "natural" | "kinvex";
  label: string;
  showHeader: boolean;
  showTimer: boolean;
  branches: ChartBranch[];
}

export interface RequirementItem {
  text: string;
  met: boolean;
  kind: "requirement" | "group" | "option";
  /** Whether a check mark precedes the text. */
  marker: boolean;
  /**
   * In pixels. It also narrows the width at which the text wraps.
   */
  indent: number;
  /** An option's progress, such as "1 of 2". */
  summary?: string;
}

export interface RequirementLine extends RequirementItem {
  /** True for the wrapped lines after the first. */
  continuation: boolean;
}

interface Placed {
  y: number;
  h: number;
}

export type ChartItem =
  | (Placed & { kind: "section"; section: ChartSection })
  | (Placed & { kind: "clock" })
  | (Placed & { kind: "card"; branch: ChartBranch; isFirst: boolean; lines: RequirementLine[] });

export interface ChartLayout {
  items: ChartItem[];
  height: number;
}

const EMPTY_HEIGHT = 16;
const ROW_HEIGHT = 10;
const GAP = 2;
const SECTION_GAP = 4;
/** Offset of the first requirement line within a card. */
export const CARD_LINES_TOP = 34;
export const CARD_LINE_HEIGHT = 8;
const MIN_CARD_HEIGHT = 44;
/** Includes the gap after the check mark. */
export const MARKER_WIDTH = 3;
const OPTION_INDENT = 3;
/**
 * Keeps the wrapping width positive when indent and marker use up a narrow card.
 */
const MIN_LINE_WIDTH = 10;
const LAST_LETTER = 25;

const AUTOMATIC = { text: "Automatic", kind: "requirement", marker: true } as const;

function readinessOf(checks: readonly RequirementCheck[], met: boolean): Readiness {
  const requirementCount = checks.length;
  // Without checks there is nothing to average, and dividing by 0 would give NaN, so `met` alone
  // decides.
  if (requirementCount === 0) return { readyCount: 0, requirementCount, percent: met ? 100 : 0 };
  // Two checks, one met and one with a progress of 0.5, add up to 1.5 and give 75 percent with a
  // `readyCount` of 1.
  const sum = checks.reduce((total, check) => total + requirementProgress(check), 0);
  return {
    readyCount: checks.filter(isCheckMet).length,
    requirementCount,
    percent: Math.round((sum / requirementCount) * 100),
  };
}

/** A chance counts as its probability, whatever was rolled. */
function requirementProgress({ influence, options, met, progress = 0 }: RequirementCheck): number {
  if (influence !== undefined) return clamp(influence, 0, 1);
  // Only one option has to be completed, so the best one counts: options at 50 and 100 percent
  // give 1. This recurses through `readinessOf`, as an option has checks of its own.
  if (options?.length) return Math.max(...options.map((option) => optionReadiness(option).percent)) / 100;
  return met ? 1 : clamp(progress, 0, 1);
}

function isCheckMet({ influence, options, met }: RequirementCheck): boolean {
  // A chance is met only when it is certain. The order of the tests matches `requirementProgress`,
  // so both agree on which field decides.
  if (influence !== undefined) return influence >= 1;
  return options?.length ? options.some(isOptionReady) : met;
}

function optionReadiness({ checks, met }: RequirementOption): Readiness {
  return readinessOf(checks, met);
}

function isOptionReady(option: RequirementOption): boolean {
  return optionReadiness(option).percent >= 100;
}

/** Sorts by readiness, highest first. */
function nearestFirst(one: Readiness, other: Readiness): number {
  // On equal percentages, more met checks win, so 2 of 4 comes before 1 of 2. If those are equal
  // too, the shorter list comes first.
  return (
    other.percent - one.percent ||
    other.readyCount - one.readyCount ||
    one.requirementCount - other.requirementCount
  );
}

export function sortChartBranches(branches: readonly EvolutionBranch[]): ChartBranch[] {
  // `map` creates a new array, so the in-place sort does not reorder the caller's branches.
  return branches
    .map((branch) => {
      const readiness = readinessOf(branch.reqs, branch.met);
      // A locked branch may show 100 percent and still not be ready.
      return { ...branch, readiness, isReady: !branch.locked && readiness.percent >= 100 };
    })
    .sort(
      (one, other) =>
        Number(one.locked) - Number(other.locked) || nearestFirst(one.readiness, other.readiness),
    );
}

/** Only natural and Kinvex routes are charted. Story and encounter routes stay hidden. */
function chartSections(branches: readonly EvolutionBranch[]): ChartSection[] {
  const ofKind = (kind: EvolutionBranch["routeKind"]) =>
    sortChartBranches(branches.filter(({ routeKind }) => routeKind === kind));
  const natural = ofKind("natural");
  const kinvex = ofKind("kinvex");
  const sections: ChartSection[] = [
    {
      routeKind: "natural",
      label: "EVOLUTION",
      showHeader: kinvex.length > 0,
      showTimer: true,
      branches: natural,
    },
    { routeKind: "kinvex", label: "KINVEX", showHeader: true, showTimer: false, branches: kinvex },
  ];
  // Dropping empty sections also drops their clock, so a chart with only Kinvex routes has none.
  return sections.filter((section) => section.branches.length > 0);
}

export function chartRequirementItems({ reqs }: EvolutionBranch): RequirementItem[] {
  if (reqs.length === 0) return [{ ...AUTOMATIC, met: true, indent: 0 }];
  return reqs.flatMap((check, place) => {
    const { options = [] } = check;
    if (options.length === 0) return requirementItem(check, place, 0);
    const text = `Choose 1 of ${options.length}`;
    return [
      { text, met: isCheckMet(check), kind: "group", marker: false, indent: 0 },
      ...options
        .toSorted((one, other) => nearestFirst(optionReadiness(one), optionReadiness(other)))
        .flatMap(optionItems),
    ];
  });
}

function optionItems(option: RequirementOption, place: number): RequirementItem[] {
  const { readyCount, requirementCount } = optionReadiness(option);
  const met = isOptionReady(option);
  // Places from 25 on all get "Z", which keeps the label within the alphabet.
  const letter = String.fromCharCode("A".charCodeAt(0) + Math.min(place, LAST_LETTER));
  const summary = met ? "Ready" : `${readyCount} of ${requirementCount}`;
  const head = { text: `Option ${letter}`, summary, met, kind: "option", marker: false, indent: 0 } as const;
  if (option.checks.length === 0) return [head, { ...AUTOMATIC, met, indent: OPTION_INDENT }];
  return [head, ...option.checks.map((check, index) => requirementItem(check, index, OPTION_INDENT))];
}

function requirementItem(check: RequirementCheck, place: number, indent: number): RequirementItem {
  // An empty label falls back to the place in its list, counted from 1.
  const text = requirementLabel(check) || `Requirement ${place + 1}`;
  return { text, met: isCheckMet(check), kind: "requirement", marker: true, indent };
}

function chartRequirementLines(
  branch: EvolutionBranch,
  lineWidth: number,
  measureText: MeasureText,
): RequirementLine[] {
  return chartRequirementItems(branch).flatMap((item) => {
    // An option head stays on one line, because its summary shares that line.
    if (item.kind === "option") return { ...item, continuation: false };
    // For a line width of 77, an indented requirement has 77 - 3 - 3 = 71 pixels for its text.
    const width = lineWidth - item.indent - (item.marker ? MARKER_WIDTH : 0);
    return wrapTextByWidth(item.text, Math.max(MIN_LINE_WIDTH, width), measureText).map((text, index) => ({
      ...item,
      text,
      continuation: index > 0,
    }));
  });
}

/** Stacks the items vertically. `y` is relative to the chart's top. */
export function chartLayout(
  branches: readonly EvolutionBranch[],
  lineWidth: number,
  measureText: MeasureText,
): ChartLayout {
  const items: ChartItem[] = [];
  let y = 0;
  for (const section of chartSections(branches)) {
    if (items.length > 0) y += SECTION_GAP;
    if (section.showHeader) {
      items.push({ kind: "section", section, y, h: ROW_HEIGHT });
      y += ROW_HEIGHT + GAP;
    }
    if (section.showTimer) {
      items.push({ kind: "clock", y, h: ROW_HEIGHT });
      y += ROW_HEIGHT + GAP;
    }
    section.branches.forEach((branch, index) => {
      const lines = chartRequirementLines(branch, lineWidth, measureText);
      // One line needs 34 + 8 + 2 = 44 pixels, the minimum. A fourth line brings the card to 68.
      const h = Math.max(MIN_CARD_HEIGHT, CARD_LINES_TOP + lines.length * CARD_LINE_HEIGHT + 2);
      // The gap goes before a card, not after it, so the total height ends with the last card.
      if (index > 0) y += GAP;
      items.push({ kind: "card", branch, isFirst: index === 0, lines, y, h });
      y += h;
    });
  }
  return { items, height: items.length > 0 ? y : EMPTY_HEIGHT };
}
