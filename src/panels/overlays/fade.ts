import { clamp } from "../../shared/numbers";

/** A panel opening or closing: the old screen fades to black, then the new one fades in. */
export interface PanelTransition {
  phase: "in" | "out";
  startedAt: number;
  duration: number;
}

export interface FadeState {
  /** False while the pet's screen is showing instead. */
  showsPanel: boolean;
  blackAlpha: number;
}

export function overlayFadeState(transition: PanelTransition | null, monotonicNow: number): FadeState {
  if (!transition) return { showsPanel: true, blackAlpha: 0 };
  const { phase, startedAt, duration } = transition;
  const progress = clamp((monotonicNow - startedAt) / Math.max(1, duration), 0, 1);
  const isFirstHalf = progress < 0.5;
  const eased = 1 - (1 - (2 * progress - (isFirstHalf ? 0 : 1))) ** 3;
  return {
    showsPanel: isFirstHalf === (phase === "out"),
    blackAlpha: isFirstHalf ? eased : 1 - eased,
  };
}
