import { RAMPS, type RampName } from "../drawing/ramps";
import { readTables } from "../species/table";

/** The columns of the species book that hold stamp names. An empty cell means no such part. */
export const LOOK_PARTS = [
  "torso",
  "head",
  "legs",
  "tail",
  /** The signature part on the head. */
  "top",
  "back",
  /** A back part behind the body. */
  "far",
  "arm",
  /** The arm behind the body. */
  "arm2",
  "mark",
  "eye",
] as const;
export type LookPart = (typeof LOOK_PARTS)[number];

export type RampTriple = readonly [main: RampName, second: RampName, accent: RampName];

export type CreatureLook = Readonly<Record<LookPart, string>> & { readonly ramps: RampTriple };

/** Builds a look with only the given parts. */
export function lookOf(
  torso: string,
  parts: Partial<CreatureLook> & Pick<CreatureLook, "ramps">,
): CreatureLook {
  const none = Object.fromEntries(LOOK_PARTS.map((part) => [part, ""])) as Record<LookPart, string>;
  return { ...none, eye: "gem", torso, ...parts };
}

export interface LookRow {
  readonly key: string;
  readonly stage: number;
  readonly line: string;
  /** Undefined until `npm run creatures` assigns one. */
  readonly look: CreatureLook | undefined;
}

export const BOOK = new URL("../species/book/", import.meta.url);

function isRamp(name: string | undefined): name is RampName {
  return name !== undefined && Object.hasOwn(RAMPS, name);
}

/** Parses three ramp names, such as "ember/cream/corn". */
export function parseRamps(text: string): RampTriple {
  const [main, second, accent] = text.split("/");
  if (!isRamp(main) || !isRamp(second) || !isRamp(accent))
    throw new Error(`Expected three ramp names, got "${text}"`);
  return [main, second, accent];
}

export function readLooks(): LookRow[] {
  return readTables<"key" | "stage" | "line" | "ramps" | LookPart>(BOOK).map((row) => ({
    key: row.key,
    stage: Number(row.stage),
    line: row.line,
    look: row.torso === "" ? undefined : { ...row, ramps: parseRamps(row.ramps) },
  }));
}
