/** The payment provider's hosted checkout page. */
export const CHECKOUT_ORIGIN = "https://checkout.stripe.com";

/** Stands in for it on a local server in test mode. */
export const TEST_CHECKOUT_PAGE = "/custom-roster-test-checkout.html";
