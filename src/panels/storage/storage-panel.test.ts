/*
 * Drives the storage panel through keys, presses and a clock set by hand, with the server, the
 * economy and the neighbouring screens replaced by stubs. A test steers the stubs by changing the
 * shared world object, then reads the outcome from the recorded calls, the panel's attributes and
 * its spoken text. The clock stands still until a test moves it, so the periodic refresh needs
 * both a new time and a call to update.
 */
import { expect, test, vi } from "vitest";
import type { ListedPet } from "../../cloud/client/responses";
import type { Cover } from "../../cloud/pets/pet-storage";
import { testEnvironment, testPet } from "../../core/testing";
import type { VPet } from "../../core/vpet";
import { SKU } from "../../data/economy";
import { settle } from "../../shared/testing";
import { hitStorageOverlay } from "./hits";
import { createStoragePanel, type StoragePanelDeps } from "./storage-panel";
import { createStorageOverlay } from "./storage-state";

const SCREEN = { width: 96, height: 96 };
const ACTIVE: ListedPet = { id: 1, isActive: true, name: "Brindle" };
const STORED: ListedPet = { id: 2, isActive: false, name: "Pyrrel" };

/**
 * Opens a panel on two pets unless told otherwise and waits for its first listing. Other options
 * replace the stubbed dependencies of the same name, since they are spread last.
 */
async function openPanel({
  pets = [ACTIVE, STORED],
  ...deps
}: Partial<StoragePanelDeps> & { pets?: ListedPet[] } = {}) {
  // The stubs read this object at call time, so a change made in mid-test reaches the next
  // request.
  const world = {
    pets,
    pet: testPet("Brindle") as VPet | null,
    clock: 0,
    failure: null as Error | null,
    storageSlots: 6,
  };
  const calls: string[] = [];
  // Makes a stub that logs its name and pet id before it waits, so a call counts even if it then
  // fails. The failure is thrown before the cover runs, which is why a failed wake logs no
  // "enter".
  const request = (name: string) => async (id?: unknown, cover?: Cover) => {
    calls.push(`${name} ${id ?? ""}`.trim());
    await settle();
    if (world.failure) throw world.failure;
    await cover?.(async () => {});
    // Storing the active pet leaves the player without one, which is what keeps the panel from
    // closing.
    if (name === "store") world.pet = null;
  };
  const panel = createStoragePanel({
    petStorage: {
      list: async () => world.pets,
      saveActivePet: request("save"),
      wake: request("wake"),
      view: request("view"),
      reclaim: request("reclaim"),
      store: request("store"),
      release: request("release"),
      unlink: request("unlink"),
    },
    mobileApp: false,
    screen: SCREEN,
    getPet: () => world.pet,
    economy: () => ({ bits: 0, storageSlots: world.storageSlots }),
    loadEconomy: async () => {},
    purchaseStorageSlots: async () => ({ ok: false, reason: "NO_BITS" }),
    storageFusionPreview: () => null,
    fuse: request("fuse"),
    openRosters: request("rosters"),
    enterGame: async () => void calls.push("enter"),
    close: () => calls.push("close"),
    playSound: () => {},
    monotonicNow: () => world.clock,
    logger: testEnvironment().logger,
    ...deps,
  });
  await settle();
  const keys = (names: string) => {
    // Up and Down are short for ArrowUp and ArrowDown; names such as Enter pass unchanged.
    for (const name of names.split(" ")) panel.key(name.replace(/^(Up|Down)$/, "Arrow$1"));
  };
  // Polls in real time, since the panel's own clock does not advance by itself.
  const idle = () => vi.waitUntil(() => !panel.attributes().canvasPanelLoading, { interval: 1 });
  return { panel, world, calls, keys, idle };
}

// Index 4 lies straight below index 1, so these points also pin down a grid of three columns.
test.each([
  [15, 30, { type: "active", index: 0 }],
  [40, 30, { type: "row", index: 1 }],
  [40, 60, { type: "hatch", index: 4 }],
  [75, 6, { type: "unlock" }],
  [90, 6, { type: "back" }],
  [30, 6, null],
])("with two pets in six slots, (%i, %i) hits %o", (x, y, hit) => {
  const state = { ...createStorageOverlay({ mobileApp: false, offersHosts: false }), pets: [ACTIVE, STORED] };
  expect(hitStorageOverlay(state, { x, y, ...SCREEN })).toEqual(hit);
});

test("selecting EXPAND scrolls to 15 of at most 43, and a tap counts from the scroll", async () => {
  const { panel, keys } = await openPanel();
  // Six slots take the indices 0 to 5 and EXPAND is 6, so the seventh press has nowhere further to
  // go.
  keys("Down Down Down Down Down Down Down");
  expect(panel.attributes()).toMatchObject({ canvasPanelSelection: 6, canvasPanelScrollY: 15 });
  // The wheel scale of 0.3 turns a delta of 10 into 3, and 15 + 3 gives 18.
  panel.wheel?.(10);
  expect(panel.attributes().canvasPanelScrollY).toBe(18);
  panel.press({ x: 40, y: 60, ...SCREEN })?.drag(500);
  expect(panel.attributes().canvasPanelScrollY).toBe(43);
  // Unscrolled, this point is the empty slot with index 4; at a scroll of 43 it is EXPAND, which
  // opens the shop.
  panel.press({ x: 40, y: 60, ...SCREEN })?.tap?.();
  expect(panel.section?.()).toBe("shop");
});

/**
 * The same two pets, with the stored one linked to a phone session.
 */
const linked = (mobileSession: ListedPet["mobileSession"]) => [ACTIVE, { ...STORED, mobileSession }];
const nilvask = Object.assign(testPet("Brindle"), { name: "Nilvask", rosterId: "alien-crossover" });

test.each<[string, Parameters<typeof openPanel>[0], string, string[]]>([
  ["wakes", {}, "Enter", ["wake 2", "enter"]],
  ["releases", {}, "Down Enter Enter", ["release 2"]],
  ["keeps a pet after NO", {}, "Down Enter Escape", []],
  ["views a live phone's pet", { pets: linked({ live: true }) }, "Enter", ["view 2", "enter"]],
  ["resumes an idle phone's pet", { pets: linked({}) }, "Enter", ["wake 2", "enter"]],
  ["unlinks in a browser", { pets: linked({}) }, "Down Enter Enter", ["unlink 2"]],
  [
    "only reclaims in the app",
    { pets: linked({ ownedByDevice: false }), mobileApp: true },
    "Down Enter Enter",
    ["reclaim 2", "enter"],
  ],
  ["fuses", { storageFusionPreview: () => "Vantor" }, "Up Enter Enter", ["fuse 2"]],
  ["keeps both pets after NO", { storageFusionPreview: () => "Vantor" }, "Up Enter Escape", []],
  [
    "wakes by default even if it could fuse",
    { storageFusionPreview: () => "Vantor" },
    "Enter",
    ["wake 2", "enter"],
  ],
])("the action sheet %s, once however often Enter is pressed", async (_, options, sequence, expected) => {
  // Down and Enter open the sheet of pet 2, and the sequence continues from the button selected by
  // default.
  const { calls, keys, idle } = await openPanel(options);
  keys(`Down Enter ${sequence}`);
  // The extra presses arrive while the request is running and must be ignored. After a NO there is
  // no request, and they would open the sheet again and wake the pet, so they are left out.
  if (expected.length > 0) keys("Enter Enter");
  await idle();
  await settle();
  expect(calls).toEqual(expected);
});

test("offers a Pyrrel as the host of a Nilvask", async () => {
  const transferHost = vi.fn(async () => {});
  const { panel, keys } = await openPanel({ getPet: () => nilvask, transferHost });
  keys("Down Enter");
  expect(panel.speak()).toBe("Pyrrel: USE AS HOST");
  // The first Enter asks the question and the second answers yes.
  keys("Enter Enter");
  expect(transferHost).toHaveBeenCalledWith(2);
});

test("cannot be left during the store request or after it", async () => {
  const { panel, world, calls, keys, idle } = await openPanel();
  // The first Enter asks about the active pet and the second confirms. The third and Escape meet a
  // running request, so neither has an effect.
  keys("Enter Enter Enter Escape");
  await idle();
  keys("Escape");
  expect(calls).toEqual(["store 1"]);
  expect(panel.attributes()).toMatchObject({
    canvasPanelRequiresWake: true,
    canvasPanelError: "WAKE UP TO LEAVE",
  });
  // The last request ended at time 0, so 5000 is the first moment at which update lists the pets
  // again. With an empty list the hint asks for a partner instead.
  Object.assign(world, { pets: [], clock: 5000 });
  panel.update();
  await settle();
  keys("Escape");
  expect(panel.attributes().canvasPanelError).toBe("CHOOSE A PARTNER");
});

test.each([
  ["Down Enter Enter", 409, "NO AUTHORITY", "wake 2"],
  ["Down Down Enter", 401, "LOGIN REQUIRED", "save"],
])("after %s, a failure with %i stays on the panel as %s", async (sequence, status, error, call) => {
  const { panel, world, calls, keys, idle } = await openPanel();
  world.failure = Object.assign(new Error("No authority"), { status });
  keys(sequence);
  await idle();
  // This triggers a quiet refresh. It finds the same pets as before, so it must leave the error in
  // place.
  world.clock = 5000;
  panel.update();
  await settle();
  expect([calls, panel.attributes().canvasPanelError]).toEqual([[call], error]);
});

test("a failure is withdrawn once the list shows that the request went through", async () => {
  const { panel, world, keys, idle } = await openPanel();
  world.failure = new Error("No connection");
  keys("Down Enter Down Enter Enter");
  await idle();
  expect(panel.attributes().canvasPanelError).toBe("NO CONNECTION");
  // The list goes from two pets to one, as if the release had succeeded and only its response was
  // lost. That change is what clears the error.
  Object.assign(world, { pets: [ACTIVE], clock: 5000 });
  panel.update();
  await settle();
  expect(panel.attributes().canvasPanelError).toBe("");
});

test("offers no slots until the pets have been listed, and keeps trying", async () => {
  // The pets and the economy load together, so one failure here keeps the whole list from counting
  // as arrived.
  const loadEconomy = vi.fn(async () => {}).mockRejectedValueOnce(new Error("No connection"));
  const { panel, world, calls, keys } = await openPanel({ pets: [], loadEconomy });
  // The slots look empty at this point, and without the guard Enter would save the active pet and
  // open the rosters.
  keys("Enter");
  expect([calls, panel.speak()]).toEqual([[], "Storage. NO CONNECTION. Retrying"]);
  world.clock = 5000;
  panel.update();
  await settle();
  expect(panel.speak()).toBe("Storage. Slot 1 of 6: new egg");
});

test("the shop buys only the chosen pack, once, and shows a refusal for 1.6 s", async () => {
  const purchaseStorageSlots = vi.fn(async () => ({ ok: false, reason: "NO_BITS" }));
  const { panel, world, keys } = await openPanel({ purchaseStorageSlots });
  panel.press({ x: 75, y: 6, ...SCREEN })?.tap?.();
  // No pack is selected when the shop opens, so this Enter has nothing to buy.
  keys("Enter");
  panel.press({ x: 30, y: 45, ...SCREEN });
  // Two steps down from no selection reach the second pack. The second Enter finds the purchase
  // still loading and is dropped.
  keys("Down Down Enter Enter");
  await settle();
  expect(purchaseStorageSlots.mock.calls).toEqual([[SKU.STORAGE_3]]);
  expect(panel.speak()).toContain("NEED BITS");
  // The refusal came at time 0, so 1600 is the first moment at which update removes it.
  world.clock = 1600;
  panel.update();
  expect(panel.speak()).toBe("Storage shop. Buy 3 more for 5000 Bits");
  keys("Escape");
  expect(panel.section?.()).toBe("chambers");
});
