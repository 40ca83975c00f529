/*
 * Turns environment variables into the settings of the outside services, throwing on values that
 * contradict each other. The public URL is read first because the check on the test modes depends
 * on it. Mail, payments and adverts are then read independently of one another. An empty variable
 * counts as unset for the URL, mail and payments.
 */
import { isLoopbackHost } from "../src/shared/urls";
import { type AdvertSettings, readAdvertSettings } from "./adverts/advert-settings";

type Env = Readonly<Record<string, string | undefined>>;

export interface SmtpSettings {
  url: string;
  from: string;
}

export type PaymentSettings = { mode: "test" } | { mode: "stripe"; key: string; webhookSecret: string };

/** The outside services. Each is null while it is switched off. */
export interface ServiceSettings {
  /** The public origin. Links are made from it, never from a request's Host header. */
  publicUrl: string | null;
  smtp: SmtpSettings | null;
  payments: PaymentSettings | null;
  adverts: AdvertSettings | null;
}

/** Throws one clear sentence for a setting that is wrong or half given. No message repeats a secret. */
export function readServiceSettings(env: Env, host: string): ServiceSettings {
  const publicUrl = readPublicUrl(env["ZELVO_URL"]);
  for (const name of ["ZELVO_PAYMENTS", "ZELVO_ADS"]) {
    if (env[name] === "test" && (publicUrl || !isLoopbackHost(host))) {
      throw new Error(
        `${name}=test gives goods away, so it cannot be used with ZELVO_URL or a ZELVO_HOST that others can reach`,
      );
    }
  }
  return {
    publicUrl,
    smtp: readSmtp(env),
    payments: readPayments(env),
    adverts: readAdvertSettings(env["ZELVO_ADS"]),
  };
}

function readPublicUrl(url: string | undefined): string | null {
  if (!url) return null;
  if (/^https?:\/\//i.test(url) && URL.canParse(url)) return new URL(url).origin;
  throw new Error(`ZELVO_URL must be an http:// or https:// address, not "${url}"`);
}

function readSmtp({ ZELVO_SMTP: url, ZELVO_MAIL_FROM: from }: Env): SmtpSettings | null {
  if (!url && !from) return null;
  if (!url || !from) throw new Error("ZELVO_SMTP and ZELVO_MAIL_FROM must be set together");
  if (/^smtps?:\/\//.test(url) && URL.canParse(url)) return { url, from };
  // The value is left out of the message because an SMTP URL can contain a password.
  throw new Error("ZELVO_SMTP must be an smtp:// or smtps:// address");
}

function readPayments(env: Env): PaymentSettings | null {
  const { ZELVO_PAYMENTS: mode, ZELVO_STRIPE_KEY: key, ZELVO_STRIPE_WEBHOOK_SECRET: webhookSecret } = env;
  // Returns before the Stripe values are looked at, so any that are set are ignored in test mode.
  if (mode === "test") return { mode };
  if (mode === "stripe" && key && webhookSecret) return { mode, key, webhookSecret };
  if (mode && mode !== "stripe") throw new Error(`ZELVO_PAYMENTS must be "test" or "stripe", not "${mode}"`);
  // An unknown mode has already thrown, so whatever passes this line is a partial Stripe setup,
  // such as a key without a mode.
  if (!mode && !key && !webhookSecret) return null;
  throw new Error(
    "ZELVO_PAYMENTS=stripe, ZELVO_STRIPE_KEY and ZELVO_STRIPE_WEBHOOK_SECRET must be set together",
  );
}
