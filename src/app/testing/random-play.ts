/*
 * Plays the pet at random on several devices that share one server, and checks at the end that it
 * can still be played and saved. A move picks a device, then changes its connection, brings it
 * back into view or plays on it, and returns a line for the log. Time passes for all devices
 * together, so the ones not in use move on too. Choices come from the random source passed in. The
 * finish has to come last: it brings the devices back one at a time and compares the pet shown
 * with the server's record.
 */
import { feedMeat, feedProtein } from "../../core/care/player-care";
import { scheduleSleep } from "../../core/sleep/sleep-actions";
import { SHOOT_PATTERNS } from "../../core/training/constants";
import { isTraining, isTrainingGame } from "../../core/training/screens";
import type { VPet } from "../../core/vpet";
import { SKU } from "../../data/economy";
import { FIRST_BATTLE_STAGE, FULL_HEARTS } from "../../data/pet-fields";
import type { PetSaveRecord } from "../../data/save-record";
import type { Random } from "../../shared/random";
import { type Connection, type Device, pass } from "./device";
import { type ManualServer, settled } from "./headless-game";

const MINUTE = 60;
const HOUR = 3600;
/** How often the player of a training game reacts. */
const REACTION_SECONDS = 0.25;
/**
 * A difference in one of these between the device and the server makes the finish report a
 * failure.
 */
const SHARED_FIELDS = [
  ...(["name", "weight", "hunger", "strength", "energy", "poopCount", "isSick", "isDead"] as const),
  ...(["battles", "wins", "trainingCount", "careMistakes", "age"] as const),
];
const CONNECTIONS: readonly Connection[] = ["offline", "failing", "lossy", "slow"];

export interface RandomPlayOptions {
  server: ManualServer;
  /**
   * The keys are the names in the log, and their order matters: the finish goes through them from
   * last to first.
   */
  devices: Readonly<Record<string, Device>>;
  /**
   * Has to stay below 1, or a choice would read past the end of its list.
   */
  random: Random;
  /** Called after the player has touched the pet. */
  onTouch(): void;
}

/** A player who uses several devices carelessly. Each move is returned as a line for the log. */
export function createRandomPlayer({ server, devices, random, onTouch }: RandomPlayOptions) {
  const all = Object.values(devices);
  const wait = (seconds: number) => pass(server, all, seconds);
  // With three items, a draw of 0.5 gives index 1. An empty list gives undefined in spite of the
  // cast, so callers check for that first.
  const choose = <Item>(items: readonly Item[]): Item => items[Math.floor(random() * items.length)] as Item;
  const between = (min: number, max: number) => Math.round(min + random() * (max - min));

  /** The pet, if this device can be played on now. */
  function playable(device: Device): VPet | null {
    if (!device.isVisible()) return null;
    const { state } = device.game();
    const { pet, isPlayedElsewhere, isReconnecting, isSwitchingPet } = state;
    const isBlocked = isPlayedElsewhere || isReconnecting || isSwitchingPet;
    return !pet || isBlocked || pet.isEvolving || pet.isPaused ? null : pet;
  }

  async function care(device: Device): Promise<unknown> {
    // Asked anew at every use, because a wait can hide the pet, block it or replace it.
    const pet = () => playable(device);
    if (pet()?.poopCount && pet()?.clean()) await wait(5);
    for (let doses = 0; pet()?.isSick && doses < 3; doses++) {
      pet()?.heal();
      await wait(3);
    }
    // Hunger and strength share these meals, and meat goes first, so a pet that is low on both may
    // end the visit with strength unfilled.
    for (let meals = 0; meals < FULL_HEARTS; meals++) {
      const current = pet();
      // Also ends the meals when the device can no longer be played on, since the screen is then
      // undefined.
      if (current?.screen !== "GAME") break;
      if (current.hunger < FULL_HEARTS) feedMeat(current);
      else if (current.strength < FULL_HEARTS) feedProtein(current);
      else break;
      await wait(3);
    }
    return pet()?.hunger;
  }

  /** Presses whatever the game on the screen asks for. */
  function react(pet: VPet): void {
    const { screen } = pet;
    if (screen === "TRAINING_EASY") for (const _ of [1, 2]) pet.handleButtonB();
    else if (isTrainingGame(screen)) {
      // A pattern that is missing or has no entry at this offset counts as a press of B.
      if (SHOOT_PATTERNS[pet.currentTraining]?.[pet.offsetTraining]) pet.handleButtonA();
      else pet.handleButtonB();
    }
  }

  async function train(device: Device): Promise<unknown> {
    const pet = playable(device);
    if (pet?.screen !== "GAME") return "busy";
    if (pet.train()) {
      // The shooting game, on whatever level was played last.
      pet.handleButtonA();
      pet.handleButtonB();
      pet.handleButtonB();
    }
    await settled();
    // Now and then the player leaves a game in the middle.
    const patience = random() < 0.2 ? 10 : 200;
    // At a quarter of a second per turn, 10 turns are 2.5 seconds and 200 are 50.
    for (let turns = 0; turns < patience; turns++) {
      const current = playable(device);
      // A training that still awaits its authorization counts as running. Otherwise the loop could
      // end before the game has begun.
      if (!current || !(isTraining(current) || current._trainingAuthorizationPending)) break;
      react(current);
      await wait(REACTION_SECONDS);
    }
    return playable(device)?.screen;
  }

  async function fight(device: Device): Promise<unknown> {
    const pet = playable(device);
    if (pet?.screen !== "GAME" || pet.stage < FIRST_BATTLE_STAGE) return "busy";
    // Goes straight to the last menu, so B takes whatever enemy is selected there.
    pet.screen = "ENEMY_SELECT";
    pet.handleButtonB();
    await settled();
    // A short wait can return in the middle of the battle. Going home later sits it out.
    await wait(choose([1, 20, 90]));
    return device.isOpen() ? device.game().state.pet?.screen : "";
  }

  /** Presses on through results, rewards and menus. */
  async function goHome(device: Device): Promise<unknown> {
    for (let turns = 0; turns < 40; turns++) {
      const pet = playable(device);
      // A pet on the home screen with a transition still to come is not home yet.
      if (!pet || (pet.screen === "GAME" && !pet.transitionTarget)) break;
      if (isTrainingGame(pet.screen)) react(pet);
      else if (/_SELECT$|^STATUS$|MENU$/.test(pet.screen) && pet.screen !== "EVOLUTION_SELECT")
        pet.screen = "GAME";
      else if (pet.screen !== "BATTLE") pet.handleButtonB();
      // Reads the screen after the press, so a training game that has just opened gets its short
      // reaction time at once.
      await wait(isTrainingGame(pet.screen) ? REACTION_SECONDS : 10);
    }
    return playable(device)?.screen;
  }

  async function useItem(device: Device): Promise<unknown> {
    const pet = playable(device);
    if (!pet) return "busy";
    if (pet.isDead) return within(device.game().inventory.useReviveBackup());
    // Listed twice, the battery comes up two times out of three.
    const sku = choose([SKU.BATTERY, SKU.BATTERY, SKU.CARE_CLEANER]);
    return `${sku} ${await within(device.game().inventory.useInventoryItem(sku))}`;
  }

  /** Waits for an action as long as a player would. */
  async function within(action: Promise<unknown>): Promise<unknown> {
    // Still the result if the action outlasts the wait. The action itself is not cancelled and may
    // finish during a later move.
    let outcome: unknown = "pending";
    action.then(
      (result) => {
        outcome = result ?? "done";
      },
      (error) => {
        // A failure becomes text for the log, so a refused action does not end the play.
        outcome = String(error);
      },
    );
    await settled();
    // Six waits of 10 seconds at most. An action that settles without simulated time costs none.
    for (let waited = 0; outcome === "pending" && waited < MINUTE; waited += 10) await wait(10);
    return outcome;
  }

  async function switchPet(device: Device): Promise<unknown> {
    const { petStorage, state } = device.game();
    if (!device.isVisible() || state.pet?.isEvolving) return "busy";
    // A failed listing is swallowed here, and the choice is then made from whatever the storage
    // holds.
    await within(petStorage.list());
    const stored = petStorage.storedPets();
    return stored.length > 0 ? within(petStorage.wake(choose(stored).id)) : "alone";
  }

  async function nap(device: Device): Promise<unknown> {
    const pet = playable(device);
    return pet?.screen === "GAME" && scheduleSleep(pet);
  }

  async function togglePause(device: Device): Promise<unknown> {
    const { commands, state } = device.game();
    // Does not ask whether the pet is playable: that is null for a paused pet, which could then
    // never be resumed.
    if (!device.isVisible() || !state.pet) return "busy";
    commands.setPaused(!state.pet.isPaused);
    await wait(5);
    return state.pet?.isPaused;
  }

  /** Leaves every device in some way, and comes back to them hours later. */
  async function sleepOver(): Promise<unknown> {
    const ways: string[] = [];
    for (const device of all) {
      // Drawn before the visibility check, so a hidden device uses up a draw as well.
      const way = choose(["sleep", "hide", "close"] as const);
      if (!device.isVisible()) continue;
      ways.push(way);
      if (way === "sleep") device.sleep();
      else await device[way]();
    }
    const hours = choose([1, 3, 8, 10, 14, 30]);
    // Up to an hour more than the log says: 8 hours become 28,800 to 32,400 seconds.
    await wait(hours * HOUR + between(0, HOUR));
    return `${hours} h, ${ways}`;
  }

  async function comeBack(device: Device): Promise<unknown> {
    const hasFrameClockRun = random() < 0.5;
    // Comes before the check for a closed device, as a sleeping one has to be woken first.
    if (device.isAsleep()) {
      await device.wake({ hasFrameClockRun });
      return `woken, frame clock ${hasFrameClockRun ? "ran" : "stood still"}`;
    }
    if (!device.isOpen()) return `opened: ${await within(device.open())}`;
    await device.show();
    return "shown";
  }

  // The label for the log, the weight, and the play itself.
  type Move = readonly [string, number, (device: Device) => Promise<unknown>];
  // Kept apart from the list so that a paused pet can be given this move directly.
  const PAUSE: Move = ["pause", 1, togglePause];
  /** Moves on a device that shows the game, with how often each is made. */
  const PLAY: readonly Move[] = [
    ["care", 6, care],
    ["train", 4, train],
    ["fight", 3, fight],
    ["go home", 4, goHome],
    ["use an item", 1, useItem],
    ["nap", 1, nap],
    ["switch pets", 1, switchPet],
    PAUSE,
    ["hide", 2, (device) => device.hide()],
    ["close", 2, (device) => device.close()],
    ["sleep", 1, async (device) => device.sleep()],
    ["offline play", 1, (device) => within(device.game().toggleOfflinePlay())],
  ];

  // Repeats each move as often as its weight. The weights add up to 27, so care is chosen 6 times
  // in 27.
  const chooseMove = () => choose(PLAY.flatMap((move) => Array<Move>(move[1]).fill(move)));

  /** Plays on one device, with a connection, until the pet is free at home. Returns false if it never is. */
  async function calmDown(device: Device): Promise<boolean> {
    if (device.isAsleep()) await device.wake();
    await device.connect("online");
    // Hiding and showing the tab takes control back.
    if (device.isOpen()) await device.hide();
    await comeBack(device);
    for (let turns = 0; turns < 20; turns++) {
      const { state, leaseClient, commands } = device.game();
      if (leaseClient.lease) await within(device.game().toggleOfflinePlay());
      // Has to come before going home, which gives up at once on a paused pet.
      if (state.pet?.isPaused) commands.setPaused(false);
      // The lease is checked again because switching Offline Play off may have failed or still be
      // pending.
      if ((await goHome(device)) === "GAME" && !leaseClient.lease) return true;
      await wait(MINUTE);
    }
    return false;
  }

  return {
    /**
     * Ends the play on one device after the other. Returns what is wrong if the pet cannot be played there any more,
     * or if a last meal does not reach the server.
     */
    async finish(stored: () => Promise<PetSaveRecord>): Promise<string[]> {
      // Sleeping devices are left as they are, and woken when their turn comes.
      for (const device of all) if (device.isOpen() && !device.isAsleep()) await device.close();
      // The phone first: while it has the pet for Offline Play, the others can only watch.
      for (const [name, device] of Object.entries(devices).reverse()) {
        if (!(await calmDown(device))) return [`the pet cannot be played on the ${name}`];
        const pet = device.game().pet();
        // Gives the server something new to save. A dead pet or one at stage 0 is compared without
        // a meal.
        if (!pet.isDead && pet.stage > 0) feedProtein(pet);
        onTouch();
        let differences: string[] = [];
        // An autosave is due every minute.
        for (let waited = 0; waited === 0 || (differences.length > 0 && waited < 3 * MINUTE); waited += 10) {
          // Waits before the first comparison too. The loop ends at the first full match, or after
          // 18 rounds, which is 180 seconds.
          await wait(10);
          const [shown, saved] = [device.game().pet().toState(), await stored()];
          const different = SHARED_FIELDS.filter((field) => shown[field] !== saved[field]);
          differences = different.map(
            (field) => `${field} is ${shown[field]} on the ${name}, and ${saved[field]} on the server`,
          );
        }
        if (differences.length > 0) return differences;
        // Closed before the next device has its turn, so that the two do not compete for the pet.
        await device.close();
      }
      return [];
    },

    async move(): Promise<string> {
      const [name, device] = choose(Object.entries(devices));
      const kind = random();
      // Decides the odds below: an online device loses its connection in 10% of moves, while a bad
      // connection recovers in 45%.
      const isOnline = device.connection() === "online";
      let line: string;
      if (kind < 0.05) line = `leave: ${await sleepOver()}`;
      else if (kind < (isOnline ? 0.15 : 0.5)) {
        const next = isOnline ? choose(CONNECTIONS) : "online";
        await device.connect(next);
        line = `${name}: ${next}`;
      } else if (!device.isVisible()) line = `${name}: ${await comeBack(device)}`;
      else if (device.game().state.isPlayedElsewhere && random() < 0.5) {
        await device.hide();
        await device.show();
        line = `${name}: takes over`;
      } else {
        // Other moves mostly come to nothing on a paused pet, so half the time it is resumed.
        const isPaused = device.game().state.pet?.isPaused && random() < 0.5;
        const [label, , play] = isPaused ? PAUSE : chooseMove();
        onTouch();
        device.game().touch();
        line = `${name}: ${label} → ${await play(device)}`;
        onTouch();
      }
      await wait(choose([1, 1, 5, 20, 2 * MINUTE, 5 * MINUTE]));
      return line;
    },
  };
}
