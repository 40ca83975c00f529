/*
 * Builds the chart rosters in two passes over one table per id. The first pass makes an initial
 * chart from a limited number of names per stage, and the second rebuilds that chart from the
 * table's complete species list and its rules. The id prefix selects the chart builder, and the
 * device type of the resulting chart selects the rebuild.
 */
import type { RosterRecord } from "../../../src/data/rosters";
import type { SpeciesBook } from "../../species/book";
import {
  buildFiveStageGeneratedRoster,
  buildManualChart,
  buildSixStageGeneratedRoster,
  type ChartNames,
} from "../charts";
import { buildRosterFromSourceList, buildRosterFromSourceListWithGeneratedEdges } from "../rebuild";
import { BAZOK_TIMERS, QUAC_TIMERS } from "../records";
import { groupByStage } from "../stages";
import { type ChartTable, readChartTable } from "../tables";

/** The chart rosters in catalogue order, with the species counts of stages 1 to 6 in their initial charts. */
const CHART_ROSTERS: readonly (readonly [id: string, counts: readonly number[]])[] = [
  ["bazok-v1", [1, 1, 2, 7, 3, 0]],
  ["bazok-v2", [1, 1, 2, 7, 3, 0]],
  ["bazok-v3", [1, 1, 2, 6, 3, 0]],
  ["bazok-v4", [1, 1, 2, 6, 3, 0]],
  ["bazok-v5", [1, 1, 2, 6, 3, 0]],
  ["quac-bvn", [1, 0, 3, 5, 3, 3]],
  ["quac-kdt", [1, 0, 4, 5, 3, 3]],
  ["quac-gln", [1, 0, 3, 4, 3, 3]],
  ["quac-fwn", [1, 0, 3, 4, 3, 3]],
  ["quac-vnt", [1, 0, 3, 4, 3, 3]],
  ["quac-zlm", [1, 0, 3, 4, 3, 3]],
  ["quac-qmr", [1, 0, 3, 4, 3, 3]],
  ["quac-wrd", [1, 0, 3, 4, 3, 3]],
];

/**
 * Takes the first names of each stage up to its count; a count of 0, as for stage 2 of the quac
 * ids, gives an empty list.
 */
export function buildChart(
  id: string,
  { title, species }: ChartTable,
  counts: readonly number[],
): RosterRecord {
  const byStage = groupByStage(species);
  const stages = counts.map((count, index) =>
    (byStage.get(index + 1) ?? []).slice(0, count).map(({ name }) => name),
  );
  // The empty list in front fills index 0, so that names[1] holds stage 1 and the index equals the
  // stage number.
  const names: ChartNames = [[], ...stages];
  const egg = `${names[1]?.[0]} Egg`;
  // This id must be tested before the prefix check below, which it would also match.
  if (id === "bazok-v1") return buildManualChart(title, egg, names);
  const build = id.startsWith("bazok-") ? buildFiveStageGeneratedRoster : buildSixStageGeneratedRoster;
  return build(id, title, egg, names);
}

/**
 * Both branches get the species uncut by the counts, but they take the rules and timers in a
 * different order.
 */
function rebuildFromSourceLists(chart: RosterRecord, { species, rules }: ChartTable): RosterRecord {
  return chart.deviceType === "quac"
    ? buildRosterFromSourceListWithGeneratedEdges(
        chart,
        species,
        QUAC_TIMERS,
        rules,
        "drennick-quac-details-api",
      )
    : buildRosterFromSourceList(chart, species, rules, BAZOK_TIMERS);
}

/** The Color and Quavel Color lines. */
export function buildChartRosters(book: SpeciesBook): RosterRecord[] {
  // The description is spread in last, so the table's text replaces one set by the builders.
  return CHART_ROSTERS.map(([id, counts]) => {
    const table = readChartTable(id, book);
    return {
      ...rebuildFromSourceLists(buildChart(id, table, counts), table),
      description: table.description,
    };
  });
}
