import type { RosterRecord } from "../../data/rosters";
import { type FrameConfig, rosterFrameConfig } from "../../render/device-frame";
import { withoutLeadingSlashes } from "../../shared/addresses";

/** A colour, the one beside it, and how strongly the first shines around things and tints them. */
type Accent = readonly [accent: string, accent2: string, glow: number, surface: number];

const CONTRAST = "#07110d";

const FAMILIES = {
  bazok: ["#f1c96b", "#f68f72", 0.26, 0.12],
  quac: ["#7ce0bd", "#7ca0ff", 0.24, 0.11],
  neutral: ["#7ce0bd", "#f1c96b", 0.24, 0.11],
} as const satisfies Record<string, Accent>;

type Family = keyof typeof FAMILIES;

const ROSTERS: Readonly<Record<string, Accent>> = {
  "bazok-v1": ["#f1c96b", "#f68f72", 0.28, 0.12],
  "bazok-v2": ["#7ca0ff", "#f1c96b", 0.26, 0.12],
  "bazok-v3": ["#a9a1ff", "#7ce0bd", 0.26, 0.12],
  "bazok-v4": ["#86df72", "#f1c96b", 0.24, 0.11],
  "bazok-v5": ["#f68f72", "#a9a1ff", 0.26, 0.12],
  "quac-bvn": ["#7ce0bd", "#86df72", 0.24, 0.11],
  "quac-kdt": ["#62c7ff", "#7ce0bd", 0.25, 0.11],
  "quac-gln": ["#c88cff", "#f68f72", 0.25, 0.11],
  "quac-fwn": ["#f1c96b", "#86df72", 0.26, 0.12],
  "quac-vnt": ["#9fd0e0", "#f1c96b", 0.24, 0.11],
  "quac-zlm": ["#7ca0ff", "#f68f72", 0.24, 0.11],
  "quac-qmr": ["#7ce0bd", "#62c7ff", 0.24, 0.11],
  "quac-wrd": ["#f68f72", "#f1c96b", 0.26, 0.12],
};

type ThemeRoster = Pick<RosterRecord, "id" | "deviceType" | "family">;

/** Values for the page's root element: style variables, and data attributes that its styles ask for. */
export interface PageLook {
  variables: Readonly<Record<string, string>>;
  dataset: Readonly<Record<string, string>>;
}

function familyOf({ deviceType, family, id }: ThemeRoster): Family {
  const name = (deviceType || family || id).toLowerCase();
  if (/^qua[cz]|quavel/.test(name)) return "quac";
  return /^bazok|ombrix/.test(name) ? "bazok" : "neutral";
}

/** The colours of the creature's roster. */
export function rosterTheme(roster: ThemeRoster | null): PageLook {
  const family = roster ? familyOf(roster) : "neutral";
  const [accent, accent2, glow, surface] = ROSTERS[roster?.id ?? ""] ?? FAMILIES[family];
  const shine = (opacity: number) => `color-mix(in srgb, ${accent} ${opacity * 100}%, transparent)`;
  return {
    variables: {
      "--active-roster-accent": accent,
      "--active-roster-accent-2": accent2,
      "--active-roster-contrast": CONTRAST,
      "--active-roster-glow": shine(glow),
      "--active-roster-surface": shine(surface),
      "--accent-color": accent,
    },
    dataset: { activeRosterId: roster?.id ?? "", activeRosterFamily: family },
  };
}

type Backdrop = Pick<FrameConfig, "background" | "backgroundFit" | "backgroundMotion">;

/** The picture behind the device: one that fills the page, or tiles that follow the look at the device. */
export function backdropLook(backdrop: Backdrop = rosterFrameConfig()): PageLook {
  const { background, backgroundFit, backgroundMotion } = backdrop;
  const isCover = backgroundFit === "cover";
  const tile = "var(--ombricase-camera-bg-size, var(--frame-brick-size))";
  const panned = (axis: "x" | "y") => `calc(50% + var(--ombricase-camera-bg-pan-${axis}, 0px))`;
  return {
    variables: {
      "--body-bg-image": `url("${themeUrl(background)}")`,
      "--body-bg-size": isCover ? "cover" : `${tile} ${tile}`,
      "--body-bg-repeat": isCover ? "no-repeat" : "repeat",
      "--body-bg-position-x": isCover ? "50%" : panned("x"),
      "--body-bg-position-y": isCover ? "50%" : panned("y"),
    },
    dataset: { frameBackgroundFit: backgroundFit, frameBackgroundMotion: backgroundMotion },
  };
}

function themeUrl(path: string): string {
  return `/${withoutLeadingSlashes(path).split("/").map(encodeURIComponent).join("/")}`;
}

export function applyLook({ style, dataset }: HTMLElement, look: PageLook): void {
  for (const [name, value] of Object.entries(look.variables)) style.setProperty(name, value);
  Object.assign(dataset, look.dataset);
}
