/*
 * Builds the player's button and its drop-down menu, and handles the mouse, the keyboard and the
 * focus for both. The menu element's `hidden` property is the one record of whether it is open:
 * `show` writes it and the handlers read it. `open` rebuilds the entries from the current actions,
 * and `focusEntry` then moves the focus among them. The caller inserts the returned `root` into
 * the page.
 */
import "./player-menu.css";
import { wrapIndex } from "../../shared/numbers";

/**
 * `open` walks these keys, so their order here is the order of the entries in the menu.
 */
const ENTRIES = {
  storage: "Storage",
  "battle-hub": "Battle Hub",
  "field-guide": "Field Guide",
  "tamer-profile": "Tamer Profile",
  settings: "Settings",
  logout: "Logout",
} as const;

export type PlayerMenuAction = keyof typeof ENTRIES;

export interface PlayerMenuDeps {
  /** Read each time the menu opens. A missing action has no entry. */
  actions: Partial<Record<PlayerMenuAction, () => unknown>>;
  playSound(sound: "Decision"): void;
  /** Called before an entry's action, so that a dialog it opens returns the focus to the game. */
  focusGame(): void;
}

export interface PlayerMenu {
  root: HTMLElement;
  button: HTMLButtonElement;
}

const OPENING_KEYS: readonly string[] = ["Enter", " ", "ArrowDown"];

/** The button that shows who is playing, and the menu that it opens. */
export function createPlayerMenu({ actions, playSound, focusGame }: PlayerMenuDeps): PlayerMenu {
  const root = document.createElement("div");
  root.id = "topbar-player-menu-root";
  root.innerHTML = `
    <button id="topbar-player-menu-button" type="button" aria-haspopup="menu" aria-controls="topbar-player-menu"></button>
    <div id="topbar-player-menu" role="menu" aria-labelledby="topbar-player-menu-button"></div>`;
  const button = root.querySelector("button")!;
  const menu = root.querySelector<HTMLElement>("#topbar-player-menu")!;
  let entries: HTMLButtonElement[] = [];

  function createEntry(action: PlayerMenuAction): HTMLButtonElement {
    const entry = document.createElement("button");
    // A tab index of -1 keeps the entry out of the Tab order; `focusEntry` can still focus it.
    Object.assign(entry, { type: "button", textContent: ENTRIES[action], tabIndex: -1 });
    entry.setAttribute("role", "menuitem");
    entry.dataset["playerMenuAction"] = action;
    entry.classList.toggle("danger", action === "logout");
    entry.addEventListener("click", () => {
      show(false);
      focusGame();
      // Looked up again at the click, so an action that was removed while the menu was open does
      // nothing.
      void actions[action]?.();
    });
    return entry;
  }

  function show(isOpen: boolean, { focusButton = false } = {}): void {
    menu.hidden = !isOpen;
    button.setAttribute("aria-expanded", String(isOpen));
    root.classList.toggle("open", isOpen);
    if (focusButton) button.focus({ preventScroll: true });
  }

  function open(): void {
    // A key press on the button can come while the menu is open; then the entries stay and no
    // second sound plays.
    if (!menu.hidden) return;
    entries = (Object.keys(ENTRIES) as PlayerMenuAction[])
      .filter((action) => actions[action])
      .map(createEntry);
    menu.replaceChildren(...entries);
    show(true);
    playSound("Decision");
  }

  function focusEntry(step: -1 | 0 | 1): void {
    const current = entries.findIndex((entry) => entry.matches(":focus"));
    // With no entry focused the index is -1, which counts as 0, so a step of 0 focuses the first
    // entry. The `?.` covers a menu without entries.
    entries[wrapIndex(Math.max(0, current) + step, entries.length)]?.focus({ preventScroll: true });
  }

  button.addEventListener("click", () => (menu.hidden ? open() : show(false)));
  button.addEventListener("keydown", (event) => {
    if (!OPENING_KEYS.includes(event.key)) return;
    // Keeps Enter from also clicking the button, whose handler would close the menu that `open`
    // has just shown.
    event.preventDefault();
    event.stopPropagation();
    open();
    focusEntry(0);
  });
  menu.addEventListener("keydown", (event) => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (step !== 1 && step !== -1) return;
    event.preventDefault();
    focusEntry(step);
  });
  root.addEventListener("focusout", ({ relatedTarget }) => {
    // `relatedTarget` is null when the focus goes to no element, for example when the window loses
    // it. The menu then stays open.
    if (relatedTarget instanceof Node && !root.contains(relatedTarget)) show(false);
  });
  addEventListener("pointerdown", ({ target }) => {
    if (!menu.hidden && target instanceof Node && !root.contains(target)) show(false);
  });
  // Capturing on the window handles Escape before the listeners further down the page. The focus
  // returns to the button because the focused entry is being hidden.
  addEventListener(
    "keydown",
    (event) => {
      if (menu.hidden || event.key !== "Escape") return;
      event.preventDefault();
      show(false, { focusButton: true });
    },
    { capture: true },
  );
  // Sets the closed state. Without it the menu would start visible and `open` would return at
  // once.
  show(false);
  return { root, button };
}
