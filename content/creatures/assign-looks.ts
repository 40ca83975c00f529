/*
 * Generates looks for the species whose rows have none and stores them in the book's CSV files.
 * Control runs from fillMissingLooks through readLookInputs and assignLooks to writeLooks. For
 * each empty row, styleOf settles what the family shares, random candidates are drawn in that
 * style, and score compares them with all looks known so far. The winner joins those looks at
 * once, so the order of the rows affects the result.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { basename } from "node:path";
import { customRosterList, originalRosterList } from "../../src/data/built-in/authored-rosters";
import type { SpeciesEntry } from "../../src/data/rosters";
import { fnv1a, randomFromKey } from "../../src/shared/random";
import { buildLegacyRosters } from "../rosters/legacy";
import { sheetOf } from "../rosters/records";
import { type BookSpecies, readSpeciesBook } from "../species/book";
import { filesIn } from "../species/table";
import { BOOK, type CreatureLook, LOOK_PARTS, type LookRow, readLooks } from "./look";
import { MIN_SILHOUETTE_DISTANCE, silhouetteDistance, silhouetteOf } from "./silhouette";
import { loadStamps, type StampBook } from "./stamps";
import { archetypeOf, elementStyles, type LineStyle, randomLook } from "./wardrobe";

/** Random looks generated per species; the one least like the others in its rosters wins. */
const CANDIDATE_COUNT = 60;

/**
 * Keeps the silhouette beside the look, so that it is drawn once and not again for each
 * comparison.
 */
interface AssignedLook {
  readonly row: LookRow;
  readonly look: CreatureLook;
  readonly silhouette: Uint8Array;
}

export interface LookInputs {
  readonly stamps: StampBook;
  readonly rows: readonly LookRow[];
  readonly species: readonly BookSpecies[];
  /** Species keys by roster id. Species that share a roster must look different. */
  readonly rosters: ReadonlyMap<string, readonly string[]>;
}

/**
 * Rosters are matched to look rows by the file name of the sprite sheet without ".png", so that
 * name has to equal the species key.
 */
const sheetKey = (species: SpeciesEntry) => basename(sheetOf(species), ".png");

/**
 * Rosters end up in a map by id, so if two shared an id, the later one would replace the earlier.
 */
export function readLookInputs(): LookInputs {
  const book = readSpeciesBook();
  const rosters = [...buildLegacyRosters(book), ...originalRosterList, ...customRosterList];
  return {
    stamps: loadStamps(),
    rows: readLooks(),
    species: book.species,
    rosters: new Map(rosters.map(({ id, ombrixData }) => [id, ombrixData.map(sheetKey)])),
  };
}

function bodyOf({ torso, head }: CreatureLook): string {
  return `${torso} ${head}`;
}

/** Reuses the style of the family's first assigned look, or picks the colours least used in its rosters. */
function styleOf(
  stamps: StampBook,
  line: string,
  { type, element }: { type: string; element: string },
  existing: readonly AssignedLook[],
  neighbours: readonly AssignedLook[],
): LineStyle {
  const family = existing.filter(({ row }) => row.line === line);
  const { signatures, ramps } = elementStyles(element);
  // Strips the final digit from a top, so "horn2" becomes "horn", and accepts it as a signature
  // only if the stamp "horn3" exists.
  const inherited = family
    .map(({ look }) => look.top.replace(/\d$/, ""))
    .find((top) => stamps.top.has(`${top}3`));
  const signature = inherited ?? signatures[fnv1a(line) % signatures.length] ?? "";
  const uses = (main: string) => neighbours.filter(({ look }) => look.ramps[0] === main).length;
  // Each line starts at its own place in the list: with three ramps and start 1 the order is 1, 2,
  // 0. The sort is stable, so among equally used colours this order decides.
  const start = fnv1a(line) % ramps.length;
  const turned = [...ramps.slice(start), ...ramps.slice(0, start)];
  const free = turned.sort((a, b) => uses(a[0]) - uses(b[0]))[0];
  // Family colours win even if neighbours use them often. The error below is reached only when
  // there is no family look and the element has no ramps.
  const chosen = family[0]?.look.ramps ?? free;
  if (!chosen) throw new Error(`The element ${element} has no colours`);
  return { archetype: archetypeOf(type), signature, ramps: chosen };
}

/** Higher is more distinct. Species in the same roster weigh maxOptions, then species of the same colour. */
function score(
  candidate: AssignedLook,
  existing: readonly AssignedLook[],
  neighbours: ReadonlySet<string>,
): number {
  // Both distances start at the required minimum, so a candidate gains nothing by differing more
  // than that.
  let [near, sameColour, sameBody] = [MIN_SILHOUETTE_DISTANCE, MIN_SILHOUETTE_DISTANCE, 0];
  for (const other of existing) {
    if (bodyOf(other.look) === bodyOf(candidate.look)) sameBody += 1;
    const isNeighbour = neighbours.has(other.row.key);
    const isColour = other.look.ramps[0] === candidate.look.ramps[0];
    if (!isNeighbour && !isColour) continue;
    const distance = silhouetteDistance(candidate.silhouette, other.silhouette);
    if (isNeighbour) near = Math.min(near, distance);
    if (isColour) sameColour = Math.min(sameColour, distance);
  }
  // Distances of 10 and 12 with two equal bodies give 1000 + 48 - 6 = 1042. The body penalty stops
  // at 60, less than one pixel of distance to a neighbour is worth.
  return near * 100 + sameColour * 4 - Math.min(sameBody, 20) * 3;
}

/** Generates a look for every species that has none. Deterministic for a given species book. */
export function assignLooks({ stamps, rows, species, rosters }: LookInputs): Map<string, CreatureLook> {
  const kinds = new Map(species.map((entry) => [entry.key, entry]));
  const existing: AssignedLook[] = rows.flatMap((row) =>
    row.look ? [{ row, look: row.look, silhouette: silhouetteOf(stamps, row.look) }] : [],
  );
  const found = new Map<string, CreatureLook>();
  for (const row of rows) {
    const kind = kinds.get(row.key);
    if (row.look || !kind) continue;
    const neighbourKeys = new Set([...rosters.values()].filter((keys) => keys.includes(row.key)).flat());
    const neighbours = existing.filter((other) => neighbourKeys.has(other.row.key));
    const style = styleOf(stamps, row.line, kind, existing, neighbours);
    // One generator, seeded by the key, serves all candidates of a species. Creating it inside the
    // callback would make them all identical.
    const random = randomFromKey("look", row.key);
    const candidates = Array.from({ length: CANDIDATE_COUNT }, () => {
      const look = randomLook(stamps, style, row.stage, random);
      const assigned: AssignedLook = { row, look, silhouette: silhouetteOf(stamps, look) };
      return { assigned, distinctness: score(assigned, existing, neighbourKeys) };
    });
    // The strict comparison keeps the earliest candidate on a tie.
    const { assigned } = candidates.reduce((one, other) =>
      other.distinctness > one.distinctness ? other : one,
    );
    // Later rows must see this look, both to keep their distance and to inherit its style if they
    // belong to the same line.
    existing.push(assigned);
    found.set(row.key, assigned.look);
  }
  return found;
}

function writeLooks(file: URL, looks: ReadonlyMap<string, CreatureLook>): void {
  const [head = "", ...lines] = readFileSync(file, "utf8").split("\n");
  // The look columns have to stand together in the order of LOOK_PARTS, with the ramps as the last
  // column, because a filled row is rebuilt from this index to its end.
  const first = head.split(",").indexOf(LOOK_PARTS[0]);
  const filled = lines.map((line) => {
    const cells = line.split(",");
    const look = looks.get(cells[0] ?? "");
    if (!look) return line;
    return [...cells.slice(0, first), ...LOOK_PARTS.map((part) => look[part]), look.ramps.join("/")].join();
  });
  writeFileSync(file, [head, ...filled].join("\n"));
}

/** Writes the missing looks into the book's files and returns how many were added. */
export function fillMissingLooks(): number {
  const found = assignLooks(readLookInputs());
  // Each file gets the whole map; rows whose key is not in it are written back unchanged.
  for (const file of filesIn(BOOK, ".csv")) writeLooks(file, found);
  return found.size;
}
