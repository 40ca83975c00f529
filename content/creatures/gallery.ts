import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { cut, enlarge } from "../drawing/arrange";
import { colour, createPicture, encodePng, type Picture } from "../drawing/picture";
import { drawContactSheet } from "./contact";
import { dressSpeciesBook, readFitting } from "./dress";
import { CELL } from "./figure";
import { readLooks } from "./look";
import { drawCreatureSheet, STRIP } from "./sheet";
import { loadStamps } from "./stamps";

const GALLERY = ".cache/creatures";
const GALLERY_SCALE = 4;

/** The picture of the README: two families side by side in every row. */
const SHOWN = "docs/creatures.png";
const SHOWN_SCALE = 4;
const SHOWN_GROUND = colour("#a9bcae");
const SHOWN_LINES = [
  ["pyrrel", "hartil"],
  ["gullip", "pebbrin"],
  ["petalin", "pagelin"],
  ["jungrel", "cloudrel"],
  ["saurnel", "gearnik"],
  ["bouldrel", "ottrin"],
] as const;

/** The strips of all species that have a look, by key. */
function drawAll(): Map<string, Picture> {
  const stamps = loadStamps();
  return new Map(
    readLooks().flatMap(({ key, look }) => (look ? [[key, drawCreatureSheet(stamps, look)] as const] : [])),
  );
}

/** Writes a sheet of every roster with its species in all poses, to be looked at. */
function writeGallery(root: string, sheets: ReadonlyMap<string, Picture>): void {
  mkdirSync(join(root, GALLERY), { recursive: true });
  for (const [id, keys] of readFitting().rosters) {
    const rows = keys.flatMap((key) => sheets.get(key) ?? []).map((strip) => [strip]);
    writeFileSync(
      join(root, GALLERY, `${id}.png`),
      encodePng(enlarge(drawContactSheet(rows), GALLERY_SCALE)),
    );
  }
}

function writeShown(root: string, sheets: ReadonlyMap<string, Picture>): void {
  const looks = readLooks();
  const standing = (key: string) => {
    const sheet = sheets.get(key);
    return sheet ? [cut(sheet, (sheet.width === CELL * STRIP.length ? 1 : 0) * CELL, 0, CELL, CELL)] : [];
  };
  const family = (line: string) =>
    looks.filter((row) => row.line === line).flatMap(({ key }) => standing(key));
  const gap = createPicture(CELL / 2, CELL);
  const rows = SHOWN_LINES.map(([left, right]) => [...family(left), gap, ...family(right)]);
  writeFileSync(join(root, SHOWN), encodePng(enlarge(drawContactSheet(rows, SHOWN_GROUND), SHOWN_SCALE)));
}

/** Dresses new species, then draws everything there is to see. */
export function showCreatures(root: string): void {
  console.log(`Dressed ${dressSpeciesBook()} species`);
  const sheets = drawAll();
  writeGallery(root, sheets);
  writeShown(root, sheets);
  console.log(`Drew ${sheets.size} species: look into ${GALLERY}`);
}
