/*
 * Plays one quest battle in which the encounter's lead fights in place of the player's pet.
 */
import { expect, it, onTestFinished, vi } from "vitest";
import { ENCOUNTER_OVERRIDES } from "../../src/core/catalogue/encounter-overrides";
import { testServer } from "../testing";

it("lets the lead fight an assisted battle, which opens the way without counting for the pet", async () => {
  // No built-in roster has an assisted battle, so this server's catalogue makes one of every encounter.
  const assistedBattle = { lead: { name: "Torvanax", stage: 6, power: 200 } };
  const overrides = vi.spyOn(ENCOUNTER_OVERRIDES, "get").mockReturnValue({ assistedBattle });
  const server = testServer();
  // The spy alters an object that the whole module shares, so it is undone even if an expectation
  // fails.
  onTestFinished(() => {
    overrides.mockRestore();
    server.close();
  });
  const client = await server.player("mira");
  const { id: petId } = await server.give(client, { name: "Pyrrel" });
  const adventureId = "bazok-zabro-island";
  const battle = await client.startQuestBattle({ petId, adventureId, areaIndex: 1, encounterIndex: 0 });
  expect(battle.attackerSnapshot).toMatchObject({ name: "Torvanax", battleRole: { kind: "quest-assisted" } });
  expect(battle.projection?.battles).toBe(0);
  // Index 0 holds area 1, and the value 1 says that encounter 0 is done and encounter 1 is next.
  expect(battle.projection?.questAdventureProgress?.[adventureId]?.[0]).toBe(1);
});
