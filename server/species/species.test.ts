/*
 * Checks the public species routes against one server that all the tests share, which works
 * because they only read. `get` parses the body without looking at the status, so the test of a
 * 404 calls the server directly.
 */
import { afterAll, expect, test } from "vitest";
import type { SpeciesPageVariant } from "../../src/data/field-guide";
import { testServer } from "../testing";

const server = testServer();
afterAll(server.close);

const get = async (path: string) => (await server.request(`/api${path}`)).json();

test("a species is found by name or id without signing in, and lacks what the catalogue lacks", async () => {
  const profile = await get("/v1/ombrix/MOGGURN");
  expect(profile).toMatchObject({ id: "moggurn", name: "Moggurn", attributes: [{ attribute: "Virus" }] });
  // Comparing the keys checks their order too. `descriptions` is absent because empty lists are
  // dropped.
  expect(Object.keys(profile)).toEqual(["id", "name", "levels", "attributes", "types", "fields", "skills"]);
  expect(await get("/v1/ombrix/fimmo-egg")).toMatchObject({ name: "Fimmo Egg" });
  // Plain objects inherit a `constructor`, so a careless lookup by name would find one.
  expect((await server.request("/api/v1/ombrix/constructor")).status).toBe(404);
});

test.each(["moggurn", "tidemperor", "queen"])("%s has moves with proper names", async (id) => {
  const { skills } = await get(`/v1/ombrix/${id}`);
  expect(skills.length).toBeGreaterThan(1);
  for (const { skill } of skills) expect(skill).toMatch(/^\D+$/);
});

test("a search puts the exact name first and honours the page size", async () => {
  const { content } = await get("/v1/ombrix?name=fimmo&pageSize=2");
  expect(content.map(({ id }: { id: string }) => id)).toEqual(["fimmo", "fimmo-egg"]);
  // The page size is capped at 100, whatever the request asks for.
  expect((await get("/v1/ombrix?pageSize=9999")).content).toHaveLength(100);
});

test("a species' page has its evolutions in each roster", async () => {
  const { variants }: { variants: SpeciesPageVariant[] } = await get("/field-guide/fimmo");
  const variant = variants.find(({ rosterId }) => rosterId === "bazok-v1");
  expect(variant).toMatchObject({ rosterName: "Version 1", from: [{ name: "Fimmo Egg" }] });
  expect(variant?.to[0]?.sprite).toMatch(/^\/assets\/.+\.png$/);
});

test("a species is still found by a name that it had before", async () => {
  expect(await get("/field-guide/vulprin")).toEqual(await get("/field-guide/tinderkit"));
});

test.each(["/field-guide", "/field-guide/nobody"])("%s lists the hatched species", async (path) => {
  const names = (await get(path)).species.map(({ name }: { name: string }) => name);
  // An unknown slug gets the same list as no slug, and an egg is left out of it.
  expect([names.includes("Fimmo"), names.includes("Fimmo Egg")]).toEqual([true, false]);
});
