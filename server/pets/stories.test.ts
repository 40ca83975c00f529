/*
 * Checks that a quest story is confirmed only at its exact position and for the pet's current
 * revision, using one server for the file.
 */
import { afterAll, expect, it } from "vitest";
import { refusalOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

it("confirms a story where the creature's quest has it, and nowhere else", async () => {
  const client = await server.player("mira");
  const { id: petId } = await server.give(client, {
    rosterId: "vaddorin",
    eggRosterId: "vaddorin",
    name: "Marlance",
  });
  const place = { petId, adventureId: "vaddorin", areaIndex: 3, encounterIndex: 3, choices: [] };
  const met = { ...place, stateRevision: 1, encounterId: "vaddorin:area-3:friend-octarin" };
  expect(await client.resolveQuestStoryEncounter(met)).toMatchObject({ stateRevision: 1 });
  // Each case spoils one field of a valid request. Area 0 matters because areas count from 1, so
  // it points before the first.
  for (const wrong of [
    { areaIndex: 2 },
    { areaIndex: 0 },
    { encounterId: "other" },
    { adventureId: "other" },
  ]) {
    const refusal = await refusalOf(client.resolveQuestStoryEncounter({ ...met, ...wrong }));
    expect(refusal).toEqual({ status: 422, code: "UNKNOWN_ENCOUNTER" });
  }
  // The position is right here, so only the old revision can cause the refusal.
  const outdated = await refusalOf(client.resolveQuestStoryEncounter({ ...met, stateRevision: 0 }));
  expect(outdated).toMatchObject({ code: "STALE_PET_STATE" });
});
