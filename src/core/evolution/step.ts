import type { Pet, PetUpdateResult } from "../../data/pet";
import { isCrossoverDevicePet, usesDailyRollFields } from "../../shared/device-lines";
import { die } from "../care/death";
import { lacksHost } from "../device-lines/alien-lineage";
import { FATAL_CARE_MISTAKES } from "../device-lines/crossover-device";
import { hasUnsentActions, queueServerEvolutionAttempt, usesManualEvolutionControl } from "./attempts";
import { checkNamedEvolution, rollEvolution, SURE_CHANCE } from "./choice";
import { isEvolutionClockReady, isEvolutionReady, requirementStateOf, speciesOf } from "./clock";
import { eligibleEvolutionsOf, openEvolutionSelection } from "./selection";
import { beginEvolutionTarget, startHatching } from "./start";
import { clearEvolutionWait, shouldAttemptEvolutionNow, waitForEvolution } from "./waits";

const LAST_STAGE = 6;
const LAST_ROLL_STAGE = 8;

/** On the crossover device a grown creature has one chance to evolve. */
const ONE_CHANCE_STAGE = 4;

/** The page of the status window on which the player asks for an evolution. */
export const EVOLUTION_PAGE = 2;

/**
 * The tick's question whether the creature evolves now. It answers what the frame loop has to do, null to end the
 * tick here, or nothing when the tick goes on.
 */
export function stepEvolution(pet: Pet): PetUpdateResult | undefined {
  if (pet.screen !== "GAME" || pet.isDead) return undefined;
  const hatched = finishAuthorizedHatch(pet);
  if (hatched) return hatched;
  if (asksPlayerToHatch(pet)) {
    pet.screen = "STATUS";
    pet.menuPage = EVOLUTION_PAGE;
    return null;
  }
  if (!isDue(pet)) return undefined;
  if (pet.stage === 0) return hatch(pet);
  if (pet.requiresServerEvolutionAuthorization) requestServerEvolution(pet);
  else evolveLocally(pet);
  return null;
}

/** Whether the player may ask for an evolution now. */
export function canRequestManualEvolution(pet: Pet, nowMs = pet.environment.now()): boolean {
  return (
    usesManualEvolutionControl(pet) &&
    !pet.isDead &&
    !pet.isEvolving &&
    canGrow(pet) &&
    !hasUnsentActions(pet) &&
    isEvolutionClockReady(pet, nowMs) &&
    shouldAttemptEvolutionNow(pet) &&
    isEvolutionReady(pet, nowMs)
  );
}

export function requestManualEvolution(pet: Pet): boolean {
  return canRequestManualEvolution(pet) && requestServerEvolution(pet);
}

/** Whether anything comes after the creature's species. */
export function canGrow(pet: Pet): boolean {
  if (pet.zurgoEvolutionWindowExpired) return false;
  const lastStage = usesDailyRollFields(pet) ? LAST_ROLL_STAGE : LAST_STAGE;
  return pet.stage < lastStage || !!speciesOf(pet)?.nextEvolutions?.length;
}

/** The server has named the species, and the egg's last animation has run through. */
function finishAuthorizedHatch(pet: Pet): PetUpdateResult {
  const evolutionTarget = pet._authorizedHatchTarget;
  if (pet.stage !== 0 || !evolutionTarget || !hasBrokenOpen(pet)) return null;
  pet._authorizedHatchTarget = null;
  return { evolve: true, evolutionTarget };
}

function hasBrokenOpen(pet: Pet): boolean {
  return pet._hatchingTriggered && pet.currentAction === "HATCHING_FINAL" && !!pet.currentAnimation?.finished;
}

function asksPlayerToHatch(pet: Pet): boolean {
  return pet.stage === 0 && !pet._hatchingTriggered && canRequestManualEvolution(pet);
}

function isDue(pet: Pet): boolean {
  const isTimeUp = pet.requiresServerEvolutionAuthorization
    ? isEvolutionClockReady(pet, pet.environment.now())
    : pet.evolvedTime >= pet.timeToEvolve;
  const growsAsleep = usesDailyRollFields(pet) || isCrossoverDevicePet(pet);
  return (
    isTimeUp &&
    (!pet.isSleeping || growsAsleep) &&
    !hasUnsentActions(pet) &&
    !usesManualEvolutionControl(pet) &&
    canGrow(pet) &&
    shouldAttemptEvolutionNow(pet)
  );
}

function hatch(pet: Pet): PetUpdateResult | undefined {
  if (pet._hatchingTriggered) return hasBrokenOpen(pet) ? { evolve: true } : undefined;
  if (!pet.requiresServerEvolutionAuthorization) {
    startHatching(pet);
    return null;
  }
  const [first] = eligibleEvolutionsOf(pet);
  if (first) queueServerEvolutionAttempt(pet, first);
  else waitForEvolution(pet);
  return null;
}

function evolveLocally(pet: Pet): void {
  const candidates = eligibleEvolutionsOf(pet);
  if (openEvolutionSelection(pet, candidates)) return;
  const [only] = candidates;
  const target = only && rollEvolution(requirementStateOf(pet), speciesOf(pet), only, pet.environment.random);
  if (target) beginEvolutionTarget(pet, target);
  else missEvolution(pet, candidates.length > 0);
}

/** Asks the server, which rolls any chance itself; true when an attempt waits or the player has to choose. */
function requestServerEvolution(pet: Pet): boolean {
  const candidates = eligibleEvolutionsOf(pet);
  const [first] = candidates;
  if (pet.stage > 0 && openEvolutionSelection(pet, candidates)) return true;
  const target = first && checkNamedEvolution(requirementStateOf(pet), speciesOf(pet), first, SURE_CHANCE);
  if (target) return queueServerEvolutionAttempt(pet, target);
  missEvolution(pet, candidates.length > 0);
  return false;
}

function missEvolution(pet: Pet, hadCandidate: boolean): void {
  if (lacksHost(pet)) {
    waitForEvolution(pet);
  } else if (isCrossoverDevicePet(pet) && pet.stage >= ONE_CHANCE_STAGE) {
    clearEvolutionWait(pet);
    pet.zurgoEvolutionWindowExpired = true;
    pet._needsSave = true;
    if (pet.careMistakes >= FATAL_CARE_MISTAKES) die(pet);
  } else {
    waitForEvolution(pet, hadCandidate ? "chance" : "requirements");
  }
}
