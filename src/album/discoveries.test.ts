/*
 * Runs discoveries together with a real album store and a fake server, and follows entries from
 * the pet to the server and back to the renderer, the pet and the background themes. Store changes
 * call refreshAlbumUnlocks, which copies the projected entries outwards and rebuilds the themes if
 * needed. A signed-in page with a pet in meadow is opened before each test, so meadow already
 * holds the default background marker.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { fakeServer, memoryStorage, testClient, tokenFor } from "../cloud/testing";
import { testPet } from "../core/testing";
import type { VPet } from "../core/vpet";
import type { RosterRecord } from "../data/rosters";
import { queueFieldGuideDiscovery } from "../events/scenes/discoveries";
import { BackgroundThemeChoice } from "../render/scene/background-themes";
import { createAlbumStore } from "./album-store";
import { activatedBackgroundRosterIds, createDiscoveries } from "./discoveries";

const rosters = ["meadow", "shore"].map<RosterRecord>((id) => ({
  id,
  name: id,
  startOmbrix: "",
  ombrixData: [],
  settings: { backgrounds: { day: `${id}/day.png` } },
}));

function setUp(kept: Record<string, string[]> = {}) {
  const { fetch } = fakeServer(({ method, path, body }) => {
    if (path.endsWith("?all=1")) return { albums: kept };
    const rosterId = path.split("/")[3] ?? "";
    kept[rosterId] ??= [];
    if (method === "POST") kept[rosterId].push(String(body["speciesName"]));
    return { unlocks: kept[rosterId] };
  });
  const storage = memoryStorage({ quenor_token: tokenFor(9) });
  const album = createAlbumStore({
    cloudClient: testClient({ storage, fetch }),
    storage,
    // The store and discoveries need each other. The arrow function puts off reading discoveries
    // until the first change, and creating the store does not report one.
    onChange: () => discoveries?.refreshAlbumUnlocks(),
    logger: console,
  });
  const renderer = {
    albumUnlocksByRoster: {} as Readonly<Record<string, readonly string[]>>,
    backgroundThemes: new BackgroundThemeChoice(),
    // Keeps the entries on the object itself, because discoveries reads them back from the
    // renderer for the pet and the themes.
    setAlbumUnlocksByRoster(unlocks: Readonly<Record<string, readonly string[]>>) {
      renderer.albumUnlocksByRoster = unlocks;
      return true;
    },
  };
  const logger = { warn: vi.fn(), error: vi.fn(), info: vi.fn() };
  const state = { pet: null as VPet | null };
  const discoveries: ReturnType<typeof createDiscoveries> | undefined = createDiscoveries({
    album,
    state,
    renderer,
    catalogue: { rosters, questAdventures: [] },
    listViewerRosters: () => rosters,
    logger,
  });
  const themes = () => renderer.backgroundThemes.catalog.map(({ id }) => id);
  return { discoveries, renderer, state, kept, themes, logger };
}

let page: ReturnType<typeof setUp>;
let pet: VPet;

beforeEach(async () => {
  page = setUp();
  pet = testPet("Brindle");
  pet.rosterId = "meadow";
  // The pet must be in place before the roster opens, since the active roster for the themes is
  // taken from the pet and not from the album.
  page.state.pet = pet;
  await page.discoveries.openRoster("meadow");
});

test("raised and encountered species reach the album and the pet", async () => {
  page.discoveries.recordAlbumUnlock("Brindle");
  // Neither Mossegg nor Nobody may reach the album: a name is skipped if the pet's data lacks it
  // or its stage is 0 or lower.
  page.discoveries.recordAlbumUnlock("Mossegg");
  page.discoveries.recordAlbumUnlock("Nobody");
  queueFieldGuideDiscovery(pet, "Fenwick");
  page.discoveries.recordEncounters(pet);
  // The first call emptied the pet's queue, so the repeat finds nothing to record.
  page.discoveries.recordEncounters(pet);
  const known = ["__background_default_unlocked__", "Brindle", "__encountered__:Fenwick"];
  // Recording returns without waiting for the upload, so the server's list has to be polled.
  await vi.waitFor(() => expect(page.kept).toEqual({ meadow: known }));
  expect(page.renderer.albumUnlocksByRoster["meadow"]?.toSorted()).toEqual(known.toSorted());
  expect(pet._fieldGuideUnlocks.toSorted()).toEqual(known.toSorted());
  expect(page.logger.info).toHaveBeenCalledWith("New Ombrix unlocked in Album (meadow): Brindle");
});

test("a played roster's background stays available in other rosters", async () => {
  // The active roster is activated too, but its background is offered as the default and not a
  // second time under its own id.
  expect(page.themes()).toEqual(["roster-default"]);
  pet.rosterId = "shore";
  await page.discoveries.openRoster("shore");
  expect(page.themes()).toEqual(["roster-default", "roster:meadow"]);
});

test("opening a roster also loads the albums of rosters played on earlier visits", async () => {
  const shore = ["__background_default_unlocked__", "Fenwick"];
  const { discoveries, renderer, state, themes } = setUp({ shore });
  state.pet = pet;
  // Loading meadow fetches that roster alone. Shore's entries arrive with the snapshot refresh
  // that follows.
  await discoveries.openRoster("meadow");
  expect(renderer.albumUnlocksByRoster["shore"]).toEqual(shore);
  expect(themes()).toContain("roster:shore");
});

test("the theme catalogue is rebuilt only when its inputs change", () => {
  const { catalog } = page.renderer.backgroundThemes;
  page.discoveries.refreshBackgroundThemes();
  // The same object proves that setCatalog was skipped: the serialized inputs equal the previous
  // key.
  expect(page.renderer.backgroundThemes.catalog).toBe(catalog);
  // Story unlocks are part of that key, so a new value forces a rebuild even though the rosters
  // are unchanged.
  pet.questStoryUnlocks = { meadow: ["background:night-shore"] };
  page.discoveries.refreshBackgroundThemes();
  expect(page.renderer.backgroundThemes.catalog).not.toBe(catalog);
});

test("activated rosters are those with the marker, plus the active one", () => {
  const mark = ["__background_default_unlocked__"];
  // Roster d lacks the marker and is left out, while c is added despite having no entries. Sorting
  // keeps the theme key independent of the order in which rosters were stored.
  expect(activatedBackgroundRosterIds({ b: mark, a: mark, d: ["Brindle"] }, "c")).toEqual(["a", "b", "c"]);
});
