/*
 * Checks the feature host with small made-up features: the fixed order of layers and steps, the
 * refusal of duplicate names, commands taken before they exist, failures kept to one feature, and
 * greetings shown one by one. Each test builds its own host, since `install` adds to lists that
 * live as long as the host.
 */
import { expect, it, vi } from "vitest";
import { settle } from "../../shared/testing";
import type { Layer } from "../device/layers";
import type { Feature } from "../feature";
import { createFeatureHost } from "./feature-host";

function testHost() {
  const logger = { warn: vi.fn(), error: vi.fn() };
  return { host: createFeatureHost(logger), logger };
}

/**
 * `speak` returns the name, so a test can read the order of the layers from what they say.
 */
const layer = (name: string): Layer => ({ isOpen: () => true, draw() {}, speak: () => name });

it("orders layers and steps by name, not by the order of the features", () => {
  const { host } = testHost();
  const { layers, steps } = host;
  host.install([
    { layers: { rosters: layer("rosters") }, steps: { growth() {} } },
    { layers: { panel: layer("panel"), pet: layer("pet") }, steps: { life() {}, clock() {} } },
  ]);
  expect(layers.map((each) => each.speak?.())).toEqual(["pet", "panel", "rosters"]);
  expect(Object.keys(steps)).toEqual(["clock", "life", "growth"]);
});

it.each<[string, Feature]>([
  ["commands.openStorage", { commands: { openStorage() {} } }],
  ["screens.GAME", { screens: { GAME: { draw() {} } } }],
  ["layers.pet", { layers: { pet: layer("pet") } }],
])("refuses two features that claim %s", (name, feature) => {
  // Installing the same feature twice makes its one name clash. The error must contain both the
  // table and the name.
  expect(() => testHost().host.install([feature, feature])).toThrow(name);
});

it("lets a feature take a command before its provider exists", () => {
  const { host } = testHost();
  // Taken before `install`, so these must be wrappers that look up the provider when called.
  const { openSpeciesProfile, openStorage } = host.commands;
  host.install([{ commands: { openSpeciesProfile: ({ name }) => `profile of ${name}` } }]);
  expect(openSpeciesProfile({ rosterId: "meadow", name: "Brindle" })).toBe("profile of Brindle");
  expect(openStorage).toThrow("No feature provides the command openStorage");
});

it("logs a failing hook once and still calls the other features", async () => {
  const { host, logger } = testHost();
  const working = { afterDraw: vi.fn(), beforeSignOut: vi.fn() };
  const broken: Feature = {
    afterDraw() {
      throw new Error("broken");
    },
    beforeSignOut: () => Promise.reject(new Error("offline")),
  };
  host.install([broken, working]);
  host.emit("afterDraw");
  host.emit("afterDraw");
  await host.emitInTurn("beforeSignOut");
  expect([working.afterDraw.mock.calls.length, working.beforeSignOut.mock.calls.length]).toEqual([2, 1]);
  // Three failures make two entries: `afterDraw` fails twice but is logged once, and
  // `beforeSignOut` fails once.
  expect(logger.error).toHaveBeenCalledTimes(2);
});

it("shows one greeting at a time, and each once when asked twice", async () => {
  const { host } = testHost();
  const dailyReward = vi.fn();
  let close = () => {};
  const releaseNotes = () => new Promise<void>((resolve) => (close = resolve));
  host.install([{ greetings: { dailyReward } }, { greetings: { releaseNotes } }]);
  const greeted = Promise.all([host.greet(), host.greet()]);
  // Lets the first greeting start and replace `close`. `releaseNotes` comes first although it was
  // installed last.
  await settle();
  expect(dailyReward).not.toHaveBeenCalled();
  close();
  await greeted;
  expect(dailyReward).toHaveBeenCalledOnce();
});
