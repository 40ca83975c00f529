/*
 * Turns a roster or a frame config into CSS variables and data attributes, and writes such a set
 * to an element. The two builders only compute a PageStyle; applyBackdropStyle is the step that
 * touches the DOM. They use different names, so applying the result of one leaves the other's
 * values alone.
 */
import type { RosterRecord } from "../../data/rosters";
import type { FrameConfig } from "../../render/device-frame";

/** The primary and secondary colours, then the opacity of the primary one in glows and on surfaces. */
type Accent = readonly [accent: string, accent2: string, glow: number, surface: number];

const CONTRAST = "#07110d";

const FAMILIES = {
  bazok: ["#f1c96b", "#f68f72", 0.26, 0.12],
  quac: ["#7ce0bd", "#7ca0ff", 0.24, 0.11],
  neutral: ["#7ce0bd", "#f1c96b", 0.24, 0.11],
} as const satisfies Record<string, Accent>;

type Family = keyof typeof FAMILIES;

/**
 * Keyed by exact roster id. An entry here wins over the colours of the roster's family.
 */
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
  "quac-zlm": ["#7ca0ff", "#f68f72", 0.26, 0.12],
  "quac-qmr": ["#7ce0bd", "#62c7ff", 0.24, 0.11],
  "quac-wrd": ["#f68f72", "#f1c96b", 0.26, 0.12],
};

type ThemeRoster = Pick<RosterRecord, "id" | "deviceType" | "family">;

/** CSS variables and data attributes for the page's root element. */
export interface PageStyle {
  variables: Readonly<Record<string, string>>;
  dataset: Readonly<Record<string, string>>;
}

/**
 * Uses the first of device type, family and id that is not empty, in lower case, so "QuaC" gives
 * quac.
 */
function familyOf({ deviceType, family, id }: ThemeRoster): Family {
  const name = (deviceType || family || id).toLowerCase();
  // The anchor binds only the first alternative: "quac" or "quaz" must start the name, but
  // "quavel" may stand anywhere in it. The same holds below, where "Old Ombrix" gives bazok but
  // "Old Bazok" gives neutral.
  if (/^qua[cz]|quavel/.test(name)) return "quac";
  return /^bazok|ombrix/.test(name) ? "bazok" : "neutral";
}

export function rosterAccentTheme(roster: ThemeRoster | null): PageStyle {
  // Needed even when the id has its own colours, because the family also goes into the dataset.
  const family = roster ? familyOf(roster) : "neutral";
  const [accent, accent2, glow, surface] = ROSTERS[roster?.id ?? ""] ?? FAMILIES[family];
  // An opacity of 0.12 gives 12% of the accent mixed into transparent.
  const withOpacity = (opacity: number) => `color-mix(in srgb, ${accent} ${opacity * 100}%, transparent)`;
  return {
    variables: {
      "--active-roster-accent": accent,
      "--active-roster-accent-2": accent2,
      "--active-roster-contrast": CONTRAST,
      "--active-roster-glow": withOpacity(glow),
      "--active-roster-surface": withOpacity(surface),
      "--accent-color": accent,
    },
    dataset: { activeRosterId: roster?.id ?? "", activeRosterFamily: family },
  };
}

type Backdrop = Pick<FrameConfig, "backgroundFit" | "backgroundMotion">;

/** The backdrop is either one image that covers the page, or tiles that follow the camera. */
export function currentBackdropStyle(
  { backgroundFit, backgroundMotion }: Backdrop,
  imageUrl: string,
): PageStyle {
  const isCover = backgroundFit === "cover";
  // The camera's tile size wins once it is set; until then the brick size from applyFrameSizing
  // applies.
  const tile = "var(--ombricase-camera-bg-size, var(--frame-brick-size))";
  // The browser resolves the pan variable, so the tiles can move without a new call here. With no
  // pan set they stay centred.
  const panned = (axis: "x" | "y") => `calc(50% + var(--ombricase-camera-bg-pan-${axis}, 0px))`;
  return {
    variables: {
      "--body-bg-image": `url("${imageUrl}")`,
      "--body-bg-size": isCover ? "cover" : `${tile} ${tile}`,
      "--body-bg-repeat": isCover ? "no-repeat" : "repeat",
      "--body-bg-position-x": isCover ? "50%" : panned("x"),
      "--body-bg-position-y": isCover ? "50%" : panned("y"),
    },
    dataset: { frameBackgroundFit: backgroundFit, frameBackgroundMotion: backgroundMotion },
  };
}

/**
 * Removes nothing, so a builder must return the same names every time for a new style to replace
 * the old one fully. Both do.
 */
export function applyBackdropStyle({ style, dataset }: HTMLElement, pageStyle: PageStyle): void {
  for (const [name, value] of Object.entries(pageStyle.variables)) style.setProperty(name, value);
  Object.assign(dataset, pageStyle.dataset);
}
