import "./roster-picker.css";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { paintSpriteCanvases } from "../../render/page/sprite-canvas";
import { html, type Markup } from "../../shared/markup";
import { clamp } from "../../shared/numbers";
import {
  countRostersByFamily,
  DEFAULT_BANNER,
  daySceneUrl,
  figureList,
  filterRostersByFamily,
  readFamilyFilter,
  rosterImageUrl,
  rosterKind,
} from "./roster-views";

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
    markSelected(tab, family === readFamilyFilter(filter));
    tab.querySelector("b")?.replaceChildren(String(counts[family]));
  }
}

/** One species of each stage, then the remaining ones by stage. Stage 1 stands in for a missing egg. */
export function pickRosterLineup({ ombrixData }: RosterRecord, limit = LINEUP_LIMIT): SpeciesEntry[] {
  const candidates = ombrixData.filter(({ asset }) => asset).toSorted((a, b) => a.stage - b.stage);
  const first = (wanted: number) => candidates.find(({ stage }) => stage === wanted);
  const ordered = [first(0) ?? first(1), ...[2, 3, 4, 5, 6].map(first), ...candidates].filter(
    (species) => species !== undefined,
  );
  return ordered
    .filter(({ name }, index) => ordered.findIndex((other) => other.name === name) === index)
    .slice(0, limit);
}

export interface RosterDetailOptions {
  detailPanel: HTMLElement;
  roster: RosterRecord | undefined;
  /** Omit it to handle the button's `data-action` instead. */
  onHatch?(roster: RosterRecord): unknown;
}

export function renderRosterDetail({ detailPanel, roster, onHatch }: RosterDetailOptions): void {
  detailPanel.classList.add("roster-detail");
  detailPanel.hidden = !roster;
  detailPanel.innerHTML = roster ? String(detailMarkup(roster)) : "No roster selected";
  markRoster(detailPanel, roster);
  if (!roster) return;
  detailPanel.querySelector("[data-action=hatch-roster]")?.addEventListener("click", () => onHatch?.(roster));
  void paintSpriteCanvases(detailPanel, SPRITES);
}

export interface RosterListOptions {
  rosterList: HTMLElement;
  rosters: readonly RosterRecord[];
  filter?: string;
  onSelect(roster: RosterRecord): unknown;
  /** With a detail panel, a card previews its roster and the panel's button selects it. */
  detailPanel?: HTMLElement;
  selectedRosterId?: string;
  onPreview?(roster: RosterRecord): unknown;
}

/** Returns the cards. */
export function renderRosterList(options: RosterListOptions): HTMLElement[] {
  const { rosterList, detailPanel, selectedRosterId, onSelect, onPreview } = options;
  const rosters = filterRostersByFamily(options.rosters, options.filter);
  const selected = rosters.find(({ id }) => id === selectedRosterId) ?? rosters[0];
  if (detailPanel) renderRosterDetail({ detailPanel, roster: selected, onHatch: onSelect });
  const cards = rosters.map((roster) => {
    const card = document.createElement("button");
    Object.assign(card, { type: "button", className: "roster-card", innerHTML: String(cardMarkup(roster)) });
    markRoster(card, roster);
    markSelected(card, detailPanel !== undefined && roster === selected);
    card.addEventListener("click", () => (detailPanel ? onPreview : onSelect)?.(roster));
    return card;
  });
  rosterList.replaceChildren(...cards);
  void paintSpriteCanvases(rosterList, SPRITES);
  return cards;
}

function markSelected(element: HTMLElement, isSelected: boolean): void {
  element.classList.toggle("active", isSelected);
  element.setAttribute("aria-selected", String(isSelected));
}

function markRoster({ dataset }: HTMLElement, roster: RosterRecord | undefined): void {
  Object.assign(dataset, {
    rosterId: roster?.id ?? "",
    deviceType: roster?.deviceType || roster?.family || "vpet",
  });
}

function normalizeAssetCoverage({ assetCoverage }: RosterRecord) {
  if (typeof assetCoverage?.total !== "number") return null;
  const { total, mapped = 0, fallback = 0, missing = 0, hasFallbacks = false } = assetCoverage;
  const substitutes = fallback || missing;
  return {
    share: `${clamp(mapped, 0, total)}/${total}`,
    substitutes,
    hasFallbacks: hasFallbacks || substitutes > 0,
  };
}

function factsOf(roster: RosterRecord) {
  return {
    species: roster.ombrixData.filter(({ stage }) => stage > 0).length,
    areas: roster.questsData ?? [],
    backgrounds: roster.settings?.backgrounds ?? {},
    coverage: normalizeAssetCoverage(roster),
  };
}

function lineupMarkup(roster: RosterRecord, size: number): Markup {
  const frames = pickRosterLineup(roster).map(({ name, stage, asset }) => {
    const numeral = NUMERALS[stage] ?? String(stage);
    return html`
      <span title="${numeral}: ${name}" data-stage="${numeral}">
        <canvas class="roster-sample-sprite-canvas" width="${size}" height="${size}" role="img" aria-label="${numeral} ${name}"
          data-sprite-url="${rosterImageUrl(roster, asset)}" data-sprite-frame-index="${Math.min(stage, 1)}"></canvas>
        ${numeral}
      </span>`;
  });
  return html`<span class="roster-lineup">${frames}</span>`;
}

function headMarkup(roster: RosterRecord): Markup {
  return html`
    <small>${rosterKind(roster).toUpperCase()}</small>
    <strong>${roster.name || roster.id}</strong>
    <span>${roster.description || roster.id}</span>`;
}

function cardMarkup(roster: RosterRecord): Markup {
  const { species, areas, backgrounds, coverage } = factsOf(roster);
  const { day, dusk, night, training } = backgrounds;
  const chips = [
    species > 0 && `${species} species`,
    areas.length > 0 && `${areas.length} areas`,
    day && night && (dusk ? "day/dusk/night" : "day/night"),
    training && "training",
  ].flatMap((text) => (text ? [html`<b>${text}</b>`] : []));
  if (coverage?.hasFallbacks) chips.push(html`<b data-tone="warn">${coverage.share} sprites</b>`);
  const banner =
    roster.banner && roster.banner !== DEFAULT_BANNER
      ? rosterImageUrl(roster, roster.banner)
      : daySceneUrl(roster);
  return html`
    <img class="roster-banner" alt="${roster.name}" src="${banner}" loading="lazy">
    ${headMarkup(roster)}
    ${chips.length > 0 ? html`<span class="roster-chips">${chips}</span>` : null}
    ${lineupMarkup(roster, 38)}`;
}

function detailMarkup(roster: RosterRecord): Markup {
  const { species, areas, backgrounds, coverage } = factsOf(roster);
  const start = roster.startOmbrix || pickRosterLineup(roster)[0]?.name || "Egg";
  const figures: [string | number, string][] = [
    [start, "Start"],
    [species, "Species"],
    [areas.length, "Areas"],
  ];
  if (coverage) figures.push([coverage.share, "Sprites"]);
  const { dusk, night, training } = backgrounds;
  const scenes = Object.entries({ Dusk: dusk, Night: night, Training: training }).map(([label, path]) => [
    label,
    rosterImageUrl(roster, path),
  ]);
  const previews = [["Day", daySceneUrl(roster)], ...scenes].map(([label, url]) =>
    url ? html`<span><img alt="" src="${url}">${label}</span>` : null,
  );
  const note = coverage?.hasFallbacks
    ? html`<span><b>${coverage.share} mapped</b> ${coverage.substitutes} ${coverage.substitutes === 1 ? "sprite" : "sprites"} using fallback</span>`
    : null;
  const areaChips = areas.slice(0, SHOWN_AREAS).map(({ name }) => html`<b>${name || "Area"}</b>`);
  return html`
    <img class="roster-banner" alt="" src="${daySceneUrl(roster)}">
    ${headMarkup(roster)}
    ${figureList(figures, "Roster facts")}
    ${note}
    <span class="roster-lineup">${previews}</span>
    ${lineupMarkup(roster, 48)}
    ${areaChips.length > 0 ? html`<span class="roster-chips">${areaChips}</span>` : null}
    <button class="button button-main" type="button" data-action="hatch-roster" value="${roster.id}">Hatch</button>`;
}
