import { afterAll, expect, it } from "vitest";
import { refusalOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

const owner = await server.player("owner");
const pet = await server.give(owner, { name: "Tuffip", stage: 2 });
const thief = await server.player("thief");
await server.give(thief);

const attempt = {
  sourceName: "Tuffip",
  targetName: "Pyrrel",
  identityChangedAt: String(pet.state._serverCompetitiveIdentity?.changedAt),
  stateRevision: 9,
  trigger: "manual" as const,
};
const training = { mode: "easy" as const, difficulty: 1, rulesVersion: "zelvo-training-rules-1" };
const story = { adventureId: "a", areaIndex: 1, encounterIndex: 0, encounterId: "e", choices: [] };

it.each([
  ["played", () => thief.activatePet(pet.id)],
  ["stored", () => thief.storePet(pet.id)],
  ["let go", () => thief.deletePet(pet.id)],
  ["saved", () => thief.savePetState(pet.id, pet.state)],
  ["saved on leaving", () => thief.releaseDeviceController(pet.id, pet.state)],
  ["evolved", () => thief.startEvolutionAttempt(pet.id, attempt)],
  ["trained", () => thief.issueTrainingChallenge(pet.id, training)],
  ["judged", () => thief.completeTrainingChallenge(pet.id, "1", { events: [] })],
  ["given an item", () => thief.useItem("battery", pet.id, { stateRevision: 9 })],
  ["told a story", () => thief.resolveQuestStoryEncounter({ petId: pet.id, stateRevision: 9, ...story })],
])("another account's creature cannot be %s", async (_, send) => {
  expect(await refusalOf(send())).toEqual({ status: 404, code: "PET_NOT_FOUND" });
  expect((await owner.getActivePet()).stateRevision).toBe(1);
});
