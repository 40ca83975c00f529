import type { EvolutionRequirement } from "../../src/data/rosters";
import { speciesKey } from "../../src/shared/names";
import type { SpeciesBook } from "../species/book";
import { readRosterTable } from "./roster-table";

/** Where a row's data came from. */
type ProvenanceRecord = Readonly<Record<string, string | number>>;

/** A species as the guide of its roster lists it; a field that the guide does not give is fallback. */
export interface SpeciesSourceRow {
  readonly name: string;
  readonly code: string;
  readonly stage: number;
  readonly chartName: string;
  readonly localizedName: string;
  readonly stageLabel: string;
  readonly attribute?: string;
  readonly type?: string;
  /** The number of its attack image. */
  readonly skill?: number;
  readonly basePower?: number;
  readonly minWeight?: number;
  readonly sleepTime?: number;
  readonly maxEnergy?: number;
  readonly hungerLossMinutes?: number;
  readonly strengthLossMinutes?: number;
  readonly api: ProvenanceRecord;
}

export interface EvolutionRuleRow {
  readonly from: string;
  readonly to: string;
  readonly requirements: EvolutionRequirement;
  readonly sourceFiles?: readonly string[];
  readonly api?: ProvenanceRecord;
}

export interface ChartTable {
  /** The full name of the device. */
  readonly title: string;
  readonly description: string;
  readonly species: readonly SpeciesSourceRow[];
  readonly rules: readonly EvolutionRuleRow[];
}

const STAGE_LABELS = [
  "",
  "I (Baby I)",
  "II (Baby II)",
  "III (Child)",
  "IV (Adult)",
  "V (Perfect)",
  "VI (Ultimate)",
];
const BEYOND_LAST_LABEL = "VI+ (Super Ultimate)";
const GUIDE: ProvenanceRecord = {
  source: "drennick-details-api",
  endpoint: "details.php",
  url: "",
  responseType: "html-fragment",
  device: 15,
};

/** Reads a table of the Color or Quavel Color line as the species and rules of its guide. */
export function readChartTable(id: string, book: SpeciesBook): ChartTable {
  const { title, description, species, routes } = readRosterTable(id, book);
  const beyondLast = new Set(
    routes.filter(({ requirements }) => requirements.kinvex || requirements.clearArea).map(({ to }) => to),
  );
  const rows = species.map(
    ({ name, stage, ...entry }): SpeciesSourceRow => ({
      name,
      code: speciesKey(name),
      stage,
      chartName: name,
      localizedName: name,
      stageLabel: (beyondLast.has(name) && BEYOND_LAST_LABEL) || STAGE_LABELS[stage] || "",
      attribute: entry.attribute,
      type: entry.type,
      skill: entry.attack?.effect,
      basePower: entry.power,
      minWeight: entry.weight,
      sleepTime: entry.sleep,
      maxEnergy: stage > 2 ? 10 * (stage - 1) : undefined,
      hungerLossMinutes: entry.loss,
      strengthLossMinutes: entry.loss,
      api: { ...GUIDE, version: "", code: speciesKey(name) },
    }),
  );
  const rules = routes.map((route) => ({
    ...route,
    api: { ...GUIDE, sourceCode: speciesKey(route.from), targetCode: speciesKey(route.to) },
  }));
  return { title, description, species: rows, rules };
}
