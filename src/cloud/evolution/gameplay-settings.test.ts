/*
 * Tests the syncing of the evolution mode through a real client on a fake server. `setUp` returns
 * the sync's methods together with the request log and the local setting, so a test can check both
 * what was sent and what was stored.
 */
import { expect, it } from "vitest";
import type { EvolutionMode } from "../../data/pet-fields";
import { fakeServer, memoryStorage, testClient, tokenFor } from "../testing";
import { createGameplaySettingsSync } from "./gameplay-settings";

function setUp(response: object, local: EvolutionMode = "automatic") {
  const setting = { mode: local };
  const server = { response };
  // A PATCH echoes its body as the saved settings, unless the response is an error; then both
  // methods get that error.
  const { fetch, sent } = fakeServer(({ method, body }) =>
    method === "PATCH" && !(server.response instanceof Error)
      ? { configured: true, ...body }
      : server.response,
  );
  const cloudClient = testClient({ storage: memoryStorage({ quenor_token: tokenFor(9) }), fetch });
  const page = {
    evolutionMode: {
      get: () => setting.mode,
      set: (mode: EvolutionMode) => {
        setting.mode = mode;
      },
    },
  };
  const settings = createGameplaySettingsSync({
    cloudClient,
    page,
    logger: { warn: () => {}, error: () => {} },
  });
  return { ...settings, cloudClient, server, setting, sent };
}

it("loads the account's mode once per account", async () => {
  const { resolve, cloudClient, setting, sent } = setUp({ configured: true, evolutionMode: "manual" });
  expect([await resolve(), await resolve(), setting.mode]).toEqual(["manual", "manual", "manual"]);
  expect(sent).toHaveLength(1);
  // A different account makes the remembered one stale, so the next call fetches again.
  cloudClient.signIn(tokenFor(10));
  await resolve();
  expect(sent).toHaveLength(2);
});

it("uploads the local mode for an account that has none", async () => {
  const { resolve, sent } = setUp({ configured: false, evolutionMode: "automatic" }, "manual");
  expect(await resolve()).toBe("manual");
  expect(sent.map(({ method, body }) => [method, body])).toEqual([
    ["GET", {}],
    ["PATCH", { evolutionMode: "manual" }],
  ]);
});

it("falls back to the local mode when offline, but rejects a change", async () => {
  const { resolve, persist, setting } = setUp(new TypeError("lost"), "manual");
  expect(await resolve()).toBe("manual");
  await expect(persist("automatic")).rejects.toThrow("lost");
  // The mode is applied only after the request succeeds, so the failed change leaves it alone.
  expect(setting.mode).toBe("manual");
});
