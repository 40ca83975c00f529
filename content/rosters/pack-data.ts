/*
 * Packs JSON data into a tree of columns that follows its shape: values found under the same field
 * path share one column, across all array items. Each column lists its distinct tokens once and
 * records one pick per value. `write` walks the data depth first and fills mutable drafts, passing
 * down a scope of names that strings can refer to; `toColumn` then turns the drafts into plain
 * data. The order of the walk is part of the format, since picks carry no path or index of their
 * own.
 */
import {
  type Column,
  enterScope,
  ITEMS,
  type Scope,
  type Template,
  type Token,
} from "../../src/data/packed-data";

/** Shorter names occur in unrelated strings by accident. */
const MIN_NAME_LENGTH = 3;
/**
 * An object with 12 fields is still packed as a record, even if all its values have one type.
 */
const MIN_DICTIONARY_SIZE = 13;

interface Draft {
  /** The 1-based position of each token, by its JSON text. */
  positions: Map<string, number>;
  /**
   * One number per value: 0 for a token seen for the first time, otherwise its position. The
   * values a, b, a give the picks 0, 0, 1.
   */
  picks: number[];
  children: Map<string, Draft>;
}

/** Packs a value for `unpackData`, which returns what a JSON round trip would. */
export function packData(value: unknown): Column {
  const root = createDraft();
  // The round trip drops undefined fields and applies `toJSON`, so `write` meets nothing but JSON
  // values. A bare undefined throws here.
  write(root, JSON.parse(JSON.stringify(value)), []);
  return toColumn(root);
}

function write(draft: Draft, value: unknown, scope: Scope): void {
  if (Array.isArray(value)) {
    // The token holds just the length, so arrays of equal length share it; the items follow in the
    // child column.
    addToken(draft, { length: value.length });
    for (const item of value) write(childOf(draft, ITEMS), item, scope);
  } else if (typeof value === "object" && value !== null) {
    writeObject(draft, new Map(Object.entries(value)), scope);
  } else if (typeof value === "string") {
    const template = toTemplate(value, scope);
    // A string without a known name stays a plain token.
    addToken(draft, template.some((part) => typeof part === "number") ? { template } : value);
  } else {
    addToken(draft, value as Token);
  }
}

function writeObject(draft: Draft, fields: ReadonlyMap<string, unknown>, outer: Scope): void {
  if (isDictionary([...fields.values()])) {
    // The keys go into the token and the values into one column. A key called `name` opens no
    // scope here.
    addToken(draft, { keys: [...fields.keys()] });
    for (const value of fields.values()) write(childOf(draft, ITEMS), value, outer);
    return;
  }
  addToken(draft, { fields: [...fields.keys()] });
  // The name goes first and in the outer scope, because the other fields may refer to it while it
  // can't refer to itself. The `fields` token above keeps the original order.
  if (fields.has("name")) write(childOf(draft, "name"), fields.get("name"), outer);
  const scope = enterScope(fields.get("name"), outer);
  for (const [key, value] of fields) {
    if (key !== "name") write(childOf(draft, key), value, scope);
  }
}

/** Many values of one type are better off in one column than in one each. A wrong guess only costs bytes. */
function isDictionary(values: readonly unknown[]): boolean {
  return values.length >= MIN_DICTIONARY_SIZE && values.every((value) => typeof value === typeof values[0]);
}

/**
 * With `Fimmo` at index 0 of the scope, `Old Fimmo.png` becomes `Old `, 0, `.png`. Numbers already
 * placed are passed over, so names earlier in the scope take precedence.
 */
function toTemplate(text: string, scope: Scope): Template {
  let template: Template = [text];
  for (const [index, name] of scope.entries()) {
    if (name.length < MIN_NAME_LENGTH || !text.includes(name)) continue;
    template = template.flatMap((part) =>
      typeof part === "number"
        ? part
        : part.split(name).flatMap((piece, at) => (at ? [index, piece] : [piece])),
    );
  }
  return template.filter((part) => part !== "");
}

function addToken({ positions, picks }: Draft, token: Token): void {
  const text = JSON.stringify(token);
  // Must come before the token is stored, or a first occurrence would get its own position instead
  // of 0.
  picks.push(positions.get(text) ?? 0);
  if (!positions.has(text)) positions.set(text, positions.size + 1);
}

function createDraft(): Draft {
  return { positions: new Map(), picks: [], children: new Map() };
}

function childOf({ children }: Draft, key: string): Draft {
  const child = children.get(key) ?? createDraft();
  children.set(key, child);
  return child;
}

function toColumn({ positions, picks, children }: Draft): Column {
  // A `Map` keeps insertion order, so the tokens stand in the order of their first use, as the
  // positions assume.
  const tokens = [...positions.keys()].map((text): Token => JSON.parse(text));
  if (children.size === 0) return { tokens, picks };
  return {
    tokens,
    picks,
    children: Object.fromEntries([...children].map(([key, child]) => [key, toColumn(child)])),
  };
}
