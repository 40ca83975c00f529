/** The payment provider's hosted checkout page. */
export const CHECKOUT_ORIGIN = "https://checkout.stripe.com";
