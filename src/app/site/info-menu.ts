/*
 * Builds a navigation menu behind a corner button and appends it to the host. The links are worked
 * out once, from the site's list, the paths that the server has and the kind of browser, so a
 * later resize changes nothing. Opening and closing go through one function, which keeps the
 * panel, the ARIA state, a body class and the focus in step. The menu's `hidden` property is the
 * record of whether it is open, and the event handlers read it from there.
 */
import "./info-menu.css";
import { APK_PATH, SITE_LINKS } from "../../data/site";
import { html } from "../../shared/markup";

export interface InfoMenuDeps {
  host: HTMLElement;
  /** The paths that the server has. */
  paths: readonly string[];
  inAndroidApp: boolean;
  windowWidth: number;
}

const MAX_NARROW_WIDTH = 760;

/** The corner logo, with links to the site's pages. */
export function createGameInfoMenu({ host, paths, inAndroidApp, windowWidth }: InfoMenuDeps): void {
  const page = host.ownerDocument;
  // A browser window of 760 pixels still counts as narrow and one of 761 as desktop. In the
  // Android app the width has no effect.
  const isDesktopBrowser = !inAndroidApp && windowWidth > MAX_NARROW_WIDTH;
  const navigationMode = inAndroidApp ? "android-page" : isDesktopBrowser ? "desktop-tabs" : "browser-page";
  const pageTarget = isDesktopBrowser ? html`target="_blank" rel="noopener noreferrer"` : null;
  const links = SITE_LINKS.filter(({ path }) => paths.includes(path)).map(({ label, path }) => {
    // The APK link downloads in place, so it does not get the new-tab attributes even on a
    // desktop.
    const behaviour = path === APK_PATH ? html`download data-apk-download` : pageTarget;
    return html`<a role="menuitem" href="${path}" ${behaviour}>${label}</a>`;
  });
  const root = page.createElement("nav");
  root.className = "game-info";
  root.innerHTML = String(html`
    <button id="game-info-menu-button" class="corner-button" type="button" aria-label="Open Zelvo information menu"
      aria-haspopup="menu"><img src="/assets/common/app/favicon.png" alt=""></button>
    <div id="game-info-menu" role="menu" aria-label="Zelvo information" data-navigation-mode="${navigationMode}">
      <strong aria-hidden="true">ZELVO</strong>${links}
    </div>`);
  host.append(root);
  const button = root.querySelector("button")!;
  const menu = root.querySelector("div")!;
  const items = [...menu.querySelectorAll("a")];

  function show(isOpen: boolean): void {
    menu.hidden = !isOpen;
    menu.ariaHidden = String(!isOpen);
    button.ariaExpanded = String(isOpen);
    page.body.classList.toggle("game-info-menu-open", isOpen);
    if (isOpen) items[0]?.focus({ preventScroll: true });
  }

  button.addEventListener("click", () => show(Boolean(menu.hidden)));
  button.addEventListener("contextmenu", (event) => {
    event.preventDefault();
    show(true);
  });
  for (const item of items) item.addEventListener("click", () => show(false));
  // A press on a link must not start dragging the device.
  root.addEventListener("pointerdown", (event) => event.stopPropagation());
  // Presses inside the menu are stopped at its root and do not arrive here. Otherwise a press on
  // the button would close the menu and the click that follows would open it again.
  page.addEventListener("pointerdown", () => menu.hidden || show(false));
  page.addEventListener("keydown", (event) => {
    if (menu.hidden) return;
    // Keeps the key from the game, which listens on the window.
    event.stopPropagation();
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    // With three links, down from the last gives 3 % 3 = 0, the first, and up from the first gives
    // -1, which `at` reads as the last. Without links the index is NaN and nothing is focused.
    if (step) items.at((items.findIndex((item) => item.matches(":focus")) + step) % items.length)?.focus();
    if (event.key !== "Escape") return;
    event.preventDefault();
    show(false);
    // The link that had the focus is now hidden, so keyboard users continue from the button.
    button.focus();
  });
  show(false);
}
