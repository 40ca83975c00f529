/*
 * Drives whole pets through evolution, with and without server authorisation, and through rebirth.
 * Each test builds a pet that is due, sets its routes and counters, then ticks it and reads the
 * outcome from its fields or the update result. The test environment supplies the clock and the
 * random draws, so cooldowns and rolls are exact. With a server, an attempt has to be drained,
 * resolved and then begun, in that order.
 */
import { describe, expect, it } from "vitest";
import type { PetUpdateResult } from "../../data/pet";
import type { EvolutionRoute, SpeciesEntry } from "../../data/rosters";
import { TEST_SPECIES, type TestEnvironment, testEnvironment, testPet } from "../testing";
import type { VPet } from "../vpet";
import { confirmEvolutionSelection, moveEvolutionSelection } from "./selection";

const FOUR_HOURS = 14_400;

/** Updates in 0.1 s steps until a tick returns something other than a save request. */
function run(pet: VPet, seconds: number): PetUpdateResult {
  // Save requests are dropped along the way; null means that the time ran out with no other
  // result.
  for (let elapsed = 0; elapsed < seconds; elapsed += 0.1) {
    const result = pet.update(0.1);
    if (result && !("needsSave" in result)) return result;
  }
  return null;
}

/** A pet with these routes that is due to evolve. */
function duePet(
  nextEvolutions: EvolutionRoute[],
  state: Partial<VPet> = {},
  environment?: TestEnvironment,
): VPet {
  // Only Brindle's routes are replaced, so the targets keep their normal entries.
  const change = (species: SpeciesEntry) =>
    species.name === "Brindle" ? { ...species, nextEvolutions } : species;
  const pet = testPet("Brindle", { roster: { ombrixData: TEST_SPECIES.map(change) }, environment, state });
  // This is set after construction because the time to evolve is read from the finished pet.
  return Object.assign(pet, { evolvedTime: pet.timeToEvolve });
}

/**
 * The range overlaps the next route's: with 0 to 3 care mistakes both are open, with 4 or 5 only
 * Slouch is.
 */
const careful: EvolutionRoute = { name: "Gallowan", requirements: { careMistakes: [0, 3] } };
const early: EvolutionRoute = { name: "Slouch", requirements: { careMistakes: [0, 5] } };
/**
 * Passes on a draw of 0.4 and fails on 0.6.
 */
const lucky: EvolutionRoute = { name: "Fenwick", requirements: { randomChance: 0.5 } };
const fallback: EvolutionRoute = { name: "Slouch", requirements: { fallback: true } };
/**
 * Needs both the area and 2 or 3 care mistakes, so a pet with neither has to wait.
 */
const blocked: EvolutionRoute = { name: "Gallowan", requirements: { clearArea: 1, careMistakes: [2, 3] } };

describe("a pet without server authorisation", () => {
  it("hatches when due, after the hatching animation", () => {
    const egg = testPet("Mossegg");
    // The animation is still running after 4.8 s, so there is no result yet.
    expect(run(egg, 4.8)).toBeNull();
    expect(egg.currentAction).toBe("HATCHING");
    expect(run(egg, 10)).toEqual({ evolve: true });
    // The result for this egg names no target, so the species is looked up separately.
    expect(egg.checkEvolutionRequirements()).toBe("Pimble");
  });

  it("advances the evolution animation only while presentation is allowed", () => {
    const pet = duePet([careful]);
    pet.update(0.1);
    expect(pet).toMatchObject({ isEvolving: true, currentAction: "EVOLVING" });
    // If these 60 s counted, the animation would be over and the next run would return a result
    // instead of null.
    expect(pet.update(60, { allowEvolutionPresentation: false })).toBeNull();
    expect(run(pet, 3.6)).toBeNull();
    expect(run(pet, 0.2)).toEqual({ evolve: true, evolutionTarget: "Gallowan" });
  });

  it("waits for a requirement to change, and notices it at once", () => {
    const pet = duePet([blocked]);
    pet.update(0.1);
    expect(pet._evolutionWaitReason).toBe("requirements");
    run(pet, 5);
    expect(pet.isEvolving).toBe(false);

    // Both conditions are now met, and a single tick is enough to pick the target.
    pet.maxPathUnlocked = 2;
    pet.careMistakes = 2;
    pet.update(0.1);
    expect(pet.evolutionTargetName).toBe("Gallowan");
  });

  it("retries a failed roll after four hours", () => {
    const environment = testEnvironment();
    const pet = duePet([lucky], {}, environment);
    environment.draw(0.6);
    // A tick of 0 s leaves only the environment's clock to move time, which lets the cooldown be
    // tested to the second.
    pet.update(0);
    expect(pet._evolutionWaitReason).toBe("chance");

    // One second short of the cooldown nothing may happen; the last second then allows a new roll,
    // and 0.4 is below 0.5.
    environment.pass(FOUR_HOURS - 1);
    pet.update(0);
    expect(pet.isEvolving).toBe(false);
    environment.pass(1);
    environment.draw(0.4);
    pet.update(0);
    expect(pet.evolutionTargetName).toBe("Fenwick");
  });

  it("uses the fallback route when the roll fails", () => {
    const environment = testEnvironment();
    // Fenwick is the only candidate, since a fallback is not listed beside a met route. That is
    // the case in which `rollEvolution` turns to the fallback.
    const pet = duePet([lucky, fallback], {}, environment);
    environment.draw(0.6);
    pet.update(0);
    expect(pet.evolutionTargetName).toBe("Slouch");
  });

  it("lets the player choose among several targets and rechecks the choice", () => {
    const pet = duePet([careful, early]);
    pet.update(0.1);
    expect(pet).toMatchObject({ screen: "EVOLUTION_SELECT", evolutionChoices: ["Gallowan", "Slouch"] });
    // Two moves over two choices wrap round to Gallowan. Four care mistakes are outside its range
    // of 0 to 3, so the confirmed choice fails the recheck.
    moveEvolutionSelection(pet);
    moveEvolutionSelection(pet);
    pet.careMistakes = 4;
    expect(confirmEvolutionSelection(pet)).toBe(true);
    expect(pet).toMatchObject({ screen: "GAME", isEvolving: false, _evolutionWaitReason: "requirements" });

    // Five mistakes leave Slouch as the only open route, so it is taken without another selection.
    pet.careMistakes = 5;
    pet.update(0.1);
    expect(pet.evolutionTargetName).toBe("Slouch");
  });

  it("gets one attempt on the crossover device, and dies on a miss with five care mistakes", () => {
    // Both values miss the blocked route's range of 2 to 3, so the window expires either way; only
    // the fifth mistake is fatal.
    const miss = (careMistakes: number) => {
      const pet = duePet([blocked], { rosterId: "zurgo", stage: 4, careMistakes });
      pet.update(0.1);
      return { expired: pet.zurgoEvolutionWindowExpired, isDead: pet.isDead };
    };
    expect(miss(4)).toEqual({ expired: true, isDead: false });
    expect(miss(5)).toEqual({ expired: true, isDead: true });
  });
});

describe("a pet with server authorisation", () => {
  const NOON = testEnvironment().now();
  // The ready time is 1 ms in the past, so the server's clock never holds these pets back. `state`
  // is spread last and can override it.
  const authorized = (state: Partial<VPet> = {}): Partial<VPet> => ({
    requiresServerEvolutionAuthorization: true,
    _serverCompetitiveIdentity: { verified: true, evolutionReadyAt: new Date(NOON - 1).toISOString() },
    ...state,
  });

  it("sends one request at a time and honours the server's retry delay", () => {
    const environment = testEnvironment();
    const pet = duePet([lucky], authorized(), environment);
    pet.update(0.1);
    expect(pet.drainServerEvolutionAttempt()).toBe("Fenwick");
    // The first request is drained but unanswered, so another tick must not queue a second.
    pet.update(0.1);
    expect(pet.drainServerEvolutionAttempt()).toBeNull();

    pet.resolveServerEvolutionAttempt({ retryAfterSeconds: 60 });
    // At 59 of the 60 seconds the pet still holds back; one more second brings the same request
    // again.
    environment.pass(59);
    pet.update(0.1);
    expect(pet.drainServerEvolutionAttempt()).toBeNull();
    environment.pass(1);
    pet.update(0.1);
    expect(pet.drainServerEvolutionAttempt()).toBe("Fenwick");

    // The server's consent does not start the animation by itself; `beginEvolutionTarget` does.
    expect(pet.resolveServerEvolutionAttempt({ authorized: true })).toBe(true);
    pet.beginEvolutionTarget("Fenwick", { serverAuthorized: true });
    expect(pet.isEvolving).toBe(true);
  });

  it("waits until pending care actions are sent", () => {
    const pet = duePet([careful], authorized());
    pet._pendingCareActions = [{ id: "meal", sequence: 1, type: "feed-meat", occurredAt: NOON, payload: {} }];
    pet.update(0.1);
    // The empty wait reason shows that the pet is not parked for requirements, so it can go ahead
    // once the queue is empty.
    expect(pet).toMatchObject({ _pendingServerEvolutionTarget: null, _evolutionWaitReason: "" });
    pet._pendingCareActions = [];
    pet.update(0.1);
    expect(pet._pendingServerEvolutionTarget).toBe("Gallowan");
  });

  it("waits for the player's request in manual mode", () => {
    const pet = duePet([careful], authorized({ evolutionMode: "manual" }));
    pet.update(0.1);
    expect(pet._pendingServerEvolutionTarget).toBeNull();
    expect(pet.requestManualEvolution()).toBe(true);
    expect(pet._pendingServerEvolutionTarget).toBe("Gallowan");
    // A second request is refused while the first is pending.
    expect(pet.requestManualEvolution()).toBe(false);
  });

  it("opens the evolution page when an egg is ready in manual mode", () => {
    const egg = testPet("Mossegg", { state: authorized({ evolutionMode: "manual" }) });
    egg.update(0.1);
    expect(egg).toMatchObject({ screen: "STATUS", menuPage: 2 });
    egg.requestManualEvolution();
    expect(egg.drainServerEvolutionAttempt()).toBe("Pimble");
    egg.resolveServerEvolutionAttempt({ authorized: true });
    egg.beginEvolutionTarget("Pimble", { serverAuthorized: true });
    // Unlike the egg without a server, this one returns its target with the result.
    expect(run(egg, 10)).toEqual({ evolve: true, evolutionTarget: "Pimble" });
  });
});

it("starts a rebirth only when dead, and can skip the animation", () => {
  const pet = testPet("Gallowan");
  pet.startRebirth();
  expect(pet.isRebirthing).toBe(false);

  pet.isDead = true;
  pet.startRebirth({ presentationComplete: true });
  // The finished rebirth is held back, not lost: the next update that allows the transition
  // returns it.
  expect(pet.update(0, { allowIdentityTransition: false })).toBeNull();
  expect(pet.update(0)).toEqual({ rebirth: true });
});
