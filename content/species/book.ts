/*
 * Reads the species tables from the CSV folders and joins them into one typed book. The moves,
 * lines and stats are indexed first, so that each species row can look up its references while it
 * is built. Duplicate or unknown names throw, which stops a bad table here instead of letting gaps
 * into the data built from it.
 */
import type { BattleMoveKind } from "../../src/data/battle";
import { slug } from "../../src/shared/names";
import { readTables } from "./table";

export interface BookMove {
  readonly name: string;
  readonly kind: BattleMoveKind;
  readonly element: string;
  /** The number of its effect image. */
  readonly effect: number;
}

export interface BookSpecies {
  readonly key: string;
  readonly name: string;
  /**
   * Stage 0 is an egg, which has neither moves nor a stats row.
   */
  readonly stage: number;
  readonly attribute: string;
  readonly type: string;
  readonly element: string;
  /** Eggs have no moves. */
  readonly attack: BookMove | undefined;
  readonly special: BookMove | undefined;
  readonly power: number | undefined;
  readonly weight: number;
  /** Bedtime, as an hour of the day. */
  readonly sleep: number | undefined;
  /** Minutes per lost hunger or strength heart. */
  readonly loss: number | undefined;
}

export interface SpeciesBook {
  readonly species: readonly BookSpecies[];
  readonly moves: readonly BookMove[];
  /** Throws when there is no species of that name. */
  find(name: string): BookSpecies;
}

type BookColumn = "key" | "name" | "stage" | "attribute" | "line" | "attack" | "special";

/**
 * The trailing slash matters: without it, file names would resolve against the parent folder.
 */
const table = <Column extends string>(name: string) =>
  readTables<Column>(new URL(`./${name}/`, import.meta.url));
/**
 * An empty or absent cell gives undefined rather than 0, while a written "0" stays 0.
 */
const numberIn = (cell: string | undefined) => (cell ? Number(cell) : undefined);

/**
 * Builds the index at once, so duplicates throw even if nobody looks them up. The returned
 * function throws on a miss, so callers never have to handle undefined.
 */
function indexed<Row>(rows: readonly Row[], keyOf: (row: Row) => string, what: string): (key: string) => Row {
  const index = new Map<string, Row>();
  for (const row of rows) {
    if (index.has(keyOf(row))) throw new Error(`Duplicate ${what}: ${keyOf(row)}`);
    index.set(keyOf(row), row);
  }
  return (key) => {
    const row = index.get(key);
    if (!row) throw new Error(`Unknown ${what}: ${key || "(empty)"}`);
    return row;
  };
}

/** Joins the tables in the four subfolders. Throws on a reference to an unknown row. */
export function readSpeciesBook(): SpeciesBook {
  const moves = table<"name" | "kind" | "element" | "effect">("moves").map(
    (row): BookMove => ({
      name: row.name,
      kind: row.kind === "physical" ? "physical" : "projectile",
      element: row.element,
      effect: Number(row.effect),
    }),
  );
  const findMove = indexed(moves, (move) => move.name, "move");
  const findLine = indexed(table<"line" | "type" | "element">("lines"), (row) => row.line, "line");
  const findStats = indexed(
    table<"key" | "power" | "weight" | "sleep" | "loss">("stats"),
    (row) => row.key,
    "stats row",
  );

  const species = table<BookColumn>("book").map((row): BookSpecies => {
    // The key is derived from the name, so renaming a species means changing its key here and in
    // the stats table.
    if (row.key !== slug(row.name)) throw new Error(`The key of ${row.name} must be ${slug(row.name)}`);
    const stage = Number(row.stage);
    const { type, element } = findLine(row.line);
    // Eggs skip the lookup, which would throw for them, and so get the default weight of 5 below.
    // Their line is still required.
    const stats = stage === 0 ? undefined : findStats(row.key);
    return {
      key: row.key,
      name: row.name,
      stage,
      attribute: row.attribute,
      type,
      element,
      attack: stage === 0 ? undefined : findMove(row.attack),
      special: stage === 0 ? undefined : findMove(row.special),
      power: numberIn(stats?.power),
      weight: numberIn(stats?.weight) ?? 5,
      sleep: numberIn(stats?.sleep),
      loss: numberIn(stats?.loss),
    };
  });
  // Looks up by display name, not by key.
  return { species, moves, find: indexed(species, ({ name }) => name, "species") };
}
