/*
 * Runs the whole page against a test server and taps the 96 by 96 device as a player would, to
 * check that a tap too many does not act on something the player had no time to read. Requests
 * that destroy or spend something are noted, and apart from two they stay open until a test
 * refuses them. Every test but the last resets the one shared pet, opens a view and compares what
 * it shows before and after the taps. The last test reads what the earlier ones have gathered, so
 * it needs a full run in order.
 */
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { PASSWORD, testServer } from "../../server/testing";
import { normalizeMemoryInventory } from "../battle/memory-records";
import type { VPet } from "../core/vpet";
import { SKU } from "../data/economy";
import { startEncounterScene } from "../events/scenes/encounter-scene";
import {
  openRosterCategory,
  type RosterSelectState,
  setRosterSearchQuery,
} from "../panels/roster-selection/roster-selection";
import type { CategoryKey } from "../panels/settings/categories";
import type { SettingsPanel } from "../panels/settings/settings-panel";
import type { DevicePopup } from "../render/draw-device";
import { CHECKOUT_ORIGIN } from "../shared/checkout-origin";
import { spokenText, visibleLayers } from "./device/layers";
import type { Game } from "./game/game";
import { wholePage } from "./testing/whole-page";

/** Double-taps the whole device, wherever the first tap opens or uncovers something. */

vi.setConfig({ testTimeout: 180_000 });

const SCREEN_SIZE = 96;
/** Every control is at least this wide, but two can share as little as two rows of pixels. */
const COLUMN_WIDTH = 12;
const ROW_HEIGHT = 2;
const DOUBLE_TAP_MS = 130;
const DOUBLE_TAP_LIMIT_MS = 350;
const READING_MS = 1000;
/** Requests that the page sends by itself. */
const BACKGROUND = /game-access|presence|heartbeat/;
/**
 * One memory fills the capacity of 1. Its id, a, is the one that the row for a memory opens and
 * that shows up in a DELETE path of the last test.
 */
const FULL_CARDS = normalizeMemoryInventory({
  capacity: 1,
  memories: [{ id: "a", name: "Pyrrel", rosterId: "bazok-v1", stage: 7, battleSnapshot: {} }],
});

let server: ReturnType<typeof testServer>;
let page: Awaited<ReturnType<typeof wholePage>>;
let pet: VPet;
let home: Partial<VPet>;
/** The tutorial only shows with its fonts. */
let hasFonts = false;
/** What the current taps have destroyed or spent. */
let spent: string[] = [];
const refusals: (() => void)[] = [];
/**
 * Unlike the list of current deeds, this set and the one below are never cleared, because the last
 * test compares them with everything that should have been reached.
 */
const everSpent = new Set<string>();
const openedPopups = new Set<DevicePopup>();

function record(deed: string): void {
  spent.push(deed);
  everSpent.add(deed);
}

beforeAll(async () => {
  for (const level of ["info", "warn", "error"] as const) vi.spyOn(console, level).mockReturnValue();
  server = testServer({ env: { ZELVO_PAYMENTS: "test" } });
  // Stays false while the preparation registers the account and fills it, so that those requests
  // reach the server and are not counted as deeds.
  let isPlaying = false;
  // No greeting may open over the device.
  sessionStorage.setItem("quenor_daily_reward_prompted_never", "1");
  page = await wholePage({
    server,
    async prepare(cloudClient) {
      await cloudClient.register("ada", "ada@example.org", PASSWORD);
      await cloudClient.updateTamerAvatar({});
      await server.give(cloudClient, { rosterId: "bazok-v2", name: "Heliorax" });
      await server.give(cloudClient, { name: "Torvanax", careMistakes: 2 });
      const inventory = { [SKU.REVIVE_BACKUP]: 1, [SKU.BATTERY]: 1 };
      server.setEconomy(cloudClient, { bits: 1_000_000, energy: 3, inventory });
    },
    // Null lets a request through to the server. Reads, updates with PATCH and the page's own
    // background requests pass that way unrecorded.
    intercept({ method, path }) {
      if (!isPlaying || ["GET", "PATCH"].includes(method) || BACKGROUND.test(path)) return null;
      // Numbers become # so that one deed has one name whatever the pet's id: /api/pets/12/store
      // is noted as POST /api/pets/#/store.
      record(`${method} ${path.replace(/\d+/g, "#")}`);
      // These two succeed at once, and leave or uncover something to buy or destroy.
      if (path === "/api/economy/storage") return null;
      if (path === "/api/store/checkout")
        return Promise.resolve(Response.json({ checkout: { checkoutUrl: CHECKOUT_ORIGIN } }));
      // The request stays open until a test refuses it, so the view after a tap is judged while
      // the page still waits, and the refusal leaves the account as it was.
      return new Promise((resolve) => {
        refusals.push(() => resolve(Response.json({}, { status: 409 })));
      });
    },
  });
  isPlaying = true;
  // Otherwise the first taps on the grave would find it still loading.
  await import("../album/memory-cards/memory-screen");
  vi.spyOn(window, "open").mockReturnValue({ location: { replace() {} }, document: {} } as unknown as Window);
  // The rest of the page is slow to update and shows nothing that matters here.
  page.game.features.emit = () => {};
  vi.spyOn(page.game.renderer, "hasFonts", "get").mockImplementation(() => hasFonts);
  pet = page.game.state.pet as VPet;
  // The pet stands still between the taps.
  page.game.state.isReconnecting = true;
  // These act on the page itself.
  pet.startRebirth = () => record("reset the egg");
  page.game.services.rebirthPartner = async () => Boolean(record("restart"));
  page.game.services.signOut = async () => record("sign out");
  // Taken after the setup above, so a reset goes back to this pet with its full inventory. The pet
  // itself remains the page's own object and is changed in place.
  home = { ...pet, ombriMemoryInventory: FULL_CARDS };
});
afterAll(() => {
  page.close();
  server.close();
});

/** Closes everything and shows the pet with these changes. */
function reset(changes: Partial<VPet>): void {
  page.game.firstScreen.rosterSelection.close();
  page.game.panels.close({ immediate: true });
  for (const dialog of document.querySelectorAll<HTMLDialogElement>("dialog[open]")) dialog.close();
  hasFonts = false;
  // Assigning the snapshot cannot remove a property that was added later, for example by an
  // earlier row, so those are deleted first.
  for (const key of Object.keys(pet)) if (!(key in home)) Reflect.deleteProperty(pet, key);
  Object.assign(pet, home, changes);
}

async function look(): Promise<string> {
  const { features } = page.game;
  for (const popup of features.popups) if (popup.isOpen(pet)) openedPopups.add(popup);
  return `${pet.screen} ${spokenText(features.layers)}`;
}

/** Lets the player read what is showing. */
async function read(): Promise<void> {
  // Time that passes in the first round may set off more work, which the second round waits for
  // before another second goes by.
  for (let times = 0; times < 2; times += 1) {
    await page.settled();
    page.pass(READING_MS);
  }
}

/** Double-taps every point, and then does the same on each question that this has opened. */
async function doubleTapEverywhere(open: () => unknown, seen = new Set<string>()): Promise<string[]> {
  const faults: string[] = [];
  const questions: (() => unknown)[] = [];
  // True while the last taps changed and spent nothing, so that the next point can do without
  // opening the view again. That matters with 384 points a view: 8 columns at x 6 to 90 and 48
  // rows at y 0 to 94.
  let isOpen = false;
  for (let y = 0; y < SCREEN_SIZE; y += ROW_HEIGHT) {
    for (let x = COLUMN_WIDTH / 2; x < SCREEN_SIZE; x += COLUMN_WIDTH) {
      if (!isOpen) {
        await open();
        await read();
      }
      spent = [];
      const before = await look();
      await page.tap(x, y);
      const between = await look();
      // The mark must be read between the taps; afterwards it would tell about the view that the
      // second tap left.
      const isUnread = page.game.stage.gameCanvas.hasAttribute("data-unread");
      const asksSomething = visibleLayers(page.game.features.layers).some((layer) => layer.question?.());
      const spentOnce = spent.length;
      page.pass(DOUBLE_TAP_MS);
      // A first tap that changed nothing has opened or uncovered nothing, so there is no new view
      // that a second tap could hit unread.
      if (between !== before) await page.tap(x, y);
      const after = await look();
      // The first tap may spend, as the player saw what it was on. Spending by the second is
      // always a fault, while a changed view is one only if the canvas was still marked unread.
      if (spent.length > spentOnce || (isUnread && after !== between))
        faults.push(`${x},${y}: ${before} > ${between} > ${after} ${spent.slice(spentOnce)}`);

      // Only a question not met before is queued, which keeps the same one from being tried again
      // for each point of its button and lets the recursion end.
      if (asksSomething && between !== before && !seen.has(between)) {
        seen.add(between);
        questions.push(async () => {
          await open();
          await read();
          await page.tap(x, y);
        });
      }
      isOpen = after === before && spent.length === 0;
      // Only now, after the verdict, are the held requests refused; the page then gets time to
      // settle before the next point is tapped.
      for (const refuse of refusals.splice(0)) refuse();
      await page.settled();
      page.pass(READING_MS);
    }
  }
  // Each question becomes the opening view of a full round of its own, which may find further
  // questions; the shared set covers all depths.
  for (const question of questions) faults.push(...(await doubleTapEverywhere(question, seen)));
  return faults;
}

const openSettings = ({ commands }: Game, category: CategoryKey) =>
  (commands.openSettings() as SettingsPanel).openCategory(category);

async function openEggs({ firstScreen }: Game): Promise<void> {
  await firstScreen.openRosters();
  const selection = firstScreen.rosterSelection.state() as RosterSelectState;
  openRosterCategory(selection, 0);
  // One roster is as good as a hundred.
  setRosterSearchQuery(selection, "wendal");
}

it.each<[string, Partial<VPet>, (game: Game) => unknown]>([
  ["home", {}, () => {}],
  ["a grave", { isDead: true }, () => {}],
  [
    "a memory",
    { screen: "STATUS", ombriMemoryStatusDetailsId: "a" },
    ({ features, renderer }) => features.popups.forEach((popup) => void popup.scroll?.(1000, pet, renderer)),
  ],
  ["the storage", {}, ({ commands }) => commands.openStorage()],
  ["the pet's settings", {}, (game) => openSettings(game, "ombrix")],
  ["the account's settings", {}, (game) => openSettings(game, "account")],
  ["the eggs", {}, openEggs],
  ["the energy shop", {}, ({ commands }) => commands.openLowEnergyPopup()],
  ["the care shop", {}, ({ commands }) => commands.openCareShop()],
  ["the Bits shop", {}, ({ commands }) => commands.openBitsShop()],
])("a double tap on anything in %s destroys and spends nothing unseen", async (_, state, open) => {
  const start = async () => {
    reset(state);
    await open(page.game);
  };
  expect(await doubleTapEverywhere(start)).toEqual([]);
});

/** Opens the status window as the tutorial's first step asks. */
async function openTutorial({ features }: Game): Promise<void> {
  hasFonts = true;
  await features.settingsRows.tutorial?.choose?.(1);
  pet.screen = "STATUS";
}

async function openSlotShop({ commands }: Game): Promise<void> {
  await commands.openStorage();
  await read();
  await page.tap(75, 6);
}

const REWARDS = { encounterName: "Oracan", bits: 10, batteries: 0, returnScreen: "ENEMY_SELECT" } as const;
const X_OF_STATUS = [84, 10] as const;
const X_OF_TRAINING = [81, 14] as const;
const X_OF_PANEL = [90, 6] as const;
const [PREVIOUS, NEXT, BACK] = [
  [7, 48],
  [89, 48],
  [20, 88],
] as const;
/** Double taps, and one with an accidental third tap. */
const QUICK = { rhythms: [[130], [300], [130, 130]] };
const AFTER_BATTLE: Partial<VPet> = { screen: "BATTLE_REWARDS", battleRewardScreen: REWARDS };
const POWER_TRAINING: Partial<VPet> = {
  screen: "TRAINING_EASY",
  currentAction: "TRAINING",
  trainingAction: "TRAINING",
  trainingMode: 0,
};
const CHOICE = { options: [{ id: "stay" }, { id: "leave" }], selectedIndex: 0 };
const STORY = { scene: { id: "end", beats: [{ at: 0 }] }, name: "Oracan", type: "story" };

/**
 * The choice is set by hand on the scene that has just started, so the test need not play a story
 * up to it.
 */
function openChoice(): void {
  startEncounterScene(pet, { encounter: STORY, returnScreen: "ENEMY_SELECT" });
  if (pet.questEncounterScene) pet.questEncounterScene.eventChoice = CHOICE;
}

interface Series {
  at: readonly [x: number, y: number];
  state?: Partial<VPet>;
  open?(game: Game): unknown;
  /** The times between the taps. */
  rhythms: readonly (readonly number[])[];
  /** What one more tap brings, once the player has read what the first one opened. */
  next: string;
}

it.each<[string, Series]>([
  [
    "a stored pet's feet",
    {
      at: [22, 47],
      open: ({ commands }) => commands.openStorage(),
      rhythms: [[130], [424], [562], [300, 300]],
      next: "KINVEX?",
    },
  ],
  [
    "the foot of a grave",
    { at: [48, 69], state: { isDead: true }, rhythms: [[130], [360, 360]], next: "Are you sure" },
  ],
  [
    "the middle of a grave",
    {
      at: [48, 58],
      state: { isDead: true },
      rhythms: [[130], [424], [690], [300, 300]],
      next: "POST /api/pets/#/ombrimemories",
    },
  ],
  [
    "the skip mark of a battle",
    {
      at: [60, 86],
      state: { screen: "BATTLE", battleSubState: "RESULT" },
      rhythms: [[130], [250], [250, 250]],
      next: "POST /api/quest/battles",
    },
  ],
  [
    "CONTINUE after a battle",
    {
      at: [60, 86],
      state: AFTER_BATTLE,
      rhythms: [[130], [250]],
      next: "POST /api/quest/battles",
    },
  ],
  [
    "the end of a story",
    {
      at: [60, 86],
      open: () => startEncounterScene(pet, { encounter: STORY, returnScreen: "ENEMY_SELECT" }),
      rhythms: [[130], [250]],
      next: "POST /api/quest/battles",
    },
  ],
  [
    "POWER in the training menu",
    {
      at: [48, 36],
      state: { screen: "TRAINING_SELECT" },
      rhythms: [[130], [250, 250]],
      next: "Training: wait",
    },
  ],
  [
    "the X of the status window",
    { at: X_OF_STATUS, state: { screen: "STATUS" }, ...QUICK, next: "Settings" },
  ],
  [
    "the X of a shop",
    { at: [90, 4], open: ({ commands }) => commands.openLowEnergyPopup(), ...QUICK, next: "Settings" },
  ],
  ["the X of the quests", { at: [90, 7], state: { screen: "BATTLE_SELECT" }, ...QUICK, next: "Settings" }],
  ["a quest", { at: [20, 88], state: { screen: "BATTLE_SELECT" }, ...QUICK, next: "BATTLE_SELECT" }],
  ["MEAT", { at: [48, 45], state: { screen: "FOOD_SELECT" }, ...QUICK, next: "STATUS" }],
  ["SLEEP", { at: [48, 72], state: { screen: "SLEEP_MENU" }, ...QUICK, next: "Sleep: sleep" }],
  [
    "AUDIO in the settings",
    { at: [48, 32], open: ({ commands }) => commands.openSettings(), ...QUICK, next: "MUTE, ON" },
  ],
  [
    "the X of the status window in the tutorial's first step",
    { at: X_OF_STATUS, open: openTutorial, ...QUICK, next: "Torvanax is well" },
  ],
])("a series of taps on %s is one tap, also on a busy page", async (_, { at, state = {}, open, ...row }) => {
  const start = async () => {
    // Without a partner or a memory, the pet needs to choose no form for a battle.
    reset({ ombriMemoryInventory: undefined, ombriQuorlStorageMaterials: [], ...state });
    await open?.(page.game);
    await read();
    spent = [];
  };
  // One single tap shows what the whole series should amount to; its view is the yardstick for the
  // quick rhythms below.
  await start();
  await page.tap(...at);
  const afterOne = await look();
  for (const rhythm of row.rhythms) {
    // The intervals are added up: 130 and 130 make 260, below 350, so all three taps must look
    // like one. 300 and 300 make 600, which may move on to another view but still may not spend
    // anything.
    const isDoubleTap = rhythm.reduce((total, interval) => total + interval, 0) < DOUBLE_TAP_LIMIT_MS;
    for (const isBusy of [false, true]) {
      await start();
      if (isBusy) await page.tapWhileBusy(...at, rhythm);
      else {
        await page.tap(...at);
        for (const interval of rhythm) {
          page.pass(interval);
          await page.tap(...at);
        }
      }
      const shown = isDoubleTap ? afterOne : expect.any(String);
      expect({ rhythm, isBusy, spent, shown: await look() }).toEqual({ rhythm, isBusy, spent: [], shown });
    }
  }
  // The view left by the last series is still open here. After time to read it, one more tap must
  // work again, which shows that taps are not blocked for good.
  await read();
  await page.tap(...at);
  expect(`${await look()} ${spent}`).toContain(row.next);
  for (const refuse of refusals.splice(0)) refuse();
  await page.settled();
});

it.each([
  ["daily-reward", "#prize-wheel-button"],
  ["prize-wheel", '[data-economy-sku="bits_pack"]'],
])("a double tap on the X of the %s dialog leaves the button below alone", async (id, below) => {
  const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
  const shown = async () => `${await look()} ${document.querySelector("dialog[open]")?.id}`;
  const tap = () => page.tapControls(find(`#${id}-close`), find(below));
  reset({});
  await read();
  const before = await shown();
  await page.tapControls(find(`#${id}-button`));
  await read();
  expect(await shown()).toContain(id);
  // These taps fall at 0, 150 and 300 ms and the last one at 600 ms. The first closes the dialog,
  // the next two must do nothing, and only the one after a pause of 300 ms may change what is
  // shown.
  for (const interval of [150, 150, 300]) {
    await tap();
    expect(await shown()).toBe(before);
    page.pass(interval);
  }
  await tap();
  expect(await shown()).not.toBe(before);
});

it.each<
  [
    string,
    Partial<VPet>,
    readonly (readonly [x: number, y: number])[],
    () => unknown,
    ((game: Game) => unknown)?,
  ]
>([
  ["the arrows of a menu", { screen: "QUEST_STAGE_SELECT" }, [NEXT, NEXT, NEXT, PREVIOUS], look],
  ["the way back", { screen: "ENEMY_SELECT" }, [BACK, BACK], look],
  [
    "the X of a menu",
    { screen: "TRAINING_SELECT", trainingDifficultyMenuOpen: true },
    [X_OF_TRAINING, X_OF_TRAINING],
    look,
  ],
  ["the X of the storage and its shop", {}, [X_OF_PANEL, X_OF_PANEL], look, openSlotShop],
  [
    "tabs",
    { screen: "STATUS" },
    [
      [36, 25],
      [57, 25],
      [78, 25],
      [57, 25],
    ],
    look,
  ],
  ["a tapping game", POWER_TRAINING, Array(8).fill([48, 48]), () => pet.trainingPower],
  [
    "the moon and SLEEP",
    {},
    [
      [32, 88],
      [32, 72],
    ],
    look,
  ],
  [
    "BATTLE and ONLINE",
    {},
    [
      [64, 8],
      [64, 34],
    ],
    look,
  ],
])("quick taps on %s all count", async (_, state, taps, result, open) => {
  const results: unknown[] = [];
  for (const interval of [READING_MS, 100]) {
    reset(state);
    await open?.(page.game);
    await read();
    results.push(await result());
    for (const tap of taps) {
      await page.tap(...tap);
      page.pass(interval);
    }
    await read();
    results.push(await result());
  }
  // Four results come in the order start, end, start, end; the third is left out, as it repeats
  // the first start. The slow run gives the expected result, and the comparison with the start
  // makes sure that the taps did something at all.
  const [before, slow, , quick] = results;
  expect(quick).toEqual(slow);
  expect(quick).not.toEqual(before);
});

it.each<[string, number, readonly [x: number, y: number], Partial<VPet>, (game: Game) => unknown]>([
  ["the X of a grave's popup", 2, [85, 19], { isDead: true }, ({ commands }) => commands.pressGrave(pet)],
  ["CONTINUE after a battle", 5, [48, 86], AFTER_BATTLE, () => {}],
  ["a story's choice", 5, [48, 86], {}, openChoice],
])("steady taps on %s count from number %i", async (_, expected, at, state, open) => {
  reset(state);
  await open(page.game);
  // The first look loads the grave's popup.
  await look();
  await page.settled();
  const question = await look();
  let taps = 0;
  // The limit of 10 ends the loop if no tap ever counts, and the check below then fails. The taps
  // come 300 ms apart, so a count of 5 means that the one at 1200 ms was still ignored and the one
  // at 1500 ms worked.
  while (taps < 10 && (await look()) === question) {
    page.pass(300);
    await page.tap(...at);
    taps += 1;
  }
  expect(taps).toBe(expected);
});

// Relies on the tests above having run before it in the same process. It fails when no view has
// opened some popup, and also when a deed is missing from the list or was never done.
it("has reached every popup, and all that a tap can destroy or spend", () => {
  expect([...openedPopups]).toHaveLength(page.game.features.popups.length);
  expect([...everSpent].sort()).toEqual([
    "DELETE /api/pets/#",
    "DELETE /api/pets/#/ombrimemories/a",
    "POST /api/economy/items/use",
    "POST /api/economy/ombrimemory",
    "POST /api/economy/purchase",
    "POST /api/economy/storage",
    "POST /api/pets",
    "POST /api/pets/#/activate",
    "POST /api/pets/#/complete-kinvex",
    "POST /api/pets/#/ombrimemories",
    "POST /api/pets/#/store",
    "POST /api/pets/#/training/challenges",
    "POST /api/quest/battles",
    "POST /api/store/checkout",
    "reset the egg",
    "restart",
    "sign out",
  ]);
});
