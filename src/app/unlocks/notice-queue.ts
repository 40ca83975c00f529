import type { Logger } from "../../shared/logger";

/** The announcement of something that the player has unlocked. */
export interface UnlockNotice {
  /** A notice with the same key is queued only once. */
  key: string;
  kind: "Egg" | "Frame";
  /** Resolves to the function that shows the notice, or to null if another device has shown it. */
  claim(): Promise<(() => void) | null>;
}

export interface NoticeQueueDeps {
  /** Whether the player is looking at the pet's home screen, with nothing over it. */
  isFree(): boolean;
  monotonicNow(): number;
  logger: Logger;
}

export type NoticeQueue = ReturnType<typeof createNoticeQueue>;

export const RETRY_DELAYS_MS = [5000, 15_000, 45_000] as const;

/**
 * Shows unlock notices one at a time. Each is claimed only when it is about to be shown, so one that this page never
 * gets to is left for the next visit or another device.
 */
export function createNoticeQueue({ isFree, monotonicNow, logger }: NoticeQueueDeps) {
  const known = new Set<string>();
  const waiting: UnlockNotice[] = [];
  let isClaiming = false;
  let showClaimed: (() => void) | null = null;
  let failures = 0;
  let retryAt = 0;

  async function claim(notice: UnlockNotice): Promise<void> {
    isClaiming = true;
    try {
      showClaimed = await notice.claim();
      failures = 0;
    } catch (error) {
      logger.warn(`${notice.kind} unlock check failed:`, error);
      waiting.push(notice);
      retryAt = monotonicNow() + (RETRY_DELAYS_MS[failures] ?? RETRY_DELAYS_MS[2]);
      failures += 1;
    }
    isClaiming = false;
  }

  return {
    add(notice: UnlockNotice): void {
      if (known.has(notice.key)) return;
      known.add(notice.key);
      waiting.push(notice);
    },

    /** Call every frame. */
    advance(): void {
      if (isClaiming || (!showClaimed && waiting.length === 0) || !isFree()) return;
      if (showClaimed) {
        const show = showClaimed;
        showClaimed = null;
        show();
        return;
      }
      const next = monotonicNow() >= retryAt && waiting.shift();
      if (next) void claim(next);
    },
  };
}
