/*
 * Offers an APK in a banner after the top bar and in a dialog. Closing the banner is recorded in
 * `storage` and closing the dialog in `tabStorage`; the automatic prompt appears only if neither
 * mark is set. A press on the banner opens the same dialog whatever the tab's mark says. The
 * dialog's closed callback writes that mark and then settles the promise that the prompt's caller
 * waits for.
 */
import "./install-offer.css";
import { APK_PATH } from "../../data/site";
import { createModal } from "../../render/page/modal";
import type { KeyValueStore } from "../../shared/storage";

const OFFER_DISMISSED = "zelvo_mobile_apk_prompt_dismissed";
const BANNER_DISMISSED = "zelvo_mobile_apk_banner_dismissed";

export interface InstallOfferDeps {
  host: HTMLElement;
  /** The banner is inserted after it. */
  topBar: Element | null;
  storage: KeyValueStore;
  tabStorage: KeyValueStore;
  /** The banner has changed the space that is left for the device. */
  onResize(): void;
}

const OFFER = `
  <p>Get a better Zelvo experience on your phone.</p>
  <ul>
    <li>Exclusive Ombrix widget for your Home screen</li>
    <li>Faster loading with locally cached game assets</li>
    <li>Full game, cloud save and advertisements in one app</li>
  </ul>
  <footer class="modal-actions">
    <a id="mobile-apk-install-download" class="button button-main" href="${APK_PATH}" download>DOWNLOAD APK</a>
    <button id="mobile-apk-install-dismiss" class="button" type="button">KEEP PLAYING IN BROWSER</button>
  </footer>`;

const BANNER = `
  <button id="mobile-apk-install-banner-open" type="button">
    <img src="/assets/common/app/favicon.png" alt="">
    <span><strong>BETTER EXPERIENCE</strong> EXCLUSIVE OMBRIX WIDGET</span>
    <b>GET APK</b>
  </button>
  <button id="mobile-apk-install-banner-close" type="button" aria-label="Do not show the APK offer again"
    title="Do not show again">×</button>`;

/** Offers the Android app: in a banner until it is closed for good, and in a dialog once per tab. */
export function createApkInstallPrompt({ host, topBar, storage, tabStorage, onResize }: InstallOfferDeps) {
  const page = host.ownerDocument;
  // Each `show` replaces this with the resolver of its own promise. Until then it does nothing, so
  // the closed callback can call it unconditionally.
  let resolveClosed = () => {};
  const modal = createModal({
    host,
    id: "mobile-apk-install",
    title: "INSTALL THE GAME APK",
    markup: OFFER,
    // The arrow function puts off reading `modal`, which has no value until `createModal` has
    // returned.
    onDismiss: () => modal.close(),
    onClosed() {
      // The mark is written before the promise resolves, so a caller that prompts again straight
      // away is not shown the dialog twice.
      tabStorage.set(OFFER_DISMISSED, "1");
      resolveClosed();
    },
  });
  modal.element.id = "mobile-apk-install";
  Object.assign(modal.closeButton, {
    id: "mobile-apk-install-close",
    ariaLabel: "Close APK installation offer",
  });
  const download = modal.find("#mobile-apk-install-download");
  download.addEventListener("click", modal.close);
  modal.find("#mobile-apk-install-dismiss").addEventListener("click", modal.close);

  const banner = page.createElement("aside");
  Object.assign(banner, { id: "mobile-apk-install-banner", ariaLabel: "Zelvo APK offer", innerHTML: BANNER });
  // Without a top bar the banner stays out of the document, but its `hidden` state is still kept
  // and still decides whether the dialog may appear.
  topBar?.after(banner);

  function show(): Promise<void> {
    modal.open();
    download.focus({ preventScroll: true });
    return new Promise((resolve) => {
      resolveClosed = resolve;
    });
  }

  function showBanner(isVisible: boolean): void {
    banner.hidden = !isVisible;
    onResize();
  }

  // The two buttons are found by position: in `BANNER` the one that opens the dialog must stay
  // first and the one that closes the banner last.
  banner.firstElementChild?.addEventListener("click", show);
  banner.lastElementChild?.addEventListener("click", () => {
    storage.set(BANNER_DISMISSED, "1");
    showBanner(false);
  });
  // This also calls `onResize` while the prompt is being created, so the callback must be usable
  // before this function returns.
  showBanner(storage.get(BANNER_DISMISSED) !== "1");

  return {
    /** Resolves once the offer has closed, or at once if the player has dismissed it before. */
    async promptIfNeeded(): Promise<void> {
      // A hidden banner means that the offer was turned down for good, which rules out the dialog
      // in new tabs too.
      if (!banner.hidden && tabStorage.get(OFFER_DISMISSED) !== "1") await show();
    },
  };
}
