import { expect, test, vi } from "vitest";
import { createFailedImportHandler } from "./failed-imports";

test.each([
  { situation: "an outage", reachable: [false, false, false], accepts: true, offers: 0, reloads: 0 },
  { situation: "the end of an outage", reachable: [false, true], accepts: true, offers: 0, reloads: 0 },
  { situation: "a working connection", reachable: [false, true, true], accepts: true, offers: 1, reloads: 1 },
  {
    situation: "a declined offer",
    reachable: [true, true, true, true],
    accepts: false,
    offers: 1,
    reloads: 0,
  },
])("failed imports with $situation: $offers offers, $reloads reloads", async (row) => {
  const [pingServer, confirm, reload] = [vi.fn(), vi.fn(async () => row.accepts), vi.fn()];
  const onFailure = createFailedImportHandler({ pingServer, dialog: { confirm }, reload });
  for (const isReachable of row.reachable) {
    pingServer.mockImplementationOnce(
      async () => isReachable || Promise.reject(new Error("Failed to fetch")),
    );
    await onFailure();
  }
  expect([confirm.mock.calls.length, reload.mock.calls.length]).toEqual([row.offers, row.reloads]);
});
