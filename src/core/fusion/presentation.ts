import { fusionIntroComponent } from "../../battle/fusion-intro";
import { fusionIntroDuration } from "../../battle/fusion-timing";
import type { FusionIntroFigure, FusionIntros } from "../../data/battle-scene";
import type { PetFields } from "../../data/pet-fields";
import { clamp, numberOrZero } from "../../shared/numbers";

/** A long frame must not skip the animation. */
const MAX_STEP_SECONDS = 0.1;

/** The animation after two pets have become one. */
export interface FusionPresentation {
  readonly elapsed: number;
  readonly duration: number;
  readonly fusions: FusionIntros;
}

export type FusedPets = Record<"source" | "partner" | "result", Partial<FusionIntroFigure>>;

/** Returns null if one of the three has no name. */
export function createFusionPresentation(pets: FusedPets): FusionPresentation | null {
  const [source, partner, result] = [pets.source, pets.partner, pets.result].map((pet) =>
    fusionIntroComponent(pet, null),
  );
  if (!source || !partner || !result) return null;
  const fusions: FusionIntros = {
    player: { recipeId: null, kind: "kinvex", source: "storage", components: [source, partner], result },
    opponent: null,
  };
  return { elapsed: 0, duration: fusionIntroDuration(fusions, { withTamers: false }), fusions };
}

/** Returns null once the presentation has ended. */
export function advanceFusionPresentation(
  shown: FusionPresentation,
  seconds: number,
): FusionPresentation | null {
  const elapsed = shown.elapsed + clamp(numberOrZero(seconds), 0, MAX_STEP_SECONDS);
  return elapsed < shown.duration ? { ...shown, elapsed } : null;
}

/** A view of the pet that is drawn as a battle intro. The pet itself is not changed. */
export function fusionPresentationState(pet: PetFields, { elapsed, fusions }: FusionPresentation): PetFields {
  return Object.assign(Object.create(pet), {
    battleIntroPvp: false,
    battleIntroTimer: elapsed,
    battleIntroFusions: fusions,
    battleIntroShowBanner: false,
  } satisfies Partial<PetFields>);
}
