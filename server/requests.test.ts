/*
 * Sends repeated, refused and malformed requests to one shared test server. The tests of
 * idempotency keys each use players of their own, so pets and cached responses do not mix, while
 * the malformed requests all come from one player made up front.
 */
import { afterAll, expect, it } from "vitest";
import { rejectionOf, testServer } from "./testing";

const server = testServer();
const odd = await server.player("odd");
afterAll(server.close);

it("applies a repeated request once, even after a restart", async () => {
  const client = await server.player("mira");
  const first = await server.hatch(client, {}, "hatch:1");
  server.restart();
  // An equal answer and a single pet show that the response was replayed and the work did not run
  // twice.
  expect(await server.hatch(client, {}, "hatch:1")).toEqual(first);
  expect((await client.listPets()).pets).toHaveLength(1);

  // The same key with another body gives another hash, which is a conflict and not a repeat.
  const other = await rejectionOf(server.hatch(client, { hunger: 4 }, "hatch:1"));
  expect(other).toEqual({ status: 409, code: "IDEMPOTENCY_CONFLICT" });
  // Responses are stored by account and key, so another player's equal key starts a new request.
  const neighbour = await server.player("theo");
  expect((await server.hatch(neighbour, {}, "hatch:1")).id).not.toBe(first.id);
});

it("knows a repeated request again after its species was renamed", async () => {
  const client = await server.player("renamer");
  const { id, state } = await server.give(client, { rosterId: "quac-bvn", name: "Tinderkit" });
  const save = (name: string) =>
    client.request(`/api/pets/${id}/state`, {
      method: "PATCH",
      headers: { "Idempotency-Key": "save:1" },
      body: { state: { name, _serverStateRevision: state._serverStateRevision } },
    });
  const first = await save("Vulprin");
  expect(await save("Vulprin")).toEqual(first);
  // The hash of this body differs from the first. `once` therefore also hashes it with former
  // names put back, which turns `Tinderkit` into `Vulprin` and finds the match.
  expect(await save("Tinderkit")).toEqual(first);
});

it("does not cache a rejection under its idempotency key", async () => {
  const client = await server.player("alma");
  const pets = [];
  // Six pets fill the storage, so the seventh is refused.
  for (let slot = 0; slot < 6; slot += 1) pets.push(await server.hatch(client));
  expect(await rejectionOf(server.hatch(client, {}, "hatch:7"))).toMatchObject({ code: "STORAGE_FULL" });
  await client.deletePet(pets[0]?.id ?? 0);
  // Same key and body as the refused attempt. Had the refusal been stored, it would come back here
  // despite the free place.
  await server.hatch(client, {}, "hatch:7");
  expect((await client.listPets()).pets).toHaveLength(6);
});

it("keeps only an account's newest responses", async () => {
  const client = await server.player("hoarder");
  const { id, state } = await server.give(client);
  // The long text makes every save about 100 kB, so that twenty of them exceed what is kept for
  // one account.
  const save = (revision: number) =>
    client.request(`/api/pets/${id}/state`, {
      method: "PATCH",
      headers: { "Idempotency-Key": `save:${revision}` },
      body: {
        state: { ...state, _serverStateRevision: revision, zurgoLastEncounterKey: "x".repeat(100_000) },
      },
    });
  // Must run one after another, since each save names the revision that the one before it
  // produced.
  for (let revision = 1; revision <= 20; revision += 1) await save(revision);
  // Revision 19 is outdated by now, so this succeeds only because its response is still cached.
  await save(19);
  // The oldest response is gone, so the save really runs again and fails on its old revision.
  expect(await rejectionOf(save(1))).toMatchObject({ code: "STALE_PET_STATE" });
});

// The oversized values are far below the limit for a whole body, so they get a 400 and not a 413.
it.each([
  ["a non-numeric pet id", "PATCH", "/api/pets/x/state", { state: {} }, 404],
  ["a state that is a list", "PATCH", "/api/pets/1/state", { state: [] }, 400],
  ["no state", "PATCH", "/api/pets/1/state", undefined, 400],
  ["a negative amount", "POST", "/api/economy/spend-energy", { amount: -5 }, 400],
  ["a fractional amount", "POST", "/api/economy/spend-energy", { amount: 0.5 }, 400],
  ["an unknown mode", "PATCH", "/api/gameplay-settings", { evolutionMode: "never" }, 400],
  ["an oversized avatar", "PUT", "/api/avatar/me", { appearance: { hat: "x".repeat(5000) } }, 400],
  ["an oversized key", "POST", "/api/presentations/claim", { key: "k".repeat(1024) }, 400],
])("rejects %s", async (_, method, path, body, status) => {
  // A row with `undefined` sends no body at all, which `parseJson` passes on as undefined for the
  // schema to refuse.
  const response = await server.request(path, {
    method,
    headers: { Authorization: `Bearer ${odd.token}` },
    ...(body && { body: JSON.stringify(body) }),
  });
  expect(response.status).toBe(status);
  expect(await response.json()).toMatchObject({ error: expect.stringMatching(/\w/) });
});
