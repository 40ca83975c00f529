import { createRecentMap } from "../data/recent-map";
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
  /** Set at the first attempt only, so that the others do not prolong it. */
  const windows = createRecentMap<string, { attempts: number; endsAt: number }>({
    now,
    lifetimeMs: WINDOW_MS,
  });
  return {
    count(account) {
      const window = windows.get(account) ?? { attempts: 0, endsAt: now() + WINDOW_MS };
      if (window.attempts === 0) windows.set(account, window);
      window.attempts += 1;
      if (window.attempts <= MAX_ATTEMPTS) return;
      const seconds = Math.ceil((window.endsAt - now()) / 1000);
      throw tooManyRequestsError("Too many wrong passwords. Try again in a few minutes.", seconds);
    },
    reset: windows.delete,
  };
}
