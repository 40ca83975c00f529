/*
 * Plays random moves on three devices that share one account, and asks a witness for faults after
 * each move. The seed feeds both the player and `Math.random`, ids are counted, and the clock
 * follows the test server, so a seed can be played again. A run stops at the first faults, or else
 * ends with the player's finishing step and one last check. The test passes if no faults remain.
 */
import { afterEach, beforeAll, expect, it, vi } from "vitest";
import { PASSWORD, testServer } from "../../server/testing";
import { PHONE } from "../cloud/testing";
import { loadRosterCatalogue } from "../core/catalogue/roster-catalogue";
import { SKU } from "../data/economy";
import type { RosterRecord } from "../data/rosters";
import { mulberry32 } from "../shared/random";
import { createDevice } from "./testing/device";
import { settled } from "./testing/headless-game";
import { createRandomPlayer } from "./testing/random-play";
import { createWitness } from "./testing/witness";

/** One account on three devices, played at random against the real server. */

const MOVES = 120;
/** "1-300" plays these seeds, and "17" one. */
const [first = 1, last = first] = (process.env["ZELVO_SEEDS"] ?? "1-3").split("-").map(Number);

let rosters: readonly RosterRecord[];

beforeAll(async () => {
  ({ rosters } = await loadRosterCatalogue({ logger: console }));
  // A module that loads during a seed would take real time, and the seed would not play the same again.
  await import("./offline/verify-pack");
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

async function play(seed: number, log: string[]): Promise<string[]> {
  const random = mulberry32(seed);
  const server = testServer();
  const { pass } = server;
  // Keeps the fake timers in step with the server's clock: passing 2 seconds also runs the timers
  // due within 2000 ms.
  server.pass = (seconds) => {
    pass(seconds);
    vi.advanceTimersByTime(seconds * 1000);
  };
  // Only these two functions are faked. `Date.now` follows the server through the spy below.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  let ids = 0;
  vi.spyOn(Date, "now").mockImplementation(server.now);
  vi.spyOn(Math, "random").mockImplementation(random);
  // Counted ids, from `0-0-0-0-1` upwards, are the same in each run of a seed. Real random ones
  // would differ.
  vi.spyOn(crypto, "randomUUID").mockImplementation(() => `0-0-0-0-${++ids}`);
  vi.stubGlobal("document", {
    addEventListener() {},
    documentElement: { dataset: { zelvoPackagedClient: "true" } },
  });

  const cloudClient = await server.player("ada");
  await server.give(cloudClient, { name: "Torvanax" });
  await server.give(cloudClient, { name: "Tuffip", evolvedTime: 100 });
  server.setEconomy(cloudClient, {
    inventory: { [SKU.BATTERY]: 3, [SKU.CARE_CLEANER]: 2, [SKU.REVIVE_BACKUP]: 2 },
  });
  const witness = createWitness({
    server,
    cloudClient,
    // `all` is declared further down, because the devices need the witness's server first. The
    // witness must not call these two functions before then.
    isWatched: () => all.some((device) => device.isVisible()),
    isPaused: () => all.some((device) => device.isOpen() && device.game().state.pet?.isPaused === true),
  });
  const settings = { server: witness.server, rosters, random };
  // The devices disagree about the time: the laptop is 40 seconds ahead of the computer, and the
  // phone is 3,600,000 ms, or one hour, behind it.
  const devices = {
    computer: createDevice(settings),
    laptop: createDevice({ ...settings, aheadMs: 40_000 }),
    phone: createDevice({ ...settings, aheadMs: -3_600_000, userAgent: PHONE }),
  };
  const all = Object.values(devices);
  const player = createRandomPlayer({ server: witness.server, devices, random, onTouch: witness.touch });
  for (const device of all) await device.signIn("ada", PASSWORD);
  await devices.computer.open();

  try {
    for (let move = 0; move < MOVES; move++) {
      const line = await player.move();
      const { faults, state, energy } = await witness.check();
      // The slice drops the year and the milliseconds, which leaves month, day and time to the
      // second.
      const time = new Date(server.now()).toISOString().slice(5, 19);
      log.push(`${move} ${time} ${state?.name} ${energy} E ${state?.hunger}/${state?.strength} ${line}`);
      // The log ends with the move that caused the faults, and the `finally` block still closes
      // everything.
      if (faults.length > 0) return faults;
    }
    const faults = await player.finish(async () => (await cloudClient.getActivePet({ observe: true })).state);
    const { faults: last, state } = await witness.check();
    log.push(`finished with ${state?.name} at ${new Date(server.now()).toISOString()}`);
    return [...faults, ...last];
  } finally {
    // The devices close first and pending work may settle before the server goes, so that no late
    // request meets a closed server.
    for (const device of all) await device.close();
    await settled();
    server.close();
  }
}

// Both ends count: "5-7" gives a length of 3 and the seeds 5, 6 and 7.
it.each(Array.from({ length: last - first + 1 }, (_, index) => first + index))(
  "seed %i",
  { timeout: 600_000 },
  async (seed) => {
    const log: string[] = [];
    const faults = await play(seed, log);
    // The message names the seed and lists the moves, which is what a repeat of the failed run
    // needs.
    expect(faults, `ZELVO_SEEDS=${seed}\n${log.join("\n")}`).toEqual([]);
  },
);
