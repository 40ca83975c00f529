import { tooManyRequestsError } from "../errors";

const MAX_ATTEMPTS = 10;
const WINDOW_MS = 5 * 60_000;

export interface SignInLimit {
  /** Call before checking the password, so that parallel guesses count too. Throws a 429 over the limit. */
  count(account: string): void;
  /** Call after a successful sign-in. */
  reset(account: string): void;
}

/** Limits password guesses per account. Held in memory only. */
export function createSignInLimit(now: () => number): SignInLimit {
  /** In order of their first attempt, so that expired entries are at the front. */
  const windows = new Map<string, { attempts: number; endsAt: number }>();
  return {
    count(account) {
      for (const [key, { endsAt }] of windows) {
        // The clock can be set back.
        if (endsAt > now() && endsAt <= now() + WINDOW_MS) break;
        windows.delete(key);
      }
      const window = windows.get(account) ?? { attempts: 0, endsAt: now() + WINDOW_MS };
      windows.set(account, window);
      window.attempts += 1;
      if (window.attempts <= MAX_ATTEMPTS) return;
      const seconds = Math.ceil((window.endsAt - now()) / 1000);
      throw tooManyRequestsError("Too many wrong passwords. Try again in a few minutes.", seconds);
    },
    reset: (account) => void windows.delete(account),
  };
}
