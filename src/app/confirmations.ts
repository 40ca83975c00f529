/** What the page's dialog is given to say. */
export interface DialogOptions {
  title?: string;
  message?: string;
  confirmLabel?: string;
  cancelLabel?: string;
  tone?: "default" | "warning" | "danger";
}

/** Asks and tells the player; one at a time. */
export interface Confirmations {
  /** False when the player declined, or could not be asked. */
  confirm(options: DialogOptions): Promise<boolean>;
  alert(options: DialogOptions): Promise<boolean>;
}
