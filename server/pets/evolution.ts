import { listEvolutionCandidates, rollEvolution } from "../../src/core/evolution/choice";
import { requirementStateOf, speciesOf } from "../../src/core/evolution/clock";
import { continueLife } from "../../src/core/evolution/successors";
import { CHANCE_RETRY_SECONDS } from "../../src/core/evolution/timing";
import type { VPet } from "../../src/core/vpet";
import type { EvolutionMode } from "../../src/data/pet-fields";
import { trimmedKey } from "../../src/shared/names";
import type { Random } from "../../src/shared/random";
import type { Purses } from "../economy/purse";
import { refusal, staleCopy } from "../refusals";
import type { Creatures } from "./creatures";
import type { DeviceControl } from "./devices";
import type { Identities } from "./identities";
import type { LoadedPet, PetAnswer, Pets } from "./pets";

export interface EvolutionRequest {
  sourceName: string;
  targetName: string;
  identityChangedAt: string;
  stateRevision: number;
  trigger: "manual" | "automatic";
}

export interface EvolutionDeps {
  pets: Pets;
  purses: Purses;
  creatures: Creatures;
  identities: Identities;
  devices: DeviceControl;
  evolutionModeOf(accountId: number): EvolutionMode;
  albumOf(accountId: number, rosterId: string): string[];
  now(): number;
  random: Random;
  longestWaitSeconds: number;
}

export type AttemptEvolution = ReturnType<typeof createEvolution>;

/** Decides whether a creature evolves, and lets it. */
export function createEvolution(deps: EvolutionDeps) {
  const { pets, purses, creatures, identities, devices, now, random } = deps;

  return function attempt(
    { accountId, deviceId, petId }: { accountId: number; deviceId: string; petId: number },
    request: EvolutionRequest,
  ): object {
    devices.check(accountId, deviceId);
    const pet = pets.load(accountId, petId);
    refuseOutdated(pet, request);
    refuseEarly(pet, request);

    const { speciesName } = pet.authority.identity;
    const creature = creatures.bringToLife(pet.state, speciesName);
    if (!creature) throw refusal("PET_EVOLUTION_REQUIREMENTS_UNVERIFIED", "This species is not known here");
    creature._fieldGuideUnlocks = deps.albumOf(accountId, creature.rosterId);
    // The page is ahead of its last save by as much as has passed since.
    creature.evolvedTime += (now() - pet.savedAt) / 1000;

    const target = roll(creature, request.targetName);
    if (target) return evolve(pet, creature, target);
    const nextEvolutionAt = now() + Math.min(CHANCE_RETRY_SECONDS, deps.longestWaitSeconds) * 1000;
    pets.note(pet, { nextEvolutionAt });
    return { outcome: "failed", petId, stateRevision: pet.revision, ...nextAttempt(nextEvolutionAt) };
  };

  function refuseEarly({ accountId, authority }: LoadedPet, { trigger }: EvolutionRequest): void {
    const readyAt = Date.parse(authority.identity.evolutionReadyAt);
    if (now() < readyAt)
      throw refusal("PET_EVOLUTION_TOO_EARLY", "It is too early to evolve", nextAttempt(readyAt));
    if (now() < authority.nextEvolutionAt) {
      const message = "This Ombrix has to rest before it tries again";
      throw refusal("PET_EVOLUTION_CHANCE_COOLDOWN", message, nextAttempt(authority.nextEvolutionAt));
    }
    if (trigger === "automatic" && deps.evolutionModeOf(accountId) === "manual") {
      throw refusal("PET_EVOLUTION_MANUAL_CONFIRMATION_REQUIRED", "This Ombrix evolves when you ask it to");
    }
  }

  /** The species that comes of it; null when the chance has failed. */
  function roll(creature: VPet, targetName: string): string | null {
    const state = requirementStateOf(creature);
    const species = speciesOf(creature);
    const candidate = creature.isDead
      ? undefined
      : listEvolutionCandidates(state, species).find(isNamed(targetName));
    if (!candidate)
      throw refusal("PET_EVOLUTION_REQUIREMENTS_CONFLICT", "This Ombrix is not ready to evolve");
    return rollEvolution(state, species, candidate, random);
  }

  function evolve(pet: LoadedPet, creature: VPet, targetName: string): object {
    const next = creatures.build(pet.state, targetName);
    const species = next && speciesOf(next);
    if (!species) throw new Error(`The catalogue has no ${targetName}`);
    continueLife(next, creature);
    const identity = identities.begin(species);
    const answer = pets.write(pet, { ...next.toState() }, purses.read(pet.accountId), {
      identity,
      nextEvolutionAt: 0,
    });
    return committed(answer, species.name, now());
  }
}

function refuseOutdated(
  { revision, authority: { identity } }: LoadedPet,
  { sourceName, identityChangedAt, stateRevision }: EvolutionRequest,
): void {
  const isSame = isNamed(sourceName)(identity.speciesName) && identityChangedAt === identity.changedAt;
  if (!isSame) {
    throw refusal("PET_EVOLUTION_ATTEMPT_IDENTITY_CONFLICT", "This Ombrix has become another one meanwhile");
  }
  if (stateRevision < revision) throw staleCopy();
}

function nextAttempt(at: number): { nextAttemptAt: string } {
  return { nextAttemptAt: new Date(at).toISOString() };
}

function isNamed(name: string): (other: string) => boolean {
  return (other) => trimmedKey(other) === trimmedKey(name);
}

function committed(pet: PetAnswer, targetName: string, now: number): object {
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
