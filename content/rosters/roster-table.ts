import { readFileSync } from "node:fs";
import type { EvolutionRequirement } from "../../src/data/rosters";
import type { BookSpecies, SpeciesBook } from "../species/book";
import { parseRequirement, sourceTextOf } from "./requirement-text";

export interface TableRoute {
  readonly from: string;
  readonly to: string;
  /** Includes `sourceText`. */
  readonly requirements: EvolutionRequirement;
}

/** A file of `charts/`; README.md describes the format. */
export interface RosterTable {
  readonly title: string;
  readonly description: string;
  /** In table order, each with the stage of its row. */
  readonly species: readonly BookSpecies[];
  readonly routes: readonly TableRoute[];
}

const ROUTE = /^(.+?) > ([^:]+)(?:: (.+))?$/;
/** Stages 6 and 7 are both final forms, and each roster decides which of the two a species is. */
const FINAL_STAGE = 6;

function parseRoutes(line: string): TableRoute[] {
  const [, from, targets, text = ""] = ROUTE.exec(line) ?? [];
  if (!from || !targets) throw new Error(`Invalid route: ${line}`);
  const requirements = { ...parseRequirement(text), sourceText: sourceTextOf(text) };
  return targets.split(", ").map((to) => ({ from, to, requirements }));
}

/** Throws on a name that the species book lacks and on a route to a species outside the roster. */
export function parseRosterTable(text: string, book: SpeciesBook): RosterTable {
  const [head = "", stages = "", ...routeBlocks] = text.trimEnd().split("\n\n");
  const [title = "", description = ""] = head.split("\n");
  const routes = routeBlocks.flatMap((block) => block.split("\n")).flatMap(parseRoutes);
  const species = stages.split("\n").flatMap((line, index) =>
    line.split(", ").map((name) => {
      const [entry, stage] = [book.find(name), index + 1];
      if (Math.min(entry.stage, FINAL_STAGE) !== Math.min(stage, FINAL_STAGE))
        throw new Error(`${title}: ${name} is not of stage ${stage}`);
      return { ...entry, stage };
    }),
  );

  const names = new Set(species.map(({ name }) => name));
  if (names.size !== species.length) throw new Error(`${title} lists a species twice`);
  for (const name of routes.flatMap(({ from, to }) => [from, to]))
    if (!names.has(name))
      throw new Error(`${title} has a route with ${name}, which is not among its species`);
  return { title, description, species, routes };
}

export function readRosterTable(id: string, book: SpeciesBook): RosterTable {
  return parseRosterTable(readFileSync(new URL(`./charts/${id}.txt`, import.meta.url), "utf8"), book);
}
