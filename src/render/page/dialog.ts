import { createModal } from "./modal";

/** What the page's dialog is given to say; plain text, never markup. */
export interface DialogOptions {
  title?: string;
  message?: string;
  confirmLabel?: string;
  cancelLabel?: string;
  tone?: "default" | "warning" | "danger";
}

/** Asks and tells the player; one at a time. */
export interface Confirmations {
  /** False when the player declined, could not be asked, or was asked something else instead. */
  confirm(options: DialogOptions): Promise<boolean>;
  /** A notice, which can only be acknowledged. */
  alert(options: DialogOptions): Promise<boolean>;
}

export interface AppDialogDeps {
  host: HTMLElement;
  playSound(sound: "Decision"): void;
}

const MARKUP = `
  <p id="app-dialog-message"></p>
  <footer class="modal-answers">
    <button id="app-dialog-cancel" class="button" type="button">Cancel</button>
    <button id="app-dialog-confirm" class="button button-main" type="button">Confirm</button>
  </footer>`;

/** The one dialog for every question and notice of the page. */
export function createAppDialog({ host, playSound }: AppDialogDeps): Confirmations {
  let answer: ((isConfirmed: boolean) => void) | null = null;
  const modal = createModal({
    host,
    id: "app-dialog",
    title: "Confirm",
    markup: MARKUP,
    onDismiss(by) {
      // A notice wants to be acknowledged.
      if (cancel.hidden) return;
      if (by === "control") playSound("Decision");
      settle(false);
    },
    onClosed: () => answer && settle(false),
  });
  const { element, title, cross } = modal;
  const message = modal.find("#app-dialog-message");
  const confirm = modal.find("#app-dialog-confirm");
  const cancel = modal.find("#app-dialog-cancel");
  element.setAttribute("role", "alertdialog");
  element.setAttribute("aria-describedby", message.id);

  function settle(isConfirmed: boolean): void {
    const settled = answer;
    answer = null;
    modal.close();
    settled?.(isConfirmed);
  }

  function ask(options: DialogOptions, isNotice: boolean): Promise<boolean> {
    settle(false);
    // Nobody has agreed to what was never asked.
    if (!element.isConnected) return Promise.resolve(isNotice);
    title.textContent = options.title ?? (isNotice ? "Notice" : "Confirm");
    message.textContent = options.message ?? "";
    confirm.textContent = options.confirmLabel ?? (isNotice ? "OK" : "Confirm");
    confirm.dataset["tone"] = options.tone ?? "default";
    cancel.textContent = options.cancelLabel ?? "Cancel";
    cancel.hidden = isNotice;
    cross.hidden = isNotice;
    modal.open();
    confirm.focus({ preventScroll: true });
    return new Promise((resolve) => {
      answer = resolve;
    });
  }

  for (const [button, isConfirmed] of [
    [confirm, true],
    [cancel, false],
  ] as const) {
    button.addEventListener("click", () => {
      playSound("Decision");
      settle(isConfirmed);
    });
  }

  return {
    confirm: (options) => ask(options, false),
    alert: (options) => ask(options, true),
  };
}
