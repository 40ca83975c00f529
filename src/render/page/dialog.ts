import "./dialog.css";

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
  <header class="dialog-head">
    <h2 id="app-dialog-title">Confirm</h2>
    <button id="app-dialog-close-x" class="dialog-close" type="button" aria-label="Close">×</button>
  </header>
  <p id="app-dialog-message"></p>
  <footer class="dialog-answers">
    <button id="app-dialog-cancel" class="button" type="button">Cancel</button>
    <button id="app-dialog-confirm" class="button button-main" type="button">Confirm</button>
  </footer>`;

/** The one dialog for every question and notice of the page. */
export function createAppDialog({ host, playSound }: AppDialogDeps): Confirmations {
  const dialog = host.ownerDocument.createElement("dialog");
  dialog.id = "app-dialog-modal";
  dialog.className = "dialog modern-modal";
  dialog.setAttribute("role", "alertdialog");
  dialog.setAttribute("aria-labelledby", "app-dialog-title");
  dialog.setAttribute("aria-describedby", "app-dialog-message");
  dialog.innerHTML = MARKUP;
  host.append(dialog);
  const find = (name: string) => dialog.querySelector<HTMLElement>(`#app-dialog-${name}`)!;
  const [title, message, confirm, cancel, cross] = [
    find("title"),
    find("message"),
    find("confirm"),
    find("cancel"),
    find("close-x"),
  ];
  let answer: ((isConfirmed: boolean) => void) | null = null;

  function settle(isConfirmed: boolean): void {
    const settled = answer;
    answer = null;
    dialog.classList.remove("open");
    dialog.close();
    settled?.(isConfirmed);
  }

  function ask(options: DialogOptions, isNotice: boolean): Promise<boolean> {
    settle(false);
    // Nobody has agreed to what was never asked.
    if (!dialog.isConnected) return Promise.resolve(isNotice);
    title.textContent = options.title ?? (isNotice ? "Notice" : "Confirm");
    message.textContent = options.message ?? "";
    confirm.textContent = options.confirmLabel ?? (isNotice ? "OK" : "Confirm");
    confirm.dataset["tone"] = options.tone ?? "default";
    cancel.textContent = options.cancelLabel ?? "Cancel";
    cancel.hidden = isNotice;
    cross.hidden = isNotice;
    dialog.classList.add("open");
    dialog.showModal();
    confirm.focus({ preventScroll: true });
    return new Promise((resolve) => {
      answer = resolve;
    });
  }

  function press(isConfirmed: boolean): void {
    playSound("Decision");
    settle(isConfirmed);
  }

  confirm.addEventListener("click", () => press(true));
  cancel.addEventListener("click", () => press(false));
  cross.addEventListener("click", () => press(false));
  dialog.addEventListener("click", ({ target }) => {
    if (target === dialog && !cancel.hidden) settle(false);
  });
  dialog.addEventListener("keydown", (event) => {
    // The keys of a question are not the game's, and the browser would also close a notice.
    event.stopPropagation();
    if (event.key !== "Escape") return;
    event.preventDefault();
    if (!cancel.hidden) press(false);
  });
  // A phone's back gesture
  dialog.addEventListener("cancel", (event) => {
    event.preventDefault();
    if (!cancel.hidden) press(false);
  });
  // Whatever else has closed it
  dialog.addEventListener("close", () => {
    if (answer && !dialog.open) settle(false);
  });

  return {
    confirm: (options) => ask(options, false),
    alert: (options) => ask(options, true),
  };
}
