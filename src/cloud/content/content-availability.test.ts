/*
 * Checks how the server's raw content listing becomes the rosters a player may view or hatch, and
 * how that listing is fetched. The first two tests feed plain responses to the reader, and the
 * first passes the result on to both list functions. The last two use clients that fail: the
 * start-up load swallows the error and yields an empty listing, while the later retry passes it on
 * to its caller.
 */
import { expect, it, vi } from "vitest";
import { testRoster } from "../../core/testing";
import {
  ensureContentAvailability,
  listSelectableRosters,
  listViewerRosters,
  loadContentAvailability,
  readContentAvailability,
} from "./content-availability";

const rosters = ["open", "secret", "made", "mine"].map((id) =>
  testRoster({ id, ...((id === "made" || id === "mine") && { rosterCategory: "custom" }) }),
);
const ids = (list: readonly { id: string }[]) => list.map(({ id }) => id);

it.each([
  ["another player's custom roster is view-only", false, ["open", "mine"]],
  ["custom rosters can be hatched when the marketplace is on", true, ["open", "made", "mine"]],
])("offers what the server lists: %s", (_, customRosterMarketplace, selectable) => {
  // Trimming turns " open" into "open", so the two entries collapse into one. "unknown" survives
  // here because the reader does not compare ids with the rosters; it simply matches none when
  // they are listed.
  const content = readContentAvailability({
    publicRosterIds: [" open", "open", "", "unknown"],
    unlockedEggRouteIds: ["made"],
    ownedRosterIds: ["mine"],
    features: { customRosterMarketplace },
  });
  expect(content.publicRosterIds).toEqual(["open", "unknown"]);
  expect(ids(listSelectableRosters(rosters, content))).toEqual(selectable);
  // "made" is viewable through its unlocked egg route but is not owned. "open" is not custom, so
  // it gets no ownership flag at all.
  expect(listViewerRosters(rosters, content).map(({ id, viewerOwned }) => [id, viewerOwned])).toEqual([
    ["open", undefined],
    ["made", false],
    ["mine", true],
  ]);
});

it("measures the server's clock offset", () => {
  const serverNow = "2026-04-15T12:00:03.500Z";
  const now = Date.parse("2026-04-15T12:00:00Z");
  expect(readContentAvailability({ serverNow }, now).serverAheadMs).toBe(3500);
});

it("offers nothing if the request fails", async () => {
  const logger = { warn: vi.fn(), error: vi.fn() };
  const cloudClient = { getContentAvailability: () => Promise.reject(new Error("no connection")) };
  const content = await loadContentAvailability({ cloudClient, logger });
  expect(listSelectableRosters(rosters, content)).toEqual([]);
  expect(logger.error).toHaveBeenCalledOnce();
});

it("asks again after a failure, until it has an answer", async () => {
  const state = { content: readContentAvailability() };
  const getContentAvailability = vi
    .fn(async () => ({ publicRosterIds: ["meadow"] }))
    .mockRejectedValueOnce(new Error("no connection"));
  const ensure = () => ensureContentAvailability({ getContentAvailability }, state);
  await expect(ensure()).rejects.toThrow("no connection");
  await ensure();
  // The second call filled the list, so this one returns without a request: two requests for three
  // calls.
  await ensure();
  expect(state.content.publicRosterIds).toEqual(["meadow"]);
  expect(getContentAvailability).toHaveBeenCalledTimes(2);
});
