import { readFileSync } from "node:fs";
import type { EvolutionRequirement } from "../../src/data/rosters";
import { speciesKey } from "../../src/shared/names";
import type { SpeciesBook } from "../species/book";
import { formatRequirement, parseRequirement } from "./requirement-text";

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

export interface RosterTable {
  /** The full name of the device. */
  readonly title: string;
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
const ROUTE = /^(.+) > ([^:]+)(?:: (.+))?$/;

const codeOf = (name: string) => speciesKey(name);

function parseRule(line: string): EvolutionRuleRow {
  const [, from, to, wording = ""] = ROUTE.exec(line) ?? [];
  if (!from || !to) throw new Error(`Invalid route: ${line}`);
  const requirements = parseRequirement(wording);
  return {
    from,
    to,
    requirements: { ...requirements, sourceText: formatRequirement(requirements) },
    api: { ...GUIDE, sourceCode: codeOf(from), targetCode: codeOf(to) },
  };
}

/**
 * Format: the title, then one line of species per stage starting at stage 1, then the routes.
 * Names that the species book lacks and routes to species outside the roster throw.
 */
function parseRosterTable(text: string, book: SpeciesBook): RosterTable {
  const [title = "", stages = "", ...routeBlocks] = text.trimEnd().split("\n\n");
  const rules = routeBlocks.flatMap((block) => block.split("\n")).map(parseRule);
  const beyondLast = new Set(
    rules
      .filter(({ requirements }) => requirements["kinvex"] || requirements["clearArea"])
      .map(({ to }) => to),
  );

  const species = stages.split("\n").flatMap((line, index) =>
    line.split(", ").map((name): SpeciesSourceRow => {
      const stage = index + 1;
      const entry = book.find(name);
      if (Math.min(entry.stage, 6) !== stage) throw new Error(`${title}: ${name} is not of stage ${stage}`);
      return {
        name,
        code: codeOf(name),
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
        api: { ...GUIDE, version: "", code: codeOf(name) },
      };
    }),
  );

  const names = new Set(species.map(({ name }) => name));
  if (names.size !== species.length) throw new Error(`${title} lists a species twice`);
  for (const name of rules.flatMap(({ from, to }) => [from, to]))
    if (!names.has(name))
      throw new Error(`${title} has a route with ${name}, which is not among its species`);
  return { title, species, rules };
}

export function readChartTable(id: string, book: SpeciesBook): RosterTable {
  return parseRosterTable(readFileSync(new URL(`./charts/${id}.txt`, import.meta.url), "utf8"), book);
}
