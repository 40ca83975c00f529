import { afterAll, expect, it } from "vitest";
import { testServer } from "../testing";

const server = testServer();
afterAll(server.close);

it("keeps a creature from the egg on", async () => {
  const client = await server.player("mira");
  const egg = await server.hatch(client);
  server.pass(3);
  const saved = await client.savePetState(egg.id, { ...egg.state, hunger: 3 });
  expect(saved).toMatchObject({
    id: egg.id,
    stateRevision: 2,
    state: { hunger: 3, _serverStateRevision: 2 },
  });
  server.restart();
  const loaded = await client.getActivePet({ catchUp: true });
  expect(loaded).toMatchObject({ id: egg.id, stateRevision: 2, state: saved.state });
});
