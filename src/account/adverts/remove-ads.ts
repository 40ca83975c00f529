/*
 * Sells the lifetime upgrade in a dialog, opened by a button that it adds to the game banner's
 * rail. What the dialog says comes from a table of views, and show applies one of them, including
 * whether the purchase button works. Opening goes from the sign-in check to the payment
 * availability. Buying ends in a closed dialog or in a view that allows another try. Ownership is
 * read only in sync, so the caller has to run that when it changes.
 */
import "./adverts.css";
import type { PetSound } from "../../data/screens";
import { createModal } from "../../render/page/modal";
import type { PaymentState } from "../economy/purchases";

/**
 * Display text only: purchase receives no amount. MARKUP names the price as well, so both must
 * change together.
 */
const BUY_LABEL = "REMOVE ADS — $5";

interface OfferView {
  label: string;
  status: string;
  tone?: "warning" | "error";
  /**
   * Without it the purchase button is disabled.
   */
  canBuy?: true;
}

const VIEWS = {
  checking: { label: "CHECKING…", status: "" },
  signedOut: {
    label: "SIGN IN REQUIRED",
    status: "SIGN IN TO ADD THIS LIFETIME UPGRADE TO YOUR ACCOUNT.",
    tone: "warning",
  },
  unavailable: { label: "UNAVAILABLE", status: "CHECKOUT IS CURRENTLY UNAVAILABLE.", tone: "error" },
  sandbox: { label: BUY_LABEL, status: "SANDBOX CHECKOUT", canBuy: true },
  ready: { label: BUY_LABEL, status: "SECURE CHECKOUT BY STRIPE", canBuy: true },
  opening: { label: "OPENING CHECKOUT…", status: "OPENING SECURE CHECKOUT…" },
  failed: {
    label: BUY_LABEL,
    status: "CHECKOUT COULD NOT BE OPENED. PLEASE TRY AGAIN.",
    tone: "error",
    canBuy: true,
  },
} satisfies Record<string, OfferView>;

const MARKUP = `
  <div class="remove-ads-offer">
    <p class="remove-ads-kicker">LIFETIME ACCOUNT UPGRADE</p>
    <div class="remove-ads-tags">
      <p><b>NO ADS</b> LIFETIME</p>
      <p><b>$5 USD</b> ONE TIME</p>
    </div>
    <p>One payment permanently removes display banner ads from Zelvo on this account.</p>
    <dl>
      <dt>NO DISPLAY ADS</dt><dd>Game, Daily Reward and Prize Wheel banners.</dd>
      <dt>LIFETIME ACCESS</dt><dd>No subscription or recurring charge.</dd>
      <dt>+5,000 BITS</dt><dd>Added after Stripe confirms the payment.</dd>
      <dt>ONE-TIME $5</dt><dd>The upgrade stays linked to your account.</dd>
    </dl>
    <p id="remove-ads-status" role="status"></p>
  </div>
  <footer class="modal-actions">
    <button id="remove-ads-dismiss" class="button" type="button">MAYBE LATER</button>
    <button id="remove-ads-purchase" class="button button-main" type="button"></button>
  </footer>`;

export interface RemoveAdsDeps {
  /** The game banner's rail, which gets the button that opens the offer. */
  rail: HTMLElement;
  isOwned(): boolean;
  isAuthenticated(): boolean;
  getPaymentAvailability(): Promise<Pick<PaymentState, "enabled" | "mode">>;
  /** Resolves to whether the checkout was opened. */
  purchase(): Promise<boolean>;
  playSound(sound: PetSound): void;
}

/** The dialog that sells the removal of banners. */
export function createRemoveAdsModal(deps: RemoveAdsDeps) {
  const modal = createModal({
    host: document.body,
    id: "remove-ads",
    title: "REMOVE ADS",
    markup: MARKUP,
    onDismiss: dismiss,
  });
  const purchaseButton = modal.find<HTMLButtonElement>("#remove-ads-purchase");
  const statusLine = modal.find("#remove-ads-status");
  const opener = document.createElement("button");
  Object.assign(opener, { id: "game-banner-remove-ads", type: "button", textContent: "REMOVE ADS" });
  // The slot appends its frame after this button and removes nothing but the frame, so the button
  // outlives each banner.
  deps.rail.prepend(opener);
  modal.closeButton.id = "remove-ads-close";
  modal.closeButton.setAttribute("aria-label", "Close Remove Ads offer");

  function show({ label, status, tone, canBuy }: OfferView): void {
    purchaseButton.textContent = label;
    purchaseButton.disabled = !canBuy;
    statusLine.textContent = status;
    // The empty value clears the tone of the previous view.
    statusLine.dataset["tone"] = tone ?? "";
    // A disabled button cannot take the focus, so this waits for a view that allows buying. After
    // a failed attempt it brings the focus back.
    if (canBuy) purchaseButton.focus({ preventScroll: true });
  }

  function dismiss(): void {
    deps.playSound("Decision");
    modal.close();
  }

  async function open(): Promise<void> {
    deps.playSound("Decision");
    modal.open();
    // Signed out, the button stays disabled and the availability is not requested.
    if (!deps.isAuthenticated()) return show(VIEWS.signedOut);
    show(VIEWS.checking);
    const { enabled, mode } = await deps.getPaymentAvailability();
    if (enabled) show(mode === "test" ? VIEWS.sandbox : VIEWS.ready);
    else show(VIEWS.unavailable);
  }

  async function submit(): Promise<void> {
    // This view disables the button before the wait, so that a second click cannot start a second
    // purchase.
    show(VIEWS.opening);
    deps.playSound("Decision");
    if (await deps.purchase()) modal.close();
    else show(VIEWS.failed);
  }

  opener.addEventListener("click", open);
  purchaseButton.addEventListener("click", submit);
  modal.find("#remove-ads-dismiss").addEventListener("click", dismiss);

  return {
    /** Withdraws the offer once the account owns the upgrade. */
    sync(): void {
      opener.hidden = deps.isOwned();
      // An offer that is still open when ownership arrives closes without the sound that dismiss
      // plays.
      if (opener.hidden && modal.element.open) modal.close();
    },
  };
}
