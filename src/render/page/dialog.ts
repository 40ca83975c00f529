import { createModal } from "./modal";

/** All strings are plain text, never markup. */
export interface DialogOptions {
  title?: string;
  message?: string;
  confirmLabel?: string;
  cancelLabel?: string;
  tone?: "default" | "warning" | "danger";
  /** Both answers change something for good, so neither is taken in haste or by dismissing the question. */
  isChoice?: boolean;
}

/** Shows one confirmation or notice at a time. */
export interface Confirmations {
  /** Resolves to false if the player declines, the dialog cannot be shown, or another dialog replaces it. */
  confirm(options: DialogOptions): Promise<boolean>;
  /** Shows a notice that can only be acknowledged. */
  alert(options: DialogOptions): Promise<boolean>;
}

export interface AppDialogDeps {
  host: HTMLElement;
  playSound(sound: "Decision"): void;
}

const MARKUP = `
  <p id="app-dialog-message"></p>
  <footer class="modal-actions">
    <button id="app-dialog-cancel" class="button" type="button">Cancel</button>
    <button id="app-dialog-confirm" class="button button-main" type="button">Confirm</button>
  </footer>`;

/** Creates the page's single dialog for confirmations and notices. */
export function createAppDialog({ host, playSound }: AppDialogDeps): Confirmations {
  let resolvePending: ((isConfirmed: boolean) => void) | null = null;
  const modal = createModal({
    host,
    id: "app-dialog",
    title: "Confirm",
    markup: MARKUP,
    onDismiss(by) {
      // A notice can only be acknowledged, and a choice only made.
      if (closeButton.hidden) return;
      if (by === "control") playSound("Decision");
      settle(false);
    },
    onClosed: () => resolvePending && settle(false),
  });
  const { element, title, closeButton } = modal;
  const message = modal.find("#app-dialog-message");
  const confirm = modal.find("#app-dialog-confirm");
  const cancel = modal.find("#app-dialog-cancel");
  element.setAttribute("role", "alertdialog");
  element.setAttribute("aria-describedby", message.id);

  function settle(isConfirmed: boolean): void {
    const settled = resolvePending;
    resolvePending = null;
    modal.close();
    settled?.(isConfirmed);
  }

  function ask(options: DialogOptions, isNotice: boolean): Promise<boolean> {
    settle(false);
    // A confirmation that cannot be shown counts as declined.
    if (!element.isConnected) return Promise.resolve(isNotice);
    const { isChoice = false } = options;
    title.textContent = options.title ?? (isNotice ? "Notice" : "Confirm");
    message.textContent = options.message ?? "";
    confirm.textContent = options.confirmLabel ?? (isNotice ? "OK" : "Confirm");
    confirm.dataset["tone"] = options.tone ?? "default";
    const isLoss = options.tone === "danger" && !isNotice;
    confirm.dataset["risk"] = isChoice ? "choice" : isLoss ? "loss" : "cost";
    cancel.dataset["risk"] = isChoice ? "choice" : "none";
    cancel.textContent = options.cancelLabel ?? "Cancel";
    cancel.hidden = isNotice;
    closeButton.hidden = isNotice || isChoice;
    modal.open();
    confirm.focus({ preventScroll: true });
    return new Promise((resolve) => {
      resolvePending = resolve;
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
