/*
 * Builds complete rosters from the species rows of a guide. draftSpecies makes the entries and an
 * index by name over the same objects, and the routes are then written through that index, either
 * from rules or generated stage by stage. Defaults and quest areas come last, in that order:
 * applySpeciesDefaults returns copies, so a field assigned to a draft entry afterwards would not
 * reach the roster, and the quests are built from the finished entries.
 */
import type { EvolutionRequirement, RosterRecord, SpeciesEntry } from "../../src/data/rosters";
import { applySpeciesDefaults, BATTLE_PROMOTION_REQUIREMENT, type StageTimers } from "./records";
import {
  addGeneratedEvolutionEdges,
  applyEvolutionRules,
  attributeForStage,
  basePowerForStage,
  buildDefaultQuestAreas,
  groupByStage,
  minWeightForStage,
} from "./stages";
import type { EvolutionRuleRow, SpeciesSourceRow } from "./tables";

function entryOf(row: SpeciesSourceRow): SpeciesEntry {
  // The code moves to sourceCode and chartName is dropped; the other columns are copied first, so
  // that the fields set below win over them.
  const { code, chartName: _, ...fields } = row;
  return {
    ...fields,
    sourceCode: code,
    attribute: row.attribute || attributeForStage(row.stage),
    basePower: row.basePower ?? basePowerForStage(row.stage),
    minWeight: row.minWeight ?? minWeightForStage(row.stage),
    // Set even when undefined, so that the default sleep time is not applied.
    sleepTime: row.sleepTime,
    nextEvolutions: [],
  };
}

interface Draft {
  readonly egg: string;
  readonly species: SpeciesEntry[];
  /**
   * Holds the same objects as `species`, so a route added through the map shows up in the list. If
   * two rows share a name, the list keeps both but the map only the later one.
   */
  readonly byName: Map<string, SpeciesEntry>;
}

/** Creates the egg and the listed species. Only the egg and the first baby have routes so far. */
export function draftSpecies(egg: string, rows: readonly SpeciesSourceRow[]): Draft {
  const byStage = groupByStage(rows);
  // Row order decides: the first row of stage 1 hatches from the egg, and the first of stage 2
  // follows it.
  const [baby, secondBaby] = [byStage.get(1)?.[0], byStage.get(2)?.[0]];
  const routes = baby ? [{ name: baby.name, requirements: {} }] : [];
  const eggEntry = { name: egg, stage: 0, minWeight: 5, stomachCapacity: 4, nextEvolutions: routes };
  const species: SpeciesEntry[] = [eggEntry, ...rows.map(entryOf)];
  const byName = new Map(species.map((entry) => [entry.name, entry]));
  const babyEntry = byName.get(baby?.name ?? "");
  if (babyEntry && secondBaby) babyEntry.nextEvolutions = [{ name: secondBaby.name, requirements: {} }];
  return { egg, species, byName };
}

const firstBaby = (rows: readonly SpeciesSourceRow[]) => rows.find(({ stage }) => stage === 1)?.name;

/** Rebuilds a Color roster from the species and rules of its guide. */
export function buildRosterFromSourceList(
  chart: RosterRecord,
  rows: readonly SpeciesSourceRow[],
  rules: readonly EvolutionRuleRow[],
  timers: StageTimers,
): RosterRecord {
  // The chart's own egg name wins here; the first baby only names the egg when the chart has none.
  const egg = chart.startOmbrix || `${firstBaby(rows) ?? "Bovella"} Egg`;
  const { species, byName } = draftSpecies(egg, rows);
  applyEvolutionRules(byName, rules, "drennick-bazok-details-api");
  const ombrixData = species.map((entry) => applySpeciesDefaults(entry, timers));
  const questsData = buildDefaultQuestAreas(ombrixData, chart.questsData);
  return { ...chart, startOmbrix: egg, ombrixData, questsData };
}

/** The requirement of the generated route at `index`, out of `count` routes from `stage` to the next. */
function generatedRequirement(stage: number, index: number, count: number): EvolutionRequirement {
  // Later targets ask for fewer condition hearts and more effort: index 0 gives hearts 4-4 and
  // effort 0-4, index 1 gives 3-4 and 1-4, and from index 4 on it stays at 0-4 and 4-4.
  if (stage === 2) return { conditionHearts: [Math.max(0, 4 - index), 4], effort: [Math.min(index, 4), 4] };
  // Has to come before the general stage 3 case, or the last target would get ordinary ranges and
  // a pet that meets none of them would have no route.
  if (stage === 3 && index === count - 1) return { fallback: true };
  if (stage === 3) return { conditionHearts: [Math.max(0, 3 - (index % 4)), 4], effort: [index % 5, 4] };
  if (stage === 4) return { ...BATTLE_PROMOTION_REQUIREMENT };
  // The allowed mistakes go 0-3, 0-2, 0-1, 0-0 and then start over, so index 4 is back at 0-3.
  return { ...BATTLE_PROMOTION_REQUIREMENT, careMistakes: [0, Math.max(0, 3 - (index % 4))] };
}

/** Rebuilds a Quavel Color roster. Without rules, every species can evolve into any of the next stage. */
export function buildRosterFromSourceListWithGeneratedEdges(
  chart: RosterRecord,
  rows: readonly SpeciesSourceRow[],
  timers: StageTimers,
  rules: readonly EvolutionRuleRow[] = [],
  source = "",
): RosterRecord {
  // Here the first baby wins over the chart. The suffix is stripped from the chart's name first,
  // so "Bovella Egg" does not become "Bovella Egg Egg".
  const egg = `${firstBaby(rows) ?? chart.startOmbrix.replace(/\s+Egg$/, "")} Egg`;
  const { species, byName } = draftSpecies(egg, rows);
  if (rules.length > 0 && source) applyEvolutionRules(byName, rules, source);
  else {
    const byStage = groupByStage(rows);
    // Stages 0 and 1 are skipped because draftSpecies has already given them their routes.
    for (const stage of [2, 3, 4, 5]) {
      const targets = byStage.get(stage + 1) ?? [];
      addGeneratedEvolutionEdges(byName, byStage.get(stage) ?? [], targets, (index) =>
        generatedRequirement(stage, index, targets.length),
      );
    }
  }
  const ombrixData = species.map((entry) => applySpeciesDefaults(entry, timers));
  return { ...chart, startOmbrix: egg, ombrixData, questsData: buildDefaultQuestAreas(ombrixData) };
}
