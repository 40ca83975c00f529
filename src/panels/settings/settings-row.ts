/** The behaviour of one row of the settings panel. The panel owns its label and its place. */
export interface SettingsRow {
  /** The text on the right of the row. */
  value(): string;
  /** Runs when the row is chosen. The panel shows the message of a rejection. */
  choose?(direction: 1 | -1): unknown;
  /** The row is hidden while this returns false. */
  isAvailable?(): boolean;
  /** These two are for the settings dialog only. */
  isDisabled?(): boolean;
  help?(): string;
}
