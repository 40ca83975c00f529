/*
 * Decides in each tick whether a pet hatches, evolves, waits or loses its chance. A hatch whose
 * target is set is finished first; after that, a pet that is due goes to the hatching path if it
 * is an egg, and otherwise to a server request or a local roll. Both of these list the candidates,
 * let the player choose if there are several, and treat the lack of a target as a miss. Pets under
 * manual control are never due by themselves: they are requested explicitly and then share the
 * server path.
 */
import { isCrossoverDevicePet, usesDailyRollFields } from "../../data/device-lines";
import type { Pet, PetUpdateResult } from "../../data/pet";
import { EVOLUTION_PAGE } from "../../data/status-pages";
import { die } from "../care/death";
import { FATAL_CARE_MISTAKES, ONE_CHANCE_STAGE } from "../care/fatal-limits";
import { lacksHost } from "../device-lines/alien-lineage";
import {
  hasUnsentActions,
  isChangingSpecies,
  queueServerEvolutionAttempt,
  usesManualEvolutionControl,
} from "./attempts";
import { ALWAYS_PASS, checkEvolutionCandidate, rollEvolution } from "./choice";
import { getRequirementState, isEvolutionClockReady, isEvolutionReady, speciesEntryOfPet } from "./clock";
import { getEligibleEvolutionCandidates, openEvolutionSelection } from "./selection";
import { beginEvolutionTarget, startHatching } from "./start";
import { clearEvolutionWait, shouldAttemptEvolutionNow, waitForEvolution } from "./waits";

const LAST_STAGE = 6;
const LAST_ROLL_STAGE = 8;

/**
 * The evolution step of a tick. Returns a result for the frame loop, null to end the tick, or undefined to
 * continue it.
 */
export function stepEvolution(pet: Pet): PetUpdateResult | undefined {
  if (pet.screen !== "GAME" || pet.isDead || pet._wendalBaseForm) return undefined;
  if (pet._pendingStoryEvolution) return undefined;
  // Comes before the isDue check, so that a hatch with a set target completes whatever the clock
  // says. It also keeps that target in the result, which hatch would leave out.
  const hatched = finishAuthorizedHatch(pet);
  if (hatched) return hatched;
  if (shouldPromptToHatch(pet)) {
    // Leaving the GAME screen also stops this step at its first check, so the prompt does not come
    // again until the player is back there.
    pet.screen = "STATUS";
    pet.menuPage = EVOLUTION_PAGE;
    return null;
  }
  if (!isDue(pet)) return undefined;
  if (pet.stage === 0) return hatch(pet);
  if (pet.requiresServerEvolutionAuthorization) requestServerEvolutionAttempt(pet);
  else evolveLocally(pet);
  return null;
}

/** Whether an evolution has been requested, or would be in the next tick of a pet that the player is watching. */
export function isEvolutionDue(pet: Pet): boolean {
  if (pet.isDead || pet.isPaused) return false;
  // An open selection list has to be tested here, because the GAME check below would reject it.
  if (isChangingSpecies(pet) || pet.screen === "EVOLUTION_SELECT") return true;
  return pet.screen === "GAME" && !pet._wendalBaseForm && isDue(pet);
}

/**
 * The screen is not checked, so a request still works from the status page that the hatch prompt
 * opens.
 */
export function canRequestManualEvolution(pet: Pet, nowMs = pet.environment.now()): boolean {
  return (
    usesManualEvolutionControl(pet) &&
    !pet.isDead &&
    !pet.isEvolving &&
    !pet._authorizedHatchTarget &&
    canEvolveFurther(pet) &&
    !hasUnsentActions(pet) &&
    isEvolutionClockReady(pet, nowMs) &&
    shouldAttemptEvolutionNow(pet) &&
    isEvolutionReady(pet, nowMs)
  );
}

export function requestManualEvolution(pet: Pet): boolean {
  return canRequestManualEvolution(pet) && requestServerEvolutionAttempt(pet);
}

/** False once the pet has reached its final form or missed its only attempt. */
export function canEvolveFurther(pet: Pet): boolean {
  if (pet.zurgoEvolutionWindowExpired) return false;
  const lastStage = usesDailyRollFields(pet) ? LAST_ROLL_STAGE : LAST_STAGE;
  // The routes matter only from the last stage on. With a limit of 6, a stage 5 pet passes even
  // without routes, while a stage 6 pet passes only if its species lists a next evolution.
  return pet.stage < lastStage || !!speciesEntryOfPet(pet)?.nextEvolutions?.length;
}

/** Completes a hatch once its target is set and the final hatching animation has ended. */
function finishAuthorizedHatch(pet: Pet): PetUpdateResult {
  const evolutionTarget = pet._authorizedHatchTarget;
  if (pet.stage !== 0 || !evolutionTarget || !isHatchAnimationDone(pet)) return null;
  // Cleared before returning, so that the same hatch is not reported again in the next tick.
  pet._authorizedHatchTarget = null;
  return { evolve: true, evolutionTarget };
}

function isHatchAnimationDone(pet: Pet): boolean {
  return pet._hatchingTriggered && pet.currentAction === "HATCHING_FINAL" && !!pet.currentAnimation?.finished;
}

function shouldPromptToHatch(pet: Pet): boolean {
  return pet.stage === 0 && !pet._hatchingTriggered && canRequestManualEvolution(pet);
}

function isDue(pet: Pet): boolean {
  // With server authorization the environment's current time decides; otherwise it is the
  // evolvedTime that the pet has built up.
  const isTimeUp = pet.requiresServerEvolutionAuthorization
    ? isEvolutionClockReady(pet, pet.environment.now())
    : pet.evolvedTime >= pet.timeToEvolve;
  const evolvesAsleep = usesDailyRollFields(pet) || isCrossoverDevicePet(pet);
  return (
    isTimeUp &&
    (!pet.isSleeping || evolvesAsleep) &&
    !hasUnsentActions(pet) &&
    !usesManualEvolutionControl(pet) &&
    canEvolveFurther(pet) &&
    shouldAttemptEvolutionNow(pet)
  );
}

function hatch(pet: Pet): PetUpdateResult | undefined {
  // Until the animation ends, undefined lets the rest of the tick run. The result names no target,
  // unlike that of finishAuthorizedHatch.
  if (pet._hatchingTriggered) return isHatchAnimationDone(pet) ? { evolve: true } : undefined;
  if (!pet.requiresServerEvolutionAuthorization) {
    startHatching(pet);
    return null;
  }
  // An egg takes the first candidate; the selection screen is not opened for it.
  const [first] = getEligibleEvolutionCandidates(pet);
  if (first) queueServerEvolutionAttempt(pet, first);
  else waitForEvolution(pet);
  return null;
}

function evolveLocally(pet: Pet): void {
  const candidates = getEligibleEvolutionCandidates(pet);
  // Once the list is open, confirmEvolutionSelection takes over and makes the roll. With no
  // candidates the code goes on, and the empty target counts as a miss.
  if (openEvolutionSelection(pet, candidates)) return;
  const [only] = candidates;
  const target =
    only && rollEvolution(getRequirementState(pet), speciesEntryOfPet(pet), only, pet.environment.random);
  if (target) beginEvolutionTarget(pet, target);
  else missEvolution(pet, candidates.length > 0);
}

/** The server rolls any chance itself. Returns true if a request was queued or the selection screen opened. */
function requestServerEvolutionAttempt(pet: Pet): boolean {
  const candidates = getEligibleEvolutionCandidates(pet);
  const [first] = candidates;
  // The stage check keeps eggs off the selection screen when a manual request brings them here.
  if (pet.stage > 0 && openEvolutionSelection(pet, candidates)) return true;
  const target =
    first && checkEvolutionCandidate(getRequirementState(pet), speciesEntryOfPet(pet), first, ALWAYS_PASS);
  if (target) return queueServerEvolutionAttempt(pet, target);
  missEvolution(pet, candidates.length > 0);
  return false;
}

function missEvolution(pet: Pet, hadCandidate: boolean): void {
  // Tested first, so that a pet without a host keeps waiting even at the one-chance stage, where
  // it would otherwise lose its attempt.
  if (lacksHost(pet)) {
    waitForEvolution(pet);
  } else if (isCrossoverDevicePet(pet) && pet.stage >= ONE_CHANCE_STAGE) {
    clearEvolutionWait(pet);
    // From here on canEvolveFurther returns false, which blocks both isDue and manual requests.
    // The flag is not copied to a successor on evolution.
    pet.zurgoEvolutionWindowExpired = true;
    pet._needsSave = true;
    if (pet.careMistakes >= FATAL_CARE_MISTAKES) die(pet);
  } else {
    // The reason tells a failed attempt with a candidate from having none that qualified.
    waitForEvolution(pet, hadCandidate ? "chance" : "requirements");
  }
}
