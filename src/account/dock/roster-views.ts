/*
 * Answers the questions the dock and the picker both ask of a roster: which family it belongs to,
 * where its images are and how its figures are listed. Filtering and counting share one family
 * test, so a tab's number matches the rosters its filter returns. Image addresses pass through one
 * function, which gives the default banner its special path.
 */
import "./figures.css";
import { rosterIconPath } from "../../core/catalogue/device-groups";
import { rosterAssetUrl } from "../../core/catalogue/roster-assets";
import type { RosterRecord } from "../../data/rosters";
import { html, type Markup } from "../../shared/markup";

const DEFAULT_BANNER = "DefaultBanner.png";

export type RosterFamily = "all" | "bazok" | "quac";

/** "all" stands for a roster of neither family. */
export function rosterFamily({ deviceType, family, id }: RosterRecord): RosterFamily {
  // The first filled field decides alone: a roster with a deviceType is not judged by its family
  // or id.
  const kind = (deviceType || family || id).toLowerCase();
  // Tested first, so a text that fits both families counts as quac.
  if (kind.startsWith("quac") || kind.includes("quavel")) return "quac";
  return kind.startsWith("bazok") || kind.includes("ombrix") ? "bazok" : "all";
}

/** An unknown filter counts as "all". */
export function readFamilyFilter(filter: string | undefined): RosterFamily {
  return filter === "bazok" || filter === "quac" ? filter : "all";
}

export function filterRostersByFamily(rosters: readonly RosterRecord[], filter = "all"): RosterRecord[] {
  const family = readFamilyFilter(filter);
  // "all" lets every roster through, not just those for which rosterFamily returns "all".
  return rosters.filter((roster) => family === "all" || rosterFamily(roster) === family);
}

export function countRostersByFamily(rosters: readonly RosterRecord[]): Record<RosterFamily, number> {
  const count = (family: RosterFamily) => filterRostersByFamily(rosters, family).length;
  // The families need not add up to the total: four rosters with one bazok and two quac leave one
  // that only "all" counts.
  return { all: rosters.length, bazok: count("bazok"), quac: count("quac") };
}

export function rosterKind({ deviceType, family }: RosterRecord): string {
  // Unlike rosterFamily, this does not fall back to the id, and it keeps the original case for
  // display.
  return deviceType || family || "v-pet";
}

export function rosterImageUrl(roster: RosterRecord, path: string | undefined): string {
  // The default banner is given as a bare file name, so it needs the folder in front; other paths
  // are passed on unchanged.
  return rosterAssetUrl(roster, path === DEFAULT_BANNER ? `assets/${path}` : path);
}

export function daySceneUrl(roster: RosterRecord): string {
  // An empty day background or banner is skipped just like an absent one, so there is always a
  // path to use.
  return rosterImageUrl(roster, roster.settings?.backgrounds?.day || roster.banner || DEFAULT_BANNER);
}

export function deviceIcon(roster: RosterRecord | undefined): Markup | null {
  // Undefined for an unknown roster, in which case no icon is shown.
  const path = roster && rosterIconPath(roster);
  return roster && path
    ? html`<img class="device-icon" alt="" src="${rosterImageUrl(roster, `assets/${path}`)}">`
    : null;
}

/** A list of figures, each a value over its label. */
export function figureList(
  figures: readonly (readonly [value: string | number, label: string])[],
  name: string,
): Markup {
  const items = figures.map(([value, label]) => html`<li><b>${value}</b> <span>${label}</span></li>`);
  return html`<ul class="figures" aria-label="${name}">${items}</ul>`;
}
