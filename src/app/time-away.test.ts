/*
 * Checks that a pet comes out of the night in the same condition whichever way the player left the
 * page. Each test plays the night twice through `morningAfter`, first with the page closed and
 * reopened as the reference, then in the tested way, and compares the pet as the page and the
 * server have it. Both runs assign the one `server` variable, which the mocked clock also reads,
 * so they must run one after the other.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";
import type { PetSeed } from "../../server/seeding";
import { PASSWORD, testServer } from "../../server/testing";
import { PHONE } from "../cloud/testing";
import { loadRosterCatalogue } from "../core/catalogue/roster-catalogue";
import type { RosterRecord } from "../data/rosters";
import type { PetSaveRecord } from "../data/save-record";
import { createDevice, type Device, pass } from "./testing/device";
import { settled } from "./testing/headless-game";

/** However the player leaves the game in the evening, the pet has had the same night. */

const HOUR = 3600;
const NIGHT = 13 * HOUR;

let rosters: readonly RosterRecord[];
let server: ReturnType<typeof testServer>;

beforeAll(async () => {
  ({ rosters } = await loadRosterCatalogue({ logger: console }));
});
beforeEach(() => {
  // Looks up `server` at each call, so the time follows whichever server `morningAfter` created
  // last.
  vi.spyOn(Date, "now").mockImplementation(() => server.now());
  vi.stubGlobal("document", {
    addEventListener() {},
    documentElement: { dataset: { zelvoPackagedClient: "true" } },
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

type Step = (device: Device) => Promise<unknown>;

interface Way {
  /** What the player is doing when they leave. The reference pet does the same. */
  before?: Step;
  /** From 19:00 until 8:00. */
  night: Step;
  /** The pet gets hungry as if it were watched, so only the rest of its night is the same. */
  isVisible?: boolean;
}

const wait = (device: Device, seconds: number) => pass(server, [device], seconds);

async function closeAndOpen(device: Device): Promise<void> {
  await device.close();
  await wait(device, NIGHT);
  await device.open();
}

/**
 * Sets the screen directly instead of walking through the menus, so the button press acts on the
 * choice of enemy at once.
 */
async function startBattle(device: Device): Promise<void> {
  device.game().pet().screen = "ENEMY_SELECT";
  device.game().pet().handleButtonB();
  await settled();
}

const hideOvernight: Step = async (device) => {
  await device.hide();
  await wait(device, NIGHT);
  await device.show();
};

const WAYS: Record<string, Way> = {
  "the page is left visible": { night: (device) => device.game().step(NIGHT), isVisible: true },
  "the tab is hidden": { night: hideOvernight },
  "the computer sleeps with the tab visible": {
    async night(device) {
      device.sleep();
      await wait(device, NIGHT);
      await device.wake();
    },
  },
  "the computer sleeps, and its frame clock too": {
    async night(device) {
      device.sleep();
      await wait(device, NIGHT);
      await device.wake({ hasFrameClockRun: false });
    },
  },
  "the tab is shown two seconds before the connection is back": {
    async night(device) {
      await device.hide();
      // The two seconds that pass after the tab is shown are taken off here, so the night still
      // adds up to 13 hours.
      await wait(device, NIGHT - 2);
      await device.connect("offline");
      await device.show();
      await wait(device, 2);
      await device.connect("online");
    },
  },
  "requests fail for three seconds on return": {
    async night(device) {
      await device.hide();
      await wait(device, NIGHT - 3);
      await device.connect("failing");
      await device.show();
      await wait(device, 3);
      await device.connect("online");
    },
  },
  "the save on hiding failed": {
    async night(device) {
      // Requests fail only around `hide`. They work again before the night begins, so the return
      // in the morning has a connection.
      await device.connect("failing");
      await device.hide();
      await device.connect("online");
      await wait(device, NIGHT);
      await device.show();
    },
  },
  "the hidden tab is closed next morning": {
    async night(device) {
      await device.hide();
      await wait(device, NIGHT);
      await device.close();
      await device.open();
    },
  },
  "the tab is hidden during a battle": { before: startBattle, night: hideOvernight },
  "the tab is hidden while a battle start is pending": {
    async before(device) {
      // The battle is requested while requests fail, and the connection is back before the tab is
      // hidden.
      await device.connect("failing");
      await startBattle(device);
      await device.connect("online");
    },
    night: hideOvernight,
  },
  "the clock was set back by hours while playing": {
    async night(device) {
      // This offset is in milliseconds, whereas `wait` and `NIGHT` count seconds.
      device.setClock(-4 * HOUR * 1000);
      await hideOvernight(device);
    },
  },
  "Offline Play is resumed with a connection": {
    async night(device) {
      await device.game().toggleOfflinePlay();
      await hideOvernight(device);
    },
  },
  "Offline Play is resumed without a connection": {
    async night(device) {
      await device.game().toggleOfflinePlay();
      await device.connect("offline");
      await hideOvernight(device);
      // The reference has no such ten seconds. They vanish in the rounding of `hoursLived`: 47,110
      // s still gives 13.1.
      await wait(device, 10);
      await device.connect("online");
    },
  },
};

/** Plays one night on a new server, and returns the pet on the page and on the server the next morning. */
async function morningAfter({ before, night }: Way, seed: PetSeed) {
  // Must come before anything that asks for the time, because the mocked `Date.now` reads this
  // variable.
  server = testServer();
  // The same draws for every pet.
  server.luck.draw = 0.5;
  const random = () => 0.5;
  const device = createDevice({ server, rosters, random, userAgent: PHONE });
  // Brings the clock to 19:00. The pet is given only afterwards, so these hours do not count
  // towards its life.
  server.pass(7 * HOUR);
  const cloudClient = await server.player("ada");
  await server.give(cloudClient, { name: "Torvanax", evolvedTime: 180, ...seed });
  server.setEconomy(cloudClient, { energy: 2 });
  await device.signIn("ada", PASSWORD);
  await device.open();
  await before?.(device);
  await night(device);
  // Both copies are read after two more minutes with the page open, which also count towards
  // `hoursLived`.
  await wait(device, 120);
  const shown = device.game().pet().toState();
  const { state: stored } = await cloudClient.getActivePet({ observe: true });
  server.close();
  return { shown: conditionOf(shown), stored: conditionOf(stored) };
}

/**
 * Picks the fields that must match after any night. Fields that may differ between two runs, such
 * as the exact `evolvedTime`, stay out of the comparison.
 */
function conditionOf(state: PetSaveRecord) {
  const { isDead, isSick, energy, age, hunger, strength, careScore, poopCount, injuryCount } = state;
  // Rounds to a tenth of an hour, so a few seconds' difference rarely shows. The seeded 180 s, the
  // night's 46,800 s and the final 120 s make 47,100 s; divided by 360 that is 130.8, which rounds
  // to 131 and gives 13.1.
  const hoursLived = Math.round((state.evolvedTime ?? 0) / 360) / 10;
  const { isSleeping, careMistakes, battles } = state;
  return {
    isDead,
    isSick,
    isSleeping,
    energy,
    age,
    hoursLived,
    battles,
    hunger,
    strength,
    careScore,
    careMistakes,
    poopCount,
    injuryCount,
  };
}

/**
 * Leaves out hunger, strength, care and illness, which may differ for a pet that was watched all
 * night. Energy has risen from the 2 it was set to.
 */
const ALIVE = { isDead: false, isSleeping: false, energy: 20, age: 1, hoursLived: 13.1 };

const PETS: Record<string, PetSeed> = {
  sick: { isSick: true, injuryCount: 1 },
  healthy: { hunger: 4, strength: 4 },
};

for (const [health, seed] of Object.entries(PETS)) {
  it.each(Object.entries(WAYS))(`a ${health} pet has the same night if %s`, async (_, way) => {
    // Keeps the `before` step of the tested way, so a battle under way is part of the reference
    // too.
    const expected = await morningAfter({ ...way, night: closeAndOpen }, seed);
    // Without this check, two pets that had both died or both stood still would pass as equal.
    expect(expected.shown).toMatchObject({ isDead: false, energy: 20, hoursLived: 13.1 });
    const morning = await morningAfter(way, seed);
    if (way.isVisible) expect(morning).toMatchObject({ shown: ALIVE, stored: ALIVE });
    else expect(morning).toEqual(expected);
  });
}
