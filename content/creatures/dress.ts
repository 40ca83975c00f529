import { readFileSync, writeFileSync } from "node:fs";
import { customRosterList, originalRosterList } from "../../src/data/built-in/authored-rosters";
import { slug } from "../../src/shared/names";
import { fnv1a, randomFromKey } from "../../src/shared/random";
import { buildLegacyRosters } from "../rosters/legacy";
import { type BookSpecies, readSpeciesBook } from "../species/book";
import { outlineDistance, outlineOfLook, TOO_ALIKE } from "./alike";
import { BOOK, type CreatureLook, LOOK_PARTS, type LookRow, readLooks } from "./look";
import { loadStamps, type StampBook } from "./stamps";
import { drawLook, elementStyles, kinOf, type LineStyle } from "./wardrobe";

/** So many looks are tried on; the one least like its neighbours is kept. */
const FITTINGS = 60;

interface Dressed {
  readonly row: LookRow;
  readonly look: CreatureLook;
  readonly outline: Uint8Array;
}

export interface Fitting {
  readonly stamps: StampBook;
  readonly rows: readonly LookRow[];
  readonly species: readonly BookSpecies[];
  /** The keys of the species of every roster, by its id: nobody may take two of them for one another. */
  readonly rosters: ReadonlyMap<string, readonly string[]>;
}

export function readFitting(): Fitting {
  const book = readSpeciesBook();
  const rosters = [...buildLegacyRosters(book), ...originalRosterList, ...customRosterList];
  return {
    stamps: loadStamps(),
    rows: readLooks(),
    species: book.species,
    rosters: new Map(rosters.map(({ id, ombrixData }) => [id, ombrixData.map(({ name }) => slug(name))])),
  };
}

function bodyOf({ torso, head }: CreatureLook): string {
  return `${torso} ${head}`;
}

/** The style that the youngest dressed member of a line wears, else one that its neighbours wear least. */
function styleOf(
  stamps: StampBook,
  line: string,
  { type, element }: { type: string; element: string },
  wardrobe: readonly Dressed[],
  neighbours: readonly Dressed[],
): LineStyle {
  const family = wardrobe.filter(({ row }) => row.line === line);
  const { signs, ramps } = elementStyles(element);
  const worn = family.map(({ look }) => look.top.replace(/\d$/, "")).find((top) => stamps.top.has(`${top}3`));
  const sign = worn ?? signs[fnv1a(line) % signs.length] ?? "";
  const uses = (main: string) => neighbours.filter(({ look }) => look.ramps[0] === main).length;
  const start = fnv1a(line) % ramps.length;
  const turned = [...ramps.slice(start), ...ramps.slice(0, start)];
  const free = turned.sort((a, b) => uses(a[0]) - uses(b[0]))[0];
  const chosen = family[0]?.look.ramps ?? free;
  if (!chosen) throw new Error(`The element ${element} has no colours`);
  return { kin: kinOf(type), sign, ramps: chosen };
}

/** How well a look sets a creature apart: first within its rosters, then from all of its colour. */
function score(candidate: Dressed, wardrobe: readonly Dressed[], neighbours: ReadonlySet<string>): number {
  let [near, sameColour, sameBody] = [TOO_ALIKE, TOO_ALIKE, 0];
  for (const other of wardrobe) {
    if (bodyOf(other.look) === bodyOf(candidate.look)) sameBody += 1;
    const isNeighbour = neighbours.has(other.row.key);
    const isColour = other.look.ramps[0] === candidate.look.ramps[0];
    if (!isNeighbour && !isColour) continue;
    const distance = outlineDistance(candidate.outline, other.outline);
    if (isNeighbour) near = Math.min(near, distance);
    if (isColour) sameColour = Math.min(sameColour, distance);
  }
  return near * 100 + sameColour * 4 - Math.min(sameBody, 20) * 3;
}

/** Finds a look for every species that has none; the same book always gives the same looks. */
export function dressAll({ stamps, rows, species, rosters }: Fitting): Map<string, CreatureLook> {
  const kinds = new Map(species.map((entry) => [entry.key, entry]));
  const wardrobe: Dressed[] = rows.flatMap((row) =>
    row.look ? [{ row, look: row.look, outline: outlineOfLook(stamps, row.look) }] : [],
  );
  const found = new Map<string, CreatureLook>();
  for (const row of rows) {
    const kind = kinds.get(row.key);
    if (row.look || !kind) continue;
    const beside = new Set([...rosters.values()].filter((keys) => keys.includes(row.key)).flat());
    const neighbours = wardrobe.filter((other) => beside.has(other.row.key));
    const style = styleOf(stamps, row.line, kind, wardrobe, neighbours);
    const random = randomFromKey("look", row.key);
    const fittings = Array.from({ length: FITTINGS }, () => {
      const look = drawLook(stamps, style, row.stage, random);
      const dressed: Dressed = { row, look, outline: outlineOfLook(stamps, look) };
      return { dressed, worth: score(dressed, wardrobe, beside) };
    });
    const { dressed } = fittings.reduce((one, other) => (other.worth > one.worth ? other : one));
    wardrobe.push(dressed);
    found.set(row.key, dressed.look);
  }
  return found;
}

/** Fills the empty looks of the species book and says how many there were. */
export function dressSpeciesBook(): number {
  const found = dressAll(readFitting());
  const [head = "", ...lines] = readFileSync(BOOK, "utf8").split("\n");
  const first = head.split(",").indexOf(LOOK_PARTS[0]);
  const filled = lines.map((line) => {
    const cells = line.split(",");
    const look = found.get(cells[0] ?? "");
    if (!look) return line;
    return [...cells.slice(0, first), ...LOOK_PARTS.map((part) => look[part]), look.ramps.join("/")].join();
  });
  writeFileSync(BOOK, [head, ...filled].join("\n"));
  return found.size;
}
