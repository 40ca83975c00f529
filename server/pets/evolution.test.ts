/*
 * Sends evolution attempts to a test server and checks either the answer or the code of the
 * conflict. A test raises a pet, moves the server's clock with pass, and lets evolve build the
 * request from a response it has kept. Clock and chance draw belong to the shared server, so they
 * have to be set before the request that depends on them.
 */
import { afterAll, expect, it } from "vitest";
import type { CloudClient } from "../../src/cloud/client/cloud-client";
import type { PetResponse } from "../../src/cloud/client/responses";
import type { PetSaveRecord } from "../../src/data/save-record";
import { rejectionOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

/**
 * In seconds, the unit of server.pass; server.now() counts milliseconds.
 */
const HOUR = 3600;
const TORVANE: PetSaveRecord = { name: "Torvane", stage: 4, stageBattles: 15, wins: 9, careMistakes: 2 };

/** Requests an evolution based on the pet in an earlier response. */
function evolve(
  client: CloudClient,
  { id, state, stateRevision = 0 }: PetResponse,
  targetName: string,
  { trigger = "automatic", key }: { trigger?: "automatic" | "manual"; key?: string } = {},
) {
  // Species and time of change come from the response passed in, not from the pet as it is now. A
  // response from before an evolution therefore yields an outdated request, which some tests want.
  const { speciesName = "", changedAt = "" } = state._serverCompetitiveIdentity ?? {};
  const attempt = {
    sourceName: speciesName,
    targetName,
    identityChangedAt: changedAt,
    stateRevision,
    trigger,
  };
  return client.startEvolutionAttempt(id, attempt, key);
}

async function raise(name: string, grown: PetSaveRecord = {}) {
  const client = await server.player(name);
  return { client, pet: await server.give(client, grown) };
}

it("hatches an egg once, and not before its time", async () => {
  const { client, pet: egg } = await raise("mira", { hunger: 3, age: 1 });
  expect(await rejectionOf(evolve(client, egg, "Fimmo"))).toMatchObject({ code: "PET_EVOLUTION_TOO_EARLY" });
  server.pass(5);
  const hatched = await evolve(client, egg, "Fimmo", { key: "evolution:1" });
  expect(hatched).toMatchObject({
    outcome: "authorized",
    committed: true,
    targetName: "Fimmo",
    petId: egg.id,
  });
  const baby = await client.getActivePet({ observe: true });
  expect(baby).toMatchObject({ id: egg.id, stateRevision: 2, state: { name: "Fimmo", stage: 1, hunger: 3 } });
  expect(baby.state).toEqual(hatched.pet?.state);

  server.pass(HOUR);
  // The repeated key brings back the first answer, even an hour later and although the egg is
  // gone. Without a key the same request is judged anew and fails, because the identity has
  // changed.
  expect(await evolve(client, egg, "Fimmo", { key: "evolution:1" })).toEqual(hatched);
  const outdated = await rejectionOf(evolve(client, egg, "Fimmo"));
  expect(outdated).toMatchObject({ code: "PET_EVOLUTION_ATTEMPT_IDENTITY_CONFLICT" });
  expect((await client.getActivePet()).state.name).toBe("Fimmo");
});

it("follows the pet's care history and resets its stage counters", async () => {
  const { client, pet } = await raise("theo", {
    name: "Tuffip",
    stage: 2,
    careMistakes: 4,
    trainingCount: 9,
  });
  server.pass(HOUR);
  // A refusal leaves the pet as it was, so the same response still serves for the valid attempt
  // below.
  const wrong = await rejectionOf(evolve(client, pet, "Pyrrel"));
  expect(wrong).toMatchObject({ code: "PET_EVOLUTION_REQUIREMENTS_CONFLICT" });
  const { pet: grown } = await evolve(client, pet, "Moggurn");
  expect(grown?.state).toMatchObject({ name: "Moggurn", stage: 3, careMistakes: 0, trainingCount: 0 });
});

it("starts a cooldown after a failed roll without raising the revision", async () => {
  const { client, pet } = await raise("alma", { ...TORVANE, winRatio: 40 });
  // Long enough to end the normal wait, so that only the chance roll and its cooldown decide
  // below.
  server.pass(12 * HOUR);
  const attempt = () => evolve(client, pet, "Metal Torvane (Virus)");
  server.luck.draw = 0.99;
  expect(await attempt()).toMatchObject({ outcome: "failed", stateRevision: pet.stateRevision });
  // This draw would succeed, so the refusal shows that the cooldown is checked before any roll.
  // Since the failed roll kept the revision, all three attempts can use the same response.
  server.luck.draw = 0;
  expect(await rejectionOf(attempt())).toMatchObject({ code: "PET_EVOLUTION_CHANCE_COOLDOWN" });
  server.pass(4 * HOUR);
  expect(await attempt()).toMatchObject({ outcome: "authorized" });
});

it.each<[string, (client: CloudClient, id: number) => Promise<unknown>]>([
  ["stored", (client, id) => client.storePet(id)],
  ["replaced by another", (client) => server.hatch(client)],
])("a pet that is %s waits no longer, until it is active again", async (_, putAway) => {
  // The length of the label keeps the player names apart: rester6 and rester19.
  const { client, pet } = await raise(`rester${_.length}`, { rosterId: "gilov-xa", name: "Slagget" });
  // Seconds until the active pet may evolve, by the server's clock.
  const readyIn = async () => {
    const { evolutionReadyAt = "" } = (await client.getActivePet()).state._serverCompetitiveIdentity ?? {};
    return (Date.parse(evolutionReadyAt) - server.now()) / 1000;
  };
  // What must remain after ten more minutes of active life. The pet is put away right after them,
  // so the 1000 hours that follow may not shorten it.
  const left = (await readyIn()) - 600;
  server.pass(600);
  await putAway(client, pet.id);
  server.pass(1000 * HOUR);
  // The last save of a closing page may arrive late, and may claim anything.
  await client.savePetState(pet.id, { ...pet.state, evolvedTime: 1e9, lastPlayed: server.now() });
  // assertCurrent looks at storedAt before it compares revisions, so a pet in the storage is
  // refused whatever revision is sent.
  const stored = { ...pet, stateRevision: 2 };
  expect(await rejectionOf(evolve(client, stored, "Furnadon"))).toMatchObject({ status: 409 });

  // Starting over as an egg is no way around the wait either: it is refused while the pet is put
  // away.
  const egg = { ...pet.state, name: pet.state.rosterSettings?.startOmbrix, _serverStateRevision: 2 };
  expect(await rejectionOf(client.savePetState(pet.id, egg, { rebirth: true }))).toMatchObject({
    code: "PET_SPECIES_TRANSITION_CONFLICT",
  });

  const { state } = await client.activatePet(pet.id);
  // Neither the 1000 hours nor the 1e9 seconds claimed by the late save have counted.
  expect(await readyIn()).toBe(left);
  expect(state.evolvedTime).toBeLessThan(HOUR);
});

it("requires confirmation in manual mode", async () => {
  const { client, pet } = await raise("ines");
  await client.updateGameplaySettings({ evolutionMode: "manual" });
  // The time has to be up first, because assertReady reports a wait before it looks at the
  // evolution mode.
  server.pass(5);
  const byItself = await rejectionOf(evolve(client, pet, "Fimmo"));
  expect(byItself).toMatchObject({ code: "PET_EVOLUTION_MANUAL_CONFIRMATION_REQUIRED" });
  expect(await evolve(client, pet, "Fimmo", { trigger: "manual" })).toMatchObject({ committed: true });
});
