const BLANK = "about:blank";
const TEST_PAGE = "/custom-roster-test-checkout.html";
const THIS_MACHINE: ReadonlySet<string> = new Set(["localhost", "127.0.0.1", "[::1]"]);

/** As much of a browser's window as a payment needs. */
export interface CheckoutWindow extends Pick<Window, "closed" | "opener" | "close"> {
  location: Pick<Location, "replace">;
  document: Pick<Document, "title">;
}

export interface CheckoutWindowDeps {
  window: {
    open(url: string, target: string): CheckoutWindow | null;
    location: Pick<Location, "href" | "origin">;
  };
  /** Where the payment vendor's pages lie; empty where nothing can be paid. */
  checkoutHost: string;
}

export type CheckoutWindows = ReturnType<typeof createCheckoutWindows>;

/** Opens the payment vendor's pages beside the game. */
export function createCheckoutWindows({ window, checkoutHost }: CheckoutWindowDeps) {
  /** Browsers allow it only as the answer to a press: before any request, and empty. */
  function openBlankCheckoutWindow(): CheckoutWindow | null {
    const opened = window.open(BLANK, "_blank");
    if (!opened) return null;
    try {
      // The vendor's page gets no hold on the game.
      opened.opener = null;
      opened.document.title = "Stripe Checkout";
    } catch {
      // Some browsers keep even an empty window to themselves.
    }
    return opened;
  }

  /** The address when the game may open it: the vendor's, or the test page of a server on this machine. */
  function allowedCheckoutUrl(address: string): string | null {
    const vendor = `https://${checkoutHost}`.toLowerCase();
    const isVendor =
      address.toLowerCase().startsWith(vendor) && /^(?:\/|$)/.test(address.slice(vendor.length));
    if (checkoutHost && isVendor) return address;
    const { href, origin } = window.location;
    const url = URL.canParse(address, href) ? new URL(address, href) : null;
    const isTestPage =
      url?.protocol === "http:" &&
      url.origin === origin &&
      THIS_MACHINE.has(url.hostname) &&
      url.pathname.endsWith(TEST_PAGE);
    return isTestPage ? url.href : null;
  }

  function show(checkout: CheckoutWindow | null, url: string): boolean {
    if (!checkout || checkout.closed) return false;
    try {
      checkout.location.replace(url);
      return true;
    } catch {
      return false;
    }
  }

  return {
    openBlankCheckoutWindow,

    /** Shows the address there, or in a new window when that one is gone; false when it may or can not be shown. */
    navigateCheckoutWindow(checkout: CheckoutWindow | null, address: string): boolean {
      const url = allowedCheckoutUrl(address.trim());
      return url !== null && (show(checkout, url) || show(openBlankCheckoutWindow(), url));
    },

    closeCheckoutWindow(checkout: CheckoutWindow | null): void {
      if (checkout && !checkout.closed) checkout.close();
    },
  };
}
