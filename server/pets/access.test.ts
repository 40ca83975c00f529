/*
 * Checks that a player cannot act on another account's pet through any of the calls listed here.
 * All cases share one server, one owner and one pet, so they rely on none of the calls changing
 * it.
 */
import { afterAll, expect, it } from "vitest";
import { TRAINING_RULES_VERSION } from "../../src/core/training/constants";
import { rejectionOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

const owner = await server.player("owner");
const pet = await server.give(owner, { name: "Tuffip", stage: 2 });
const thief = await server.player("thief");
// Gives this player a pet too, so that a refusal cannot come from having none.
await server.give(thief);

/**
 * Uses the pet's real name and identity time, so that the request fits the pet in all but its
 * owner.
 */
const attempt = {
  sourceName: "Tuffip",
  targetName: "Pyrrel",
  identityChangedAt: String(pet.state._serverCompetitiveIdentity?.changedAt),
  stateRevision: 9,
  trigger: "manual" as const,
};
const training = { mode: "easy" as const, difficulty: 1, rulesVersion: TRAINING_RULES_VERSION };
const story = { adventureId: "a", areaIndex: 1, encounterIndex: 0, encounterId: "e", choices: [] };

it.each([
  ["activated", () => thief.activatePet(pet.id)],
  ["stored", () => thief.storePet(pet.id)],
  ["deleted", () => thief.deletePet(pet.id)],
  ["saved", () => thief.savePetState(pet.id, pet.state)],
  ["saved on exit", () => thief.releaseDeviceController(pet.id, pet.state)],
  ["evolved", () => thief.startEvolutionAttempt(pet.id, attempt)],
  ["trained", () => thief.issueTrainingChallenge(pet.id, training)],
  ["scored in training", () => thief.completeTrainingChallenge(pet.id, "1", { events: [] })],
  ["given an item", () => thief.useItem("battery", pet.id, { stateRevision: 9 })],
  [
    "advanced in a story",
    () => thief.resolveQuestStoryEncounter({ petId: pet.id, stateRevision: 9, ...story }),
  ],
])("another account's pet cannot be %s", async (_, send) => {
  expect(await rejectionOf(send())).toEqual({ status: 404, code: "PET_NOT_FOUND" });
  // An unchanged revision shows that the refused call saved nothing.
  expect((await owner.getActivePet()).stateRevision).toBe(1);
});
