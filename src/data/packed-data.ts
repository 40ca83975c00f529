import { slug } from "../shared/names";

/**
 * A lossless, compact form of JSON data, in which the content build ships its tables. It knows nothing about their
 * fields. All values at the same path (say, every species' `stage`) share a column that lists each distinct value once,
 * and a string that contains its record's `name` is stored as a template, so "sheets/fimmo.png" costs nothing.
 */
export interface Column {
  /** The distinct values, in order of first use. */
  tokens: Token[];
  /** One per value: 0 takes the next unused token, n takes `tokens[n - 1]` again. */
  picks: number[];
  /** By field name; array items and dictionary values are under `ITEMS`. */
  children?: Record<string, Column>;
}

export type Token =
  | string
  | number
  | boolean
  | null
  | { length: number }
  | { fields: string[] }
  | { keys: string[] }
  | { template: Template };

/** Literal text, and indexes into the `Scope`. */
export type Template = (string | number)[];

/** The name and slug of the nearest named record, then those of the named record around it. */
export type Scope = readonly string[];

export const ITEMS = "*";

export function enterScope(name: unknown, outer: Scope, toSlug: (name: string) => string = slug): Scope {
  return typeof name === "string" ? [name, toSlug(name), outer[0] ?? "", outer[1] ?? ""] : outer;
}

/** Restores what `packData` (content/rosters/pack-data.ts) packed. No two results share an object. */
export function unpackData(root: Column): unknown {
  const slugs = new Map<string, string>();
  const cachedSlug = (name: string) => {
    if (!slugs.has(name)) slugs.set(name, slug(name));
    return slugs.get(name)!;
  };

  function createReader({ tokens, picks, children = {} }: Column): Reader {
    const fields = new Map(Object.entries(children).map(([key, child]) => [key, createReader(child)]));
    const readItem = fields.get(ITEMS)!;
    const readers = tokens.map((token): Reader => {
      if (token === null || typeof token !== "object") return () => token;
      if ("template" in token) return (scope) => fillTemplate(token.template, scope);
      if ("length" in token) return (scope) => readArray(token.length, readItem, scope);
      if ("keys" in token)
        return (scope) => Object.fromEntries(token.keys.map((key) => [key, readItem(scope)]));
      return createRecordReader(token.fields, fields);
    });
    let position = 0;
    let used = 0;
    return (scope) => readers[(picks[position++] || ++used) - 1]!(scope);
  }

  function createRecordReader(keys: string[], fields: ReadonlyMap<string, Reader>): Reader {
    const blank: Record<string, unknown> = Object.fromEntries(keys.map((key) => [key, null]));
    const readName = keys.includes("name") ? fields.get("name") : undefined;
    const others = keys.filter((key) => key !== "name").map((key) => ({ key, read: fields.get(key)! }));
    return (outer) => {
      const record = { ...blank };
      if (readName) record["name"] = readName(outer);
      const scope = enterScope(record["name"], outer, cachedSlug);
      for (const { key, read } of others) record[key] = read(scope);
      return record;
    };
  }

  return createReader(root)([]);
}

/** Returns the next value of one column. */
type Reader = (scope: Scope) => unknown;

function readArray(length: number, readItem: Reader, scope: Scope): unknown[] {
  const items = [];
  while (items.length < length) items.push(readItem(scope));
  return items;
}

function fillTemplate(template: Template, scope: Scope): string {
  let text = "";
  for (const part of template) text += typeof part === "number" ? scope[part] : part;
  return text;
}
