/*
 * Decides whether a pet may take another form and stores the outcome. An attempt first passes the
 * device check, the comparison with the stored pet and the waiting times, each of which ends it
 * with a conflict. The game's own rules then judge a live VPet and roll the chance. Two outcomes
 * are written: an evolution through petUpdates, or a cooldown after a failed roll.
 */
import { listEvolutionCandidates, rollEvolution } from "../../src/core/evolution/choice";
import { getRequirementState, speciesEntryOfPet } from "../../src/core/evolution/clock";
import { CHANCE_RETRY_SECONDS } from "../../src/core/evolution/timing";
import type { VPet } from "../../src/core/vpet";
import type { EvolutionMode } from "../../src/data/pet-fields";
import { trimmedKey } from "../../src/shared/names";
import type { Random } from "../../src/shared/random";
import { conflict, staleStateError } from "../errors";
import type { DeviceControl } from "./devices";
import type { PetUpdates } from "./pet-updates";
import type { LoadedPet, PetResponse, Pets } from "./pets";

/**
 * What the page believed about the pet when it asked. The source name, the time of change and the
 * revision must match the stored pet; the target only picks one of the candidates that the rules
 * allow.
 */
export interface EvolutionRequest {
  sourceName: string;
  targetName: string;
  identityChangedAt: string;
  stateRevision: number;
  trigger: "manual" | "automatic";
}

export interface EvolutionDeps {
  pets: Pets;
  petUpdates: PetUpdates;
  devices: DeviceControl;
  evolutionModeOf(accountId: number): EvolutionMode;
  now(): number;
  random: Random;
  /**
   * Also caps the rest after a failed roll; with 0 the pet may try again at once.
   */
  maxWaitSeconds: number;
}

export type AttemptEvolution = ReturnType<typeof createEvolution>;

/** Validates evolution attempts and commits the successful ones. */
export function createEvolution(deps: EvolutionDeps) {
  const { pets, petUpdates, devices, now, random } = deps;

  return function attempt(
    { accountId, deviceId, petId }: { accountId: number; deviceId: string; petId: number },
    request: EvolutionRequest,
  ): object {
    devices.check(accountId, deviceId);
    const pet = pets.load(accountId, petId);
    assertCurrent(pet, request);
    assertReady(pet, request);

    // The rules need a living pet with its current age. evolvedTime is in seconds and the clock in
    // milliseconds, so a save from 90,000 ms ago adds 90 seconds.
    const vpet = petUpdates.open(pet);
    // The client has kept running since its last save.
    vpet.evolvedTime += (now() - pet.savedAt) / 1000;

    // The species that gets stored is the one roll returns, not the name in the request. Unmet
    // requirements throw inside roll, so null means bad luck alone.
    const target = roll(vpet, request.targetName);
    if (target) return committed(petUpdates.evolve(pet, target), target, now());
    const nextEvolutionAt = now() + Math.min(CHANCE_RETRY_SECONDS, deps.maxWaitSeconds) * 1000;
    // Goes to the authority and leaves the revision alone, so the page can repeat its request with
    // the same stateRevision after the rest.
    pets.updateAuthority(pet, { nextEvolutionAt });
    return { outcome: "failed", petId, stateRevision: pet.revision, ...nextAttempt(nextEvolutionAt) };
  };

  function assertReady({ accountId, authority }: LoadedPet, { trigger }: EvolutionRequest): void {
    const readyAt = Date.parse(authority.identity.evolutionReadyAt);
    if (now() < readyAt)
      throw conflict("PET_EVOLUTION_TOO_EARLY", "It is too early to evolve", nextAttempt(readyAt));
    // A wait of its own, set by a failed roll and independent of the one in the identity. At
    // exactly nextEvolutionAt the attempt is allowed.
    if (now() < authority.nextEvolutionAt) {
      const message = "This Ombrix has to rest before it tries again";
      throw conflict("PET_EVOLUTION_CHANCE_COOLDOWN", message, nextAttempt(authority.nextEvolutionAt));
    }
    // Comes last, so the player is asked to confirm only when both waits are over.
    if (trigger === "automatic" && deps.evolutionModeOf(accountId) === "manual") {
      throw conflict("PET_EVOLUTION_MANUAL_CONFIRMATION_REQUIRED", "This Ombrix evolves when you ask it to");
    }
  }

  /** Returns the resulting species, or null if the chance roll fails. */
  function roll(vpet: VPet, targetName: string): string | null {
    const state = getRequirementState(vpet);
    const species = speciesEntryOfPet(vpet);
    // A dead pet has no candidates and so ends in the same conflict as one that misses a
    // requirement.
    const candidate = vpet.isDead
      ? undefined
      : listEvolutionCandidates(state, species).find(isNamed(targetName));
    if (!candidate)
      throw conflict("PET_EVOLUTION_REQUIREMENTS_CONFLICT", "This Ombrix is not ready to evolve");
    return rollEvolution(state, species, candidate, random);
  }
}

function assertCurrent(
  { revision, authority: { identity, storedAt } }: LoadedPet,
  { sourceName, identityChangedAt, stateRevision }: EvolutionRequest,
): void {
  // The name alone would not do: a pet that was reborn and grew into the same species again
  // differs only in its time of change.
  const isSame = isNamed(sourceName)(identity.speciesName) && identityChangedAt === identity.changedAt;
  if (!isSame) {
    throw conflict("PET_EVOLUTION_ATTEMPT_IDENTITY_CONFLICT", "This Ombrix has already changed form");
  }
  if (storedAt) throw conflict("PET_EVOLUTION_ATTEMPT_IDENTITY_CONFLICT", "This Ombrix is in the storage");
  // Checked after the identity, so a pet that has evolved is reported as changed and not merely as
  // out of date.
  if (stateRevision !== revision) throw staleStateError();
}

function nextAttempt(at: number): { nextAttemptAt: string } {
  return { nextAttemptAt: new Date(at).toISOString() };
}

/**
 * Ignores case and outer blanks on both sides. It returns a function so that it can serve as the
 * test in find.
 */
function isNamed(name: string): (other: string) => boolean {
  return (other) => trimmedKey(other) === trimmedKey(name);
}

/**
 * Takes the pet as it is after the evolution, so the id carries the new revision: pet 7 at
 * revision 3 gives evolution-7-3.
 */
function committed(pet: PetResponse, targetName: string, now: number): object {
  return {
    id: `evolution-${pet.id}-${pet.stateRevision}`,
    petId: pet.id,
    outcome: "authorized",
    targetName,
    committed: true,
    consumedAt: new Date(now).toISOString(),
    stateRevision: pet.stateRevision,
    pet,
  };
}
