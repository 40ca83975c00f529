import "./modal.css";
import { insideRect } from "../../shared/rects";
import { createUnreadGuard, pressTime, type Risk } from "../touch/unread";

export interface ModalDeps {
  host: HTMLElement;
  /** Prefix for the ids of the dialog, its title and its close button. */
  id: string;
  title: string;
  /** Trusted HTML, placed below the title. */
  markup: string;
  /** Called for the close button, Escape or the back gesture ("control"), or a click outside ("backdrop"). */
  onDismiss(by: "control" | "backdrop"): void;
  /** Called after the dialog closes, for any reason. */
  onClosed?(): void;
}

export interface Modal {
  element: HTMLDialogElement;
  title: HTMLElement;
  closeButton: HTMLElement;
  find<Kind extends HTMLElement>(selector: string): Kind;
  open(): void;
  close(): void;
}

/** Browsers let Tab leave a dialog for their own toolbar. */
function keepFocusInside(dialog: HTMLElement, event: KeyboardEvent): void {
  const stops = [
    ...dialog.querySelectorAll<HTMLElement>(
      "button, a[href], input, select, textarea, summary, iframe, [tabindex]",
    ),
  ];
  // Searched from the ends, as measuring every control of a long list is slow.
  const isStop = (stop: HTMLElement) =>
    stop.tabIndex >= 0 && !stop.matches(":disabled") && stop.getClientRects().length > 0;
  if (event.shiftKey) stops.reverse();
  const last = stops.findLast(isStop);
  if (event.target !== last) return;
  event.preventDefault();
  stops.find(isStop)?.focus();
}

const guard = createUnreadGuard();
let unreadFrame = 0;

/** Marks the open dialogs with what is still too early to answer, for their styles and the browser tests. */
function showUnread(page: Document): void {
  const unread = guard.unread(performance.now());
  for (const dialog of page.querySelectorAll<HTMLElement>("dialog[open], dialog[data-unread]")) {
    if (unread) dialog.dataset["unread"] = unread;
    else delete dialog.dataset["unread"];
  }
  cancelAnimationFrame(unreadFrame);
  if (!unread) return;
  unreadFrame = requestAnimationFrame(() => {
    guard.showFrame(performance.now());
    showUnread(page);
  });
}

/** Call whenever a dialog has opened or closed. Whichever is on top now ignores presses for a moment. */
export function markDialogsUnread(page: Document): void {
  guard.change();
  showUnread(page);
}

/** By default every button costs something; `data-risk` says otherwise. */
function riskOf(target: EventTarget | null): Risk | null {
  const button = target instanceof Element ? target.closest<HTMLElement>("button") : null;
  if (!button || button.matches('[role="tab"], [data-risk="none"]')) return null;
  return (button.dataset["risk"] as Risk | undefined) ?? "cost";
}

function isTooEarly(event: UIEvent, page: Document): boolean {
  const isIgnored = guard.ignores(pressTime(event, performance.now()), riskOf(event.target));
  if (isIgnored) showUnread(page);
  return isIgnored;
}

/** Creates a modal dialog. While it is open, the page is inert and key presses do not reach the game. */
export function createModal({ host, id, title, markup, onDismiss, onClosed }: ModalDeps): Modal {
  const page = host.ownerDocument;
  const element = page.createElement("dialog");
  element.id = `${id}-modal`;
  element.className = "modal modern-modal";
  element.setAttribute("aria-labelledby", `${id}-title`);
  element.innerHTML = `
    <div class="modal-head">
      <h2 id="${id}-title">${title}</h2>
      <button id="${id}-close-x" class="modal-close" type="button" data-risk="none" aria-label="Close">×</button>
    </div>
    ${markup}`;
  host.append(element);
  const find = <Kind extends HTMLElement>(selector: string) => element.querySelector<Kind>(selector)!;
  const closeButton = find(".modal-close");
  let isKeyIgnored = false;

  element.addEventListener(
    "click",
    (event) => {
      // A click from the keyboard, whose detail is 0, was judged by its key.
      if (event.detail === 0 || !isTooEarly(event, page)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    { capture: true },
  );
  closeButton.addEventListener("click", () => onDismiss("control"));
  element.addEventListener("click", ({ target, clientX, clientY }) => {
    if (target !== element) return;
    // A click on a frame that takes none for a moment also lands on the dialog.
    const { x, y, width: w, height: h } = element.getBoundingClientRect();
    if (!insideRect({ x, y, w, h }, clientX, clientY)) onDismiss("backdrop");
  });
  element.addEventListener("keydown", (event) => {
    event.stopPropagation();
    const isOnButton = event.target instanceof HTMLButtonElement;
    const isPress = event.key === "Enter" || (event.key === " " && isOnButton);
    if (isPress && ((event.repeat && isOnButton) || isTooEarly(event, page))) event.preventDefault();
    if (!event.repeat) isKeyIgnored = event.defaultPrevented;
    if (event.key === "Tab") keepFocusInside(element, event);
    if (event.key !== "Escape") return;
    event.preventDefault();
    onDismiss("control");
  });
  // Firefox clicks when Space is released, whatever became of the press.
  element.addEventListener("keyup", (event) => {
    if (isKeyIgnored) event.preventDefault();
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
    closeButton,
    find,
    open() {
      element.classList.add("open");
      if (element.open) return;
      element.showModal();
      markDialogsUnread(page);
    },
    close() {
      element.classList.remove("open");
      element.close();
      // With no earlier focus to return to, the browser leaves it on the hidden control until the next frame.
      element.querySelector<HTMLElement>(":focus")?.blur();
      markDialogsUnread(page);
    },
  };
}
