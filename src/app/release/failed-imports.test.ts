/*
 * Reports the same import failure twice and counts the reloads that follow.
 */
import { expect, it, vi } from "vitest";
import { createImportRecovery } from "./failed-imports";

/**
 * The handler finds the file's address in this text and ignores errors without one.
 */
const FAILURE = new TypeError("Failed to fetch dynamically imported module: https://game.test/assets/hub.js");

it.each([
  ["reloads after an outage", [false, true], true, 1],
  ["stays during an outage", [false, false], true, 0],
  ["stays if the file fails without an outage", [true, true], true, 0],
  ["stays if the pet cannot be saved", [false, true], false, 0],
])("%s", async (_, connections, canSave, reloads) => {
  const succeedIf = (isUp: unknown) => (isUp ? Promise.resolve() : Promise.reject(new Error("Offline")));
  const reload = vi.fn();
  const recover = createImportRecovery({
    // Each report uses up one entry. With `[false, true]` the first records an outage, and the
    // second finds the file reachable and reloads.
    fetch: () => succeedIf(connections.shift()),
    isBusy: () => false,
    ensureSaved: () => succeedIf(canSave),
    reload,
    logger: { warn() {}, error() {} },
  });
  await recover(FAILURE);
  await recover(FAILURE);
  expect(reload).toHaveBeenCalledTimes(reloads);
});
