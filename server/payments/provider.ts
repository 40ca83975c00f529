import { TEST_CHECKOUT_PAGE } from "../../src/shared/checkout-origin";
import type { PaymentSettings } from "../service-settings";
import type { Order } from "./orders";
import { createStripeProvider, type StripeDeps } from "./stripe";

export interface PaymentProvider {
  /** "test" if no real money is taken. */
  mode: "test" | "live";
  /** Whether orders are paid on this server's own test page. */
  isLocal: boolean;
  /** Returns the URL of the page on which the order is paid. */
  openCheckout(order: Order): Promise<string>;
  /** Throws a 400 unless the signature matches the body. */
  receiveWebhook?(body: Uint8Array, signature: string): Promise<void>;
}

const TEST_PROVIDER: PaymentProvider = {
  mode: "test",
  isLocal: true,
  openCheckout: async ({ id }) => `${TEST_CHECKOUT_PAGE}?order=${id}`,
};

/** Returns null while the store is offline. */
export function createPaymentProvider({
  settings,
  ...deps
}: StripeDeps & { settings: PaymentSettings | null }): PaymentProvider | null {
  if (!settings) return null;
  return settings.mode === "test" ? TEST_PROVIDER : createStripeProvider(settings, deps);
}
