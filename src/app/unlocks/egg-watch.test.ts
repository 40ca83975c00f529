import { expect, test } from "vitest";
import { readContentAvailability } from "../../cloud/content/content-availability";
import { eggUnlockMarker } from "../../core/eggs/egg-options";
import { testEnvironment, testPet, testRoster } from "../../core/testing";
import { createEggWatch } from "./egg-watch";

const RULES = { early: 3, late: 5 };
const rosters = Object.entries(RULES).map(([id, battleWins]) => ({
  ...testRoster(),
  id,
  deviceGroup: "ombrix",
  eggUnlock: { battleWins, deviceId: "ombrix" },
}));

/** A player of the first roster whose creature wins, frame by frame. */
function playing({ isSignedIn = true, claimPresentation = async (_: string) => ({ claimed: true }) } = {}) {
  const told: string[] = [];
  let album: Record<string, string[]> = {};
  const watch = createEggWatch({
    client: { isAuthenticated: () => isSignedIn, claimPresentation },
    state: { content: readContentAvailability({ publicRosterIds: Object.keys(RULES) }) },
    catalogue: { rosters, questAdventures: [], rosterDataSource: "canonical" },
    album: {
      async unlockForRoster(rosterId, entry) {
        const unlocks = [...(album[rosterId] ?? []), entry];
        album = { ...album, [rosterId]: unlocks };
        return { changed: true, unlocks };
      },
    },
    renderer: {
      get albumUnlocksByRoster() {
        return album;
      },
    },
    notices: { announce: ({ egg, deviceName }) => void told.push(`${deviceName} ${egg.id}`), openNext() {} },
    logger: testEnvironment().logger,
  });
  const pet = testPet("Brindle", { roster: { id: "early", deviceGroup: "ombrix" } });
  return {
    told,
    album: () => album,
    async win(wins: number): Promise<void> {
      pet.wins = wins;
      for (let frame = 0; frame < 3; frame += 1) {
        watch(pet, { seconds: 0, page: { hidden: false, hasFocus: () => true }, result: null });
        await new Promise((resolve) => setTimeout(resolve));
      }
    },
  };
}

test("an egg is told of once, as soon as it is earned", async () => {
  const { told, album, win } = playing();
  await win(2);
  expect(told).toEqual([]);
  await win(3);
  await win(4);
  expect(told).toEqual(["Ombrix early"]);
  await win(5);
  expect(told).toEqual(["Ombrix early", "Ombrix late"]);
  expect(album()).toEqual({ early: [eggUnlockMarker("early")], late: [eggUnlockMarker("late")] });
});

test("what another device of the player has told of is only noted", async () => {
  const { told, album, win } = playing({ claimPresentation: async () => ({ claimed: false }) });
  await win(3);
  expect([told, Object.keys(album())]).toEqual([[], ["early"]]);
});

test("without the server the news waits for the next deed", async () => {
  let isReached = false;
  const { told, album, win } = playing({
    async claimPresentation() {
      if (!isReached) throw new Error("offline");
      return { claimed: true };
    },
  });
  await win(3);
  expect([told, album()]).toEqual([[], {}]);
  isReached = true;
  await win(4);
  expect(told).toEqual(["Ombrix early"]);
});

test("a guest's device keeps the account itself", async () => {
  const { told, win } = playing({ isSignedIn: false, claimPresentation: () => Promise.reject() });
  await win(3);
  expect(told).toEqual(["Ombrix early"]);
});
