import type { Pet } from "../../data/pet";
import { trimmedKey } from "../../shared/names";
import { clamp, wrapIndex } from "../../shared/numbers";
import { hasUnsentActions, queueServerEvolutionAttempt } from "./attempts";
import { checkNamedEvolution, listEvolutionCandidates, SURE_CHANCE } from "./choice";
import { requirementStateOf, speciesOf } from "./clock";
import { beginEvolutionTarget, closeEvolutionSelection } from "./start";
import { waitForEvolution } from "./waits";

/** Everything the creature may become now. */
export function eligibleEvolutionsOf(pet: Pet): string[] {
  return listEvolutionCandidates(requirementStateOf(pet), speciesOf(pet));
}

/** Lets the player choose when there is more than one way on. */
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

/** Takes the choice at the index, else the selected one. It may have closed since the list was opened. */
export function confirmEvolutionSelection(pet: Pet, index = pet.evolutionChoiceSelection): boolean {
  if (pet.screen !== "EVOLUTION_SELECT" || hasUnsentActions(pet)) return false;
  const name = pet.evolutionChoices[clamp(index, 0, pet.evolutionChoices.length - 1)];
  if (!name) return false;

  const isOpen = eligibleEvolutionsOf(pet).some((open) => trimmedKey(open) === trimmedKey(name));
  const isServers = pet.requiresServerEvolutionAuthorization;
  const random = isServers ? SURE_CHANCE : pet.environment.random;
  const target = isOpen ? checkNamedEvolution(requirementStateOf(pet), speciesOf(pet), name, random) : null;
  closeEvolutionSelection(pet);
  if (!target) {
    waitForEvolution(pet, isOpen ? "chance" : "requirements");
    return true;
  }
  return isServers ? queueServerEvolutionAttempt(pet, target) : beginEvolutionTarget(pet, target);
}
