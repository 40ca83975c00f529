import { TEST_CHECKOUT_PAGE } from "../../shared/checkout-origin";
import { isLoopbackHost } from "../../shared/urls";

const BLANK = "about:blank";

/** The part of `Window` that checkout uses. */
export interface CheckoutWindow extends Pick<Window, "closed" | "opener" | "close"> {
  location: Pick<Location, "replace">;
  document: Pick<Document, "title">;
}

export interface CheckoutWindowDeps {
  window: {
    open(url: string, target: string): CheckoutWindow | null;
    location: Pick<Location, "href" | "origin">;
  };
  /** The payment provider's host. */
  checkoutHost: string;
}

export type CheckoutWindows = ReturnType<typeof createCheckoutWindows>;

/** Opens the payment provider's checkout in a separate window. */
export function createCheckoutWindows({ window, checkoutHost }: CheckoutWindowDeps) {
  /** Must be called before any `await`: browsers allow popups only in direct response to a click. */
  function openBlankCheckoutWindow(): CheckoutWindow | null {
    const opened = window.open(BLANK, "_blank");
    if (!opened) return null;
    try {
      // Keep the checkout page from accessing the game's window.
      opened.opener = null;
      opened.document.title = "Stripe Checkout";
    } catch {
      // Some browsers deny access even to a blank window.
    }
    return opened;
  }

  /** Allows only the provider's host, or the test page of a local server. Returns null otherwise. */
  function allowedCheckoutUrl(address: string): string | null {
    const vendor = `https://${checkoutHost}`.toLowerCase();
    const isVendor =
      address.toLowerCase().startsWith(vendor) && /^(?:\/|$)/.test(address.slice(vendor.length));
    if (isVendor) return address;
    const { href, origin } = window.location;
    const url = parseUrl(address, href);
    const isTestPage =
      url?.protocol === "http:" &&
      url.origin === origin &&
      isLoopbackHost(url.hostname) &&
      url.pathname.endsWith(TEST_CHECKOUT_PAGE);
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

    /**
     * Navigates the window, or a new one if it was closed. Returns false if the URL or the popup is blocked.
     */
    navigateCheckoutWindow(checkout: CheckoutWindow | null, address: string): boolean {
      const url = allowedCheckoutUrl(address.trim());
      return url !== null && (show(checkout, url) || show(openBlankCheckoutWindow(), url));
    },

    closeCheckoutWindow(checkout: CheckoutWindow | null): void {
      if (checkout && !checkout.closed) checkout.close();
    },
  };
}

function parseUrl(address: string, base: string): URL | null {
  try {
    return new URL(address, base);
  } catch {
    return null;
  }
}
