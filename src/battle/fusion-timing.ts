import type { FusionIntroDescriptor, FusionIntros } from "../data/battle-scene";

/** All times are in seconds. */
const TAMERS_ONLY_SECONDS = 1.65;
const TAMER_INTRO_SECONDS = 1.05;
/** The result holds for three seconds, and then under the start banner. */
const RESULT_SECONDS = 3.5;

export const OMBRIQUORL_INTRO_TIMING = {
  componentSeconds: 0.9,
  effectSeconds: 0.55,
  curtainSeconds: 0.8,
} as const;

export const KINVEX_INTRO_TIMING = {
  slideSeconds: 0.38,
  glowSeconds: 0.34,
  flashSeconds: 0.5,
  depthSeconds: 0.65,
  orbitSeconds: 1.6,
  mergeSeconds: 1.15,
} as const;

const OMBRIMEMORY_INTRO_TIMING = { evolutionSeconds: 3.69 } as const;

/** The phases of one side's transformation, from its start. A phase that a kind lacks has no length. */
export interface FusionTimeline {
  /** Per component. */
  componentSeconds: number;
  componentEnd: number;
  orbitEnd: number;
  /** For a pair, the effect is the merge. */
  effectEnd: number;
  curtainEnd: number;
  duration: number;
}

interface PhaseLengths {
  component?: number;
  orbit?: number;
  effect: number;
  curtain?: number;
}

const [multi, pair] = [OMBRIQUORL_INTRO_TIMING, KINVEX_INTRO_TIMING];
const PHASES: Record<FusionIntroDescriptor["kind"], PhaseLengths> = {
  ombriquorl: {
    component: multi.componentSeconds,
    effect: multi.effectSeconds,
    curtain: multi.curtainSeconds,
  },
  kinvex: {
    component: pair.slideSeconds + pair.glowSeconds + pair.depthSeconds,
    orbit: pair.orbitSeconds,
    effect: pair.mergeSeconds,
  },
  ombrimemory: { effect: OMBRIMEMORY_INTRO_TIMING.evolutionSeconds },
};

export function fusionKindTimeline({ kind, components }: FusionIntroDescriptor): FusionTimeline {
  const { component: componentSeconds = 0, orbit = 0, effect, curtain = 0 } = PHASES[kind];
  const componentEnd = componentSeconds * Math.max(1, components.length);
  const orbitEnd = componentEnd + orbit;
  const effectEnd = orbitEnd + effect;
  const curtainEnd = effectEnd + curtain;
  return {
    componentSeconds,
    componentEnd,
    orbitEnd,
    effectEnd,
    curtainEnd,
    duration: curtainEnd + RESULT_SECONDS,
  };
}

/** The transformations start together, after the tamers if they are shown. The intro lasts as long as the longer. */
export function planFusionIntroTimeline(fusions: FusionIntros | null, { withTamers = true } = {}) {
  const sides = [fusions?.player, fusions?.opponent].flatMap((fusion) => fusion ?? []);
  if (sides.length === 0) return { transformationStart: TAMERS_ONLY_SECONDS, duration: TAMERS_ONLY_SECONDS };
  const transformationStart = withTamers ? TAMER_INTRO_SECONDS : 0;
  const longest = Math.max(...sides.map((fusion) => fusionKindTimeline(fusion).duration));
  return { transformationStart, duration: transformationStart + longest };
}

export function fusionIntroDuration(fusions: FusionIntros | null, options?: { withTamers: boolean }): number {
  return planFusionIntroTimeline(fusions, options).duration;
}
