import { expect, test } from "vitest";
import { readContentAvailability } from "../../cloud/content/content-availability";
import { eggUnlockMarker } from "../../core/eggs/egg-options";
import type { ListedOrigin } from "../../core/eggs/unlock-progress";
import { testEnvironment, testPet, testRoster } from "../../core/testing";
import { settle } from "../../shared/testing";
import { createEggWatch } from "./egg-watch";
import { createNoticeQueue } from "./notice-queue";

/**
 * The wins that each roster's egg needs: 3 unlock the first alone, 5 unlock both.
 */
const RULES = { early: 3, late: 5 };
const rosters = Object.entries(RULES).map(([id, battleWins]) => ({
  ...testRoster(),
  id,
  deviceGroup: "ombrix",
  eggUnlock: { battleWins, deviceId: "ombrix" },
}));

/** A player with a pet of the first roster; `win` sets its win count and runs a few frames. */
function testPlayer({
  isSignedIn = true,
  claimPresentation = async (_: string) => ({ claimed: true }),
} = {}) {
  const announced: string[] = [];
  let album: Record<string, string[]> = {};
  let stored: ListedOrigin[] = [];
  let clock = 0;
  const notices = createNoticeQueue({
    isFree: () => true,
    monotonicNow: () => clock,
    logger: testEnvironment().logger,
  });
  const watch = createEggWatch({
    cloudClient: { isAuthenticated: () => isSignedIn, claimPresentation },
    state: { content: readContentAvailability({ publicRosterIds: Object.keys(RULES) }) },
    catalogue: { rosters, questAdventures: [], rosterDataSource: "canonical" },
    album: {
      async unlockForRoster(rosterId, entry) {
        const unlocks = [...(album[rosterId] ?? []), entry];
        // Builds a new map instead of changing the old one, because the watch notices an album
        // change by identity.
        album = { ...album, [rosterId]: unlocks };
        return { changed: true, unlocks };
      },
    },
    eggUnlocks: () => album,
    storedPets: () => stored,
    notices,
    showNotice: ({ egg, deviceName }) => void announced.push(`${deviceName} ${egg.id}`),
  });
  const pet = testPet("Brindle", { roster: { id: "early", deviceGroup: "ombrix" } });
  return {
    announced,
    album: () => album,
    pass(ms: number): void {
      clock += ms;
    },
    store(wins: number): void {
      // A new array makes the watch check again even if the played pet's wins stay the same.
      stored = [{ rosterId: "early", wins }];
    },
    async win(wins: number): Promise<void> {
      pet.wins = wins;
      // One frame is not enough: the first queues the notice and starts its claim, `settle` lets
      // the claim finish, and the next frame shows it.
      for (let frame = 0; frame < 3; frame += 1) {
        watch(pet, { seconds: 0, page: { hidden: false, hasFocus: () => true }, result: null });
        notices.advance();
        await settle();
      }
    },
  };
}

test("announces an egg once, as soon as it is unlocked", async () => {
  const { announced, album, win } = testPlayer();
  await win(2);
  expect(announced).toEqual([]);
  await win(3);
  // The fourth win triggers another check, which must not announce the first egg again.
  await win(4);
  expect(announced).toEqual(["Ombrix early"]);
  await win(5);
  expect(announced).toEqual(["Ombrix early", "Ombrix late"]);
  expect(album()).toEqual({ early: [eggUnlockMarker("early")], late: [eggUnlockMarker("late")] });
});

test("counts the wins of stored pets as soon as they are listed", async () => {
  const { announced, store, win } = testPlayer();
  await win(0);
  store(3);
  await win(0);
  expect(announced).toEqual(["Ombrix early"]);
});

test("records an egg silently if another device has announced it", async () => {
  const { announced, album, win } = testPlayer({ claimPresentation: async () => ({ claimed: false }) });
  // The album is written whatever the server answers, so the egg is recorded although no notice
  // appears.
  await win(3);
  expect([announced, Object.keys(album())]).toEqual([[], ["early"]]);
});

test("retries a failed claim without waiting for more progress", async () => {
  let isOnline = false;
  const { announced, album, win, pass } = testPlayer({
    async claimPresentation() {
      if (!isOnline) throw new Error("offline");
      return { claimed: true };
    },
  });
  await win(3);
  // The claim throws before the album is written, so nothing is recorded that would make the retry
  // think the egg is old.
  expect([announced, album()]).toEqual([[], {}]);
  isOnline = true;
  // The claim failed at time 0 and the first retry delay is 5000 ms, so this makes it due exactly.
  pass(5000);
  await win(3);
  expect(announced).toEqual(["Ombrix early"]);
});

test("announces a guest's egg without calling the server", async () => {
  // If the server were called, the claim would reject and no announcement could follow.
  const { announced, win } = testPlayer({ isSignedIn: false, claimPresentation: () => Promise.reject() });
  await win(3);
  expect(announced).toEqual(["Ombrix early"]);
});
