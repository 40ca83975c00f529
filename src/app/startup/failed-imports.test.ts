/*
 * Runs the import recovery through scripted connections. Each entry in `connections` is the ping
 * result for one failed import, and the expected offers and reloads are 0 unless a case names
 * them.
 */
import { expect, it, vi } from "vitest";
import { createImportRecovery } from "./failed-imports";

it.each([
  { title: "reloads after an outage", connections: [false, true], reloads: 1 },
  { title: "stays during an outage", connections: [false, false, false] },
  { title: "stays if the pet cannot be saved", connections: [false, true], canSave: false },
  { title: "ignores a single failure without an outage", connections: [true] },
  { title: "offers a reload if it repeats", connections: [true, true], accepts: true, offers: 1, reloads: 1 },
  { title: "stays and asks no more once declined", connections: [true, true, true, true], offers: 1 },
])("$title", async ({ connections, canSave = true, accepts = false, offers = 0, reloads = 0 }) => {
  const succeedIf = (isUp: unknown) => (isUp ? Promise.resolve() : Promise.reject(new Error("Offline")));
  const [confirm, reload] = [vi.fn(async () => accepts), vi.fn()];
  const recover = createImportRecovery({
    // Each ping uses up one entry, which is also what ends the loop below.
    pingServer: () => succeedIf(connections.shift()),
    isBusy: () => false,
    ensureSaved: () => succeedIf(canSave),
    dialog: { confirm },
    reload,
    logger: { warn() {}, error() {} },
  });
  // Every failure is handled to its end, including the question and the reload, before the next
  // one is reported. In the last case the second failure asks, and the third and fourth do not.
  while (connections.length > 0) await recover();
  expect(confirm).toHaveBeenCalledTimes(offers);
  expect(reload).toHaveBeenCalledTimes(reloads);
});
