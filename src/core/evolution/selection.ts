import type { Pet } from "../../data/pet";
import { trimmedKey } from "../../shared/names";
import { clamp, wrapIndex } from "../../shared/numbers";
import { showMenuFeedback } from "../presentation/screens";
import { forceSave } from "../saving/save-request";
import { hasUnsentActions, queueServerEvolutionAttempt } from "./attempts";
import { ALWAYS_PASS, checkEvolutionCandidate, listEvolutionCandidates } from "./choice";
import { getRequirementState, speciesEntryOfPet } from "./clock";
import { beginEvolutionTarget, clearEvolutionSelection } from "./start";
import { waitForEvolution } from "./waits";

const SYNC_FEEDBACK_MS = 1500;

/** The species that the pet can evolve into now. */
export function getEligibleEvolutionCandidates(pet: Pet): string[] {
  const candidates = listEvolutionCandidates(getRequirementState(pet), speciesEntryOfPet(pet));
  // The player has chosen already, by choosing the host; a royal human also meets the plain human's route.
  return pet.alienLineage?.host ? candidates.slice(0, 1) : candidates;
}

/** Opens the selection screen if there is more than one candidate. */
export function openEvolutionSelection(pet: Pet, candidates: string[]): boolean {
  if (candidates.length <= 1) return false;
  pet.evolutionChoices = candidates;
  pet.evolutionChoiceSelection = clamp(pet.evolutionChoiceSelection, 0, candidates.length - 1);
  pet.screen = "EVOLUTION_SELECT";
  return true;
}

export function moveEvolutionSelection(pet: Pet, step = 1): boolean {
  if (pet.screen !== "EVOLUTION_SELECT" || pet.evolutionChoices.length === 0) return false;
  pet.evolutionChoiceSelection = wrapIndex(pet.evolutionChoiceSelection + step, pet.evolutionChoices.length);
  return true;
}

/** Confirms a choice. It is checked again, because it may have become ineligible since the list opened. */
export function confirmEvolutionSelection(pet: Pet, index = pet.evolutionChoiceSelection): boolean {
  if (pet.screen !== "EVOLUTION_SELECT") return false;
  if (hasUnsentActions(pet)) {
    // The server must judge with the latest care, so keep the list open and send that first.
    showMenuFeedback(pet, "SYNCING", SYNC_FEEDBACK_MS);
    forceSave(pet);
    return true;
  }
  const name = pet.evolutionChoices[clamp(index, 0, pet.evolutionChoices.length - 1)];
  if (!name) return false;

  const isEligible = getEligibleEvolutionCandidates(pet).some(
    (eligible) => trimmedKey(eligible) === trimmedKey(name),
  );
  const needsAuthorization = pet.requiresServerEvolutionAuthorization;
  const random = needsAuthorization ? ALWAYS_PASS : pet.environment.random;
  const target = isEligible
    ? checkEvolutionCandidate(getRequirementState(pet), speciesEntryOfPet(pet), name, random)
    : null;
  clearEvolutionSelection(pet);
  if (!target) {
    waitForEvolution(pet, isEligible ? "chance" : "requirements");
    return true;
  }
  return needsAuthorization ? queueServerEvolutionAttempt(pet, target) : beginEvolutionTarget(pet, target);
}
