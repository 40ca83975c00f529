/** A press on something scrollable. Whether it was a tap is known only on release. */
export interface HeldPress {
  tap?(): void;
  /** Scrolls by `step` canvas pixels; up is positive. */
  drag(step: number): void;
}
