import type { Random } from "../../src/shared/random";
import { readTable } from "../species/table";
import { type CreatureLook, LOOK_PARTS, type LookPart, parseRamps, type RampTriple } from "./look";
import type { StampBook } from "./stamps";

/** What the members of a family share. */
export interface LineStyle {
  readonly archetype: string;
  /** The signature part, which grows with the stage. */
  readonly signature: string;
  readonly ramps: RampTriple;
}

type Outfit = Readonly<Record<LookPart, readonly string[]>>;

const table = <Column extends string>(name: string) =>
  readTable<Column>(new URL(`./${name}.csv`, import.meta.url));

/** A cell lists options separated by "|"; an empty option means no such part. */
const choices = (cell: string) => cell.split("|");

export const WARDROBE = table<"archetype" | "stages" | LookPart>("wardrobe").map((row) => {
  const [first = 0, last = first] = row.stages.split("-").map(Number);
  const outfit = Object.fromEntries(
    LOOK_PARTS.map((part) => [part, choices(row[part])]),
  ) as unknown as Outfit;
  return { archetype: row.archetype, first, last, outfit };
});

const ELEMENTS = new Map(
  table<"element" | "signatures" | "ramps">("elements").map(({ element, signatures, ramps }) => [
    element,
    { signatures: choices(signatures), ramps: choices(ramps).map(parseRamps) },
  ]),
);

/** Fallback for archetypes that have no egg of their own. */
const ANY_EGG = "egg";

const ARCHETYPES = new Map(
  table<"type" | "archetype">("archetypes").map(({ type, archetype }) => [type, archetype]),
);

/** Maps a type such as "Wire cat" to its archetype, trying the whole type first, then its last word. */
export function archetypeOf(type: string): string {
  const words = type.toLowerCase();
  const noun = words.split(" ").at(-1) ?? "";
  const archetype =
    ARCHETYPES.get(words) ??
    ARCHETYPES.get(noun) ??
    WARDROBE.find((row) => row.archetype === noun)?.archetype;
  if (!archetype) throw new Error(`content/creatures/archetypes.csv has no row for the type ${type}`);
  return archetype;
}

export function elementStyles(element: string): {
  signatures: readonly string[];
  ramps: readonly RampTriple[];
} {
  const styles = ELEMENTS.get(element);
  if (!styles) throw new Error(`content/creatures/elements.csv has no row for the element ${element}`);
  return styles;
}

/** The outfits of an archetype at a stage. Falls back to lower stages, then to the generic egg. */
function outfitsFor(archetype: string, stage: number): readonly Outfit[] {
  const found = WARDROBE.filter(
    (row) => row.archetype === archetype && row.first <= stage && stage <= row.last,
  );
  if (found.length > 0) return found.map(({ outfit }) => outfit);
  if (stage > 0) return outfitsFor(archetype, stage - 1);
  if (archetype === ANY_EGG) throw new Error("content/creatures/wardrobe.csv has no egg rows");
  return outfitsFor(ANY_EGG, stage);
}

const SIGNATURE_SIZES = [1, 1, 1, 2, 2, 3, 3, 3];

/** The stamp name of a signature part at a stage's size; some parts have only one size. */
function sized(stamps: StampBook, signature: string, stage: number): string {
  const name = `${signature}${SIGNATURE_SIZES[stage]}`;
  return stamps.top.has(name) ? name : signature;
}

function pick<Item>(items: readonly Item[], random: Random): Item {
  const item = items[Math.floor(random() * items.length)];
  if (item === undefined) throw new Error("Nothing to choose from");
  return item;
}

/** Picks a random look from the wardrobe. */
export function randomLook(stamps: StampBook, style: LineStyle, stage: number, random: Random): CreatureLook {
  const outfit = pick(outfitsFor(style.archetype, stage), random);
  const chosenParts = Object.fromEntries(
    LOOK_PARTS.map((part) => [part, pick(outfit[part], random)]),
  ) as Record<LookPart, string>;
  const top = chosenParts.top === "*" ? style.signature : chosenParts.top;
  const eye = style.ramps[0] === "coal" && chosenParts.eye === "gem" ? "lamp" : chosenParts.eye;
  return { ...chosenParts, top: sized(stamps, top, stage), eye, ramps: style.ramps };
}
