/*
 * Turns a species' facts into a list of rows with fixed heights and positions, ready to be drawn
 * and scrolled. Text is converted for the pixel font and wrapped with the given measuring
 * function, then all parts are joined in display order and stacked from top to bottom. The result
 * depends only on the arguments, so callers can cache it.
 */
import { type FieldGuideEntry, speciesDisplayName, stageLabelOf } from "../../core/field-guide/entries";
import { type Relative, relativesOf } from "../../core/field-guide/relatives";
import { toPixelFontText } from "../../render/text/text-fitting";
import { fillLines, type MeasureText } from "../../render/text/text-wrapping";
import { profileDescription, recordsIn, type SpeciesProfileEntry } from "./species-profiles";

/** Room for the name and the large sprite. */
const ROWS_TOP = 61;
const BOTTOM = 2;
/**
 * Each kind of row has one fixed height, and these numbers alone decide where the following rows
 * start.
 */
const HEIGHTS = { heading: 10, copy: 8, roster: 19, section: 9, relative: 19, spacer: 2 };
const CONTINUATION_INDENT = 4;

interface RowContent {
  kind: keyof typeof HEIGHTS;
  text: string;
  indent?: number;
  relative?: Relative;
}

/** `y` is measured from the top of the scrolled content. */
export interface ProfileRow extends RowContent {
  y: number;
  height: number;
}

/** Lays out a species' facts. Those of the species service take precedence over the roster's. */
export function profileRows(
  variant: FieldGuideEntry,
  { status, data }: SpeciesProfileEntry,
  width: number,
  measure: MeasureText,
): { rows: ProfileRow[]; height: number } {
  const row = (kind: RowContent["kind"], text = ""): RowContent => ({ kind, text: toPixelFontText(text) });
  const copy = (text: string, prefix = ""): RowContent[] => {
    // Text with a prefix has its later lines indented by 4. One width serves all lines, so the
    // first line also wraps as if indented, though it starts at 1.
    const indent = prefix ? CONTINUATION_INDENT : 1;
    const words = (prefix + text).split(/\s+/).map(toPixelFontText).filter(Boolean);
    const lines = fillLines(words, width - indent, measure);
    return lines.map((line, index) => ({ kind: "copy", text: line, indent: index > 0 ? indent : 1 }));
  };
  // A block without lines loses its heading too, unlike the relatives, which show "NONE" when
  // empty.
  const block = (heading: string, lines: RowContent[]) =>
    lines.length > 0 ? [row("heading", heading), ...lines] : [];
  const relatives = (title: string, list: Relative[]) => [
    row("section", title),
    ...list.map((relative) => ({ ...row("relative", speciesDisplayName(relative)), relative })),
    ...(list.length > 0 ? [] : copy("NONE")),
  ];

  // An empty or missing list from the service falls back to the roster's value. The debut has no
  // such fallback, and a fact without a value gets no line.
  const info = Object.entries({
    "LEVEL: ": joined(data.levels, "level", "/") || stageLabelOf(variant),
    "ATTRIBUTE: ": joined(data.attributes, "attribute", "/") || variant.attribute,
    "TYPE: ": joined(data.types, "type", "/") || variant.type,
    "DEBUT: ": data.releaseDate,
  }).flatMap(([prefix, value]) => (value ? copy(value, prefix) : []));
  const { priorEntries, nextEntries } = relativesOf(variant.roster, variant);
  const contents = [
    ...(status === "loading" ? copy("LOADING OMBRI-API") : []),
    ...block("Info", info),
    ...block("Fields", copy(joined(data.fields, "field", ", "))),
    row("heading", "Roster Evolutions"),
    row("roster", variant.rosterName),
    ...relatives("FROM", priorEntries),
    ...relatives("TO", nextEntries),
    row("spacer"),
    ...block("Profile", copy(profileDescription(data))),
    ...block("Moves", copy(joined(data.skills, "skill", ", "))),
  ];

  // `bottom` is the running lower edge. A first heading, 10 high, gets y 61 and the row after it y
  // 71.
  let bottom = ROWS_TOP;
  const rows = contents.map((content) => {
    const height = HEIGHTS[content.kind];
    bottom += height;
    return { ...content, y: bottom - height, height };
  });
  return { rows, height: bottom + BOTTOM };
}

/**
 * Malformed entries and empty values are skipped, and a missing list gives an empty string, which
 * lets callers fall back with `||`. Two levels "A" and "B" give "A/B".
 */
function joined<Entry extends object>(
  list: Entry[] | undefined,
  key: keyof Entry,
  separator: string,
): string {
  return recordsIn(list)
    .map((entry) => entry[key])
    .filter(Boolean)
    .join(separator);
}
