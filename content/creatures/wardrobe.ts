import type { Random } from "../../src/shared/random";
import { readTable } from "../species/table";
import { type CreatureLook, LOOK_PARTS, type LookPart, type RampTriple, readRamps } from "./look";
import type { StampBook } from "./stamps";

/** What the members of a family share. */
export interface LineStyle {
  readonly kin: string;
  /** The signature part, which grows with the stage. */
  readonly sign: string;
  readonly ramps: RampTriple;
}

type Outfit = Readonly<Record<LookPart, readonly string[]>>;

const table = <Column extends string>(name: string) =>
  readTable<Column>(new URL(`./${name}.csv`, import.meta.url));

/** A cell lists what may be worn, parted by strokes; an empty choice means no such part. */
const choices = (cell: string) => cell.split("|");

export const WARDROBE = table<"kin" | "stages" | LookPart>("wardrobe").map((row) => {
  const [first = 0, last = first] = row.stages.split("-").map(Number);
  const outfit = Object.fromEntries(
    LOOK_PARTS.map((part) => [part, choices(row[part])]),
  ) as unknown as Outfit;
  return { kin: row.kin, first, last, outfit };
});

const ELEMENTS = new Map(
  table<"element" | "signs" | "ramps">("elements").map(({ element, signs, ramps }) => [
    element,
    { signs: choices(signs), ramps: choices(ramps).map(readRamps) },
  ]),
);

/** The kin of eggs whose own kin has none. */
const ANY_EGG = "egg";

const KIN = new Map(table<"type" | "kin">("kin").map(({ type, kin }) => [type, kin]));

/** The kind of creature behind a type such as "Wire cat": the whole type counts first, then its last word. */
export function kinOf(type: string): string {
  const words = type.toLowerCase();
  const noun = words.split(" ").at(-1) ?? "";
  const kin = KIN.get(words) ?? KIN.get(noun) ?? WARDROBE.find((row) => row.kin === noun)?.kin;
  if (!kin) throw new Error(`content/creatures/kin.csv does not say what kind of creature a ${type} is`);
  return kin;
}

export function elementStyles(element: string): { signs: readonly string[]; ramps: readonly RampTriple[] } {
  const styles = ELEMENTS.get(element);
  if (!styles) throw new Error(`content/creatures/elements.csv does not know the element ${element}`);
  return styles;
}

/** What a kin wears at a stage; a stage without clothes of its own takes those below it, an egg those of any egg. */
function outfitsFor(kin: string, stage: number): readonly Outfit[] {
  const found = WARDROBE.filter((row) => row.kin === kin && row.first <= stage && stage <= row.last);
  if (found.length > 0) return found.map(({ outfit }) => outfit);
  if (stage > 0) return outfitsFor(kin, stage - 1);
  if (kin === ANY_EGG) throw new Error("The wardrobe holds no eggs");
  return outfitsFor(ANY_EGG, stage);
}

const SIGN_SIZES = [1, 1, 1, 2, 2, 3, 3, 3];

/** A signature part at the size of a stage; some have one size only. */
function sized(stamps: StampBook, sign: string, stage: number): string {
  const name = `${sign}${SIGN_SIZES[stage]}`;
  return stamps.top.has(name) ? name : sign;
}

function pick<Item>(items: readonly Item[], random: Random): Item {
  const item = items[Math.floor(random() * items.length)];
  if (item === undefined) throw new Error("Nothing to choose from");
  return item;
}

/** Draws one look out of the wardrobe. */
export function drawLook(stamps: StampBook, style: LineStyle, stage: number, random: Random): CreatureLook {
  const outfit = pick(outfitsFor(style.kin, stage), random);
  const worn = Object.fromEntries(LOOK_PARTS.map((part) => [part, pick(outfit[part], random)])) as Record<
    LookPart,
    string
  >;
  const top = worn.top === "*" ? style.sign : worn.top;
  const eye = style.ramps[0] === "coal" && worn.eye === "gem" ? "lamp" : worn.eye;
  return { ...worn, top: sized(stamps, top, stage), eye, ramps: style.ramps };
}
