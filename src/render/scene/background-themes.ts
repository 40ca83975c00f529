import { imageForPhase } from "../../core/clock/lights";
import type { DayPhaseFiles } from "../../data/backgrounds";
import type { BackgroundUnlock } from "../../data/quests";
import type { RosterRecord } from "../../data/rosters";
import { backgroundKey } from "../../events/scenes/story-progress";
import { slug } from "../../shared/names";
import { fileStem, withoutLeadingSlashes } from "../../shared/urls";
import { locateAsset } from "../images/asset-paths";

/** A set of backgrounds that the player can use with any pet. */
export interface BackgroundTheme {
  /** "roster-default", "roster:<roster id>" or "quest:<slug>". */
  id: string;
  label: string;
  description: string;
  /** "mixed" if a quest unlocks the same images that a roster has. */
  sourceType: "roster" | "quest-path" | "mixed";
  unlockType: "roster-activation" | "quest-path-event";
  rosterId: string | null;
  /** Every roster that uses this set. */
  rosterIds: string[];
  questAdventureIds: string[];
  /** Paths relative to the assets folder; null uses the pet's roster. */
  backgrounds: DayPhaseFiles | null;
}

export interface ThemeSources {
  activeRosterId?: string | null;
  /** Rosters from which the player has raised a pet. */
  activatedRosterIds?: readonly string[];
  questBackgrounds?: readonly BackgroundUnlock[];
  /** Unlocked story keys, by roster. */
  questStoryUnlocks?: Readonly<Record<string, readonly string[]>>;
}

type ThemeRoster = Pick<Partial<RosterRecord>, "id" | "name" | "deviceName" | "assetsPath" | "settings">;

export const DEFAULT_BACKGROUND_THEME_ID = "roster-default";

const DEFAULT_LABEL = "ROSTER";
const DAY_PERIODS = ["day", "dusk", "night"] as const;
const DUSK_WORD = /(?<![a-z])(?:dusk|sunset|evening)(?![a-z])/;
const NIGHT_WORD = /(?<![a-z])night(?![a-z])/;
const PERIOD_ENDING = /[-_ ]?(?:day|dusk|night)$/i;
const GENERIC_NAME = /^(?:bg|map|background)(?=(?:[-_ ]?\d+)?$)/i;

/** Returns the default theme, then the themes of activated rosters, then quest unlocks. */
export function buildBackgroundThemeCatalog(
  rosters: readonly ThemeRoster[] = [],
  sources: ThemeSources = {},
): BackgroundTheme[] {
  const active = sources.activeRosterId?.trim() || null;
  const known = new Set([...(sources.activatedRosterIds ?? []), active]);
  const groups = rosterThemes(rosters);
  const ownGroup = groups.find(({ rosterIds }) => active !== null && rosterIds.includes(active));
  const ownTheme: BackgroundTheme = {
    ...(ownGroup ?? { ...EMPTY_THEME, rosterIds: active ? [active] : [] }),
    id: DEFAULT_BACKGROUND_THEME_ID,
    rosterId: active,
  };
  const others = groups.filter((group) => group !== ownGroup && group.rosterIds.some((id) => known.has(id)));
  const catalog = [ownTheme, ...others];

  for (const theme of questThemes(rosters, sources)) {
    const same = catalog.findIndex(
      ({ backgrounds }) => backgrounds && setKey(backgrounds) === setKey(theme.backgrounds),
    );
    const existing = catalog[same];
    if (existing) catalog[same] = mergeThemes(existing, theme);
    else catalog.push(theme);
  }
  return catalog;
}

const EMPTY_THEME: BackgroundTheme = {
  id: DEFAULT_BACKGROUND_THEME_ID,
  label: DEFAULT_LABEL,
  description: "",
  sourceType: "roster",
  unlockType: "roster-activation",
  rosterId: null,
  rosterIds: [],
  questAdventureIds: [],
  backgrounds: null,
};

/** Rosters with identical backgrounds share one theme. */
function rosterThemes(rosters: readonly ThemeRoster[]): BackgroundTheme[] {
  const themes = new Map<string, BackgroundTheme>();
  for (const roster of rosters) {
    const backgrounds = resolveSet(roster, roster.settings?.backgrounds);
    if (!roster.id || !backgrounds) continue;
    const label = (roster.name || roster.deviceName || roster.id).trim().toUpperCase();
    const key = setKey(backgrounds);
    const theme = themes.get(key);
    if (theme) {
      theme.rosterIds.push(roster.id);
      theme.description = joinDescriptions(theme.description, label);
    } else {
      const { id } = roster;
      const names = { id: `roster:${id}`, label, description: label, rosterId: id, rosterIds: [id] };
      themes.set(key, { ...EMPTY_THEME, ...names, backgrounds });
    }
  }
  return [...themes.values()];
}

function questThemes(rosters: readonly ThemeRoster[], sources: ThemeSources): BackgroundTheme[] {
  const opened = new Set(Object.values(sources.questStoryUnlocks ?? {}).flat());
  const themes = new Map<string, BackgroundTheme>();
  for (const unlock of sources.questBackgrounds ?? []) {
    if (!opened.has(backgroundKey(unlock.id))) continue;
    const owner = unlock.sourceRosterId || sources.activeRosterId;
    const roster = rosters.find(({ id }) => id === owner);
    const backgrounds = resolveSet(roster, unlock.backgrounds) ?? fallbackSet(roster, unlock);
    if (!backgrounds) continue;

    const id = `quest:${slug(unlock.id) || "background"}`;
    const firstPath = imageForPhase(backgrounds, "day") ?? "";
    const known = themes.get(id);
    const label =
      known?.label ??
      (unlock.label?.trim() || backgroundLabelFromPath(firstPath, unlock.adventureId)).toUpperCase();
    const description = unlock.description || unlock.areaName || unlock.label || unlock.adventureId || label;
    const theme: BackgroundTheme = {
      ...EMPTY_THEME,
      id,
      label,
      description: description.toUpperCase(),
      sourceType: "quest-path",
      unlockType: "quest-path-event",
      questAdventureIds: unlock.adventureId ? [unlock.adventureId] : [],
      backgrounds: { ...backgrounds, ...known?.backgrounds },
    };
    themes.set(id, known ? { ...mergeThemes(known, theme), backgrounds: theme.backgrounds } : theme);
  }
  return [...themes.values()];
}

function mergeThemes(theme: BackgroundTheme, other: BackgroundTheme): BackgroundTheme {
  return {
    ...theme,
    description: joinDescriptions(theme.description, other.description),
    sourceType: theme.sourceType === other.sourceType ? theme.sourceType : "mixed",
    questAdventureIds: [...new Set([...theme.questAdventureIds, ...other.questAdventureIds])],
  };
}

function joinDescriptions(...descriptions: string[]): string {
  const parts = descriptions.flatMap((description) => description.split(" / "));
  return [...new Set(parts.map((part) => part.trim()).filter(Boolean))].join(" / ");
}

/** Assigns a single image to a time of day, inferred from the area or file name if not given. */
function fallbackSet(roster: ThemeRoster | undefined, unlock: BackgroundUnlock): DayPhaseFiles | null {
  const path = resolveBackgroundPath(roster, unlock.fallbackBackground);
  if (!path) return null;
  const words = `${unlock.areaName} ${path}`.toLowerCase();
  const given = DAY_PERIODS.find((period) => period === unlock.period);
  const period = given ?? (DUSK_WORD.test(words) ? "dusk" : NIGHT_WORD.test(words) ? "night" : "day");
  return { [period]: path };
}

function resolveSet(roster: ThemeRoster | undefined, set: DayPhaseFiles | undefined): DayPhaseFiles | null {
  const paths = DAY_PERIODS.flatMap((period) => {
    const path = resolveBackgroundPath(roster, set?.[period]);
    return path ? [[period, path] as const] : [];
  });
  return paths.length > 0 ? Object.fromEntries(paths) : null;
}

/** Returns a path relative to the assets folder. A bare file name is looked up in the roster's folder. */
function resolveBackgroundPath(roster: ThemeRoster | undefined, path: string | undefined): string {
  const file = withoutLeadingSlashes((path ?? "").trim());
  return file && locateAsset(`assets/${file}`, roster ?? null).replace(/^assets\//, "");
}

function setKey(set: DayPhaseFiles | null): string {
  return DAY_PERIODS.map((period) => set?.[period] ?? "").join("|");
}

/** "darkForest_day.png" gives "DARK FOREST". For a generic file name such as "bg_2.png", `name` is used. */
export function backgroundLabelFromPath(path: string, name: string): string {
  const file = fileStem(path).replace(PERIOD_ENDING, "");
  const generic = GENERIC_NAME.exec(file)?.[0];
  const words = file
    .replace(/[-_]+/g, " ")
    .replace(/([a-z])([A-Z])/g, "$1 $2")
    .trim();
  return (generic === undefined ? words || name || "QUEST PATH" : name || generic).toUpperCase();
}

/** Falls back to the default theme. */
export function findBackgroundTheme(catalog: readonly BackgroundTheme[], id: string): BackgroundTheme {
  return catalog.find((theme) => theme.id === id) ?? catalog[0] ?? EMPTY_THEME;
}

/** The images of a theme by time of day. A theme without any uses the roster's. */
export function backgroundThemeVariants({ backgrounds }: BackgroundTheme, roster: ThemeRoster | null) {
  const set = backgrounds ?? (roster && resolveSet(roster, roster.settings?.backgrounds));
  return DAY_PERIODS.flatMap((period) => (set?.[period] ? { period, path: set[period] } : []));
}

/** Tracks the selected theme. The requested id is kept even while the catalogue lacks it. */
export class BackgroundThemeChoice {
  catalog: readonly BackgroundTheme[] = buildBackgroundThemeCatalog();
  /** The value to save in the settings. */
  requestedId = DEFAULT_BACKGROUND_THEME_ID;
  #selected = findBackgroundTheme(this.catalog, this.requestedId);

  get selected(): BackgroundTheme {
    return this.#selected;
  }

  setCatalog(catalog: readonly BackgroundTheme[]): void {
    this.catalog = catalog;
    this.#selected = findBackgroundTheme(catalog, this.requestedId);
  }

  /** Returns whether the selection changed. */
  select(id: string): boolean {
    const previous = this.#selected.id;
    this.requestedId = id.trim() || DEFAULT_BACKGROUND_THEME_ID;
    this.#selected = findBackgroundTheme(this.catalog, this.requestedId);
    return this.#selected.id !== previous;
  }
}
