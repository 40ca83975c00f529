import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { crop, enlarge } from "../drawing/arrange";
import { colour, createImage, encodePng, type Image } from "../drawing/image";
import { fillMissingLooks, readLookInputs } from "./assign-looks";
import { drawContactSheet } from "./contact-sheet";
import { CELL } from "./figure";
import { readLooks } from "./look";
import { drawCreatureSheet, SHEET_POSES } from "./sheet";
import { loadStamps } from "./stamps";

const GALLERY = ".cache/creatures";
const GALLERY_SCALE = 4;

/** The README image: two families per row. */
const README_IMAGE = "docs/creatures.png";
const README_SCALE = 4;
const README_BACKGROUND = colour("#a9bcae");
const README_LINES = [
  ["cindrick", "waddlo"],
  ["lopkin", "coinip"],
  ["dozel", "tollin"],
  ["zaffoal", "kitling"],
  ["pawnik", "fluekin"],
  ["comettle", "chuffet"],
] as const;

/** Draws the sprite sheet of every species that has a look, by species key. */
function drawAll(): Map<string, Image> {
  const stamps = loadStamps();
  return new Map(
    readLooks().flatMap(({ key, look }) => (look ? [[key, drawCreatureSheet(stamps, look)] as const] : [])),
  );
}

/** Writes one contact sheet per roster, with every species in every pose. */
function writeGallery(root: string, sheets: ReadonlyMap<string, Image>): void {
  mkdirSync(join(root, GALLERY), { recursive: true });
  for (const [id, keys] of readLookInputs().rosters) {
    const rows = keys.flatMap((key) => sheets.get(key) ?? []).map((strip) => [strip]);
    writeFileSync(
      join(root, GALLERY, `${id}.png`),
      encodePng(enlarge(drawContactSheet(rows), GALLERY_SCALE)),
    );
  }
}

function writeReadmeImage(root: string, sheets: ReadonlyMap<string, Image>): void {
  const looks = readLooks();
  const standing = (key: string) => {
    const sheet = sheets.get(key);
    return sheet
      ? [crop(sheet, (sheet.width === CELL * SHEET_POSES.length ? 1 : 0) * CELL, 0, CELL, CELL)]
      : [];
  };
  const family = (line: string) =>
    looks
      .filter((row) => row.line === line)
      // One egg and one baby stand for all that the family has.
      .filter(({ stage }, index, rows) => stage > 1 || rows.findIndex((row) => row.stage === stage) === index)
      .flatMap(({ key }) => standing(key));
  const gap = createImage(CELL / 2, CELL);
  const rows = README_LINES.map(([left, right]) => [...family(left), gap, ...family(right)]);
  writeFileSync(
    join(root, README_IMAGE),
    encodePng(enlarge(drawContactSheet(rows, README_BACKGROUND), README_SCALE)),
  );
}

/** Assigns missing looks, then writes the contact sheets and the README image. */
export function showCreatures(root: string): void {
  console.log(`Assigned looks to ${fillMissingLooks()} species`);
  const sheets = drawAll();
  writeGallery(root, sheets);
  writeReadmeImage(root, sheets);
  console.log(`Drew ${sheets.size} species into ${GALLERY}`);
}
