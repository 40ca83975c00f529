/*
 * Supplies defaults by stage for species and quest areas, and sets evolution routes and final
 * stages on roster entries. The route functions and the promotion change the SpeciesEntry objects
 * they are given, so whoever holds the same objects sees the result. A route source without an
 * entry is passed over. Promotion reads the routes, so it has to run once they are complete.
 */
import type { QuestAreaData } from "../../src/data/quests";
import type { EvolutionRequirement, RosterRecord, SpeciesEntry } from "../../src/data/rosters";
import { alphanumericKey } from "../../src/shared/names";
import { DEFAULT_BACKGROUND, GENERATED_SOURCE, namesFromStage, tagRequirementSource } from "./records";
import type { EvolutionRuleRow } from "./tables";

type Staged = { readonly name: string; readonly stage: number };

const STAGE_ATTRIBUTES = ["Vaccine", "Data", "Virus"];
const STAGE_POWERS = [0, 5, 10, 30, 50, 85, 110];
const STAGE_WEIGHTS = [5, 5, 10, 20, 30, 40, 50];

/**
 * Stages 3, 4 and 5 give Vaccine, Data and Virus, and stage 6 starts again at Vaccine, as 6 % 3 is
 * 0.
 */
export function attributeForStage(stage: number): string {
  return (stage > 2 && STAGE_ATTRIBUTES[stage % 3]) || "Free";
}

export function basePowerForStage(stage: number): number {
  return STAGE_POWERS[stage] || 10;
}

export function minWeightForStage(stage: number): number {
  return STAGE_WEIGHTS[stage] ?? 20;
}

/**
 * Rows keep their input order within a group, and a stage without rows is absent from the map.
 */
export function groupByStage<Row extends Staged>(rows: readonly Row[]): Map<number, Row[]> {
  const groups = new Map<number, Row[]>();
  for (const row of rows) groups.set(row.stage, [...(groups.get(row.stage) ?? []), row]);
  return groups;
}

/** Replaces the routes of every species that has rules. Rules with an unknown species are skipped. */
export function applyEvolutionRules(
  entries: ReadonlyMap<string, SpeciesEntry>,
  rules: readonly EvolutionRuleRow[],
  source: string,
): void {
  // Clearing needs a loop of its own, since a source can have several rules; done in the loop
  // below, it would leave just the last route. A source whose targets are all unknown ends without
  // routes.
  for (const { from } of rules) {
    const entry = entries.get(from);
    if (entry) entry.nextEvolutions = [];
  }
  for (const { from, to, requirements, sourceFiles = [], api } of rules) {
    const entry = entries.get(from);
    if (!entry || !entries.has(to)) continue;
    const tree: EvolutionRequirement = { ...tagRequirementSource(requirements, source), sourceFiles };
    if (api) tree["sourceApi"] = api;
    entry.nextEvolutions?.push({ name: to, requirements: tree });
  }
}

/** Adds a route from every source to each target it lacks. `requirementOf` gets the index among the new routes. */
export function addGeneratedEvolutionEdges(
  entries: ReadonlyMap<string, SpeciesEntry>,
  sources: readonly Staged[],
  targets: readonly Staged[],
  requirementOf: (index: number) => EvolutionRequirement,
): void {
  if (targets.length === 0) return;
  for (const { name } of sources) {
    const entry = entries.get(name);
    if (!entry) continue;
    const known = new Set(entry.nextEvolutions?.map((route) => alphanumericKey(route.name)));
    entry.nextEvolutions = targets
      .filter((target) => !known.has(alphanumericKey(target.name)))
      .map((target, index) => ({
        name: target.name,
        requirements: tagRequirementSource(requirementOf(index), GENERATED_SOURCE),
      }));
  }
}

export function buildDefaultQuestAreas(
  species: readonly Staged[],
  existing: readonly QuestAreaData[] = [],
): QuestAreaData[] {
  const grown = namesFromStage(species, 4);
  // Ids are given before empty areas are filtered out, so a later area keeps its number when an
  // earlier one is dropped.
  const generated = [namesFromStage(species, 3).slice(0, 3), grown.slice(0, 3), grown.slice(3, 6)]
    .map((enemies, index): QuestAreaData => ({ id: index + 1, name: `AREA ${index + 1}`, enemies }))
    .filter(({ enemies }) => enemies?.length);
  // Existing areas are used when they outnumber the generated ones; three against three takes the
  // generated.
  const areas = existing.length > generated.length ? existing : generated;
  return areas.map((area) => {
    const { background } = area;
    const isOwn = background && !background.startsWith("common/");
    return { ...area, background: isOwn ? background : DEFAULT_BACKGROUND };
  });
}

/** Promotes to stage 7 every stage-6 species that another stage-6 species evolves into. */
export function promoteStageSevenSpecies(rosters: readonly RosterRecord[]): void {
  for (const { deviceType, ombrixData } of rosters) {
    if (deviceType?.toLowerCase() === "gilov") continue;
    const entries = new Map(ombrixData.map((entry) => [entry.name, entry]));
    // Targets are collected before any stage changes, so in a chain A > B > C of stage 6 species
    // both B and C are promoted. Changing B on the way would remove it from the sources and leave
    // C at 6.
    const promoted = new Set(
      ombrixData
        .filter(({ stage }) => stage === 6)
        .flatMap(({ nextEvolutions = [] }) => nextEvolutions.map(({ name }) => entries.get(name)))
        .filter((target) => target?.stage === 6),
    );
    for (const species of promoted)
      if (species) Object.assign(species, { stage: 7, stageLabel: "Stage VII" });
  }
}
