/** What a press can do to the player: spend something, or lose something for good. */
export type Risk = "cost" | "loss";

/** How long something must have been on show before a press can answer it, in milliseconds. */
const READING_MS: Readonly<Record<Risk, number>> = { cost: 400, loss: 800 };

/**
 * Keeps a series of taps from answering what the player has not read. A press counts by the time at which it was made,
 * because a busy page handles it late. All times are on the page's frame clock.
 */
export function createUnreadGuard() {
  /** Infinite until the first frame that shows the change. */
  let readableSince = Number.NEGATIVE_INFINITY;

  const isUnread = (time: number, risk: Risk) => time - readableSince < READING_MS[risk];

  return {
    /** Something new will show in the next frame. */
    change(): void {
      readableSince = Number.POSITIVE_INFINITY;
    },

    /** Call in every frame, or at least in the first one after a change. */
    showFrame(now: number): void {
      if (readableSince === Number.POSITIVE_INFINITY) readableSince = now;
    },

    /** The least that is still too early to answer; null if everything can be answered. */
    unread(now: number): Risk | null {
      if (isUnread(now, "cost")) return "cost";
      return isUnread(now, "loss") ? "loss" : null;
    },

    /**
     * Whether to ignore a press. If it has a risk, that starts the wait anew, so that a series of taps counts as one.
     */
    ignores(pressedAt: number, risk: Risk | null): boolean {
      if (!isUnread(pressedAt, risk ?? "cost")) return false;
      if (risk) readableSince = Math.max(readableSince, pressedAt);
      return true;
    },
  };
}

/** An event that a press or key has caused. */
export interface PressEvent {
  timeStamp: number;
  view?: { performance: Pick<Performance, "now"> } | null;
}

/** When the press was made, on the page's frame clock. The small window's events count from its own opening. */
export function pressTime({ timeStamp, view }: PressEvent, now: number): number {
  return view ? now - (view.performance.now() - timeStamp) : timeStamp;
}
