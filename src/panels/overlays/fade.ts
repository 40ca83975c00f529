import { clamp } from "../../shared/numbers";

/** A panel that is coming or going: one picture fades to black, then the other one out of it. */
export interface PanelTransition {
  phase: "in" | "out";
  startedAt: number;
  duration: number;
}

export interface FadeState {
  /** Else the creature's screen is seen. */
  showsPanel: boolean;
  blackAlpha: number;
}

export function overlayFadeState(transition: PanelTransition | null, now: number): FadeState {
  if (!transition) return { showsPanel: true, blackAlpha: 0 };
  const { phase, startedAt, duration } = transition;
  const progress = clamp((now - startedAt) / Math.max(1, duration), 0, 1);
  const isFirstHalf = progress < 0.5;
  const eased = 1 - (1 - (2 * progress - (isFirstHalf ? 0 : 1))) ** 3;
  return {
    showsPanel: isFirstHalf === (phase === "out"),
    blackAlpha: isFirstHalf ? eased : 1 - eased,
  };
}
