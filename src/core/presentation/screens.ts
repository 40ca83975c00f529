import type { Pet } from "../../data/pet";
import type { PetScreen } from "../../data/screens";
import { checkState } from "./actions";
import { queueSound } from "./sounds";

const FEEDBACK_MS = 650;
/** For a failure that arrives some time after the press, and for the server's reasons, which are sentences. */
export const FAILURE_FEEDBACK_MS = 2500;
const FADES_PER_SECOND = 2;

export function showMenuFeedback(pet: Pet, text: string, durationMs = FEEDBACK_MS): void {
  pet.menuFeedback = text;
  pet.menuFeedbackUntil = pet.environment.now() + Math.max(0, durationMs || 0);
  queueSound(pet, "Event");
}

/** Fades to a screen. A running fade-in reverses for a new target; during a fade-out the call is ignored. */
export function startTransition(pet: Pet, screen: PetScreen): void {
  if (pet.transitionDirection === 1) return;
  if (pet.transitionDirection === -1 && pet.transitionTarget === screen) return;
  if (pet.transitionDirection === 0) pet.transitionAlpha = 0;
  pet.transitionTarget = screen;
  pet.transitionDirection = 1;
}

export function advanceTransition(pet: Pet, dt: number): void {
  if (pet.transitionDirection === 0) return;
  pet.transitionAlpha += pet.transitionDirection * dt * FADES_PER_SECOND;
  if (pet.transitionDirection === 1 && pet.transitionAlpha >= 1) {
    pet.transitionAlpha = 1;
    pet.transitionDirection = -1;
    if (pet.transitionTarget) pet.screen = pet.transitionTarget;
    checkState(pet);
  } else if (pet.transitionDirection === -1 && pet.transitionAlpha <= 0) {
    pet.transitionAlpha = 0;
    pet.transitionDirection = 0;
    pet.transitionTarget = null;
  }
}
