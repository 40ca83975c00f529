import { afterAll, expect, it } from "vitest";
import type { PetAnswer } from "../../src/cloud/client/answers";
import type { CloudClient } from "../../src/cloud/client/cloud-client";
import type { PetSaveRecord } from "../../src/data/save-record";
import { refusalOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

const HOUR = 3600;
const TORVANE: PetSaveRecord = { name: "Torvane", stage: 4, stageBattles: 15, wins: 9, careMistakes: 2 };

/** Asks for an evolution of the creature as it was when it was answered. */
function evolve(
  client: CloudClient,
  { id, state, stateRevision = 0 }: PetAnswer,
  targetName: string,
  { trigger = "automatic", key }: { trigger?: "automatic" | "manual"; key?: string } = {},
) {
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

it("hatches an egg when its time has come, and once", async () => {
  const { client, pet: egg } = await raise("mira", { hunger: 3, age: 1 });
  expect(await refusalOf(evolve(client, egg, "Fimmo"))).toMatchObject({ code: "PET_EVOLUTION_TOO_EARLY" });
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
  expect(await evolve(client, egg, "Fimmo", { key: "evolution:1" })).toEqual(hatched);
  const outdated = await refusalOf(evolve(client, egg, "Fimmo"));
  expect(outdated).toMatchObject({ code: "PET_EVOLUTION_ATTEMPT_IDENTITY_CONFLICT" });
  expect((await client.getActivePet()).state.name).toBe("Fimmo");
});

it("leads where the creature's life leads, and begins its next stage anew", async () => {
  const { client, pet } = await raise("theo", {
    name: "Tuffip",
    stage: 2,
    careMistakes: 4,
    trainingCount: 9,
  });
  server.pass(HOUR);
  const wrong = await refusalOf(evolve(client, pet, "Pyrrel"));
  expect(wrong).toMatchObject({ code: "PET_EVOLUTION_REQUIREMENTS_CONFLICT" });
  const { pet: grown } = await evolve(client, pet, "Moggurn");
  expect(grown?.state).toMatchObject({ name: "Moggurn", stage: 3, careMistakes: 0, trainingCount: 0 });
});

it("lets a creature rest after a chance that failed, and does not outdate its page", async () => {
  const { client, pet } = await raise("alma", { ...TORVANE, winRatio: 40 });
  server.pass(12 * HOUR);
  const attempt = () => evolve(client, pet, "Metal Torvane (Virus)");
  server.luck.draw = 0.99;
  expect(await attempt()).toMatchObject({ outcome: "failed", stateRevision: pet.stateRevision });
  server.luck.draw = 0;
  expect(await refusalOf(attempt())).toMatchObject({ code: "PET_EVOLUTION_CHANCE_COOLDOWN" });
  server.pass(4 * HOUR);
  expect(await attempt()).toMatchObject({ outcome: "authorized" });
});

it("waits for the player who wants to decide", async () => {
  const { client, pet } = await raise("ines");
  await client.updateGameplaySettings({ evolutionMode: "manual" });
  server.pass(5);
  const byItself = await refusalOf(evolve(client, pet, "Fimmo"));
  expect(byItself).toMatchObject({ code: "PET_EVOLUTION_MANUAL_CONFIRMATION_REQUIRED" });
  expect(await evolve(client, pet, "Fimmo", { trigger: "manual" })).toMatchObject({ committed: true });
});
