/** What a press can do to the player: spend something, decide something for good, or destroy something. */
const RISKS = ["cost", "choice", "loss"] as const;

export type Risk = (typeof RISKS)[number];

/** How long something must have been on show before a press can answer it, in milliseconds. */
const READING_MS: Readonly<Record<Risk, number>> = { cost: 400, choice: 800, loss: 800 };
/** Steady taps can put off any answer but a loss only this long. */
const MAX_WAIT_MS = 1500;

/**
 * Keeps a series of taps from answering what the player has not read. A press counts by the time at which it was made,
 * because a busy page handles it late. All times are on the page's frame clock.
 */
export function createUnreadGuard() {
  /** Infinite until the first frame that shows the change. */
  let shownAt = Number.NEGATIVE_INFINITY;
  /** The last early press, or `shownAt`. */
  let waitsSince = shownAt;

  const isUnread = (time: number, risk: Risk) =>
    time - waitsSince < READING_MS[risk] && (risk === "loss" || time - shownAt < MAX_WAIT_MS);

  return {
    /** Something new will show in the next frame. */
    change(): void {
      shownAt = waitsSince = Number.POSITIVE_INFINITY;
    },

    /** Call in every frame, or at least in the first one after a change. */
    showFrame(now: number): void {
      if (shownAt === Number.POSITIVE_INFINITY) shownAt = waitsSince = now;
    },

    /** The least that is still too early to answer; null if everything can be answered. */
    unread: (now: number): Risk | null => RISKS.find((risk) => isUnread(now, risk)) ?? null,

    /**
     * Whether to ignore a press. If it has a risk, that starts the wait anew, so that a series of taps counts as one.
     */
    ignores(pressedAt: number, risk: Risk | null): boolean {
      if (!isUnread(pressedAt, risk ?? "cost")) return false;
      if (risk) waitsSince = Math.max(waitsSince, pressedAt);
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
