import { afterAll, expect, it } from "vitest";
import { refusalOf, testServer } from "./testing";

const server = testServer();
const odd = await server.player("odd");
afterAll(server.close);

it("does a repeated request once, also after a restart", async () => {
  const client = await server.player("mira");
  const first = await server.give(client, {}, "hatch:1");
  server.restart();
  expect(await server.give(client, {}, "hatch:1")).toEqual(first);
  expect((await client.listPets()).pets).toHaveLength(1);

  const other = await refusalOf(server.give(client, { hunger: 4 }, "hatch:1"));
  expect(other).toEqual({ status: 409, code: "IDEMPOTENCY_CONFLICT" });
  const neighbour = await server.player("theo");
  expect((await server.give(neighbour, {}, "hatch:1")).id).not.toBe(first.id);
});

it("lets a refused request pass later", async () => {
  const client = await server.player("alma");
  const pets = [];
  for (let slot = 0; slot < 6; slot += 1) pets.push(await server.give(client));
  expect(await refusalOf(server.give(client, {}, "hatch:7"))).toMatchObject({ code: "STORAGE_FULL" });
  await client.deletePet(pets[0]?.id ?? 0);
  await server.give(client, {}, "hatch:7");
  expect((await client.listPets()).pets).toHaveLength(6);
});

it.each([
  ["a creature that is no number", "PATCH", "/api/pets/x/state", { state: {} }, 404],
  ["a state that is a list", "PATCH", "/api/pets/1/state", { state: [] }, 400],
  ["no state", "PATCH", "/api/pets/1/state", undefined, 400],
  ["a negative amount", "POST", "/api/economy/spend-energy", { amount: -5 }, 400],
  ["half a point", "POST", "/api/economy/spend-energy", { amount: 0.5 }, 400],
  ["a mode that does not exist", "PATCH", "/api/gameplay-settings", { evolutionMode: "never" }, 400],
  ["a key of a kilobyte", "POST", "/api/presentations/claim", { key: "k".repeat(1024) }, 400],
])("refuses %s", async (_, method, path, body, status) => {
  const answer = await server.request(path, {
    method,
    headers: { Authorization: `Bearer ${odd.token}` },
    ...(body && { body: JSON.stringify(body) }),
  });
  expect(answer.status).toBe(status);
  expect(await answer.json()).toMatchObject({ error: expect.stringMatching(/\w/) });
});
