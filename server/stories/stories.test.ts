import { afterAll, expect, it } from "vitest";
import { rejectionOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

it("confirms a story only at its own position in the quest", async () => {
  const client = await server.player("mira");
  const { id: petId } = await server.give(client, {
    rosterId: "vaddorin",
    eggRosterId: "vaddorin",
    name: "Marlance",
  });
  const place = { petId, adventureId: "vaddorin", areaIndex: 3, encounterIndex: 3, choices: [] };
  const met = { ...place, stateRevision: 1, encounterId: "vaddorin:area-3:friend-octarin" };
  expect(await client.resolveQuestStoryEncounter(met)).toMatchObject({ stateRevision: 1 });
  for (const wrong of [
    { areaIndex: 2 },
    { areaIndex: 0 },
    { encounterId: "other" },
    { adventureId: "other" },
  ]) {
    const rejection = await rejectionOf(client.resolveQuestStoryEncounter({ ...met, ...wrong }));
    expect(rejection).toEqual({ status: 422, code: "UNKNOWN_ENCOUNTER" });
  }
  const outdated = await rejectionOf(client.resolveQuestStoryEncounter({ ...met, stateRevision: 0 }));
  expect(outdated).toMatchObject({ code: "STALE_PET_STATE" });
});
