/*
 * Renders the parts of a roster picker: the counts and selection of its filter tabs, and a panel
 * with one roster's facts, scenes and sample species. The panel's markup is assembled from the
 * roster's optional data, with fallbacks or omissions where data is absent, and its canvases are
 * painted once they are in the page. No selection is stored here; the caller passes the filter or
 * roster again for each update.
 */
import "./roster-picker.css";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { paintSpriteCanvases } from "../../render/page/sprite-canvas";
import { html, type Markup } from "../../shared/markup";
import { clamp } from "../../shared/numbers";
import {
  countRostersByFamily,
  daySceneUrl,
  figureList,
  readFamilyFilter,
  rosterImageUrl,
  rosterKind,
} from "./roster-views";

/**
 * Indexed by stage, so the egg is stage 0. A stage beyond the list is shown as its plain number.
 */
const NUMERALS = ["EGG", "I", "II", "III", "IV", "V", "VI"];
const LINEUP_LIMIT = 6;
const SHOWN_AREAS = 4;
const SPRITES = { selector: "canvas.roster-sample-sprite-canvas[data-sprite-url]" };

export function syncRosterFilterTabs(
  tabs: ParentNode,
  rosters: readonly RosterRecord[],
  filter = "all",
): void {
  const counts = countRostersByFamily(rosters);
  for (const tab of tabs.querySelectorAll<HTMLElement>("[data-roster-filter]")) {
    const family = readFamilyFilter(tab.dataset["rosterFilter"]);
    // Both sides are normalised, so an unknown filter selects the "all" tab.
    const isSelected = family === readFamilyFilter(filter);
    tab.classList.toggle("active", isSelected);
    tab.setAttribute("aria-selected", String(isSelected));
    tab.querySelector("b")?.replaceChildren(String(counts[family]));
  }
}

/** One species of each stage, then the remaining ones by stage. Stage 1 stands in for a missing egg. */
export function pickRosterLineup({ ombrixData }: RosterRecord, limit = LINEUP_LIMIT): SpeciesEntry[] {
  // Species without an asset cannot be drawn and are left out. The sort is stable and works on a
  // copy, so species of one stage keep their order and the roster is not changed.
  const candidates = ombrixData.filter(({ asset }) => asset).toSorted((a, b) => a.stage - b.stage);
  const first = (wanted: number) => candidates.find(({ stage }) => stage === wanted);
  // Stages 0, 1, 1, 2 and 5 put the first of 0, 2 and 5 in front. The full candidate list follows,
  // so those three appear twice until the next step.
  const ordered = [first(0) ?? first(1), ...[2, 3, 4, 5, 6].map(first), ...candidates].filter(
    (species) => species !== undefined,
  );
  // Keeps the first entry of each name, which removes the repeats and also merges different
  // species of the same name. The limit comes last, so repeats take no places.
  return ordered
    .filter(({ name }, index) => ordered.findIndex((other) => other.name === name) === index)
    .slice(0, limit);
}

/** The caller handles the panel's "hatch-roster" action. */
export function renderRosterDetail(detailPanel: HTMLElement, roster: RosterRecord | undefined): void {
  detailPanel.classList.add("roster-detail");
  detailPanel.hidden = !roster;
  detailPanel.innerHTML = roster ? String(detailMarkup(roster)) : "No roster selected";
  // Without a roster these are reset, so the panel does not keep the id of the one shown before.
  Object.assign(detailPanel.dataset, {
    rosterId: roster?.id ?? "",
    deviceType: roster?.deviceType || roster?.family || "vpet",
  });
  // Has to follow the new markup, since it looks for the canvases inside the panel.
  void paintSpriteCanvases(detailPanel, SPRITES);
}

function normalizeAssetCoverage({ assetCoverage }: RosterRecord) {
  // Without a numeric total there is nothing to measure against, and the panel leaves out the
  // sprite figure and the note.
  if (typeof assetCoverage?.total !== "number") return null;
  const { total, mapped = 0, fallback = 0, missing = 0, hasFallbacks = false } = assetCoverage;
  // The missing count is used only when the fallback count is 0; the two are not added. A fallback
  // of 0 with 2 missing gives 2.
  const substitutes = fallback || missing;
  // The share stays within the total: 12 mapped of 10 reads "10/10". A positive number of
  // substitutes turns the note on even if the roster's own flag is false.
  return {
    share: `${clamp(mapped, 0, total)}/${total}`,
    substitutes,
    hasFallbacks: hasFallbacks || substitutes > 0,
  };
}

function lineupMarkup(roster: RosterRecord): Markup {
  const frames = pickRosterLineup(roster).map(({ name, stage, asset }) => {
    const numeral = NUMERALS[stage] ?? String(stage);
    // The frame index is 0 for an egg and 1 for all later stages.
    return html`
      <span title="${numeral}: ${name}" data-stage="${numeral}">
        <canvas class="roster-sample-sprite-canvas" width="48" height="48" role="img" aria-label="${numeral} ${name}"
          data-sprite-url="${rosterImageUrl(roster, asset)}" data-sprite-frame-index="${Math.min(stage, 1)}"></canvas>
        ${numeral}
      </span>`;
  });
  return html`<span class="roster-lineup">${frames}</span>`;
}

function detailMarkup(roster: RosterRecord): Markup {
  // Eggs are not counted, but species without an asset are, so this can exceed what the lineup is
  // able to show.
  const species = roster.ombrixData.filter(({ stage }) => stage > 0).length;
  const areas = roster.questsData ?? [];
  const coverage = normalizeAssetCoverage(roster);
  // A roster that names no starter shows the first of its lineup, normally the egg.
  const start = roster.startOmbrix || pickRosterLineup(roster)[0]?.name || "Egg";
  const figures: [string | number, string][] = [
    [start, "Start"],
    [species, "Species"],
    [areas.length, "Areas"],
  ];
  if (coverage) figures.push([coverage.share, "Sprites"]);
  const { dusk, night, training } = roster.settings?.backgrounds ?? {};
  const scenes = Object.entries({ Dusk: dusk, Night: night, Training: training }).map(([label, path]) => [
    label,
    rosterImageUrl(roster, path),
  ]);
  // A scene without an address is dropped, while the day scene has its own fallbacks.
  const previews = [["Day", daySceneUrl(roster)], ...scenes].map(([label, url]) =>
    url ? html`<span><img alt="" src="${url}">${label}</span>` : null,
  );
  const note = coverage?.hasFallbacks
    ? html`<span><b>${coverage.share} mapped</b> ${coverage.substitutes} ${coverage.substitutes === 1 ? "sprite" : "sprites"} using fallback</span>`
    : null;
  // Only the first four areas get a chip; the Areas figure above still counts them all.
  const areaChips = areas.slice(0, SHOWN_AREAS).map(({ name }) => html`<b>${name || "Area"}</b>`);
  return html`
    <img class="roster-banner" alt="" src="${daySceneUrl(roster)}">
    <small>${rosterKind(roster).toUpperCase()}</small>
    <strong>${roster.name || roster.id}</strong>
    <span>${roster.description || roster.id}</span>
    ${figureList(figures, "Roster facts")}
    ${note}
    <span class="roster-lineup">${previews}</span>
    ${lineupMarkup(roster)}
    ${areaChips.length > 0 ? html`<span class="roster-chips">${areaChips}</span>` : null}
    <button class="button button-main" type="button" data-action="hatch-roster" value="${roster.id}">Hatch</button>`;
}
