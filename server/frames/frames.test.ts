/*
 * Checks how pets earn frames and backdrops, and how an account keeps, buys, selects and announces
 * them. The table calls `isSourceMet` directly with bare save records. The other tests act as
 * players of one shared server, each under its own name, so no test sees another's account.
 */
import { afterAll, expect, it } from "vitest";
import { BACKDROP_CATALOG, DEFAULT_FRAME_ACCOUNT, FRAME_CATALOG } from "../../src/data/built-in/frames";
import { questAdventureCatalog } from "../../src/data/built-in/quest-adventures";
import type { PetSaveRecord } from "../../src/data/save-record";
import { rejectionOf, testServer } from "../testing";
import { isSourceMet } from "./unlocks";

const server = testServer();
afterAll(() => server.close());

const ISLAND = "bazok-zabro-island";
/** More encounters than any area has. */
const ALL = 99;
/**
 * Puts `count` at index `areaId - 1` with zeros before it: area 13 with count 3 becomes twelve
 * zeros and a 3. The zeros show that earlier areas do not matter to the source.
 */
const cleared = (adventureId: string, areaId: number, count: number): PetSaveRecord => ({
  questAdventureProgress: { [adventureId]: [...Array(areaId - 1).fill(0), count] },
});
/**
 * One record for each adventure, so the six completions are spread over six pets. Dropping the
 * first leaves five, which must not be enough.
 */
const REGIONS = ["bvn", "kdt", "gln", "fwn", "vnt", "zlm"].map((code) => cleared(`quac-${code}`, 10, ALL));

// Each row holds an id, a label, pets that suffice and pets that fall just short. In the first,
// the egg's roster outranks the pet's own: a bazok-v3 from a bazok-v1 egg does not count.
it.each<[string, string, PetSaveRecord[], PetSaveRecord[]]>([
  [
    "bazok-v3-purple",
    "its egg",
    [{ rosterId: "bazok-v3" }],
    [{ rosterId: "bazok-v3", eggRosterId: "bazok-v1" }],
  ],
  [
    "bazok-v3-purple",
    "a whole area",
    [cleared(ISLAND, 1, 4)],
    [cleared(ISLAND, 1, 3), cleared("quac-bvn", 1, 4)],
  ],
  [
    "quac-zlm-silver",
    "the current path",
    [{ questAdventureId: "quac-zlm", pathsProgress: [2, 3, 3] }],
    [{ questAdventureId: "quac-bvn", pathsProgress: [2, 3, 3] }],
  ],
  ["xckd-xelcord-black", "any roster of its family", [{ rosterId: "xckd-kdw" }], [{ rosterId: "xczf-beto" }]],
  ["xckd-grv-gravok", "its roster", [{ rosterId: "xckd-grv" }], [{ rosterId: "xckd-zov" }]],
  ["metal-torvane-virus", "one encounter", [cleared(ISLAND, 13, 3)], [cleared(ISLAND, 13, 2)]],
  ["zabro-island-complete", "the last area", [cleared(ISLAND, 16, ALL)], [cleared(ISLAND, 15, ALL)]],
  ["gintra-continent-complete", "six paths, by any pets", REGIONS, REGIONS.slice(1)],
])("%s is earned by %s", (id, _, enough, notEnough) => {
  // An id found in neither catalog gives an empty source list, so the row fails instead of passing
  // unnoticed.
  const { unlockSources = [] } =
    [...FRAME_CATALOG, ...BACKDROP_CATALOG].find((style) => style.id === id) ?? {};
  const isEarned = (pets: PetSaveRecord[]) =>
    unlockSources.some((source) => isSourceMet(source, pets, questAdventureCatalog));
  expect([isEarned(enough), isEarned(notEnough)]).toEqual([true, false]);
});

// The same four clears earn two frames in the next test; the imported mark alone makes the
// difference.
it("grants nothing for a keepsake", async () => {
  const client = await server.player("importer");
  await server.give(client, { ...cleared(ISLAND, 1, 4), authority: { imported: true } });
  expect(await client.reconcileFrames()).toMatchObject({
    newlyUnlockedFrameIds: [],
    unpresentedBackdropIds: [],
  });
});

it("keeps what a pet has earned after its release, and lists it until a device has announced it", async () => {
  const client = await server.player("earner");
  const pet = await server.give(client, cleared(ISLAND, 1, 4));
  const earned = ["bazok-v1-grey", "bazok-v3-purple"];
  expect(await client.reconcileFrames()).toMatchObject({
    newlyUnlockedFrameIds: earned,
    unpresentedFrameIds: earned,
    unpresentedBackdropIds: ["bazok-v3-day"],
  });

  // From here no pet meets the source, so what the later reconcile returns comes from the
  // account's record.
  await client.deletePet(pet.id);
  // The grey frame is left out on purpose: it must still be listed as unpresented at the end.
  const keys = ["frame-unlock:bazok-v3-purple", "backdrop-unlock:bazok-v3-day"];
  expect(await client.claimPresentationBundle(keys)).toMatchObject({ claimed: true });
  expect(await client.claimPresentationBundle(keys)).toMatchObject({ claimed: false });
  expect(await client.reconcileFrames()).toMatchObject({
    unlockedFrameIds: [...DEFAULT_FRAME_ACCOUNT.unlockedFrameIds, ...earned],
    newlyUnlockedFrameIds: [],
    unpresentedFrameIds: ["bazok-v1-grey"],
    unpresentedBackdropIds: [],
  });
});

it("sells a frame with its backdrop once, and does not announce it", async () => {
  const client = await server.player("buyer");
  // Enough for two purchases at 5000 each: 10,100 becomes 5100, then 100.
  server.setEconomy(client, { bits: 10_100 });
  // Both requests are sent before either is answered. One pays, and the other finds the frame
  // owned and reports the same balance.
  const bought = await Promise.all([1, 2].map(() => client.purchaseFrame("quac-gln-blue")));
  expect(bought).toMatchObject([true, false].map((purchased) => ({ purchased, economy: { bits: 5100 } })));
  for (const owned of ["quac-gln-castle-day", "bazok-v1-day"]) {
    expect(await client.purchaseBackdrop(owned)).toMatchObject({ purchased: false, economy: { bits: 5100 } });
  }
  expect(await client.purchaseBackdrop("bazok-v5-day")).toMatchObject({
    purchased: true,
    economy: { bits: 100 },
  });
  await client.selectFrame("quac-gln-blue");
  await client.selectBackdrop("bazok-v5-day", 35);
  // The selection, the darkness and the purchase must come back from stored data.
  server.restart();
  expect(await client.reconcileFrames()).toMatchObject({
    unlockedFrameIds: [...DEFAULT_FRAME_ACCOUNT.unlockedFrameIds, "quac-gln-blue"],
    selectedFrameId: "quac-gln-blue",
    selectedBackdropId: "bazok-v5-day",
    backdropDarkness: 35,
    unpresentedFrameIds: [],
    unpresentedBackdropIds: [],
  });
});

it("refuses what is locked, unknown, not for sale or too expensive, and changes nothing", async () => {
  const client = await server.player("refused");
  // One Bit below the price, so the last request fails on the balance alone.
  server.setEconomy(client, { bits: 4999 });
  // The requests are wrapped in functions so that each starts in its turn. The second passes a
  // backdrop's id as a frame, because ownership is checked per kind.
  for (const [request, code] of [
    [() => client.selectFrame("bazok-v1-grey"), "STYLE_LOCKED"],
    [() => client.selectFrame("bazok-v1-day"), "STYLE_LOCKED"],
    [() => client.selectBackdrop("bazok-v3-day", 10), "STYLE_LOCKED"],
    [() => client.purchaseFrame("nothing"), "STYLE_NOT_FOUND"],
    [() => client.purchaseFrame("xckd-xelcord-black"), "NOT_FOR_SALE"],
    [() => client.purchaseBackdrop("zabro-island-complete"), "NOT_FOR_SALE"],
    [() => client.purchaseFrame("bazok-v1-grey"), "NOT_ENOUGH_BITS"],
  ] as const) {
    expect(await rejectionOf(request())).toMatchObject({ code });
  }
  expect(await client.getFrames()).toMatchObject(DEFAULT_FRAME_ACCOUNT);
  expect(await client.getEconomy()).toMatchObject({ economy: { bits: 4999 } });
});
