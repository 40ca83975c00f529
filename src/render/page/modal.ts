import "./modal.css";

export interface ModalDeps {
  host: HTMLElement;
  /** Of the dialog; its title and cross have ids that begin with it. */
  id: string;
  title: string;
  /** Below the title. */
  markup: string;
  /** The player wants to leave by the cross, a key or the phone's back gesture, or has pressed beside the dialog. */
  onDismiss(by: "control" | "backdrop"): void;
  /** It is gone, for whatever reason. */
  onClosed?(): void;
}

export interface Modal {
  element: HTMLDialogElement;
  title: HTMLElement;
  cross: HTMLElement;
  find<Kind extends HTMLElement>(selector: string): Kind;
  open(): void;
  close(): void;
}

/** A dialog over the page. While it is open, the page below it and the game's keys rest. */
export function createModal({ host, id, title, markup, onDismiss, onClosed }: ModalDeps): Modal {
  const element = host.ownerDocument.createElement("dialog");
  element.id = `${id}-modal`;
  element.className = "modal modern-modal";
  element.setAttribute("aria-labelledby", `${id}-title`);
  element.innerHTML = `
    <header class="modal-head">
      <h2 id="${id}-title">${title}</h2>
      <button id="${id}-close-x" class="modal-close" type="button" aria-label="Close">×</button>
    </header>
    ${markup}`;
  host.append(element);
  const find = <Kind extends HTMLElement>(selector: string) => element.querySelector<Kind>(selector)!;
  const cross = find(".modal-close");

  cross.addEventListener("click", () => onDismiss("control"));
  element.addEventListener("click", ({ target }) => {
    if (target === element) onDismiss("backdrop");
  });
  element.addEventListener("keydown", (event) => {
    event.stopPropagation();
    if (event.key !== "Escape") return;
    event.preventDefault();
    onDismiss("control");
  });
  element.addEventListener("cancel", (event) => {
    event.preventDefault();
    onDismiss("control");
  });
  element.addEventListener("close", () => {
    if (element.open) return;
    element.classList.remove("open");
    onClosed?.();
  });

  return {
    element,
    title: find(`#${id}-title`),
    cross,
    find,
    open() {
      element.classList.add("open");
      if (!element.open) element.showModal();
    },
    close() {
      element.classList.remove("open");
      element.close();
    },
  };
}
