/*
 * Proves that the egg list follows what the server has seen earned and not what the browser's
 * album claims. A guest's album is put into storage, a new account is registered on that page, and
 * the offer is built once before and once after the server credits the species. The renderer is a
 * small stand-alone object that just keeps the unlocks it is given.
 */
import { afterAll, beforeAll, expect, it } from "vitest";
import { PASSWORD, rejectionOf, testServer } from "../../../server/testing";
import { createAlbumStore } from "../../album/album-store";
import { createDiscoveries } from "../../album/discoveries";
import { memoryStorage } from "../../cloud/testing";
import type { RosterCatalogue } from "../../core/catalogue/current-catalogue";
import { groupRostersByDevice } from "../../core/catalogue/device-groups";
import { loadRosterCatalogue } from "../../core/catalogue/roster-catalogue";
import { eggOptionsForDevice } from "../../core/eggs/egg-options";
import { buildInitialSave } from "../../core/saving/initial-save";
import { BackgroundThemeChoice } from "../../render/scene/background-themes";
import { createPageState } from "../state";
import { loadEggOffer } from "./egg-offer";

const LOCKED_EGG = "fandu20-foma";
const logger = { info() {}, warn() {}, error: console.error };
const server = testServer();
let catalogue: RosterCatalogue;
beforeAll(async () => {
  catalogue = await loadRosterCatalogue({ logger });
});
afterAll(server.close);

/** The egg page of a new player, whose browser has the album of a guest. */
async function eggPage(username: string, guestAlbum: readonly string[]) {
  const cloudClient = server.page();
  const storage = memoryStorage({ "kebbro_album_bazok-v1": JSON.stringify(guestAlbum) });
  await cloudClient.register(username, `${username}@example.org`, PASSWORD);
  const state = createPageState();
  const renderer = {
    albumUnlocksByRoster: {} as Readonly<Record<string, readonly string[]>>,
    backgroundThemes: new BackgroundThemeChoice(),
    setAlbumUnlocksByRoster(unlocks: Readonly<Record<string, readonly string[]>>) {
      renderer.albumUnlocksByRoster = unlocks;
      return true;
    },
  };
  const album = createAlbumStore({
    cloudClient,
    storage,
    logger,
    // The album and the discoveries need each other. The callback looks the constant up only when
    // it runs, so the album must not report a change before the assignment below is done; loading
    // therefore comes last.
    onChange: () => discoveries?.refreshAlbumUnlocks(),
  });
  const discoveries: ReturnType<typeof createDiscoveries> | undefined = createDiscoveries({
    album,
    state,
    renderer,
    catalogue,
    listViewerRosters: () => catalogue.rosters,
    logger,
  });
  await album.load("bazok-v1");
  return {
    cloudClient,
    album,
    // Each call loads a new offer, so it sees what the server has learned since the last one.
    // Undefined would mean that the egg is not listed at all, which the test tells apart from a
    // locked one.
    async isOffered(): Promise<boolean | undefined> {
      const readAlbums = discoveries.loadEggUnlocks;
      const offer = await loadEggOffer({ cloudClient, catalogue, state, readAlbums, logger });
      return groupRostersByDevice(offer.rosters)
        .flatMap((device) => eggOptionsForDevice(device, offer.unlocksByRoster, offer.progression))
        .find(({ id }) => id === LOCKED_EGG)?.unlocked;
    },
    hatch: () => server.hatch(cloudClient, buildInitialSave(catalogue.rosters, LOCKED_EGG, {}, server.now())),
  };
}

it("offers an egg only once the server has seen it earned, whatever the album shows", async () => {
  const species = ["Fimmo", "Moggurn", "Tuffip", "Torvane", "Pyrrel"];
  const { cloudClient, album, isOffered, hatch } = await eggPage("guest", species);
  // Without this check the locked egg below could simply come from an empty album.
  expect(album.getProjectedUnlocksByRoster([])["bazok-v1"]).toEqual(species);
  expect(await isOffered()).toBe(false);
  // A direct attempt to hatch is refused too, so the lock does not rest on the page's list.
  expect(await rejectionOf(hatch())).toMatchObject({ code: "EGG_LOCKED" });
  for (const name of species) server.earnSpecies(cloudClient, "bazok-v1", name);
  expect(await isOffered()).toBe(true);
  expect((await hatch()).state.name).toBe("Foma Egg");
});
