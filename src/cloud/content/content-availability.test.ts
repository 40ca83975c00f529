import { expect, it, vi } from "vitest";
import { testRoster } from "../../core/testing";
import {
  loadContentAvailability,
  readContentAvailability,
  selectableRosters,
  viewerRosters,
} from "./content-availability";

const rosters = ["open", "secret", "made", "mine"].map((id) =>
  testRoster({ id, ...((id === "made" || id === "mine") && { rosterCategory: "custom" }) }),
);
const ids = (list: readonly { id: string }[]) => list.map(({ id }) => id);

it.each([
  ["somebody else's roster is only to be seen", false, ["open", "mine"]],
  ["and to be hatched where rosters are sold", true, ["open", "made", "mine"]],
])("offers what the server lists: %s", (_, customRosterMarketplace, selectable) => {
  const content = readContentAvailability({
    publicRosterIds: [" open", "open", "", "unknown"],
    unlockedEggRouteIds: ["made"],
    ownedRosterIds: ["mine"],
    features: { customRosterMarketplace },
  });
  expect(content.publicRosterIds).toEqual(["open", "unknown"]);
  expect(ids(selectableRosters(rosters, content))).toEqual(selectable);
  expect(viewerRosters(rosters, content).map(({ id, viewerOwned }) => [id, viewerOwned])).toEqual([
    ["open", undefined],
    ["made", false],
    ["mine", true],
  ]);
});

it("learns how far the server's clock is ahead", () => {
  const serverNow = "2026-04-15T12:00:03.500Z";
  const now = Date.parse("2026-04-15T12:00:00Z");
  expect(readContentAvailability({ serverNow }, now).serverAheadMs).toBe(3500);
});

it("offers nothing when the server cannot be asked", async () => {
  const logger = { warn: vi.fn(), error: vi.fn() };
  const client = { getContentAvailability: () => Promise.reject(new Error("no connection")) };
  const content = await loadContentAvailability({ client, logger });
  expect(selectableRosters(rosters, content)).toEqual([]);
  expect(logger.error).toHaveBeenCalledOnce();
});
