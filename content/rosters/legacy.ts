import type { RosterRecord } from "../../src/data/rosters";
import type { SpeciesBook } from "../species/book";
import { buildAnniversaryRosters } from "./lines/anniversary";
import { buildBraceletRosters } from "./lines/bracelets";
import { buildChartRosters } from "./lines/color";
import { buildFusionRosters } from "./lines/fusion";
import { buildKaijuRoster } from "./lines/giants";
import { buildWaveRosters } from "./lines/wave";
import { buildXSeriesRosters } from "./lines/x-series";
import { sheetOf } from "./records";
import { promoteStageSevenSpecies } from "./stages";

/** In the order in which their rosters are offered; README.md lists the place of every line. */
const DEVICE_LINES: readonly ((book: SpeciesBook) => RosterRecord[])[] = [
  buildChartRosters,
  buildWaveRosters,
  buildFusionRosters,
  buildKaijuRoster,
  buildXSeriesRosters,
  buildAnniversaryRosters,
  buildBraceletRosters,
];

/** Builds every roster of the device lines. */
export function buildLegacyRosters(book: SpeciesBook): RosterRecord[] {
  const rosters = DEVICE_LINES.flatMap((build) => build(book));
  promoteStageSevenSpecies(rosters);
  return rosters;
}

/** Sprite-sheet paths by roster id and species name. */
export function buildSheetMap(rosters: readonly RosterRecord[]): Record<string, Record<string, string>> {
  return Object.fromEntries(
    rosters.map(({ id, ombrixData }) => [
      id,
      Object.fromEntries(ombrixData.map((species) => [species.name, sheetOf(species)])),
    ]),
  );
}
