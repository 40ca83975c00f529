/*
 * Defines the settings rows and the categories they belong to, and turns the rows that the caller
 * supplies into list items. The tables hold fixed text and grouping, while a supplied row gives
 * its current value and may say whether it is available. The list has two levels: null gives the
 * categories, and a category key gives its rows.
 */
import type { Risk } from "../../render/touch/unread";
import type { SettingsRow } from "./settings-row";

export interface RowInfo {
  label: string;
  /** The left half lowers the value and the right half raises it. */
  isStepper?: true;
  /** Asked before a destructive row is run. */
  question?: string;
  /** What a YES does. */
  risk?: Risk;
}

/**
 * The satisfies check keeps the literal keys, so RowKey lists exactly these rows, and a misspelt
 * key in a category fails to compile.
 */
const ROWS = {
  mute: { label: "MUTE" },
  volume: { label: "VOLUME", isStepper: true },
  frame: { label: "FRAME" },
  backdrop: { label: "BACKDROP" },
  background: { label: "BACKGROUND" },
  pip: { label: "PIP" },
  "clock-source": { label: "CLOCK" },
  "clock-hour": { label: "HOUR", isStepper: true },
  "clock-minute": { label: "MINUTE", isStepper: true },
  "sleep-mode": { label: "SLEEP MODE" },
  push: { label: "PUSH" },
  "evolution-mode": { label: "EVOLUTION MODE" },
  reset: { label: "RESET EGG", question: "RESTART V-PET?", risk: "loss" },
  tutorial: { label: "TUTORIAL" },
  offline: { label: "OFFLINE PLAY" },
  widget: { label: "ADD WIDGET" },
  logout: { label: "LOGOUT", question: "LOG OUT?", risk: "cost" },
  version: { label: "VERSION" },
  more: { label: "MORE" },
} as const satisfies Record<string, RowInfo>;

export type RowKey = keyof typeof ROWS;
export type SettingsRows = Partial<Record<RowKey, SettingsRow>>;

const SETTINGS_CATEGORIES = {
  audio: { label: "AUDIO", rows: ["mute", "volume"] },
  display: { label: "DISPLAY", rows: ["frame", "backdrop", "background", "pip"] },
  time: { label: "TIME & SLEEP", rows: ["clock-source", "clock-hour", "clock-minute", "sleep-mode"] },
  notifications: { label: "NOTIFICATIONS", rows: ["push"] },
  ombrix: { label: "OMBRIX", rows: ["evolution-mode", "reset"] },
  help: { label: "HELP", rows: ["tutorial"] },
  mobile: { label: "MOBILE", rows: ["offline", "widget"] },
  account: { label: "ACCOUNT", rows: ["logout"] },
  about: { label: "ABOUT", rows: ["version"] },
} as const satisfies Record<string, { label: string; rows: readonly RowKey[] }>;

export type CategoryKey = keyof typeof SETTINGS_CATEGORIES;

/**
 * Object.keys returns these names in the order written above, so the table's order is the order of
 * the list.
 */
const CATEGORY_KEYS = Object.keys(SETTINGS_CATEGORIES) as CategoryKey[];

/** One line of the list. */
export type SettingsItem = RowInfo & { value: string } & (
    | { type: "settings-category"; key: CategoryKey }
    | { type: "row"; key: RowKey }
  );

export const rowInfo = (key: RowKey): RowInfo => ROWS[key];

export const categoryLabel = (key: CategoryKey): string => SETTINGS_CATEGORIES[key].label;

export function isRowAvailable(row: SettingsRow | undefined): row is SettingsRow {
  // A missing row is unavailable, while a row without isAvailable counts as available.
  return row !== undefined && (row.isAvailable?.() ?? true);
}

/** The rows of a category or, for null, the categories. Unavailable rows and empty categories are left out. */
export function settingsListItems(rows: SettingsRows, category: CategoryKey | null): SettingsItem[] {
  const itemsOf = (keys: readonly RowKey[]) =>
    keys.flatMap((key): SettingsItem[] => {
      const row = rows[key];
      // Returning an empty array drops the row, so value() is called for available rows alone.
      return isRowAvailable(row) ? [{ type: "row", key, ...ROWS[key], value: row.value() }] : [];
    });
  if (category) return itemsOf(SETTINGS_CATEGORIES[category].rows);

  // One available row is enough to keep a category: MOBILE disappears only if both offline and
  // widget are unavailable.
  const categories = CATEGORY_KEYS.filter((key) =>
    SETTINGS_CATEGORIES[key].rows.some((row) => isRowAvailable(rows[row])),
  ).map((key): SettingsItem => ({ type: "settings-category", key, label: categoryLabel(key), value: "" }));
  // MORE belongs to no category, so it is added here, at the end of the top level and under the
  // same availability rule.
  return [...categories, ...itemsOf(["more"])];
}
